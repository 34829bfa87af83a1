/*
 * Checks what the base class of camera bodies works out from the few answers a body gives. The
 * fake body turns temperature and tint into scales with linear formulas, and the tests let the
 * base class find temperature and tint again from those scales. Other tests follow the recorded
 * white balance and the crop of the JPEG, both of which depend on whether the metadata marks a raw
 * image. Changing the fields of the fake makes its answers fail on demand.
 */
#include <Vyk/Cameras/ICameraBody.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Exif/ExifStore.h>

#include "Support/EmptyCameraBody.h"
#include "Support/LogCapture.h"

#include <algorithm>

#include <gtest/gtest.h>

namespace
{

using Scales = std::map<int, std::pair<float, float>>;

/// Red needs more gain in cool light, green less with a higher tint.
class FakeBody : public VykTest::EmptyCameraBody
{
public:
    static float GetRedRatio(float temperature, float tint) { return 1 + temperature / 10000 + tint / 1000; }
    static float GetBlueRatio(float temperature, float tint) { return 4 - temperature / 20000 + tint / 1000; }

    // All zero at first, which makes GetWBLambdaScalesAsShot fail until a green scale above 0 is
    // set.
    std::array<float, 3> scalesAsShot{};
    // A negative left edge makes GetJPEGCrop fail.
    std::array<int, 4> crop{10, 20, 30, 40};  // left, top, right, bottom

    // Offers the ratios at five tints only, so a tint such as 33 has to be found between the
    // entries for 0 and 100.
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
        // Twice the ratios, with green at 2: dividing by green gives the ratios back.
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
        // tuple_cat turns the array into a tuple, which tie can then assign to the four outputs.
        std::tie(*left, *top, *right, *bottom) = std::tuple_cat(crop);
        return crop[0] >= 0;
    }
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
    // Each pair has one solution, since red minus blue cancels the tint. For 2000 and -200 the
    // ratios are 1 and 3.7, and (1 - 3.7 + 3) * 20000 / 3 = 2000.
    for (const Case& c : {Case{2000, -200}, Case{5537, 33}, Case{50000, 150}})
    {
        const float red = FakeBody::GetRedRatio(c.temperature, c.tint);
        const float blue = FakeBody::GetBlueRatio(c.temperature, c.tint);
        float temperature = 0;
        float tint = 0;
        EXPECT_TRUE(body.FindTempTintFromScales(VYKExifLocal(), {2 * red, 2, 2 * blue}, temperature, tint));
        EXPECT_NEAR(temperature, c.temperature, 1);
        EXPECT_NEAR(tint, c.tint, 0.2);

        // A grey color is the inverse of the scales: each scale times its grey value is 1, as in 2
        // * 0.5 for green.
        EXPECT_TRUE(body.FindTempTintFromGreyColorNorm(VYKExifLocal(), {0.5F / red, 0.5F, 0.5F / blue},
                                                       temperature, tint));
        EXPECT_NEAR(temperature, c.temperature, 1);
        EXPECT_NEAR(tint, c.tint, 0.2);
    }
    const VykTest::LogCapture log;
    float unchanged = 1;
    // Both outputs are the same variable, so one check shows that a refusal writes neither.
    EXPECT_FALSE(body.FindTempTintFromScales(VYKExifLocal(), {0.0005F, 1, 1}, unchanged, unchanged));
    EXPECT_EQ(unchanged, 1);
    EXPECT_TRUE(log.Contains("one of scales is too small"));
    // Green decides: 3 recorded against the 2 of the body gives 1.5.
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

    // This tag marks the image as raw. Now the body is asked for the scales instead of assuming
    // 5500 and scales of 1, and it still refuses.
    exif.SetTagValue({9, 6}, 16U);
    EXPECT_FALSE(body.GetWBAsShot(exif));
    EXPECT_TRUE(log.Contains("Error getting lambda scales AsShot"));
    body.scalesAsShot = {FakeBody::GetRedRatio(6000, 0), 1, FakeBody::GetBlueRatio(6000, 0)};
    const auto raw = body.GetWBAsShot(exif);
    ASSERT_TRUE(raw);
    EXPECT_NEAR(raw->temperature, 6000, 1);
    // Green is 1 here but 2 in the fake's own scales. Only the ratios matter for the temperature,
    // and the recorded scales are passed on unchanged.
    EXPECT_EQ(raw->lambdaScales, body.scalesAsShot);
}

TEST(ICameraBody, ProjectsRawPointsIntoTheJpeg)
{
    FakeBody body;
    Vyk::Point2D_T<float> point;
    EXPECT_TRUE(body.GetProjectionToJPG({100, 200}, {6000, 4000}, MakeRaw(), point));
    // Left and top of the crop are subtracted: 100 - 10 and 200 - 20.
    EXPECT_EQ(point, (Vyk::Point2D_T<float>{90, 180}));
    body.crop[0] = -1;
    EXPECT_FALSE(body.GetProjectionToJPG({1, 2}, {6000, 4000}, MakeRaw(), point));
    // The crop still fails, but an image that is not raw does not need it and keeps its point.
    EXPECT_TRUE(body.GetProjectionToJPG({1, 2}, {6000, 4000}, VYKExifLocal(), point));
    EXPECT_EQ(point, (Vyk::Point2D_T<float>{1, 2}));
}
