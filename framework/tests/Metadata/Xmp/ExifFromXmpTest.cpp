/*
 * Turns XMP packets into Exif values and checks which source wins and what makes the translation
 * fail. Fill saves a packet to text and hands it over with the image size and an optional colour
 * profile, as a host would. Both tests read the Exif object and the captured log, because some bad
 * input is merely left out or reported while other input fails the call.
 */
#include <Vyk/Color/Profiles/ColorSpace.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Xmp/ExifFromXmp.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>

#include "Support/LogCapture.h"

#include <gtest/gtest.h>

using namespace Vyk;
using namespace Vyk::XmpNamespace;

namespace
{

// An empty profile is passed with size 0, which is logged but doesn't make the call fail.
bool Fill(Exif& exif, const XmpMeta& packet, unsigned int width, unsigned int height,
          const std::string& profile = {})
{
    const std::string text = packet.SaveToString();
    return XmpHelpers::CreateFakeExifFromBuffer(text.data(), static_cast<unsigned int>(text.size()),
                                                profile.data(), static_cast<unsigned int>(profile.size()),
                                                width, height, exif);
}

}  // namespace

TEST(ExifFromXmp, TranslatesThePacketAndTrustsTheSizeOfTheHost)
{
    VykTest::LogCapture log;
    XmpMeta packet;
    packet.SetProperty(kTiff, "Make", "Maker");
    packet.SetProperty(kExif, "FocalLength", "85/2");
    packet.SetProperty(kExif, "PixelXDimension", 6000);
    packet.SetProperty(kExif, "PixelYDimension", 4000);
    // Not a number, so its key is left out, yet the call succeeds.
    packet.SetProperty(kExif, "FocalLengthIn35mmFilm", "long");
    Exif exif;
    ASSERT_TRUE(Fill(exif, packet, 6000, 3000));
    EXPECT_EQ(exif.GetValue("0:271"), Value("Maker"));
    // 85/2 is stored as the quotient 42.5, under two keys.
    EXPECT_EQ(exif.GetValue(Exif::kMetaDataFocalLengthKey), Value(42.5));
    EXPECT_EQ(exif.GetValue(Exif::kMetaDataVykFocalLengthKey), Value(42.5));
    EXPECT_FALSE(exif.HasKey(Exif::kMetaDataExifFocalLengthIn35mmFilmKey));
    for (const char* key : kImageWidthKeys)
        EXPECT_EQ(exif.GetValue(key).AsInt(), 6000) << key;
    for (const char* key : kImageHeightKeys)
        EXPECT_EQ(exif.GetValue(key).AsInt(), 3000) << key;
    // Only the height differs, 3000 against 4000, so the width must not be reported.
    EXPECT_TRUE(log.Contains("user image height 3000 and xmp one 4000 do not match, using user one"));
    EXPECT_FALSE(log.Contains("user image width"));
    EXPECT_TRUE(log.Contains("no ICC profile data available"));

    // Without a slash this is no fraction, and unlike the bad value above it fails the whole call.
    packet.SetProperty(kExif, "FocalLength", "50");
    EXPECT_FALSE(Fill(exif, packet, 1, 1));
    EXPECT_TRUE(log.Contains("bad rational data for xmp key http://ns.adobe.com/exif/1.0/:FocalLength"));
}

TEST(ExifFromXmp, EmbedsTheProfile)
{
    VykTest::LogCapture log;
    const ByteArray profile = ColorSpace::AdobeRGBColorSpace().GetICCProfileData();
    Exif exif;
    // The width is one more than the largest 32-bit int. It is stored as 0 rather than as a
    // negative number, and the call still succeeds.
    ASSERT_TRUE(Fill(exif, XmpMeta(), 0x80000000, 2, {profile.begin(), profile.end()}));
    EXPECT_TRUE(exif.HasKey(Exif::kMetaDataICCProfile));
    EXPECT_EQ(exif.GetValue(Exif::kMetaDataVykImageWidthKey).AsInt(), 0);

    // Shared by the four failing calls below, so the final count shows that none of them left
    // anything behind, be it for a bad profile, a null or empty buffer, or text that can't be
    // parsed.
    Exif untouched;
    EXPECT_FALSE(Fill(untouched, XmpMeta(), 1, 1, "no profile"));
    EXPECT_TRUE(log.Contains("error setting ICC profile from buffer of size 10"));
    EXPECT_FALSE(XmpHelpers::CreateFakeExifFromBuffer(nullptr, 5, nullptr, 0, 1, 1, untouched));
    EXPECT_FALSE(XmpHelpers::CreateFakeExifFromBuffer("x", 0, nullptr, 0, 1, 1, untouched));
    EXPECT_FALSE(XmpHelpers::CreateFakeExifFromBuffer("<x:", 3, nullptr, 0, 1, 1, untouched));
    EXPECT_EQ(untouched.GetCount(), 0u);
}
