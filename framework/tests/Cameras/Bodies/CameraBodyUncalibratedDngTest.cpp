/*
 * Checks the camera body that takes its calibration from the tags of a DNG file instead of from
 * built-in data. Most of the code passes lists of raw tags to MakeDng and queries the body about
 * the resulting Exif store: levels, crop, white balance, colour matrices and tone curve. One body
 * object serves these queries, as what differs between images comes from the store passed to each
 * call. The last test goes the whole way, writing a small file, loading it and creating a
 * CameraBodyInfo with the feature toggle on.
 */
#include <Vyk/Cameras/CameraBodyInfo.h>
#include <Vyk/Color/Luts/Lut.h>
#include <Vyk/Foundation/FeatureToggles.h>
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Query/CfaLayouts.h>
#include <Vyk/Metadata/Query/ExifQueries.h>

#include "Cameras/Bodies/CameraBodyUncalibratedDng.h"
#include "Support/LogCapture.h"
#include "Support/RawFiles.h"
#include "Support/TemporaryFolder.h"

#include <cstring>

#include <gmock/gmock.h>

using namespace std::string_literals;
using testing::ElementsAre;
using VykTest::MakeDng;
using VykTest::RawTag;

namespace
{

// Copies the floats byte for byte, so the tag holds them in the byte order of the machine running
// the test.
RawTag MakeFloats(const char* path, const std::vector<float>& numbers)
{
    std::string bytes(numbers.size() * sizeof(float), '\0');
    std::memcpy(bytes.data(), numbers.data(), bytes.size());
    return {path, kPropertyTypeFloat, bytes};
}

// The body needs this tag for colour work: without it, GetWBLambdaScales and
// GetColorProfile2Matrix return false.
const RawTag kColorMatrix = MakeFloats(
    "0:50721", {0.6347F, -0.0479F, -0.0972F, -0.8297F, 1.5954F, 0.2480F, -0.1968F, 0.2131F, 0.7649F});

class CameraBodyUncalibratedDngTest : public testing::Test
{
protected:
    const VykTest::LogCapture log_;
    const CameraBodyUncalibratedDNG body_;
};

}  // namespace

TEST_F(CameraBodyUncalibratedDngTest, ReadsTheLevels)
{
    struct Case
    {
        std::vector<RawTag> tags;
        int green;
        float saturation;
    };
    const RawTag black("0:50714", {512, 512, 515, 512});
    const RawTag steadyRows = MakeFloats("0:50716", {2, 4});
    const RawTag noisyRows = MakeFloats("0:50716", {0, 12});
    const RawTag noisyColumns = MakeFloats("0:50715", {0, 12});
    // Levels are brought to a 15-bit scale: 14-bit 16383 doubles to 32766, 12-bit 4095 times 8 is
    // 32760, and 16-bit 65535 is halved to 32767. The green black level averages its two sites,
    // (512 + 515) / 2 * 2 = 1027. Row deltas of 2 and 4 add their mean of 3 before the doubling,
    // giving 1033. The deltas 0 and 12 leave the result unchanged, for rows and columns alike.
    const Case cases[] = {
        {{{"0:258", {14}}, {"0:50717", {16383}}, black}, 1027, 32766},
        {{{"0:258", {14}}, {"0:50717", {16383}}, black, steadyRows}, 1033, 32766},
        {{{"0:258", {14}}, {"0:50717", {16383}}, black, noisyRows}, 1027, 32766},
        {{{"0:258", {14}}, {"0:50717", {16383}}, black, steadyRows, noisyColumns}, 1033, 32766},
        {{{"0:258", {12}}, {"0:50717", {4095}}}, 0, 32760},
        {{{"0:258", {16}}, {"0:50717", {65535}}}, 0, 32767},
    };
    for (const Case& image : cases)
    {
        SCOPED_TRACE(&image - cases);
        VYKExifLocal exif = MakeDng(image.tags);
        // The grid decides which of the four black levels are green. With this one they are the
        // second and third, 512 and 515.
        SetBayerInfoByGrid(exif, 0xB4B4B4B4);
        std::uint16_t black = 0;
        EXPECT_TRUE(body_.GetOffsetLinLut(&exif, 1, &black));
        EXPECT_EQ(black, image.green);
        // Channels run from 0 to 2, so 3 is refused.
        EXPECT_FALSE(body_.GetOffsetLinLut(&exif, 3, &black));
        float saturation = 0;
        EXPECT_TRUE(body_.GetSaturationCapteur(&exif, &saturation));
        EXPECT_EQ(saturation, image.saturation);
    }

    float gain = 0;
    // std::data points into a temporary list that lives until the end of the full expression, so
    // the pointer must not be kept after the call.
    EXPECT_TRUE(body_.GetCoeffScales(std::data({MakeDng({})}), &gain));
    EXPECT_EQ(gain, 1);
    // The tag is an exponent of two: -1 gives a gain of 0.5, and a missing tag acts like 0 and
    // gives 1.
    EXPECT_TRUE(body_.GetCoeffScales(std::data({MakeDng({MakeFloats("0:50730", {-1})})}), &gain));
    EXPECT_EQ(gain, 0.5F);
}

