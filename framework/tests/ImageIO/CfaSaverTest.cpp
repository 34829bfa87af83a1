/*
 * Saves small numbered images as CFA files in memory and checks some header fields and the order
 * of the samples that follow. Because the samples count up from 0, that order shows which ones
 * were dropped at the edges and where split channels ended up. The last test takes away what the
 * saver must know, the Bayer layout and the precision, and expects it to write nothing.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "ImageIO/CfaSaver.h"
#include "Metadata/Loaders/CfaExifLoader.h"
#include "Support/ImageSamples.h"
#include "Support/LogCapture.h"

#include <cstring>

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

// Either the grid or the phase is enough to tell the saver the layout.
constexpr VYKPropertyID kBayerGrid{9, 11};
constexpr VYKPropertyID kBayerPhase{9, 12};
constexpr VYKPropertyID kPrecision{9, 13};

/// 16-bit samples 0, 1, 2 and so on, in interlaced order.
VYKImageLocal MakeImage(int width, int height, SampleLayout layout)
{
    VYKImageLocal image(width, height, kSampleType16s, layout);
    EXPECT_TRUE(VYKImage_Create(&image, ""));
    std::vector<std::uint8_t> samples(VykTest::GetSamples(image).size());
    // Writes the low byte of each sample and leaves the high byte 0, so the numbering holds for
    // images of up to 256 samples.
    for (std::size_t i = 0; i < samples.size(); i += 2)
        samples[i] = static_cast<std::uint8_t>(i / 2);
    VykTest::SetSamples(image, samples);
    EXPECT_TRUE(image.GetExif().SetTagValue(kPrecision, 14u));
    return image;
}

// Returns the bytes of the file, or an empty string if the saver refuses.
std::string Save(const VYKImage& image, ConvertTo16s convertTo16s = ConvertTo16s::Yes)
{
    VYKMutableStreamBuffer stream;
    if (!VYKImageSaver_LibCFA::SaveAsCFA(image, stream, convertTo16s)) return {};
    return {static_cast<const char*>(stream.GetBuffer()), stream.GetSize()};
}

std::vector<int> GetMosaic(const std::string& file)
{
    std::vector<int> samples;
    // The samples start after 128 bytes of header. Only their low bytes are read, which is enough
    // for the small numbers of MakeImage.
    for (std::size_t i = 128; i < file.size(); i += 2)
        samples.push_back(file[i]);
    return samples;
}

TEST(CfaSaver, WritesTheMosaicWithoutOddEdges)
{
    const VYKImageLocal image = MakeImage(5, 3, kSampleLayoutY);
    // Shares its tags with the image, so setting them here changes what the const image is saved
    // with.
    VYKExif exif = image.GetExif();
    ASSERT_TRUE(exif.SetTagValue(kBayerPhase, 2u));
    const std::string file = Save(image);
    // Of the rows 0 to 4, 5 to 9 and 10 to 14, the fifth column and the third row go, because the
    // mosaic needs whole 2x2 cells.
    EXPECT_EQ(GetMosaic(file), (std::vector{0, 1, 2, 3, 5, 6, 7, 8}));

    VYKStreamBuffer stream(file.data(), file.size());
    const auto header = ReadCfaHeader(stream);
    ASSERT_TRUE(header);
    EXPECT_EQ(header->halfWidth, 2u);
    EXPECT_EQ(header->halfHeight, 1u);
    EXPECT_EQ(header->layout, 2);
    EXPECT_EQ(header->bitsPerSample, 15);
    // Byte 17 holds the bits per sample: 15 after the conversion, and the 14 of the precision tag
    // without it.
    EXPECT_EQ(Save(image, ConvertTo16s::No)[17], 14);
}

TEST(CfaSaver, PutsSplitChannelsTogether)
{
    const VYKImageLocal image = MakeImage(2, 1, kSampleLayoutRGBG_Planar);
    VYKExif exif = image.GetExif();
    // Red, green of the first row, blue and green of the second row of two cells: 0 to 3 and 4 to 7.
    const std::pair<unsigned int, std::vector<int>> cases[] = {
        {0, {1, 2, 5, 6, 0, 3, 4, 7}},
        {1, {2, 1, 6, 5, 3, 0, 7, 4}},
        {2, {0, 1, 4, 5, 3, 2, 7, 6}},
        {3, {1, 0, 5, 4, 2, 3, 6, 7}},
    };
    // The phase decides where red lies in the cell. Phase 2 writes 0 1 above 3 2, with red at the
    // top left, and phase 0 writes 1 2 above 0 3. Green 1 stays in the upper row and green 3 in
    // the lower one in all four.
    for (const auto& [layout, mosaic] : cases)
    {
        ASSERT_TRUE(exif.SetTagValue(kBayerPhase, layout));
        EXPECT_EQ(GetMosaic(Save(image)), mosaic) << layout;
    }
}

TEST(CfaSaver, NeedsToKnowTheLayout)
{
    const VykTest::LogCapture log;
    const VYKImageLocal image = MakeImage(4, 4, kSampleLayoutY);
    // MakeImage sets the precision but neither grid nor phase.
    EXPECT_EQ(Save(image), "");
    VYKExif exif = image.GetExif();
    ASSERT_TRUE(exif.SetTagValue(kBayerGrid, 0x12345678u));
    EXPECT_EQ(Save(image), "");
    EXPECT_TRUE(log.Contains("VYKImageSaver_LibCFA::SaveAsCFA: unexpected Bayer grid: 305419896"));
    ASSERT_TRUE(exif.SetTagValue(kBayerGrid, 0x1E1E1E1Eu));
    // Byte 16 holds the layout, here derived from the grid alone.
    EXPECT_EQ(Save(image)[16], 1);
    // A known layout does not help without the precision.
    exif.RemoveTag(kPrecision);
    EXPECT_EQ(Save(image), "");
}

}  // namespace
