/*
 * Checks the DNG loader with small files that EncodeDng builds in memory, and with samples from
 * real cameras. A typical test describes its image with MakeImage, encodes it, and compares the
 * list of samples that LoadPlanes returns; an empty list stands for a failed load. Other tests
 * load previews, compare mosaics with those of LibRaw, damage files or cancel the load. A
 * LogCapture has to exist before the load whose messages a test looks for, and the feature toggle
 * that one test enables is shared, so that test disables it again.
 */
#include <Vyk/Color/Profiles/ColorManagementProfile.h>
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Foundation/FeatureToggles.h>
#include <Vyk/Foundation/Framework.h>
#include <Vyk/ImageIO/LoadFunctions.h>
#include <Vyk/Metadata/Model/FileFormats.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "ImageIO/Dng/DngLoader.h"
#include "Metadata/Loaders/DngExifLoader.h"
#include "Support/DngFile.h"
#include "Support/LogCapture.h"
#include "Support/RawPixels.h"
#include "Support/Samples.h"
#include "Support/StopAfter.h"
#include "Support/TemporaryFolder.h"

#include <algorithm>

#include <gtest/gtest.h>

using VykTest::DngImage;
using VykTest::EncodeDng;
using VykTest::LoadMosaic;
using VykTest::LoadRaw;

namespace
{

enum Tag : std::uint16_t
{
    kGpsVersion = 0,  ///< misplaced by some programs
    kMake = 271,
    kModel = 272,
    kLinearizationTable = 50712,
    kBlackLevel = 50714,
    kWhiteLevel = 50717,
};

constexpr std::uint16_t kByte = 1;
constexpr std::uint16_t kShort = 3;
constexpr std::uint16_t kLong = 4;

/// The samples of all planes, one behind the other.
std::vector<int> GetPlanes(const VYKImage& image)
{
    std::vector<int> samples;
    for (int plane = 0; plane < image.GetNbChannels(); ++plane)
    {
        VYKBuffer buffer;
        image.GetChannelBuffer(buffer, plane);
        for (int y = 0; y < buffer.GetHeight(); ++y)
        {
            // Steps by the row size in bytes that the buffer tells, which need not be the width
            // times two.
            const auto* const row = static_cast<const std::byte*>(buffer.GetChannelBufferAddress(0)) +
                                    y * buffer.GetRowByteSize();
            const auto* const first = reinterpret_cast<const std::int16_t*>(row);
            samples.insert(samples.end(), first, first + buffer.GetWidth());
        }
    }
    return samples;
}

/// Empty when the file cannot be loaded.
std::vector<int> LoadPlanes(const std::string& file, ConvertTo16s convertTo16s = ConvertTo16s::Yes)
{
    VYKImageLocal image;
    return LoadRaw(file, VYK_FORMAT_DNG, image, convertTo16s) ? GetPlanes(image) : std::vector<int>();
}

// Makes a picture of one row, as wide as the samples allow: 6 samples in 3 channels are 2 pixels.
// The samples are given pixel by pixel, while GetPlanes returns them plane by plane.
DngImage MakeImage(std::uint16_t bits, std::vector<std::uint16_t> samples,
                   std::vector<VykTest::DngTagValue> tags = {}, std::uint16_t channels = 1)
{
    // The initializers run in this order, so the size is read before the samples are moved away.
    return {.width = static_cast<std::uint32_t>(samples.size() / channels),
            .height = 1,
            .channels = channels,
            .bits = bits,
            .samples = std::move(samples),
            .tags = std::move(tags)};
}

TEST(DngLoader, FitsWideSamplesIntoTheImage)
{
    const VykTest::LogCapture log;
    // The scale follows the white level, not the width of the stored sample: 8192 * 32767 / 65535
    // is 4096, and with a white level of 2^20 - 1 it is 256.
    const std::pair<double, std::vector<int>> whiteLevels[] = {
        {65535, {0, 4096, 16384}}, {(1 << 20) - 1, {0, 256, 1024}}, {(1 << 24) - 1, {0, 16, 64}}};
    for (const auto& [white, expected] : whiteLevels)
        for (const std::uint16_t bits : {24, 32})
            for (const bool isBigEndian : {false, true})
            {
                const DngImage image = MakeImage(bits, {0, 8192, 32768}, {{kWhiteLevel, kLong, {white}}});
                EXPECT_EQ(LoadPlanes(EncodeDng({image}, isBigEndian)), expected) << white << ' ' << bits;
            }
}

TEST(DngLoader, LoadsTheMosaicsThatLibRawReads)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    const VykTest::LogCapture log;
    const Vyk::ScopedFramework framework(3);
    for (const char* name :
         {"canon-eos-r5-crop-256x172.dng", "canon-kiss-x4-magic-lantern.dng", "testcam-32x32.dng"})
    {
        SCOPED_TRACE(name);
        const std::string file = VykTest::ReadFile(VykTest::Sample(std::string("dng/") + name));
        EXPECT_EQ(LoadMosaic(file, VYK_FORMAT_DNG), VykTest::DecodeWithLibRaw(file));
    }
}

