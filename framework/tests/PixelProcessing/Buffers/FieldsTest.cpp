/*
 * Splits a frame into its even and odd rows and weaves them together again. Each round runs once
 * with half-height fields and once with doubled ones, and the woven frame must equal the first.
 */
#include <Vyk/PixelProcessing/Buffers/Fields.h>
#include <Vyk/PixelProcessing/ImageTools/ImageTools.h>

#include "Support/TestImage.h"

#include <gmock/gmock.h>

using namespace Vyk;
using namespace VykTest;
using testing::ElementsAre;

TEST(Fields, AreSplitAndWovenBack)
{
    const ImageTools* const tools = GetImageToolsInstance();
    Image8u frame(kSampleType8u, kSampleLayoutY, 1, 6, {1, 2, 3, 4, 5, 6});
    for (const bool isDoubled : {false, true})
    {
        // A doubled field has the full height and holds each of its rows twice; weaving then drops
        // the repeats.
        Image8u even(kSampleType8u, kSampleLayoutY, 1, isDoubled ? 6 : 3, {0}),
            odd(kSampleType8u, kSampleLayoutY, 1, isDoubled ? 6 : 3, {0}),
            woven(kSampleType8u, kSampleLayoutY, 1, 6, {9});
        ASSERT_TRUE(DeInterlaceImage8u(tools, &frame, &even, &odd, isDoubled));
        EXPECT_EQ(odd.Samples(), (isDoubled ? std::vector<std::uint8_t>{2, 2, 4, 4, 6, 6}
                                            : std::vector<std::uint8_t>{2, 4, 6}));
        ASSERT_TRUE(InterlaceImage8u(tools, &even, &odd, &woven, isDoubled));
        EXPECT_EQ(woven.Samples(), frame.Samples());
        // A missing field is filled with zeros, so the even rows left over from the previous call
        // must disappear.
        ASSERT_TRUE(InterlaceImage8u(tools, nullptr, &odd, &woven, isDoubled));
        EXPECT_THAT(woven.Samples(), ElementsAre(0, 2, 0, 4, 0, 6));
    }
    Image8u low(kSampleType8u, kSampleLayoutY, 1, 2, {0}), field(kSampleType8u, kSampleLayoutY, 1, 3, {0});
    // The odd field is one row short. The sizes are checked before anything is written, so the
    // even field stays zero.
    EXPECT_FALSE(DeInterlaceImage8u(tools, &frame, &field, &low, false));
    EXPECT_THAT(field.Samples(), ElementsAre(0, 0, 0));
    EXPECT_FALSE(InterlaceImage8u(tools, &field, nullptr, &low, false));
}
