/*
 * Exercises the tree of EXIF items behind VYKExif: the order of a walk, replacing and removing
 * items, sharing between handles, merging, single copies and the maker note. The helpers pass raw
 * bytes as strings and list visited paths as text, so a test can compare a whole tree at once. A
 * VYKExifLocal starts with a tree of its own, whereas a plain VYKExif has none until it is
 * assigned or copied into.
 */
#include <Vyk/Foundation/Errors/Exceptions.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Exif/ExifStore.h>

#include "Support/LogCapture.h"

#include <cstring>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using testing::ElementsAre;

namespace
{

void Set(VYKExif& exif, const std::string& path, std::uint16_t type, const std::string& bytes)
{
    ASSERT_TRUE(exif.SetRawTagValue(VYKPropertyID(path), type, {bytes.begin(), bytes.end()}));
}

std::string Get(const VYKExif& exif, const std::string& path)
{
    const std::vector<signed char> bytes = exif.GetRawTagValue(VYKPropertyID(path));
    return {bytes.begin(), bytes.end()};
}

std::vector<std::string> Tags(const VYKExif& exif, VYKExif::EnumerateScope scope = VYKExif::kAllTags)
{
    std::vector<std::string> tags;
    // EnumerateTags returns true only if the visitor never stopped it, so this also checks that
    // the walk reached its end.
    EXPECT_TRUE(exif.EnumerateTags(scope, [&](const VYKPropertyID& path, const VYKExif&) {
        tags.push_back(path.ToString());
        return true;
    }));
    return tags;
}

std::uint32_t CountWithoutPrivate(const VYKExif& exif)
{
    // Starts at 99 so that a call which succeeds without writing the count shows up.
    std::uint32_t count = 99;
    EXPECT_TRUE(VYKExif_GetPropertyItemsCount(&exif, &count, true));
    return count;
}

}  // namespace

TEST(ExifStore, VisitsTagsInOrderBelowTheirDirectories)
{
    VYKExifLocal exif;
    EXPECT_EQ(exif.GetPropertyItemsCount(), 0u);
    EXPECT_TRUE(exif.HasTag({}));
    Set(exif, "E:37500", 7, "note");
    Set(exif, "M:2", 1, "b");
    Set(exif, "M:1", 1, "a");
    Set(exif, "E:33437", 1, "f");
    Set(exif, "0:271", 2, "m");

    // The items were set out of order, yet the walk goes by path. 0 and 0:34665 appear although
    // nothing set them, because an item brings the directories above it into being.
    EXPECT_THAT(Tags(exif), ElementsAre("0", "0:271", "0:34665", "E:33437", "E:37500", "M:1", "M:2"));
    EXPECT_THAT(Tags(exif, VYKExif::kWithoutMakerNoteTags),
                ElementsAre("0", "0:271", "0:34665", "E:33437", "E:37500"));
    EXPECT_THAT(Tags(exif, VYKExif::kMakerNoteTags), ElementsAre("M:1", "M:2"));
    // The five are the items of the walk without maker note tags, directories included.
    EXPECT_EQ(CountWithoutPrivate(exif), 5u);

    int visited = 0;
    // The visitor returns false on its third call, which ends the walk at once and becomes the
    // result.
    EXPECT_FALSE(exif.EnumerateTags(VYKExif::kAllTags,
                                    [&](const VYKPropertyID&, const VYKExif&) { return ++visited < 3; }));
    EXPECT_EQ(visited, 3);
}

TEST(ExifStore, ReplacesAndRemovesItemsWithOrWithoutWhatLiesBelow)
{
    VYKExifLocal exif;
    Set(exif, "0:330", 4, "abcd");
    Set(exif, "0:330:0:256", 4, "wide");
    // Setting an item again replaces its value but must keep the items below it.
    Set(exif, "0:330", 4, "efgh");
    EXPECT_EQ(Get(exif, "0:330"), "efgh");
    EXPECT_EQ(Get(exif, "0:330:0:256"), "wide");

    // With false only the item itself goes: 0:330 is no longer a tag, yet 0:330:0:256 can still be
    // read. RemoveTag below takes the whole branch.
    EXPECT_TRUE(VYKExif_RemovePropertyItem(&exif, {0, 330}, false));
    EXPECT_FALSE(exif.HasTag({0, 330}));
    EXPECT_EQ(Get(exif, "0:330:0:256"), "wide");
    EXPECT_TRUE(exif.RemoveTag({0, 330}));
    // Removing a path that is not there counts as success.
    EXPECT_TRUE(exif.RemoveTag({0, 330, 7}));
    EXPECT_THAT(Tags(exif), ElementsAre("0"));
}

TEST(ExifStore, HandlesShareATreeUntilTheLastIsGone)
{
    VYKExif copy;
    {
        VYKExifLocal owner;
        Set(owner, "0:271", 2, "maker");
        copy = owner;
        EXPECT_TRUE(copy.HasSameProperties(owner));
        // Destroying a handle only gives up its own hold on the tree, so copy can go on reading
        // it.
        EXPECT_TRUE(VYKExif_Destroy(&owner));
        EXPECT_FALSE(owner.IsValid());
    }
    EXPECT_EQ(Get(copy, "0:271"), "maker");
    // The tree moves to the returned handle, which leaves copy without one.
    const VYKExif released = copy.ReleaseExifData();
    EXPECT_FALSE(copy.IsValid());
    EXPECT_EQ(Get(released, "0:271"), "maker");
}

