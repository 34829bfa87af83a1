/*
 * Checks two translations between packed metadata and XMP: the flash number, which is spread over
 * separate properties and put together again, and the lens description, a text of four fractions.
 * Missing data gives no value, and malformed lens text also leaves a warning.
 */
#include <Vyk/Metadata/Xmp/FlashAndLens.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>
#include <Vyk/Metadata/Xmp/XmpSchema.h>

#include "Support/LogCapture.h"

#include <gtest/gtest.h>

using namespace Vyk;

TEST(FlashAndLens, EveryFlashValueSurvivesThePacket)
{
    const VykTest::LogCapture log;
    EXPECT_FALSE(Metadata::GetExifFlashValueFromXmp(XMP::FullSchema()));
    for (const int value : {0, 0x19, 0x20, 0x4F, 0x7F})
    {
        XmpMeta packet;
        // Bit 7 is set on purpose and must be dropped: 0x99 is written and 0x19 comes back.
        ASSERT_TRUE(Metadata::SetExifFlashValueToXmp(packet, static_cast<std::uint16_t>(value | 0x80)));
        EXPECT_EQ(Metadata::GetExifFlashValueFromXmp(*packet.GetXMPSchema()), value);
    }
    XMP::FullSchema schema;
    // The two true flags give 0x01 and 0x40, the 1 gives 0x08 and the 3 gives 0x06, together 0x4F.
    schema.exif.exif_Flash = XMP::Flash{true, false, 1, true, 3};
    EXPECT_EQ(Metadata::GetExifFlashValueFromXmp(schema), 0x4F);
}

TEST(FlashAndLens, ReadsFourFractionsAsLens)
{
    VykTest::LogCapture log;
    XmpMeta packet;
    EXPECT_FALSE(GetXmpLensInfo(packet));
    EXPECT_TRUE(log.Lines().empty());

    // Double spaces are allowed and fractions are reduced, 35/10 to 7/2, but 0/0 is kept as it is.
    packet.SetProperty(XmpNamespace::kAux, "LensInfo", "180/10  550/10 35/10 0/0");
    EXPECT_EQ(GetXmpLensInfo(packet), (LensInfo{{{18, 1}, {55, 1}, {7, 2}, {0, 0}}}));

    // Too few parts quote the whole text, a bad part just itself. The last numerator is too large
    // for 32 bits.
    const std::pair<const char*, const char*> cases[] = {
        {"18/1 55/1 35/10", "Failed to split LensInfo tag 18/1 55/1 35/10"},
        {"18 55/1 35/10 56/10", "Failed to read rational value 18"},
        {"18/1 -55/1 35/10 56/10", "Failed to read rational value -55/1"},
        {"18/1 55/1 35/10 99999999999/1", "Failed to read rational value 99999999999/1"},
    };
    for (const auto& [text, message] : cases)
    {
        packet.SetProperty(XmpNamespace::kAux, "LensInfo", text);
        EXPECT_FALSE(GetXmpLensInfo(packet)) << text;
        EXPECT_TRUE(log.Contains("WARNING Vyk::GetXmpLensInfo: " + std::string(message))) << text;
    }
}
