/*
 * Checks the camera bodies compiled into the framework, along with the ISO factors and coefficient
 * rules kept beside them. One test goes through the complete list and holds each body to the same
 * rules for colours, tone curve and white balance. Others look up single bodies through Find and
 * compare their answers at chosen speeds and image sizes with exact numbers. The Exif stores are
 * built by hand, except in the last test, which loads a sample photograph and is skipped when the
 * samples are absent.
 */
#include <Vyk/Cameras/CameraBodyInfo.h>
#include <Vyk/Cameras/IterableCameraBodyList.h>
#include <Vyk/Foundation/Dictionary.h>
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Foundation/Value.h>
#include <Vyk/Foundation/ValueArray.h>
#include <Vyk/Metadata/Exif/Exif.h>

#include "Cameras/CoefficientRules.h"
#include "Cameras/IsoFactors.h"
#include "Support/LogCapture.h"
#include "Support/RawFiles.h"
#include "Support/Samples.h"

#include <algorithm>
#include <numeric>

#include <gmock/gmock.h>

using namespace std::string_literals;
using testing::ElementsAre;
using testing::FloatNear;
using Vyk::ValueArray;

namespace
{

// The list is local, so the returned reference relies on the bodies outliving it. The type must be
// in the list: there is no check for a failed search before the iterator is dereferenced.
const ICameraBody& Find(BodyType type)
{
    const IterableCameraBodyList bodies;
    return **std::ranges::find_if(bodies, [&](const ICameraBody* body) { return body->IsBodyType(type); });
}

VYKExifLocal MakeExif(unsigned iso)
{
    VYKExifLocal exif;
    if (iso != 0) exif.SetTagValue({9, 53}, iso);
    return exif;
}

// An empty result means that the body declined to answer, which is different from a saturation of
// zero.
std::optional<float> GetSaturation(BodyType type, unsigned iso)
{
    const VYKExifLocal exif = MakeExif(iso);
    float saturation = 0;
    if (!Find(type).GetSaturationCapteur(&exif, &saturation)) return std::nullopt;
    return saturation;
}

std::array<int, 4> GetCrop(BodyType type, int width, int height, const VYKExif& exif)
{
    std::array<int, 4> crop{};
    EXPECT_TRUE(Find(type).GetJPEGCrop(&crop[0], &crop[1], &crop[2], &crop[3], width, height, &exif));
    return crop;
}

}  // namespace

TEST(BuiltInBodies, RenderWhiteAsWhite)
{
    std::set<BodyType> types;
    for (const ICameraBody* body : IterableCameraBodyList())
    {
        SCOPED_TRACE(body->GetCameraBodyName());
        // Fails when two bodies share a type, in which case a lookup by type could find only one
        // of them.
        EXPECT_TRUE(types.insert(body->GetBodyType()).second);
        float before[3][3], after[3][3];
        bool isFidelity = false;
        // The temperatures include 0 and ten million kelvin: the bodies must still give usable
        // matrices far outside the range of real light. Preset -1 stands for no preset, so the
        // inner loop also runs for a body without presets.
        for (const float temperature : {0.0F, 3500.0F, 4500.0F, 1e7F})
            for (int preset = -1; preset < body->GetWBPresetCount(); ++preset)
            {
                ASSERT_TRUE(body->GetColorProfile2Matrix(before, after, &isFidelity, preset, temperature, 0,
                                                         nullptr));
                // A row sum of 1 keeps white white, as (1, 1, 1) is mapped onto itself.
                for (const auto& row : before)
                    EXPECT_NEAR(std::accumulate(row, row + 3, 0.0F), 1, 1e-3);
                ASSERT_TRUE(body->GetColorProfile2MatrixFidelity(before, after, &isFidelity, preset,
                                                                 temperature, 0, nullptr));
                for (const auto& row : before)
                    EXPECT_NEAR(std::accumulate(row, row + 3, 0.0F), 1, 1e-3);
            }
        // One entry for each 15-bit level. The ends are pinned to 0 and 32767, and the values
        // between may not fall.
        std::vector<std::uint16_t> curve(32768);
        EXPECT_TRUE(body->GetToneCurve(curve.data(), 5000));
        EXPECT_TRUE(std::ranges::is_sorted(curve));
        EXPECT_EQ(curve.front(), 0);
        EXPECT_EQ(curve.back(), 32767);

        float temperature = 0;
        float tint = 0;
        float scales[3];
        EXPECT_TRUE(body->GetWBLambdaScales(nullptr, 4600, 20, scales));
        // The inverse of the call above. It gets an empty Exif store, so the built-in data alone
        // has to be enough to recover the temperature and tint.
        EXPECT_TRUE(body->FindTempTintFromScales(VYKExifLocal(), std::to_array(scales), temperature, tint));
        EXPECT_NEAR(temperature, 4600, 2);
        EXPECT_NEAR(tint, 20, 0.5);
    }
}

