/*
 * Splits the Photoshop resources at 0:34377 into tags and joins them again, checking that nothing
 * is lost on the way. ParseAdobeIRB stores the data of a resource under its number and remembers
 * its type. DumpAdobeIRB needs that type and puts the current tag values back among the names,
 * order and unread bytes of the block. Most checks therefore parse, change a tag and compare the
 * result of Dump.
 */
#include <Vyk/Metadata/Iptc/PhotoshopBlocks.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Metadata/Iptc/IptcBytes.h"
#include "Metadata/Iptc/UnreadIptc.h"
#include "Support/LogCapture.h"

#include <gtest/gtest.h>

using namespace VykTest;

namespace
{

// The size is passed along because the bytes contain zeros, which would end a plain C string.
std::string Dump(const VYKExif& exif)
{
    VYKMutableStreamBuffer stream;
    EXPECT_TRUE(DumpAdobeIRB(exif, stream));
    return {static_cast<const char*>(stream.GetBuffer()), stream.GetSize()};
}

}  // namespace

TEST(PhotoshopBlocks, AChangeKeepsNamesOrderAndAllOtherResources)
{
    // Covers what is easily lost: a name, a resource without data, a number used twice (1005) and
    // types other than 8BIM.
    const std::string path = Resource(2000, "curve", "Path 1");
    const std::string empty = Resource(1036, "", "nothing");
    const std::string first = Resource(1005, "old resolution");
    const std::string foreign = Resource(1500, "x", "", "PHUT") + Resource(7000, "y", "", "MeSa");
    const std::string last = Resource(1005, "resolution");

    LogCapture log;
    VYKExifLocal exif;
    SetBytes(exif, "0:34377", path + empty + first + Resource(1028, "iptc!") + foreign + last);
    ASSERT_TRUE(ParseAdobeIRB(&exif));
    EXPECT_TRUE(log.Contains("Failed to store Adobe IRB type for subtag 1005 as it has existed."));
    EXPECT_EQ(GetBytes(exif, "0:34377:1028"), "iptc!");
    // The later of two equal numbers gives the tag its value. While the tag is unchanged, both
    // still come back with their own data.
    EXPECT_EQ(GetBytes(exif, "0:34377:1005"), "resolution");
    EXPECT_EQ(Dump(exif), GetBytes(exif, "0:34377"));

    SetBytes(exif, "0:34377:1028", "new");
    // A number that is new to the block goes to the end, whereas the changed 1028 keeps its place.
    ASSERT_TRUE(InformationResourceBlock({kIrbType8BIM, 1061, {}, {'m', 'd'}}).SaveToExif(exif));
    EXPECT_EQ(Dump(exif),
              path + empty + first + Resource(1028, "new") + foreign + last + Resource(1061, "md"));

    // Not to be found in the older block either.
    exif.RemoveTag(VYKPropertyID("0:34377:1005"));
    // Tag and type are removed together. Parsing again then brings back neither of the two 1005
    // resources nor the old data of 1028.
    EXPECT_TRUE(RemoveIRBType(exif, 1005));
    EXPECT_TRUE(ParseAdobeIRB(&exif));
    EXPECT_EQ(Dump(exif), path + empty + Resource(1028, "new") + foreign + Resource(1061, "md"));
}

TEST(PhotoshopBlocks, TheSoundBlocksBeforeADamagedOneAreRead)
{
    const std::string good = Resource(1028, "iptc");
    // In order: too short for a type, an unknown type (the number is "8BIX" read as big-endian),
    // one of two data bytes missing, and a size far beyond the end. Offset 16 is where the damaged
    // block starts, after 12 bytes of header and 4 of data in the good one.
    const std::pair<std::string, const char*> cases[] = {
        {std::string(1, '\0'), "Failed to read value from stream"},
        {Resource(1, "a", "", "8BIX"), "Unexpected IRB type: 943868248"},
        {Resource(1, "ab").substr(0, 13), "Failed to read value from stream"},
        {"8BIM" + std::string(4, '\0') + "\xFF\xFF\xFF\xFF", "IRB stream offset is: 16"},
    };
    for (const auto& [rest, message] : cases)
    {
        LogCapture log;
        VYKExifLocal exif;
        SetBytes(exif, "0:34377", good + rest);
        EXPECT_FALSE(ParseAdobeIRB(&exif));
        EXPECT_TRUE(log.Contains(message)) << message;
        EXPECT_TRUE(log.Contains("Failed to parse IRB data."));
        EXPECT_EQ(GetBytes(exif, "0:34377:1028"), "iptc");
        // The unread rest is written back as it was, with or without a change before it.
        EXPECT_EQ(Dump(exif), good + rest);
        SetBytes(exif, "0:34377:1028", "new");
        EXPECT_EQ(Dump(exif), Resource(1028, "new") + rest);

        RemoveUnreadResources(exif);
        // The raw block still holds "iptc", since a changed tag reaches the bytes only through a
        // dump.
        EXPECT_EQ(GetBytes(exif, "0:34377"), good);
    }
}

TEST(PhotoshopBlocks, PaddingMayBeMissing)
{
    const std::string odd = Resource(1028, "odd");
    VYKExifLocal exif;
    // Three data bytes call for one of padding. Without it the second block starts at an odd
    // position, 15.
    SetBytes(exif, "0:34377", odd.substr(0, odd.size() - 1) + odd.substr(0, odd.size() - 1));
    EXPECT_TRUE(ParseAdobeIRB(&exif));
    EXPECT_EQ(GetBytes(exif, "0:34377:1028"), "odd");

    // An older block of the same number keeps no old value.
    SetBytes(exif, "0:34377:1028", "new");
    // Both blocks are written with the new value.
    EXPECT_EQ(Dump(exif), Resource(1028, "new") + Resource(1028, "new"));
}

TEST(PhotoshopBlocks, AResourceNumberHasOneType)
{
    LogCapture log;
    VYKExifLocal exif;
    const std::string bytes = Resource(7, "a") + Resource(7, "b", "", "DCSR") + Resource(8, "c");
    SetBytes(exif, "0:34377", bytes);
    // Unlike a damaged block, a conflict of types does not stop the reading: resource 8 behind it
    // is stored, though the result is false.
    EXPECT_FALSE(ParseAdobeIRB(&exif));
    EXPECT_TRUE(log.Contains("Failed to create Adobe subtag 7."));
    EXPECT_EQ(GetBytes(exif, "0:34377:7"), "a");
    EXPECT_EQ(Dump(exif), bytes);

    // The number is "DCSR"; the one in the message is "8BIM", the type that came first and stays.
    EXPECT_FALSE(StoreIRBType(exif, 7, 0x44435352));
    EXPECT_TRUE(log.Contains("as it has existed with type 943868237"));
    EXPECT_EQ(GetBytes(exif, "0:34377:8"), "c");
    EXPECT_TRUE(RemoveIRBType(exif, 7) && RemoveIRBType(exif, 8));
    // The tag with the types disappears along with its last entry.
    EXPECT_FALSE(exif.HasTag(VYKParsedID_AdobeRBTypes));

    // A tag set by hand has no remembered type, so the dump has to fail.
    SetBytes(exif, "0:34377:9", "of no type");
    VYKMutableStreamBuffer stream;
    EXPECT_FALSE(DumpAdobeIRB(exif, stream));
    EXPECT_TRUE(log.Contains("Failed to restore Adobe IRB type for subtag 9"));
}
