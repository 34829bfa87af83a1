/*
 * Checks the masks that select pixels by hue or by luminosity. MakeEstimate turns colours given
 * per position into a small image, WithEstimate puts that image into a mask's dictionary, and a
 * factory or constructor builds the mask that is then asked for weights. Both kinds of mask are
 * described by four values, the start and end of the fade-in and of the fade-out; hues wrap around
 * at 360 and luminosities stay in 0 to 1. The picker variants give the measured value itself as
 * the weight. Where the requested size is larger than the image, weights come from interpolated
 * pixels.
 */
#include <Vyk/Core/Masks/HueMask.h>
#include <Vyk/Core/Masks/LuminosityMask.h>

#include "Core/Masks/MaskInput.h"
#include "Support/HostBitmap.h"
#include "Support/LogCapture.h"

#include <algorithm>
#include <cmath>

#include <gtest/gtest.h>

using namespace Vyk;
using VykTest::MakeEstimate;
using VykTest::Rgb;
using VykTest::WithEstimate;

namespace
{

/// Fully saturated.
Rgb FromHue(float hue)
{
    // A channel is full up to 60 degrees from its centre and falls to 0 at 120. The remainder
    // takes the short way round the circle. Hue 30 gives red 1, green 2 - 90 / 60 = 0.5 and blue
    // 0.
    const auto channel = [hue](float center) {
        const float distance = std::abs(std::remainder(hue - center, 360.0f));
        return std::clamp(2 - distance / 60, 0.0f, 1.0f);
    };
    return {channel(0), channel(120), channel(240)};
}

// The order is that of a slice: start and end of the fade-in, then start and end of the fade-out.
Dictionary MakeFades(const char* type, const std::array<double, 4>& fades)
{
    return {{"Type", type},
            {"FadeInStart", fades[0]},
            {"FadeInEnd", fades[1]},
            {"FadeOutStart", fades[2]},
            {"FadeOutEnd", fades[3]}};
}

/// One pixel for each degree.
std::shared_ptr<VYKImageLocal> MakeHueCircle()
{
    // The column number is the hue, so position (h, 0) of a mask of the same size gives the weight
    // of hue h.
    return MakeEstimate(360, 1, [](int x, int) { return FromHue(static_cast<float>(x)); });
}

}  // namespace

TEST(HueMask, SelectsASliceOfTheCircle)
{
    struct Case
    {
        // Slices may run through 0. In the second one hue 315 is halfway from 300 to 330, and hue
        // 30 is halfway down from 20 to 40.
        std::array<double, 4> slice;
        std::vector<std::pair<int, float>> weights;
    };
    const auto circle = MakeHueCircle();
    for (const Case& test :
         {Case{{0, 30, 60, 90}, {{15, 0.5f}, {31, 1}, {59, 1}, {75, 0.5f}, {91, 0}, {180, 0}, {359, 0}}},
          {{300, 330, 20, 40},
           {{299, 0}, {315, 0.5f}, {331, 1}, {359, 1}, {0, 1}, {19, 1}, {30, 0.5f}, {41, 0}, {180, 0}}},
          {{0, 180, 180, 360}, {{90, 0.5f}, {270, 0.5f}}},
          {{30, 30, 20, 30}, {{31, 1}, {100, 1}, {359, 1}, {19, 1}, {25, 0.5f}}},
          {{30.6, 30.6, 20, 30.6}, {{31, 1}, {30, 0.057f}}},
          {{30, 30, 200, 30}, {{31, 1}, {199, 1}, {295, 0.5f}}},
          {{90, 180, 180, 90}, {{135, 0.5f}, {270, 0.667f}, {0, 0.333f}, {45, 0.167f}}}})
    {
        // The last slice fades out from 180 to 90 the long way, over 270 degrees. Hue 270 then has
        // (450 - 270) / 270 = 0.667, and hue 45, counted as 405, has 45 / 270 = 0.167.
        const Dictionary dictionary = WithEstimate(MakeFades("HueMask", test.slice), circle);
        const auto mask = MaskHueFactory().Create(dictionary, {360, 1}, 0);
        ASSERT_NE(mask, nullptr);
        for (const auto& [hue, weight] : test.weights)
            EXPECT_NEAR(mask->ComputeWeight({hue, 0}), weight, 0.01) << test.slice[0] << ": " << hue;
    }
}

