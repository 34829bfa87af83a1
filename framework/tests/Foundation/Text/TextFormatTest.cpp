/*
 * Checks printf-like formatting into narrow and wide strings, with direct arguments and with
 * argument lists.
 */
#include <Vyk/Foundation/Text/TextFormat.h>

#include <gtest/gtest.h>

using namespace Vyk;

TEST(TextFormat, PrintsTextOfAnyLength)
{
    EXPECT_EQ(Format("%d", 0), "0");
    EXPECT_EQ(Format("%s", ""), "");
    // The width is one less than the length and the bar fills it up: for 511, 509 blanks, the 7
    // and the bar.
    for (const int length : {511, 512, 70000})
        EXPECT_EQ(Format("%*d|", length - 1, 7),
                  std::string(static_cast<std::size_t>(length - 2), ' ') + "7|");
    EXPECT_EQ(Format(L"%*d|", 70000, 7).size(), 70001u);
}

// In a wide format %s and %c take wide arguments, %S, %C and %hs narrow ones. The tie 1.25 is
// rounded to the even digit, 1.2.
TEST(TextFormat, WideFormatsTakeWideTextUnlessToldOtherwise)
{
    EXPECT_EQ(Format(L"%s|%-4s|%ls|%S|%hs|%c%C|100%%s|%5.1f", L"\u00E9", L"b", L"\u20AC", "\xC3\xA9", "d",
                     L'\u00E9', 'f', 1.25),
              L"\u00E9|b   |\u20AC|\u00E9|d|\u00E9f|100%s|  1.2");
}

TEST(TextFormat, TakesArgumentLists)
{
    // Generic, so that one lambda serves both character types.
    const auto list = [](const auto* format, ...) {
        va_list arguments;
        va_start(arguments, format);
        const auto text = Format(format, arguments);
        va_end(arguments);
        return text;
    };
    EXPECT_EQ(list("%s %d", "a", 1), "a 1");
    EXPECT_EQ(list(L"%s %d", L"a", 1), L"a 1");
}
