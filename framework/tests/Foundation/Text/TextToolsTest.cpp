/*
 * Checks the string helpers: comparing, cutting, splitting, replacing, reading numbers and showing
 * sizes. The number readers return false on bad input and log one line, whose exact wording is
 * compared.
 */
#include <Vyk/Foundation/Text/TextTools.h>

#include "Support/LogCapture.h"

#include <limits>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace Vyk;
using testing::ElementsAre;
using testing::IsEmpty;

TEST(TextTools, ComparesWithoutCase)
{
    EXPECT_EQ(CompareStringNoCase("abc", "ABD", 2), 0);
    EXPECT_LT(CompareStringNoCase("abc", "ABD"), 0);
    // The underscore lies between 'Z' and 'a' in ASCII, so the sign shows how case is folded: it
    // sorts before the letter in narrow text, as with lower case, but after it in wide text.
    EXPECT_LT(CompareStringNoCase("_", "a"), 0);

    EXPECT_EQ(CompareStringNoCase(L"_", L"a"), 1);
    EXPECT_EQ(CompareStringNoCase(L"\u00E9t\u00E9", L"\u00C9T\u00C9"), 0);
    EXPECT_EQ(CompareStringNoCase(L"ab", L"ABC"), -1);
}

TEST(TextTools, CutsTrimsAndSplits)
{
    // The second argument is a set of characters, and the text is cut at the first that occurs. An
    // empty set cuts nothing.
    EXPECT_EQ(Cut("key=value", "=:"), "key");
    EXPECT_EQ(Cut("key=value", ""), "key=value");
    EXPECT_EQ(Trim("  x y ", " "), "x y");
    EXPECT_EQ(Trim("   ", " "), "");
    EXPECT_EQ(Trim(L"\t a b \r\n"), L"a b");
    // Empty pieces are dropped, so leading, doubled and trailing separators leave no trace.
    EXPECT_THAT(Split(",a,,b,", ','), ElementsAre("a", "b"));
    EXPECT_THAT(Split(L"", L','), IsEmpty());
}

TEST(TextTools, ReplacesEachOccurrenceOnce)
{
    // Inserted text is not searched again, or this would never end. Matches are taken from the
    // left without overlap, so "aaa" gives "ba" below.
    EXPECT_EQ(Replace("aaa", "a", "aa"), "aaaaaa");
    EXPECT_EQ(Replace("aaa", "aa", "b"), "ba");
    EXPECT_EQ(Replace("abc", "", "x"), "abc");
    EXPECT_EQ(Replace(L"a-b", L"-", L""), L"ab");
}

TEST(TextTools, ReadsSignedNumbersInAnyBase)
{
    // The prefix selects the base: 0x means 16 and a leading 0 means 8, so "010" is 8.
    const std::pair<const char*, long long> numbers[] = {
        {"0x1A", 26},
        {"010", 8},
        {" 42", 42},
        {"-9223372036854775808", std::numeric_limits<long long>::min()}};
    long long value = 0;
    for (const auto& [text, number] : numbers)
    {
        EXPECT_TRUE(StringToLL(text, value)) << text;
        EXPECT_EQ(value, number);
    }

    const VykTest::LogCapture log;
    // A failure sets the value to 0, which the first case shows since the smallest number is still
    // stored. "08" fails because 8 is no octal digit and part of the text stays unread.
    for (const char* text : {"", "9223372036854775808", "08"})
    {
        EXPECT_FALSE(StringToLL(text, value)) << text;
        EXPECT_EQ(value, 0);
    }
    EXPECT_THAT(
        log.Lines(),
        ElementsAre("ERROR Exception caught while calling Vyk::StringToLL : invalid stoll argument",
                    "ERROR Exception caught while calling Vyk::StringToLL : stoll argument out of range",
                    "ERROR Vyk::StringToLL: (input \"08\") Can not perform the conversion between string and "
                    "long long (string is not number representation)"));
}

TEST(TextTools, ReadsUnsignedNumbers)
{
    std::uint32_t value = 0;
    EXPECT_TRUE(StringToUInt("007", value));
    EXPECT_EQ(value, 7u);
    EXPECT_TRUE(StringToUInt("4294967295", value));
    EXPECT_EQ(value, 4294967295u);

    VykTest::LogCapture log;
    // Signs and leading blanks are refused with a message of their own. Empty text, a value one
    // above the maximum and a trailing blank get the other message further down.
    for (const char* text : {"+1", " 1", "-1"})
    {
        // Drops the line of the previous round, since exactly one is expected.
        log.Clear();
        EXPECT_FALSE(StringToUInt(text, value));
        EXPECT_THAT(log.Lines(),
                    ElementsAre("ERROR Vyk::StringToUInt: string is not an unsigned number: got " +
                                std::string(text) + "."));
    }
    for (const char* text : {"", "4294967296", "1 "})
    {
        log.Clear();
        EXPECT_FALSE(StringToUInt(text, value));
        EXPECT_THAT(log.Lines(),
                    ElementsAre("ERROR Vyk::StringToUInt: failed to parse string as an unsigned number: " +
                                std::string(text) + "."));
    }
}

TEST(TextTools, ShowsMemorySizes)
{
    // The unit is chosen before rounding: 1048575 is one byte short of a MiB, so it stays in KiB
    // and is rounded up to 1024.0. In the same way the largest 64-bit number shows as 16.0 EiB.
    const std::pair<std::uint64_t, const char*> cases[] = {
        {0, "0 B"},
        {1023, "1023 B"},
        {1024, "1.0 KiB"},
        {1536, "1.5 KiB"},
        {1048575, "1024.0 KiB"},
        {1000000000, "953.7 MiB"},
        {1ull << 30, "1.0 GiB"},
        {~0ull, "16.0 EiB"},
    };
    for (const auto& [bytes, text] : cases)
        EXPECT_EQ(PrettyMemoryLength(bytes), text);
}
