/*
 * Checks blending of two images, either by an alpha image or by constant integer factors per
 * channel. Typed helpers fill images and read them back as double, so one table of cases can cover
 * integer, raw 16-bit and half-float samples. OnlyValue compares all samples with the first, which
 * turns a whole output image into one number for the tables. The remaining tests place a weight or
 * factor on a single channel, or check the messages and the untouched output after a refusal.
 */
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/PixelProcessing/Operations/PixelBlending.h>

#include "Foundation/Samples/SampleDispatch.h"
#include "PixelProcessing/PixelRows.h"
#include "Support/LogCapture.h"

#include <limits>

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

// Half floats are decoded to their numeric value, while VYKPixel16x is read as its plain 16 bits.
// Sample does the reverse, and both must agree or the expected values in the tables lose their
// meaning.
template <class T>
double Value(T sample)
{
    if constexpr (std::is_same_v<T, VYKFloat16>)
        return DecodeFloat16(sample);
    else if constexpr (std::is_same_v<T, VYKPixel16x>)
        return sample.bits;
    else
        return static_cast<double>(sample);
}

template <class T>
T Sample(double value)
{
    if constexpr (std::is_same_v<T, VYKFloat16>)
        return EncodeFloat16(static_cast<float>(value));
    else if constexpr (std::is_same_v<T, VYKPixel16x>)
        return {static_cast<std::uint16_t>(value)};
    else
        return static_cast<T>(value);
}

// A width of 37 leaves a remainder for loops that work in even-sized groups, and the second row
// shows errors in stepping from row to row.
PixelData Uniform(SampleType type, SampleLayout layout, double value, int width = 37)
{
    PixelData pixels(type, layout, width, 2, "");
    SwitchOnType(type, [&]<class T>() {
        return ForEachRow<T>(
            [&](int, int, auto row) {
                std::fill(row.begin(), row.end(), Sample<T>(value));
                return true;
            },
            pixels);
    });
    return pixels;
}

/// The value that all samples share.
double OnlyValue(const PixelData& pixels)
{
    double result = 0;
    SwitchOnType(pixels.SampleType(), [&]<class T>() {
        // The first sample is only the reference. The loop below reports each sample that differs,
        // so a partly written image fails even when its first sample is right.
        result = Value(RowOf<T>(pixels, 0, 0)[0]);
        return ForEachRow<T>(
            [&](int, int, auto row) {
                for (const T& sample : row)
                    EXPECT_EQ(Value(sample), result);
                return true;
            },
            pixels);
    });
    return result;
}

}  // namespace

TEST(PixelBlending, WeighsSamples)
{
    struct Case
    {
        SampleType type;
        double a, b, alpha, result;
    };
    // Integer weights are alpha and 256 - alpha over 256, rounded to nearest: 255 * 255 / 256
    // gives 254, so alpha 255 does not fully select the first image. Floating types divide by 255
    // instead, so there 255 returns the first image exactly. Negative integer results become 0
    // even for signed types: (1000 * 128 - 2000 * 128) / 256 = -500 gives 0.
    const Case cases[] = {
        {kSampleType8u, 255, 0, 255, 254},
        {kSampleType8u, 0, 255, 255, 1},
        {kSampleType8u, 200, 100, 128, 150},
        {kSampleType8u, 255, 0, 0, 0},
        {kSampleType16s, -1000, 2000, 128, 500},
        {kSampleType16s, 1000, -2000, 128, 0},
        {kSampleType16u, 65535, 0, 255, 65279},
        {kSampleType16x, 65535, 0, 128, 32768},
        {kSampleType32s, 16777216, 0, 255, 16711680},
        {kSampleType32f, 3, 0, 1, 3.0f / 255.0f},
        {kSampleType32f, 2, -2, 0, -2},
        {kSampleType16f, 0.5, 0.25, 255, 0.5},
        {kSampleType16f, 100, 50, 0, 50},
    };
    for (const Case& c : cases)
    {
        PixelData output = Uniform(c.type, kSampleLayoutRGB_Interlaced, 0);
        ASSERT_TRUE(BlendPixelData(Uniform(c.type, kSampleLayoutRGB_Interlaced, c.a),
                                   Uniform(c.type, kSampleLayoutRGB_Interlaced, c.b),
                                   Uniform(kSampleType8u, kSampleLayoutY, c.alpha), output));
        EXPECT_EQ(OnlyValue(output), c.result) << c.type << ' ' << c.a << ' ' << c.b << ' ' << c.alpha;
    }
}

