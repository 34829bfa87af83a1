/*
 * Checks how a white balance mode is found from numeric EXIF codes, private tags and XMP
 * properties. The first test covers the two code converters on their own. The others call
 * GetWbModeFromExifXmpOrDefault, which asks its sources in turn and moves on when one has no
 * usable answer, so the rows are built to set two sources against each other.
 */
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Exif/TagSetters.h>
#include <Vyk/Metadata/Query/WhiteBalanceMode.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>

#include "Support/LogCapture.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;

TEST(WhiteBalanceMode, ExifCodesNameTheLight)
{
    struct Case
    {
        unsigned int lightSource;
        std::optional<WBMode> mode;
    };
    const Case cases[] = {{0, std::nullopt},
                          {1, WBMode::Daylight},
                          {2, WBMode::Fluo},
                          {3, WBMode::Tungsten},
                          {4, WBMode::Flash},
                          {6, std::nullopt},
                          {9, WBMode::FineWeather},
                          {10, WBMode::Cloudy},
                          {11, WBMode::Shade},
                          {12, WBMode::DaylightFluo},
                          {13, WBMode::DayWhiteFluo},
                          {14, WBMode::CoolWhiteFluo},
                          {15, WBMode::WhiteFluo},
                          {16, WBMode::WarmWhiteFluo},
                          {17, WBMode::Auto},
                          {23, WBMode::Auto},
                          {24, WBMode::ISOStudioTungsten},
                          {25, std::nullopt},
                          {255, WBMode::Custom},
                          {65535, WBMode::Custom}};
    const VykTest::LogCapture log;
    for (const Case& c : cases)
        EXPECT_EQ(ConvertFromExifLightSourceToWBMode(c.lightSource), c.mode) << c.lightSource;
    // As many lines as there are codes without a mode in the table: 0, 6 and 25.
    EXPECT_EQ(log.Lines().size(), 3);
    EXPECT_EQ(ConvertFromExifWhiteBalanceToWBMode(1), WBMode::ManualTemp);
    EXPECT_EQ(ConvertFromExifWhiteBalanceToWBMode(2), std::nullopt);
}

TEST(WhiteBalanceMode, EachSourceHasItsTurn)
{
    // Marks a tag that is not to be written. Zero cannot serve, since 0 is a real value for the
    // recorded mode and the light source.
    constexpr int kNone = -1;
    struct Case
    {
        int recorded;
        int lightSource;
        int whiteBalance;
        const char* cameraRaw;
        bool isRaw;
        std::optional<WBMode> mode;
    };
    // A recorded 24 beats the light source, while 100 is passed over. Light source 1 beats
    // "Cloudy", but 17, which means Auto, gives way to "Daylight" and counts only when nothing
    // better follows; a recorded 0 behaves alike. The white balance tag needs a light source
    // beside it: with 0 it gives ManualTemp, without one nothing. Names are case-sensitive. A raw
    // image with no source at all ends as Custom.
    const Case cases[] = {
        {24, 1, kNone, nullptr, true, WBMode::MultiAuto},
        {100, 1, kNone, "Cloudy", true, WBMode::Daylight},
        {kNone, 0, 1, nullptr, false, WBMode::ManualTemp},
        {kNone, kNone, 1, nullptr, false, std::nullopt},
        {kNone, kNone, kNone, "As Shot", false, WBMode::ManualTemp},
        {kNone, kNone, kNone, "as shot", false, std::nullopt},
        {kNone, 17, kNone, "Daylight", true, WBMode::Daylight},
        {0, kNone, kNone, "Flash", true, WBMode::Flash},
        {0, kNone, kNone, nullptr, true, WBMode::Auto},
        {kNone, 17, kNone, nullptr, true, WBMode::Auto},
        {kNone, kNone, kNone, nullptr, true, WBMode::Custom},
    };
    const VykTest::LogCapture log;
    for (const Case& c : cases)
    {
        VYKExifLocal exif;
        if (c.recorded != kNone) exif.SetTagValue({9, 19}, c.recorded);
        if (c.isRaw) exif.SetTagValue({9, 6}, 16U);
        // The cast turns kNone into 65535, itself a code for Custom, so the test on c.lightSource
        // must guard the write.
        const auto lightSource = static_cast<std::uint16_t>(c.lightSource);
        if (c.lightSource != kNone)
            AddValueToExif(exif, Vyk::kExifDirectory + 37384, &lightSource, 1, "light");
        if (c.whiteBalance != kNone) exif.SetTagValue(Vyk::kExifDirectory + 41987, c.whiteBalance);
        Vyk::XmpMeta xmp;
        if (c.cameraRaw) xmp.SetProperty(Vyk::XmpNamespace::kCrs, "WhiteBalance", c.cameraRaw);
        // Prints the index of the failing row.
        EXPECT_EQ(GetWbModeFromExifXmpOrDefault(xmp, exif), c.mode) << &c - cases;
    }
}

TEST(WhiteBalanceMode, XmpHasTheExifCodesToo)
{
    const VykTest::LogCapture log;
    const VYKExifLocal exif;
    Vyk::XmpMeta xmp;
    xmp.SetProperty(Vyk::XmpNamespace::kCrs, "WhiteBalance", "Cloudy");
    // Unlike the EXIF tag, the XMP white balance works without a light source, and it goes before
    // the Camera Raw name.
    xmp.SetProperty(Vyk::XmpNamespace::kExif, "WhiteBalance", "1");
    EXPECT_EQ(GetWbModeFromExifXmpOrDefault(xmp, exif), WBMode::ManualTemp);
    // The number is read despite the leading blank and the trailing word; 11 is Shade and outranks
    // the white balance still present.
    xmp.SetProperty(Vyk::XmpNamespace::kExif, "LightSource", " 11 shade");
    EXPECT_EQ(GetWbModeFromExifXmpOrDefault(xmp, exif), WBMode::Shade);
}
