/*
 * Tests colour values: conversion between RGB and HSL, conversion between colour spaces, the
 * reference that a colour holds on its space, and the names of correction modes. The HSL functions
 * need no framework object, whereas Convert changes the values only when one exists. Printed
 * output is compared as text through Print.
 */
#include <Vyk/Color/Profiles/ColorSpace.h>
#include <Vyk/Core/Color.h>
#include <Vyk/Core/CorrectionMode.h>
#include <Vyk/Foundation/Framework.h>

#include "Support/LogCapture.h"

#include <cmath>
#include <sstream>

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

void ExpectNear(const std::array<float, 3>& actual, const std::array<float, 3>& expected, float tolerance)
{
    for (int i = 0; i < 3; ++i)
        EXPECT_NEAR(actual[i], expected[i], tolerance) << i;
}

template <class T>
std::string Print(const T& value)
{
    std::ostringstream stream;
    stream << value;
    return stream.str();
}

}  // namespace

TEST(Color, ConvertsBetweenRgbAndHsl)
{
    // Hue is a fraction of a full turn. For 0.9, 0.8, 0.7 the lightness is (0.9 + 0.7) / 2 = 0.8,
    // the saturation 0.2 / (2 - 1.6) = 0.5 and the hue 0.1 / 0.2 / 6 = 1/12.
    const struct
    {
        std::array<float, 3> rgb, hsl;
    } cases[] = {
        {{1, 0, 0}, {0, 1, 0.5f}},           {{0, 1, 0}, {1 / 3.0f, 1, 0.5f}},
        {{0, 0, 1}, {2 / 3.0f, 1, 0.5f}},    {{1, 0, 1}, {5 / 6.0f, 1, 0.5f}},
        {{0, 0.5f, 0.5f}, {0.5f, 1, 0.25f}}, {{0.9f, 0.8f, 0.7f}, {1 / 12.0f, 0.5f, 0.8f}},
        {{0.3f, 0.3f, 0.3f}, {0, 0, 0.3f}},
    };
    for (const auto& c : cases)
    {
        ExpectNear(Color::RGBToHSL(c.rgb), c.hsl, 1e-6f);
        ExpectNear(Color::HSLToRGB(c.hsl), c.rgb, 1e-6f);
    }
    // Input out of range is brought back into it: 2, -1, 0 counts as pure red, hue 1 wraps to 0,
    // negative saturation gives grey and a NaN hue acts as 0.
    ExpectNear(Color::RGBToHSL({2, -1, 0}), {0, 1, 0.5f}, 0);
    ExpectNear(Color::HSLToRGB({1, 1, 0.5f}), {1, 0, 0}, 0);
    ExpectNear(Color::HSLToRGB({0.4f, -1, 0.7f}), {0.7f, 0.7f, 0.7f}, 0);
    ExpectNear(Color::HSLToRGB({NAN, 1, 0.5f}), {1, 0, 0}, 0);
}

TEST(Color, MovesToAnotherColorSpace)
{
    const VykTest::LogCapture log;
    Color color(ColorSpace::sRGBColorSpace(), 1, 0.5f, 0);
    // Reports success although the values stay as they are; only a debug line tells.
    EXPECT_TRUE(color.Convert(ColorSpace::AdobeRGBColorSpace()));  // without a framework object
    EXPECT_EQ(color.AsArray(), (std::array{1.0f, 0.5f, 0.0f}));
    EXPECT_TRUE(log.Contains("DEBUG Vyk::Color::Convert::"));

    const ScopedFramework framework(1);
    EXPECT_TRUE(color.Convert(ColorSpace::sRGBColorSpace()));
    EXPECT_EQ(color.Red(), 1);
    EXPECT_TRUE(color.Convert(ColorSpace::AdobeRGBColorSpace()));
    ExpectNear(color.AsArray(), {0.8911f, 0.4964f, 0.1163f}, 0.001f);
    EXPECT_NE(Print(color).find(ColorSpace::AdobeRGBColorSpace().GetDescription() + ")"), std::string::npos);
    EXPECT_TRUE(color.Convert(ColorSpace::sRGBColorSpace()));
    // Little CMS interpolates 16-bit colours in a coarse table, which is least exact for saturated ones.
    ExpectNear(color.AsArray(), {1, 0.5f, 0}, 0.02f);
}

TEST(Color, HoldsItsColorSpace)
{
    const ColorSpace* const colorSpace = new ColorSpace;
    {
        Color color(*colorSpace, 0, 0, 0);
        const Color copy = color;
        color = *&color;
        color = Color::sRGB_Red();
        // One reference belongs to the pointer and one to copy. color gave its own up when it took
        // over red.
        EXPECT_EQ(colorSpace->GetRefCount(), 2);
        const ColorCMYK cmyk(*colorSpace, 0.25f, 0.5f, 0.75f, 1);
        EXPECT_EQ(Print(cmyk), "cmyk=(0.25,0.5,0.75,1," + colorSpace->GetDescription() + ")");
        EXPECT_EQ(Print(color), "rgb=(1,0,0," + colorSpace->GetDescription() + ")");
    }
    // The colours are gone, so the reference from new is the last, and Release gives it back.
    EXPECT_EQ(colorSpace->GetRefCount(), 1);
    colorSpace->Release();
}

TEST(CorrectionMode, HasNames)
{
    for (const auto mode : {CorrectionMode::Batch, CorrectionMode::Preview, CorrectionMode::PreviewOneShot})
        EXPECT_EQ(CorrectionModeFromString(Print(mode).c_str()), mode);
    // Names are matched with regard to case.
    EXPECT_EQ(CorrectionModeFromString("batch"), CorrectionMode::Invalid);
    EXPECT_STREQ(ToString(CorrectionMode{7}), "Invalid");
}
