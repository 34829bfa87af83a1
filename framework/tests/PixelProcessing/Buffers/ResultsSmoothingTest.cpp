/*
 * Checks that the difference between result and reference is what gets smoothed, and that a second
 * window size smooths the reference too.
 */
#include <Vyk/PixelProcessing/Buffers/ResultsSmoothing.h>
#include <Vyk/PixelProcessing/ImageTools/ImageTools.h>

#include "Support/TestImage.h"

#include <gmock/gmock.h>

using namespace Vyk;
using namespace VykTest;
using testing::ElementsAre;

TEST(ResultsSmoothing, DropsSpecksOfTheChangeAndKeepsThoseOfTheImage)
{
    const ImageTools* const tools = GetImageToolsInstance();
    Image8u reference(kSampleType8u, kSampleLayoutY, 3, 3, {20, 20, 20, 20, 90, 20, 20, 20, 20}),
        result(kSampleType8u, kSampleLayoutY, 3, 3, {15, 15, 15, 15, 255, 15, 15, 15, 15}),
        out(kSampleType8u, kSampleLayoutY, 3, 3, {0});
    // The change is -5 around and +165 at the centre; that lone value is dropped, so the centre
    // becomes 90 - 5 = 85.
    ASSERT_TRUE(ResultsSmoothing(tools, &reference, &result, &out, 3));
    EXPECT_THAT(out.Samples(), ElementsAre(15, 15, 15, 15, 85, 15, 15, 15, 15));
    // With the extra 3 the reference's own 90 goes as well: 20 - 5 = 15.
    ASSERT_TRUE(ResultsSmoothing(tools, &reference, &result, &out, 3, 3));
    EXPECT_THAT(out.Samples(), testing::Each(15));
}
