/*
 * Checks the conversion between temperature with tint and xy coordinates, the blend factor and the
 * adaptation between two white points.
 */
#include <Vyk/Metadata/DNG/DngWhitePoint.h>

#include <gtest/gtest.h>

using namespace Vyk;

TEST(DngWhitePoint, TemperaturesAndTintsSurviveTheWayThroughXY)
{
    for (const float temperature : {2000.0F, 2850.0F, 5003.0F, 6504.0F, 24000.0F})
        for (const float tint : {-100.0F, 0.0F, 10.0F, 100.0F})
        {
            const DNGTemperature result(DNGTemperature(temperature, tint).ComputeXYCoord());
            // The tolerance grows with the temperature: 6 at 2000, 72 at 24000.
            EXPECT_NEAR(result.Temperature(), temperature, temperature * 0.003) << temperature << " " << tint;
            EXPECT_NEAR(result.Tint(), tint, 0.3) << temperature << " " << tint;
        }
    const DNGTemperature daylight(DngXY::kD65);
    EXPECT_NEAR(daylight.Temperature(), 6500, 15);
    EXPECT_NEAR(daylight.Tint(), 9.5, 1) << "daylight is greener than a black body";
}

TEST(DngWhitePoint, BlendsAndAdapts)
{
    // The factor is 1 at or below the lower temperature and 0 above the upper one. Between them it
    // is linear in the reciprocal: (1/4000 - 1/6500) / (1/2850 - 1/6500) = 0.488.
    EXPECT_EQ(ComputeBlendFactor(2850, 6500, 2000), 1);
    EXPECT_EQ(ComputeBlendFactor(2850, 6500, 7000), 0);
    EXPECT_NEAR(ComputeBlendFactor(2850, 6500, 4000), 0.488, 0.001);

    const Vector3<float> white =
        ComputeAdaptationChromaticMatrix(DngXY::kD65, DngXY::kD50) * DngXY::XYtoXYZ(DngXY::kD65);
    const Vector3<float> expected = DngXY::XYtoXYZ(DngXY::kD50);
    for (int i = 0; i < 3; ++i)
        EXPECT_NEAR(white[i], expected[i], 1e-5);
    // Black has a sum of zero to divide by, so D50 is returned.
    EXPECT_EQ(DngXY::XYZtoXY({0, 0, 0}), DngXY::kD50);
}