TEST(PixelBlending, TakesWeightsPerPixelOrPerChannel)
{
    // Runs through the layout values 1 to 15, each with a one-channel alpha and with an alpha of
    // the same layout as the images.
    for (int layout = 1; layout <= 15; ++layout)
        for (const SampleLayout alphaLayout : {kSampleLayoutY, static_cast<SampleLayout>(layout)})
        {
            const auto type = static_cast<SampleLayout>(layout);
            const PixelData first = Uniform(kSampleType8u, type, 200);
            // This image is both second input and output, so a blend that wrote a sample before
            // reading it would spoil the result.
            PixelData inPlace = Uniform(kSampleType8u, type, 100);
            PixelData alpha = Uniform(kSampleType8u, alphaLayout, 0);
            // Only the last channel of pixel 5 in row 1 takes the first image.
            const int channel = alphaLayout == kSampleLayoutY ? 0 : alpha.NumChannels() - 1;
            // Weight 128 mixes both images equally, (200 + 100) / 2 = 150. Elsewhere the weight
            // stays 0 and the second image's 100 must survive.
            ChannelRowOf<std::uint8_t>(alpha, channel, 1)[5] = 128;
            ASSERT_TRUE(BlendPixelData(first, inPlace, alpha, inPlace));
            for (int c = 0; c < inPlace.NumChannels(); ++c)
                for (int x = 0; x < inPlace.Width(); ++x)
                {
                    // A one-channel alpha applies to all channels of its pixel; otherwise just the
                    // channel with the nonzero weight changes.
                    const bool blended = x == 5 && (alphaLayout == kSampleLayoutY || c == channel);
                    ASSERT_EQ(ChannelRowOf<std::uint8_t>(inPlace, c, 1)[x], blended ? 150 : 100) << type;
                }
        }
}

TEST(PixelBlending, AppliesFactorsInStorageOrder)
{
    struct Case
    {
        SampleType type;
        double a, b;
        int factor1, factor2, shift;
        double result;
    };
    // As a double this limit of the 32-bit type is exact, so it can stand in the table without
    // rounding.
    const double highest = std::numeric_limits<std::int32_t>::max();
    // The result is (a * factor1 + b * factor2) / 2^shift, rounded and then saturated: 1 + 2 = 3
    // shifted by 1 gives 2. Integer results below 0 become 0 for signed types too, as -5 + 3 does.
    // Four times the highest 32-bit value needs a wider intermediate, and a shift of 100, beyond
    // the width of the integer types, must give 0. Half floats stop at 65504, their largest finite
    // value.
    const Case cases[] = {
        {kSampleType8u, 200, 100, 128, 128, 8, 150},
        {kSampleType8u, 255, 255, 256, 256, 8, 255},
        {kSampleType8u, 10, 200, 256, -256, 8, 0},
        {kSampleType8u, 1, 2, 1, 1, 1, 2},
        {kSampleType16s, 30000, 20000, 1, 1, 0, 32767},
        {kSampleType16x, 60000, 60000, 1, 1, 1, 60000},
        {kSampleType32s, -5, 3, 1, 1, 0, 0},
        {kSampleType32s, highest, highest, 2, 2, 0, highest},
        {kSampleType32s, highest, 0, 1, 1, 100, 0},
        {kSampleType16f, 0.5, 0.25, 1, 2, 1, 0.5},
        {kSampleType16f, 60000, 60000, 1, 1, 0, 65504},
    };
    for (const Case& c : cases)
    {
        PixelData output = Uniform(c.type, kSampleLayoutYA_Interlaced, 0);
        // The lists need one factor per channel, hence two equal entries for the two channels of
        // this layout.
        ASSERT_TRUE(BlendConstantFactorPixelData(Uniform(c.type, kSampleLayoutYA_Interlaced, c.a),
                                                 Uniform(c.type, kSampleLayoutYA_Interlaced, c.b),
                                                 {c.factor1, c.factor1}, {c.factor2, c.factor2}, c.shift,
                                                 output));
        EXPECT_EQ(OnlyValue(output), c.result) << c.type << ' ' << c.a << ' ' << c.b;
    }

    // The factors keep the first image in channels 0 to 2 and the second in channel 3. Both
    // layouts must give the same channel values although alpha comes last in one and first in the
    // other, so a factor belongs to a position and not to a colour.
    for (const SampleLayout layout : {kSampleLayoutRGBA_Planar, kSampleLayoutARGB_Interlaced})
    {
        PixelData output = Uniform(kSampleType8u, layout, 0);
        ASSERT_TRUE(BlendConstantFactorPixelData(Uniform(kSampleType8u, layout, 40),
                                                 Uniform(kSampleType8u, layout, 80), {256, 256, 256, 0},
                                                 {0, 0, 0, 256}, 8, output));
        EXPECT_EQ(ChannelRowOf<std::uint8_t>(output, 2, 1)[9], 40);
        EXPECT_EQ(ChannelRowOf<std::uint8_t>(output, 3, 1)[9], 80);
    }
}

