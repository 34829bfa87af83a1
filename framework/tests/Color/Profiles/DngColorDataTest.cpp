/*
 * Tests the tone curves, exposure ramps and hue and saturation tables that a DNG profile adds to
 * colour conversion. The curves are tables of 16-bit entries, checked at single positions against
 * values worked out by hand. The last tests combine them in DNGColorData and run colours through
 * the whole pipeline.
 */
#include <Vyk/Color/Luts/DngToneCurves.h>
#include <Vyk/Color/Profiles/DngColorData.h>
#include <Vyk/Metadata/DNG/DngPropertyId.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Platform/DngToneCurve.h>

#include "Support/LogCapture.h"

#include <cmath>

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

const Lut kIdentity(kSampleType16s, kLutSize16s, Lut::kLutInitIdentity);

int GetEntry(const Lut& lut, float position)
{
    // Maps 0 to 1 onto entries 0 to 32767, rounding down. Positions outside that range would read
    // beyond the table.
    return lut.BufferAs<std::int16_t>()[static_cast<int>(position * 32767)];
}

TEST(DngToneCurves, FollowTheProfile)
{
    // Each point gives the output first and then the input, so 0.5 becomes 0.75. A natural cubic
    // spline through the points gives 0.421875 at 0.25, where straight lines would give 0.375.
    const dng_tone_curve curve{{{0, 0}, {0.75, 0.5}, {1, 1}}};
    const Lut lut = ComputeToneCurve(curve, 0);
    EXPECT_NEAR(GetEntry(lut, 0.25F), 0.421875 * 32767, 2);
    EXPECT_NEAR(GetEntry(lut, 0.5F), 0.75 * 32767, 2);
    EXPECT_EQ(GetEntry(lut, 1), 32767);

    // No points, a single point, two points with the same input and an output above 1 all count as
    // no curve. The exposure of 3 changes nothing then.
    for (const dng_tone_curve& none :
         {dng_tone_curve(), dng_tone_curve{{{0, 0}}}, dng_tone_curve{{{0, 0.5}, {1, 0.5}}},
          dng_tone_curve{{{0, 0}, {2, 1}}}})
        EXPECT_EQ(ComputeToneCurve(none, 3), kIdentity);
    // A negative exposure works even without a curve: -1 halves, so 0.2 becomes 0.1, while the
    // last entry stays at full scale.
    const Lut darker = ComputeToneCurve({}, -1);
    EXPECT_NEAR(GetEntry(darker, 0.2F), 0.1 * 32767, 1);
    EXPECT_EQ(GetEntry(darker, 1), 32767);
}

TEST(DngToneCurves, ComeFromTheTagsOfAFile)
{
    const VykTest::LogCapture log;
    VYKExifLocal exif;
    Lut lut;
    EXPECT_TRUE(ComputeDNGToneCurveFromExif(DngPropertyID(exif), 0, lut));
    EXPECT_EQ(lut, kIdentity);
    // Twelve bytes are three floats, which is one and a half points. A missing tag is fine, but a
    // broken one is an error.
    exif.SetRawTagValue(DngPropertyID::FromIFD0(DngTag::ProfileToneCurve), kPropertyTypeFloat,
                        std::vector<signed char>(12));
    EXPECT_FALSE(ComputeDNGToneCurveFromExif(DngPropertyID(exif), 0, lut));
    EXPECT_TRUE(
        log.Contains("Vyk::ComputeDNGToneCurveFromExif Cannot retrieve control points tag from exit"));
}

TEST(DngToneCurves, BrightenWithoutClipping)
{
    EXPECT_EQ(ComputeExposureRamp(1, 0), kIdentity);
    EXPECT_EQ(ComputeExposureRamp(1, -2), kIdentity);
    for (const int blackMode : {0, 1})
    {
        const Lut lut = ComputeExposureRamp(blackMode, 1);
        const auto* const entries = lut.BufferAs<std::int16_t>();
        EXPECT_EQ(entries[0], 0);
        EXPECT_EQ(entries[32767], 32767);
        EXPECT_TRUE(std::is_sorted(entries, entries + kLutSize16s));
        // One stop doubles 0.2 to 0.4. Mode 0 also takes off a black of 0.005: (0.2 - 0.005) /
        // (0.5 - 0.005) is about 0.394.
        EXPECT_NEAR(GetEntry(lut, 0.2F), (blackMode == 0 ? 0.1950 / 0.495 : 0.4) * 32767, 30);
    }
}

DNGColorData MakeColorData()
{
    DNGColorData data;
    // Two entries, for two saturation steps, of hue shift 0, saturation factor 1 and value factor
    // 0.5.
    const std::vector<float> deltas{0, 1, 0.5F, 0, 1, 0.5F};
    data.hueSatMap = DNGHSV3DLut::Create(1, 2, 1, deltas, 0);
    data.lookTable = DNGHSV3DLut::Create(1, 2, 1, deltas, 0);
    data.exposureRamp = ComputeExposureRamp(1, 1);
    data.toneCurve = ComputeToneCurve({{{0, 0}, {0.75, 0.5}, {1, 1}}}, 0);
    return data;
}

std::array<float, 3> Apply(const DNGColorData& data, std::array<float, 3> color)
{
    // Input and output are the same buffer, so the pipeline has to work in place.
    EXPECT_TRUE(data.ApplyColorPipelineOnRGB(color.data(), color.data()));
    return color;
}

TEST(DngColorData, AppliesItsSteps)
{
    const std::array<float, 3> color{20000, 10000, 5000};
    const auto unchanged = Apply(DNGColorData(), color);
    for (std::size_t i = 0; i < 3; ++i)
        EXPECT_NEAR(unchanged[i], color[i], 5);

    // Half the value, twice the exposure, half the value again, then the curve.
    const float gray = Apply(MakeColorData(), {16384, 16384, 16384})[1];
    // In numbers: 16384 becomes 8192, 16384 and 8192 again, which is 0.25 of full scale, where the
    // curve gives 0.421875.
    EXPECT_NEAR(gray, 0.421875 * 32767, 40);
}

TEST(DngColorData, IsWeakened)
{
    DNGColorData data = MakeColorData();
    // A weight of 0 leaves nothing of the profile: ramp and curve become exact identities, and the
    // gray below passes unchanged, so the tables have no effect either.
    ASSERT_TRUE(data.BlendWithIdentity(0));
    EXPECT_EQ(data.exposureRamp, kIdentity);
    EXPECT_EQ(data.toneCurve, kIdentity);
    EXPECT_NEAR(Apply(data, {16384, 16384, 16384})[1], 16384, 5);
    EXPECT_TRUE(DNGColorData().BlendWithIdentity(0.5F));
}

}  // namespace
