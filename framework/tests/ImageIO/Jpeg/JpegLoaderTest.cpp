/*
 * Compares the JPEG loader with libjpeg on generated and sample images, and checks how it handles
 * files that are cut short, too large, too costly or cancelled. Most tests encode a small image,
 * alter its bytes at a marker, and pass the result to Load, which reads it from memory. Where a
 * file is refused for its cost, the log must name the reason. The byte edits rely on the layout of
 * JPEG segments: a marker, a two-byte length with the high byte first, then the content.
 */
#include <Vyk/Color/Profiles/ColorManagementProfile.h>
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/ImageIO/LoadFunctions.h>
#include <Vyk/Metadata/Model/FileFormats.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Color/Profiles/IccWriter.h"
#include "Support/ImageSamples.h"
#include "Support/JpegFile.h"
#include "Support/LogCapture.h"
#include "Support/PeakMemory.h"
#include "Support/Samples.h"
#include "Support/StopAfter.h"
#include "Support/TemporaryFolder.h"

#include <algorithm>

#include <gtest/gtest.h>

using VykTest::DecodeJpeg;
using VykTest::EncodeJpeg;
using VykTest::GetSamples;
using VykTest::JpegPixels;
using VykTest::JpegScans;
using VykTest::MakeJpegPixels;

namespace
{

// Conversion to RGB and separation of channels are switched off, so the samples can be compared
// directly with those of libjpeg.
bool Load(const std::string& file, VYKImage& image, const Testable* cancel = nullptr)
{
    VYKStreamBuffer stream(file.data(), file.size());
    return VYKImage_Load_FullOptions(&image, &stream, VYK_FORMAT_JPEG, ConvertYToRGB::No,
                                     SeparateChannels::No, ConvertTo16s::Yes, cancel, nullptr);
}

/// The first scan of a progressive file may come any number of times.
std::string RepeatFirstScan(const std::string& file, int times)
{
    // Copies everything from the first scan marker to the next Huffman table. Inside coded data a
    // byte of FF is followed by a zero, so the table marker cannot turn up there by chance. The
    // copies go in front of the original scan, so the result has times + 1 of them.
    const std::size_t begin = file.find("\xFF\xDA");
    const std::size_t end = file.find("\xFF\xC4", begin);
    std::string repeated;
    for (int i = 0; i < times; ++i)
        repeated += file.substr(begin, end - begin);
    return std::string(file).insert(begin, repeated);
}

std::string WithSize(std::string file, const std::string& heightAndWidth)
{
    // Finds the frame header of a baseline file; progressive files use another marker. Two bytes
    // of marker, two of length and one of precision come before the height and width, hence the
    // offset of 5.
    const std::size_t frame = file.find("\xFF\xC0");
    return file.replace(frame + 5, 4, heightAndWidth);
}

TEST(JpegLoader, GivesThePixelsOfLibjpeg)
{
    const VykTest::LogCapture log;
    const std::pair<int, Vyk::SampleLayout> layouts[] = {
        {1, Vyk::kSampleLayoutY}, {3, Vyk::kSampleLayoutRGB_Planar}, {4, Vyk::kSampleLayoutCMYK_Planar}};
    for (const auto& [channels, layout] : layouts)
        for (const JpegScans scans : {JpegScans::One, JpegScans::Progressive})
        {
            // Neither 67 nor 45 is a multiple of 8, so the blocks at the right and lower edges are
            // only partly filled.
            const std::string file = EncodeJpeg(MakeJpegPixels(67, 45, channels), scans);
            VYKImageLocal image;
            ASSERT_TRUE(Load(file, image));
            EXPECT_EQ(image.GetSampleLayout(), layout);
            std::vector<unsigned char> expected = DecodeJpeg(file).samples;
            // libjpeg gives what is stored: the absence of ink.
            if (channels == 4) std::ranges::transform(expected, expected.begin(), std::bit_not<>());
            EXPECT_EQ(GetSamples(image), expected);
            EXPECT_EQ(image.GetExif().GetTagValue({9, 63}).AsInt(), 67);
        }
}

TEST(JpegLoader, HoldsNeverAllScansAndPixelsAtOnce)
{
    const VykTest::LogCapture log;
    const std::string file = EncodeJpeg(MakeJpegPixels(6000, 4000, 1), JpegScans::Progressive);
    VYKImageLocal image;
    // The limit is 2.8 bytes per pixel, or 67.2 million bytes. The pixels take 24 million and
    // 16-bit coefficients for all of them 48 million, so holding both at once would need 72
    // million and fail.
    EXPECT_LT(VykTest::MeasurePeakMemory([&] { EXPECT_TRUE(Load(file, image)); }), 28L * 6000 * 4000 / 10);
    EXPECT_TRUE(GetSamples(image) == DecodeJpeg(file).samples);
}

TEST(JpegLoader, LoadsAllSamples)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    const VykTest::LogCapture log;
    for (const std::string folder : {"jpeg", "icc", "iptc", "text"})
        for (const auto& path : VykTest::SamplesIn(folder, {".jpg"}))
        {
            const std::string file = VykTest::ReadFile(path);
            VYKImageLocal image;
            ASSERT_TRUE(Load(file, image)) << path;
            EXPECT_EQ(GetSamples(image), DecodeJpeg(file).samples) << path;
        }
}

