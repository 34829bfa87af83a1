/*
 * Checks functions that turn photographic values into other units or into text: APEX conversions,
 * lens names from raw bytes, lens descriptions and the CIE xy colour of a temperature. They depend
 * on their arguments alone, so the checks set inputs against expected results, with a log capture
 * where a doubtful lens must also raise a warning.
 */
#include <Vyk/Metadata/Exif/PhotoValues.h>

#include "Support/LogCapture.h"

#include <string>

#include <gtest/gtest.h>

TEST(PhotoValues, ConvertsApexValuesBothWays)
{
    // Each APEX step is a power of two. Aperture 5 is 2^(5/2) = 5.657, time 8 is 2^-8 = 1/256 s,
    // speed 5 is 3.125 * 2^5 = 100, and brightness 0 is 3.42 * 2^0.
    EXPECT_FLOAT_EQ(APEX2Aperture(5), 5.656854f);
    EXPECT_FLOAT_EQ(Aperture2APEX(2.8f), 2.970854f);
    EXPECT_FLOAT_EQ(APEX2Time(8), 0.00390625f);
    EXPECT_FLOAT_EQ(Time2APEX(1 / 125.0f), 6.965784f);
    EXPECT_FLOAT_EQ(APEX2ISO(5), 100);
    EXPECT_FLOAT_EQ(ISO2APEX(100), 5);
    EXPECT_FLOAT_EQ(APEX2Brightness(0), 3.42f);
    // EXPECT_FLOAT_EQ allows only a few steps between neighbouring floats, which is next to
    // nothing around zero, hence the fixed tolerance.
    EXPECT_NEAR(Brightness2APEX(3.42f), 0, 1e-6);
}

TEST(PhotoValues, CleansUpLensNames)
{
    using namespace std::string_literals;
    // A name ends at the first zero or control character and loses the spaces around it.
    // Placeholders such as N/A or 1-65535mm become empty, but only if they make up the whole text:
    // "- 1" and "Manual Lens No CPU" stay. Valid UTF-8 is kept, while the stray byte \xE9 is
    // dropped.
    const std::pair<std::string, const char*> cases[] = {
        {"  50mm F1.8\0\0\0"s, "50mm F1.8"},
        {"Lens \1junk", "Lens"},
        {"\0\0"s, ""},
        {"", ""},
        {"N/A", ""},
        {"----", ""},
        {"- 1", "- 1"},
        {"0.0 mm f/0.0", ""},
        {"inf.mm", ""},
        {"1-65535mm", ""},
        {"Unknown", ""},
        {"n/a", ""},
        {"NO-LENS", ""},
        {"0.95/50mm", "0.95/50mm"},
        {"10mm f/2.8", "10mm f/2.8"},
        {"Manual Lens No CPU", "Manual Lens No CPU"},
        {"Voigtl\u00e4nder 40mm", "Voigtl\u00e4nder 40mm"},
        {"50mm f/1.4 \xE9\x01", "50mm f/1.4"},
    };
    for (const auto& [bytes, name] : cases)
        EXPECT_EQ(GetSanitizedLensName({bytes.begin(), bytes.end()}), name);
}

TEST(PhotoValues, DescribesLenses)
{
    const struct
    {
        // Shortest and longest focal length, then the two f-numbers, each as numerator and
        // denominator. Equal ends are written once, so 50/1, 50/1, 14/10, 14/10 gives 50mm f/1.4.
        LensInfo info;
        const char* text;
        // Part of the expected warning, or null if the log must stay empty. A lens with a warning
        // still gets its text.
        const char* warning;
    } cases[] = {
        {{{{24, 1}, {70, 1}, {28, 10}, {28, 10}}}, "24-70mm f/2.8", nullptr},
        {{{{50, 1}, {50, 1}, {14, 10}, {14, 10}}}, "50mm f/1.4", nullptr},
        {{{{18, 1}, {55, 1}, {35, 10}, {56, 10}}}, "18-55mm f/3.5-5.6", nullptr},
        {{{{24, 1}, {70, 1}, {0, 1}, {0, 1}}},
         "24-70mm f/0",
         "(24/1, 70/1, 0/1, 0/1) is incorrect: values cannot be infinty or zero."},
        {{{{24, 1}, {70, 1}, {4, 1}, {1, 0}}}, "24-70mm f/4-inf.", "cannot be infinty or zero."},
        {{{{70, 1}, {24, 1}, {28, 10}, {28, 10}}},
         "70-24mm f/2.8",
         "there must be: fmin (70/1) <= fmax (24/1), amin (28/10) <= amax (28/10)"},
        {{{{50, 1}, {50, 1}, {14, 10}, {28, 10}}},
         "50mm f/1.4-2.8",
         "aperture cannot be different (14/10 vs 28/10) when the focal length 50/1 is constant"},
    };
    for (const auto& [info, text, warning] : cases)
    {
        const VykTest::LogCapture log;
        EXPECT_EQ(LensInfo2Str(info), text);
        EXPECT_EQ(log.Lines().empty(), !warning) << text;
        EXPECT_TRUE(!warning || log.Contains(warning)) << text;
    }
    // A zero above or below the line makes a fraction count as zero, 5/0 included. One real value,
    // as 24/1 below, is enough for the info to count.
    EXPECT_TRUE(IsZeroLensInfo({{{5, 0}, {0, 1}, {0, 1}, {0, 0}}}));
    EXPECT_FALSE(IsZeroLensInfo({{{24, 1}, {0, 1}, {0, 1}, {0, 1}}}));
}

TEST(PhotoValues, FindsTheColourOfATemperature)
{
    const struct
    {
        // Outside 1000 to 25000 K the result stays at that of the nearer end, so 500 K gives the
        // colour of 1000 K. Between table points it is interpolated: at 6315 K x lies halfway
        // between 0.3412103, the x at 5143 K, and 0.30048278, about 0.3208.
        float kelvin, x, y;
    } cases[] = {
        {500, 0.65275604f, 0.3444569f},
        {1000, 0.65275604f, 0.3444569f},
        {5143, 0.3412103f, 0.34845075f},
        {6315, (0.3412103f + 0.30048278f) / 2, (0.34845075f + 0.31042266f) / 2},
        {25000, 0.25252154f, 0.2522222f},
        {30000, 0.25252154f, 0.2522222f},
    };
    for (const auto& [kelvin, expectedX, expectedY] : cases)
    {
        float x = 0;
        float y = 0;
        Temperature_To_CIEXY(kelvin, &x, &y);
        EXPECT_FLOAT_EQ(x, expectedX) << kelvin;
        EXPECT_FLOAT_EQ(y, expectedY) << kelvin;
    }
}
