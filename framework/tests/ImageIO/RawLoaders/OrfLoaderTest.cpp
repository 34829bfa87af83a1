/*
 * Checks that ORF files give back the mosaic they were made from, whether compressed or packed in
 * several ways, and that loading fails when it is stopped or the data is short. MakeOrf wraps the
 * samples, and LibRaw confirms most of the files before or beside our own loader. The preview test
 * builds an Olympus maker note by hand, with positions that depend on the exact size of its parts.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/ImageIO/LoadFunctions.h>
#include <Vyk/Metadata/Model/FileFormats.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Metadata/Tiff/TiffBytes.h"
#include "Support/JpegFile.h"
#include "Support/LogCapture.h"
#include "Support/RawFormats.h"
#include "Support/StopAfter.h"

#include <gtest/gtest.h>

using namespace std::string_literals;
using VykTest::LoadMosaic;
using VykTest::MakeOrf;
using VykTest::Mosaic;

namespace
{

TEST(OrfLoader, DecodesCompressedSamples)
{
    const VykTest::LogCapture log;
    const Mosaic mosaic = VykTest::MakeMosaic(300, 200, 12);
    const std::string file = MakeOrf(mosaic, 16, VykTest::EncodeOlympus(mosaic));
    EXPECT_EQ(VykTest::DecodeWithLibRaw(file), mosaic);
    EXPECT_EQ(LoadMosaic(file, VYK_FORMAT_ORF), mosaic);
}

TEST(OrfLoader, UnpacksSamples)
{
    const VykTest::LogCapture log;
    const Mosaic mosaic = VykTest::MakeMosaic(60, 40, 12);
    // Samples packed from the highest bit, with the bytes of every four then reversed: 60 * 40
    // samples make 3600 bytes.
    const std::string inWords = VykTest::ReverseGroups(VykTest::PackHighestBitFirst(mosaic.samples, 12), 4);
    const std::string packed = VykTest::PackLowestBitFirst(mosaic.samples, 12);
    // Ten samples fill 15 bytes and a zero byte follows them, so the 3600 packed bytes become
    // 3840.
    std::string withGaps;
    for (std::size_t i = 0; i < packed.size(); i += 15)
        withGaps += packed.substr(i, 15) + '\0';
    std::string inUpperBits;  // of words
    // The lower byte of the word comes first: 0xABC is written as C0 AB, the word 0xABC0.
    for (const std::uint16_t sample : mosaic.samples)
        inUpperBits += {static_cast<char>(sample << 4), static_cast<char>(sample >> 4)};
    // The stated bit count does not settle the form. 12 occurs with 3600 and 3840 bytes, 16 with
    // 3840 and 4800 bytes, and 16 also goes with the compressed samples of the other tests.
    const std::pair<std::uint16_t, std::string> cases[] = {
        {12, inWords}, {12, withGaps}, {16, withGaps}, {16, inUpperBits}};
    for (const auto& [bits, data] : cases)
    {
        const std::string file = MakeOrf(mosaic, bits, data);
        // LibRaw knows whole words only in several strips.
        EXPECT_TRUE(data == inUpperBits || VykTest::DecodeWithLibRaw(file) == mosaic);
        VYKImageLocal image;
        ASSERT_TRUE(VykTest::LoadRaw(file, VYK_FORMAT_ORF, image, ConvertTo16s::Yes));
        EXPECT_EQ(VykTest::GetMosaic(image), VykTest::ScaleMosaic(mosaic, 12));
    }
}

TEST(OrfLoader, StopsWhenCancelledOrWithoutData)
{
    const VykTest::LogCapture log;
    const Mosaic mosaic = VykTest::MakeMosaic(300, 200, 12);
    const std::string file = MakeOrf(mosaic, 16, VykTest::EncodeOlympus(mosaic));
    const VykTest::StopAfter stop(100);
    VYKImageLocal image;
    EXPECT_FALSE(VykTest::LoadRaw(file, VYK_FORMAT_ORF, image, ConvertTo16s::No, &stop));
    // One missing byte at the end must make the load fail instead of giving a mosaic with a
    // damaged end.
    EXPECT_EQ(LoadMosaic(file.substr(0, file.size() - 1), VYK_FORMAT_ORF), Mosaic());
    EXPECT_EQ(LoadMosaic(MakeOrf(mosaic, 16, "\0\0\0"), VYK_FORMAT_ORF), Mosaic());
    EXPECT_TRUE(log.Contains("The file holds too little data for its image."));
}

/// A maker note with a thumbnail inside and a preview behind it.
std::string MakeMakerNote(const std::string& thumbnail, std::uint32_t isPreviewValid)
{
    // Positions count from the start of the maker note. Its header takes 12 bytes and each
    // directory 2 + 2 * 12 + 4 = 30, so the second directory starts at 42 and the thumbnail at 72.
    // An entry added to either directory moves both or the latter.
    constexpr std::uint32_t kSettingsPosition = 42;
    constexpr std::uint32_t kThumbnailPosition = 72;
    const auto size = static_cast<std::uint32_t>(thumbnail.size());
    // The first directory holds the thumbnail and points to the second, which holds the valid mark
    // in 256 and the preview's position in 257. The preview starts right behind the thumbnail, so
    // the caller has to append it there.
    const std::string directories = VykTest::TiffBytes()
                                        .Table({{256, kPropertyTypeUndefined, size, kThumbnailPosition},
                                                {8224, kPropertyTypeIfd, 1, kSettingsPosition}})
                                        .Table({{256, kPropertyTypeLong, 1, isPreviewValid},
                                                {257, kPropertyTypeLong, 1, kThumbnailPosition + size}});
    // The 8 bytes of the TIFF header give way to the 12 of the maker note. The suffix s keeps the
    // zero bytes inside the literal.
    return "OLYMPUS\0II\3\0"s + directories.substr(8) + thumbnail;
}

TEST(OrfLoader, LoadsThePreviewsOfTheMakerNote)
{
    const VykTest::LogCapture log;
    const std::string thumbnail = VykTest::EncodeJpeg(VykTest::MakeJpegPixels(160, 120, 3));
    const std::string preview = VykTest::EncodeJpeg(VykTest::MakeJpegPixels(640, 480, 3));
    const auto load = [&](std::uint32_t isPreviewValid, auto* function) {
        const std::string file = VykTest::MakeTiff(
            {{"0:271", "OLYMPUS CORPORATION"},
             {"0:272", "E-M1"},
             {"0:34665:37500", kPropertyTypeUndefined, MakeMakerNote(thumbnail, isPreviewValid) + preview}});
        VYKStreamBuffer stream(file.data(), file.size());
        VYKImageLocal image;
        // A failed load gives an empty size, so one comparison covers success and failure.
        return function(&image, &stream, VYK_FORMAT_ORF, nullptr) ? image.GetSize() : Vyk::Size();
    };
    using Load = bool(VYKImage*, VYKStream*, VYKImageFormats, const Testable*);
    // The casts choose a function by its full signature, which auto* cannot do for an overloaded
    // name.
    EXPECT_EQ(load(1, static_cast<Load*>(VYKImage_LoadThumbnail)), Vyk::Size(160, 120));
    EXPECT_EQ(load(1, static_cast<Load*>(VYKImage_LoadScreennail)), Vyk::Size(640, 480));
    // The preview's bytes are still in the file; the valid mark of 0 alone must keep it from being
    // loaded.
    EXPECT_EQ(load(0, static_cast<Load*>(VYKImage_LoadScreennail)), Vyk::Size());
    EXPECT_TRUE(log.Contains("GetScreennailOffset: Preview image is not valid."));
}

TEST(OrfLoader, SurvivesDamagedFiles)
{
    const VykTest::LogCapture log(Vyk::LogLevel::Error);
    const Mosaic mosaic = VykTest::MakeMosaic(60, 40, 12);
    VykTest::LoadDamagedCopies(MakeOrf(mosaic, 16, VykTest::EncodeOlympus(mosaic)), VYK_FORMAT_ORF);
}

}  // namespace
