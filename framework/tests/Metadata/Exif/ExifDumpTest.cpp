/*
 * Checks the templates that turn Exif properties into text. Percent directives work at three
 * levels: an image, one property item, and one element of its value. The helpers store bytes under
 * a path, expand one template and return or compare the text, so most tests are tables of
 * templates and results. Numbers are spelled out as little-endian bytes, and the s suffix on a
 * literal keeps its embedded zeros.
 */
#include <Vyk/Core/CStyle/VYKImageInfo.h>
#include <Vyk/Metadata/Exif/ExifDump.h>

#include "Support/LogCapture.h"

#include <locale>

#include <gtest/gtest.h>

using namespace std::string_literals;

namespace
{

// ASSERT_TRUE needs a function that returns void, and a failure here ends this helper but not the
// test that called it.
void Set(VYKExif& exif, const VYKPropertyID& path, std::uint16_t type, const std::string& bytes)
{
    ASSERT_TRUE(exif.SetRawTagValue(path, type, {bytes.begin(), bytes.end()}));
}

struct Case
{
    std::string format;
    std::string text;
};

/// Expands item templates with a property of the given value.
void ExpectDumps(std::uint16_t type, const std::string& bytes, std::initializer_list<Case> cases)
{
    VYKExifLocal exif;
    Set(exif, {0, 34665, 33434}, type, bytes);
    const VYKPropertyItem* item = nullptr;
    ASSERT_TRUE(VYKExif_GetPropertyItemReference(&exif, {0, 34665, 33434}, &item));
    VYKExif_DumpFormats formats;
    for (const auto& [format, text] : cases)
    {
        // Formats are reused between cases, with just the item template replaced; the templates
        // for elements keep their defaults.
        formats.itemFormat = format;
        EXPECT_EQ(VYKPropertyItem_Dump(item, &formats, nullptr), text) << format;
    }
}

/// Expands templates of an image without properties but one.
std::string DumpImage(const std::string& format)
{
    VYKExifLocal exif;
    // The raw type 145 in private directory 9, the one property that image templates can find
    // here.
    Set(exif, {9, 6}, 4, "\x91\0\0\0"s);
    const VYKImageInfo info(640, 480, Vyk::kSampleType16s, Vyk::kSampleLayoutRGB_Planar);
    VYKExif_DumpFormats formats;
    formats.imageDumpFormat = format;
    const tagVYKImageDataForDump image{&exif, &info, "a.jpg"};
    return VYKExif_DumpInfos(&image, &formats, nullptr, nullptr);
}

}  // namespace

TEST(ExifDump, WritesPropertiesWithTheDefaultTemplates)
{
    VYKExifLocal exif;
    Set(exif, {0, 274}, 3, "\1\0"s);
    Set(exif, {0, 282}, 5, "\1\0\0\0\x64\0\0\0"s);
    Set(exif, {0, 34665, 37500, 1}, 2, "ABC\0"s);
    const VYKExif_DumpFormats formats;
    // Leaves out items without data, such as directories. The maker note entry has data, yet it
    // shows up in VYKMakerNote_Dump and not here.
    const auto withoutDirectories = [](const VYKPropertyItem* item, void*) { return item->size > 0; };
    EXPECT_EQ(VYKExif_Dump(&exif, &formats, withoutDirectories, nullptr),
              "0x0112 [0:274] - Orientation\n1 unsigned short\n    0: 1\n\n\n"
              "0x011a [0:282] - XResolution\n1 unsigned rational\n    0: 1/100 = 0.01\n\n\n");
    // The closing zero counts as a character and is shown as a dot.
    EXPECT_EQ(VYKMakerNote_Dump(&exif, &formats, nullptr, nullptr),
              "0x0001 [M:1] - ID:1\n4 characters in string\n'ABC.'\n\n");

    // This variant writes to the log instead of returning text, and it includes the directories.
    VykTest::LogCapture log;
    EXPECT_TRUE(VYKExif_DumpPropertyItems(&exif));
    EXPECT_TRUE(log.Contains("INFO 0x0000 [0] - Main Image"));
    EXPECT_TRUE(log.Contains("[M:1]"));
    log.Clear();
    // An empty Exif is dumped successfully, without a line.
    EXPECT_TRUE(VYKExif_Clear(&exif) && VYKExif_DumpPropertyItems(&exif));
    EXPECT_TRUE(log.Lines().empty());
}

