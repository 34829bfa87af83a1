/*
 * Checks that white balance modes and presets turn into names and back, that other texts are
 * refused, and that modes without a preset of their own become ManualTemp.
 */
#include <Vyk/Cameras/ICameraBody.h>

#include <gtest/gtest.h>

TEST(WhiteBalanceNames, ModesAndPresetsHaveNames)
{
    // Runs past both ends of each range, so unnamed numbers are tried too. Modes 0 to 24 and 100
    // have names, as do presets -2 and 0 to 15.
    for (int number = -3; number <= 101; ++number)
    {
        const std::string mode = ICameraBody::WBModeToString(WBMode{number});
        EXPECT_EQ(mode.empty(), number < 0 || (number > 24 && number != 100)) << number;
        EXPECT_TRUE(mode.empty() || ICameraBody::StringToWBMode(mode) == WBMode{number});

        const std::string preset = ICameraBody::StringPresetIDToString(StringPresetID{number});
        EXPECT_EQ(preset.empty(), number < -2 || number == -1 || number > 15) << number;
        EXPECT_TRUE(preset.empty() || ICameraBody::StringToStringPresetID(preset) == StringPresetID{number});
    }
    EXPECT_EQ(ICameraBody::WBModeToString(WBMode{20}), "ColorTemperatureEnhancement");
    EXPECT_EQ(ICameraBody::StringPresetIDToString(StringPresetID{9}), "WhiteFluo");
    EXPECT_EQ(ICameraBody::GetWhiteBalancePresetIdentifiers().size(), 27);
}

TEST(WhiteBalanceNames, OtherTextsNameNothing)
{
    EXPECT_EQ(ICameraBody::StringToWBMode("AsShot"), std::nullopt);
    EXPECT_EQ(ICameraBody::StringToStringPresetID("Auto"), StringPresetID::None);
    // Names match exactly: neither a small first letter nor a leading space is forgiven.
    for (const char* text : {"", "daylight", " Daylight"})
    {
        EXPECT_EQ(ICameraBody::StringToWBMode(text), std::nullopt);
        EXPECT_EQ(ICameraBody::StringToStringPresetID(text), StringPresetID::None);
    }
}

TEST(WhiteBalanceNames, EveryModeHasAPreset)
{
    EXPECT_EQ(ICameraBody::WBMode_to_StringPresetID(WBMode::Daylight), StringPresetID::Daylight);
    EXPECT_EQ(ICameraBody::WBMode_to_StringPresetID(WBMode::Underwater), StringPresetID::Underwater);
    // Mode 25 has no name, yet it still gets a preset.
    for (const int mode : {0, 7, 8, 18, 19, 21, 24, 25, 100})
        EXPECT_EQ(ICameraBody::WBMode_to_StringPresetID(WBMode{mode}), StringPresetID::ManualTemp) << mode;
}
