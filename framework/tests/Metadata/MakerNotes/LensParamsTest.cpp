/*
 * Tests how far an image's f-number lies from the aperture a lens has at that focal length, and
 * which lenses of a list remain possible for an image. Both take a switch for the way of
 * interpolating between the ends of a zoom.
 */
#include <Vyk/Metadata/MakerNotes/LensParams.h>

#include "Support/LogCapture.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using testing::ElementsAre;

namespace
{

Vyk::SLensInfo MakeLens(const char* name, float fmin, float fmax, float amin, float amax)
{
    Vyk::SLensInfo lens{name, {}};
    lens.SetParams(fmin, fmax, amin, amax);
    return lens;
}

std::vector<std::string> Match(const std::vector<Vyk::SLensInfo>& lenses, float focalLength, float fNumber,
                               bool reciprocal)
{
    std::vector<std::string> names;
    for (const Vyk::SLensInfo& lens : Vyk::FindLensesMatchingParams(lenses, focalLength, fNumber, reciprocal))
        names.push_back(lens.name);
    return names;
}

}  // namespace

TEST(LensParams, InterpolatesTheAperture)
{
    const Vyk::LensParams lens{24, 70, 2.8f, 4};
    EXPECT_NEAR(Vyk::GetApertureDiffActualInterpolated(lens, 50, 3.5f, false), 0.076, 0.002);
    EXPECT_NEAR(Vyk::GetApertureDiffActualInterpolated(lens, 50, 3.5f, true), 0.172, 0.002);
    // Outside the zoom range the nearer end counts: at 20 mm that is 3 - 2.8 = 0.2, at 80 mm it is
    // 4 - 3 = 1.
    EXPECT_FLOAT_EQ(Vyk::GetApertureDiffActualInterpolated(lens, 20, 3, true), 0.2f);
    EXPECT_FLOAT_EQ(Vyk::GetApertureDiffActualInterpolated(lens, 80, 3, true), 1);
}

TEST(LensParams, FindTheLensesThatFitAnImage)
{
    const std::vector lenses = {MakeLens("24-105", 24, 105, 4, 4), MakeLens("18-135", 18, 135, 3.5f, 5.6f),
                                MakeLens("18-55", 18, 55, 3.5f, 5.6f)};
    EXPECT_THAT(Match(lenses, 35, 4, false), ElementsAre("24-105", "18-135"));
    // The way of interpolating decides whether the 18-135 still fits at 35 mm and f/4.
    EXPECT_THAT(Match(lenses, 35, 4, true), ElementsAre("24-105"));
    // Half a millimetre beyond the long end is tolerated, a whole one beyond 135 is not.
    EXPECT_THAT(Match(lenses, 105.5f, 4, true), ElementsAre("24-105"));
    EXPECT_THAT(Match(lenses, 136, 4, true), ElementsAre());

    const VykTest::LogCapture log;
    // An f-number of 0 cannot rule out a lens, so the full list comes back in its order, along
    // with a log message.
    EXPECT_THAT(Match(lenses, 35, 0, true), ElementsAre("24-105", "18-135", "18-55"));
    EXPECT_TRUE(log.Contains("image parameters are invalid."));
}
