/*
 * Checks the texts that formatters make of raw tag values, from exposure times and lens data to
 * opcode lists and multiple exposures. Describe wraps numbers in an item, finds the formatter for
 * the path through the tag tables, and calls it, so the tests also depend on the right formatter
 * standing in the right row. Values that a formatter cannot use mostly give an empty text, in some
 * cases with a message in the log.
 */
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Exif/TagNames.h>
#include <Vyk/Metadata/Tiff/TiffParser.h>

#include "Metadata/MakerNotes/MultiExposureData.h"
#include "Support/LogCapture.h"

#include <string>
#include <vector>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using testing::HasSubstr;
using testing::StartsWith;

namespace
{

/// An item with the given numbers as its value. It borrows them.
template <class T>
VYKPropertyItem MakeItem(const VYKPropertyID& path, std::uint16_t type, const std::vector<T>& numbers)
{
    VYKPropertyItem item;
    item.path = path;
    item.type = type;
    item.size = static_cast<std::uint32_t>(numbers.size() * sizeof(T));
    // The cast only serves the type of value: formatters must not write through it, and the vector
    // has to outlive the item.
    item.value = reinterpret_cast<std::uint8_t*>(const_cast<T*>(numbers.data()));
    return item;
}

TagName::Formatter FormatterOf(const VYKPropertyID& path)
{
    // Works only for a path that has a table with a row for its tag, since both results are used
    // directly.
    return FindTag(static_cast<unsigned int>(path.GetTag()), FindTable(path, IFDNames))->formatter;
}

template <class T>
std::string Describe(const VYKPropertyID& path, std::uint16_t type, const std::vector<T>& numbers)
{
    const VYKPropertyItem item = MakeItem(path, type, numbers);
    return FormatterOf(path)(&item);
}

VYKPropertyID Exif(int tag) { return Vyk::kExifDirectory + tag; }
VYKPropertyID Private(int tag) { return Vyk::kPrivateDirectory + tag; }

}  // namespace

TEST(TagFormatters, WriteNumbersWithTheirUnits)
{
    // APEX values are shown with their meaning: 8/1 is 2^-8 s or 3.91 ms, and -2/1 is 2^2 s or
    // 4000 ms. Negative numbers are cast to fit the table, and the formatters read the same bits
    // as signed.
    const struct
    {
        VYKPropertyID path;
        // A fraction takes two entries, numerator and denominator. {2, 250} is shortened to 1/125
        // s. For {2, 9} the quotient 4.5 is rounded up, which gives 1/5 s, while {3, 10} is
        // written as 0.3 s.
        std::vector<unsigned int> numbers;
        // Empty where the value is too short, as {1} is only half a fraction, and for some tags
        // where the denominator is zero, as with 56/0.
        const char* text;
    } cases[] = {
        {Exif(33434), {1, 250}, "1/250 s"},
        {Exif(33434), {0, 1}, "0.0 s"},
        {Exif(33434), {5, 2}, "2.5 s"},
        {Exif(33434), {30, 1}, "30.0 s"},
        {Exif(33434), {2, 250}, "1/125 s"},
        {Exif(33434), {10, 40}, "1/4 s"},
        {Exif(33434), {3, 10}, "0.3 s"},
        {Exif(33434), {2, 9}, "1/5 s"},
        {Exif(33434), {2, 0}, "1/0 s"},
        {Exif(33434), {1}, ""},
        {Exif(33437), {56, 10}, "F5.6"},
        {Exif(33437), {56, 0}, ""},
        {Exif(37377), {8, 1}, "3.91 ms (8.00 APEX)"},
        {Exif(37377), {static_cast<unsigned int>(-2), 1}, "4000.00 ms (-2.00 APEX)"},
        {Exif(37378), {5, 1}, "F5.66 (5.00 APEX)"},
        {Exif(37379), {static_cast<unsigned int>(-1), 1}, "1.71 cd/m\xB2 (-1.00 APEX)"},
        {Exif(37380), {static_cast<unsigned int>(-2), 3}, "EV-0.7"},
        {Exif(37382), {0xFFFFFFFF, 1}, "Infinite"},
        {Exif(37382), {1, 0}, "Unknown"},
        {Exif(37382), {1234, 1000}, "1.234 m"},
        {Exif(37386), {35, 1}, "35.00 mm"},
        {Exif(37386), {35, 0}, "0 mm"},
        {{0, 254}, {0}, "Full Resolution Image"},
        {{0, 254}, {7}, "Reduced Image, Page, Mask"},
        {Private(11), {0x94}, "RG\nGB"},
        {Private(20), {2, 1, 1, 1, 3, 0}, "R : 2.000\nG : 1.000\nB : 0.000"},
        {Private(20), {2, 1, 1, 1}, ""},
        {Private(22), {24, 1, 70, 1, 28, 10, 28, 10}, "24-70mm f/2.8"},
        {Private(54), {3}, "Strong"},
        {Private(54), {7}, "?"},
        {Private(57), {1, 20, 300, 70000}, "Top : 1\nLeft : 20\nBottom : 300\nRight : 70000"},
        {Private(67), {24, 1}, "24.00 mm"},
        {Private(67), {24, 0}, ""},
    };
    for (const auto& [path, numbers, text] : cases)
        EXPECT_EQ(Describe(path, 0, numbers), text) << path.ToString();
    EXPECT_EQ(Describe<std::uint16_t>(Private(21), 3, {5143}), "5143 K\nCIE XY : 0.341, 0.348");
    EXPECT_EQ(Describe<std::int16_t>(Private(47), 8, {512, -1, 0, 9}), "R  : 512\nG1 : -1\nB  : 0\nG2 : 9");
    // The bytes are those of the line above, but this formatter insists on type 8, the signed
    // short.
    EXPECT_EQ(Describe<std::int16_t>(Private(47), 3, {512, -1, 0, 9}), "");
}

