/*
 * Runs five 3x3 window filters in their buffer and image forms and checks chosen output samples,
 * then gives the mean filter image pairs it has to refuse. Input and output have different valid
 * rectangles, so samples must be matched by their position in the whole image.
 */
#include <Vyk/PixelProcessing/Buffers/WindowFilters.h>

#include "Support/TestImage.h"

#include <gtest/gtest.h>

using namespace Vyk;
using namespace VykTest;

TEST(WindowFilters, FilterEachPlaneInsideTheValidRectangle)
{
    struct Case
    {
        decltype(&MinFilterImage) image;
        decltype(&MinFilterBuffer) buffer;
        std::int16_t centre;
    };
    // The nine samples add up to 90, so the mean is 10; sorted, the fifth is 5; the gradient is
    // maximum minus minimum, 54 - 1 = 53.
    const Case cases[] = {{MinFilterImage, MinFilterBuffer, 1},
                          {MaxFilterImage, MaxFilterBuffer, 54},
                          {MeanFilterImage, MeanFilterBuffer, 10},
                          {GradientFilterImage, GradientFilterBuffer, 53},
                          {MedianFilterImage, MedianFilterBuffer, 5}};
    const Image16s input(kSampleType16s, kSampleLayoutRGB_Planar, 900, 900, {1, 2, 3, 4, 8, 5, 6, 7, 54},
                         Rect(500, 600, 3, 3));
    for (const Case& c : cases)
    {
        // This rectangle starts one column left of the input's. Index 6 (row 1, column 2) is
        // therefore the centre, 30 = 2 * 12 + 6 is the centre in the third plane, and 28 lies in
        // column 499, where there is no input.
        Image16s output(kSampleType16s, kSampleLayoutRGB_Planar, 900, 900, {-7}, Rect(499, 600, 4, 3));
        ASSERT_TRUE(c.buffer(GetImageToolsInstance(), &input, &output, 3));
        EXPECT_EQ(output.Samples()[6], c.centre);
        // The buffer form leaves the third plane alone. It has to run before the image form, which
        // fills that plane.
        EXPECT_EQ(output.Samples()[30], -7);
        ASSERT_TRUE(c.image(GetImageToolsInstance(), &input, &output, 3));
        EXPECT_EQ(output.Samples()[30], c.centre);
        EXPECT_EQ(output.Samples()[28], -7);
    }
}

TEST(WindowFilters, RefuseWhatTheyCannotFilter)
{
    struct Case
    {
        SampleType from, to;
        SampleLayout fromLayout, toLayout;
        int height;
    };
    // In order: unequal heights, unequal channel counts, interlaced samples, two unsupported
    // types, and a type that changes.
    const Case cases[] = {
        {kSampleType32f, kSampleType32f, kSampleLayoutY, kSampleLayoutY, 2},
        {kSampleType32f, kSampleType32f, kSampleLayoutRGB_Planar, kSampleLayoutYA_Planar, 3},
        {kSampleType32f, kSampleType32f, kSampleLayoutRGB_Interlaced, kSampleLayoutRGB_Interlaced, 3},
        {kSampleType32s, kSampleType32s, kSampleLayoutY, kSampleLayoutY, 3},
        {kSampleType16f, kSampleType16f, kSampleLayoutY, kSampleLayoutY, 3},
        {kSampleType16s, kSampleType8u, kSampleLayoutY, kSampleLayoutY, 3},
    };
    for (const Case& c : cases)
    {
        const Image8u input(c.from, c.fromLayout, 3, 3, {1});
        Image8u output(c.to, c.toLayout, 3, c.height, {7});
        const auto before = output.Samples();
        // The subtraction prints the index of the case; it works because c is a reference into the
        // array, not a copy.
        EXPECT_FALSE(MeanFilterImage(GetImageToolsInstance(), &input, &output, 3)) << &c - cases;
        EXPECT_EQ(output.Samples(), before);
    }
}