/// Tells the hue of an image in one colour.
struct PlainHueMask : HueMask
{
    using HueMask::HueMask;
    // Makes the computed hue, the first of the two values, readable for the test.
    float GetHue() const { return ComputeInterpolatedHueAndChromaAtPos({0, 0})[0]; }
};

TEST(HueMask, SelectsTheLastHue)
{
    for (const float hue : {1.0f, 40.0f, 290.0f})
    {
        const auto color = MakeEstimate(2, 2, [hue](int, int) { return FromHue(hue); });
        // The hue is read back from the image because it may differ slightly from the one put in,
        // and the slices below need the exact value for their ends.
        const float last = PlainHueMask({}, color, {2, 2}).GetHue();
        // All four slices end exactly at this hue, which must still have full weight. In the third
        // one the fade-out has reached its end there, and in the fourth the fade-in has just
        // begun.
        const HueMask::HueSlice slices[] = {{0, 0, last, last},
                                            {300, 300, last, last},
                                            {last, last, last - 1, last},
                                            {last, last + 1, last, last}};
        for (const auto& slice : slices)
            EXPECT_NEAR(HueMask(slice, color, {2, 2}).ComputeWeight({0, 0}), 1, 0.01) << slice;
    }
}

TEST(HueMask, FadesOutForGray)
{
    const auto colors = MakeEstimate(2, 1, [](int x, int) {
        return x == 0 ? Rgb{0.5f, 0.5f, 0.5f} : Rgb{0.05f, 0, 0};
    });
    // This slice takes in the whole circle, so what remains of the weight depends on the
    // colourfulness alone: gray has no usable hue and gets 0, a very dark red gets a part.
    const HueMask mask({0, 0, 360, 360}, colors, {2, 1});
    EXPECT_NEAR(mask.ComputeWeight({0, 0}), 0, 0.001);
    EXPECT_NEAR(mask.ComputeWeight({1, 0}), 0.55, 0.01);
    EXPECT_EQ(ComputeRegularizedFactor(0), 0);
    EXPECT_EQ(ComputeRegularizedFactor(1), 1);
}

TEST(HueMask, KeepsBrightColorsAtTheEdge)
{
    // Beyond the first pixel the values go on in the direction of the neighbour's, here above the range.
    const auto colors = MakeEstimate(2, 2, [](int, int y) { return y == 0 ? Rgb{1, 1, 0} : Rgb{0, 0, 0}; });
    const HueMaskPicker picker(colors, {4, 4});
    // Row 0 of 4 lies at 0.5 * 2 / 4 - 0.5 = -0.25 in the image, a quarter pixel above its first
    // row. Red and green reach 1.25 there, and the hue must stay yellow, 60 of 360 degrees.
    EXPECT_NEAR(picker.ComputeWeight({1, 0}), 60.0f / 360, 0.05);
}

TEST(HueMask, TakesBitmapsOfTheHost)
{
    // Hue changes with both column and row, so rows read in the wrong order would not match the
    // expected weights.
    const auto colors = MakeEstimate(3, 4, [](int x, int y) { return FromHue(60.0f * x + 20.0f * y); });
    const HueMaskPicker expected(colors, {3, 4});
    for (const auto order : {VykTest::RowOrder::Packed, VykTest::RowOrder::BottomUp})
    {
        const VykTest::HostBitmap host(*colors, order);
        const HueMaskPicker picker(std::make_shared<VYKImage>(host.image), {3, 4});
        for (int i = 0; i < 12; ++i)
            EXPECT_EQ(picker.ComputeWeight({i % 3, i / 3}), expected.ComputeWeight({i % 3, i / 3})) << i;
    }
}

