/*
 * Checks the functions that read single DNG tags into matrices, temperatures, curves and noise
 * data. The fixture holds the Exif data of a minimal file; a test adds raw tags with Set and hands
 * Dng() to the function in question. Much of it concerns the difference between an absent tag,
 * which often has a default, and one with a wrong number of values, which makes the call fail.
 */
#include <Vyk/Cameras/Noise/NoiseData.h>
#include <Vyk/Metadata/DNG/DngColorTags.h>
#include <Vyk/Metadata/DNG/DngNoiseProfile.h>
#include <Vyk/Metadata/DNG/DngPropertyId.h>
#include <Vyk/Metadata/DNG/DngRenderingTags.h>
#include <Vyk/Metadata/Exif/TagSetters.h>
#include <Vyk/Platform/DngToneCurve.h>

#include "Support/LogCapture.h"

#include <cstring>

#include <gmock/gmock.h>

using namespace Vyk;
using testing::ElementsAre;
using testing::FloatNear;

namespace
{

/// A DNG file whose only image stands in the main directory.
class DngTags : public testing::Test
{
protected:
    DngTags()
    {
        // In TIFF terms these are the subfile type, where 0 means the full image, and the width
        // and height.
        Set<std::uint16_t>(254, kPropertyTypeShort, {0});
        Set<std::uint16_t>(256, kPropertyTypeShort, {10});
        Set<std::uint16_t>(257, kPropertyTypeShort, {10});
    }

    // T must have the size that the tag type prescribes, as the values are copied byte by byte; a
    // rational takes two of them. Callers that pass a braced list have to name T, which cannot be
    // deduced from it.
    template <class T>
    void Set(int tag, std::uint16_t type, const std::vector<T>& values)
    {
        std::vector<signed char> bytes(values.size() * sizeof(T));
        std::memcpy(bytes.data(), values.data(), bytes.size());
        ASSERT_TRUE(exif_.SetRawTagValue({0, tag}, type, bytes));
    }
    template <class T>
    void Set(DngTag tag, std::uint16_t type, const std::vector<T>& values)
    {
        Set(ToTagID(tag), type, values);
    }

    // Made anew for each call, so that it is built from the tags set up to then.
    DngPropertyID Dng() const { return DngPropertyID(exif_); }

    const VykTest::LogCapture log_;

private:
    VYKExifLocal exif_;
};

}  // namespace

TEST_F(DngTags, MatricesDescribeTheCamera)
{
    const std::vector<float> numbers{1, 2, 3, 4, 5, 6, 7, 8, 9};
    const Matrix33<float> first(1, 2, 3, 4, 5, 6, 7, 8, 9);
    std::array<Matrix33<float>, 2> matrices;
    Set(DngTag::ColorMatrix1, kPropertyTypeFloat, numbers);
    // Three numbers are no matrix. The call fails, but the first matrix has been filled and the
    // second has its default value, so the result alone does not say that the output is untouched.
    Set<float>(DngTag::ColorMatrix2, kPropertyTypeFloat, {1, 2, 3});
    EXPECT_FALSE(GetColorMatrices(Dng(), matrices));
    EXPECT_THAT(matrices, ElementsAre(first, Matrix33<float>()));
    EXPECT_FALSE(GetForwardMatrices(Dng(), matrices));

    // Calibrations are optional one by one: with the second alone the call succeeds and gives the
    // default matrix for the first.
    Set(DngTag::CameraCalibration2, kPropertyTypeFloat, numbers);
    EXPECT_TRUE(GetCameraCalibrationMatrices(Dng(), matrices));
    EXPECT_THAT(matrices, ElementsAre(Matrix33<float>(), first));
}

TEST_F(DngTags, AnalogBalanceIsOptional)
{
    Vector3<float> balance;
    EXPECT_TRUE(GetDNGAnalogBalance(Dng(), balance));
    EXPECT_EQ(balance, Vector3<float>(1, 1, 1));
    Set<float>(DngTag::AnalogBalance, kPropertyTypeFloat, {2, 1, 3});
    EXPECT_TRUE(GetDNGAnalogBalance(Dng(), balance));
    EXPECT_EQ(balance, Vector3<float>(2, 1, 3));
    // The balance still holds (2, 1, 3) here, so the ones below prove that a failed call resets
    // it.
    Set<float>(DngTag::AnalogBalance, kPropertyTypeFloat, {2, 1});
    EXPECT_FALSE(GetDNGAnalogBalance(Dng(), balance));
    EXPECT_EQ(balance, Vector3<float>(1, 1, 1));
}