TEST(BuiltInBodies, BalanceDaylightLikeTheCameras)
{
    struct Case
    {
        BodyType type;
        float red;
        float blue;
    };
    for (const auto& [type, red, blue] : {Case{Canon5D, 1.988F, 1.457F},
                                          {Canon50D, 2.099F, 1.402F},
                                          {Canon500D, 2.023F, 1.418F},
                                          {Canon1DMkII, 1.957F, 1.296F}})
    {
        const auto daylight = Find(type).GetWhiteBalanceInfo(nullptr, StringPresetID::Daylight);
        ASSERT_TRUE(daylight);
        // Red and blue may be off by 8 percent, about 0.16 for a red of 1.988. Green has to be
        // exactly 1, because the scales are relative to it.
        EXPECT_THAT(daylight->lambdaScales,
                    ElementsAre(FloatNear(red, red * 0.08F), 1, FloatNear(blue, blue * 0.08F)))
            << type;
    }
}

TEST(BuiltInBodies, DifferAsTheirRowsSay)
{
    EXPECT_EQ(GetSaturation(Canon1DMkIV, 160), 26640);
    EXPECT_EQ(GetSaturation(Canon1DMkIV, 200), 30568);
    EXPECT_EQ(GetSaturation(Canon1DMkIV, 25601), 32737);
    // Without a speed this body answers as for 200, whereas the next one gives no saturation at
    // all.
    EXPECT_EQ(GetSaturation(Canon1DMkIV, 0), 30568);
    EXPECT_EQ(GetSaturation(Canon1DsMkIII, 0), std::nullopt);
    EXPECT_EQ(GetSaturation(Nikon1J5, 401), 30656);

    VYKExifLocal exif;
    // The margins depend on the image size as well as on the body: the same body gives others for
    // a height of 2000 below.
    EXPECT_THAT(GetCrop(Canon1DMkIII, 3264, 2152, exif), ElementsAre(9, 9, 39, 7));
    EXPECT_THAT(GetCrop(Nikon1J1, 1952, 1302, exif), ElementsAre(11, 5, 21, 9));
    // The record is ordered top, left, bottom, right, so 10, 20, 30, 40 comes back as left 20, top
    // 10, right 40, bottom 30. Nikon1J1 follows it at 1952 by 1302, where it otherwise falls back
    // to 11, 5, 21, 9. At 3904 by 2604 its own margins win over the record.
    exif.SetTagValue({9, 57}, ValueArray().Append(10).Append(20).Append(30).Append(40));
    EXPECT_THAT(GetCrop(Canon1DMkIII, 3264, 2000, exif), ElementsAre(88, 25, 8, 5)) << "ignores the record";
    EXPECT_THAT(GetCrop(Nikon1J1, 3904, 2604, exif), ElementsAre(11, 5, 21, 7));
    EXPECT_THAT(GetCrop(Nikon1J1, 1952, 1302, exif), ElementsAre(20, 10, 40, 30));

    std::uint16_t offset = 7;
    EXPECT_TRUE(Find(Nikon1J1).GetOffsetLinLut(std::data({MakeExif(3201)}), 0, &offset));
    EXPECT_EQ(offset, 32);
    // This store has a crop record but no ISO speed, and the offset cannot be chosen without one.
    EXPECT_FALSE(Find(Nikon1J1).GetOffsetLinLut(&exif, 0, &offset));

    Vyk::Rect black;
    EXPECT_TRUE(Find(Canon450D).GetOPBRect(black));
    EXPECT_EQ(black, Vyk::Rect(4, 446, 18, 2000));
    // A built-in body without the rectangle returns false.
    EXPECT_FALSE(Find(Canon550D).GetOPBRect(black));
}

