/*
 * Decodes and encodes PNG data in memory and compares the results with those of the separate
 * decoder DecodePng. Load and Save wrap the library calls so that tests pass whole files around as
 * strings; Load reports failure as false and Save as an empty string. Sample files serve for
 * decoding and damage, while images built in the tests serve for color profiles and for saving.
 * The tests that read samples are skipped where these are not installed.
 */
#include <Vyk/Color/Profiles/IccProfile.h>
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Foundation/Threads/Cancellation.h>
#include <Vyk/ImageIO/LoadFunctions.h>
#include <Vyk/Metadata/Model/FileFormats.h>
#include <Vyk/Metadata/Query/IccTags.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "ImageIO/Png/PngCodec.h"
#include "ImageIO/SaveFlags.h"
#include "Support/ImageSamples.h"
#include "Support/LogCapture.h"
#include "Support/PngFile.h"
#include "Support/Samples.h"
#include "Support/TemporaryFolder.h"

#include <numeric>

#include <gtest/gtest.h>

using VykTest::DecodePng;
using VykTest::PngPixels;

namespace
{

bool Load(const std::string& file, VYKImage& image, const Testable* cancel = nullptr)
{
    VYKStreamBuffer stream(file.data(), file.size());
    return VYKImage_Load_FullOptions(&image, &stream, VYK_FORMAT_PNG, ConvertYToRGB::No, SeparateChannels::No,
                                     ConvertTo16s::Yes, cancel, nullptr);
}

// Gathers size, channel count, bit depth and samples in the form that DecodePng returns, so one
// comparison covers them all.
PngPixels GetPixels(const VYKImage& image)
{
    return {image.GetWidth(), image.GetHeight(), image.GetNbChannels(), image.GetChannelBitCount(),
            VykTest::GetSamples(image)};
}

std::string Save(const VYKImage& image, unsigned int flags = 0)
{
    VYKMutableStreamBuffer stream;
    // An empty string stands for a refused save. A PNG file has at least its signature, so the two
    // cannot be confused.
    if (!VYKImageSaver_LibPNG().Save(image, stream, flags)) return {};
    return {static_cast<const char*>(stream.GetBuffer()), stream.GetSize()};
}

TEST(PngCodec, GivesThePixelsOfLibpng)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    const VykTest::LogCapture log;
    for (const std::string folder : {"png", "text"})
        for (const auto& path : VykTest::SamplesIn(folder, {".png"}))
        {
            const std::string file = VykTest::ReadFile(path);
            VYKImageLocal image;
            ASSERT_TRUE(Load(file, image)) << path;
            EXPECT_EQ(GetPixels(image), DecodePng(file)) << path;

            // The information is read from a second stream over the same bytes, independent of the
            // one that Load used up.
            VYKStreamBuffer stream(file.data(), file.size());
            VYKImageInfo info;
            EXPECT_TRUE(VYKImageInfo_Load(&info, &stream, VYK_FORMAT_PNG));
            // The cast compares the description alone. What is told from the file without its
            // pixels must agree with what a full load ends up with.
            EXPECT_EQ(info, static_cast<const VYKImageInfo&>(image)) << path;
        }
    EXPECT_FALSE(log.Contains("ERROR"));
}

TEST(PngCodec, RefusesDamagedFiles)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    const VykTest::LogCapture log;
    const std::string file = VykTest::ReadFile(VykTest::Sample("png/basn2c16.png"));
    std::string flipped = file;
    // The search finds the four letters of the chunk type, so 20 bytes on is byte 16 of the
    // compressed data. Flipping one bit there leaves the header intact, and the error shows only
    // while the pixels are decoded.
    flipped[file.find("IDAT") + 20] ^= 1;
    const std::string badHeader = VykTest::ReadFile(VykTest::Sample("damaged/bad-crc.png"));
    VYKImageLocal image;
    // The three files fail at different stages: one ends halfway, one has altered pixel data, and
    // one comes damaged from the samples.
    for (const std::string& damaged : {file.substr(0, file.size() / 2), flipped, badHeader})
        EXPECT_FALSE(Load(damaged, image));
    EXPECT_TRUE(log.Contains("(vyk_png_error) Read Error"));
    EXPECT_TRUE(log.Contains("Failed to decode PNG file"));

    CancellableTestable cancel;
    // Cancelled before the load starts and used with the undamaged file, so nothing but the
    // cancellation can make it fail.
    cancel.Cancel();
    EXPECT_FALSE(Load(file, image, &cancel));
}

