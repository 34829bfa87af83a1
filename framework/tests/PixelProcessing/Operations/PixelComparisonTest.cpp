/*
 * Checks the functions that compare images with each other, with raw dumps and by their
 * specifications, and the one that lists the coefficients of a kernel. Filled creates small images
 * from a list of sample values, and most tests pair one call that must succeed with a near miss
 * that must fail. The comparisons cover row gaps, float tolerance, missing channels and different
 * sizes. Mismatched images are an ordinary false result, which the mixed-format test confirms with
 * an empty log.
 */
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/PixelProcessing/Operations/PixelComparison.h>
#include <Vyk/PixelProcessing/Operations/PixelFill.h>

#include "Support/LogCapture.h"

#include <cmath>
#include <cstring>
#include <sstream>

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

PixelData Filled(SampleType type, SampleLayout layout, std::vector<float> values, int width = 3,
                 int height = 2)
{
    PixelData pixels(type, layout, width, height, "");
    // The list holds either one value for all channels or one per channel. A failed fill is
    // reported here, since the comparison that follows would otherwise run on undefined
    // expectations.
    if (!FillPixelData(pixels, std::move(values))) ADD_FAILURE();
    return pixels;
}

}  // namespace

TEST(PixelComparison, ComparesSamplesNotRowGaps)
{
    // Each row has three samples followed by two gap bytes, giving the stride of 5. The gaps hold
    // 9 and 8, so comparing whole rows would find a difference that is not in the picture.
    std::uint8_t padded[] = {1, 1, 1, 9, 9, 1, 1, 1, 8, 8};
    void* plane = padded;
    // The view only points into the array, which must therefore outlive it.
    const PixelData view(PixelData::NoOwnerShipTag(), &plane, 1, kSampleType8u, kSampleLayoutY, 3, 2, 5);
    EXPECT_TRUE(ComparePixelDataBuffers(view, Filled(kSampleType8u, kSampleLayoutY, {1})));
    EXPECT_FALSE(ComparePixelDataBuffers(view, Filled(kSampleType8u, kSampleLayoutY, {2})));

    const PixelData one = Filled(kSampleType32f, kSampleLayoutY, {1});
    // Floats are compared with a tolerance: a difference of 0.0005 passes and one of 0.002 does
    // not.
    EXPECT_TRUE(ComparePixelDataBuffers(one, Filled(kSampleType32f, kSampleLayoutY, {1.0005f})));
    EXPECT_FALSE(ComparePixelDataBuffers(one, Filled(kSampleType32f, kSampleLayoutY, {1.002f})));
    const PixelData none = Filled(kSampleType32f, kSampleLayoutY, {NAN});
    // NaN is unequal to itself, so even an image compared with itself must fail; a shortcut for
    // equal addresses would break this.
    EXPECT_FALSE(ComparePixelDataBuffers(none, none));
}

TEST(PixelComparison, ComparesAPlaneWithADump)
{
    const PixelData pixels = Filled(kSampleType16u, kSampleLayoutRGB_Planar, {1, 2, 3});
    // The dump has 3 * 2 = 6 samples without row gaps, all equal to the value in plane 2.
    const std::vector<std::uint16_t> dump(6, 3);
    EXPECT_TRUE(ComparePixelDataChannel(pixels, dump.data(), 2));
    EXPECT_FALSE(ComparePixelDataChannel(pixels, dump.data(), 1));
    // Planes count from 0, so index 3 does not exist in an RGB image and must give false.
    EXPECT_FALSE(ComparePixelDataChannel(pixels, dump.data(), 3));

    const std::string bytes(reinterpret_cast<const char*>(dump.data()), 12);
    // Six 16-bit samples take 12 bytes. The stream with 11 ends inside the last sample and must
    // not count as a match.
    std::istringstream whole(bytes), cut(bytes.substr(0, 11));
    EXPECT_TRUE(ComparePixelDataChannel(pixels, whole, 2));
    EXPECT_FALSE(ComparePixelDataChannel(pixels, cut, 2));
}