TEST(BuiltInBodies, ReadTheWhiteBalanceOfOldCanons)
{
    const VykTest::LogCapture log;
    struct Case
    {
        BodyType type;
        std::size_t position;  // of the levels 2048, 1024, -, 1536 in the colour data
        std::uint16_t mode;
        std::array<float, 3> scales;
    };
    // The scales are the levels divided by the green one: 2048 / 1024 = 2 and 1536 / 1024 = 1.5.
    // For Canon350D in mode 4, all three are also multiplied by 1.001 * 0.8619, so its green is
    // about 0.863 and not 1.
    const Case cases[] = {{Canon5D, 63, 0, {2, 1, 1.5F}},
                          {Canon30D, 63, 0, {2, 1, 1.5F}},
                          {Canon1DMkII, 34, 0, {2, 1, 1.5F}},
                          {Canon350D, 55, 4, {2.002F * 0.8619F, 1.001F * 0.8619F, 1.5015F * 0.8619F}}};
    for (const auto& [type, position, mode, expected] : cases)
    {
        // Positions count 16-bit values, so the padding takes two bytes for each.
        std::string levels(2 * position, '\0');
        levels += "\0\x08\0\x04\0\0\0\x06"s;
        const VykTest::RawTag shotInfo("0:34665:37500:4", {0, 0, 0, 0, 0, 0, 0, mode});
        VYKExifLocal exif;
        VykTest::SetTags(exif, {shotInfo, {"0:34665:37500:16385", kPropertyTypeShort, levels}});
        float scales[3];
        ASSERT_TRUE(Find(type).GetWBLambdaScalesAsShot(&exif, scales)) << type;
        for (int i = 0; i < 3; ++i)
            EXPECT_NEAR(scales[i], expected[i], 0.001) << type;

        // Drops the last level. Data that ends too early must be refused, not read past its end.
        // The mode set before stays in the store.
        levels.resize(levels.size() - 2);
        VykTest::SetTags(exif, {{"0:34665:37500:16385", kPropertyTypeShort, levels}});
        EXPECT_FALSE(Find(type).GetWBLambdaScalesAsShot(&exif, scales)) << type;
    }
}

TEST(BuiltInBodies, LeaveAGain)
{
    EXPECT_EQ(GetIsoFactors(CanonR5)->At(64), 0.5F);
    EXPECT_EQ(GetIsoFactors(CanonR5)->At(100), 1);
    EXPECT_EQ(GetIsoFactors(FujiGFX50R)->At(25599), 10.126053F);
    // The factor changes at exactly 25600, where it falls to a quarter: 10.126053 / 4 = 2.5315132.
    EXPECT_EQ(GetIsoFactors(FujiGFX50R)->At(25600), 2.5315132F);
    EXPECT_EQ(GetIsoFactors(Canon5DS), std::nullopt);

    const VykTest::LogCapture log;
    // Feeds a coefficient of 2 to the rule of a body. A body may have no rule, as FujiXA5 below,
    // and the pointer must then not be called.
    const auto correct = [](BodyType type, const VYKExif& exif) { return GetCoefficientRule(type)(exif, 2); };
    // The store is shared by the checks below and keeps collecting tags, so their order matters:
    // the first check for each body needs its own tag to be still missing.
    VYKExifLocal exif = MakeExif(6400);
    EXPECT_EQ(correct(DJIMavic3, exif), 1);
    exif.SetTagValue({9, 66}, 0U);
    EXPECT_EQ(correct(DJIMavic3, exif), 4);
    // An unknown lens id gives the same 1 as a missing one, but is also logged.
    exif.SetTagValue({9, 66}, 1U);
    EXPECT_EQ(correct(DJIMavic3, exif), 1);
    EXPECT_TRUE(log.Contains("the lens id 1 is incorrect"));

    EXPECT_EQ(correct(FujiXT3, exif), 2);
    exif.SetTagValue({9, 26}, 200U);
    EXPECT_EQ(correct(FujiXT3, exif), 4);
    EXPECT_EQ(GetCoefficientRule(FujiXA5), nullptr);

    EXPECT_EQ(correct(OlympusEM1X, exif), 2);
    // Only with this tag does the rule change the coefficient, from 2 to 0.5. Without it the 2
    // passes through.
    VykTest::SetTags(exif, {{"0:34665:37500:8256:2053", {7, 580}}});
    EXPECT_EQ(correct(OlympusEM1X, exif), 0.5F);
    EXPECT_FLOAT_EQ(correct(AppleIPhone11, exif), 1.35F);
}

TEST(BuiltInBodies, DevelopAPhotograph)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    const VykTest::LogCapture log;  // the sample ends before its raw data
    const Vyk::ScopedFramework framework(1);
    const auto exif = std::make_shared<Vyk::Exif>();
    ASSERT_TRUE(exif->Load(VykTest::Sample("cr2/canon-eos-5d-head.CR2").string(), {}, nullptr, nullptr));
    const auto info = CameraBodyInfo::Create(exif);
    EXPECT_EQ(info->bodyName, "Canon EOS 5D");
    EXPECT_NE(info->denoiseRawCameraBody, nullptr);
    const float temperature = info->asShotColorInfo->whiteBalance.temperature;
    EXPECT_TRUE(temperature > 2500 && temperature < 9000) << temperature;
}
