/*
 * Looks up boxes of ISO media files by paths such as moov.trak[1] and reads where the data of a
 * track lies and how large it is. The files are nested strings made by Box, so the expected
 * positions can be counted by hand. BMFFSeek gives the start of a box or nothing, while
 * GetChunkOffset and GetSampleSize throw with a message that names the track.
 */
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Metadata/Loaders/BmffBox.h"
#include "Support/LogCapture.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace std::string_literals;

namespace
{

std::string BigEndian(std::uint64_t number, int size)
{
    std::string bytes;
    // Starts with the highest byte: 300 in 4 bytes gives 0, 0, 1, 44. The size may be 8 at most,
    // as a larger shift would be undefined.
    for (int shift = 8 * (size - 1); shift >= 0; shift -= 8)
        bytes += static_cast<char>(number >> shift);
    return bytes;
}

std::string Box(const std::string& type, const std::string& content)
{
    // The size includes the 8 bytes of size and type, so "crx " makes a box of 12.
    return BigEndian(content.size() + 8, 4) + type + content;
}

/// A track whose data has the sizes and positions.
std::string Track(const std::string& sizes, const std::string& positions)
{
    return Box("trak", Box("mdia", Box("minf", Box("stbl", Box("stsz", sizes) + Box("co64", positions)))));
}

std::optional<std::uint64_t> Seek(const std::string& file, const char* path)
{
    VYKStreamBuffer stream(file.data(), file.size());
    return Vyk::BMFFSeek(stream, path);
}

}  // namespace

TEST(Bmff, LeadsToABox)
{
    const VykTest::LogCapture log;
    const std::string uuid = "\x85\xC0\xB6\x87\x82\x0F\x11\xE0\x81\x11\xF4\xCE\x46\x2B\x6A\x48";
    const std::string file =
        Box("ftyp", "crx ") +
        Box("moov", Box("trak", "") + Box("trak", Box("tkhd", "x")) + Box("uuid", uuid + Box("CMT1", "II"))) +
        BigEndian(1, 4) + "free" + BigEndian(20, 8) + "1234" + BigEndian(0, 4) + "mdat" + "rest";
    // Positions count from the start of the file to the start of the box, and indices from 0. The
    // moov box is at 12, its content at 20, and an empty track of 8 bytes puts trak[1] at 28. The
    // uuid box at 45 has 8 + 16 bytes before its content, which gives 69.
    const std::pair<const char*, std::optional<std::uint64_t>> cases[] = {
        {"ftyp", 0},
        {"moov", 12},
        {"moov.trak[1]", 28},
        {"moov.trak[1].tkhd", 36},
        {"moov.uuid[85C0B687-820F-11E0-8111-F4CE462B6A48].CMT1", 69},
        {"free", 79},
        {"mdat", 99},
        {"moov.trak[2]", std::nullopt},
        {"moov.free", std::nullopt},
        {"mdat.trak", std::nullopt},
        {"moov.tr", std::nullopt},
        {"moov.trak[x]", std::nullopt},
        {"", std::nullopt},
    };
    for (const auto& [path, position] : cases)
        EXPECT_EQ(Seek(file, path), position) << path;
}

TEST(Bmff, RefusesDamagedBoxes)
{
    const VykTest::LogCapture log;
    // Sizes smaller than their headers (4 and 15), a type of zeros, and two stray bytes that shift
    // everything. The good box behind them must not be found.
    for (const std::string& start : {BigEndian(4, 4) + "free", BigEndian(9, 4) + "\0\0\0\0 "s,
                                     BigEndian(1, 4) + "free" + BigEndian(15, 8), "\0\0"s})
        EXPECT_FALSE(Seek(start + Box("moov", ""), "moov"));
    // A box that was cut off still leads to what is left of it.
    EXPECT_EQ(Seek(BigEndian(1000, 4) + "moov" + Box("trak", ""), "moov.trak"), 8);
}

TEST(Bmff, FindsTheDataOfATrack)
{
    const VykTest::LogCapture log;
    const std::string none = BigEndian(0, 8);
    // Track 0 has one common size, 500. Track 1 has a common size of 0, so its own list applies
    // and begins with 30, but it has no positions. Track 2 has no sizes, and its only position
    // breaks off after 3 of 8 bytes.
    const std::string file =
        Box("moov",
            Track(BigEndian(0, 4) + BigEndian(500, 4) + BigEndian(1, 4), BigEndian(1, 8) + BigEndian(7, 8)) +
                Track(none + BigEndian(2, 4) + BigEndian(30, 4) + BigEndian(40, 4), none) +
                Track(none + BigEndian(0, 4), BigEndian(1, 8) + "cut"));
    VYKStreamBuffer stream(file.data(), file.size());
    // An arbitrary position, to show that the search does not depend on it and that it is restored
    // afterwards.
    stream.Seek(3, VYKStream::kFromStart);
    EXPECT_EQ(GetChunkOffset(stream, 0), 7);
    EXPECT_EQ(GetSampleSize(stream, 0), 500);
    EXPECT_EQ(GetSampleSize(stream, 1), 30);
    std::uint64_t position = 0;
    stream.Tell(position);
    EXPECT_EQ(position, 3);

    const auto expectError = [](auto&& call, const char* text) {
        // The whole message is compared, including the space at the end of one of them.
        EXPECT_THAT(call, testing::ThrowsMessage<std::runtime_error>(testing::StrEq(text)));
    };
    expectError([&] { GetChunkOffset(stream, 1); }, "GetChunkOffset: No data offsets found for track 1");
    expectError([&] { GetChunkOffset(stream, 2); },
                "GetChunkOffset: Failed to find the data offset for track 2");
    expectError([&] { GetChunkOffset(stream, 4); }, "GetChunkOffset: the track index (4) is wrong");
    expectError([&] { GetSampleSize(stream, 2); }, "GetSampleSize: The data size for track 2 is zero ");
    expectError([&] { GetSampleSize(stream, -1); }, "GetSampleSize: the track index (-1) is wrong");
}
