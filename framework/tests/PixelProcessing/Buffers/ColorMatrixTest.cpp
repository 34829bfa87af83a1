/*
 * Checks integer color matrices with a final right shift, with and without a lookup table, on one
 * pixel written into a wider image whose second column must keep its 9s.
 */
#include <Vyk/PixelProcessing/Buffers/ColorMatrix.h>
#include <Vyk/PixelProcessing/ImageTools/ImageTools.h>

#include "Support/TestImage.h"

#include <gmock/gmock.h>

using namespace Vyk;
using namespace VykTest;
using testing::ElementsAre;

TEST(ColorMatrix, MixesThreePlanesIntoALargerImage)
{
    const ImageTools* const tools = GetImageToolsInstance();
    const int matrix[3][3] = {{0, 2, 0}, {2, 0, 0}, {2, 2, 2}};
    Image8u in(kSampleType8u, kSampleLayoutRGB_Planar, 1, 1, {1, 2, 3}),
        out(kSampleType8u, kSampleLayoutRGB_Planar, 2, 1, {9}),
        gray(kSampleType8u, kSampleLayoutY, 1, 1, {0});
    // For input 1, 2, 3 the last row gives (2 + 4 + 6) >> 1 = 6.
    ASSERT_TRUE(ApplyMatrixImage(tools, &in, &out, matrix, 1));
    EXPECT_THAT(out.Samples(), ElementsAre(2, 9, 1, 9, 6, 9));
    const std::uint8_t table[] = {10, 11, 12, 13, 14, 15, 16, 17};
    // The table is indexed by the matrix result, so 2, 1, 6 become 12, 11, 16.
    ASSERT_TRUE(ApplyMatrixLUTImage(tools, &in, &out, matrix, 1, table, 0, 7));
    EXPECT_THAT(out.Samples(), ElementsAre(12, 9, 11, 9, 16, 9));
    EXPECT_FALSE(ApplyMatrixImage(tools, &out, &in, matrix, 1));
    EXPECT_FALSE(ApplyMatrixImage(tools, &in, &gray, matrix, 1));
}
