/*
 * Samples one-row images through coordinate maps that give, for each target pixel, the source
 * position to read, and checks interpolation, positions off the image, refusals and separate maps
 * per plane.
 */
#include <Vyk/PixelProcessing/Buffers/MapTransform.h>
#include <Vyk/PixelProcessing/ImageTools/ImageTools.h>

#include "Support/TestImage.h"

#include <gmock/gmock.h>

using namespace Vyk;
using namespace VykTest;
using testing::ElementsAre;

TEST(MapTransform, InterpolatesSignedSamplesIntoAnotherImage)
{
    const ImageTools* const tools = GetImageToolsInstance();
    constexpr auto kLinear = ImageTools::InterpolationType::Linear;
    // Position 0.5 lies midway between -100 and 300, hence 100; 7 is past the last column, so that
    // target sample keeps its 9.
    const float xMap[] = {0.5f, 7}, yMap[] = {0, 0};
    Image16s source(kSampleType16s, kSampleLayoutY, 2, 1, {-100, 300}),
        target(kSampleType16s, kSampleLayoutY, 2, 1, {9});
    ASSERT_TRUE(MapTransformImage(tools, &source, xMap, yMap, &target, kLinear));
    EXPECT_THAT(target.Samples(), ElementsAre(100, 9));
    EXPECT_FALSE(MapTransformImage(tools, &source, xMap, yMap, &source, kLinear));
    Image16u halves(kSampleType16f, kSampleLayoutY, 2, 1, {0});
    EXPECT_FALSE(MapTransformImage(tools, &source, xMap, yMap, &halves, kLinear));

    Image8u colors(kSampleType8u, kSampleLayoutRGB_Planar, 2, 1, {0, 10, 20, 30, 40, 50}),
        mapped(kSampleType8u, kSampleLayoutRGB_Planar, 2, 1, {9});
    const float swapped[] = {1, 0};
    // The first plane reads 0.5 and 7, the second reads its samples swapped, and the third reads
    // column 0 twice because yMap holds zeros.
    const float* const xMaps[] = {xMap, swapped, yMap};
    const float* const yMaps[] = {yMap, yMap, yMap};
    ASSERT_TRUE(MapTransformImage(tools, &colors, xMaps, yMaps, &mapped, kLinear));
    EXPECT_THAT(mapped.Samples(), ElementsAre(5, 9, 30, 20, 40, 40));
}
