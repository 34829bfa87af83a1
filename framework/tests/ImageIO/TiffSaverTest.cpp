/*
 * Saves noise images of several sample types and layouts as TIFF in memory and compares what
 * libtiff decodes with the source and with expected tag values. Fill prepares the image, Save
 * returns the bytes of the file or an empty string on failure, and DecodeTiff gives back the
 * fields to check.
 */
#include <Vyk/Core/VYKImage.h>
#include <Vyk/Foundation/Value.h>
#include <Vyk/ImageIO/LoadFunctions.h>
#include <Vyk/ImageIO/SaveFunctions.h>
#include <Vyk/Metadata/Model/FileFormats.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "ImageIO/TiffLoader.h"
#include "ImageIO/TiffSaver.h"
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

void Fill(VYKImage& image)
{
    // The image must exist before its samples are counted. If this fails, the assertion leaves
    // only Fill, and the calling test goes on.
    ASSERT_TRUE(VYKImage_Create(&image, ""));
    // The default seed makes the noise the same for each call, so failures can be repeated.
    std::minstd_rand random;
    std::vector<std::uint8_t> samples(GetSamples(image).size());
    std::ranges::generate(samples, [&] { return static_cast<std::uint8_t>(random() >> 8); });
    VykTest::SetSamples(image, samples);
}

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
    // LZW is requested for every case, yet the float image must be stored uncompressed. Formats 1,
    // 2 and 3 are unsigned, signed and float samples.
    const struct
    {
        SampleType type;
        SampleLayout layout;
        int bits, format, photometric, compression;
    } cases[] = {
        {kSampleType8u, kSampleLayoutY, 8, 1, PHOTOMETRIC_MINISBLACK, COMPRESSION_LZW},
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
            // The saver takes the byte order from this tag: 0x4949 is "II" for little-endian and
            // 0x4D4D is "MM" for big-endian files.
            ASSERT_TRUE(image.GetExif().SetTagValue({15, 1, 10}, byteOrder));
            const TiffFile file = DecodeTiff(Save(image, TiffCompression::Lzw, TiffSampleFormatPolicy::Keep));
            EXPECT_EQ(file.samples, GetSamples(image)) << type << layout;
            EXPECT_EQ(file.bits, bits);
            EXPECT_EQ(file.sampleFormat, format);
            EXPECT_EQ(file.photometric, photometric);
            EXPECT_EQ(file.compression, compression);
            EXPECT_EQ(file.isBigEndian, byteOrder == 0x4D4D);
            // Alpha is the one extra sample here; the fourth channel of CMYK is an ink and does
            // not count.
            EXPECT_EQ(file.extraSamples, layout == kSampleLayoutRGBA_Planar ? 1 : 0);
        }
}

}  // namespace
