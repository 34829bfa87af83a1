/*
 * Checks the noise model of raw images: a curve with prnu, slope and dark noise per ISO speed,
 * chosen by camera body, shooting mode and colour channel. Most tests either build a body's table
 * and read or interpolate its rows, or make small metadata with MakeExif, let it choose a body
 * object and ask that object for a curve. The later tests cover what follows from a curve, such as
 * denoiser settings and sigma values per grey level. Tables are indexed by mode name, then by
 * channel, where index 1 is green. Each test builds its own metadata, so none depends on another
 * having run.
 */
#include <Vyk/Cameras/Noise/NoiseCurve.h>
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Query/ExifQueries.h>
#include <Vyk/Metadata/Query/PrivateTags.h>

#include "Cameras/Noise/DenoiseRawCameraBodyCalibrated.h"
#include "Support/LogCapture.h"
#include "Support/RawFiles.h"

#include <cmath>
#include <vector>

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace
{

// An ISO of 0 leaves tag 9:53 out altogether instead of storing a zero, which lets the tests ask
// what happens to an image that records no speed.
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
    // Halfway between the rows, ISO 150 gets the mean of both: slope (1 + 3) / 2 = 2 and dark
    // noise (10 + 30) / 2 = 20. Outside the rows nothing is extrapolated, so 50 takes the row of
    // 100 and 6400 that of 200.
    const ISONoiseCoeff rows[] = {{100, {0, 1, 10}}, {200, {0, 3, 30}}};
    struct Case
    {
        unsigned iso;
        float slope;
        float darkNoise;
    };
    for (const auto& [iso, slope, darkNoise] :
         {Case{50, 1, 10}, {100, 1, 10}, {150, 2, 20}, {200, 3, 30}, {6400, 3, 30}})
    {
        const auto noise = InterpolateNoise(rows, iso);
        ASSERT_TRUE(noise);
        EXPECT_EQ(noise->slope, slope) << iso;
        EXPECT_EQ(noise->darkNoise, darkNoise) << iso;
    }
    // ISO speeds must rise strictly. Two rows of the same speed give no result, even though the
    // speed asked for matches them exactly, and neither does an empty list.
    const ISONoiseCoeff unordered[] = {{100, {}}, {100, {}}};
    EXPECT_FALSE(InterpolateNoise(unordered, 100));
    EXPECT_FALSE(InterpolateNoise({}, 100));
}

TEST(RawNoise, IsKnownForBodies)
{
    const VykTest::LogCapture log;
    // Turns a failed lookup into 0, so an expected 0 below means that no curve was found.
    const auto getSlope = [](const VYKExif& exif) {
        NoiseCurve curve;
        return curve.InitFromExif(exif, NoiseCurve::kRawNoiseCoefs, Vyk::RGBChannel::G) ? curve.GetSlope()
                                                                                        : 0;
    };
    EXPECT_EQ(getSlope(MakeExif(AppleIPhoneX, 20)), 3.7636416F);
    EXPECT_EQ(getSlope(MakeExif(VykartaTest, 200)), 2 * 1.0315142F);
    EXPECT_EQ(getSlope(MakeExif(VykartaTest, 0)), 0);
    // Speeds above the last row keep that row's noise, so 12800 reads the same as 3200.
    EXPECT_EQ(getSlope(MakeExif(Canon5D, 12800)), getSlope(MakeExif(Canon5D, 3200))) << "its highest speed";
    EXPECT_EQ(getSlope(MakeExif(Canon5D, 0)), 0);
    EXPECT_EQ(getSlope(MakeExif(GoProHero1, 200)), 0);

    VYKExifLocal exif = MakeExif(Canon77D, 200);
    // Tag 9:62 carries a second speed beside the 200 in 9:53, and the expected slope is the one
    // found with both present.
    exif.SetTagValue({9, 62}, 400U);
    EXPECT_EQ(getSlope(exif), 2.961F) << "of the sensor";
}