TEST_F(CameraBodyUncalibratedDngTest, CropsToAnEvenSize)
{
    const auto getCrop = [&](const std::vector<RawTag>& tags) {
        const VYKExifLocal exif = MakeDng(tags);
        std::array<int, 4> crop{};
        EXPECT_TRUE(body_.GetJPEGCrop(&crop[0], &crop[1], &crop[2], &crop[3], 0, 0, &exif));
        return crop;
    };
    EXPECT_THAT(getCrop({}), ElementsAre(4, 4, 4, 4));
    // The odd sizes lose one more pixel at the right and bottom: 6011 - 4 - 5 = 6002 and 4007 - 4
    // - 5 = 3998.
    EXPECT_THAT(getCrop({{"0:256", {6011}}, {"0:257", {4007}}}), ElementsAre(4, 4, 5, 5));
    // The active area is stored as top, left, bottom, right. Its margins are 7 at the left, 9 at
    // the top, 6010 - 5997 = 13 at the right and 4000 - 3989 = 11 at the bottom, and each is
    // rounded up to an even number. The default margin of 4 is not added.
    EXPECT_THAT(getCrop({{"0:256", {6010}}, {"0:257", {4000}}, {"0:50829", {9, 7, 3989, 5997}}}),
                ElementsAre(8, 10, 14, 12));
}

TEST_F(CameraBodyUncalibratedDngTest, RendersByTheColorsOfTheFile)
{
    const VYKExifLocal exif = MakeDng({kColorMatrix, {"0:50778", {21}}});
    float scales[3];
    ASSERT_TRUE(body_.GetWBLambdaScales(&exif, 4600, 20, scales));
    float temperature = 0;
    float tint = 0;
    // Goes back from scales to temperature and tint. The search is approximate, hence the
    // tolerances.
    EXPECT_TRUE(body_.FindTempTintFromScales(exif, std::to_array(scales), temperature, tint));
    EXPECT_NEAR(temperature, 4600, 5);
    EXPECT_NEAR(tint, 20, 0.5);
    // A colour that the scales turn into an even 0.2 in all three channels, so it must lead back
    // to the same temperature.
    const float gray[] = {0.2F / scales[0], 0.2F, 0.2F / scales[2]};
    EXPECT_TRUE(body_.FindTempTintFromGreyColorNorm(exif, gray, temperature, tint));
    EXPECT_NEAR(temperature, 4600, 5);
    // A green scale of zero leaves nothing to normalize by and is refused.
    EXPECT_FALSE(body_.FindTempTintFromScales(exif, {1, 0, 1}, temperature, tint));
    EXPECT_EQ(body_.FindExposureCompensationScaleAsShot(exif, {1, 0.5F, 0.7F}, 4600, 20), 0.5F);

    const auto underwater = body_.GetWhiteBalanceInfo(&exif, StringPresetID::Underwater);
    ASSERT_TRUE(underwater);
    EXPECT_EQ(underwater->presetIndex, 6);
    EXPECT_EQ(underwater->temperature, 15000);
    EXPECT_FALSE(body_.GetWhiteBalanceInfo(&exif, StringPresetID::ManualTemp));

    float before[3][3], after[3][3];
    bool isFidelity = false;
    EXPECT_TRUE(body_.GetColorProfile2Matrix(before, after, &isFidelity, -1, 4600, 20, &exif));
    EXPECT_TRUE(isFidelity);
    // Rows that sum to 1 map equal red, green and blue to equal values, so neutral colours stay
    // neutral.
    for (const auto& row : before)
        EXPECT_NEAR(row[0] + row[1] + row[2], 1, 1e-4);
    const VYKExifLocal without = MakeDng({});
    EXPECT_FALSE(body_.GetColorProfile2Matrix(before, after, &isFidelity, -1, 4600, 20, &without));
    EXPECT_FALSE(body_.GetWBLambdaScales(&without, 4600, 20, scales));
}