TEST(ExifDump, ExpandsTheDirectivesOfAnItem)
{
    // Three shorts in six bytes. A number after the percent sign is a width, filled with blanks
    // or, after a leading 0, with zeros: %05b writes the 6 bytes as 00006. %t reads the bytes as
    // another type, so uc sees six values and ss three, and :9 cuts the text to nine characters
    // including the dots. An unknown directive loses its percent sign, as in %z, while one at the
    // very end stays.
    ExpectDumps(3, "\1\0\2\0\3\0"s,
                {
                    {"%04x %x", "829a 829a"},
                    {"%5y|%05b|%c|%s|%d", "    3|00006|3|2|unsigned short"},
                    {"%10i|%n", "   E:33434|ExposureTime"},
                    {"%r %c", "010002000300 3"},
                    {"%a|%h", "......|:0000: 01 00 02 00 03 00 "s + std::string(30, ' ') + " |  ......\n"},
                    {"plain\\n\\ttext", "plain\n\ttext"},
                    {"100%%x %z%5v %", "100%x z5v %"},
                    {"%tuc0|%tss",
                     "    0: 1\n    1: 0\n    2: 2\n    3: 0\n    4: 3\n    5: 0\n|    0: 1\n"
                     "    1: 2\n    2: 3\n"},
                    {"%tusr:9", "    0:..."},
                    {"%v33|%v32", "    0: 1\n    1: 2\n    2: 3\n|    0: 1\n    1: 2\n    2: 3\n"},
                });
    // A line holds sixteen bytes, so twenty need two. The second is filled with three blanks for
    // each of the 12 missing bytes, 36 in total, to keep the text column aligned.
    ExpectDumps(3, std::string(20, '\x10'),
                {{"%h%c",
                  ":0000: 10 10 10 10 10 10 10 10 10 10 10 10 10 10 10 10  |  "
                  "................\n:0010: 10 10 10 10 " +
                      std::string(36, ' ') + " |  ....\na"}});
}

TEST(ExifDump, ExpandsTheDirectivesOfElements)
{
    VYKExif_DumpFormats formats;
    // The item template is reduced to its values, so the result consists of expanded elements
    // alone.
    formats.itemFormat = "%v";
    // The type decides how bytes are read: 0xFF is 255 as type 1 and -1 as type 6. %V writes the
    // value, %X the same in hexadecimal and %R the bytes in stored order, which is why feffffff
    // stands beside 4294967294. The part between the stars in the first case separates values, and
    // the 4 breaks the line after four of them. A rational with denominator 0 prints as 0 instead
    // of being divided.
    const struct
    {
        std::uint16_t type;
        std::string bytes;
        const char* format;
        std::string text;
    } cases[] = {
        {1, "\1\2\3\4\5\6\7\x8", "%*4V, *", "1, 2, 3, 4\n5, 6, 7, 8\n"},
        {1, "\xFF", "%03V %X", "255 0xff"},
        {6, "\xFF", "%V %X", "-1 0xff"},
        {8, "\xFE\xFF", "%V %X", "-2 0xfffe"},
        {9, "\xFE\xFF\xFF\xFF", "%V %X %V", "-2 0xfffffffe -2"},
        {13, "\xFE\xFF\xFF\xFF", "%V %R", "4294967294 feffffff"},
        {5, "\1\0\0\0\0\0\0\0"s, "%V", "1/0 = 0"},
        {10, "\xFF\xFF\xFF\xFF\3\0\0\0"s, "%V", "-1/3 = -0.333333"},
        {11, "\0\0\x20\x40"s, "%V", "2.5"},
        {12, "\0\0\0\0\0\x88\xC3\x40"s, "%V", "10000"},
    };
    for (const auto& [type, bytes, format, text] : cases)
    {
        VYKExifLocal exif;
        Set(exif, {0, 1}, type, bytes);
        const VYKPropertyItem* item = nullptr;
        ASSERT_TRUE(VYKExif_GetPropertyItemReference(&exif, {0, 1}, &item));
        formats.arrayElementFormat = format;
        EXPECT_EQ(VYKPropertyItem_Dump(item, &formats, nullptr), text) << type;
    }
}