// Each case pins one row and the length of its list. The count notices rows that were added or
// lost, while the exact float comparison notices a changed digit in the row itself.
TEST(RawNoise, TablesHoldWhatWasMeasured)
{
    struct Case
    {
        BodyType body;
        const char* mode;
        int channel;
        std::size_t count;
        ISONoiseCoeff row;
    };
    for (const auto& [body, mode, channel, count, row] : {
             Case{CanonR6, "default", 2, 33, {78961, {0.00034977065F, 258.1543F, 139290.34F}}},
             {Canon800D, "default", 1, 25, {51200, {0, 378.882F, 505140}}},
             {Canon800D, "default", 2, 25, {51200, {0, 378.882F, 845140}}},
             {NikonD3S, "default", 0, 27, {102400, {0, 214.54F, 246241}}},
             {NikonD850, "default", 1, 34, {64, {0, 0.514535F, 5.51905F}}},
             {PanasonicGH5S, "default", 1, 35, {80, {3.1531104e-5F, 0.36082F, 4.3324F}}},
             {LeicaQ3, "small", 1, 13, {800, {4.4306707e-5F, 3.5123012F, 62.694366F}}},
             {NokiaLumia1020, "prime", 1, 5, {400, {0, 46.73792F, 9944.246F}}},
             {SonyZVE10, "default", 1, 28, {200, {0, 1.9954846F, 30.28459F}}},
             {SonyZVE10, "default", 0, 28, {200, {6.632179e-6F, 1.8187472F, 30.936075F}}},
             {AppleIPhone11Pro, "ordinary", 1, 18, {32, {0, 3.2784197F, 353.66577F}}},
             {AppleIPhone8Plus, "ordinary", 1, 21, {2500, {0, 33.759686F, 3624.581F}}},
             {PanasonicTZ100, "default", 2, 26, {80, {0, 1.4398528F, 11}}},
             {PentaxK5, "default", 2, 29, {1600, {0, 14.151452F, 774.4496F}}},
             {SamsungNX1000, "default", 0, 22, {400, {1.0389795e-4F, 6.19432F, 774}}},
             {SigmaFP, "default", 1, 43, {6, {3.1034502e-5F, 0.02129476F, 2.6496115F}}},
         })
    {
        const RawNoiseTable table = BuildRawNoiseTableForBody(body);
        // Must come before the lookup by mode on the next line, which needs the mode to exist. A
        // failure here ends the whole test, not just this case.
        ASSERT_TRUE(table.contains(mode)) << body;
        const auto& rows = table.at(mode)[channel];
        EXPECT_EQ(rows.size(), count) << body;
        // The row is searched by exact ISO, not interpolated, so a speed absent from the list
        // fails instead of quietly taking a neighbour's values.
        const auto found = std::ranges::find(rows, row.iso, &ISONoiseCoeff::iso);
        ASSERT_NE(found, rows.end()) << body;
        EXPECT_EQ(found->noise.prnu, row.noise.prnu) << body;
        EXPECT_EQ(found->noise.slope, row.noise.slope) << body;
        EXPECT_EQ(found->noise.darkNoise, row.noise.darkNoise) << body;
    }
    // An unknown body gets an empty table, not a default one, so callers have to check before they
    // look up a mode.
    EXPECT_TRUE(BuildRawNoiseTableForBody(UnknownOrUndefined).empty());
}

// Covers bodies whose rows are computed. The expected figures are rounded, hence the relative
// tolerance of 0.1 %: a slope of 0.6 may be off by 0.0006.
TEST(RawNoise, IsEstimatedWhereNothingWasMeasured)
{
    struct Case
    {
        BodyType body;
        unsigned iso;
        NoiseData noise;
    };
    for (const auto& [body, iso, expected] : {
             Case{Canon5DMkIII, 100, {0, 0.6F, 5.091F}},  // full frame, up to ISO 102400
             {Canon5DMkIII, 6400, {0, 25.33F, 2607}},
             {CanonS120, 100, {0, 4.198F, 221.1F}},
             {CanonR5, 800, {5.7e-5F, 3.899F, 115.2F}},
             {CanonR5, 1000, {0, 4.766F, 161}},
             {NikonD3X, 50, {0, 0.6011F, 71.03F}},  // repeats ISO 100, not the other way round
             // Through the rows that are known, downwards and upwards.
             {Canon850D, 100, {0, 1.106F, 23.07F}},
             {Canon850D, 6400, {0, 47.46F, 13356}},
         })
    {
        const auto noise = InterpolateNoise(BuildRawNoiseTableForBody(body).at("default")[1], iso);
        ASSERT_TRUE(noise) << body;
        // Compared exactly and not as a ratio, because prnu is 0 in most cases and would be a
        // division by zero.
        EXPECT_EQ(noise->prnu, expected.prnu) << body << " at " << iso;
        EXPECT_NEAR(noise->slope / expected.slope, 1, 0.001) << body << " at " << iso;
        EXPECT_NEAR(noise->darkNoise / expected.darkNoise, 1, 0.001) << body << " at " << iso;
    }
}

