/*
 * Checks the DNG parameters of camera bodies: their unique names, the exposure and white level
 * chosen by ISO speed, and the white level scaled to 15 bits. The fixture holds one set of
 * metadata that each test fills step by step, so a value stays in force until it is set again.
 * Parameters are fetched for a body first and read the metadata only when a value is asked for.
 * Several checks therefore use the same parameters before and after a tag changes.
 */
#include <Vyk/Cameras/Dng/BodyDngParameters.h>
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Foundation/Values/ValueArray.h>
#include <Vyk/Metadata/Exif/ExifStore.h>

#include "Support/LogCapture.h"
#include "Support/RawFiles.h"

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

class BodyDngParameters : public testing::Test
{
protected:
    void Set(int privateTag, const Value& value) { exif_.SetTagValue(kPrivateDirectory + privateTag, value); }
    void SetIso(unsigned iso) { Set(53, iso); }

    void SetCamera(const char* make, const char* model)
    {
        exif_.SetTagValue({0, 271}, make);
        exif_.SetTagValue({0, 272}, model);
    }

    void SetBlackLevel(unsigned precision, int level)
    {
        Set(13, precision);
        Set(47, ValueArray().Append(level).Append(level).Append(level).Append(level));
    }

    // Members are built in this order and destroyed in reverse, so the log is there before the
    // framework starts and until it has ended.
    VykTest::LogCapture log_;
    ScopedFramework framework_;
    VYKExifLocal exif_;
};

}  // namespace

TEST_F(BodyDngParameters, NameTheCameraOrItsLens)
{
    EXPECT_EQ(GetBodyUniqueName(AppleIPhone11, LensType::Telephoto), "iPhone12,1 back telephoto camera");
    // This lens has no name of its own here and gets the general name of the back camera.
    EXPECT_EQ(GetBodyUniqueName(AppleIPhone11, LensType::UltraWide), "iPhone12,1 back camera");
    EXPECT_EQ(GetBodyUniqueName(SonyZV1, LensType::Front), "Sony DCZV1B");
    // The last value is no declared body. Like the others it must yield default parameters rather
    // than fail.
    for (const BodyType body : {UnknownOrUndefined, UncalibratedDNG, CanonD60, static_cast<BodyType>(-1)})
    {
        EXPECT_FALSE(HasBodyDNGParams(body)) << body;
        EXPECT_EQ(GetDNGParamsForBody(body), TagDNGParams()) << body;
    }
}

TEST_F(BodyDngParameters, TakeTheFirstEntryThatReachesTheSpeed)
{
    // Must come before the first SetIso: without a speed the exposure is 0 and there is no white
    // level.
    EXPECT_EQ(GetDNGParamsForBody(NikonD800).GetBaselineExposure(exif_), 0);
    EXPECT_FALSE(GetDNGParamsForBody(NikonD800).GetWhiteLevel(exif_));

    const struct
    {
        BodyType body;
        unsigned iso;
        double exposure;
        unsigned whiteLevel;
    } cases[] = {
        {Nikon1V2, 100, 0.04, 3300},      {Nikon1V2, 160, 0.04, 3300},      {Nikon1V2, 161, 0.35, 4095},
        {NikonD800, 65, 0.35, 15520},     {NikonD800, 72, 0.02, 15520},     {DJIMavic2Pro, 25600, 3, 65535},
        {SigmaFP, 640, 0, 16383},         {FujiGFX50S, 25600, 1.43, 16383}, {LeicaM10, 20001, 0, 14000},
        {OlympusE450, 300, -0.7, 65535},  {RicohGRIII, 3000, -0.6, 15325},  {PentaxK1, 90000, -1, 14335},
        {PanasonicS1, 40, -1.14, 8447},   {SamsungNX11, 400, 0, 3750},      {SonyA7RIV, 160, 0.35, 15000},
        {Canon5DMkIII, 160, 0.02, 13100},
    };
    // A table entry covers speeds up to and including its own. The Nikon1V2 still has 0.04 and
    // 3300 at 160, but at 161 it takes the next entry with 0.35 and 4095.
    for (const auto& [body, iso, exposure, whiteLevel] : cases)
    {
        SetIso(iso);
        const TagDNGParams parameters = GetDNGParamsForBody(body);
        EXPECT_DOUBLE_EQ(parameters.GetBaselineExposure(exif_), exposure) << body << " at " << iso;
        EXPECT_EQ(parameters.GetWhiteLevel(exif_), whiteLevel) << body << " at " << iso;
    }
    EXPECT_FALSE(TagDNGParams().GetWhiteLevel(exif_));
}

