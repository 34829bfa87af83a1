/*
 * Checks the shared map that links EXIF keys to value types and XMP properties: which keys and
 * matches it lists, and what a lookup yields for known, unknown and malformed keys. Both tests
 * read the one map from GetTheMap() and leave it unchanged.
 */
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Exif/ExifMap.h>
#include <Vyk/Metadata/Xmp/XmpNamespaces.h>

#include "Support/LogCapture.h"

#include <gtest/gtest.h>

using Vyk::ExifMap;

TEST(ExifMap, KnowsTypesAndXmpProperties)
{
    const ExifMap& map = ExifMap::GetTheMap();
    const std::set<std::string> keys = map.GetAllSupportedKeys();
    EXPECT_EQ(keys.size(), 279u);
    EXPECT_FALSE(keys.contains("D:29"));
    for (const char* key :
         {Vyk::Exif::kMetaDataModelKey, Vyk::Exif::kMetaDataExifGPSHPositioningErrorKey,
          Vyk::Exif::kMetaDataVykDNGMakerNoteConnectProcessingKey,
          Vyk::Exif::kMetaDataVykPrivateMeteringModeKey, Vyk::Exif::kMetaDataMakernoteIgnoredTags})
        EXPECT_TRUE(keys.contains(key)) << key;

    const auto matches = map.GetAllSupportedXmpMatches();
    ASSERT_EQ(matches.size(), 14u);
    EXPECT_EQ(matches.begin()->key, "0:256");
    EXPECT_EQ(matches.rbegin()->key, "E:41989");

    const auto* entry = map.FindEntry(VYKPropertyID("0:34377:1028:2:25"));
    ASSERT_TRUE(entry);
    EXPECT_EQ(entry->type, 2);
    EXPECT_EQ(map.FindEntry({0, 9999}), nullptr);
    // The full path 0:34665:33437 comes back in its short form, and a path without a known key
    // gives an empty string, not null.
    EXPECT_STREQ(Vyk::GetExifKeyName({0, 34665, 33437}), "E:33437");
    EXPECT_STREQ(Vyk::GetExifKeyName({9, 999}), "");
}

TEST(ExifMap, LogsKnownTagsWithoutXmpProperty)
{
    const VykTest::LogCapture log;
    const ExifMap& map = ExifMap::GetTheMap();
    Vyk::XmpMatch match;
    EXPECT_TRUE(map.GetXmpMatch("0:271", match));
    EXPECT_EQ(ToString(match), "http://ns.adobe.com/tiff/1.0/:Make");
    EXPECT_FALSE(map.GetXmpMatch("0:9999", match));
    EXPECT_FALSE(map.GetXmpMatch("foo", match));
    EXPECT_TRUE(log.Lines().empty());
    // 0:270 is a known tag without an XMP property, so it fails with a warning, while the two
    // failures above stay silent. A failed lookup leaves match as the last success filled it.
    EXPECT_FALSE(map.GetXmpMatch("0:270", match));
    EXPECT_EQ(log.Lines().at(0), "WARNING Unknown Xmp match for EXIF key 0:270");
    EXPECT_EQ(match.property, "Make");
}