TEST_F(DngTags, IlluminantsHaveATemperature)
{
    std::array<float, 2> temperatures{};
    Set<std::uint16_t>(DngTag::CalibrationIlluminant1, kPropertyTypeShort, {17});
    // Both illuminants are needed; one alone makes the call fail.
    EXPECT_FALSE(GetDNGCalibrationIlluminantsAsTemperatures(Dng(), temperatures));
    Set<std::uint16_t>(DngTag::CalibrationIlluminant2, kPropertyTypeShort, {21});
    EXPECT_TRUE(GetDNGCalibrationIlluminantsAsTemperatures(Dng(), temperatures));
    EXPECT_THAT(temperatures, ElementsAre(2850, 6500));
    // 255 stands for some other light in Exif. It counts as success with temperature 0, which
    // callers have to tell from a real one.
    Set<std::uint16_t>(DngTag::CalibrationIlluminant2, kPropertyTypeShort, {255});
    EXPECT_TRUE(GetDNGCalibrationIlluminantsAsTemperatures(Dng(), temperatures));
    EXPECT_EQ(temperatures[1], 0);
}

TEST_F(DngTags, SomeRenderingTagsHaveADefault)
{
    // Both start at 7 so that a default of 0 is seen to be written.
    float number = 7;
    int code = 7;
    EXPECT_FALSE(GetDNGBaselineNoise(Dng(), number));
    EXPECT_TRUE(GetDNGBaselineExposure(Dng(), number));
    EXPECT_EQ(number, 0);
    EXPECT_TRUE(GetDNGDefaultBlackRender(Dng(), code));
    EXPECT_EQ(code, 0);
    // One signed rational, numerator before denominator: -1 / 2 = -0.5.
    Set<std::int32_t>(DngTag::BaselineExposure, kPropertyTypeSRational, {-1, 2});
    EXPECT_TRUE(GetDNGBaselineExposure(Dng(), number));
    EXPECT_EQ(number, -0.5F);
    // Neither the defaults nor the failed read of the baseline noise may leave a message.
    EXPECT_THAT(log_.Lines(), ElementsAre());
}

TEST_F(DngTags, ToneCurvesArePoints)
{
    // Starts with a point so that the absent tag is seen to empty the curve.
    dng_tone_curve curve{{{1, 1}}};
    EXPECT_TRUE(GetDNGProfileToneCurve(Dng(), curve));
    EXPECT_TRUE(curve.fCoord.empty());
    // The tag lists h before v, so these are the points (0, 0.25) and (1, 0.5).
    Set<float>(DngTag::ProfileToneCurve, kPropertyTypeFloat, {0, 0.25F, 1, 0.5F});
    EXPECT_TRUE(GetDNGProfileToneCurve(Dng(), curve));
    ASSERT_EQ(curve.fCoord.size(), 2);
    EXPECT_EQ(curve.fCoord[1].h, 1);
    EXPECT_EQ(curve.fCoord[1].v, 0.5);
    // An odd count cannot be split into points. The call fails and the two points read before
    // remain.
    Set<float>(DngTag::ProfileToneCurve, kPropertyTypeFloat, {0, 0, 1});
    EXPECT_FALSE(GetDNGProfileToneCurve(Dng(), curve));
    EXPECT_EQ(curve.fCoord.size(), 2);
}

TEST_F(DngTags, NoiseCountsFromTheWhiteLevel)
{
    std::vector<NoiseData> profile;
    EXPECT_FALSE(GetDNGNoiseProfile(Dng(), profile));
    // The numbers come in pairs, so three of them are refused.
    Set<double>(DngTag::NoiseProfile, kPropertyTypeDouble, {0.001, 0.00002, 1});
    EXPECT_FALSE(GetDNGNoiseProfile(Dng(), profile));
    Set<double>(DngTag::NoiseProfile, kPropertyTypeDouble, {0.001, 0.00002});
    EXPECT_TRUE(GetDNGNoiseProfile(Dng(), profile));
    ASSERT_EQ(profile.size(), 1);
    EXPECT_EQ(profile[0].prnu, 0);
    // The tag describes noise for signals from 0 to 1, and the result is for a scale up to 32767.
    // The slope grows with the scale, 0.001 * 32767 = 32.767, and the variance with its square,
    // 0.00002 * 32767 * 32767 = 21473.5.
    EXPECT_THAT(profile[0].slope, FloatNear(32.767F, 1e-4F));
    EXPECT_THAT(profile[0].darkNoise, FloatNear(21473.5F, 0.1F));
}
