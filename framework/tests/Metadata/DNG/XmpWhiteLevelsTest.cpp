/*
 * Checks that white levels are read from XMP properties and that failures leave the right trace in
 * the log.
 */
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/DNG/XmpWhiteLevels.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>

#include "Support/LogCapture.h"

#include <gmock/gmock.h>

using namespace Vyk;

TEST(XmpWhiteLevels, AreReadFromOurOwnNamespace)
{
    const VykTest::LogCapture log;
    XmpMeta xmp;
    std::int16_t level = 7;
    EXPECT_EQ(GetAdobeWhiteLevelFromXMP(xmp), std::nullopt);
    EXPECT_FALSE(GetVykWhiteLevel(xmp, level));
    // A missing property is an ordinary case and is not logged.
    EXPECT_TRUE(log.Lines().empty());

    xmp.SetProperty(XmpNamespace::kVyk, "AdobeWhiteLevel", 16383);
    // A property that exists but holds no number fails with a message.
    xmp.SetProperty(XmpNamespace::kVyk, "WhiteLevel", "high");
    EXPECT_EQ(GetAdobeWhiteLevelFromXMP(xmp), 16383);
    EXPECT_FALSE(GetVykWhiteLevel(xmp, level));
    EXPECT_TRUE(log.Contains("Failed to get Vyk:WhiteLevel tag from XMP data."));
    xmp.SetProperty(XmpNamespace::kVyk, "WhiteLevel", 4095);
    EXPECT_TRUE(GetVykWhiteLevel(xmp, level));
    EXPECT_EQ(level, 4095);
}
