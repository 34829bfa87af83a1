/*
 * Checks the decoding and encoding of user comments, whose first eight bytes name the character
 * code of the text that follows.
 */
#include "Metadata/Exif/UserComment.h"
#include "Support/LogCapture.h"

#include <gtest/gtest.h>

namespace
{

using namespace std::string_literals;

std::vector<signed char> Bytes(const std::string& text) { return {text.begin(), text.end()}; }

}  // namespace

TEST(UserComment, IsDecodedByItsCharacterCode)
{
    VykTest::LogCapture log;
    // Text ends at the first zero character. UNICODE text is read in either byte order, and the
    // surrogate pair D83D DE00 becomes one four-byte UTF-8 character. A byte above 127 in ASCII
    // text is read as Latin-1. A blank or shortened code gives no text.
    const std::pair<std::string, std::optional<std::string>> cases[] = {
        {"ASCII\0\0\0Hello"s, "Hello"},
        {"ascii\0\0\0Hel\0lo"s, "Hel"},
        {"ASCII\0\0\0"s, ""},
        {"ASCII\0\0\0caf\xE9"s, "caf\xC3\xA9"},
        {"UNICODE\0H\0i\0\0\0x\0"s, "Hi"},
        {"UNICODE\0\0H\0i\0\0"s, "Hi"},
        {"UNICODE\0\x3D\xD8\0\xDE"s, "\xF0\x9F\x98\x80"},
        {"\0\0\0\0\0\0\0\0Hello"s, std::nullopt},
        {"ASCII\0\0"s, std::nullopt},
    };
    for (const auto& [value, text] : cases)
        EXPECT_EQ(DecodeUserCommentTagValue(Bytes(value)), text) << value;
    EXPECT_TRUE(log.Lines().empty());

    // Three bytes cannot be split into 16-bit units, so decoding fails.
    EXPECT_FALSE(DecodeUserCommentTagValue(Bytes("UNICODE\0Hi!"s)));
    EXPECT_FALSE(DecodeUserCommentTagValue(Bytes("JIS\0\0\0\0\0x"s)));
    EXPECT_TRUE(log.Contains("Unknown UserComment tag encoding: 0x4a, 0x49, 0x53, 0x00"));
}

TEST(UserComment, IsEncodedAsAsciiWherePossible)
{
    EXPECT_EQ(EncodeUserCommentTagValue("Hello"), Bytes("ASCII\0\0\0Hello"s));
    EXPECT_EQ(EncodeUserCommentTagValue("\xC3\xA9"), Bytes("UNICODE\0\xE9\0"s));
}
