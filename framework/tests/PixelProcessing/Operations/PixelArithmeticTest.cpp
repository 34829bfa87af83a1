/*
 * Checks arithmetic on whole images by filling the inputs with one value, running an operation and
 * reading back a single sample. Uniform builds the images and Last reads the final sample, so a
 * wrong value and a loop that ends early fail the same comparison. Refused calls are judged by a
 * false result or an exception, in places also by the logged text. Several tests reuse an image as
 * input and target, so the order of calls within them matters.
 */
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/PixelProcessing/Operations/PixelArithmetic.h>
#include <Vyk/PixelProcessing/Operations/PixelFill.h>

#include "Foundation/Samples/SampleDispatch.h"
#include "Support/LogCapture.h"

#include <limits>

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

// The width of 19 is odd, so code that handles samples in groups of 2, 4, 8 or 16 has a remainder
// to finish in each row.
PixelData Uniform(SampleType type, float value, SampleLayout layout = kSampleLayoutRGB_Planar)
{
    PixelData pixels(type, layout, 19, 3, "");
    FillPixelData(pixels, value);
    return pixels;
}

/// The last sample of the last plane, where a loop that stops early shows.
double Last(const PixelData& pixels)
{
    double result = 0;
    SwitchOnExplicitType<kSampleType8u, kSampleType16s, kSampleType32s, kSampleType32f>(
        pixels.SampleType(), [&]<class T>() {
            // The index 19 * 3 - 1 = 56 repeats the size set in Uniform and presumes one sample
            // per pixel and no gap between rows, so an interlaced colour image would not be read
            // at its end.
            result = static_cast<double>(
                static_cast<const T*>(pixels.Buffer(pixels.NumBuffers() - 1))[19 * 3 - 1]);
            return true;
        });
    return result;
}

}  // namespace

TEST(PixelArithmetic, CombinesAndSaturates)
{
    // The casts pick the overload with two sources and a separate output. The sum 30000 + 10000 =
    // 40000 must stop at 32767 instead of wrapping to a negative number.
    for (const auto add :
         {static_cast<bool (*)(const PixelData&, const PixelData&, PixelData&)>(&ip_ipp::AddPixelData),
          static_cast<bool (*)(const PixelData&, const PixelData&, PixelData&)>(&ip_cpp::AddPixelData)})
    {
        PixelData sum = Uniform(kSampleType16s, 0);
        ASSERT_TRUE(add(Uniform(kSampleType16s, 30000), Uniform(kSampleType16s, 10000), sum));
        EXPECT_EQ(Last(sum), 32767);
    }
    PixelData difference = Uniform(kSampleType16s, 0);
    // The second image is taken from the first: -30000 - 10000 = -40000, which stops at -32768.
    ASSERT_TRUE(ip_ipp::SubtractPixelData(Uniform(kSampleType16s, -30000), Uniform(kSampleType16s, 10000),
                                          difference));
    EXPECT_EQ(Last(difference), -32768);
    PixelData real = Uniform(kSampleType32f, 1.5f);
    // The form with two images accumulates into the second one, here 1.5 + 2.
    ASSERT_TRUE(ip_ipp::AddPixelData(Uniform(kSampleType32f, 2), real));
    EXPECT_EQ(Last(real), 3.5);
    PixelData bytes = Uniform(kSampleType8u, 200);
    ASSERT_TRUE(ip_ipp::MaxPixelData(Uniform(kSampleType8u, 100), bytes));
    EXPECT_EQ(Last(bytes), 200);
    // The maximum left 200 in this image, so the minimum with 100 has to change it.
    ASSERT_TRUE(ip_cpp::MinPixelData(Uniform(kSampleType8u, 100), bytes));
    EXPECT_EQ(Last(bytes), 100);
}

TEST(PixelArithmetic, NamesTheConditionThatFailed)
{
    const VykTest::LogCapture log;
    PixelData bytes = Uniform(kSampleType8u, 1);
    EXPECT_FALSE(ip_ipp::AddPixelData(bytes, bytes));
    EXPECT_TRUE(
        log.Contains("'CheckPixelDataTypesLayouts(srcdst, {kSampleType16s, kSampleType32f}, "
                     "{kSampleLayoutRGB_Planar, kSampleLayoutY})' precondition failed."));
    EXPECT_FALSE(ip_cpp::MaxPixelData(Uniform(kSampleType16s, 1), bytes));
    EXPECT_TRUE(
        log.Contains("'(CheckPixelDataValidAndSameSpecs(srcDst, src)) && \"Source and Destination must have "
                     "the same spec\"' precondition failed."));
    // Neither refused call may have touched the target.
    EXPECT_EQ(Last(bytes), 1);
}