TEST(PixelBlending, RefusesWhatDoesNotFit)
{
    const PixelData gray = Uniform(kSampleType8u, kSampleLayoutY, 1);
    const PixelData same = Uniform(kSampleType8u, kSampleLayoutY, 2);
    const PixelData wide = Uniform(kSampleType8u, kSampleLayoutY, 2, 40);
    const PixelData deep = Uniform(kSampleType16u, kSampleLayoutY, 2);
    const PixelData colour = Uniform(kSampleType16u, kSampleLayoutRGB_Planar, 2);
    const PixelData real = Uniform(kSampleType32f, kSampleLayoutY, 2);
    const PixelData invalid(kSampleType8u, kSampleLayoutY, 0, 0, "");
    // The value 77 differs from all inputs, so a write by a refused call would show at the check
    // further down.
    PixelData output = Uniform(kSampleType8u, kSampleLayoutY, 77);

    struct Case
    {
        // The cases hold references, so the images above must outlive the table. This also lets
        // one case pass the output itself as alpha, which is recognised by address.
        const PixelData& first;
        const PixelData& second;
        const PixelData& alpha;
        const char* message;
    };
    // The colour image differs from the gray one in layout and in type, and the layout message is
    // expected, which fixes the order of those two checks.
    const Case cases[] = {
        {invalid, same, gray, "Input1 is invalid"},
        {gray, same, output, "alpha and output address are equals"},
        {gray, colour, gray, "inputs/output SampleLayout are different"},
        {gray, deep, gray, "inputs/output SampleType are different"},
        {gray, wide, gray, "inputs/output Width are different"},
        {gray, same, deep, "alpha is not compatible with inputs/output"},
        {gray, same, invalid, "alpha is not compatible with inputs/output"},
    };
    for (const Case& c : cases)
    {
        // A new capture for each case keeps messages of earlier cases out of the lines read below.
        VykTest::LogCapture log;
        EXPECT_FALSE(BlendPixelData(c.first, c.second, c.alpha, output));
        EXPECT_EQ(log.Lines().back(), std::string("ERROR Vyk::BlendPixelData: ") + c.message);
    }
    const VykTest::LogCapture log;
    // The two inputs also differ in type here, but the float message must come first.
    EXPECT_FALSE(BlendConstantFactorPixelData(real, same, {1}, {1}, 0, output));
    EXPECT_FALSE(BlendConstantFactorPixelData(gray, same, {1, 1}, {1}, 0, output));
    EXPECT_FALSE(BlendConstantFactorPixelData(gray, same, {1}, {1}, -1, output));
    EXPECT_EQ(log.Lines(),
              (std::vector<std::string>{
                  "ERROR Vyk::BlendConstantFactorPixelData: float unsuported",
                  "ERROR Vyk::BlendConstantFactorPixelData: alphas Size and inputs NumberOfChannels "
                  "are different",
                  "ERROR Vyk::BlendConstantFactorPixelData: shift need to be superior or equal to 0"}));
    EXPECT_EQ(OnlyValue(output), 77);

    // The same 16-bit alpha was refused above. Passing one image as both inputs has to bypass that
    // check.
    EXPECT_TRUE(BlendPixelData(gray, gray, deep, output)) << "one image twice is copied, whatever the alpha";
    EXPECT_EQ(OnlyValue(output), 1);
}
