/*
 * Tests single property items without a tree around them: copying, comparing and reading them as
 * text. MakeItem builds an item with a buffer of its own from a string of bytes, and the tests
 * hand such items to the VYKPropertyItem functions, in tables where many pairs have to be
 * compared.
 */
#include <Vyk/Metadata/Exif/PropertyItem.h>

#include "Support/LogCapture.h"

#include <cstring>

#include <gtest/gtest.h>

namespace
{

VYKPropertyItemLocal MakeItem(const VYKPropertyID& path, std::uint16_t type, const std::string& bytes)
{
    VYKPropertyItemLocal item;
    item.path = path;
    item.type = type;
    item.holdsValue = true;
    // The value has no room before this call, so the bytes can be copied only after it.
    VYKPropertyItem_Create(&item, static_cast<std::uint32_t>(bytes.size()));
    std::memcpy(item.value, bytes.data(), bytes.size());
    return item;
}

}  // namespace

TEST(PropertyItem, CopiesOwnTheirBytes)
{
    const VYKPropertyItemLocal item = MakeItem({0, 271}, kPropertyTypeAscii, "Maker");
    VYKPropertyItemLocal copy;
    EXPECT_TRUE(VYKPropertyItem_Copy(&item, &copy));
    // Another address with equal bytes proves that the buffer is not shared.
    EXPECT_NE(copy.value, item.value);
    EXPECT_TRUE(VYKPropertyItem_Compare(&item, &copy, true));

    VYKPropertyItem empty;
    // A size without bytes is a legal state: the copy takes over the 8, and its value stays null.
    empty.size = 8;
    VYKPropertyItemLocal copyOfEmpty;
    EXPECT_TRUE(VYKPropertyItem_Copy(&empty, &copyOfEmpty));
    EXPECT_EQ(copyOfEmpty.size, 8u);
    EXPECT_EQ(copyOfEmpty.value, nullptr);
}

TEST(PropertyItem, ComparesWhatDescribesTheImage)
{
    struct Case
    {
        int tag;
        std::uint16_t leftType;
        std::string left;
        std::uint16_t rightType;
        std::string right;
        bool isEqual;
    };
    using namespace std::string_literals;
    // Tags 273 and 282 count as equal whatever their bytes. Types 3 and 4 are compared by number,
    // so 1 as a short equals 1 as a long. The bytes 1 0 1 0 make 65537, which a look at the low 16
    // bits alone would take for 1. Type 8 does not match type 3 even with equal bytes.
    const Case cases[] = {
        {271, 2, "abc", 2, "abc", true},
        {271, 2, "abc", 2, "abd", false},
        {271, 2, "abc", 2, "ab", false},
        {273, 4, "abcd", 4, "abcdefgh", true},  // where the strips lie
        {282, 5, "abcdefgh", 5, "hgfedcba", true},
        {274, 3, "\1\0"s, 4, "\1\0\0\0"s, true},
        {274, 4, "\1\0\0\0"s, 3, "\1\0"s, true},
        {274, 4, "\1\0\1\0"s, 3, "\1\0"s, false},
        {274, 3, "\1\0"s, 8, "\1\0"s, false},
    };
    for (const Case& c : cases)
    {
        const VYKPropertyItemLocal left = MakeItem({0, c.tag}, c.leftType, c.left);
        const VYKPropertyItemLocal right = MakeItem({0, c.tag}, c.rightType, c.right);
        EXPECT_EQ(VYKPropertyItem_Compare(&left, &right, true), c.isEqual) << c.tag << c.left << c.right;
    }
}

TEST(PropertyItem, ReadsTexts)
{
    const VykTest::LogCapture log;
    // The explicit length of 14 keeps one zero after the line feed, which a plain C string would
    // lose.
    const VYKPropertyItemLocal text =
        MakeItem({0, 271}, kPropertyTypeAscii, std::string("  Canon EOS \n\0\0", 14));
    std::string trimmed;
    EXPECT_TRUE(VYKPropertyItem_AsTrimmedString(text, trimmed));
    EXPECT_EQ(trimmed, "Canon EOS");
    // This compares the start of the untrimmed value, so the leading spaces matter. The text of 15
    // characters below is longer than the value and cannot match.
    EXPECT_TRUE(VYKPropertyItem_CompareString(text, "  Canon"));
    EXPECT_FALSE(VYKPropertyItem_CompareString(text, "Canon"));
    EXPECT_FALSE(VYKPropertyItem_CompareString(text, std::string(15, ' ')));
    EXPECT_TRUE(log.Lines().empty());

    // An item that is not text is refused and logged.
    const VYKPropertyItemLocal number = MakeItem({0, 271}, kPropertyTypeShort, "ab");
    EXPECT_FALSE(VYKPropertyItem_AsTrimmedString(number, trimmed));
    EXPECT_TRUE(log.Contains("ERROR VYKPropertyItem_AsTrimmedString::"));
}
