/*
 * Tests the steps that the makers' EXIF processors share, through a subclass that records calls
 * instead of reading a maker note. One group checks the order of the steps and what happens when
 * one fails. The others call single helpers on hand-made tags: teleconverter detection, the
 * largest aperture, multiple exposures and DNG crop margins.
 */
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Foundation/Values/ValueArray.h>
#include <Vyk/Metadata/MakerNotes/LensAperture.h>
#include <Vyk/Metadata/Query/ExifQueries.h>
#include <Vyk/Metadata/Query/PrivateTags.h>

#include "Metadata/MakerNotes/ExifProcessorCommon.h"
#include "Metadata/MakerNotes/MultiExposureData.h"
#include "Support/LogCapture.h"
#include "Support/RawFiles.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using Rational = Vyk::Rational_T<unsigned int>;

namespace
{

constexpr VYKPropertyID kFocalLength{0, 34665, 37386};
constexpr VYKPropertyID kMaxAperture{0, 34665, 37381};

// Replaces the maker-specific hooks by recorders and makes protected helpers callable from the
// tests. The base class gets the same EXIF object twice, so whatever a helper writes can be read
// back from it.
class TestProcessor : public VYKExifProcessor_Common
{
public:
    explicit TestProcessor(VYKExif& exif) : VYKExifProcessor_Common(BodyType{}, exif, exif) {}

    using VYKExifProcessor_Common::SetDNGCropMargins;
    using VYKExifProcessor_Common::SetVYKPrivateTag_MultiExposure;
    using VYKExifProcessor_Common::UpdateLensStuffForTC;

    std::vector<std::string> steps;
    bool hasFocus = true;

protected:
    bool VykCommonTags_WhiteBalanceMode() override { return Record("white balance mode"); }
    bool VykCommonTags_WhiteBalanceScales() override { return Record("white balance scales"); }
    bool VykCommonTags_LensInfos() override { return Record("lens"); }
    // Record comes first, so the step is noted even when hasFocus makes it fail.
    bool VykCommonTags_Focus() override { return Record("focus") && hasFocus; }
    bool VykCommonTags_Other() override { return Record("other"); }

private:
    bool Record(const char* step)
    {
        steps.push_back(step);
        return true;
    }
};

/// "minimum/maximum focal length f-number/f-number" as the numbers of the rationals.
std::string Text(const LensInfo& lens)
{
    std::string text;
    for (const Rational& value : lens)
        text += value.ToString() + " ";
    // The text ends with a space, which is why the expected strings do too.
    return text;
}

}  // namespace

TEST(ExifProcessor, RunsAllStepsAndTellsOfFailures)
{
    VYKExifLocal exif;
    TestProcessor processor(exif);
    EXPECT_TRUE(processor.ProcessTags());
    // On an empty EXIF the white balance scales are not asked for. They appear in the second run,
    // once the tags below are set.
    EXPECT_THAT(processor.steps, testing::ElementsAre("white balance mode", "lens", "focus", "other"));

    const VykTest::LogCapture log;
    ASSERT_TRUE(exif.SetTagValue({9, 6}, 5u) && exif.SetTagValue({9, 52}, "  a lens ") &&
                exif.SetTagValue({9, 51}, "  "));
    // The recorder appends, so the steps of the first run have to go before the second.
    processor.steps.clear();
    processor.hasFocus = false;
    // A failed focus step makes the whole result false but does not stop the run: "other" is still
    // recorded and the lens name is still trimmed.
    EXPECT_FALSE(processor.ProcessTags());
    EXPECT_THAT(processor.steps,
                testing::ElementsAre("white balance mode", "white balance scales", "lens", "focus", "other"));
    EXPECT_TRUE(log.Contains("failed to process focus-related tags."));
    EXPECT_STREQ(exif.GetTagValue({9, 52}).AsCStr(), "a lens");
    // A value of nothing but spaces is left as it is, not trimmed to an empty one.
    EXPECT_STREQ(exif.GetTagValue({9, 51}).AsCStr(), "  ");
}

