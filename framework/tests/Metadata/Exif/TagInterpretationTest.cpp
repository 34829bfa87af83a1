/*
 * Checks how raw tag bytes become readable texts, how one store is merged into another and how the
 * layout of a tag is looked up. Values enter a store as raw bytes through Set, and the stored item
 * is then fetched by reference and interpreted.
 */
#include <Vyk/Metadata/Exif/TagInterpretation.h>

#include <gtest/gtest.h>

using namespace std::string_literals;

namespace
{

void Set(VYKExif& exif, const VYKPropertyID& path, std::uint16_t type, const std::string& bytes)
{
    // A failed ASSERT leaves just this helper, so the calling test still runs on after the
    // failure.
    ASSERT_TRUE(exif.SetRawTagValue(path, type, {bytes.begin(), bytes.end()}));
}

std::string Get(const VYKExif& exif, const VYKPropertyID& path)
{
    const std::vector<signed char> bytes = exif.GetRawTagValue(path);
    return {bytes.begin(), bytes.end()};
}

}  // namespace

TEST(TagInterpretation, PutsValuesIntoWords)
{
    const struct
    {
        VYKPropertyID path;
        std::uint16_t type;
        // Numbers are little-endian. Values with zero bytes need the s suffix, because a plain
        // literal would end at its first zero. The bytes 38 00 00 00 0A 00 00 00 are 56/10 and
        // give F5.6.
        std::string bytes;
        const char* text;
    } cases[] = {
        {{9, 6}, 4, "\x91\0\0\0"s, "kRawFujiXTrans"},
        {{9, 6}, 4, "\x92\0\0\0"s, "146 "},
        {{9, 19}, 4, "\0\0\0\0"s, "Auto"},
        {{9, 19}, 2, "no number", "Auto"},
        {{9, 9}, 9, "\xFE\xFF\xFF\xFF", "Invalid"},
        {{0, 274}, 3, "\6\0"s, "90\xB0 CW (Right-Top)"},
        {{0, 34665, 41728}, 7, "\3", "DSC"},
        {{0, 34665, 33437}, 5, "\x38\0\0\0\xA\0\0\0"s, "F5.6"},
        {{0, 271}, 2, "Maker", "Maker"},
        {{9}, 3, "\7\0"s, "7 "},
    };
    for (const auto& [path, type, bytes, text] : cases)
    {
        VYKExifLocal exif;
        Set(exif, path, type, bytes);
        const VYKPropertyItem* item = nullptr;
        ASSERT_TRUE(VYKExif_GetPropertyItemReference(&exif, path, &item));
        EXPECT_EQ(FindTIFFTagInterpretation(item), text);
    }
    EXPECT_EQ(FindTagInterpretation(nullptr, nullptr), "");
}

TEST(TagInterpretation, MergesStores)
{
    VYKExifLocal source;
    VYKExifLocal destination;
    Set(source, {9, 6}, 4, "new.");
    Set(destination, {9, 6}, 4, "old.");
    Set(destination, {9}, 4, "kept");
    // Merging an empty store succeeds and must leave the destination's values alone.
    EXPECT_TRUE(VYKExif_Merge(VYKExifLocal(), destination));
    EXPECT_EQ(Get(destination, {9, 6}), "old.");
    EXPECT_TRUE(VYKExif_Merge(source, destination));
    EXPECT_EQ(Get(destination, {9, 6}), "new.");
    EXPECT_EQ(Get(destination, {9}), "kept");
}

TEST(TagInterpretation, KnowsTheLayoutOfTags)
{
    std::uint16_t type = 99;
    std::uint32_t count = 99;
    // A failed lookup must not touch its outputs, which is why type starts at 99, a value no
    // lookup here expects.
    EXPECT_FALSE(Details::GetVYKPropertyIDInfo({0, 65000}, type, count));
    EXPECT_EQ(type, 99);
    EXPECT_TRUE(Details::GetVYKPropertyIDInfo({0, 254}, type, count));
    EXPECT_EQ(type, 4);
    EXPECT_EQ(count, 1u);
    EXPECT_EQ(PropertyPathToString({0, 34665, 37500, 8}), "M:8");
}
