/*
 * Checks how a raw noise curve is found for an image and what is derived from it. Rows of noise
 * per ISO speed are interpolated first, then curves are looked up through metadata made by
 * MakeExif, through a table handed to a body object, and through the default body. The last test
 * follows a curve on to denoiser settings and to sigma values per grey level.
 */
#include <Vyk/Cameras/NoiseCurve.h>
#include <Vyk/Foundation/Value.h>
#include <Vyk/Metadata/Exif/ExifStore.h>

#include "Cameras/DenoiseRawCameraBodyCalibrated.h"
#include "Support/LogCapture.h"
#include "Support/RawFiles.h"

#include <vector>

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace
{

// Tag 9:24 names the body and 9:53 the speed. An ISO of 0 means the speed tag is left out.
VYKExifLocal MakeExif(unsigned body, unsigned iso)
{
    VYKExifLocal exif;
    exif.SetTagValue({9, 24}, body);
    if (iso != 0) exif.SetTagValue({9, 53}, iso);
    return exif;
}

}  // namespace

TEST(RawNoise, ChangesEvenlyBetweenIsoSpeeds)
{
    const ISONoiseCoeff rows[] = {{100, {0, 1, 10}}, {200, {0, 3, 30}}};
    struct Case
    {
        unsigned iso;
        float slope;
        float darkNoise;
    };
    // Between two rows the values follow a straight line, and beyond the first or last row they
    // stay at that row. ISO 150 therefore gives 2 and 20, while 6400 gives the same as 200.
    for (const auto& [iso, slope, darkNoise] :
         {Case{50, 1, 10}, {100, 1, 10}, {150, 2, 20}, {200, 3, 30}, {6400, 3, 30}})
    {
        const auto noise = InterpolateNoise(rows, iso);
        ASSERT_TRUE(noise);
        EXPECT_EQ(noise->slope, slope) << iso;
        EXPECT_EQ(noise->darkNoise, darkNoise) << iso;
    }
    // Repeated speeds break the rising order that interpolation relies on, so the list is rejected
    // as a whole.
    const ISONoiseCoeff unordered[] = {{100, {}}, {100, {}}};
    EXPECT_FALSE(InterpolateNoise(unordered, 100));
    EXPECT_FALSE(InterpolateNoise({}, 100));
}

TEST(RawNoise, IsKnownForBodies)
{
    const VykTest::LogCapture log;
    // Yields 0 when no curve could be set up, which is what the zeros expected below stand for.
    const auto getSlope = [](const VYKExif& exif) {
        NoiseCurve curve;
        return curve.InitFromExif(exif, NoiseCurve::kRawNoiseCoefs, Vyk::RGBChannel::G) ? curve.GetSlope()
                                                                                        : 0;
    };
    EXPECT_EQ(getSlope(MakeExif(AppleIPhoneX, 20)), 3.7636416F);
    // The estimate is proportional to the speed, at 1.0315142 per ISO 100, so ISO 200 gives twice
    // that.
    EXPECT_EQ(getSlope(MakeExif(Canon5D, 200)), 2 * 1.0315142F) << "estimated";
    EXPECT_EQ(getSlope(MakeExif(Canon5D, 0)), 0);
    EXPECT_EQ(getSlope(MakeExif(GoProHero1, 200)), 0);

    VYKExifLocal exif = MakeExif(Canon5D, 200);
    // With both speeds present, 9:62 wins over 9:53: the slope is four times the value per ISO
    // 100, matching 400 and not 200.
    exif.SetTagValue({9, 62}, 400U);
    EXPECT_EQ(getSlope(exif), 4 * 1.0315142F) << "of the sensor";
}

TEST(RawNoise, ModesOfFileBodies)
{
    const VykTest::LogCapture log;
    // An empty red list beside green with slope 1 and blue with slope 2 makes the source of each
    // answer visible.
    const RawNoiseTable table{{"zoom", {{{}, {{100, {0, 1, 0}}}, {{100, {0, 2, 0}}}}}}};
    const VYKExifLocal exif = MakeExif(DJIMini3Pro, 100);
    NoiseData noise;
    const DenoiseRawCameraBodyFromFile drone(table, "DJINoiseCurveCoeffs");
    EXPECT_TRUE(drone.GetRawNoiseCurveCoeffs(&exif, noise, Vyk::RGBChannel::B, 0));
    EXPECT_EQ(noise.slope, 2);
    // Red has no rows, so the answer comes from green instead of failing.
    EXPECT_TRUE(drone.GetNewRawNoiseCurveCoeffs(&exif, noise, Vyk::RGBChannel::R, 0));
    EXPECT_EQ(noise.slope, 1) << "that of green";
    for (const char* method : {"", "ExifParamNoiseCurveCoeffs"})
        EXPECT_FALSE(DenoiseRawCameraBodyFromFile(table, method)
                         .GetRawNoiseCurveCoeffs(&exif, noise, Vyk::RGBChannel::R, 0));
}

TEST(RawNoise, SetsTheDenoiser)
{
    const VykTest::LogCapture log;
    const IDenoiseRawCameraBody& body = *DenoiseRawCameraBodyCreateDefault();
    const VYKExifLocal exif = MakeExif(0, 900);
    float value = 0;
    float other = 0;
    bool flag = true;
    unsigned width = 0;
    unsigned height = 0;
    EXPECT_FALSE(body.GetHCoeff(&exif, NoiseCurve(), value));
    EXPECT_TRUE(body.GetHCoeff(&exif, NoiseCurve(0, 0, 10000), value));
    EXPECT_FLOAT_EQ(value, 0.3F);
    EXPECT_TRUE(body.GetMeanSize(&exif, NoiseCurve(0, 0, 16300), width, height));
    EXPECT_EQ(height, 9U);
    EXPECT_TRUE(body.GetIsoFactor(&exif, value));
    EXPECT_EQ(value, 0.4F);
    EXPECT_TRUE(body.GetADPParameters(&exif, 254.4218F, value, other, flag));
    EXPECT_NEAR(value, 4.25, 1e-4);

    float results[5];
    EXPECT_TRUE(body.GetLinearCoefficients(&exif, results[0], results[1], results[2], results[3], results[4],
                                           0, 400000, 0));
    EXPECT_THAT(results, ElementsAre(32767, 32767, 127.99609375F, 1.175731F, 1.175731F));

    std::vector<float> sigmas(32768);
    EXPECT_TRUE(NoiseCurve(0, 1, 9).ComputeNoiseCurve(sigmas.data(), 2));
    // Noise is the square root of the variance. With factor 2 the dark noise of 9 counts four
    // times, giving sqrt(36) = 6, while the slope counts twice, as the next line shows.
    EXPECT_EQ(sigmas[0], 6);
    EXPECT_FLOAT_EQ(sigmas[32767], std::sqrt(2 * 32767.0F + 36));
    // A factor of 0 is refused and reported through the return value.
    EXPECT_FALSE(NoiseCurve(0, 1, 9).ComputeNoiseCurve(sigmas.data(), 0));
    EXPECT_EQ(NoiseCurve(0, 0, 0).ComputeSNRForGrayLevel(1, 1), std::numeric_limits<float>::max());
}
