/*
 * Checks that sizes keep their extents between 0 and INT_MAX through construction, setters and
 * arithmetic, and that derived measures of large images do not overflow.
 */
#include <Vyk/Foundation/Geometry/Size.h>

#include <climits>
#include <sstream>

#include <gtest/gtest.h>

using namespace Vyk;

TEST(Size, NeverHoldsANegativeExtent)
{
    Size size(-5, 10);
    EXPECT_EQ(size, Size(0, 10));
    size.SetHeight(-1);
    EXPECT_EQ(size, Size());

    // 4 - 6 would be -2, so the height stops at 0.
    EXPECT_EQ(Size(10, 4) - 6, Size(4, 0));
    EXPECT_EQ(Size(10, 4) + Point2D_T<int>(-20, 1), Size(0, 5));
    EXPECT_EQ(Size(7, 9) * -1, Size(0, 0));
}

TEST(Size, StopsAtTheLargestInteger)
{
    EXPECT_EQ(Size(1 << 30, 3) << 1, Size(INT_MAX, 6));
    EXPECT_EQ(Size(1 << 30, 3) * 4, Size(INT_MAX, 12));
    EXPECT_EQ(Size(INT_MAX, 3) + 1, Size(INT_MAX, 4));
    // Subtracting INT_MIN adds 2^31, more than an int holds.
    EXPECT_EQ(Size(1, 3) - Point2D_T<int>(INT_MIN, 1), Size(INT_MAX, 2));
    // 70000 * 70000 = 4900000000 exceeds UINT_MAX and is cut to it.
    EXPECT_EQ(Size(70000, 70000).GetSurface(), UINT_MAX);
}

TEST(Size, MeasuresLargeImages)
{
    // The radius is half the diagonal: 5 / 2 = 2.5.
    EXPECT_EQ(Size(3, 4).GetRadius(), 2.5f);
    EXPECT_FLOAT_EQ(Size(60000, 80000).GetRadius(), 50000);
    EXPECT_EQ(Size(60000, 70000).GetSurface(), 4200000000u);
}

TEST(Size, IsNoMultipleOfZero)
{
    // Zero is answered with false instead of dividing by it.
    EXPECT_FALSE(Size(8, 8).IsMultipleOf(0));
    EXPECT_FALSE(Size(8, 8).IsMultipleOf(4, 0));
    EXPECT_TRUE(Size(8, 6).IsMultipleOf(4, 3));
    EXPECT_FALSE(Size(8, 6).IsMultipleOf(4));
}

TEST(Size, TextForms)
{
    std::ostringstream text;
    text << Size(640, 480) << FloatingSize{1.5f, 2} << Point2D_T<int>(1, -2) << Vector2D_T<double>(0.5, 2)
         << Point3D_T<float>(1, 2.5f, 3);
    EXPECT_EQ(text.str(), "(width=640, height=480)(width=1.5, height=2)(x=1,  y=-2)(x=0.5,  y=2)(1,2.5,3)");
}
