/*
 * Checks creation, editing, scaling and sampling of rotated ellipses. Create yields an empty
 * result and logs the reason for bad values, while a refused setter leaves the ellipse as it was.
 * Absolute ellipses are in pixels, normalized ones relative to the image size. The axis ends can
 * be read back, and an ellipse can be built from them.
 */
#include <Vyk/Foundation/Geometry/Ellipse.h>

#include "Support/LogCapture.h"

#include <cmath>
#include <numbers>

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

constexpr float pi = std::numbers::pi_v<float>;

void ExpectNear(Point2D_T<float> point, Point2D_T<float> expected)
{
    EXPECT_NEAR(point.x, expected.x, 1e-5);
    EXPECT_NEAR(point.y, expected.y, 1e-5);
}

}  // namespace

TEST(Ellipse, RefusesInvalidValues)
{
    const VykTest::LogCapture log;
    EXPECT_FALSE(AbsoluteEllipse::Create(10, 20, 0, -1, 3));
    EXPECT_FALSE(AbsoluteEllipse::Create({0, 0}, {0, 10}, {0.5f, 0}));
    EXPECT_FALSE(NormalizedEllipse::Create(0.5f, 0.5f, 0, 1.5f, 0.2f));
    EXPECT_EQ(log.Lines(),
              (std::vector<std::string>{
                  "ERROR Vyk::EllipseBase::AssertInvariant - invalid radius A, got -1, expect >= 0",
                  "ERROR Vyk::AbsoluteEllipse::Create - invalid non positive radius",
                  "ERROR Vyk::NormalizedEllipse::AssertInvariant - invalid radius A"}));

    const auto ellipse = AbsoluteEllipse::Create(10, 20, 4, 5, 3);
    ASSERT_TRUE(ellipse);
    // A half turn leaves an ellipse unchanged, so pi is subtracted or added to bring the angle
    // closer to zero: 4 becomes about 0.86, and -4 about -0.86.
    EXPECT_FLOAT_EQ(ellipse->GetAngleRadians(), 4 - pi);
    EXPECT_FALSE(ellipse->SetRadiusB(-2));
    EXPECT_EQ(ellipse->GetRadiusB(), 3);
    EXPECT_TRUE(ellipse->SetCenterX(-7));
    EXPECT_TRUE(ellipse->SetAngleRadians(-4));
    EXPECT_FLOAT_EQ(ellipse->GetAngleRadians(), pi - 4);
}

TEST(Ellipse, FollowsTheSizeOfItsImage)
{
    const auto ellipse = AbsoluteEllipse::Create(1000, 500, 0.5f, 400, 200);
    const NormalizedEllipse normalized = ellipse->Normalize(2000, 1000);
    // Both radii are divided by 2000, giving 0.2 and 0.1. Dividing B by the height would give 0.2
    // instead.
    EXPECT_EQ(normalized, *NormalizedEllipse::Create(0.5f, 0.5f, 0.5f, 0.2f, 0.1f));
    EXPECT_EQ(normalized.Denormalize(2000, 1000), *ellipse);

    const VykTest::LogCapture log;
    EXPECT_TRUE(ellipse->Normalize(0, 1000).IsEmpty());
    // In an image 300 wide, radius A would be 400 / 300 = 1.33, too large for a normalized
    // ellipse.
    EXPECT_TRUE(ellipse->Normalize(300, 200).IsEmpty());
    EXPECT_EQ(log.Lines().size(), 3);
    EXPECT_TRUE(log.Contains("Vyk::AbsoluteEllipse::Normalize - invalid null width or height"));
    EXPECT_TRUE(log.Contains("Vyk::AbsoluteEllipse::Normalize - internal inconcistency"));
}

TEST(Ellipse, DescribesItselfClosestToAnAngle)
{
    // Angles a quarter turn apart describe the same ellipse if the axes are swapped. For reference
    // 1.4 the closest is pi / 2, so end A lies on the short axis at {0, 2}. With radii 4 and 3.99
    // the shape is treated as a circle and keeps the reference angle itself.
    const struct
    {
        float radiusB;
        float reference;
        float angle;
        Point2D_T<float> endA;
        Point2D_T<float> endB;
    } cases[] = {
        {2, 3.0f, pi, {-4, 0}, {0, -2}},
        {2, 1.4f, pi / 2, {0, 2}, {-4, 0}},
        {2, -1.4f, -pi / 2, {0, -2}, {4, 0}},
        {2, 0.1f, 0, {4, 0}, {0, 2}},
        {3.99f, pi / 3, pi / 3, {2, 3.4641016f}, {-3.4554412f, 1.995f}},
    };
    for (const auto& [radiusB, reference, angle, expectedA, expectedB] : cases)
    {
        // Holds the wanted angle on the way in and the chosen one on the way out.
        float closest = reference;
        Point2D_T<float> center, endA, endB;
        AbsoluteEllipse::Create(0, 0, 0, 4, radiusB)->GetThreePoints(closest, center, endA, endB);
        EXPECT_NEAR(closest, angle, 1e-6);
        ExpectNear(endA, expectedA);
        ExpectNear(endB, expectedB);
    }
}

TEST(Ellipse, IsBuiltFromItsThreePoints)
{
    const auto ellipse = AbsoluteEllipse::Create({1, 2}, {1, 12}, {6, 2});
    EXPECT_EQ(ellipse->GetAngleRadians(), pi / 2);
    Point2D_T<float> center, endA, endB;
    ellipse->GetThreePoints(center, endA, endB);
    ExpectNear(center, {1, 2});
    ExpectNear(endA, {1, 12});
    // End B was given at {6, 2} but comes back on the other side, as it is placed a quarter turn
    // on from end A.
    ExpectNear(endB, {-4, 2});
}

TEST(Ellipse, Samples)
{
    const auto points = SampleEllipse(*AbsoluteEllipse::Create(1, 1, pi / 2, 4, 2), 4);
    ASSERT_EQ(points.size(), 4);
    ExpectNear(points[0], {1, 5});
    ExpectNear(points[1], {-1, 1});
    ExpectNear(points[2], {1, -3});
    ExpectNear(points[3], {3, 1});
    EXPECT_THROW(SampleEllipse(AbsoluteEllipse(), -1), std::length_error);
}
