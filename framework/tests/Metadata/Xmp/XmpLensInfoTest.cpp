/*
 * Checks that GetXmpLensInfo turns a text of four fractions into a LensInfo, and that it returns
 * nothing and logs the reason when the text is malformed.
 */
#include <Vyk/Metadata/Xmp/XmpLensInfo.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>

#include "Support/LogCapture.h"

#include <gtest/gtest.h>

using namespace Vyk;

TEST(XmpLensInfo, ReadsFourFractionsAsLens)
{
    VykTest::LogCapture log;
    XmpMeta packet;
    EXPECT_FALSE(GetXmpLensInfo(packet));
    EXPECT_TRUE(log.Lines().empty());

    // The double blank counts as one separator. 180/10 equals 18/1 and 35/10 equals 7/2, while 0/0
    // is accepted as it stands.
    packet.SetProperty(XmpNamespace::kAux, "LensInfo", "180/10  550/10 35/10 0/0");
    EXPECT_EQ(GetXmpLensInfo(packet), (LensInfo{{{18, 1}, {55, 1}, {7, 2}, {0, 0}}}));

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
        EXPECT_TRUE(log.Contains("INFO Vyk::GetXmpLensInfo: " + std::string(message))) << text;
    }
}