TEST(PixelComparison, ComparesAcrossTypesAndLayouts)
{
    struct Case
    {
        SampleType firstType;
        SampleLayout firstLayout;
        std::vector<float> first;
        SampleType secondType;
        SampleLayout secondLayout;
        std::vector<float> second;
        bool equal;
    };
    // Samples are compared relative to the full range of their type: 8-bit 1 equals 16-bit 257
    // because 65535 / 255 = 257, and 8-bit 255 equals 1 in float. Alpha without a counterpart is
    // ignored, but a gray image does not match an RGB image with the same value in each channel.
    const Case cases[] = {
        {kSampleType8u,
         kSampleLayoutRGB_Planar,
         {255, 0, 1},
         kSampleType16u,
         kSampleLayoutBGRA_Interlaced,
         {257, 0, 65535, 7},
         true},
        {kSampleType8u,
         kSampleLayoutBGR_Interlaced,
         {1, 0, 255},
         kSampleType8u,
         kSampleLayoutRGB_Interlaced,
         {255, 0, 1},
         false},
        {kSampleType8u,
         kSampleLayoutRGB_Planar,
         {1, 2, 3},
         kSampleType8u,
         kSampleLayoutRGBG_Planar,
         {1, 2, 9, 9},
         true},
        {kSampleType8u, kSampleLayoutYA_Planar, {255, 3}, kSampleType32f, kSampleLayoutY, {1}, true},
        {kSampleType8u, kSampleLayoutY, {1}, kSampleType8u, kSampleLayoutRGB_Planar, {1, 1, 1}, false},
    };
    const VykTest::LogCapture log;
    for (const Case& c : cases)
    {
        PixelData first = Filled(c.firstType, c.firstLayout, c.first);
        // The second image is 4 wide against 3, so a match covers the area of the first. Swapping
        // them must fail even for equal content.
        PixelData second = Filled(c.secondType, c.secondLayout, c.second, 4, 2);
        EXPECT_EQ(ComparePixelDataBuffersWithDifferentLayoutAndSize(first, second), c.equal)
            << c.firstLayout << ' ' << c.secondLayout;
        EXPECT_FALSE(ComparePixelDataBuffersWithDifferentLayoutAndSize(second, first))
            << "the first is larger";
    }
    // The first line is fetched only if the check fails, when the log is known to hold one.
    EXPECT_TRUE(log.Lines().empty()) << log.Lines().front();
}

TEST(PixelComparison, TellsWhatTwoImagesShare)
{
    const SpecsComparison specs(PixelData(kSampleType8u, kSampleLayoutRGB_Interlaced, 100, 80, ""),
                                PixelData(kSampleType16u, kSampleLayoutRGBA_Planar, 120, 80, ""));
    // Width, layout and type all differ, but the second image is at least as large in both
    // directions, which is enough for the mixed comparison.
    EXPECT_TRUE(specs.bothValid && specs.sameHeight && specs.comparableWithDifferentLayoutAndSize);
    EXPECT_FALSE(specs.sameWidth || specs.sameLayout || specs.samePlanarity || specs.samePlanarLayout ||
                 specs.sameType || specs.sameNumChannels || specs.sameSpecs);
}

TEST(PixelComparison, ListsTheCoefficientsOfAKernel)
{
    // The 7 shows that coefficients are appended and that earlier content of the vector stays.
    std::vector<float> coefficients = {7};
    ASSERT_TRUE(PixelDataKernelToVector(Filled(kSampleType32f, kSampleLayoutY, {0.5f}, 2, 1), coefficients));
    EXPECT_EQ(coefficients, (std::vector<float>{7, 0.5f, 0.5f}));
    const VykTest::LogCapture log;
    EXPECT_FALSE(PixelDataKernelToVector(Filled(kSampleType8u, kSampleLayoutY, {1}), coefficients));
}
