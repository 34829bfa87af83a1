/*
 * Checks RAF files built from three parts: a JPEG whose Exif data names the camera, a short list
 * of records with the image size, and a TIFF structure with the samples. MakeFile puts them
 * together and lets a test change the model or the directory tag to provoke a refusal. The tests
 * cover decoding, stopping, short data, previews and a Turkish locale. Previews come from the JPEG
 * and so do not depend on whether the raw samples can be decoded.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/ImageIO/LoadFunctions.h>
#include <Vyk/Metadata/Model/FileFormats.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Metadata/Tiff/TiffBytes.h"
#include "Support/JpegFile.h"
#include "Support/LogCapture.h"
#include "Support/RawFiles.h"
#include "Support/RawPixels.h"
#include "Support/StopAfter.h"
#include "Support/TurkishLocale.h"

#include <gtest/gtest.h>

using namespace std::string_literals;
using VykTest::LoadRaw;

namespace
{

constexpr std::uint16_t kMosaicDirectory = 61440;

// MakeFile hands the model on through this JPEG alone, so a test that needs another camera changes
// the Exif data here.
std::string MakeJpeg(const char* model)
{
    return VykTest::AddExifToJpeg(VykTest::EncodeJpeg(VykTest::MakeJpegPixels(320, 200, 3)),
                                  VykTest::MakeTiff({{"0:271", "FUJIFILM"}, {"0:272", model}}));
}

/// Samples of 14 bits.
std::string MakeFile(const VykTest::Mosaic& mosaic, const char* model = "GFX 50R",
                     std::uint16_t directory = kMosaicDirectory)
{
    const auto width = static_cast<std::uint32_t>(mosaic.width);
    const auto height = static_cast<std::uint32_t>(mosaic.height);
    const auto dataSize = static_cast<std::uint32_t>(mosaic.samples.size() * sizeof(mosaic.samples[0]));
    // The header takes 8 bytes, the first directory 2 + 12 + 4 = 18 and the second 2 + 5 * 12 + 4
    // = 66. So the second starts at 26 and the samples at 92; both numbers have to change with the
    // number of entries.
    constexpr std::uint32_t kSamplesPosition = 92;
    const std::string tiff = VykTest::TiffBytes()
                                 .Table({{directory, kPropertyTypeIfd, 1, 26}})
                                 .Table({{61441, kPropertyTypeShort, 1, width},
                                         {61442, kPropertyTypeShort, 1, height},
                                         {61443, kPropertyTypeShort, 1, 14},
                                         {61447, kPropertyTypeLong, 1, kSamplesPosition},
                                         {61448, kPropertyTypeLong, 1, dataSize}})
                                 .Numbers(mosaic.samples);
    // One record, highest byte first: the count 1, the tag 0x0100, the length 4, then height and
    // width in two bytes each. Their upper bytes are fixed at zero, so neither may exceed 255. For
    // 64 x 40 the last four bytes are 00 28 00 40.
    const std::string records =
        "\0\0\0\1\x01\0\0\4\0"s + static_cast<char>(height) + '\0' + static_cast<char>(width);
    return VykTest::MakeRaf(MakeJpeg(model), records, tiff);
}

TEST(RafLoader, DecodesTheMosaic)
{
    const VykTest::LogCapture log;
    const VykTest::Mosaic mosaic = VykTest::MakeMosaic(64, 40, 14);
    const std::string file = MakeFile(mosaic);
    EXPECT_EQ(VykTest::LoadMosaic(file, VYK_FORMAT_RAF), mosaic);

    VYKImageLocal image;
    ASSERT_TRUE(LoadRaw(file, VYK_FORMAT_RAF, image, ConvertTo16s::Yes));
    EXPECT_EQ(VykTest::GetMosaic(image), VykTest::ScaleMosaic(mosaic, 14));
}

TEST(RafLoader, KnowsItsCamerasInTurkey)
{
    const VykTest::TurkishLocale turkish;
    const VykTest::LogCapture log;
    VYKImageLocal image;
    // 64 * 40 samples of 14 bits fill 2240 words of 16 bits, so this is the tightly packed form,
    // while a full mosaic has a word for each sample.
    EXPECT_TRUE(
        LoadRaw(MakeFile({64, 40, std::vector<std::uint16_t>(64 * 40 * 14 / 16)}), VYK_FORMAT_RAF, image));
}

TEST(RafLoader, StopsWhileItDecodes)
{
    const VykTest::LogCapture log;
    const std::string file = MakeFile(VykTest::MakeMosaic(64, 40, 14));
    // Two different counts make the load stop at two different points.
    for (const int questions : {3, 5})
    {
        const VykTest::StopAfter stop(questions);
        VYKImageLocal image;
        EXPECT_FALSE(LoadRaw(file, VYK_FORMAT_RAF, image, ConvertTo16s::No, &stop)) << questions;
    }
}

TEST(RafLoader, RefusesWhatItCannotDecode)
{
    const VykTest::LogCapture log;
    const VykTest::Mosaic mosaic = VykTest::MakeMosaic(64, 40, 14);
    const std::string file = MakeFile(mosaic);
    VYKImageLocal image;
    EXPECT_FALSE(LoadRaw(file.substr(0, file.size() - 100), VYK_FORMAT_RAF, image));
    EXPECT_TRUE(log.Contains("VYKImageLoader_RAF::OnLoadNativeChannels: decoding failed."));
    // LibRaw reads on behind the end of samples of 14 bits.
    const std::string packed = MakeFile({64, 40, std::vector<std::uint16_t>(64 * 40 * 14 / 16)});
    // The whole file has to load first, to show that the failure on the next line comes from the
    // missing 100 bytes.
    EXPECT_TRUE(LoadRaw(packed, VYK_FORMAT_RAF, image));
    EXPECT_FALSE(LoadRaw(packed.substr(0, packed.size() - 100), VYK_FORMAT_RAF, image));
    EXPECT_FALSE(LoadRaw(MakeFile(mosaic, "FinePix S5Pro"), VYK_FORMAT_RAF, image));
    EXPECT_TRUE(log.Contains("the image is not supported."));
    // The tag is one below kMosaicDirectory, so the loader does not find the directory with the
    // samples.
    EXPECT_FALSE(LoadRaw(MakeFile(mosaic, "GFX 50R", 61439), VYK_FORMAT_RAF, image));
    EXPECT_TRUE(log.Contains("Only packed raw images are supported."));
}

TEST(RafLoader, LoadsTheEmbeddedImageAsPreview)
{
    const VykTest::LogCapture log;
    // The raw samples of this model are refused in the test above, yet its preview has to load.
    std::string file = MakeFile(VykTest::MakeMosaic(64, 40, 14), "FinePix S5Pro");
    VYKStreamBuffer stream(file.data(), file.size());
    VYKImageLocal screennail;
    ASSERT_TRUE(VYKImage_LoadScreennail(&screennail, &stream, VYK_FORMAT_RAF, nullptr));
    EXPECT_EQ(screennail.GetSize(), Vyk::Size(320, 200));
    VYKImageLocal thumbnail;
    ASSERT_TRUE(stream.Seek(0, VYKStream::kFromStart));
    ASSERT_TRUE(VYKImage_LoadThumbnail(&thumbnail, &stream, VYK_FORMAT_RAF, nullptr));
    // Half of 320 x 200: the file holds no smaller image, so the thumbnail is made from the same
    // JPEG as the screennail.
    EXPECT_EQ(thumbnail.GetSize(), Vyk::Size(160, 100));

    file[88] = '\x7F';  // the length
    EXPECT_FALSE(VYKImage_LoadScreennail(&screennail, &stream, VYK_FORMAT_RAF, nullptr));
    EXPECT_TRUE(log.Contains("failed to read the JPEG data for thumbnail/screennail."));
}

TEST(RafLoader, SurvivesDamagedFiles)
{
    const VykTest::LogCapture log(Vyk::LogLevel::Error);
    VykTest::LoadDamagedCopies(MakeFile(VykTest::MakeMosaic(64, 40, 14)), VYK_FORMAT_RAF);
}

}  // namespace
