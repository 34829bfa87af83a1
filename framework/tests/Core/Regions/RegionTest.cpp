/*
 * Checks how a region prints, compares and measures itself, and how an image orientation reduces
 * and composes its arguments. Each test builds its own values, so the order of the tests does not
 * matter.
 */
#include <Vyk/Core/Regions/Region.h>
#include <Vyk/Foundation/Geometry/ImageOrientation.h>

#include <sstream>

#include <gtest/gtest.h>

using namespace Vyk;

TEST(Region, TextForms)
{
    EXPECT_EQ(Region().StringRepr(), "[ ]");
    const Region region(0, 0, 8, 4);
    EXPECT_EQ(region.StringRepr(), "[ (x=0, y=0, w=8, h=4) ]");
    EXPECT_EQ(Region::PrettyROI(&region), region.StringRepr());

    const Region full = Region::FullImageROISize();
    EXPECT_EQ(Region::PrettyROI(&full), "[full image]");
    EXPECT_EQ(Region::PrettyROI(nullptr), "[full image]");
}

TEST(Region, AnswersAboutItsArea)
{
    // The first two rectangles overlap from x=4 to 8 and together cover 0 to 12, so the region
    // must equal one made with the single 12x4 rectangle.
    const Region region(std::vector<Rect>{{0, 0, 8, 4}, {4, 0, 8, 4}, {20, 10, 2, 2}});
    EXPECT_EQ(region, Region(std::vector<Rect>{{0, 0, 12, 4}, {20, 10, 2, 2}}));
    EXPECT_EQ(region.GetBoundingBox(), Rect(0, 0, 22, 12));
    // The right edge is exclusive: x=11 is the last column of the 12 wide part.
    EXPECT_TRUE(region.Contains({11, 0}));
    EXPECT_FALSE(region.Contains({12, 0}));
    EXPECT_TRUE(region.IntersectsWith(Rect(11, 3, 9, 9)));
    EXPECT_FALSE(region.IntersectsWith(Region(12, 0, 8, 10)));
    EXPECT_EQ(Region().GetBoundingBox(), Rect());
}

TEST(Region, IsEqualOnlyWithTheSameRectsInOrder)
{
    const Region one(std::vector<Rect>{{0, 0, 1, 1}, {5, 5, 1, 1}});
    const Region two(std::vector<Rect>{{5, 5, 1, 1}, {0, 0, 1, 1}});
    EXPECT_NE(one, two);
}

TEST(Region, KeepsAnEmptyRectItIsMadeOf)
{
    // The constructor keeps a rectangle of negative width, whereas Add() below drops an empty one.
    Region region(0, 0, -5, 3);
    EXPECT_EQ(region.Size(), 1);
    EXPECT_FALSE(region.IsEmpty());

    region.Clear();
    region.Add(Rect());
    EXPECT_TRUE(region.IsEmpty());
}

TEST(ImageOrientation, NormalisesAndComposes)
{
    // Rotations count modulo 4 and flips modulo 2, so 5 becomes 1, and 3 equals -1.
    EXPECT_EQ(ImageOrientation(5), ImageOrientation(1, 0, 0));
    EXPECT_EQ(ImageOrientation(3, 2, 3), ImageOrientation(-1, 0, 1));
    EXPECT_EQ(ImageOrientation(3, 1, 0).ComposeWith({2, 1, 1}), ImageOrientation(1, 0, 1));
    EXPECT_LT(ImageOrientation(0, 1, 0), ImageOrientation(1, 0, 0));
    EXPECT_LT(ImageOrientation(1, 0, 0), ImageOrientation(1, 0, 1));

    std::ostringstream text;
    text << ImageOrientation(1, 0, 1);
    EXPECT_EQ(text.str(), "[ rotation 1, flipedX 0, flipedY 1 ]");
}
