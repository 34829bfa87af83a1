/*
 * Checks that the Exif flash number survives its split into XMP fields and back, and that a schema
 * without flash gives no number.
 */
#include <Vyk/Metadata/Xmp/XmpFlash.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>
#include <Vyk/Metadata/Xmp/XmpSchema.h>

#include "Support/LogCapture.h"

#include <gtest/gtest.h>

using namespace Vyk;

TEST(XmpFlash, EveryFlashValueSurvivesThePacket)
{
    const VykTest::LogCapture log;
    EXPECT_FALSE(Metadata::GetExifFlashValueFromXmp(XMP::FullSchema()));
    for (const int value : {0, 0x19, 0x20, 0x4F, 0x7F})
    {
        XmpMeta packet;
        // The top bit is set on purpose and does not come back: 0x19 goes in as 0x99 and returns
        // as 0x19.
        ASSERT_TRUE(Metadata::SetExifFlashValueToXmp(packet, static_cast<std::uint16_t>(value | 0x80)));
        EXPECT_EQ(Metadata::GetExifFlashValueFromXmp(*packet.GetXMPSchema()), value);
    }
    XMP::FullSchema schema;
    schema.exif.exif_Flash = XMP::Flash{true, false, 1, true, 3};
    // The fields add up as 1 + (3 << 1) + (1 << 3) + (1 << 6) = 79, which is 0x4F.
    EXPECT_EQ(Metadata::GetExifFlashValueFromXmp(schema), 0x4F);
}
