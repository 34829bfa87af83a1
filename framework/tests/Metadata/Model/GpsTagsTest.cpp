/*
 * Exercises writing and reading of GPS positions and altitudes in an in-memory EXIF store. A test
 * writes values, sometimes alters the raw bytes behind them, and reads them back, so the write
 * functions also prepare the input for the damage cases. Absent data and numbers of zero over zero
 * must give no value and no log line, while damaged tags must give no value and a message that
 * tells the reason.
 */
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Model/Gps.h>

#include "Support/LogCapture.h"

#include <gtest/gtest.h>

using namespace Vyk;
using namespace Vyk::Metadata;

namespace
{

constexpr VYKPropertyID kLatitudeRef{0, 34853, 1};
constexpr VYKPropertyID kLatitude{0, 34853, 2};
const GPSLatitudeAndLongitude kParis{{48, 51, 29.5, 'N'}, {2, 17, 40.0123, 'E'}};

}  // namespace

TEST(GpsTagsTest, PositionsAndAltitudesComeBack)
{
    VykTest::LogCapture log;
    VYKExifLocal exif;
    EXPECT_FALSE(LoadGPSDegreesFromExif(exif) || LoadGPSAltitudeFromExif(exif));
    EXPECT_TRUE(WriteGPSDegreesToExif(kParis, exif));
    EXPECT_EQ(LoadGPSDegreesFromExif(exif), kParis);
    EXPECT_EQ(exif.GetRawTagValue({0, 34853, 0}), (std::vector<signed char>{2, 3, 0, 0}));
    // Degrees with at most four decimals come back as they were, as 2.2945 does. 48.85661 has
    // five, so its fraction moves into the minutes: 0.85661 * 60 = 51.3966.
    EXPECT_TRUE(WriteGPSDegreesToExif({{48.85661, 0, 0, 'N'}, {2.2945, 0, 0, 'E'}}, exif));
    EXPECT_EQ(LoadGPSDegreesFromExif(exif),
              (GPSLatitudeAndLongitude{{48, 51.3966, 0, 'N'}, {2.2945, 0, 0, 'E'}}));
    EXPECT_TRUE(WriteGPSAltitudeToExif({35.5, 1}, exif));
    EXPECT_EQ(LoadGPSAltitudeFromExif(exif), (GPSAltitudeItem{35.5, 1}));
    // Tag 5 holds the altitude reference; without it the reference reads as 0.
    exif.RemoveTag({0, 34853, 5});
    EXPECT_EQ(LoadGPSAltitudeFromExif(exif), (GPSAltitudeItem{35.5, 0}));
    // Three rationals, 99/1, 0/1 and 0/1, where one would do: the first counts and the others are
    // ignored without a log line.
    exif.SetRawTagValue({0, 34853, 6}, 5,
                        {99, 0, 0, 0, 1, 0, 0, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 0, 0, 1, 0, 0, 0});
    EXPECT_EQ(LoadGPSAltitudeFromExif(exif), (GPSAltitudeItem{99, 0}));

    // A coordinate without letter leaves the old one.
    EXPECT_TRUE(WriteGPSDegreesToExif({{1, 0, 0, 0}, {2, 0, 0, 0}}, exif));
    EXPECT_EQ(LoadGPSDegreesFromExif(exif)->latitude, (GPSDegreeItem{1, 0, 0, 'N'}));
    EXPECT_TRUE(log.Lines().empty());
}

TEST(GpsTagsTest, NothingIsToldBeforeTheFirstFix)
{
    const VykTest::LogCapture log;
    VYKExifLocal exif;
    ASSERT_TRUE(WriteGPSDegreesToExif(kParis, exif) && WriteGPSAltitudeToExif({35.5, 0}, exif));
    // Zero bytes make rationals of 0/0: three for the latitude here, one for the altitude below.
    exif.SetRawTagValue(kLatitude, 5, std::vector<signed char>(24));
    exif.SetRawTagValue({0, 34853, 6}, 5, std::vector<signed char>(8));
    EXPECT_FALSE(LoadGPSDegreesFromExif(exif));
    EXPECT_FALSE(LoadGPSAltitudeFromExif(exif));
    EXPECT_TRUE(log.Lines().empty());
}

TEST(GpsTagsTest, DamagedPositionsAreRefusedWithTheirReason)
{
    struct Case
    {
        void (*damage)(VYKExif&);
        const char* message;
    };
    // The second case lacks the terminating null, and the third has the right length but a
    // lower-case letter. A rational takes 8 bytes, so 8 bytes hold one number and 32 bytes hold
    // four, where three are expected.
    const Case cases[] = {
        {[](VYKExif& exif) { exif.RemoveTag(kLatitude); }, "of 4 GPS tags, only 3 are found."},
        {[](VYKExif& exif) {
             exif.SetRawTagValue(kLatitudeRef, 2, {'N', 'N'});
         },
         "is longer than expected."},
        {[](VYKExif& exif) {
             exif.SetRawTagValue(kLatitudeRef, 2, {'n', 0});
         },
         "the validation of latitude and longitude failed."},
        {[](VYKExif& exif) { exif.SetRawTagValue(kLatitude, 5, std::vector<signed char>(8, 1)); },
         "the type of tag 0:34853:2 is incorrect."},
        {[](VYKExif& exif) { exif.SetRawTagValue(kLatitude, 5, std::vector<signed char>(32, 1)); },
         "contains more items (4) than expected (3)."},
    };
    for (const Case& c : cases)
    {
        VykTest::LogCapture log;
        VYKExifLocal exif;
        WriteGPSDegreesToExif(kParis, exif);
        c.damage(exif);
        EXPECT_FALSE(LoadGPSDegreesFromExif(exif)) << c.message;
        EXPECT_TRUE(log.Contains(c.message)) << c.message;
    }
}
