/*
 * Pins down the path that names an item in the EXIF tree: its text form, its sort order, how paths
 * are joined and nested, and which of them are directory roots. A path is a list of numbers from
 * the root down to the tag. In text a capital letter can replace the leading numbers, such as E
 * for 0:34665 or M for 0:34665:37500.
 */
#include <Vyk/Metadata/Exif/PropertyId.h>

#include <set>

#include <gtest/gtest.h>

TEST(PropertyId, HasATextForm)
{
    struct Case
    {
        VYKPropertyID path;
        const char* text;
    };
    const Case cases[] = {
        {{0, 272}, "0:272"},
        {{0, 34665}, "0:34665"},
        {{0, 34665, 37386}, "E:37386"},
        {{0, 34665, 37500}, "E:37500"},
        {{0, 34665, 37500, 1}, "M:1"},
        {{0, 34665, 40965, 1}, "E:40965:1"},
        {{0, 34853, 2}, "0:34853:2"},
        {{9}, "9"},
        {{9, 23}, "D:23"},
        {{15, 1, 2}, "P:1:2"},
        {{0, 34665, 37500, 1, 2, 3, 4, 5, 6, 7}, "M:1:2:3:4:5:6:7"},
    };
    for (const Case& c : cases)
    {
        EXPECT_EQ(c.path.ToString(), c.text);
        // Starts with a foreign path, so parsing has to replace it and not append to it.
        VYKPropertyID parsed{5};
        EXPECT_TRUE(parsed.FromString(c.text)) << c.text;
        EXPECT_EQ(parsed, c.path) << c.text;
    }
    // M alone can be read, although the same path is written as E:37500.
    EXPECT_EQ(VYKPropertyID("M"), VYKPropertyID({0, 34665, 37500}));
    EXPECT_EQ(VYKPropertyID().ToString(), "");
}

TEST(PropertyId, KeepsWhatStoodBeforeAFault)
{
    struct Case
    {
        const char* text;
        // The parts read before the fault: 0::1 breaks off at the empty second part and leaves
        // {0}. A letter counts only as a capital at the start, and 99999999999 is too large for a
        // part.
        VYKPropertyID rest;
    };
    const Case cases[] = {
        {"", {}},      {"e:1", {}},
        {" 0:1", {}},  {"-1", {}},
        {"0::1", {0}}, {"M:", {0, 34665, 37500}},
        {"0:E", {0}},  {"0:99999999999", {0}},
    };
    for (const Case& c : cases)
    {
        VYKPropertyID path;
        EXPECT_FALSE(path.FromString(c.text)) << c.text;
        EXPECT_EQ(path, c.rest) << c.text;
    }
}

TEST(PropertyId, OrdersAndNestsPaths)
{
    const VYKPropertyID longPath{1, 2, 3, 4, 5, 6, 7, 8};
    // Paths are compared number by number, and a path comes before those below it. So 0:5 precedes
    // 0:34665, which an order by text would reverse.
    const std::set<VYKPropertyID> sorted{{1}, {0, 34665}, {0, 5}, {0}, {}, longPath, {0, 0}, {-1}};
    const std::vector<VYKPropertyID> expected{{}, {-1}, {0}, {0, 0}, {0, 5}, {0, 34665}, {1}, longPath};
    EXPECT_EQ(std::vector(sorted.begin(), sorted.end()), expected);

    EXPECT_EQ(longPath.GetParent() + 8, longPath);
    EXPECT_EQ(VYKPropertyID({1, 2, 3, 4}) + VYKPropertyID({5, 6, 7, 8}), longPath);
    EXPECT_TRUE(longPath.isChildOf({1}));
    // With true only a direct child counts, so {1} is too far up. No path is a child of itself.
    EXPECT_FALSE(longPath.isChildOf({1}, true));
    EXPECT_TRUE(longPath.isChildOf(longPath.GetParent(), true));
    EXPECT_FALSE(longPath.isChildOf(longPath));
    EXPECT_EQ(VYKPropertyID{0}.GetParent(), VYKPropertyID());

    // 8 + 7 = 15 numbers is the greatest depth. One more makes Add throw, while FromString fails
    // on the sixteenth part and keeps the first 15.
    VYKPropertyID deepest = longPath + longPath.GetParent();
    EXPECT_THROW(deepest.Add(0), std::length_error);
    EXPECT_FALSE(deepest.FromString("1:2:3:4:5:6:7:8:9:10:11:12:13:14:15:16"));
    EXPECT_EQ(deepest.GetDepth(), VYKPropertyID::kMaximumDepth);
}

TEST(PropertyId, KnowsDirectoriesAndRoundedTags)
{
    for (const VYKPropertyID& root :
         {VYKPropertyID{0}, VYKPropertyID{14}, Vyk::kExifDirectory, Vyk::kMakerNoteDirectory,
          Vyk::kInteroperabilityDirectory, Vyk::kGpsDirectory})
        EXPECT_TRUE(root.isDirRoot()) << root.ToString();
    for (const VYKPropertyID& other : {VYKPropertyID(), VYKPropertyID{0, 330}, VYKPropertyID{9, 1}})
        EXPECT_FALSE(other.isDirRoot()) << other.ToString();

    EXPECT_EQ(GetNumberOfDigitsToRoundTagFloatValue(VYKPropertyID("E:37382")), 3);
    EXPECT_EQ(GetNumberOfDigitsToRoundTagFloatValue(VYKPropertyID("E:33434")), -1);
}