TEST(HueMask, ChecksTheSlice)
{
    HueMask::HueSlice slice;
    const auto read = [&slice](const std::array<double, 4>& fades) {
        return ExtractHueMaskFromDictionnary(MakeFades("HueMask", fades), slice);
    };
    for (const std::array<double, 4>& fades : {std::array<double, 4>{0, 0, 0, 0},
                                               {0, 30, 60, 90},
                                               {300, 330, 20, 40},
                                               {10, 10, 350, 350},
                                               {0, 90, 180, 360}})
        EXPECT_TRUE(read(fades)) << slice;

    VykTest::LogCapture log;
    // The fade-out would start at 5, before the fade-in from 10 to 20, while its end at 30 comes
    // after it. That order fits no way round the circle.
    EXPECT_FALSE(read({10, 20, 5, 30}));
    EXPECT_TRUE(
        log.Contains("Vyk::ExtractHueMaskFromDictionnary: Hue slice HSLHueSlice(10, 20, 5, 30) is "
                     "invalid."));
    // Copied after the refused slice above, so what is checked is that an out-of-range or absent
    // value leaves the slice alone.
    const HueMask::HueSlice before = slice;
    EXPECT_FALSE(read({400, 20, 5, 30}));
    EXPECT_TRUE(log.Contains("Expected FadeInStart in [0, 360] but found 400."));
    EXPECT_FALSE(ExtractHueMaskFromDictionnary({{"FadeInStart", 1}}, slice));
    // An absent key is reported as 0 and refused, although 0 itself lies in the range.
    EXPECT_TRUE(log.Contains("Expected FadeInEnd in [0, 360] but found 0."));
    EXPECT_EQ(slice, before);
}

TEST(ColorMasks, RefuseOtherImages)
{
    const auto gray = std::make_shared<VYKImageLocal>(4, 4, kSampleType8u, kSampleLayoutY);
    // Has the right type and layout but was never given pixels, so it gets past the format check
    // and has to be caught by the one for pixels.
    const auto empty = std::make_shared<VYKImageLocal>(4, 4, kSampleType16s, kSampleLayoutRGB_Planar);
    const Dictionary hue = MakeFades("HueMask", {0, 0, 0, 0});
    const Dictionary luminosity = MakeFades("LuminosityMask", {0, 0, 0, 0});
    const std::string formats =
        " Invalid IQbQr image type or Layout. expected: SampleType16s:SampleLayoutRGB_Planar received: "
        "SampleType8u:SampleLayoutY";
    for (const auto& [dictionary, message] :
         {std::pair(hue, std::string("MaskHueFactory::Create failed to extract a valid IQbQr image.")),
          {WithEstimate(hue, nullptr), "MaskHueFactory::Create IQbQr image pointer is null."},
          {WithEstimate(hue, gray), "MaskHueFactory::Create Invalid IQbQr image type or Layout."},
          {WithEstimate(hue, empty), "MaskHueFactory::Create IQbQr image has no pixels."},
          {WithEstimate(luminosity, gray),
           "MaskLuminosityFactory::Create Invalid IQbQr image type or Layout."},
          {WithEstimate({{"Type", "HueMaskPicker"}}, gray), "MaskHuePickerFactory::Create" + formats},
          {WithEstimate({{"Type", "LuminosityMaskPicker"}}, gray),
           "MaskLuminosityPickerFactory::Create" + formats}})
    {
        VykTest::LogCapture log;
        EXPECT_EQ(InternalMaskFactory().Create(dictionary, {4, 4}, 0), nullptr);
        EXPECT_TRUE(log.Contains("Vyk::" + message)) << message;
    }
    // The constructors have no null to return and throw instead.
    EXPECT_THROW(HueMaskPicker(nullptr, {4, 4}), std::runtime_error);
    EXPECT_THROW(HueMask({}, empty, {4, 4}), std::runtime_error);
    EXPECT_THROW(LuminosityMaskPicker(gray, {4, 4}), std::runtime_error);
}