TEST_F(BodyDngParameters, OfSomeBodiesStandInTheImage)
{
    const TagDNGParams parameters = GetDNGParamsForBody(LeicaM10R);
    SetIso(100);
    // The speed alone is not enough for this body. Its values come from tags 50730 and 50717 of
    // the image, which are set below, where -3/4 becomes -0.75.
    EXPECT_EQ(parameters.GetBaselineExposure(exif_), 0);
    EXPECT_FALSE(parameters.GetWhiteLevel(exif_));

    VykTest::SetTags(exif_, {{"0:254", {0}}, {"0:256", {10}}, {"0:257", {10}}, {"0:50717", {12345}}});
    exif_.SetTagValue({0, 50730}, Rational_T<int>(-3, 4));
    EXPECT_EQ(parameters.GetBaselineExposure(exif_), -0.75);
    EXPECT_EQ(parameters.GetWhiteLevel(exif_), 12345U);
}

TEST_F(BodyDngParameters, AddWhatTheCameraHeldBack)
{
    const TagDNGParams parameters = GetDNGParamsForBody(FujiX100);
    SetIso(3200);
    Set(26, 100U);
    Set(61, Rational_T<unsigned int>(0, 1));
    EXPECT_EQ(parameters.GetAdjustedBaselineExposure(exif_), 1);
    // Four times the value of tag 26 adds two stops, from 1 to 3. A half in tag 61 then takes one
    // stop away.
    Set(26, 400U);
    EXPECT_EQ(parameters.GetAdjustedBaselineExposure(exif_), 3);
    Set(61, Rational_T<unsigned int>(1, 2));
    EXPECT_EQ(parameters.GetAdjustedBaselineExposure(exif_), 2);
}

TEST_F(BodyDngParameters, ScaleTheWhiteLevelTo15Bits)
{
    std::int16_t level = 0;
    // A failure must return false, leave the level untouched and log its reason. The call stands
    // first in the chain because the other two checks look at what it did.
    const auto failsWith = [&](BodyType body, const char* message) {
        const std::int16_t before = level;
        return !GetAdobeWhiteLevelFromCalibration(exif_, body, level) && level == before &&
               log_.Contains(message);
    };
    EXPECT_TRUE(failsWith(CanonD60, "Camera body 1014 has no DNG params."));
    EXPECT_TRUE(failsWith(LeicaQ, "Camera Body 11006 has no Whitelevel Calibrated value"));
    // With a speed the white level is found, so the search gets as far as the missing black level.
    SetIso(100);
    EXPECT_TRUE(failsWith(LeicaQ, "Failed to retrieve black level."));

    SetCamera("SONY", "ZV-E10");
    SetBlackLevel(14, 256);
    EXPECT_TRUE(GetAdobeWhiteLevelFromCalibration(exif_, SonyZVE10, level));
    // Going from 14 to 15 bits doubles the values: black 256 becomes 512, and 32766 - 512 = 32254.
    EXPECT_EQ(level, 32254);
    // Black now doubles to 32766, equal to the saturation. It has to be smaller, so equality
    // already fails.
    SetBlackLevel(14, 16383);
    EXPECT_TRUE(failsWith(SonyZVE10, "BlackLevel tag value (32766) >= adobeSaturationRescale (32766"));
    SetBlackLevel(16, 0);
    // From 16 to 15 bits, 65535 is halved to 32767.5, just above the int16 limit of 32767.
    EXPECT_TRUE(failsWith(FujiGFX100, "Observed value 32767.5 exceeds int16 max."));
}