// Guards against related bodies or channels sharing one list by mistake: the two drones must
// differ in blue, and red must differ from green within one body.
TEST(RawNoise, ListsOfTheirOwnStayApart)
{
    const auto getFirst = [](BodyType body, const char* mode, int channel) {
        return BuildRawNoiseTableForBody(body).at(mode)[channel].at(0).noise;
    };
    EXPECT_NE(getFirst(DJIMini3Pro, "standard", 2).slope, getFirst(DJIMini4Pro, "standard", 2).slope);
    EXPECT_EQ(getFirst(DJIMini4Pro, "standard", 0).prnu, 0);
    EXPECT_GT(getFirst(DJIMini4Pro, "standard", 2).prnu, 0);
    EXPECT_GT(getFirst(CanonRP, "default", 0).darkNoise, getFirst(CanonRP, "default", 1).darkNoise)
        << "where green lies on its bound";
}

TEST(RawNoise, TablesHaveNoGaps)
{
    // A body without a table runs the inner loop zero times and passes, so only bodies that have
    // modes are held to these rules.
    for (const BodyType body : GetAllDeclaredBodies())
        for (const auto& [mode, channels] : BuildRawNoiseTableForBody(body))
        {
            // Green must have rows in every mode. The other two channels may be empty; a lookup
            // for red can then be answered from green, as ModesOfFileBodies shows.
            EXPECT_FALSE(channels[1].empty()) << body;
            for (const auto& rows : channels)
            {
                // InterpolateNoise refuses rows whose speeds don't rise, which makes it a check of
                // the order. The 100 is arbitrary, since speeds outside the rows take the nearest
                // one.
                EXPECT_TRUE(rows.empty() || InterpolateNoise(rows, 100)) << body << " is out of order";
                for (const auto& [iso, noise] : rows)
                    EXPECT_TRUE(noise.slope > 0 && noise.darkNoise > 0 && std::isfinite(noise.slope) &&
                                noise.prnu >= 0 && noise.prnu < 0.003F)
                        << body << " at " << iso;
            }
        }
}

TEST(RawNoise, FillsTheSpeedsBetweenMeasurements)
{
    const auto rows = BuildRawNoiseTableForBody(NikonD700).at("default")[1];
    ASSERT_EQ(rows.size(), 23);
    // The steps are a third of a stop and the speed is cut to a whole number: 100 * 2^(2/3) is
    // 158.7 and becomes 158.
    EXPECT_EQ(rows[2].iso, 158U);
    EXPECT_FLOAT_EQ(rows[12].noise.slope, 0.5975F * std::pow(71.844F / 0.5975F, 3.0F / 7))
        << "three of the seven stops from its base speed";
}

TEST(RawNoise, EstimatesAgreeWithMeasuredBodiesOfTheSameSensor)
{
    for (const auto& [estimated, measured] : {std::pair{NikonD610, NikonD600},
                                              {NikonZ5, NikonD600},
                                              {OlympusPENF, OlympusEM1X},
                                              {FujiGFX50S, FujiGFX50R}})
        for (const unsigned iso : {200, 800, 6400})
        {
            const auto getSlope = [iso](BodyType body) {
                return InterpolateNoise(BuildRawNoiseTableForBody(body).at("default")[1], iso)->slope;
            };
            // The ratio may lie between 0.7 and 1.3. An estimate is only expected to come near the
            // measurement, at low, middle and high speeds alike.
            EXPECT_NEAR(getSlope(estimated) / getSlope(measured), 1, 0.3) << estimated << " at " << iso;
        }
}