// Cuts from an empty file up to 14/16 of the data must all fail. Dropping just the two bytes of
// the end marker loses no pixel data, so that file has to load in full.
TEST(JpegLoader, RefusesWhatEndsTooEarly)
{
    const VykTest::LogCapture log;
    for (const JpegScans scans : {JpegScans::One, JpegScans::Progressive})
    {
        const std::string file = EncodeJpeg(MakeJpegPixels(160, 120, 3), scans);
        VYKImageLocal image;
        for (int part = 0; part < 15; ++part)
            EXPECT_FALSE(Load(file.substr(0, file.size() * part / 16), image)) << part;
        EXPECT_TRUE(Load(file.substr(0, file.size() - 2), image)) << "only the end marker is missing";
        EXPECT_EQ(GetSamples(image), DecodeJpeg(file).samples);
    }
}

TEST(JpegLoader, RefusesFilesThatTakeTooMuch)
{
    const VykTest::LogCapture log;
    VYKImageLocal image;
    const std::string file = EncodeJpeg(MakeJpegPixels(64, 64, 3));
    // Only the size in the header changes; the coded data is still that of 64 x 64 pixels. 0xFFDC
    // is 65500, which is refused for its size alone, while 0x7FFF gives 32767 pixels each way.
    EXPECT_FALSE(Load(WithSize(file, "\xFF\xDC\xFF\xDC"), image)) << "65500 x 65500";
    EXPECT_TRUE(log.Contains("An image of 65500x65500 pixels cannot be loaded."));
    EXPECT_FALSE(Load(WithSize(file, "\x7F\xFF\x7F\xFF"), image)) << "a large image, but not its data";

    const std::string progressive = EncodeJpeg(MakeJpegPixels(64, 64, 3), JpegScans::Progressive);
    // Repeated scans are legal, so 101 of them must pass; at 1001 the loader has to stop.
    EXPECT_TRUE(Load(RepeatFirstScan(progressive, 100), image));
    EXPECT_FALSE(Load(RepeatFirstScan(progressive, 1000), image));
    EXPECT_TRUE(log.Contains("There are too many scans."));
}

// Here a tiny file demands enormous work. At 20000 pixels a side there are 2500 * 2500 = 6,250,000
// blocks, which 382 codes of 15 bits cover in 717 bytes; 720 are given. The 400 scans then visit
// 2.5 billion blocks for a file of under 300 KB. At 5000 pixels, 390,625 blocks need 24 codes, or
// 45 of the 48 bytes.
TEST(JpegLoader, RefusesManyEmptyScansOfALargeImage)
{
    using namespace std::string_literals;
    struct Case
    {
        char frame;
        std::string side;
        char precision;
        std::size_t scanSize;
    };
    // 15 bits stand for 16384 blocks without a coefficient; arithmetic code needs none.
    const Case cases[] = {
        {'\xC2', "\x4E\x20", '\0', 720},   // 20000 pixels wide and high
        {'\xC2', "\x13\x88", '\x10', 48},  // 5000 pixels, in refining scans
        {'\xCA', "\x13\x88", '\0', 0},     // 5000 pixels, in arithmetic code
    };
    for (const auto& [frame, side, precision, scanSize] : cases)
    {
        VykTest::LogCapture log;
        // Builds a gray image by hand: a quantization table of 64 ones, the frame header, and a
        // Huffman table whose only code is a single 0 bit for symbol E0. Data of nothing but zeros
        // is therefore valid. The string literals need their suffix because they contain zero
        // bytes, at which a plain literal would end.
        std::string file = "\xFF\xD8\xFF\xDB\0\x43\0"s + std::string(64, '\1') + '\xFF' + frame +
                           "\0\x0B\x08"s + side + side + "\1\1\x11\0\xFF\xC4\0\x14\x10\1"s +
                           std::string(15, '\0') + "\xE0";
        // Each scan covers coefficients 1 to 63 of the one component. The precision byte tells
        // first scans (0) from refining ones (0x10).
        for (int i = 0; i < 400; ++i)
            file += "\xFF\xDA\0\x08\1\1\0\1\x3F"s + precision + std::string(scanSize, '\0');
        VYKImageLocal image;
        EXPECT_FALSE(Load(file + "\xFF\xD9", image));
        EXPECT_TRUE(log.Contains("There are too many scans."));
    }
}

