/*
 * Checks how a DNG colour description turns temperatures into camera matrices, and camera white
 * into a temperature. Create writes a map of tags into local Exif data and builds the DNGColorSpec
 * from it; most tests start from MakeTags and add or remove a tag. One test takes the same
 * matrices from a camera profile instead, and the last one follows the spec into the matrices for
 * output colour spaces.
 */
#include <Vyk/Metadata/DNG/DngColorSpec.h>
#include <Vyk/Metadata/DNG/DngOutputMatrices.h>
#include <Vyk/Metadata/DNG/DngPropertyId.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Platform/DngCameraProfile.h>

#include "Support/LogCapture.h"

#include <cstring>
#include <map>

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

using Numbers = std::vector<float>;

// Of a real camera.
const Numbers kTungstenMatrix{0.7661F, -0.2417F, 0.0156F, -0.4637F, 1.2454F,
                              0.2452F, -0.0759F, 0.1568F, 0.6513F};
const Numbers kDaylightMatrix{0.6347F, -0.0479F, -0.0972F, -0.8297F, 1.5954F,
                              0.2480F, -0.1968F, 0.2131F,  0.7649F};

/// Turn white-balanced white into that of D50.
const Numbers kForwardMatrix{0.4643F, 0.3500F, 0.1500F, 0.2500F, 0.6500F, 0.1000F, 0.0200F, 0.1052F, 0.7000F};

// These are codes of light sources, not temperatures. The expectations below count on 2850 K for
// 17 and 6500 K for 21.
constexpr float kStandardLightA = 17;
constexpr float kD65 = 21;

// Writes each tag into the main directory as raw floats, the illuminant codes included, because
// Numbers holds nothing else. Returns null where the library refuses the description.
std::unique_ptr<DNGColorSpec> Create(const std::map<DngTag, Numbers>& tags)
{
    VYKExifLocal exif;
    for (const auto& [tag, numbers] : tags)
    {
        std::vector<signed char> bytes(numbers.size() * sizeof(float));
        std::memcpy(bytes.data(), numbers.data(), bytes.size());
        exif.SetRawTagValue(DngPropertyID::FromIFD0(tag), kPropertyTypeFloat, bytes);
    }
    return DNGColorSpec::Create(DngPropertyID(exif));
}

std::map<DngTag, Numbers> MakeTags()
{
    // The daylight matrix comes first although its light has the higher temperature, so the code
    // under test cannot assume ascending order. Only this first light has a calibration, and the
    // factor 2 of the analog balance applies to both.
    return {{DngTag::ColorMatrix1, kDaylightMatrix},
            {DngTag::CalibrationIlluminant1, {kD65}},
            {DngTag::ColorMatrix2, kTungstenMatrix},
            {DngTag::CalibrationIlluminant2, {kStandardLightA}},
            {DngTag::CameraCalibration1, {1.1F, 0, 0, 0, 1, 0, 0, 0, 0.9F}},
            {DngTag::AnalogBalance, {2, 1, 1}}};
}

TEST(DngColorSpec, BlendsBetweenTwoLights)
{
    const VykTest::LogCapture log;
    const auto spec = Create(MakeTags());
    ASSERT_TRUE(spec);
    // Outside 2850 to 6500 K the nearer light counts alone. At 2000 K that is tungsten without
    // calibration, 2 * 0.7661 = 1.5322; at 9000 K it is daylight with calibration, 2 * 1.1 *
    // 0.6347 = 1.3963.
    EXPECT_FLOAT_EQ(spec->ComputeXYZToCamera(2000)(0, 0), 2 * 0.7661F);
    EXPECT_FLOAT_EQ(spec->ComputeXYZToCamera(9000)(0, 0), 2 * 1.1F * 0.6347F);
    // The share is the weight of the light with the lower temperature. Element (1, 1) is used
    // because balance and calibration are 1 there, which leaves the plain blend of the two
    // matrices.
    const float share = ComputeBlendFactor(2850, 6500, 4000);
    EXPECT_FLOAT_EQ(spec->ComputeXYZToCamera(4000)(1, 1), share * 1.2454F + (1 - share) * 1.5954F);
    // This matrix undoes balance and calibration together, so its first element is 1 / (2 * 1.1).
    EXPECT_NEAR(spec->ComputeIndividualToReference(9000)(0, 0), 1 / 2.2, 1e-6);
}

TEST(DngColorSpec, FindsTheWhiteOfAPhotograph)
{
    const VykTest::LogCapture log;
    const auto spec = Create(MakeTags());
    ASSERT_TRUE(spec);
    // The first and last temperatures lie outside the two lights, where the matrix stays constant;
    // the others lie between them or at the upper one.
    for (const float temperature : {2700.0F, 3600.0F, 5003.0F, 6500.0F, 9000.0F})
    {
        const auto white = DNGTemperature(temperature, 12).ComputeXYCoord();
        const float found = DNGTemperature(white).Temperature();
        // Makes the camera's answer to a known white. White balance scales are the reciprocals of
        // that neutral colour, and from them alone the spec must find the temperature, within 0.5
        // percent (25 K at 5003 K), and the tint.
        const Vector3<float> neutral = spec->ComputeXYZToCamera(found) * DngXY::XYtoXYZ(white);
        const DNGTemperature result =
            spec->ComputeDNGTemperatureFromWBScales({1 / neutral[0], 1 / neutral[1], 1 / neutral[2]});
        EXPECT_NEAR(result.Temperature(), temperature, temperature * 0.005);
        EXPECT_NEAR(result.Tint(), 12, 0.5);
    }
}