// The mode is worked out from the image's own tags, such as its height or a maker tag. A value
// that matches no mode, like a height of 6336 beside the known 6344, must give no curve rather
// than that of a similar mode.
TEST(RawNoise, ModesOfImages)
{
    struct Case
    {
        BodyType body;
        std::vector<std::pair<VYKPropertyID, unsigned>> tags;
        float slope;  ///< 0 when the image doesn't tell its mode
    };
    const VYKPropertyID height{0, 257};
    const VykTest::LogCapture log;
    for (const auto& [body, tags, slope] : {
             Case{AppleIPhoneX, {}, 13.730495F},
             {DJIMavic3, {{{9, 66}, 0}}, 1.3300418F},
             {DJIMavic3E, {{{9, 66}, 2}}, 2.050237F},
             {DJIMavic3, {}, 0},
             {LeicaQ3, {{height, 6344}}, 0.97095823F},
             {LeicaQ3, {{height, 3526}}, 0.4504303F},
             {LeicaQ3, {{height, 6336}}, 0},
             {DJIAir3FC8282, {{{9, 63}, 4096}}, 0.9487952F},
             {DJIAir3FC8282, {{{9, 63}, 8128}}, 5.5368457F},
             {DJIAir3FC8282, {{{9, 63}, 4064}}, 0},
             {DJIMavicAir2, {}, BuildRawNoiseTableForBody(DJIMavicAir2).at("zoom")[1][0].noise.slope},
         })
    {
        VYKExifLocal exif = MakeExif(body, 100);
        SetRawFormatType(exif, kRawDNGBayer);
        VykTest::SetTags(exif, {{"9:57", {0, 32, 0, 32}}});
        exif.SetTagValue({0, 254}, 0U);
        exif.SetTagValue({0, 256}, 9000U);
        // The case's tags go in last, on top of the ones all cases share. The height is not among
        // the shared tags, so only cases that name it have one.
        for (const auto& [path, value] : tags)
            exif.SetTagValue(path, value);
        // Fresh for each case, so a lookup that fails has to leave the slope at 0 and can't pass
        // with the result of the case before.
        NoiseData noise;
        const bool isKnown =
            DenoiseRawCameraBodyCreate(&exif)->GetRawNoiseCurveCoeffs(&exif, noise, Vyk::RGBChannel::G, 0);
        EXPECT_EQ(isKnown, slope != 0) << body;
        EXPECT_EQ(noise.slope, slope) << body;
    }
}

// Some cameras smooth the raw data themselves, which leaves less noise for the denoiser. The share
// left depends on the recorded strength and on the speed.
TEST(RawNoise, KnowsWhatTheCameraRemoved)
{
    const VykTest::LogCapture log;
    const auto getShare = [](unsigned char strength, unsigned iso) {
        VYKExifLocal exif = MakeExif(SonyA700, iso);
        // The body is chosen once, before the strength is set. The later call still sees the new
        // tag because the metadata is passed in again each time.
        const IDenoiseRawCameraBody& body = *DenoiseRawCameraBodyCreate(&exif);
        NoiseData all;
        NoiseData left;
        // Taken before the strength tag exists, this is the full noise that the second reading is
        // divided by.
        EXPECT_TRUE(body.GetRawNoiseCurveCoeffs(&exif, all, Vyk::RGBChannel::G, 0));
        exif.SetRawTagValue(VYKPropertyID("M:276:89"), kPropertyTypeByte,
                            {static_cast<signed char>(strength)});
        EXPECT_TRUE(body.GetRawNoiseCurveCoeffs(&exif, left, Vyk::RGBChannel::G, 0));
        return left.slope / all.slope;
    };
    EXPECT_FLOAT_EQ(getShare(2, 1250), 1);
    EXPECT_FLOAT_EQ(getShare(1, 1600), 0.9F);
    EXPECT_FLOAT_EQ(getShare(2, 3200), 0.5F);
    // The step lies just above ISO 3200: half of the noise is left at 3200 and a fifth at 3201.
    EXPECT_FLOAT_EQ(getShare(2, 3201), 0.2F);
    // A higher number doesn't mean more was removed: strength 3 leaves everything, even at 6400.
    EXPECT_FLOAT_EQ(getShare(3, 6400), 1);
}

TEST(RawNoise, OfUnknownCamerasComesFromTheFile)
{
    const VykTest::LogCapture log;
    VYKExifLocal exif = MakeExif(UncalibratedDNG, 100);
    const IDenoiseRawCameraBody& body = *DenoiseRawCameraBodyCreate(&exif);
    NoiseData noise;
    EXPECT_TRUE(body.GetRawNoiseCurveCoeffs(&exif, noise, Vyk::RGBChannel::B, 0));
    // Without a noise profile in the file the body still answers, with a slope of 10. The second
    // call shows that a profile takes precedence over it.
    EXPECT_EQ(noise.slope, 10);
    // Tag 51041 is the DNG noise profile, a pair of scale and offset for each plane. There are two
    // planes here, so blue has none of its own and takes the last: 4e-5 * 32767 is about 1.31,
    // where the first would give half of that.
    const double profile[] = {2e-5, 4e-7, 4e-5, 4e-7};
    const auto* const bytes = reinterpret_cast<const signed char*>(profile);
    VykTest::SetTags(exif, {{"0:254", {0}}, {"0:256", {10}}, {"0:257", {10}}});
    // The tag is stored as raw bytes, so the four doubles are handed over as they lie in memory,
    // 32 bytes in all.
    exif.SetRawTagValue({0, 51041}, kPropertyTypeDouble, {bytes, bytes + sizeof(profile)});
    EXPECT_TRUE(body.GetRawNoiseCurveCoeffs(&exif, noise, Vyk::RGBChannel::B, 0));
    EXPECT_FLOAT_EQ(noise.slope, 4e-5F * 32767) << "two planes and blue";
}