TEST(PngCodec, KeepsTheColorProfile)
{
    using namespace Vyk;
    const VykTest::LogCapture log;
    for (const auto layout : {kSampleLayoutRGB_Planar, kSampleLayoutY})
    {
        VYKImageLocal image(4, 4, kSampleType8u, layout);
        ASSERT_TRUE(image.Create(nullptr, ""));
        // The same RGB profile is set on both images. It describes colors that a gray image lacks,
        // so it is expected to survive for RGB only, and the gray file must still save and load.
        ASSERT_TRUE(VYKExif_SetICCProfile_adobeRGB(&image.GetExif()));
        VYKImageLocal saved;
        ASSERT_TRUE(Load(Save(image, kSaveColorProfile), saved));
        const bool fits = layout != kSampleLayoutY;
        EXPECT_EQ(VYKExif_GetICCProfileNoCopy(&saved.GetExif()).size > 0, fits);
        // Chunk types stand uncompressed in the file, so a plain text search tells whether a
        // profile was written. Without the flag none may be.
        EXPECT_EQ(Save(image).find("iCCP"), std::string::npos);
    }
}

TEST(PngCodec, SavesWhatItLoads)
{
    const VykTest::LogCapture log;
    using namespace Vyk;
    // Each pair has the same channels, once in separate planes and once interlaced.
    const std::pair<SampleLayout, SampleLayout> layouts[] = {
        {kSampleLayoutY, kSampleLayoutY},
        {kSampleLayoutYA_Planar, kSampleLayoutYA_Interlaced},
        {kSampleLayoutRGB_Planar, kSampleLayoutRGB_Interlaced},
        {kSampleLayoutRGBA_Planar, kSampleLayoutRGBA_Interlaced},
    };
    for (const auto& [planar, interlaced] : layouts)
    {
        VYKImageLocal image(19, 11, kSampleType8u, planar);
        VYKImageLocal twin(19, 11, kSampleType8u, interlaced);
        ASSERT_TRUE(VYKImage_Create(&image, "") && VYKImage_Create(&twin, ""));
        std::vector<std::uint8_t> samples(std::size_t{19} * 11 * image.GetNbColors());
        // The count wraps after 255: four channels need 19 * 11 * 4 = 836 samples. Shifted rows or
        // swapped channels would still change the comparison.
        std::iota(samples.begin(), samples.end(), std::uint8_t{0});
        VykTest::SetSamples(image, samples);
        VykTest::SetSamples(twin, samples);

        const std::string file = Save(image);
        EXPECT_EQ(DecodePng(file), GetPixels(image)) << planar;
        // The layout in memory must leave no trace in the file, so the twin has to give the very
        // same bytes and not just equal pixels.
        EXPECT_EQ(Save(twin), file) << interlaced;
    }
    // Neither 16-bit samples nor the BGRA order can be saved, and both refusals arrive as the
    // empty string from Save.
    EXPECT_EQ(Save(VYKImageLocal(4, 4, kSampleType16u, kSampleLayoutY)), "");
    EXPECT_EQ(Save(VYKImageLocal(4, 4, kSampleType8u, kSampleLayoutBGRA_Planar)), "");
    EXPECT_TRUE(log.Contains("unsupported sample layout"));
}

}  // namespace
