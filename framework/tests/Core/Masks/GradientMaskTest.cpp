/*
 * An axial gradient rises from a point of no correction to one of full correction, and the tests
 * check its weights, region and failures. AbsoluteGradient is built directly, from normalized or
 * pixel points and an image size. The factory test goes through a dictionary instead, starting
 * from a valid one and spoiling a single key, so that a refusal can be traced to that key.
 */
#include <Vyk/Core/Masks/AxialGradientMask.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/Foundation/Values/ValueArray.h>

#include "Support/LogCapture.h"

#include <gtest/gtest.h>

using namespace Vyk;

TEST(AbsoluteGradient, RisesBetweenItsPoints)
{
    // In an image 40 pixels wide the points fall on x = 10 and x = 30. The weight follows 3t² -
    // 2t³: at x = 15, t = 0.25 gives 0.1875 - 0.03125 = 0.15625.
    const AbsoluteGradient gradient(NormalizedGradient({0.25f, 0.5f}, {0.75f, 0.5f}), {40, 20});
    for (const auto& [x, weight] : {std::pair(-5, 0.0f), {10, 0.0f}, {15, 0.15625f}, {20, 0.5f}, {30, 1.0f}})
        EXPECT_FLOAT_EQ(gradient.ComputeWeight({x, 3}), weight) << x;
    EXPECT_EQ(gradient.ComputeLumaXStrength({10, 0}), 0);
    EXPECT_EQ(gradient.ComputeLumaXStrength({30, 0}), 0.5f);
    // The region runs on to the right edge, because the weight stays at 1 beyond the second point.
    EXPECT_EQ(gradient.GetValidRegion(), Region(10, 0, 30, 20));
    // Eleven columns end at x = 10, where the weight is still 0. The twelfth adds x = 11, the
    // first with some weight.
    EXPECT_FALSE(gradient.TestIntersection({0, 0, 11, 20}));
    EXPECT_TRUE(gradient.TestIntersection({0, 0, 12, 20}));
}

TEST(AbsoluteGradient, NeverWeighsMoreThanOne)
{
    // Rounding in the projection could push a weight just over 1 near the end, so many lengths are
    // tried with a slight slope and no tolerance.
    for (int length = 1; length < 200; ++length)
    {
        const AbsoluteGradient gradient({0, 0}, {static_cast<float>(length), 0.3f}, {200, 1});
        for (int x = 0; x < 200; ++x)
            ASSERT_LE(gradient.ComputeWeight({x, 0}), 1) << x << " of " << length;
    }
}

TEST(AbsoluteGradient, CanMissTheImage)
{
    // The gradient rises to the left and starts at x = -5, so the entire image lies on its zero
    // side.
    const AbsoluteGradient gradient({-5, 5}, {-9, 5}, {40, 20});
    EXPECT_TRUE(gradient.GetValidRegion().IsEmpty());
    EXPECT_FALSE(gradient.TestIntersection({0, 0, 40, 20}));

    VykTest::LogCapture log;
    // Equal points give no direction. The constructor logs this instead of throwing, and the
    // object weighs 0.
    const AbsoluteGradient point({5, 5}, {5, 5}, {40, 20});
    EXPECT_TRUE(log.Contains("Vyk::AbsoluteGradient::AbsoluteGradient Points are the same"));
    EXPECT_EQ(point.ComputeWeight({30, 5}), 0);
}

TEST(MaskAxialGradientFactory, RefusesWrongPoints)
{
    const auto point = [](double x, double y) { return ValueArray().Append(x).Append(y); };
    Dictionary dictionary;
    EXPECT_TRUE(FormatGradientPointsToDictionnary({0, 0}, {1, 0}, dictionary));
    const MaskAxialGradientFactory factory;
    // This shows that the starting dictionary is sound, so the refusals below come from the
    // replaced key alone.
    EXPECT_NE(factory.Create(dictionary, {40, 20}, 0), nullptr);

    // NoCorrectionPoint remains (0, 0), which is why a full correction point of (0, 0) counts as
    // not distinct.
    for (const auto& [value, message] :
         {std::pair(Value(point(0, 0)), "Invalid No and FullCorrection points. They must be distinct."),
          {point(0, NAN), "Invalid FullCorrectionPoint value, array of 2 numerical values expected."},
          {point(0, 0).Append(0), "Invalid FullCorrectionPoint value, array of 2 numerical values expected."},
          {Value(), "Invalid FullCorrectionPoint value, array of 2 numerical values expected."}})
    {
        VykTest::LogCapture log;
        dictionary.SetValueForKey("FullCorrectionPoint", value);
        EXPECT_EQ(factory.Create(dictionary, {40, 20}, 0), nullptr);
        EXPECT_TRUE(log.Contains(std::string("Vyk::ExtractGradientPointsFromDictionnary: ") + message));
        EXPECT_TRUE(
            log.Contains("Vyk::MaskAxialGradientFactory::Create failed to extract gradient parameters"));
    }
}