TEST(DngLoader, ScalesTheSamplesTo15Bits)
{
    const VykTest::LogCapture log;
    // Without a white level, the largest value of the bit depth becomes 32767: 2048 of 4095 gives
    // 16387.5, rounded to 16388. An index past the end of the linearization table takes its last
    // entry, so 255 reads 65535, and an empty table changes nothing. Black is subtracted without
    // stretching the rest, so 9 with a black of 10 becomes -2 and 16383 becomes 32747. Three
    // channels come out by plane: the pixels (0, 16383, 1) and (3, 8192, 2) give 0, 6, then 32767,
    // 16385, then 2, 4.
    const struct
    {
        DngImage image;
        std::vector<int> samples;
    } cases[] = {
        {MakeImage(12, {0, 2048, 4095}), {0, 16388, 32767}},
        {MakeImage(16, {0, 2048, 4095}, {{kWhiteLevel, kShort, {4095}}}), {0, 16388, 32767}},
        {MakeImage(16, {0, 32768, 65535}), {0, 16384, 32767}},
        {MakeImage(16, {0, 32768, 65535},
                   {{kGpsVersion, kByte, {2, 3, 0, 0}}, {kLinearizationTable, kShort, {}}}),
         {0, 16384, 32767}},
        {MakeImage(8, {0, 1, 2, 255},
                   {{kLinearizationTable, kShort, {0, 4096, 65535}}, {kWhiteLevel, kShort, {65535}}}),
         {0, 2048, 32767, 32767}},
        {MakeImage(14, {0, 16383, 1, 3, 8192, 2}, {}, 3), {0, 6, 32767, 16385, 2, 4}},
        {MakeImage(14, {10, 10, 10, 16383, 9, 11}, {{kBlackLevel, kShort, {10, 10, 10}}}, 3),
         {0, 32747, 0, -2, 0, 2}},
        {MakeImage(8, {0, 1, 1, 2, 2, 0},
                   {{kLinearizationTable, kShort, {0, 4096, 65535}}, {kWhiteLevel, kLong, {65535}}}, 3),
         {0, 32767, 2048, 32767, 2048, 0}},
    };
    for (const auto& [image, samples] : cases)
        EXPECT_EQ(LoadPlanes(EncodeDng({image})), samples);
    // Samples of 16 bits cannot reach a white level above 65535, and the load fails instead of
    // scaling them down.
    for (const double white : {65537.0, 4294967295.0})
        EXPECT_TRUE(
            LoadPlanes(EncodeDng({MakeImage(16, {0, 2048}, {{kWhiteLevel, kLong, {white}}})})).empty())
            << "no sample reaches " << white;
}

