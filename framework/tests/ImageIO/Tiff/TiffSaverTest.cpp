/*
 * Tests that save images as TIFF in memory and read them back, with libtiff for the pixels and
 * with the library's own loader for metadata and thumbnails. Fill gives an image repeatable noise,
 * Save returns the file as a string, and pixels are compared as raw bytes. Further tests cover a
 * stream that already holds data, one that runs full, and a sample type that cannot be saved,
 * where failure must be reported and an existing file left alone.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/ImageIO/LoadFunctions.h>
#include <Vyk/ImageIO/SaveFunctions.h>
#include <Vyk/Metadata/Model/FileFormats.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "ImageIO/Tiff/TiffLoader.h"
#include "ImageIO/Tiff/TiffSaver.h"
#include "Support/ImageSamples.h"
#include "Support/LogCapture.h"
#include "Support/Samples.h"
#include "Support/TemporaryFolder.h"
#include "Support/TiffFile.h"

#include <random>

#include <gtest/gtest.h>

using namespace Vyk;
using VykTest::DecodeTiff;
using VykTest::GetSamples;
using VykTest::TiffFile;

namespace
{

// The image has to be created first, because the size of its samples tells how many bytes to
// generate. The generator keeps its default seed, so each call yields the same sequence and a
// failure can be repeated.
void Fill(VYKImage& image)
{
    ASSERT_TRUE(VYKImage_Create(&image, ""));
    std::minstd_rand random;
    std::vector<std::uint8_t> samples(GetSamples(image).size());
    // Uses bits 8 to 15 of each number. For float images the bytes are arbitrary patterns, which
    // does no harm as long as bytes and not values are compared.
    std::ranges::generate(samples, [&] { return static_cast<std::uint8_t>(random() >> 8); });
    VykTest::SetSamples(image, samples);
}

// A failed save gives an empty string, whatever was already written. Metadata and colour profile
// are always requested, so tests that compare tags need no further options.
std::string Save(const VYKImage& image, TiffCompression compression, TiffSampleFormatPolicy policy,
                 TiffBits bits = TiffBits::Keep, ThumbnailSave thumbnail = ThumbnailSave::No)
{
    VYKMutableStreamBuffer stream;
    const bool isSaved = VYKImageSaver_LibTiff::SaveAsTiff(
        image, stream, ExifSave::Yes, ColorProfileSave::Yes, compression, policy, bits, thumbnail);
    return isSaved ? std::string(static_cast<const char*>(stream.GetBuffer()), stream.GetSize()) : "";
}

TEST(TiffSaver, WritesWhatLibtiffReads)
{
    const VykTest::LogCapture log;
    // The numbers are what the file must contain. The format is 1 for unsigned, 2 for signed and 3
    // for float samples. LZW is requested for every case, but the float image is expected to be
    // stored without compression.
    const struct
    {
        SampleType type;
        SampleLayout layout;
        int bits, format, photometric, compression;
    } cases[] = {
        {kSampleType8u, kSampleLayoutY, 8, 1, PHOTOMETRIC_MINISBLACK, COMPRESSION_LZW},
        {kSampleType8u, kSampleLayoutYA_Planar, 8, 1, PHOTOMETRIC_MINISBLACK, COMPRESSION_LZW},
        {kSampleType8u, kSampleLayoutRGB_Planar, 8, 1, PHOTOMETRIC_RGB, COMPRESSION_LZW},
        {kSampleType8u, kSampleLayoutRGB_Interlaced, 8, 1, PHOTOMETRIC_RGB, COMPRESSION_LZW},
        {kSampleType8u, kSampleLayoutRGBA_Planar, 8, 1, PHOTOMETRIC_RGB, COMPRESSION_LZW},
        {kSampleType8u, kSampleLayoutCMYK_Planar, 8, 1, PHOTOMETRIC_SEPARATED, COMPRESSION_LZW},
        {kSampleType16u, kSampleLayoutRGB_Planar, 16, 1, PHOTOMETRIC_RGB, COMPRESSION_LZW},
        {kSampleType16s, kSampleLayoutRGB_Planar, 16, 2, PHOTOMETRIC_RGB, COMPRESSION_LZW},
        {kSampleType32s, kSampleLayoutY, 32, 2, PHOTOMETRIC_MINISBLACK, COMPRESSION_LZW},
        {kSampleType32f, kSampleLayoutRGB_Planar, 32, 3, PHOTOMETRIC_RGB, COMPRESSION_NONE},
    };
    for (const auto& [type, layout, bits, format, photometric, compression] : cases)
        for (const int byteOrder : {0x4949, 0x4D4D})
        {
            VYKImageLocal image(301, 203, type, layout);
            Fill(image);
            // 0x4949 and 0x4D4D are the marks "II" and "MM" that start little-endian and
            // big-endian TIFF files. The saver takes the byte order from this tag, while the
            // decoded samples must come out the same.
            ASSERT_TRUE(image.GetExif().SetTagValue({15, 1, 10}, byteOrder));
            const TiffFile file = DecodeTiff(Save(image, TiffCompression::Lzw, TiffSampleFormatPolicy::Keep));
            EXPECT_EQ(file.samples, GetSamples(image)) << type << layout;
            EXPECT_EQ(file.bits, bits);
            EXPECT_EQ(file.sampleFormat, format);
            EXPECT_EQ(file.photometric, photometric);
            EXPECT_EQ(file.compression, compression);
            EXPECT_EQ(file.isBigEndian, byteOrder == 0x4D4D);
            // The comparison counts as 0 or 1: one extra sample for the two layouts with alpha and
            // none for the rest. The fourth channel of CMYK is an ink and therefore not extra.
            EXPECT_EQ(file.extraSamples,
                      layout == kSampleLayoutYA_Planar || layout == kSampleLayoutRGBA_Planar);
        }
}

bool Load(const std::string& file, VYKImageFormats format, VYKImage& image)
{
    VYKStreamBuffer stream(file.data(), file.size());
    // Gray is not turned into RGB, so that images of one channel also reach the saver with one
    // channel.
    return VYKImage_Load_FullOptions(&image, &stream, format, ConvertYToRGB::No, SeparateChannels::No,
                                     ConvertTo16s::Yes, nullptr, nullptr);
}

/// The tags of the photograph that a copy has too. Its own are where directories lie and the names of the
/// colour space.
std::vector<VYKPropertyID> FindKeptTags(const VYKExif& exif)
{
    std::vector<VYKPropertyID> tags;
    // The main directory is checked by a fixed list, since other tags there, such as the
    // compression or the place of the strips, describe the file itself and may rightly differ in a
    // copy.
    for (const int tag : {270, 271, 272, 274, 282, 283, 296, 305, 306, 315, 33432, 33723, 34675})
        if (exif.HasTag(kMainDirectory + tag)) tags.push_back(kMainDirectory + tag);
    // Exif and GPS tags are taken as they come, apart from four exceptions. Tags outside these two
    // directories drop out here.
    exif.EnumerateTags(VYKExif::kWithoutMakerNoteTags, [&](const VYKPropertyID& path, const VYKExif&) {
        const int tag = path.GetTag();
        // The offsets in the maker note follow its place.
        const bool isKept = tag != 37500 && tag != 40961 && tag != 40965 && tag != 42240;
        if (isKept && (path.isChildOf(kExifDirectory, true) || path.isChildOf(kGpsDirectory, true)))
            tags.push_back(path);
        return true;
    });
    return tags;
}

TEST(TiffSaver, KeepsPixelsAndMetadataOfAllSamples)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    const VykTest::LogCapture log;
    const std::pair<const char*, VYKImageFormats> folders[] = {
        {"tiff", VYK_FORMAT_TIFF}, {"png", VYK_FORMAT_PNG}, {"jpeg", VYK_FORMAT_JPEG}};
    for (const auto& [folder, format] : folders)
        for (const auto& path : VykTest::SamplesIn(folder, {".tif", ".tiff", ".png", ".jpg"}))
        {
            constexpr std::uintmax_t kLarge = 100 * 1024;
            // Files above 102,400 bytes are passed over before they are read, which keeps the run
            // through three folders short.
            if (std::filesystem::file_size(path) > kLarge) continue;
            VYKImageLocal image;
            const bool isLoaded = Load(VykTest::ReadFile(path), format, image);
            // One named sample may fail to load and is then passed over; a failure of any other
            // ends the test.
            ASSERT_TRUE(isLoaded || path.filename() == "bigtiff.tif") << path;
            if (!isLoaded) continue;
            const std::string file = Save(image, TiffCompression::Lzw, TiffSampleFormatPolicy::Keep);
            EXPECT_EQ(DecodeTiff(file).samples, GetSamples(image)) << path;
            VYKImageLocal copy;
            ASSERT_TRUE(Load(file, VYK_FORMAT_TIFF, copy)) << path;
            // The list comes from the source image, so a tag that the copy lacks shows up as a
            // difference.
            for (const VYKPropertyID& tag : FindKeptTags(image.GetExif()))
                EXPECT_EQ(copy.GetExif().GetTagValue(tag), image.GetExif().GetTagValue(tag)) << path << tag;
        }
}

TEST(TiffSaver, AddsAThumbnailToLargeImages)
{
    const VykTest::LogCapture log;
    // At 700 x 200 the thumbnail has a quarter of each side, 175 x 50. At 300 x 200 none is
    // expected, for which the empty size stands.
    for (const auto& [width, size] : {std::pair(700, Size(175, 50)), {300, Size()}})
    {
        VYKImageLocal image(width, 200, kSampleType16u, kSampleLayoutRGB_Planar);
        Fill(image);
        const std::string file = Save(image, TiffCompression::Lzw, TiffSampleFormatPolicy::Convert,
                                      TiffBits::Keep, ThumbnailSave::Yes);
        VYKStreamBuffer stream(file.data(), file.size());
        VYKImageLocal thumbnail;
        EXPECT_EQ(VYKImageLoader_LibTiff::LoadNailImage(thumbnail, stream, {1}, nullptr), size.Min() > 0);
        EXPECT_EQ(thumbnail.GetSize(), size);
        EXPECT_TRUE(VYKImage_LoadThumbnail(&thumbnail, &stream, VYK_FORMAT_TIFF, nullptr));
        EXPECT_EQ(thumbnail.GetSampleType(), kSampleType8u);
        // Where the file has no thumbnail, this call still succeeds and gives the picture in its
        // full size of 300 x 200, in 8 bits although the saved image has 16.
        EXPECT_EQ(thumbnail.GetSize(), size.Min() > 0 ? size : image.GetSize());
    }
}

TEST(TiffSaver, WritesBehindOtherData)
{
    const VykTest::LogCapture log;
    VYKImageLocal image(33, 21, kSampleType8u, kSampleLayoutRGB_Planar);
    Fill(image);
    VYKMutableStreamBuffer stream;
    ASSERT_TRUE(stream.WriteExactly("before", 6));
    ASSERT_TRUE(VYKImageSaver_LibTiff().Save(image, stream, 1));
    // Cuts off the 6 bytes of "before". The rest must be a complete file by itself, so its offsets
    // have to count from the TIFF header and not from the start of the stream.
    const std::string file(static_cast<const char*>(stream.GetBuffer()) + 6, stream.GetSize() - 6);
    EXPECT_EQ(DecodeTiff(file).samples, GetSamples(image));
}

/// Has no room for more than a part of the file.
class FullStream : public VYKMutableStreamBuffer
{
public:
    explicit FullStream(std::uint64_t capacity) : capacity_(capacity) {}

    bool Write(const void* buffer, std::uint64_t size, std::uint64_t& writtenCount) override
    {
        writtenCount = 0;
        // A write that would pass the capacity is refused as a whole and reports 0 bytes. One that
        // ends exactly at the capacity goes through.
        return GetOffset() + size <= capacity_ && VYKMutableStreamBuffer::Write(buffer, size, writtenCount);
    }

private:
    std::uint64_t capacity_;
};

TEST(TiffSaver, TellsThatItFails)
{
    const VykTest::LogCapture log;
    VYKImageLocal image(400, 400, kSampleType8u, kSampleLayoutRGB_Planar);
    Fill(image);
    // Uncompressed pixels take 400 x 400 x 3 = 480,000 bytes. The stream runs full at once, within
    // the 8-byte header, shortly behind it, and among the pixels. With 480,050 bytes the pixels
    // would fit, but not the header and directory as well.
    for (const std::uint64_t capacity : {0, 4, 10, 1000, 300'000, 480'050})
    {
        FullStream stream(capacity);
        EXPECT_FALSE(VYKImageSaver_LibTiff::SaveAsTiff(image, stream, ExifSave::No, ColorProfileSave::Yes,
                                                       TiffCompression::None, TiffSampleFormatPolicy::Convert,
                                                       TiffBits::Keep, ThumbnailSave::No))
            << capacity;
    }
    // Images of half floats have no matching TIFF format in the saver, so the save must fail and
    // say so in the log.
    VYKImageLocal unknown(4, 4, kSampleType16f, kSampleLayoutY);
    ASSERT_TRUE(VYKImage_Create(&unknown, ""));
    EXPECT_EQ(Save(unknown, TiffCompression::None, TiffSampleFormatPolicy::Keep), "");
    EXPECT_TRUE(log.Contains("Sample format could not be deduced for tiff export."));
    const VykTest::TemporaryFolder folder;
    VykTest::WriteFile(folder.File("a.tif"), "old");
    // The target must not be emptied or replaced before it is certain that the image can be saved.
    EXPECT_FALSE(VYKImage_SaveAs_Tiff(&unknown, folder.File("a.tif"), 1, TiffCompression::None,
                                      TiffSampleFormatPolicy::Keep, TiffBits::Keep, ThumbnailSave::No));
    EXPECT_EQ(VykTest::ReadFile(folder.File("a.tif")), "old");
}

}  // namespace
