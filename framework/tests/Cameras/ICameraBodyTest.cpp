#include <Vyk/Cameras/DngParameters.h>
#include <Vyk/Cameras/ICameraBody.h>
#include <Vyk/Foundation/Rect.h>
#include <Vyk/Foundation/Value.h>
#include <Vyk/Metadata/Exif/ExifStore.h>

#include "Support/LogCapture.h"

#include <algorithm>

#include <gtest/gtest.h>

namespace
{

using Scales = std::map<int, std::pair<float, float>>;
using Matrix = float[3][3];

/// Red needs more gain in cool light, green less with a higher tint. Only what the tests ask for has an
/// answer.
class FakeBody : public ICameraBody
{
public:
    static float GetRedRatio(float temperature, float tint) { return 1 + temperature / 10000 + tint / 1000; }
    static float GetBlueRatio(float temperature, float tint) { return 4 - temperature / 20000 + tint / 1000; }

    std::array<float, 3> scalesAsShot{};
    std::array<int, 4> crop{10, 20, 30, 40};  // left, top, right, bottom

    bool ApproximateTintScalesForTemperature(float temperature, Scales& scales) const override
    {
        for (const int tint : {-200, -100, 0, 100, 200})
        {
            const auto exact = static_cast<float>(tint);
            scales[tint] = {GetRedRatio(temperature, exact), GetBlueRatio(temperature, exact)};
        }
        return true;
    }
    bool GetWBLambdaScales(const VYKExif*, float temperature, float tint, float (&scales)[3]) const override
    {
        scales[0] = 2 * GetRedRatio(temperature, tint);
        scales[1] = 2;
        scales[2] = 2 * GetBlueRatio(temperature, tint);
        return true;
    }
    bool GetWBLambdaScalesAsShot(const VYKExif*, float (&scales)[3]) const override
    {
        std::ranges::copy(scalesAsShot, scales);
        return scalesAsShot[1] > 0;
    }
    int PresetIndexFromStringPresetID(const StringPresetID& preset) const override
    {
        return preset == StringPresetID::Cloudy ? 3 : -1;
    }
    bool GetJPEGCrop(int* left, int* top, int* right, int* bottom, int, int, const VYKExif*) const override
    {
        std::tie(*left, *top, *right, *bottom) = std::tuple_cat(crop);
        return crop[0] >= 0;
    }

    const char* GetCameraBodyName() const override { return "Test"; }
    BodyType GetBodyType() const override { return VykartaTest; }
    std::string GetCafBodyIdentifier() const override { return {}; }
    bool IsBodyType(BodyType) const override { return {}; }
    bool IsBodyType(const VYKExif*) const override { return {}; }
    bool GetOffsetLinLut(const VYKExif*, unsigned, std::uint16_t*) const override { return {}; }
    float GetBodyScaleFactor() const override { return {}; }
    bool MustBeProperlyLinearized() const override { return {}; }
    const void* GetBodySpecificData() const override { return {}; }
    bool HasBodySpecificData() const override { return {}; }
    bool HasDngGainMapSupport() const override { return {}; }
    bool GetISO(const VYKExif*, std::uint32_t*) const override { return {}; }
    bool GetRGBImageSize(const Vyk::Size&, Vyk::Size&, const VYKExif*) const override { return {}; }
    bool GetSaturationCapteur(const VYKExif*, float*) const override { return {}; }
    bool GetCoeffScales(const VYKExif*, float*) const override { return {}; }
    bool GetEvbiasToFidelity(float*) const override { return {}; }
    bool GetBodyReferenceNumber(std::uint32_t*) const override { return {}; }
    int GetBodyVariant() const override { return {}; }
    int GetWBPresetCount() const override { return {}; }
    std::optional<WhiteBalanceInfo> GetWhiteBalanceInfo(const VYKExif*, StringPresetID) const override
    {
        return {};
    }
    bool GetWBPresetStringID(int, StringPresetID*, bool) const override { return {}; }
    bool GetStringID(const StringPresetID&, int*) const override { return {}; }
    int GetColorProfileMatrixCount() const override { return {}; }
    bool GetColorProfile2Matrix(Matrix&, Matrix&, bool*, int, float, float, const VYKExif*) const override
    {
        return {};
    }
    bool GetColorProfile2MatrixFidelity(Matrix&, Matrix&, bool*, int, float, float,
                                        const VYKExif*) const override
    {
        return {};
    }
    bool GetFidelityMatrixBounds(Matrix&, Matrix&, int, float, const VYKExif*) const override { return {}; }
    bool GetToneCurve(std::uint16_t*, float) const override { return {}; }
    bool GetLuminosityLut(const VYKExif*, float, Vyk::Lut&) const override { return {}; }
    bool UsesDNGColorSpec() const override { return {}; }
    int GetSmallCRFSize() const override { return {}; }
    StringPresetID StringPresetIDFromPresetIndex(const int&) const override { return {}; }
    bool WBPresetIdBodyToBody(const ICameraBody*, const int*, int*) const override { return {}; }
    bool HasBodyOptionA() const override { return {}; }
    bool HasOPBRect() const override { return {}; }
    bool HasBodyOptionB() const override { return {}; }
    bool HasBodyOptionC() const override { return {}; }
    int GetBodyOptionValue() const override { return {}; }
    bool GetOPBRect(Vyk::Rect&) const override { return {}; }
    int GetCrossTalkIntensityAuto() const override { return {}; }
    float EvaluateBodyCurve(float) const override { return {}; }
    float GetSensorHeightMM() const override { return {}; }
    float GetSensorWidthMM() const override { return {}; }
    const IDenoiseRawCameraBody* GetDenoiseRawCameraBody() const override { return {}; }
    TagDNGParams GetDNGParams(BodyType) const override { return {}; }
};

VYKExifLocal MakeRaw()
{
    VYKExifLocal exif;
    exif.SetTagValue({9, 6}, 16U);
    return exif;
}

}  // namespace

