/*
 * Checks the JPEG saver by writing images to memory and reading them back. MakeImage turns
 * interleaved 8-bit samples into an image of the wanted type and layout, and Save encodes it with
 * the settings in Options. The tests then decode the bytes to plain samples, search them for
 * markers, or reload them through LoadedJpeg to look at metadata and thumbnail. The pictures are
 * generated, except in the last test, which needs sample files.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/ImageIO/LoadFunctions.h>
#include <Vyk/ImageIO/SaveFunctions.h>
#include <Vyk/Metadata/Model/FileFormats.h>
#include <Vyk/Metadata/Query/IccTags.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>
#include <Vyk/PixelProcessing/Conversion/PixelConversion.h>

#include "Support/JpegFile.h"
#include "Support/LogCapture.h"
#include "Support/Samples.h"
#include "Support/TemporaryFolder.h"

#include <algorithm>
#include <functional>
#include <random>

#include <gtest/gtest.h>

using namespace Vyk;
using VykTest::DecodeJpeg;
using VykTest::JpegPixels;
using VykTest::MakeJpegPixels;

namespace
{

// The bits act separately, as WritesMetadataOnlyWhenAsked shows: 1 alone writes the author and the
// thumbnail but no colour profile, 16384 alone writes the profile but neither of the others.
constexpr unsigned int kAll = 1 | 16384;

// Describes the samples by a view that does not own them and leaves the change of type and layout
// to ConvertPixelData. Channel counts other than 1 and 3 are taken for CMYK.
std::unique_ptr<VYKImage> MakeImage(const JpegPixels& pixels, SampleType type, SampleLayout layout)
{
    const SampleLayout interlaced = pixels.channels == 1   ? kSampleLayoutY
                                    : pixels.channels == 3 ? kSampleLayoutRGB_Interlaced
                                                           : kSampleLayoutCMYK_Interlaced;
    void* samples = const_cast<unsigned char*>(pixels.samples.data());
    const PixelData source(PixelData::NoOwnerShipTag(), &samples, 1, kSampleType8u, interlaced, pixels.width,
                           pixels.height, pixels.width * pixels.channels);
    auto image = std::make_unique<VYKImageLocal>();
    EXPECT_TRUE(VYKImage_Create(image.get(), source.Size(), type, layout, nullptr, ""));
    EXPECT_TRUE(ConvertPixelData(source, *image->GetPixelData()));
    return image;
}

struct Options
{
    unsigned int flags = kAll;
    ThumbnailSave thumbnail = ThumbnailSave::Yes;
    JpegAutoRotation rotation = JpegAutoRotation::No;
    unsigned int quality = 100;
};

/// The file; empty when the image cannot be saved.
std::string Save(const VYKImage& image, const Options& options = {})
{
    VYKMutableStreamBuffer stream;
    const bool saved = VYKImage_SaveAs_Jpeg(&image, &stream, options.flags, options.thumbnail,
                                            options.rotation, options.quality);
    return saved ? std::string(static_cast<const char*>(stream.GetBuffer()), stream.GetSize()) : "";
}

int LargestDifference(const std::vector<unsigned char>& a, const std::vector<unsigned char>& b)
{
    // Different sizes give 255, the largest difference of two bytes, so a wrong size or number of
    // channels fails every tolerance used here.
    if (a.size() != b.size()) return 255;
    int largest = 0;
    for (std::size_t i = 0; i < a.size(); ++i)
        largest = std::max(largest, std::abs(a[i] - b[i]));
    return largest;
}

}  // namespace

// Eight layouts in four sample types make 32 files. 67 by 45 is no multiple of the 8 by 8 blocks
// of JPEG (67 = 8 * 8 + 3, 45 = 5 * 8 + 5), so blocks at the edges are partly filled. The
// reference has no alpha, so alpha in the file would fail by the sample count.
TEST(JpegSaver, WritesThePixelsOfEachFormat)
{
    const VykTest::LogCapture log;
    const std::pair<int, std::vector<SampleLayout>> layouts[] = {
        {1, {kSampleLayoutY, kSampleLayoutYA_Planar}},
        {3,
         {kSampleLayoutRGB_Planar, kSampleLayoutRGB_Interlaced, kSampleLayoutRGBA_Planar,
          kSampleLayoutBGRA_Interlaced}},
        {4, {kSampleLayoutCMYK_Planar, kSampleLayoutCMYK_Interlaced}},
    };
    for (const auto& [channels, channelLayouts] : layouts)
        for (const SampleLayout layout : channelLayouts)
            for (const SampleType type : {kSampleType8u, kSampleType16s, kSampleType16u, kSampleType16x})
            {
                SCOPED_TRACE(ToString(layout) + " " + ToString(type));
                JpegPixels pixels = MakeJpegPixels(67, 45, channels);
                const std::string file = Save(*MakeImage(pixels, type, layout));
                // What counts in a file is the absence of ink.
                if (channels == 4)
                    std::ranges::transform(pixels.samples, pixels.samples.begin(), std::bit_not<>());
                // JPEG is lossy even at quality 100, hence the tolerance. A CMYK reference is
                // inverted by now: 200 becomes ~200 = -201, which is 55 as a byte.
                EXPECT_LE(LargestDifference(DecodeJpeg(file).samples, pixels.samples), 6);
            }
}

TEST(JpegSaver, RefusesOtherFormats)
{
    const VykTest::LogCapture log;
    const JpegPixels pixels = MakeJpegPixels(16, 16, 3);
    EXPECT_EQ(Save(*MakeImage(pixels, kSampleType32f, kSampleLayoutRGB_Planar)), "");
    EXPECT_EQ(Save(*MakeImage(pixels, kSampleType8u, kSampleLayoutBGR_Interlaced)), "");
    EXPECT_TRUE(log.Contains("[JpegSave] Undefined pixel format"));
    EXPECT_EQ(Save(VYKImageLocal()), "");
}

TEST(JpegSaver, ChoosesTheResolutionOfColorsByQuality)
{
    const auto image = MakeImage(MakeJpegPixels(16, 16, 3), kSampleType8u, kSampleLayoutRGB_Planar);
    const auto samplingOf = [&](unsigned int quality) {
        const std::string file = Save(*image, {.quality = quality});
        // FF C0 starts the frame header. After the marker come length (2 bytes), precision (1),
        // height (2), width (2) and component count (1), so the first component has its number at
        // offset 10 and its sampling factors at 11. 0x22 halves the colours both ways, 0x11 keeps
        // them whole.
        return int{file[file.find("\xFF\xC0") + 11]};
    };
    EXPECT_EQ(samplingOf(50), 0x22);
    EXPECT_EQ(samplingOf(51), 0x11);
    EXPECT_EQ(Save(*image, {.quality = 150}), Save(*image, {.quality = 100}));
}

namespace
{

struct LoadedJpeg
{
    VYKImageLocal image;
    VYKImageLocal thumbnail;
    // Taken from the EXIF tag that locates the embedded JPEG (513 in directory 1). The result of
    // VYKImage_LoadThumbnail cannot tell, as it has to be true even for files that
    // WritesMetadataOnlyWhenAsked saves without a thumbnail.
    bool hasThumbnail = false;

    explicit LoadedJpeg(const std::string& file)
    {
        VYKStreamBuffer stream(file.data(), file.size());
        EXPECT_TRUE(VYKImage_Load_FullOptions(&image, &stream, VYK_FORMAT_JPEG, ConvertYToRGB::No,
                                              SeparateChannels::No, ConvertTo16s::Yes, nullptr, nullptr));
        stream.Seek(0, VYKStream::kFromStart);
        hasThumbnail = image.GetExif().HasTag({1, 513});
        EXPECT_TRUE(VYKImage_LoadThumbnail(&thumbnail, &stream, VYK_FORMAT_JPEG, nullptr));
    }
};

/// The brightest quarter: 0 for the left one above, 1 for the one beside it, 2 and 3 for those below.
int FindBrightestQuarter(const VYKImage& image)
{
    // Steps one byte per pixel through channel 0, so it suits 8-bit samples that are not
    // interleaved, like the gray ones used here.
    const auto at = [&](int x, int y) {
        return static_cast<const unsigned char*>(
            image.GetChannelBufferAddress(0))[y * image.GetRowByteSize() + x];
    };
    // The middle of each quarter lies far from the blurred edges. For 400 by 304 the points are
    // (100, 76), (300, 76), (100, 228) and (300, 228).
    const int left = image.GetWidth() / 4;
    const int top = image.GetHeight() / 4;
    const int values[] = {at(left, top), at(3 * left, top), at(left, 3 * top), at(3 * left, 3 * top)};
    return static_cast<int>(std::ranges::max_element(values) - values);
}

}  // namespace

TEST(JpegSaver, TurnsImageAndThumbnailTogether)
{
    const VykTest::LogCapture log;
    JpegPixels pixels{400, 304, 1, std::vector<unsigned char>(400 * 304, 20)};
    for (int y = 0; y < 152; ++y)
        std::fill_n(pixels.samples.begin() + y * 400, 200, 220);
    struct Case
    {
        int orientation;
        JpegAutoRotation rotation;
        Size size;
        int brightestQuarter;
        int savedOrientation;
    };
    using enum JpegAutoRotation;
    // The bright quarter starts in the upper left. Orientation 6 means a quarter turn clockwise,
    // which takes it to the upper right (1) and swaps the sides; 8 takes it to the lower left (2),
    // 3 to the lower right (3). A turned file is marked 1. The mirrored orientation 5 is not
    // turned and keeps its mark, as does 6 without rotation.
    const Case cases[] = {{1, Yes, {400, 304}, 0, 1}, {3, Yes, {400, 304}, 3, 1}, {6, Yes, {304, 400}, 1, 1},
                          {8, Yes, {304, 400}, 2, 1}, {6, No, {400, 304}, 0, 6},  {5, Yes, {400, 304}, 0, 5}};
    for (const Case& c : cases)
        for (const SampleType type : {kSampleType8u, kSampleType16s, kSampleType16u})
        {
            SCOPED_TRACE(c.orientation);
            const auto image = MakeImage(pixels, type, kSampleLayoutY);
            image->GetExif().SetTagValue({0, 274}, c.orientation);
            // These are the sides before turning, so orientation 6 passes the checks below only if
            // the saver swaps them to 304 and 400.
            image->GetExif().SetTagValue({0, 34665, 40962}, 400);
            image->GetExif().SetTagValue({0, 34665, 40963}, 304);
            const LoadedJpeg loaded(Save(*image, {.rotation = c.rotation}));
            EXPECT_EQ(loaded.image.GetSize(), c.size);
            EXPECT_EQ(FindBrightestQuarter(loaded.image), c.brightestQuarter);
            EXPECT_EQ(loaded.image.GetExif().GetTagValue({0, 274}).AsInt(), c.savedOrientation);
            EXPECT_EQ(loaded.image.GetExif().GetTagValue({0, 34665, 40962}).AsInt(), c.size.GetWidth());
            EXPECT_EQ(loaded.image.GetExif().GetTagValue({0, 34665, 40963}).AsInt(), c.size.GetHeight());
            ASSERT_TRUE(loaded.hasThumbnail);
            EXPECT_EQ(loaded.thumbnail.GetSize(), c.size / 2);
            EXPECT_EQ(FindBrightestQuarter(loaded.thumbnail), c.brightestQuarter);
        }
}

TEST(JpegSaver, LowersTheQualityOfLargeThumbnails)
{
    const VykTest::LogCapture log;
    // The default seed gives the same noise in every run. Noise compresses badly, which makes the
    // thumbnail too large at first.
    std::minstd_rand random;
    JpegPixels pixels{640, 640, 3, std::vector<unsigned char>(640 * 640 * 3)};
    for (std::size_t i = 0; i < pixels.samples.size(); ++i)
    {
        // Squares of two pixels, which are one in the thumbnail.
        const std::size_t row = i / (640 * 3);
        const std::size_t column = i / 3 % 640;
        // Copies samples that are already set, so the loop has to run upwards. The pixel at row 1,
        // column 1 takes the one above it, which took its value from column 0.
        pixels.samples[i] = row % 2      ? pixels.samples[i - 640 * 3]
                            : column % 2 ? pixels.samples[i - 3]
                                         : static_cast<unsigned char>(random());
    }
    const LoadedJpeg loaded(Save(*MakeImage(pixels, kSampleType8u, kSampleLayoutRGB_Planar)));
    EXPECT_TRUE(log.Contains("thumbnail too big for quality 80"));
    // Tag 514 in directory 1 is the length of the embedded JPEG in bytes.
    EXPECT_LE(loaded.image.GetExif().GetTagValue({1, 514}).AsInt(), 32768);
}

TEST(JpegSaver, WritesMetadataOnlyWhenAsked)
{
    const VykTest::LogCapture log;
    const auto image = MakeImage(MakeJpegPixels(640, 480, 3), kSampleType8u, kSampleLayoutRGB_Planar);
    VYKExif_SetICCProfile_adobeRGB(&image->GetExif());
    image->GetExif().SetTagValue({0, 315}, "Author");
    image->GetExif().SetTagValue({0, 274}, 6);
    const auto describe = [&](const Options& options) {
        const std::string file = Save(*image, options);
        const LoadedJpeg loaded(file);
        EXPECT_EQ(loaded.image.GetExif().GetTagValue({0, 274}).AsInt(), 6);
        std::string found = loaded.image.GetExif().HasTag({0, 315}) ? "author " : "";
        if (loaded.hasThumbnail) found += "thumbnail ";
        // Counts every occurrence, while the order of the words in the result is fixed here and
        // says nothing about the order in the file.
        for (auto at = file.find("ICC_PROFILE"); at != std::string::npos;
             at = file.find("ICC_PROFILE", at + 1))
            found += "profile ";
        return found;
    };
    EXPECT_EQ(describe({}), "author thumbnail profile profile ") << "the thumbnail has one too";
    EXPECT_EQ(describe({.thumbnail = ThumbnailSave::No}), "author profile ");
    EXPECT_EQ(describe({.flags = 1}), "author thumbnail ");
    // The thumbnail is missing although the options still ask for it, because it also needs bit 1.
    EXPECT_EQ(describe({.flags = 16384}), "profile ");
}

/// What cameras and programs wrote comes back.
TEST(JpegSaver, KeepsTheMetadataOfSamples)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    const VykTest::LogCapture log;
    // The colour profile, the size, the pointer to a directory, and the maker note, whose offsets follow its
    // place.
    const VYKPropertyID changed[] = {{0, 34665, 40961}, {0, 34665, 42240}, {0, 34665, 40962},
                                     {0, 34665, 40963}, {0, 34665, 40965}, {0, 34665, 37500}};
    for (const std::string folder : {"jpeg", "icc", "iptc", "text"})
        for (const auto& path : VykTest::SamplesIn(folder, {".jpg"}))
        {
            SCOPED_TRACE(path);
            const LoadedJpeg original(VykTest::ReadFile(path));
            const LoadedJpeg saved(Save(original.image));
            const VYKExif& exif = saved.image.GetExif();
            EXPECT_EQ(saved.image.GetSize(), original.image.GetSize());
            original.image.GetExif().EnumerateTags(
                VYKExif::kWithoutMakerNoteTags, [&](const VYKPropertyID& tag, const VYKExif& source) {
                    // Compares the EXIF directory (34665), the GPS directory (34853) and the
                    // orientation (274). The walk goes over the tags of the original, so tags that
                    // the saver adds are not noticed.
                    const bool isPhotoTag = tag.isChildOf({0, 34665}) || tag.isChildOf({0, 34853}) ||
                                            tag == VYKPropertyID{0, 274};
                    if (!isPhotoTag || std::ranges::find(changed, tag) != std::end(changed)) return true;
                    EXPECT_EQ(exif.GetRawTagValue(tag), source.GetRawTagValue(tag)) << tag.ToString();
                    return true;
                });
        }
}