TEST(ExifProcessor, FindsTeleconverters)
{
    struct Case
    {
        LensInfo lens;
        double focalLength;
        double apexMaxAperture;  ///< 0 when the camera does not say
        const char* converted;
        double newFocalLength;
        double newAperture;
    };
    const Rational f28(28, 10), f4(40, 10), f56(56, 10);
    // The factor of a prime lens comes from the focal lengths: 142 / 100 is near 1.4, so the lens
    // becomes 140 mm and f/4 becomes f/5.6. A zoom cannot tell this way, as 100 lies within
    // 70-200, but APEX 4 means f/4, and 4 / 2.8 is again about 1.4. In the last row the f-number
    // varies over the zoom range, and nothing is changed.
    const Case cases[] = {
        // 1.4 and a little more
        {{Rational(100, 1), Rational(100, 1), f4, f4}, 142, 5, "1400/10 1400/10 56/10 56/10 ", 140, 4.97},
        // 1.1 is none
        {{Rational(100, 1), Rational(100, 1), f4, f4}, 110, 4, "100/1 100/1 40/10 40/10 ", 110, 4},
        // exactly between 2 and 3
        {{Rational(100, 1), Rational(100, 1), f28, f28}, 250, 0, "2000/10 2000/10 56/10 56/10 ", 200, 0},
        // 11.2 is called 11
        {{Rational(300, 1), Rational(300, 1), f56, f56}, 600, 0, "6000/10 6000/10 110/10 110/10 ", 600, 0},
        // a zoom whose aperture tells
        {{Rational(70, 1), Rational(200, 1), f28, f28}, 100, 4, "980/10 2800/10 40/10 40/10 ", 100, 4},
        {{Rational(70, 1), Rational(200, 1), f28, f4}, 100, 6, "70/1 200/1 28/10 40/10 ", 100, 6},
    };
    for (const Case& test : cases)
    {
        SCOPED_TRACE(test.converted);
        VYKExifLocal exif;
        ASSERT_TRUE(exif.SetTagValue(kFocalLength, test.focalLength));
        // With 0 the tag stays absent, and the last check of the loop then expects to read 0 from
        // it.
        ASSERT_TRUE(test.apexMaxAperture == 0 || exif.SetTagValue(kMaxAperture, test.apexMaxAperture));
        // UpdateLensStuffForTC changes its argument, so it works on a copy of the row.
        LensInfo lens = test.lens;
        EXPECT_TRUE(TestProcessor(exif).UpdateLensStuffForTC(lens));
        EXPECT_EQ(Text(lens), test.converted);
        EXPECT_NEAR(exif.GetTagValue(kFocalLength).AsDouble(), test.newFocalLength, 1e-6);
        // APEX values are stored with two decimals: f/5.6 is 2 * log2(5.6) = 4.9709, and 4.97 is
        // expected within a millionth.
        EXPECT_NEAR(exif.GetTagValue(kMaxAperture).AsDouble(), test.newAperture, 1e-6);
    }
}

TEST(ExifProcessor, KeepsFNumbersAboveTheLargestAperture)
{
    const LensInfo lens{Rational(240, 10), Rational(700, 10), Rational(28, 10), Rational(40, 10)};
    // The given aperture replaces the f-number at the long end when it is 2.8 or 4.1, rounded to
    // tenths, but 4.5 leaves the lens as it was.
    EXPECT_EQ(Text(Vyk::ApplyMaxApertureToLensInfo(lens, 2.8f)), "240/10 700/10 28/10 28/10 ");
    EXPECT_EQ(Text(Vyk::ApplyMaxApertureToLensInfo(lens, 4.1f)), "240/10 700/10 28/10 41/10 ");
    EXPECT_EQ(Text(Vyk::ApplyMaxApertureToLensInfo(lens, 4.5f)), Text(lens));
}

TEST(ExifProcessor, StoresMultipleExposures)
{
    VYKExifLocal exif;
    MultiExposureData data(EMakerNoteCodecsID::Pentax);
    // One value is set, yet the tag must hold three.
    data.SetValue(0, 1);
    EXPECT_TRUE(TestProcessor(exif).SetVYKPrivateTag_MultiExposure(data));
    EXPECT_EQ(exif.GetTagValuesCount({9, 48}), 3u);
}

TEST(ExifProcessor, RecordsTheCropOfADng)
{
    const VykTest::LogCapture log;
    VYKExifLocal exif;
    // An image that is no DNG needs no margins, and that counts as success. Once the format says
    // DNG, missing size and crop tags are a failure.
    EXPECT_TRUE(TestProcessor(exif).SetDNGCropMargins());
    SetRawFormatType(exif, kRawDNGBayer);
    EXPECT_FALSE(TestProcessor(exif).SetDNGCropMargins());
    VykTest::SetTags(
        exif, {{"0:254", {0}}, {"0:256", {60}}, {"0:257", {40}}, {"0:50719", {4, 2}}, {"0:50720", {50, 30}}});
    EXPECT_TRUE(TestProcessor(exif).SetDNGCropMargins());
    // The order is top, left, bottom, right. The image is 60 by 40 and the crop of 50 by 30 starts
    // at 4, 2, so 40 - 2 - 30 = 8 remain below and 60 - 4 - 50 = 6 on the right.
    EXPECT_EQ(exif.GetTagValue({9, 57}),
              Vyk::Value(Vyk::ValueArray().Append(2).Append(4).Append(8).Append(6)));
}