TEST(DngLoader, CorrectsTheRangeThatCanonFilesTellForSamplesOf12Bits)
{
    const std::vector<std::uint16_t> table{0, 7, 60000};
    // The corrected files have a white level of 65535 and no sample above 4095. There 4095 becomes
    // white and the table is ignored, else 4095 would read the last entry, 60000, and give 30000.
    // One sample of 4096 prevents the correction, and 4095 becomes 2047. In the last case the
    // table stays in use: 1 reads 7 and gives 3, and 16383 reads the last entry.
    const struct
    {
        std::uint16_t bits;
        double white;
        std::vector<std::uint16_t> samples;
        std::vector<std::uint16_t> table;
        std::vector<int> expected;
        bool isCorrected;
    } cases[] = {
        {16, 65535, {0, 4095}, table, {0, 32767}, true},
        {12, 65535, {0, 4095}, {}, {0, 32767}, true},
        {16, 65535, {0, 4095, 4096}, {}, {0, 2047, 2048}, false},
        {16, 32768, {40000, 0, 2}, {}, {20000, 0, 1}, false},
        {14, 65535, {2, 1, 16383}, table, {30000, 3, 30000}, false},
    };
    for (const auto& [bits, white, samples, linear, expected, isCorrected] : cases)
    {
        const VykTest::LogCapture log;
        DngImage image = MakeImage(
            bits, samples, {{kMake, "Canon"}, {kModel, "Canon EOS 5D"}, {kWhiteLevel, kLong, {white}}});
        if (!linear.empty())
            image.tags.push_back({kLinearizationTable, kShort, {linear.begin(), linear.end()}});
        // In rows of one sample each, the last one decides.
        std::swap(image.width, image.height);
        EXPECT_EQ(LoadPlanes(EncodeDng({image})), expected);
        EXPECT_EQ(log.Contains("raw precision and white level have been corrected."), isCorrected);
    }
}

TEST(DngLoader, ChoosesTheImage)
{
    const VykTest::LogCapture log;
    // The results tell which image was read, since samples of 16 bits are halved: 4, 8 from the
    // mosaic become 2, 4, and 2, 4, 6 from the enhanced image become 1, 2, 3. The preview in front
    // must not be taken.
    const DngImage preview = MakeImage(8, {1, 2, 3}, {{254, kLong, {1}}, {262, kShort, {2}}}, 3);
    const DngImage mosaic = MakeImage(16, {4, 8});
    const DngImage enhanced = MakeImage(16, {2, 4, 6}, {{254, kLong, {16}}}, 3);
    const std::string file = EncodeDng({preview, mosaic, enhanced});
    EXPECT_EQ(LoadPlanes(file), (std::vector<int>{2, 4}));
    EXPECT_TRUE(log.Contains("Use SupportEnhancedDNG feature toggle"));
    Vyk::FeatureToggles::Enable(Vyk::FeatureToggles::Key::SupportEnhancedDNG);
    EXPECT_EQ(LoadPlanes(file), (std::vector<int>{1, 2, 3}));
    // The toggle outlives the test, so it must be off again for those that follow.
    Vyk::FeatureToggles::Disable(Vyk::FeatureToggles::Key::SupportEnhancedDNG);
}

TEST(DngLoader, KeepsOneOfTwoSamplesForEachSite)
{
    const VykTest::LogCapture log;
    // The sites hold the pairs (1, 100) and (2, 200), and the first of each pair stays. The file
    // loads only with the camera names that are added below; without them, two channels are
    // refused.
    DngImage image =
        MakeImage(14, {1, 100, 2, 200},
                  {{262, kShort, {32803}}, {33421, kShort, {2, 2}}, {33422, kByte, {0, 1, 1, 2}}}, 2);
    EXPECT_TRUE(LoadPlanes(EncodeDng({image}), ConvertTo16s::No).empty());
    EXPECT_TRUE(log.Contains("CFA DNG has 2 channels instead of 1"));
    image.tags.insert(image.tags.end(), {{kMake, "Canon"}, {kModel, "Canon EOS 5D Mark IV"}});
    EXPECT_EQ(LoadPlanes(EncodeDng({image}), ConvertTo16s::No), (std::vector<int>{1, 2}));
}