TEST_F(CameraBodyUncalibratedDngTest, HasAToneCurve)
{
    Vyk::Lut lut;
    ASSERT_TRUE(body_.GetLuminosityLut(std::data({MakeDng({})}), 5000, lut));
    const auto* curve = lut.BufferAs<std::int16_t>();
    // The curve may have flat stretches but must not fall. The lookups below need an entry for
    // each level up to 32767.
    EXPECT_TRUE(std::is_sorted(curve, curve + lut.Size()));
    for (const auto& [level, expected] : {std::pair(0, 0),
                                          {1, 31},
                                          {10, 312},
                                          {50, 1401},
                                          {100, 2335},
                                          {114, 2499},
                                          {1000, 6708},
                                          {8192, 17449},
                                          {32767, 32767}})
        EXPECT_NEAR(curve[level], expected, 2) << level;

    // A profile that leaves the shadows black.
    const VYKExifLocal exif = MakeDng({MakeFloats("0:50940", {0, 0, 0.25F, 0, 1, 1})});
    // The numbers are pairs of input and output: (0, 0), (0.25, 0) and (1, 1). Level 4000 is about
    // 0.12 of the full range, inside the flat part, so it stays black, while the top level keeps
    // its full value.
    ASSERT_TRUE(body_.GetLuminosityLut(&exif, 5000, lut));
    EXPECT_EQ(lut.BufferAs<std::int16_t>()[4000], 0);
    EXPECT_EQ(lut.BufferAs<std::int16_t>()[32767], 32767);
}

TEST_F(CameraBodyUncalibratedDngTest, DevelopsAFile)
{
    // The two cases state the white balance through different tags. The s suffix is needed because
    // the values contain zero bytes, at which a plain C string would end.
    const struct
    {
        VykTest::RawTag whiteBalance;
        float lowest, highest;
    } cases[]{
        {{"0:50728", kPropertyTypeRational, "\1\0\0\0\2\0\0\0\1\0\0\0\1\0\0\0\3\0\0\0\5\0\0\0"s}, 3000, 9000},
        {{"0:50729", kPropertyTypeRational, "\7\0\0\0\24\0\0\0\11\0\0\0\31\0\0\0"s}, 4700, 4900},
    };
    for (const auto& [whiteBalance, lowest, highest] : cases)
    {
        // The strip has to match the tags: 32 by 32 pixels of 16 bits take 2048 bytes.
        const std::string file = VykTest::MakeTiff({{"0:50706", kPropertyTypeByte, "\1\4\0\0"s},
                                                    {"0:254", {0}},
                                                    {"0:256", {32}},
                                                    {"0:257", {32}},
                                                    {"0:258", {16}},
                                                    {"0:259", {1}},
                                                    {"0:262", {32803}},
                                                    {"0:271", "Unknown"},
                                                    {"0:272", "Camera"},
                                                    {"0:277", {1}},
                                                    {"0:33421", {2, 2}},
                                                    {"0:33422", kPropertyTypeByte, "\0\1\1\2"s},
                                                    {"0:34665:34855", {200}},
                                                    kColorMatrix,
                                                    whiteBalance},
                                                   "0", {std::string(2048, '\1')});
        const VykTest::TemporaryFolder folder;
        VykTest::WriteFile(folder.File("unknown.dng"), file);
        const Vyk::ScopedFramework framework(1);
        // The toggle outlives this call, so it is on just for loading and creating the info, and
        // off again before the checks. The framework has to exist first.
        Vyk::FeatureToggles::Enable(Vyk::FeatureToggles::Key::SupportUncalibratedDNG);
        const auto exif = std::make_shared<Vyk::Exif>();
        ASSERT_TRUE(exif->Load(folder.File("unknown.dng"), {}, nullptr, nullptr));
        const auto info = CameraBodyInfo::Create(exif);
        Vyk::FeatureToggles::Disable(Vyk::FeatureToggles::Key::SupportUncalibratedDNG);
        EXPECT_EQ(info->bodyName, "UncalibratedDNG");
        EXPECT_EQ(info->sensorSaturation, 32767);
        const float temperature = info->asShotColorInfo->whiteBalance.temperature;
        EXPECT_TRUE(temperature > lowest && temperature < highest) << temperature;
    }
}
