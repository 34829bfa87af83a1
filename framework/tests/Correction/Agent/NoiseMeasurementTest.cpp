/*
 * Checks the noise measurement from its arithmetic up to a real photograph. The first tests feed
 * histograms and curve nodes with results that can be worked out by hand. The next ones measure
 * synthetic images of known noise, under different limits and modes, and try images that do not
 * match the prepared size or format. The last compares the measurement of a JPEG with a mean
 * computed independently, then reads the stored values back as properties.
 */
#include <Vyk/Correction/Agent/NoiseMeasurement.h>
#include <Vyk/Correction/Properties/ApiImageFiles.h>
#include <Vyk/Correction/Properties/BuiltInSources.h>

#include "Correction/Agent/NoiseLevels.h"
#include "Support/JpegFile.h"
#include "Support/LogCapture.h"
#include "Support/Samples.h"
#include "Support/TemporaryFolder.h"
#include "Support/TestImage.h"

#include <array>
#include <random>

#include <gmock/gmock.h>

using namespace Vyk;
using testing::Each;
using testing::ElementsAre;
using VykTest::Image8u;

namespace
{

using Counts = std::array<unsigned int, kLevelCount>;

/// Rises from 40 at the top to 215 at the bottom, with four times the noise in its bright half.
Image8u NoisyRamp(SampleLayout layout = kSampleLayoutY)
{
    // Levels run from 40 to 40 + 349 / 2 = 214. With the noise they stay between 37 and 226, so
    // the cast to a byte never wraps.
    constexpr int kSide = 350;
    // The fixed seed gives the same image on each run, which the narrow tolerances below rely on.
    std::mt19937 random(1);
    std::vector<std::uint8_t> samples;
    for (int y = 0; y < kSide; ++y)
    {
        // A reach of 3 gives offsets from -3 to 3, and 12 gives offsets from -12 to 12.
        const int reach = y < kSide / 2 ? 3 : 12;
        for (int x = 0; x < kSide; ++x)
            samples.push_back(static_cast<std::uint8_t>(40 + y / 2 + random() % (2 * reach + 1) - reach));
    }
    return {kSampleType8u, layout, kSide, kSide, samples};
}

TEST(NoiseLevels, BandsHoldEquallyManyPixelsBetweenTheTails)
{
    Counts flat;
    flat.fill(100);
    std::array<unsigned int, 9> bounds;
    // Tails of 256 pixels take 3 levels each, which leaves 8333 pixels, 84 levels, for a band.
    ASSERT_TRUE(ComputeLevelBounds(flat, 25600, 1, 0, bounds));
    // The bands end at 2, 86, 170 and 253, and the bounds between them are their midpoints, such
    // as (2 + 86) / 2 = 44.
    EXPECT_THAT(bounds, ElementsAre(0, 2, 44, 86, 128, 170, 212, 253, 256));
    // The last argument moves both inner ends by 10 levels, to 12 and 243. The 231 levels between
    // make bands of 77, which end at 89 and 166.
    ASSERT_TRUE(ComputeLevelBounds(flat, 25600, 1, 10, bounds));
    EXPECT_THAT(bounds, ElementsAre(0, 12, 51, 89, 128, 166, 205, 243, 256));
    EXPECT_FALSE(ComputeLevelBounds(flat, 25600, 41, 0, bounds));

    // The number of pixels times the percentage is beyond 32 bits.
    flat.fill(1'000'000);
    ASSERT_TRUE(ComputeLevelBounds(flat, 256'000'000, 20, 0, bounds));
    // A fifth of the pixels is 51.2 million, and at a million per level the tail ends inside level
    // 51.
    EXPECT_EQ(bounds[1], 51u);
    EXPECT_EQ(MeanLevel(flat, 200, 255), 227u);
}

TEST(NoiseLevels, TheWidthIsWhereTheCountsRiseToHalfOfThePeak)
{
    EXPECT_EQ(HalfMaximumWidth(Counts{9, 9, 1}), 0);
    EXPECT_EQ(HalfMaximumWidth(Counts{0, 5, 10}), 1);
    // Half of the peak is 50. It lies between 40 at level 2 and 80 at level 3, a quarter of the
    // way up, hence 2.25.
    EXPECT_EQ(HalfMaximumWidth(Counts{0, 10, 40, 80, 100, 20}), 2.25f);
}

TEST(NoiseLevels, TheCurveIsStraightBetweenWindowsAndFlatOutside)
{
    std::array<float, kLevelCount> curve;
    // Two nodes share level 18. The first value, 5, holds at 18 itself, while the line to the
    // right starts from 6, so level 26 gets (6 + 2) / 2 = 4.
    InterpolateNoiseCurve(std::array{10u, 18u, 18u, 34u}, std::array{1.0f, 5.0f, 6.0f, 2.0f}, curve);
    EXPECT_THAT((std::array{curve[0], curve[10], curve[12], curve[18], curve[26], curve[34], curve[255]}),
                ElementsAre(1, 1, 2, 5, 4, 2, 2));
}

TEST(NoiseMeasurement, FindsMoreNoiseWhereThereIsMore)
{
    const Image8u image = NoisyRamp();
    MesureBruitParameters parameters{.NoiseMin = 0, .NoiseMax = 100};
    MesureBruitResults free;
    ASSERT_TRUE(MesureBruitImage8u(&image, &parameters, &free));
    // Nine samples mostly span about two thirds of the range of the noise, or more.
    EXPECT_NEAR(free.Noise[50], 4.5, 1);
    EXPECT_NEAR(free.Noise[205], 16.5, 2);
    // Each step from 0 to 174 fills two rows, so the mean is 40 + 87 = 127, and the noise is
    // symmetric around it.
    EXPECT_NEAR(free.MeanY, 127, 0.5);
    EXPECT_TRUE(free.MinNoise < free.MeanNoise && free.MeanNoise < free.MaxNoise);
    EXPECT_TRUE(free.ExecuteTime > 0 && free.ExecuteTime < 60);

    MesureBruitResults limited;
    parameters = {.NoiseMin = 6, .NoiseMax = 9, .MaxSpread = 2};
    ASSERT_TRUE(MesureBruitImage8u(&image, &parameters, &limited));
    // The dark level rises to the minimum of 6. The bright one would reach 9 but may lie only 2
    // above the lowest, hence 8, while the reported maximum stays 9.
    EXPECT_THAT((std::array{limited.Noise[50], limited.Noise[205], limited.MinNoise, limited.MaxNoise}),
                ElementsAre(6, 8, 6, 9));

    MesureBruitResults one;
    parameters = {.Mode = 1, .NoiseMin = 0, .NoiseMax = 100};
    ASSERT_TRUE(MesureBruitImage8u(&image, &parameters, &one));
    // Mode 1 uses a single value for all levels, and that value is the maximum.
    EXPECT_THAT(one.Noise, Each(one.MaxNoise));

    // Starting from the first results shows that mode 0 leaves the curve as it finds it. A curve
    // measured anew at half weight would not match.
    MesureBruitResults kept = free;
    const Image8u color = NoisyRamp(kSampleLayoutRGB_Planar);
    parameters = {.Mode = 0, .WeightR = 0.5f, .WeightG = 0, .WeightB = 0};
    ASSERT_TRUE(MesureBruitImage8u(&color, &parameters, &kept));
    EXPECT_THAT(kept.Noise, testing::ElementsAreArray(free.Noise));
    // Half of 127 is 63.5. The expected value allows a further quarter for odd levels losing their
    // half when cut to whole numbers.
    EXPECT_NEAR(kept.MeanY, 63.25, 0.5);
}

TEST(NoiseMeasurement, ABlackImageGetsTheHighestCurve)
{
    const Image8u black(kSampleType8u, kSampleLayoutRGB_Planar, 20, 20, {0});
    MesureBruitResults results;
    // Null parameters are accepted and stand for the defaults.
    ASSERT_TRUE(MesureBruitImage8u(&black, nullptr, &results));
    EXPECT_THAT(results.Noise, Each(10));
    EXPECT_THAT((std::array{results.MinNoise, results.MeanNoise, results.MaxNoise}), Each(10));
}

TEST(NoiseMeasurement, RefusesImagesThatItWasNotSetUpFor)
{
    const VykTest::LogCapture log;
    MesureBruitData8u data;
    const Image8u fitting(kSampleType8u, kSampleLayoutRGB_Planar, 20, 20, {1, 200, 90});
    // Execution before initialization is refused.
    EXPECT_FALSE(MesureBruitExecute8u(&data, &fitting));
    ASSERT_TRUE(MesureBruitInit8u(&data, 20, 20));
    EXPECT_TRUE(MesureBruitExecute8u(&data, &fitting));
    // These differ from what was set up in width, valid region, layout or sample type. The last
    // one is built without any samples being given.
    const VYKImage others[] = {
        Image8u(kSampleType8u, kSampleLayoutRGB_Planar, 10, 20, {1}),
        Image8u(kSampleType8u, kSampleLayoutRGB_Planar, 20, 20, {1}, Rect(5, 5, 10, 10)),
        Image8u(kSampleType8u, kSampleLayoutRGB_Interlaced, 20, 20, {1}),
        VykTest::Image16s(kSampleType16s, kSampleLayoutY, 20, 20, {1}),
        VYKImage(20, 20, kSampleType8u, kSampleLayoutY),
    };
    for (const VYKImage& other : others)
        EXPECT_FALSE(MesureBruitExecute8u(&data, &other)) << &other - others;
    EXPECT_TRUE(MesureBruitDone8u(&data));

    // Zero levels and 2^31 levels are both refused. Doubling the latter no longer fits in 32 bits.
    for (const unsigned int levels : {0u, 0x80000000u})
    {
        data.Parameters.Levels = levels;
        EXPECT_FALSE(MesureBruitInit8u(&data, 20, 20));
    }
}

TEST(NoiseMeasurement, ModelsReadWhatWasMeasuredOfAPhotograph)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    const std::string path = VykTest::Sample("jpeg/sony/slt-a57.JPG");
    float meanY = 0, maxNoise = 0, sameMeanY = 0, sameNoise = 0;
    ASSERT_TRUE(ComputeYMeanAndMaxNoise(path.c_str(), meanY, maxNoise));
    VYKImageBase* loaded = nullptr;
    ASSERT_TRUE(LoadAPIImage(&loaded, path.c_str()));
    // Takes over the loaded image, so the raw pointer stays usable below for as long as this one
    // lives.
    const APIImagePtr image(loaded);
    ASSERT_TRUE(ComputeYMeanAndMaxNoise(loaded, sameMeanY, sameNoise));
    // Measuring by path and measuring the loaded image must agree exactly, so no tolerance is
    // given.
    EXPECT_EQ(std::pair(meanY, maxNoise), std::pair(sameMeanY, sameNoise));

    const std::vector<unsigned char> rgb = VykTest::DecodeJpeg(VykTest::ReadFile(path)).samples;
    double sum = 0;
    for (std::size_t i = 0; i < rgb.size(); i += 3)
        sum += 0.299 * rgb[i] + 0.587 * rgb[i + 1] + 0.114 * rgb[i + 2];
    // The size counts three samples per pixel, hence the factor 3 that turns the sum into a mean
    // per pixel.
    EXPECT_NEAR(meanY, 3 * sum / static_cast<double>(rgb.size()), 1.5);
    EXPECT_TRUE(maxNoise >= 1 && maxNoise < 50) << maxNoise;

    // The values go into the image's Exif data, from where the property source reads them under
    // the keys 6 and 7.
    SetYMeanAndMaxNoise(loaded, meanY, maxNoise);
    const PropertySource_Image source(&loaded->GetVYKImagePointer()->GetExif(), 1, 1);
    vykFoundation::Property property;
    source.GetProperty("6", property);
    EXPECT_EQ(property.number, meanY);
    source.GetProperty("7", property);
    EXPECT_EQ(property.number, maxNoise);
}

}  // namespace