TEST(JpegLoader, InventsNoImageBehindAMarker)
{
    using namespace std::string_literals;
    const VykTest::LogCapture log;
    const std::string file = EncodeJpeg(MakeJpegPixels(64, 64, 1));
    const std::size_t scan = file.find("\xFF\xDA");
    const auto load = [&](char blocksInInterval, const std::string& data) {
        VYKImageLocal image;
        // Inserts a restart interval before the scan, keeps the 10 bytes of the scan header for
        // one component, and replaces the coded data. With 64 blocks and intervals of 16 there are
        // four intervals, divided by three restart markers; an interval of 0 means no restarts.
        return Load(file.substr(0, scan) + "\xFF\xDD\0\4\0"s + blocksInInterval + file.substr(scan, 10) +
                        data + "\xFF\xD9",
                    image);
    };
    const std::string comment = "\xFF\xFE\0\3a"s;
    const std::string zeros(2000, '\0');
    EXPECT_FALSE(load(0, comment));
    EXPECT_FALSE(load(16, comment));
    EXPECT_FALSE(load(16, "\xFF\xD0\xFF\xD1\xFF\xD2")) << "all intervals are empty";
    // Only the first interval is empty here, so there is data to show and the file is accepted.
    EXPECT_TRUE(load(16, "\xFF\xD0" + zeros + "\xFF\xD1" + zeros + "\xFF\xD2" + zeros)) << "one is";
}

// A profile that is not kept must vanish from the Exif data, and the image then counts as sRGB.
// Whether it is kept depends on its content: two spaces instead of one in the description are
// enough to have it replaced.
TEST(JpegLoader, ReplacesProfilesThatDoNotFit)
{
    const auto describe = [](const char* description) {
        Vyk::IccWriter profile(0x02100000);
        profile.AddDescription("desc", description);
        return profile.Finish("", 400);
    };
    const auto [data, size] = Vyk::GetHardCodedICCProfile(VYKColorManagementProfileID::DisplayP3);
    const std::string displayP3(static_cast<const char*>(data), size);
    const struct
    {
        std::string profile;
        bool hasFramework, isKept;
    } cases[]{
        {describe("EPSON  Gray - Gamma 1.8"), false, false},
        {describe("EPSON Gray - Gamma 1.8"), false, true},
        {displayP3, true, true},
        {std::string(displayP3).replace(12, 4, "prtr"), true, true},
        {std::string(displayP3).replace(16, 4, "GRAY"), true, false},
        {std::string(displayP3).replace(16, 4, "CMYK"), false, false},
        {displayP3.substr(0, 300), true, false},
    };
    for (const auto& c : cases)
    {
        SCOPED_TRACE(&c - cases);
        const VykTest::LogCapture log;
        const auto framework = c.hasFramework ? std::make_unique<Vyk::ScopedFramework>(1) : nullptr;
        VYKImageLocal image;
        ASSERT_TRUE(Load(EncodeJpeg(MakeJpegPixels(8, 8, 3), JpegScans::One, c.profile), image));
        EXPECT_EQ(image.GetExif().HasTag({0, 34675}), c.isKept);
        EXPECT_EQ(ReadDeducedICCProfileIDFromExif(image.GetExif()) == VYKColorManagementProfileID::sRGB,
                  !c.isKept);
    }
}

TEST(JpegLoader, StopsWhenCancelled)
{
    const VykTest::LogCapture log;
    for (const JpegScans scans : {JpegScans::One, JpegScans::Progressive})
    {
        const std::string file = EncodeJpeg(MakeJpegPixels(64, 640, 3), scans);
        VYKImageLocal image;
        // Small limits must break off the load and 10,000 must let it finish, for both kinds of
        // scans, as they are decoded in different ways. The canceller is a temporary that lives
        // until the end of the full expression, so the raw pointer stays valid during the load.
        for (const int count : {0, 1, 5, 20})
            EXPECT_FALSE(Load(file, image, std::make_unique<VykTest::StopAfter>(count).get())) << count;
        EXPECT_TRUE(Load(file, image, std::make_unique<VykTest::StopAfter>(10'000).get()));
    }
}

TEST(JpegLoader, MakesThumbnails)
{
    const VykTest::LogCapture log;
    // The widths match scaling by eighths, as libjpeg offers it: 4000 * 1/8 = 500, 100 * 13/8 =
    // 162.5, rounded up to 163, and 50 * 16/8 = 100. Small images are thus enlarged, but at most
    // to twice their size here.
    for (const auto& [width, thumbnailWidth] : {std::pair(4000, 500), {100, 163}, {50, 100}})
    {
        const std::string file = EncodeJpeg(MakeJpegPixels(width, 16, 3));
        VYKStreamBuffer stream(file.data(), file.size());
        VYKImageLocal thumbnail;
        EXPECT_TRUE(VYKImage_LoadThumbnail(&thumbnail, &stream, VYK_FORMAT_JPEG, nullptr));
        EXPECT_EQ(thumbnail.GetWidth(), thumbnailWidth);
    }
}

}  // namespace
