/*
 * Decodes tiled lossless JPEG data into a 16-bit image and checks where the samples end up.
 * MakeFile numbers the samples of a DNG file, so a number in the result tells the place it came
 * from, and Decode hands the file to the decoder together with an output image of a chosen size
 * and layout. An empty Mosaic means refusal.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/ImageIO/RawLoaders/ArwLosslessTiles.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Support/DngFile.h"
#include "Support/LogCapture.h"
#include "Support/RawPixels.h"

#include <gtest/gtest.h>

namespace
{

/// The samples count up row by row.
std::string MakeFile(std::uint32_t width, std::uint32_t height)
{
    // The tiles measure 256 by 256 samples and are coded with four components, which the decoder
    // spreads over squares of 2 by 2 pixels.
    VykTest::DngImage image{.width = width,
                            .height = height,
                            .bits = 14,
                            .compression = 7,
                            .tileWidth = 256,
                            .tileHeight = 256,
                            .jpegComponents = 4};
    // The numbers wrap above 65535. The largest file here has 1024 * 4 = 4096 samples, so they
    // stay unique.
    for (std::uint32_t i = 0; i < width * height; ++i)
        image.samples.push_back(static_cast<std::uint16_t>(i));
    return VykTest::EncodeDng({image});
}

VykTest::Mosaic Decode(const std::string& file, int width, int height,
                       Vyk::SampleLayout layout = Vyk::kSampleLayoutY)
{
    VYKStreamBuffer stream(file.data(), file.size());
    VYKImageLocal image(width, height, Vyk::kSampleType16s, layout);
    VYKImage_Create(&image, "");
    return DecodeLosslessJpeg(image, stream) ? VykTest::GetMosaic(image) : VykTest::Mosaic();
}

TEST(ArwLosslessTiles, PutsTheSamplesInTheirPlaces)
{
    const VykTest::LogCapture log;
    const auto samples = Decode(MakeFile(1024, 4), 1024, 4).samples;
    ASSERT_EQ(samples.size(), 4096);
    const auto row = [&](int y, int x) {
        const auto first = samples.begin() + y * 1024 + x;
        return std::vector<int>(first, first + 4);
    };
    // Four samples in a row of the input form a square: 0 and 1 lie above 2 and 3, and the next
    // square has 4 and 5 above 6 and 7.
    EXPECT_EQ(row(0, 0), (std::vector<int>{0, 1, 4, 5}));
    EXPECT_EQ(row(1, 0), (std::vector<int>{2, 3, 6, 7}));
    EXPECT_EQ(row(0, 252), (std::vector<int>{504, 505, 508, 509}));
    // Input row 0 fills the left 256 columns of the first two output rows with its samples 0 to
    // 511, and input row 1 fills the 256 columns beside them, starting with 1024. This pairing is
    // why the width must be a multiple of 512 and the height even.
    EXPECT_EQ(row(0, 256), (std::vector<int>{1024, 1025, 1028, 1029}));
    EXPECT_EQ(row(1, 256), (std::vector<int>{1026, 1027, 1030, 1031}));
    EXPECT_EQ(row(3, 1020), (std::vector<int>{4090, 4091, 4094, 4095}));
}

TEST(ArwLosslessTiles, RefusesWhatDoesNotFit)
{
    const VykTest::LogCapture log;
    const std::string file = MakeFile(512, 2);
    // Each case departs from a file and image of 512 by 2 in one respect: output size, number of
    // planes, width, height and finally completeness.
    EXPECT_TRUE(Decode(file, 512, 4).samples.empty());
    EXPECT_TRUE(log.Contains("the input (512x2) and the output (512x4) images are different."));
    EXPECT_TRUE(Decode(file, 512, 2, Vyk::kSampleLayoutRGB_Planar).samples.empty());
    EXPECT_TRUE(log.Contains("1 plane is expected in both images."));
    EXPECT_TRUE(Decode(MakeFile(256, 2), 256, 2).samples.empty());
    EXPECT_TRUE(log.Contains("the image width must be a multiple of 512."));
    EXPECT_TRUE(Decode(MakeFile(512, 3), 512, 3).samples.empty());
    EXPECT_TRUE(log.Contains("an even image height is expected."));
    // An exception raised while decoding the half file has to be caught inside and turned into a
    // plain failure with a message.
    EXPECT_TRUE(Decode(file.substr(0, file.size() / 2), 512, 2).samples.empty());
    EXPECT_TRUE(log.Contains("exception caught (error 0x0186ab)"));
}

}  // namespace