TEST(DngLoader, LoadsThePreviews)
{
    const VykTest::LogCapture log;
    constexpr std::uint16_t kLossyJpeg = 34892;
    // The encoding tells EncodeDng how to store the data, while the compression is what tag 259
    // declares. They may disagree: the pair 1 and 7 declares JPEG over data that is stored in
    // another way.
    const auto makePreview = [](std::uint32_t size, std::uint16_t encoding, std::uint16_t compression) {
        return VykTest::AddNoise(
            {.width = size,
             .height = size,
             .channels = 3,
             .bits = 8,
             .compression = encoding,
             .tags = {{254, kLong, {1}}, {259, kShort, {double(compression)}}, {262, kShort, {2}}}});
    };
    VYKImageLocal image;
    // Gives the width of the loaded preview, or 0 after a failure. The calls share one image, so
    // the metadata read at the end is that of the last call.
    const auto getSize = [&image](const std::string& file, bool isThumbnail) {
        VYKStreamBuffer stream(file.data(), file.size());
        VYKExifLoader_DNG exifLoader;
        VYKImageLoader_DNG loader;
        const bool isLoaded = isThumbnail ? loader.LoadThumbnail(exifLoader, image, stream, nullptr, nullptr)
                                          : loader.LoadScreennail(exifLoader, image, stream, nullptr);
        return isLoaded ? image.GetWidth() : 0;
    };
    const DngImage mosaic = MakeImage(16, {4, 8});
    DngImage small = makePreview(16, 1, 1);
    const std::string file = EncodeDng({small, mosaic, makePreview(48, kLossyJpeg, 7)});
    EXPECT_EQ(getSize(file, true), 16);
    EXPECT_EQ(getSize(file, false), 48);
    EXPECT_EQ(getSize(EncodeDng({mosaic}), true), 0);
    EXPECT_TRUE(log.Contains("Failed to find thumbnail IFD."));
    EXPECT_EQ(getSize(EncodeDng({small, mosaic, makePreview(48, 1, 7)}), false), 0);
    EXPECT_TRUE(log.Contains("Cannot load JPEG sub image."));

    small.tags.push_back({50970, kLong, {3}});
    EXPECT_EQ(getSize(EncodeDng({small, mosaic}), true), 16);
    EXPECT_EQ(ReadDeducedICCProfileIDFromExif(image.GetExif()), VYKColorManagementProfileID::AdobeRGB);
}

TEST(DngLoader, SurvivesDamagedFiles)
{
    const VykTest::LogCapture log(Vyk::LogLevel::Error);
    const Vyk::ScopedFramework framework(3);
    const std::vector<VykTest::DngTagValue> tags{{50721, 11, std::vector<double>(9, 1)},
                                                 {kLinearizationTable, kShort, {0, 100, 200}}};
    for (const std::uint16_t compression : {1, 7, 8})
        VykTest::LoadDamagedCopies(EncodeDng({VykTest::AddNoise({.width = 40,
                                                                 .height = 30,
                                                                 .compression = compression,
                                                                 .tileWidth = 32,
                                                                 .tileHeight = 16,
                                                                 .tags = tags})}),
                                   VYK_FORMAT_DNG);
}

TEST(DngLoader, StopsWhenCancelled)
{
    const VykTest::LogCapture log;
    const std::string file = EncodeDng({VykTest::AddNoise(
        {.width = 64, .height = 640, .compression = 7, .tileWidth = 32, .tileHeight = 320})});
    VYKImageLocal image;
    int questions = 0;
    // Loads again with a larger allowance until a load gets through, so questions ends as the
    // number of loads that were stopped. The temporary lives until the condition has been
    // evaluated, which keeps the pointer valid during the load.
    while (!LoadRaw(file, VYK_FORMAT_DNG, image, ConvertTo16s::Yes,
                    std::make_unique<VykTest::StopAfter>(questions).get()))
        ++questions;
    EXPECT_GT(questions, 10);
    EXPECT_FALSE(log.Contains("exception caught"));
}

}  // namespace
