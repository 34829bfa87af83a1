/*
 * Checks the conversions between wide strings and UTF-8, UTF-16, the locale's encoding and file
 * names. Ill-formed input is replaced in some directions and gives an empty string in others, and
 * the tests pin down which.
 */
#include <Vyk/Foundation/Text/TextEncoding.h>

#include <gtest/gtest.h>

using namespace Vyk;
using namespace std::string_literals;

TEST(TextEncoding, IllFormedUTF8IsFoundAndReplaced)
{
    struct Case
    {
        std::string bytes;
        std::wstring decoded;
        bool valid;
    };
    // Bytes that can start no valid sequence are replaced one by one, so an encoded surrogate (ED
    // A0 80) gives three marks. A sequence that begins well but breaks off, as F0 9F 93 before the
    // x, gives a single one. A replacement character already in the input is valid.
    const Case cases[] = {
        {"", L"", true},
        {"a\0b"s, L"a\0b"s, true},
        {"\xC3\xA9\xE2\x82\xAC\xF0\x9F\x93\xB7", L"\u00E9\u20AC\U0001F4F7", true},
        {"\xEF\xBF\xBD\xF4\x8F\xBF\xBF", L"\uFFFD\U0010FFFF", true},
        {"caf\xE9", L"caf\uFFFD", false},
        {"\xC0\xAF", L"\uFFFD\uFFFD", false},
        {"\xE0\x9F\xBF", L"\uFFFD\uFFFD\uFFFD", false},
        {"\xED\xA0\x80", L"\uFFFD\uFFFD\uFFFD", false},
        {"\xF4\x90\x80\x80", L"\uFFFD\uFFFD\uFFFD\uFFFD", false},
        {"\xF0\x9F\x93x", L"\uFFFDx", false},
    };
    for (const Case& c : cases)
    {
        EXPECT_EQ(FromUTF8(c.bytes), c.decoded) << c.bytes;
        EXPECT_EQ(IsUTF8(c.bytes), c.valid) << c.bytes;
        // Ill-formed input does not come back, because its marks are encoded as EF BF BD.
        EXPECT_EQ(ToUTF8(c.decoded) == c.bytes, c.valid) << c.bytes;
    }
    EXPECT_EQ(ToUTF8(std::wstring{L'a', 0xD800, 0x110000}), "a\xEF\xBF\xBD\xEF\xBF\xBD");
}

TEST(TextEncoding, OldTextIsReadAsWindows1252)
{
    // The lone E9 makes the text invalid as UTF-8, so the whole of it is read as Windows-1252,
    // where 80 is the euro sign.
    EXPECT_EQ(ConvertToUTF8IfNeeded("\x80 caf\xE9"), "\xE2\x82\xAC caf\xC3\xA9");
    EXPECT_EQ(ConvertToUTF8IfNeeded("caf\xC3\xA9"), "caf\xC3\xA9");
    EXPECT_EQ(ToLocale(L"\u00E9"), "\xC3\xA9");
    EXPECT_EQ(ToLocale(std::wstring{L'a', 0xD800}), "");
}

TEST(TextEncoding, FileNamesKeepTheirBytes)
{
    // Names need not be valid UTF-8 but must survive the round trip byte by byte, even when their
    // bytes look like an encoded surrogate.
    for (const std::string& name : {"caf\xE9.jpg"s, "caf\xC3\xA9.jpg"s, "\xED\xB2\x80\xFF"s})
        EXPECT_EQ(ToFileSystem(FromFileSystem(name)), name);
    EXPECT_EQ(FromFileSystem("\xC3\xA9"), L"\u00E9");
    EXPECT_EQ(ToFileSystem(std::wstring{L'a', 0xDC2F}), "");
}

TEST(TextEncoding, UTF16UsesSurrogatePairs)
{
    EXPECT_EQ(ToUTF16(L"a\uFFFF\U00010000\U0010FFFF"), u"a\uFFFF\U00010000\U0010FFFF");
    EXPECT_EQ(FromUTF16(u"a\uFFFF\U00010000\U0010FFFF"), L"a\uFFFF\U00010000\U0010FFFF");
    // A low surrogate without a high one, a high one before a letter and a high one at the end
    // each become one mark.
    EXPECT_EQ(FromUTF16(std::u16string{0xDC00, 0xD83D, u'a', 0xD83D}), L"\uFFFD\uFFFDa\uFFFD");
}
