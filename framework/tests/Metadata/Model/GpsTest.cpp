/*
 * Checks how GPS coordinates turn from text into numbers and a letter and back, and how positions
 * and altitudes are read from an XMP schema. The numbers and the letter of a text come from
 * separate functions, so one can succeed where the other finds nothing. A schema without GPS data
 * is silent, but incomplete or invalid data is logged.
 */
#include <Vyk/Metadata/Model/Gps.h>
#include <Vyk/Metadata/Xmp/XmpSchema.h>

#include "Support/LogCapture.h"

#include <cmath>
#include <sstream>

#include <gtest/gtest.h>

using namespace Vyk::Metadata;

TEST(GpsTest, ReadsCoordinateTexts)
{
    struct Case
    {
        const char* text;
        std::array<double, 3> numbers;
        char reference;
    };
    // Empty parts are skipped, so 30 becomes the minutes in "48,,30N", and a number after the
    // third is dropped. A lower-case letter is no reference, yet the numbers still count.
    const Case cases[] = {
        {"48,51.5N", {48, 51.5, 0}, 'N'},
        {" 48, 51, 30.5 N", {48, 51, 30.5}, 'N'},
        {"48,51.5n", {48, 51.5, 0}, 0},
        {"48,,30N", {48, 30, 0}, 'N'},
        {"48,51,30,99W", {48, 51, 30}, 'W'},
        {"48.5x,2E", {48.5, 2, 0}, 'E'},
        {",S", {0, 0, 0}, 'S'},
    };
    for (const Case& c : cases)
    {
        EXPECT_EQ(ParseGPSCoordinate(c.text), c.numbers) << c.text;
        EXPECT_EQ(ParseGPSCoordinateRef(c.text).value_or(0), c.reference) << c.text;
    }
    for (const char* text : {"", "  ", "N", "N48,51.5", "48,x", "1e999N"})
        EXPECT_FALSE(ParseGPSCoordinate(text)) << text;
}

TEST(GpsTest, WritesCoordinateTexts)
{
    // Degrees that need more than four decimals spill into minutes and then into seconds:
    // 0.8566123 * 60 = 51.396738, and 0.396738 * 60 = 23.8043. Negative degrees and NaN are
    // written as 0.
    const std::pair<GPSDegreeItem, const char*> cases[] = {
        {{48, 51, 29.5, 'N'}, "48,51,29.5N"},
        {{2.2945, 0, 0, 'E'}, "2.2945E"},
        {{12, 0, 30, 'W'}, "12,0,30W"},
        {{123.45678, 0, 0, 'W'}, "123,27.4068W"},
        {{48.8566123, 0, 0, 'N'}, "48,51,23.8043N"},
        {{0, 0, 0, 0}, "0"},
        {{-5, 0, 0, 'W'}, "0W"},
        {{500000, 0, 0, 0}, "429497"},
        {{0, 0, NAN, 0}, "0,0,0"},
    };
    for (const auto& [item, text] : cases)
        EXPECT_EQ(item.ToString(), text);
}

TEST(GpsTest, ReadsThePositionFromXmp)
{
    VykTest::LogCapture log;
    XMP::XMPExifSchema schema;
    EXPECT_FALSE(LoadGPSDegreesFromXmp(schema));
    EXPECT_FALSE(LoadGPSAltitudeFromXmp(schema));
    EXPECT_TRUE(log.Lines().empty());

    schema.exif_GPSLatitude = "48,51,29.5";
    EXPECT_FALSE(LoadGPSDegreesFromXmp(schema));
    // The first letter of the word is enough, and the longitude brings its letter in its own text.
    schema.exif_GPSLatitudeRef = "North";
    schema.exif_GPSLongitude = "2,17,40E";
    std::ostringstream text;
    text << LoadGPSDegreesFromXmp(schema).value();
    EXPECT_EQ(text.str(), "[lat=(d=48 m=51 s=29.5 r=N) long=(d=2 m=17 s=40 r=E)]");
    schema.exif_GPSLatitudeRef.reset();
    EXPECT_FALSE(LoadGPSDegreesFromXmp(schema));

    schema.exif_GPSAltitude = {71, 2};
    EXPECT_EQ(LoadGPSAltitudeFromXmp(schema), (GPSAltitudeItem{35.5, 0}));
    schema.exif_GPSAltitudeRef = 2;
    EXPECT_FALSE(LoadGPSAltitudeFromXmp(schema));
    // One line each for the two refused positions and for the altitude reference 2.
    EXPECT_EQ(log.Lines().size(), 3u);
}
