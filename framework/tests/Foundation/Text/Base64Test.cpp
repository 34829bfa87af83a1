/*
 * Checks Base64 without padding in both directions and the refusal of malformed text.
 */
#include <Vyk/Foundation/Text/Base64.h>

#include <gtest/gtest.h>

using namespace Vyk;
using namespace std::string_literals;

TEST(Base64, EncodesWithoutPaddingAndBack)
{
    const std::pair<std::string, const char*> cases[] = {
        {"", ""},        {"M", "TQ"},         {"Ma", "TWE"},
        {"Man", "TWFu"}, {"\0\0\0"s, "AAAA"}, {"\xFF\xFE\xFB\xEF", "//777w"},
    };
    for (const auto& [bytes, text] : cases)
    {
        EXPECT_EQ(Base64Encode(bytes), text);
        EXPECT_EQ(Base64Decode(text), bytes);
    }
    // Padding signs are not dropped but count as zero bits, so four characters give three bytes.
    EXPECT_EQ(Base64Decode("TQ=="), "M\0\0"s);
}

TEST(Base64, RefusesOtherCharactersAndSurplusOnes)
{
    // "T" and "TWFuT" leave a single character over, whose six bits cannot fill a byte.
    for (const char* text : {"T", "TWFuT", "TW Fu", "TWFu\n", "TWF\xE9"})
    {
        try
        {
            Base64Decode(text);
            ADD_FAILURE() << text;
        }
        catch (const std::exception& error)
        {
            EXPECT_STREQ(error.what(), "attempt to decode a value not in base64 char set");
        }
    }
}
