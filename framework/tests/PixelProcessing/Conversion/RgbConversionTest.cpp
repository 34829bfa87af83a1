/*
 * Checks conversions from RGB to other three-channel colour forms against known results, for 8-bit
 * and signed 16-bit samples. Convert fills an image with one colour, runs one conversion and hands
 * back the last pixel, or an empty vector when filling or converting fails. The first test
 * compares such pixels with a table. The second takes the empty vector and the captured log as
 * proof that a layout or type was refused.
 */
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/PixelProcessing/Conversion/RgbConversion.h>
#include <Vyk/PixelProcessing/Operations/PixelFill.h>

#include "Support/LogCapture.h"

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

using Pixel = std::vector<int>;
using Conversion = bool (*)(const PixelData&, PixelData&);

/// Converts an image of one colour and returns its last pixel.
Pixel Convert(Conversion conversion, SampleType type, const std::vector<float>& rgb,
              SampleLayout from = kSampleLayoutRGB_Planar, SampleLayout to = kSampleLayoutRGB_Planar)
{
    // 21 by 2 makes 42 pixels, so the last one has index 41 in a plane, and its channels are
    // samples 123 to 125 when interlaced. This indexing needs rows that follow each other without
    // padding.
    PixelData input(type, from, 21, 2, "");
    PixelData output(type, to, 21, 2, "");
    if (!FillPixelData(input, rgb) || !conversion(input, output)) return {};
    Pixel pixel;
    for (int channel = 0; channel < 3; ++channel)
    {
        const int plane = to == kSampleLayoutRGB_Planar ? channel : 0;
        const int index = to == kSampleLayoutRGB_Planar ? 41 : 41 * 3 + channel;
        // Whatever is not 8u is read as signed 16-bit, so a case with another type needs a branch
        // of its own here.
        pixel.push_back(type == kSampleType8u
                            ? static_cast<const std::uint8_t*>(output.Buffer(plane))[index]
                            : static_cast<const std::int16_t*>(output.Buffer(plane))[index]);
    }
    return pixel;
}

}  // namespace

TEST(RgbConversion, GivesTheKnownColours)
{
    struct Case
    {
        Conversion conversion;
        SampleType type;
        std::vector<float> rgb;
        Pixel result;
    };
    // Fractions are cut: for {100, 150, 200} the hue is 210 degrees, and 210 / 360 * 255 = 148.75
    // gives 148. The first channel of RGB2IQbQr is the mean, as in (32767 - 32768 + 32767) / 3 =
    // 10922.
    const Case cases[] = {
        {ip_cpp::RGB2HLS, kSampleType8u, {255, 0, 0}, {0, 127, 255}},
        {ip_cpp::RGB2HLS, kSampleType8u, {100, 150, 200}, {148, 150, 121}},
        {ip_cpp::RGB2HLS, kSampleType8u, {255, 255, 0}, {42, 127, 255}},
        {ip_cpp::RGB2HLS, kSampleType16s, {0, 0, 0}, {-32768, 0, -32768}},
        {ip_cpp::RGB2HLS, kSampleType16s, {32767, -32768, -32768}, {-32768, -1, 32767}},
        {ip_cpp::RGB2HSV, kSampleType8u, {128, 128, 128}, {0, 0, 128}},
        {ip_cpp::RGB2HSV, kSampleType8u, {0, 0, 0}, {0, 0, 0}},
        {ip_cpp::RGB2YCbCr, kSampleType8u, {255, 0, 0}, {82, 90, 240}},
        {ip_cpp::RGB2YCbCr, kSampleType8u, {255, 255, 255}, {235, 128, 128}},
        {ip_cpp::RGB2YUV, kSampleType8u, {0, 255, 0}, {149, 54, 0}},
        {RGB2IQbQr, kSampleType8u, {1, 2, 3}, {2, 128, 127}},
        {RGB2IQbQr, kSampleType16s, {32767, -32768, 32767}, {10922, 32767, 32767}},
        {RGB2IQbQr, kSampleType16s, {-32768, 32767, -32768}, {-10923, -32768, -32768}},
    };
    for (const Case& c : cases)
        EXPECT_EQ(Convert(c.conversion, c.type, c.rgb), c.result)
            << c.rgb[0] << ' ' << c.rgb[1] << ' ' << c.rgb[2];
    // The ip_ipp conversion has to give the same pixel whether the input or the output is the
    // interlaced side.
    EXPECT_EQ(Convert(ip_ipp::RGB2YUV, kSampleType8u, {0, 0, 255}, kSampleLayoutRGB_Interlaced),
              (Pixel{29, 239, 102}));
    EXPECT_EQ(Convert(ip_ipp::RGB2YUV, kSampleType8u, {0, 0, 255}, kSampleLayoutRGB_Planar,
                      kSampleLayoutRGB_Interlaced),
              (Pixel{29, 239, 102}));
}

TEST(RgbConversion, RefusesOtherForms)
{
    // Has to exist before the calls below, whose messages it collects.
    const VykTest::LogCapture log;
    EXPECT_TRUE(Convert(ip_cpp::RGB2HLS, kSampleType8u, {1, 2, 3}, kSampleLayoutRGB_Interlaced,
                        kSampleLayoutRGB_Interlaced)
                    .empty());
    EXPECT_EQ(log.Lines(),
              (std::vector<std::string>{"ERROR Vyk::SanityCheckDataHLS Support only planar image",
                                        "ERROR Vyk::ip_cpp::RGB2HLS Wrong in input/output"}));
    EXPECT_TRUE(Convert(ip_cpp::RGB2HSV, kSampleType16s, {1, 2, 3}).empty());
    EXPECT_TRUE(log.Contains("Vyk::SanityCheckDataHSV Support only 8u format"));
    EXPECT_TRUE(Convert(ip_ipp::RGB2YUV, kSampleType16s, {1, 2, 3}).empty()) << "the output must be 8u";
}