TEST(DngColorSpec, RefusesIncompleteDescriptions)
{
    const VykTest::LogCapture log;
    // Leaves out one tag after optionally adding the first forward matrix without the second.
    const auto create = [](DngTag missing, bool hasForwardMatrix = false) {
        auto tags = MakeTags();
        if (hasForwardMatrix) tags[DngTag::ForwardMatrix1] = kForwardMatrix;
        tags.erase(missing);
        return Create(tags);
    };
    EXPECT_FALSE(create(DngTag::ColorMatrix1));
    EXPECT_TRUE(log.Contains("Vyk::DNGColorSpec::Create Missing color matrix 1"));
    EXPECT_FALSE(create(DngTag::CalibrationIlluminant1));
    EXPECT_FALSE(create(DngTag::CalibrationIlluminant2));
    EXPECT_TRUE(log.Contains("Cannot retrieve temperature of illuminant 2"));
    // The missing balance is not the reason for this refusal, since that tag is optional; the lone
    // forward matrix is.
    EXPECT_FALSE(create(DngTag::AnalogBalance, true));
    EXPECT_TRUE(log.Contains("the ForwardMatrix2 is absent"));
    // With a single colour matrix there is nothing to blend, so the temperature no longer matters.
    const auto single = create(DngTag::ColorMatrix2);
    ASSERT_TRUE(single);
    EXPECT_EQ(single->ComputeXYZToCamera(2000), single->ComputeXYZToCamera(9000));
}

dng_matrix ToMatrix(const Numbers& numbers)
{
    dng_matrix matrix(3, 3);
    for (std::size_t i = 0; i < 9; ++i)
        matrix[i / 3][i % 3] = numbers[i];
    return matrix;
}

TEST(DngColorSpec, ComesFromACameraProfileToo)
{
    const VykTest::LogCapture log;
    dng_camera_profile profile;
    EXPECT_FALSE(DNGColorSpec::Create(profile));
    const std::vector<float> shift{10, 1, 1, 10, 1, 1};
    profile.illuminants[0] = {.lightSource = 21, .colorMatrix = ToMatrix(kDaylightMatrix)};
    profile.illuminants[1] = {.lightSource = 17,
                              .colorMatrix = ToMatrix(kTungstenMatrix),
                              .hueSatDeltas = dng_hue_sat_map(1, 2, 1, shift)};
    const auto spec = DNGColorSpec::Create(profile);
    ASSERT_TRUE(spec);
    EXPECT_FLOAT_EQ(spec->ComputeXYZToCamera(2850)(0, 0), 0.7661F);
    // Only the 2850 K light has a hue and saturation map, and it serves at 9000 K as well, with
    // its shift of 10 undiminished.
    ASSERT_TRUE(spec->ComputeHSV3DLut(9000));
    EXPECT_EQ(spec->ComputeHSV3DLut(9000)->GetDelta(0, 0, 0), (DNGHSVDelta{10, 1, 1}));
    // A matrix with a fourth row, as for four camera colours, is refused.
    profile.illuminants[0].colorMatrix = dng_matrix(4, 3);
    EXPECT_FALSE(DNGColorSpec::Create(profile));
}

TEST(DngOutputMatrices, KeepWhiteWhite)
{
    const VykTest::LogCapture log;
    for (const bool hasForwardMatrix : {false, true})
        for (const float temperature : {2500.0F, 5003.0F, 8000.0F})
        {
            auto tags = MakeTags();
            // Both are set because a lone forward matrix is refused. The rows of kForwardMatrix
            // sum to 0.9643, 1 and 0.8252, which is the white of D50.
            if (hasForwardMatrix)
                tags[DngTag::ForwardMatrix1] = tags[DngTag::ForwardMatrix2] = kForwardMatrix;
            const auto spec = Create(tags);
            float adobe[3][3];
            float proPhoto[3][3];
            ASSERT_TRUE(ComputeMatrixFromRGBLinearToAdobeRGB(spec, temperature, 10, adobe));
            ASSERT_TRUE(ComputeMatrixFromRGBLinearToProPhotoRGB(spec, temperature, 10, proPhoto));
            for (int row = 0; row < 3; ++row)
            {
                // Balanced white is (1, 1, 1), so each output channel of it equals the sum of a
                // row, and a sum of 1 keeps it white.
                EXPECT_NEAR(adobe[row][0] + adobe[row][1] + adobe[row][2], 1, 0.003);
                EXPECT_NEAR(proPhoto[row][0] + proPhoto[row][1] + proPhoto[row][2], 1, 0.003);
            }
            EXPECT_GT(adobe[1][1], proPhoto[1][1]) << "the smaller space needs stronger colours";
        }
    float matrix[3][3];
    EXPECT_FALSE(ComputeMatrixFromRGBLinearToAdobeRGB(nullptr, 5000, 0, matrix));
    EXPECT_TRUE(log.Contains("Vyk::ComputeMatrixFromRGBLinearToAdobeRGB Cannot create DNG ColorSpec object"));
}

}  // namespace
