/*
 * Tests how the white balances of a camera body are listed and printed. A fake body hands out
 * preset IDs from a vector that the test refills between calls, and it has values for a few of
 * them. ListWhiteBalances combines those answers with the white balance mode stored in the tags of
 * the image. Presets that are repeated or have no data also show in the captured log.
 */
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Exif/ExifStore.h>

#include "Metadata/Model/BodyWhiteBalances.h"
#include "Support/EmptyCameraBody.h"
#include "Support/LogCapture.h"

#include <sstream>

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;
using Vyk::Metadata::ListWhiteBalances;
using Vyk::Metadata::WhiteBalanceEntry;

namespace
{

/// Knows cloudy skies and flashes; other presets have no data.
class FakeBody : public VykTest::EmptyCameraBody
{
public:
    std::vector<StringPresetID> presets;
    bool knowsAsShot = true;

    // Stays at 4 whatever the vector holds: indices past the end of a shorter vector fail, and a
    // fifth preset is not asked for.
    int GetWBPresetCount() const override { return 4; }
    bool GetWBPresetStringID(int index, StringPresetID* preset, bool fromWBPresets) const override
    {
        if (fromWBPresets || index >= static_cast<int>(presets.size())) return false;
        *preset = presets[index];
        return true;
    }
    std::optional<WhiteBalanceInfo> GetWhiteBalanceInfo(const VYKExif*, StringPresetID preset) const override
    {
        if (preset == StringPresetID::Cloudy) return WhiteBalanceInfo{preset, 0, 6500, 10};
        if (preset == StringPresetID::Flash) return WhiteBalanceInfo{preset, 1, 6000, 2};
        if (preset == StringPresetID::AsShot && knowsAsShot) return WhiteBalanceInfo{preset, 2, 5000, 1};
        return std::nullopt;
    }
};

}  // namespace

TEST(WhiteBalanceEntries, ListEachPresetOnce)
{
    VYKExifLocal exif;
    exif.SetTagValue({9, 19}, static_cast<unsigned>(WBMode::Flash));
    const VykTest::LogCapture log;
    FakeBody body;
    using enum StringPresetID;

    // The preset that the camera was set to has the values of the image.
    body.presets = {Cloudy, Flash, Cloudy};
    // The fake body answers 6000 and 2 for Flash, so 5500 and 0 show that its values were not used
    // for the mode of the image.
    const WhiteBalanceEntry cloudy{"Cloudy", 6500, 10}, flash{"Flash", 5500, 0}, asShot{"AsShot", 5000, 1};
    EXPECT_THAT(ListWhiteBalances(body, exif), ElementsAre(cloudy, flash));
    // The second Cloudy, at index 2, is dropped and leaves one line in the log.
    EXPECT_THAT(log.Lines(), ElementsAre(HasSubstr("preset 1 / Cloudy duplidated in calibrated data")));

    body.presets = {Shade, Tungsten, Cloudy, Flash, Fluo};
    // Shade and Tungsten have no data and each fall back to AsShot, hence two equal entries. Fluo,
    // at index 4, lies past the count and adds none.
    EXPECT_THAT(ListWhiteBalances(body, exif), ElementsAre(asShot, asShot, cloudy, flash));
    body.knowsAsShot = false;
    // Without data for AsShot the fallback fails too, so both presets drop out.
    EXPECT_THAT(ListWhiteBalances(body, exif), ElementsAre(cloudy, flash));
    EXPECT_TRUE(log.Contains("Error getting WhiteBalanceInfo for preset AsShot"));
}

TEST(WhiteBalanceEntries, PrintAsText)
{
    std::ostringstream text;
    text << std::vector{WhiteBalanceEntry{"Cloudy", 6500, 10}};
    EXPECT_EQ(text.str(), "WhiteBalancePresets = {\n  { \"Cloudy\", 6500, 10 },\n}");
}
