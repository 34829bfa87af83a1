/*
 * Checks sample-by-sample arithmetic on tiny images whose results can be worked out by hand. One
 * test combines two images and the other applies constants, and both choose operands that pass the
 * limits of the sample type. Separate destinations start with other values, so a sample left
 * unwritten would show.
 */
#include <Vyk/PixelProcessing/Buffers/BufferArithmetic.h>
#include <Vyk/PixelProcessing/ImageTools/ImageTools.h>

#include "Support/TestImage.h"

#include <climits>

#include <gmock/gmock.h>

using namespace Vyk;
using namespace VykTest;
using testing::ElementsAre;

TEST(BufferArithmetic, CombinesAllChannelsAndSaturates)
{
    const ImageTools* const tools = GetImageToolsInstance();
    Image8u a(kSampleType8u, kSampleLayoutRGB_Interlaced, 1, 1, {10, 200, 5}),
        b(kSampleType8u, kSampleLayoutRGB_Interlaced, 1, 1, {200, 100, 5});
    Image8u out(kSampleType8u, kSampleLayoutRGB_Interlaced, 1, 1, {1});
    Image16s wide(kSampleType16s, kSampleLayoutRGB_Interlaced, 1, 1, {1});
    ASSERT_TRUE(AddImage(tools, &a, &b, &out));
    EXPECT_THAT(out.Samples(), ElementsAre(210, 255, 10));
    // For the first sample, 10 - 200 = -190 is held at 0 here, becomes 190 as an absolute
    // difference, and survives as -190 only in the signed 16-bit output.
    ASSERT_TRUE(SubstractImage(tools, &a, &b, &out));
    EXPECT_THAT(out.Samples(), ElementsAre(0, 100, 0));
    ASSERT_TRUE(AbsoluteDifferenceImage(tools, &a, &b, &out));
    EXPECT_THAT(out.Samples(), ElementsAre(190, 100, 0));
    EXPECT_FALSE(AddBuffer(tools, &a, &b, &wide));
    ASSERT_TRUE(SubstractImage_To16s(tools, &a, &b, &wide));
    EXPECT_THAT(wide.Samples(), ElementsAre(-190, 100, 0));
}

TEST(BufferArithmetic, TakesConstantsOfAnySize)
{
    const ImageTools* const tools = GetImageToolsInstance();
    // The offset is added, the sum shifted right, and only then limited to 16 bits: (-20000 +
    // 70000) >> 2 = 12500, although 50000 itself would not fit. With INT_MIN the sum leaves the
    // 32-bit range and must end at -32768 instead of wrapping.
    const struct
    {
        int offset;
        unsigned int shift;
        std::vector<std::int16_t> expected;
    } offsets[] = {{0, 0, {-20000, 4}},
                   {-100, 1, {-10050, -48}},
                   {40000, 0, {20000, 32767}},
                   {70000, 2, {12500, 17501}},
                   {INT_MIN, 0, {-32768, -32768}}};
    for (const auto& [offset, shift, expected] : offsets)
    {
        Image16s in(kSampleType16s, kSampleLayoutY, 2, 1, {-20000, 4}),
            out(kSampleType16s, kSampleLayoutY, 2, 1, {1});
        // The in-place call has to come second, because it overwrites the input of the first.
        ASSERT_TRUE(OffsetImage(tools, &in, &out, offset, shift) &&
                    OffsetImageInPlace(tools, &in, offset, shift));
        EXPECT_EQ(out.Samples(), expected);
        EXPECT_EQ(in.Samples(), expected);
    }

    Image8u in(kSampleType8u, kSampleLayoutRGB_Planar, 1, 1, {3}),
        out(kSampleType8u, kSampleLayoutRGB_Planar, 1, 1, {0});
    const int factors[] = {1000, 16, 2000}, differences[] = {-2, 300, 7};
    // The shift rounds to nearest: 3 * 1000 / 16 = 187.5 gives 188.
    ASSERT_TRUE(ScaleImage(tools, &in, &out, factors, 4));
    EXPECT_THAT(out.Samples(), ElementsAre(188, 3, 255));
    ASSERT_TRUE(ScaleImage(tools, &in, &out, factors, 0));
    EXPECT_THAT(out.Samples(), ElementsAre(255, 48, 255));
    EXPECT_FALSE(ScaleBuffer(tools, &in, &out, -1, 0));
    ASSERT_TRUE(OffsetImageInPlace(tools, &in, differences, 0));
    EXPECT_THAT(in.Samples(), ElementsAre(1, 255, 10));
}