TEST(ExifDump, ConvertsValuesToText)
{
    const struct
    {
        std::uint16_t type;
        std::string bytes;
        // Results of VYKPropertyItem_ConvertToString and of VYKPropertyItem_ConvertToString2. They
        // differ for a line feed in undefined data, which the first keeps and the second shows as
        // a dot. Text ends at its first zero, so def is lost.
        std::string text, text2;
    } cases[] = {
        {3, "\1\0\2\0\3\0"s, "1 2 3 ", "1 2 3 "},
        {5, "\1\0\0\0\x64\0\0\0"s, "1/100 ", "1/100 "},
        {2, "abc\0def"s, "abc", "abc"},
        {7, "AB\n", ":0000: 41 42 0a " + std::string(39, ' ') + " |  AB\n",
         ":0000: 41 42 0a " + std::string(39, ' ') + " |  AB.\n"},
    };
    for (const auto& [type, bytes, text, text2] : cases)
    {
        VYKExifLocal exif;
        Set(exif, {0, 1}, type, bytes);
        const VYKPropertyItem* item = nullptr;
        ASSERT_TRUE(VYKExif_GetPropertyItemReference(&exif, {0, 1}, &item));
        EXPECT_EQ(VYKPropertyItem_ConvertToString(item), text);
        EXPECT_EQ(VYKPropertyItem_ConvertToString2(item), text2);
    }
    // An item without data gives a notice, a null pointer an empty string.
    const VYKPropertyItem empty;
    EXPECT_EQ(VYKPropertyItem_ConvertToString(&empty), "[Data not available]");
    EXPECT_EQ(VYKPropertyItem_ConvertToString(nullptr), "");
}

TEST(ExifDump, ExpandsTheTemplateOfAnImage)
{
    // A number selects a property and the capital after it the group: 0I is the width, 6D the raw
    // type. A dot selects a whole group. A tag that is absent still has its name, but its value is
    // shown as question marks. In brackets, 1,3-4 expands to 1, 3 and 4, while the backward range
    // 3-1 adds nothing.
    const Case cases[] = {
        {"", ""},
        {"%N: %0Iv%1In %7In", "a.jpg:     0: 640\nHeight ID:0"},
        {"%.Ic%.Xc", "1111???"},
        {"%37386En %37386Ev", "FocalLength '\?\?\?'"},
        {"%6Dp %7Di %2Zi", "kRawFujiXTrans 7 2"},
        {"%2(1,3-4)Mi%2(3-1)Mi", "M:2:1M:2:3M:2:4"},
        {"%.Em1",
         "\t<Tag name='Vyk Generated Private Tags' value='[Data not available]'>\n\t\t<Id>9</Id>\n"
         "\t\t<Type>0</Type>\n\t\t<NbItems>0</NbItems>\n\t\t<Raw>[Data not available]</Raw>\n\t</Tag>\n"
         "\t<Tag name='RawType' value='145'>\n\t\t<Id>D:6</Id>\n\t\t<Type>4</Type>\n"
         "\t\t<NbItems>1</NbItems>\n\t\t<Raw>91000000</Raw>\n\t</Tag>\n"},
    };
    for (const auto& [format, text] : cases)
        EXPECT_EQ(DumpImage(format), text) << format;
}

TEST(ExifDump, WritesNumbersWithoutTheLocaleOfTheHost)
{
    // With groups of three digits a stream would write 123,456.
    struct GroupedNumbers : std::numpunct<char>
    {
        std::string do_grouping() const override { return "\3"; }
    };
    // New streams take over the global locale, so a dump that relied on it would show the
    // separator. The locale object owns the facet and deletes it.
    const std::locale previous = std::locale::global(std::locale(std::locale::classic(), new GroupedNumbers));
    ExpectDumps(4, "\x40\xE2\1\0"s, {{"%v", "    0: 123456\n"}});
    // The locale belongs to the whole process and has to be put back for the tests that follow.
    std::locale::global(previous);
}

TEST(ExifDump, EscapesTextForXml)
{
    // The value ends at the zero byte, but NbItems and Raw cover the full ten bytes. Byte 1 is not
    // allowed in XML and becomes the replacement character; 0xE9 is read as Latin-1 and written as
    // two bytes of UTF-8.
    ExpectDumps(2, "<&'\">\n\1\xE9\0x"s,
                {{"%m",
                  "<Tag name='ExposureTime' value='&lt;&amp;&apos;&quot;&gt;&#10;\xEF\xBF\xBD\xC3\xA9'>\n"
                  "\t<Id>E:33434</Id>\n\t<Type>2</Type>\n\t<NbItems>10</NbItems>\n"
                  "\t<Raw>3c2627223e0a01e90078</Raw>\n</Tag>\n"}});
}
