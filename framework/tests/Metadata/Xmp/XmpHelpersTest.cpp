/*
 * Checks the helpers that keep colour label, rating, orientation and camera raw settings in an
 * XmpMeta. The tests store a value through a helper, or plant it with SetProperty, and read it
 * back, so that both the stored form and its interpretation are fixed. Planting is how values get
 * in that the setters refuse.
 */
#include <Vyk/Foundation/Geometry/ImageOrientation.h>
#include <Vyk/Foundation/Values/ValueArray.h>
#include <Vyk/Metadata/Xmp/XmpHelpers.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>

#include "Support/LogCapture.h"

#include <sstream>
#include <stdexcept>

#include <gtest/gtest.h>

using namespace Vyk;
using namespace Vyk::XmpHelpers;
using namespace Vyk::XmpNamespace;

TEST(XmpHelpersTest, ColorLabelsAreStoredByName)
{
    XmpMeta packet;
    EXPECT_TRUE(SetColorLabel(packet, ColorLabel::None));
    for (int i = 1; i <= 5; ++i)
    {
        EXPECT_TRUE(SetColorLabel(packet, static_cast<ColorLabel>(i)));
        EXPECT_EQ(GetColorLabel(packet), static_cast<ColorLabel>(i));
    }
    // Matching is exact, so a trailing blank is enough to make "Red " unknown. An unknown text
    // reads as None and is no error.
    for (const char* text : {"purple", "Red ", "Orange", "None"})
    {
        packet.SetProperty(kXmp, "Label", text);
        EXPECT_EQ(GetColorLabel(packet), ColorLabel::None);
    }
    // None is expressed by the absence of the property, so this also removes the text left by the
    // loop.
    EXPECT_TRUE(SetColorLabel(packet, ColorLabel::None));
    EXPECT_FALSE(packet.DoesPropertyExist(kXmp, "Label"));
    EXPECT_THROW(SetColorLabel(packet, static_cast<ColorLabel>(6)), std::out_of_range);

    std::ostringstream text;
    text << ColorLabel::Green << ' ' << static_cast<ColorLabel>(6);
    EXPECT_EQ(text.str(), "Green IMPOSSIBLE");
}

TEST(XmpHelpersTest, ARatingReplacesThoseOfOtherNamespaces)
{
    VykTest::LogCapture log;
    XmpMeta packet;
    EXPECT_EQ(GetRating(packet), 0);
    packet.SetProperty(kMicrosoftPhoto, "Rating", 99);
    packet.SetProperty(kMicrosoftPhotoLegacy, "Rating", 99);
    // The second call runs because the first returns false. Refused ratings must leave the planted
    // ones alone, which the namespace check below confirms.
    EXPECT_FALSE(SetRating(packet, 6) || SetRating(packet, -2));
    EXPECT_TRUE(log.Contains("invalid rating given (-2), must be in range [-1, 5]"));
    EXPECT_TRUE(packet.UsesNameSpace(kMicrosoftPhoto));
    EXPECT_TRUE(SetRating(packet, -1));
    EXPECT_EQ(GetRating(packet), -1);
    EXPECT_FALSE(packet.UsesNameSpace(kMicrosoftPhoto) || packet.UsesNameSpace(kMicrosoftPhotoLegacy));
    // Reading does not enforce the range of SetRating: 9 comes back as 9.
    packet.SetProperty(kXmp, "Rating", 9);
    EXPECT_EQ(GetRating(packet), 9);
}

TEST(XmpHelpersTest, OrientationsAreStoredAsTheirCode)
{
    VykTest::LogCapture log;
    XmpMeta packet;
    EXPECT_EQ(GetOrientation(packet), ImageOrientation());
    EXPECT_TRUE(SetOrientation(packet, ImageOrientation(1)));
    EXPECT_EQ(GetOrientation(packet), ImageOrientation(1));
    // Codes end at 8, so 9 reads as the default orientation.
    packet.SetProperty(kTiff, "Orientation", 9);
    EXPECT_EQ(GetOrientation(packet), ImageOrientation());
}

TEST(XmpHelpersTest, CameraRawSettingsAreRemovedOrMarkedAsApplied)
{
    XmpMeta packet;
    packet.SetProperty(kXmp, "Rating", 3);
    // Without camera raw settings there is nothing to mark, which gives false, whereas removing
    // them still succeeds.
    EXPECT_FALSE(MarkRawCorrectionsAsApplied(packet));
    EXPECT_TRUE(RemoveCameraRawSettings(packet));

    packet.SetProperty(kCrs, "Exposure2012", "+0.50");
    packet.SetProperty(kCrs, "ToneCurve", ValueArray().Append("0, 0").Append("255, 255"));
    EXPECT_TRUE(MarkRawCorrectionsAsApplied(packet));
    Value applied = false;
    EXPECT_TRUE(packet.GetProperty(kCrs, "AlreadyApplied", applied) && applied.AsBool());
    EXPECT_TRUE(packet.DoesPropertyExist(kCrs, "ToneCurve[2]"));

    EXPECT_TRUE(RemoveCameraRawSettings(packet));
    EXPECT_FALSE(packet.UsesNameSpace(kCrs));
    EXPECT_EQ(GetRating(packet), 3);
}