TEST(ICameraBody, FindsTheTemperatureOfLambdaScales)
{
    const FakeBody body;
    struct Case
    {
        float temperature;
        float tint;
    };
    for (const Case& c : {Case{2000, -200}, Case{5537, 33}, Case{50000, 150}})
    {
        const float red = FakeBody::GetRedRatio(c.temperature, c.tint);
        const float blue = FakeBody::GetBlueRatio(c.temperature, c.tint);
        float temperature = 0;
        float tint = 0;
        EXPECT_TRUE(body.FindTempTintFromScales(VYKExifLocal(), {2 * red, 2, 2 * blue}, temperature, tint));
        EXPECT_NEAR(temperature, c.temperature, 1);
        EXPECT_NEAR(tint, c.tint, 0.2);

        EXPECT_TRUE(body.FindTempTintFromGreyColorNorm(VYKExifLocal(), {0.5F / red, 0.5F, 0.5F / blue},
                                                       temperature, tint));
        EXPECT_NEAR(temperature, c.temperature, 1);
        EXPECT_NEAR(tint, c.tint, 0.2);
    }
    const VykTest::LogCapture log;
    float unchanged = 1;
    EXPECT_FALSE(body.FindTempTintFromScales(VYKExifLocal(), {0.0005F, 1, 1}, unchanged, unchanged));
    EXPECT_EQ(unchanged, 1);
    EXPECT_TRUE(log.Contains("one of scales is too small"));
    EXPECT_EQ(body.FindExposureCompensationScaleAsShot(VYKExifLocal(), {1, 3, 1}, 5000, 0), 1.5F);
}

TEST(ICameraBody, KnowsTheWhiteBalanceOfTheCamera)
{
    const VykTest::LogCapture log;
    FakeBody body;
    VYKExifLocal exif;
    EXPECT_FALSE(body.GetWBAsShot(exif));
    EXPECT_TRUE(log.Contains("Error getting WhiteBalance mode"));

    exif.SetTagValue({9, 19}, 2U);
    const auto rendered = body.GetWBAsShot(exif);
    ASSERT_TRUE(rendered);
    EXPECT_EQ(rendered->stringPresetId, StringPresetID::Cloudy);
    EXPECT_EQ(rendered->presetIndex, 3);
    EXPECT_EQ(rendered->temperature, 5500);
    EXPECT_EQ(rendered->lambdaScales, (std::array<float, 3>{1, 1, 1}));

    exif.SetTagValue({9, 6}, 16U);
    EXPECT_FALSE(body.GetWBAsShot(exif));
    EXPECT_TRUE(log.Contains("Error getting lambda scales AsShot"));
    body.scalesAsShot = {FakeBody::GetRedRatio(6000, 0), 1, FakeBody::GetBlueRatio(6000, 0)};
    const auto raw = body.GetWBAsShot(exif);
    ASSERT_TRUE(raw);
    EXPECT_NEAR(raw->temperature, 6000, 1);
    EXPECT_EQ(raw->lambdaScales, body.scalesAsShot);
}

TEST(ICameraBody, ProjectsRawPointsIntoTheJpeg)
{
    FakeBody body;
    Vyk::Point2D_T<float> point;
    EXPECT_TRUE(body.GetProjectionToJPG({100, 200}, {6000, 4000}, MakeRaw(), point));
    EXPECT_EQ(point, (Vyk::Point2D_T<float>{90, 180}));
    body.crop[0] = -1;
    EXPECT_FALSE(body.GetProjectionToJPG({1, 2}, {6000, 4000}, MakeRaw(), point));
    EXPECT_TRUE(body.GetProjectionToJPG({1, 2}, {6000, 4000}, VYKExifLocal(), point));
    EXPECT_EQ(point, (Vyk::Point2D_T<float>{1, 2}));
}