TEST(LuminosityMask, SelectsARange)
{
    const auto ramp = MakeEstimate(11, 1, [](int x, int) {
        const float luminance = static_cast<float>(x) / 10;
        return Rgb{luminance, luminance, luminance};
    });
    const auto mask = MaskLuminosityFactory().Create(
        WithEstimate(MakeFades("LuminosityMask", {0.2, 0.4, 0.6, 0.8}), ramp), {11, 1}, 0);
    ASSERT_NE(mask, nullptr);
    // The luminance is x / 10, so x = 3 is halfway between 0.2 and 0.4, and x = 7 halfway between
    // 0.6 and 0.8.
    const float weights[] = {0, 0, 0, 0.5f, 1, 1, 1, 0.5f, 0, 0, 0};
    for (int x = 0; x < 11; ++x)
        EXPECT_NEAR(mask->ComputeWeight({x, 0}), weights[x], 0.001) << x;
    EXPECT_FLOAT_EQ(mask->GetReferenceLuminance(), 0.5f);
    EXPECT_FLOAT_EQ(mask->ComputeLumaXStrength({5, 0}), 0.5f);
    // Luminance is held in 16-bit steps with 32767 as 1. One half is 16383.5 steps and is stored
    // as 16384, hence the exact fraction.
    EXPECT_EQ(LuminosityMaskPicker(ramp, {11, 1}).ComputeWeight({5, 0}), 16384 / 32767.0f);
    // Between two pixels of a smaller image, and beyond its end.
    const LuminosityMaskPicker larger(ramp, {22, 1});
    // Pixel centres are matched: (2 + 0.5) * 11 / 22 - 0.5 = 0.75, which lies between 0 and 0.1 on
    // the ramp at 0.075. Position 99 is far past the end and takes the last value.
    EXPECT_NEAR(larger.ComputeWeight({2, 0}), 0.075, 0.0001);
    EXPECT_NEAR(larger.ComputeWeight({99, 0}), 1, 0.0001);
}

TEST(LuminosityMask, HasNoHolesAtTheEndsOfTheRange)
{
    const auto makeEstimate = [](float firstRow, float others) {
        return MakeEstimate(4, 4, [=](int, int y) {
            const float luminance = y == 0 ? firstRow : others;
            return Rgb{luminance, luminance, luminance};
        });
    };
    // At 16 rows for 4, the first row lies 0.375 pixels above the image, and going on in the same
    // direction gives 1 + 0.375 * 0.054, about 1.02. Such a value has to count as 1 and not fall
    // out of the range.
    const auto bright = makeEstimate(1, 0.946f);
    const Size size(16, 16);
    for (int x = 0; x < 16; ++x)
    {
        EXPECT_EQ(LuminosityMask(0.7f, 0.9f, 1, 1, bright, size).ComputeWeight({x, 0}), 1) << x;
        EXPECT_EQ(LuminosityMaskPicker(bright, size).ComputeWeight({x, 0}), 1) << x;
        // The same at the lower end: one image drops below 0 by going on past its first row, the
        // other is below 0 throughout. A fade-in that starts and ends at 0 must take both in
        // fully.
        for (const auto& dark : {makeEstimate(0, 0.05f), makeEstimate(-0.01f, -0.01f)})
            EXPECT_EQ(LuminosityMask(0, 0, 0.1f, 0.3f, dark, size).ComputeWeight({x, 0}), 1) << x;
    }
}

TEST(LuminosityMask, ChecksTheRange)
{
    // 9 is outside the range, so a value written by a failed extraction would show.
    float inStart = 9, inEnd = 9, outStart = 9, outEnd = 9;
    const auto read = [&](const std::array<double, 4>& fades) {
        return ExtractLuminosityMaskFromDictionnary(MakeFades("LuminosityMask", fades), inStart, inEnd,
                                                    outStart, outEnd);
    };
    VykTest::LogCapture log;
    EXPECT_FALSE(read({0.1, 0.2, 1.5, 1}));
    EXPECT_TRUE(log.Contains("Expected FadeOutStart in [0, 1] but found 1.5."));
    EXPECT_EQ(outEnd, 9);
    // Each value is in range here, but the fade-out starts at 0.3, before the fade-in ends at 0.5.
    EXPECT_FALSE(read({0.1, 0.5, 0.3, 0.9}));
    EXPECT_TRUE(log.Contains("but found 0.1, 0.5, 0.3 and 0.9."));

    Dictionary dictionary;
    // These values are exact in float as well as in double, so the dictionaries can be compared
    // for equality.
    EXPECT_TRUE(FormatLuminosityMaskToDictionnary(0.25f, 0.5f, 0.5f, 0.75f, dictionary));
    EXPECT_EQ(dictionary, MakeFades("LuminosityMask", {0.25, 0.5, 0.5, 0.75}));
}