TEST(ExifStore, MergesAnotherStore)
{
    VYKExifLocal source;
    VYKExifLocal destination;
    Set(source, "0:271", 2, "new");
    Set(source, "D:24", 4, "body");
    Set(destination, "0:271", 2, "old");
    Set(destination, "0:272", 2, "model");
    Set(destination, "0:305", 2, "tool");

    // Counted with their directories both trees have four items: 0, 0:271, 9, D:24 against 0,
    // 0:271, 0:272, 0:305. The call still reports success.
    ASSERT_TRUE(VYKExif_Copy(&source, &destination, false));  // as many items: taken for the same
    EXPECT_EQ(Get(destination, "0:271"), "old");
    // With true the source is laid over the destination: 0:271 is overwritten, while 0:272 and
    // 0:305, which the source lacks, stay.
    ASSERT_TRUE(VYKExif_Copy(&source, &destination, true));
    EXPECT_THAT(Tags(destination), ElementsAre("0", "0:271", "0:272", "0:305", "9", "D:24"));
    EXPECT_EQ(Get(destination, "0:271"), "new");
    EXPECT_FALSE(source == destination);

    VYKExif copy;
    ASSERT_TRUE(VYKExif_Copy(&source, &copy, false));
    // HasSameProperties asks whether two handles share one tree, while == compares the contents.
    // The copy has a tree of its own, so a change to it ends the equality.
    EXPECT_FALSE(copy.HasSameProperties(source));
    EXPECT_TRUE(source == copy);
    Set(copy, "D:24", 4, "BODY");
    EXPECT_FALSE(source == copy);
}

TEST(ExifStore, CopiesItemsThatItHolds)
{
    const VykTest::LogCapture log;
    VYKExifLocal exif;
    Set(exif, "0:271", 2, "maker");
    const VYKPropertyItem* item = nullptr;
    ASSERT_TRUE(VYKExif_GetPropertyItemReference(&exif, {0, 271}, &item));
    // The item points into the very store being written, so its bytes must be taken over before
    // the old value is released.
    EXPECT_TRUE(VYKExif_SetPropertyItem(&exif, item));  // replaces itself
    EXPECT_TRUE(VYKExif_CopyPropertyItem(exif, {0, 271}, {1, 271}));
    EXPECT_EQ(Get(exif, "0:271"), "maker");
    EXPECT_EQ(Get(exif, "1:271"), "maker");

    VYKExifLocal other;
    EXPECT_TRUE(VYKExif_CopyPropertyItem(exif, other, {1, 271}));
    EXPECT_EQ(Get(other, "1:271"), "maker");
    EXPECT_FALSE(VYKExif_CopyPropertyItem(exif, other, {0, 272}));
    EXPECT_EQ(log.Lines().back(),
              "ERROR VYKExif_CopyPropertyItem: Failed to get property item reference 0:272.");
}

TEST(ExifStore, ShowsElementsOfMakerNoteArrays)
{
    using namespace std::string_literals;
    VYKExifLocal exif;
    // Four shorts, 1 to 4. Index 2 is the third element, bytes 3 and 0, and it hides the text
    // stored at M:1:2. Index 4 lies past the end, so there the stored text shows. Index 3 lies
    // within the array, but without an item stored at M:1:3 it is not found.
    Set(exif, "M:1", 3, "\1\0\2\0\3\0\4\0"s);
    Set(exif, "M:1:2", 2, "stored");
    Set(exif, "M:1:4", 2, "stored");

    VYKPropertyItemLocal element;
    ASSERT_TRUE(VYKExif_GetPropertyItem(&exif, VYKPropertyID("M:1:2"), &element));
    EXPECT_EQ(element.type, kPropertyTypeShort);
    EXPECT_TRUE(element.isPrivate);
    EXPECT_EQ(std::string(reinterpret_cast<char*>(element.value), element.size), "\3\0"s);

    VYKPropertyItemLocal beyond;
    ASSERT_TRUE(VYKExif_GetPropertyItem(&exif, VYKPropertyID("M:1:4"), &beyond));
    EXPECT_EQ(beyond.type, kPropertyTypeAscii);
    VYKPropertyItemLocal absent;
    EXPECT_FALSE(VYKExif_GetPropertyItem(&exif, VYKPropertyID("M:1:3"), &absent));
}

TEST(ExifStore, SumsUpTheMakerNote)
{
    const VykTest::LogCapture log;
    VYKExifLocal exif;
    // Room for 32 hexadecimal digits and the closing zero. Without a maker note the buffer must
    // stay untouched.
    char digits[33] = "?";
    EXPECT_FALSE(VYKMakerNote_GetChecksum(exif, digits));
    EXPECT_STREQ(digits, "?");
    Set(exif, "E:37500", 7, "abc");
    EXPECT_TRUE(VYKMakerNote_GetChecksum(exif, digits));
    // This is the MD5 of "abc" in capitals, so the sum covers just the bytes of E:37500.
    EXPECT_STREQ(digits, "900150983CD24FB0D6963F7D28E17F72");
}

TEST(ExifStore, NeedsATree)
{
    VYKExif exif;
    EXPECT_TRUE(exif == VYKExif());
    // A handle without a tree differs from one whose tree is empty.
    EXPECT_FALSE(exif == VYKExifLocal());
    EXPECT_THROW(exif.HasTag({0}), Vyk::InvalidExifPropertyException);
    EXPECT_THROW(exif.SetRawTagValue({0, 1}, 1, {1}), Vyk::InvalidExifPropertyException);
    EXPECT_FALSE(VYKExif_Copy(&exif, &exif, true) && VYKExif_Copy(&exif, nullptr, true));
}
