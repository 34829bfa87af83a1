/*
 * Checks that points, rectangles and sizes follow an image turned counterclockwise in quarter
 * turns, in pixels and in fractions of the image.
 */
#include <Vyk/Foundation/Geometry/ImageRotation.h>

#include <gtest/gtest.h>

using namespace Vyk;

using Rotation = RotationCounterClockWise;

TEST(ImageRotation, MovesPointsAndRectangles)
{
    // Unequal sides reveal swapped axes. At 90 degrees the new y of the rect is counted from the
    // right edge: 4 - (1 + 2) = 1.
    const Size size(4, 3);
    const struct
    {
        Rotation rotation, inverse;
        Point2D_T<int> origin;
        Rect rect;
        Size size;
    } cases[]{
        {Rotation::Degrees0, Rotation::Degrees0, {0, 0}, {1, 0, 2, 1}, {4, 3}},
        {Rotation::Degrees90, Rotation::Degrees270, {0, 3}, {0, 1, 1, 2}, {3, 4}},
        {Rotation::Degrees180, Rotation::Degrees180, {3, 2}, {1, 2, 2, 1}, {4, 3}},
        {Rotation::Degrees270, Rotation::Degrees90, {2, 0}, {2, 1, 1, 2}, {3, 4}},
    };
    for (const auto& expected : cases)
    {
        SCOPED_TRACE(testing::PrintToString(expected.rotation));
        EXPECT_EQ(ComputePointAfterImageRotation({0, 0}, expected.rotation, size), expected.origin);
        EXPECT_EQ(RotateRect({1, 0, 2, 1}, expected.rotation, size), expected.rect);
        EXPECT_EQ(RotateSize(size, expected.rotation), expected.size);
        EXPECT_EQ(GetInverseRotation(expected.rotation), expected.inverse);
    }
    // Fractions snap to whole pixels even without a turn: a width of 0.5 * 3 = 1.5 pixels becomes
    // 2.
    EXPECT_EQ(RotateRectFloat({0.1f, 0.1f, 0.5f, 0.5f}, Rotation::Degrees0, {3, 3}),
              RectFloat(0, 0, 2 / 3.0f, 2 / 3.0f));
    EXPECT_EQ(RotateRectFloat({0.25f, 0, 0.5f, 1 / 3.0f}, Rotation::Degrees90, size),
              RectFloat(0, 0.25f, 1 / 3.0f, 0.5f));
}