TEST(PixelArithmetic, ClampsToRoundedBounds)
{
    struct Case
    {
        SampleType type;
        float value, lowest, highest;
        double result;
    };
    // For integer types the bounds are rounded before use, halves away from zero: 10.4 becomes 10,
    // 200.5 becomes 201 and -100.5 becomes -101. A value of 250 therefore ends at 201, above the
    // bound that was passed.
    for (const Case& c :
         {Case{kSampleType8u, 5, 10.4f, 200.5f, 10}, Case{kSampleType8u, 250, 10.4f, 200.5f, 201},
          Case{kSampleType16s, -300, -100.5f, 100.5f, -101}, Case{kSampleType32f, 0.5f, 0, 1, 0.5}})
    {
        PixelData pixels = Uniform(c.type, c.value);
        ASSERT_TRUE(ip_ipp::ClampPixelData(pixels, c.lowest, c.highest));
        EXPECT_EQ(Last(pixels), c.result);
    }
    const VykTest::LogCapture log;
    PixelData real = Uniform(kSampleType32f, 5);
    const float infinity = std::numeric_limits<float>::infinity();
    // The two implementations differ here: ip_ipp refuses an infinite bound, while ip_cpp accepts
    // it and raises 5 to the lower bound 6.
    EXPECT_FALSE(ip_ipp::ClampPixelData(real, 0, infinity));
    EXPECT_TRUE(ip_cpp::ClampPixelData(real, 6, infinity));
    EXPECT_EQ(Last(real), 6);
    EXPECT_FALSE(ip_ipp::ClampPixelData(real, 2, 1));
}

TEST(PixelArithmetic, TransformsLinearly)
{
    struct Case
    {
        SampleType type;
        float value, offset, scale;
        double result;
    };
    // The offset is subtracted before scaling: (100 - 64) * 2 = 72. Results outside the type are
    // saturated, as (10 - 64) * 2 = -108 gives 0, and halves round away from zero, as -2.5 gives
    // -3.
    for (const Case& c : {Case{kSampleType8u, 100, 64, 2, 72}, Case{kSampleType8u, 100, 64, 10, 255},
                          Case{kSampleType8u, 10, 64, 2, 0}, Case{kSampleType16s, -5, 0, 0.5f, -3},
                          Case{kSampleType16s, 5, 0, 0.5f, 3}, Case{kSampleType16s, -20000, 0, 2, -32768}})
    {
        PixelData pixels = Uniform(c.type, c.value);
        ApplyLinearTransformOnPixelData_throws(pixels, c.offset, c.scale);
        EXPECT_EQ(Last(pixels), c.result);
    }
    PixelData wide = Uniform(kSampleType16u, 1);
    const VykTest::LogCapture log;
    EXPECT_THROW(ApplyLinearTransformOnPixelData_throws(wide, 0, 1), std::runtime_error);
}

TEST(PixelArithmetic, CompressesAndExpandsByACurve)
{
    PixelData output = Uniform(kSampleType16s, 0);
    ApplyNakaRushton_throws(Uniform(kSampleType16s, 500), output, 2, 1000);
    EXPECT_EQ(Last(output), 666);
    PixelData back = Uniform(kSampleType16s, 0);
    // The stored 666 has already lost its fraction, so the way back yields 499 and not the initial
    // 500.
    UnapplyNakaRushton_throws(output, back, {2, 2, 2}, 1000);
    EXPECT_EQ(Last(back), 499);
    ApplyNakaRushton_throws(Uniform(kSampleType16s, 2000), output, 1, 1000);
    EXPECT_EQ(Last(output), 1000);

    PixelData gray = Uniform(kSampleType16s, 1, kSampleLayoutY);
    EXPECT_THROW(ApplyNakaRushton_throws(gray, gray, 2, 1000), std::runtime_error);
}