TEST(TagFormatters, WriteText)
{
    using namespace std::string_literals;
    const auto describe = [](const VYKPropertyID& path, const std::string& text) {
        return Describe<char>(path, 7, {text.begin(), text.end()});
    };
    EXPECT_EQ(describe(Exif(36864), "0231"), "EXIF v2.31");
    // The version needs four characters: in 0231 the first two are the major number and the last
    // two follow the point.
    EXPECT_EQ(describe(Exif(36864), "023"), "");
    EXPECT_EQ(describe(Exif(40960), "0100"), "Flashpix Format v1.00");
    // The zero in the middle must survive, so the text has to be taken by its size and not up to
    // the first zero.
    EXPECT_EQ(describe({0, 700}, "<x>\0</x>"s), "<x>\0</x>"s);
}

TEST(TagFormatters, WriteXTransPatternsInRows)
{
    const VykTest::LogCapture log;
    // The pattern has 6 rows of 6. Index 5 ends the first row and index 35 the last, so the two
    // odd values show where the lines break.
    std::vector<std::uint8_t> colours(36, 1);
    colours[5] = 2;
    colours[35] = 0;
    const std::string row = "1, 1, 1, 1, 1, 1,\n";
    EXPECT_EQ(Describe(Private(30), 7, colours),
              "1, 1, 1, 1, 1, 2,\n" + row + row + row + row + "1, 1, 1, 1, 1, 0");
    // The same bytes under type 1 instead of 7 give no text.
    EXPECT_EQ(Describe(Private(30), 1, colours), "");
    const std::string levels = Describe(Private(31), 4, std::vector<std::uint32_t>(36, 102));
    // Levels are padded to four places. With its commas and spaces the first row takes 5 + 5 * 6 =
    // 35 characters.
    EXPECT_EQ(levels.substr(0, 35), " 102,  102,  102,  102,  102,  102,");
    EXPECT_TRUE(log.Lines().empty());
    FormatterOf(Private(30))(nullptr);
    EXPECT_TRUE(log.Contains("Incorrect tag"));
}

TEST(TagFormatters, ListDngOpcodes)
{
    const VykTest::LogCapture log;
    // Each list is a tag number, a count and that many opcode numbers: 51008 with the single
    // opcode 9, then 51022 with none.
    const std::string text = Describe<std::uint32_t>(Private(33), 4, {51008, 1, 9, 51022, 0});
    EXPECT_THAT(text, StartsWith("**************\nOpcodeList1. List of opcodes"));
    EXPECT_THAT(text, HasSubstr("from the file\n----\nGainMap:\nThis opcode"));
    EXPECT_THAT(text, HasSubstr("gain map.\n**************\n\n**************\nOpcodeList3."));
    EXPECT_TRUE(log.Lines().empty());

    // In the third case a second list starts but has no count. In the last one the count plus the
    // two words before it would wrap to 1 in 32 bits, so the count has to be checked against the
    // words that are left.
    const std::pair<std::vector<std::uint32_t>, const char*> faults[] = {
        {{51008, 0}, "Too small"},
        {{51010, 0, 0}, "Wrong TagID"},
        {{51008, 0, 51009}, "Missing number"},
        {{51008, 2, 1}, "Wrong number"},
        {{51008, 0xFFFFFFFF, 1}, "Wrong number"},
    };
    for (const auto& [words, message] : faults)
    {
        EXPECT_EQ(Describe(Private(33), 4, words), "");
        EXPECT_THAT(log.Lines().back(), HasSubstr(message));
    }
}

TEST(TagFormatters, DescribeMultipleExposures)
{
    const VykTest::LogCapture log;
    MultiExposureData data(EMakerNoteCodecsID::Nikon);
    data.SetValue(0, 1);
    data.SetValue(2, 8);
    const std::string text = "Mode status: On\nMode type: Multiple Exposure\nShots count: 8\nAutoGain: N/A";
    EXPECT_EQ(Describe(Private(48), 9, data.Serialize()), text);
    // The first call ran without a framework. The text must be the same once one exists.
    const Vyk::ScopedFramework framework(1);
    EXPECT_EQ(Describe(Private(48), 9, data.Serialize()), text);
}

TEST(TagFormatters, ListTheTagsOfAFilter)
{
    const VykTest::LogCapture log;
    VYKExifLocal exif;
    // The filter is stored in the tree itself, at P:1:72, so it can be described like any other
    // tag.
    ASSERT_TRUE(TiffParser::SetPrivateTagExifFilter(exif, {{0, 271}, Exif(33434)}));
    EXPECT_EQ(Vyk::Exif(exif).GetDescriptionForKey("P:1:72"),
              "The filter contains the following 2 tag(s):\n\n0:271\nE:33434\n");
    // A single 64-bit zero is a filter without tags, while twelve words of 20 do not form a list
    // and give no text.
    EXPECT_EQ(Describe<std::uint64_t>({15, 1, 72}, 7, {0}), "The filter is empty");
    EXPECT_EQ(Describe(VYKPropertyID{15, 1, 72}, 7, std::vector<std::uint64_t>(12, 20)), "");
}

TEST(TagFormatters, WriteNothingOfNoItem)
{
    const VykTest::LogCapture log;
    for (const TagName* table : {EXIFTagNames, GeneratedPrivateTagNames, ParsedGeneralTagNames})
        for (const TagName* row = table; row->name; ++row)
            EXPECT_EQ(row->formatter ? row->formatter(nullptr) : "", row->tag == 37386 ? "0 mm" : "");
}