TEST(RawNoise, SetsTheDenoiserForSomeBodies)
{
    const VykTest::LogCapture log;
    const Vyk::ScopedFramework framework(1);
    VYKExifLocal exif = MakeExif(NikonD3S, 100);
    float value = 0;
    float other = 0;
    bool flag = false;
    const IDenoiseRawCameraBody* body = DenoiseRawCameraBodyCreate(&exif);
    EXPECT_TRUE(body->GetDenoiseGain(&exif, 166200, value));
    EXPECT_EQ(value, 1.5F);
    EXPECT_TRUE(body->GetDenoiseGain(&exif, 1e9F, value));
    EXPECT_EQ(value, 4.5F);

    // The body above was chosen for the NikonD3S, so once the metadata is replaced a new one has
    // to be created from it.
    exif = MakeExif(Ravlen, 100);
    exif.SetTagValue({9, 61}, 2.0);
    EXPECT_TRUE(DenoiseRawCameraBodyCreate(&exif)->GetADPParameters(&exif, 500, value, other, flag));
    EXPECT_NEAR(value, 2.9508, 1e-4);
    EXPECT_NEAR(other, 3852.3, 0.1);
    EXPECT_TRUE(flag);
}

TEST(RawNoise, ModesOfFileBodies)
{
    const VykTest::LogCapture log;
    // Red has no rows, green has slope 1 and blue has slope 2, so the slope that comes back tells
    // which list was used.
    const RawNoiseTable table{{"zoom", {{{}, {{100, {0, 1, 0}}}, {{100, {0, 2, 0}}}}}}};
    const VYKExifLocal exif = MakeExif(DJIMini3Pro, 100);
    NoiseData noise;
    const DenoiseRawCameraBodyFromFile drone(table, "DJINoiseCurveCoeffs");
    EXPECT_TRUE(drone.GetRawNoiseCurveCoeffs(&exif, noise, Vyk::RGBChannel::B, 0));
    EXPECT_EQ(noise.slope, 2);
    EXPECT_TRUE(drone.GetNewRawNoiseCurveCoeffs(&exif, noise, Vyk::RGBChannel::R, 0));
    EXPECT_EQ(noise.slope, 1) << "that of green";
    // The method name decides whether the table is used at all. An empty name, or one that calls
    // for another source, gives no curve from the same table and image.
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
    // A default curve holds no noise data and is refused, while one with dark noise alone is
    // enough.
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
    // All five are compared exactly. The third is 32767 / 256.
    EXPECT_THAT(results, ElementsAre(32767, 32767, 127.99609375F, 1.175731F, 1.175731F));

    // One entry for each grey level from 0 to 32767. ComputeNoiseCurve gets a bare pointer and no
    // length, so the caller has to provide the room.
    std::vector<float> sigmas(32768);
    EXPECT_TRUE(NoiseCurve(0, 1, 9).ComputeNoiseCurve(sigmas.data(), 2));
    // The factor scales the signal, so the slope's share of the variance grows with it and the
    // dark noise with its square. For factor 2, level 0 gives sqrt(9 * 4) = 6 and level 32767
    // gives sqrt(2 * 32767 + 36), about 256.
    EXPECT_EQ(sigmas[0], 6);
    EXPECT_FLOAT_EQ(sigmas[32767], std::sqrt(2 * 32767.0F + 36));
    EXPECT_FALSE(NoiseCurve(0, 1, 9).ComputeNoiseCurve(sigmas.data(), 0));
    // Without any noise the ratio has no finite value, and the largest float stands in for it.
    EXPECT_EQ(NoiseCurve(0, 0, 0).ComputeSNRForGrayLevel(1, 1), std::numeric_limits<float>::max());
}
