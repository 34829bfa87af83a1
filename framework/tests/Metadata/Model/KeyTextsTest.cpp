/*
 * Checks the tables that turn the numeric codes of tags into names, and the functions that lead
 * from a name back to its code. A code without a name gives an empty optional, whereas a tag that
 * has no table at all throws. Going back, an unknown name silently gives no code, except for the
 * exposure program, which falls back to 0 with a warning.
 */
#include <Vyk/Metadata/Model/KeyTexts.h>
#include <Vyk/Metadata/Query/WhiteBalanceMode.h>

#include "Support/LogCapture.h"

#include <gtest/gtest.h>

using namespace Vyk;

TEST(KeyTexts, NameTheCodesOfTags)
{
    using Metadata::TagId;
    struct Case
    {
        TagId tag;
        int code;
        std::optional<std::string> name;
    };
    // An empty name differs from no name: white balance 50 gives "", not nullopt. 65537 is 65536 +
    // 1, so it would pass for orientation 1 if it were cut to 16 bits.
    const Case cases[] = {
        {TagId::Flash, 8, "On"},
        {TagId::Flash, 2, std::nullopt},
        {TagId::MeteringMode, 1002, "SpotMeteringHighlights"},
        {TagId::MeteringMode, 7, std::nullopt},
        {TagId::Orientation, 6, "Rotate90CW"},
        {TagId::Orientation, 0, std::nullopt},
        {TagId::Orientation, 65537, std::nullopt},
        {TagId::ResolutionUnit, 3, "Centimeters"},
        {TagId::ResolutionUnit, 4, std::nullopt},
        {TagId::ExposureProgramLegacy, 11, "NightScene"},
        {TagId::ExposureProgramLegacy, -1, std::nullopt},
        {TagId::WhiteBalanceMode, 4, "Fluo"},
        {TagId::WhiteBalanceMode, 50, ""},
        {TagId::Colorspace, 65535, "Uncalibrated"},
        {TagId::Colorspace, 1, "sRGB IEC61966-2.1"},
        {TagId::Colorspace, 3, std::nullopt},
    };
    for (const Case& c : cases)
        EXPECT_EQ(Metadata::ConvertKeyTagValueToString(c.tag, c.code), c.name) << c.tag << ' ' << c.code;
    EXPECT_THROW(Metadata::ConvertKeyTagValueToString(TagId::Rating, 1), std::runtime_error);
}

TEST(KeyTexts, GoBackToCodes)
{
    VykTest::LogCapture log;
    // Codes without a name are skipped. The message may dereference the name because it is
    // evaluated only when the check fails, and then there is one.
    const auto goesBack = [](const std::optional<std::string>& name, const auto& toCode, int code) {
        EXPECT_TRUE(!name || toCode(*name) == code) << *name;
    };
    // The range goes beyond 1002, the highest metering code used above.
    for (int code = 0; code < 1100; ++code)
    {
        goesBack(ConvertFlashToString(code), ConvertFlashFromString, code);
        goesBack(ConvertMeteringModeToString(code), ConvertMeteringModeFromString, code);
        goesBack(ConvertOrientationToString(code), ConvertOrientationFromString, code);
        goesBack(ConvertExposureProgramToString(code), ConvertExposureFromString, code);
    }
    // Names are compared with their case, so "on" is not "On".
    EXPECT_FALSE(ConvertFlashFromString("on") || ConvertMeteringModeFromString("") ||
                 ConvertOrientationFromString("rotate180"));
    // Has to stand before the next call, which logs a warning.
    EXPECT_TRUE(log.Lines().empty());
    EXPECT_EQ(ConvertExposureFromString("Program"), 0);
    EXPECT_TRUE(
        log.Contains("WARNING Vyk::ConvertExposureFromString:202 unknown ExposureProgram obtained Program"));
}
