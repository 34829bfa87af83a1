/*
 * Tests the toolkit beneath XmpMeta directly: conversions between text and values, error numbers,
 * languages, copies, splitting for JPEG and replaced structures. ErrorOf turns an exception into a
 * text with number and message, and SortedContent turns a packet into lines, so both can be
 * compared with EXPECT_EQ. The fixture initializes the toolkit once before its first test, so
 * tests that use the toolkit belong to it.
 */
#include "Metadata/Xmp/XmpToolkit.h"

#include <algorithm>
#include <functional>
#include <vector>

#include <gtest/gtest.h>

namespace
{

constexpr const char* kDc = "http://purl.org/dc/elements/1.1/";
constexpr const char* kXmp = "http://ns.adobe.com/xap/1.0/";
constexpr const char* kCrs = "http://ns.adobe.com/camera-raw-settings/1.0/";
constexpr const char* kPhotoshop = "http://ns.adobe.com/photoshop/1.0/";
constexpr const char* kNote = "http://ns.adobe.com/xmp/note/";
constexpr const char* kXml = "http://www.w3.org/XML/1998/namespace";

class XmpToolkitTest : public testing::Test
{
protected:
    static void SetUpTestSuite() { SXMPMeta::Initialize(); }
};

// Catches XMP_Error alone; an exception of another type escapes and fails the test. A call that
// returns normally gives "none".
std::string ErrorOf(const std::function<void()>& call)
{
    try
    {
        call();
    }
    catch (const XMP_Error& error)
    {
        return std::to_string(error.GetID()) + ' ' + error.GetErrMsg();
    }
    return "none";
}

// Sorting makes two packets comparable even if they list their properties in different orders. The
// options are part of a line, so the same text in another form, such as another kind of array,
// counts as a difference.
std::vector<std::string> SortedContent(const SXMPMeta& packet)
{
    std::vector<std::string> lines;
    SXMPIterator iterator(packet);
    for (SXMPIterator::Node node; iterator.Next(&node);)
        lines.push_back(node.ns + ' ' + node.path + '=' + node.value + ' ' + std::to_string(node.options));
    std::sort(lines.begin(), lines.end());
    return lines;
}

}  // namespace

TEST_F(XmpToolkitTest, ConvertsTextToNumbersAndTruthValues)
{
    // Blanks around the number, a plus sign, hexadecimal digits and a fraction of zero are
    // accepted.
    const std::pair<const char*, int> numbers[] = {
        {" 42 ", 42}, {"+42", 42}, {"-2147483648", INT32_MIN}, {"0x1F", 31}, {"3.0", 3}};
    for (const auto& [text, number] : numbers)
        EXPECT_EQ(SXMPUtils::ConvertToInt(text), number);
    // "1.5" is not whole, and "1." lacks the digits that "3.0" has. A blank alone is invalid,
    // whereas an entirely empty text has an error of its own below.
    for (const char* text : {"4 2", "42x", "1.5", "1.", "+-1", " "})
        EXPECT_EQ(ErrorOf([&] { SXMPUtils::ConvertToInt(text); }), "4 Invalid integer string") << text;
    // One more than INT32_MAX, 2147483647, is an overflow and not an invalid text.
    EXPECT_EQ(ErrorOf([] { SXMPUtils::ConvertToInt("2147483648"); }), "5 Overflow condition");
    EXPECT_EQ(ErrorOf([] { SXMPUtils::ConvertToInt(""); }), "5 Empty convert-from string");

    for (const char* text : {"TRUE", "t", "1"})
        EXPECT_TRUE(SXMPUtils::ConvertToBool(text));
    for (const char* text : {"False", "0"})
        EXPECT_FALSE(SXMPUtils::ConvertToBool(text));
    EXPECT_EQ(ErrorOf([] { SXMPUtils::ConvertToBool("yes"); }), "4 Invalid Boolean string");

    EXPECT_EQ(SXMPUtils::ConvertToFloat("-1.5e2"), -150.0);
    EXPECT_EQ(ErrorOf([] { SXMPUtils::ConvertToFloat("1,5"); }), "4 Invalid float string");
    EXPECT_EQ(SXMPUtils::ConvertFromFloat(0.1), "0.100000");
}

TEST_F(XmpToolkitTest, DatesComeBackAsTheyWere)
{
    // The precision survives: "2021" gains no month, a time without zone gets none, and a time
    // without seconds does not grow ":00".
    for (const char* text :
         {"2021", "2021-03", "2021-03-04", "2021-03-04T05:06", "2021-03-04T05:06Z", "2021-03-04T05:06:07",
          "2021-03-04T05:06:07.891-03:30", "2021-03-04T00:00+02:00"})
        EXPECT_EQ(SXMPUtils::ConvertFromDate(SXMPUtils::ConvertToDate(text)), text);

    // A time needs its minutes, and so does a zone offset. A trailing blank is refused, unlike in
    // ConvertToInt. The message speaks of the year whichever part is wrong, even for month 13.
    for (const char* text : {"abc", "2021:03:04 05:06:07", "2021-03-04T", "2021-03-04T05",
                             "2021-03-04T05:06+01", "-2021", "2021-03-04T05:06:07.", "2021-03-04T05:06:07 ",
                             "2021-03-04Z", "2021-03-04T05:06+25:00", "2021-13-04"})
        EXPECT_EQ(ErrorOf([&] { SXMPUtils::ConvertToDate(text); }), "4 Invalid year in date string") << text;

    XMP_DateTime date;
    // The same impossible month has another number and message when a date is turned into text.
    date.month = 13;
    EXPECT_EQ(ErrorOf([&] { SXMPUtils::ConvertFromDate(date); }), "5 Invalid date");
}

TEST_F(XmpToolkitTest, MistakesHaveTheirErrors)
{
    SXMPMeta packet;
    packet.SetProperty(kDc, "source", "text");
    EXPECT_EQ(ErrorOf([&] { packet.DoesPropertyExist("http://unknown/", "a"); }),
              "101 Unregistered schema namespace URI");
    EXPECT_EQ(ErrorOf([&] { packet.SetProperty(kDc, "a[", "b"); }), "102 Bad XPath");
    // A simple property is not an array of one item; counting its items is an error, not 1 or 0.
    EXPECT_EQ(ErrorOf([&] { packet.CountArrayItems(kDc, "source"); }), "102 Bad XPath");
    EXPECT_EQ(ErrorOf([&] { packet.ParseFromBuffer("<a", 2); }), "201 XML parsing failure");
    // The failed parse has emptied the packet, so the source set at the start is gone.
    EXPECT_TRUE(SortedContent(packet).empty());
}

TEST_F(XmpToolkitTest, BothOfTwoLanguagesSurvive)
{
    SXMPMeta packet;
    // An option with an empty value creates the empty array. It fixes the kind of array, which is
    // why the items can be appended with 0.
    packet.SetProperty(kDc, "title", "", kXMP_PropArrayIsAltText);
    for (const char* text : {"Night", "Nuit"})
        packet.AppendArrayItem(kDc, "title", 0, text);
    packet.SetQualifier(kDc, "title[1]", kXml, "lang", "x-default");
    packet.SetQualifier(kDc, "title[2]", kXml, "lang", "fr");
    const std::string text = packet.SerializeToBuffer(0, 1);
    SXMPMeta parsed;
    parsed.ParseFromBuffer(text.data(), text.size());
    EXPECT_EQ(SortedContent(parsed), SortedContent(packet));
    std::string french;
    // The second item is still the French one, so the order of the languages has survived along
    // with their number.
    EXPECT_TRUE(parsed.GetArrayItem(kDc, "title", 2, &french));
    EXPECT_EQ(french, "Nuit");
}

TEST_F(XmpToolkitTest, ATextWithoutLanguageGetsNone)
{
    SXMPMeta packet;
    // An ordered array, not one of language alternatives: parsing must not invent a language such
    // as "x-default" for its items.
    packet.AppendArrayItem(kDc, "title", kXMP_PropArrayIsOrdered, "Night");
    const std::string text = packet.SerializeToBuffer(0, 1);
    // Parsing into the packet that was serialized replaces its content, so the array still has one
    // item and not two.
    packet.ParseFromBuffer(text.data(), text.size());
    std::string language;
    EXPECT_FALSE(packet.GetQualifier(kDc, "title[1]", kXml, "lang", &language)) << language;
    EXPECT_EQ(packet.CountArrayItems(kDc, "title"), 1);
}

TEST_F(XmpToolkitTest, CopiesKeepEverythingAndAreSeparate)
{
    SXMPMeta packet;
    packet.SetProperty(kDc, "title", "", kXMP_PropArrayIsAltText);
    packet.AppendArrayItem(kDc, "title", 0, "Nuit & jour");
    packet.SetQualifier(kDc, "title[1]", kXml, "lang", "fr");
    packet.AppendArrayItem(kDc, "relation", kXMP_PropArrayIsOrdered, "", kXMP_PropValueIsStruct);
    // last() addresses the structure appended just before. The path must name the field with its
    // prefix, which ComposeStructFieldPath derives from the namespace.
    packet.SetProperty(kDc, SXMPUtils::ComposeStructFieldPath(kDc, "relation[last()]", kXmp, "Label"), "x");

    SXMPMeta copy = packet;
    copy.SetProperty(kXmp, "Label", "red");
    EXPECT_FALSE(packet.DoesPropertyExist(kXmp, "Label"));
    // Deleting the one property of the namespace must leave no trace of it, or the comparison with
    // the original would fail.
    copy.DeleteProperty(kXmp, "Label");
    EXPECT_EQ(SortedContent(copy), SortedContent(packet));
    // Emptying the copy must not touch the nested parts of the original, its qualifier and
    // structure included.
    copy.Erase();
    std::string language;
    EXPECT_TRUE(packet.GetQualifier(kDc, "title[1]", kXml, "lang", &language));
    EXPECT_EQ(language, "fr");
    EXPECT_EQ(packet.CountArrayItems(kDc, "relation"), 1);
}

TEST_F(XmpToolkitTest, LongPacketsSplitForJpegAndMergeBack)
{
    SXMPMeta packet;
    packet.SetProperty(kXmp, "Rating", "3");
    // The three long values cover a simple property, an alternative and a field of a structure.
    // Each '<' is escaped as "&lt;", so the 70000 characters of the description take 280000 bytes
    // when written, far above the limit of 65000 checked below.
    packet.SetProperty(kPhotoshop, "Instructions", std::string(40000, 'i'));
    packet.SetProperty(kCrs, "ToneCurve", "", kXMP_PropArrayIsOrdered);
    packet.AppendArrayItem(kCrs, "ToneCurve", 0, "0, 0");
    packet.AppendArrayItem(kDc, "description", kXMP_PropArrayIsAltText, std::string(70000, '<'));
    packet.SetQualifier(kDc, "description[1]", kXml, "lang", "x-default");
    packet.AppendArrayItem(kDc, "relation", kXMP_PropValueIsArray, "", kXMP_PropValueIsStruct);
    packet.SetProperty(kDc, "relation[1]/xmp:Label", std::string(30000, 'l'));

    std::string standard;
    std::string extended;
    std::string digest;
    SXMPUtils::PackageForJPEG(packet, &standard, &extended, &digest);
    EXPECT_LE(standard.size(), 65000u);
    EXPECT_EQ(digest.size(), 32u);

    SXMPMeta merged;
    merged.ParseFromBuffer(standard.data(), standard.size());
    std::string value;
    // The standard packet names the digest of the extended one, which is how a reader can tell
    // that the two belong together.
    EXPECT_TRUE(merged.GetProperty(kNote, "HasExtendedXMP", &value));
    EXPECT_EQ(value, digest);
    EXPECT_TRUE(merged.DoesPropertyExist(kXmp, "Rating"));

    SXMPMeta rest;
    rest.ParseFromBuffer(extended.data(), extended.size());
    SXMPUtils::MergeFromJPEG(&merged, rest);
    // Equality also means that the merge has taken out HasExtendedXMP, which the original never
    // had.
    EXPECT_EQ(SortedContent(merged), SortedContent(packet));
}

TEST_F(XmpToolkitTest, ShortPacketsStayWholeAndOverlongValuesAreRefused)
{
    SXMPMeta packet;
    packet.SetProperty(kXmp, "Rating", "3");
    std::string standard;
    // Filled beforehand to show that the outputs are cleared when there is nothing to split off,
    // not just left alone.
    std::string extended = "old";
    std::string digest = "old";
    SXMPUtils::PackageForJPEG(packet, &standard, &extended, &digest);
    EXPECT_TRUE(extended.empty() && digest.empty());
    EXPECT_TRUE(standard.ends_with("<?xpacket end=\"w\"?>"));

    // This value has to stay in the standard packet, and its 70000 characters exceed 65000 by
    // themselves.
    packet.SetProperty(kNote, "Anything", std::string(70000, 'n'));
    EXPECT_EQ(ErrorOf([&] { SXMPUtils::PackageForJPEG(packet, &standard, &extended, &digest); }),
              "110 Can't reduce XMP enough for JPEG file");
}

TEST_F(XmpToolkitTest, PrintsNothingWhenAPropertyHasAnotherForm)
{
    // Captures the error stream because a mismatch of forms must be reported by the exception
    // alone, without a message printed on the way.
    testing::internal::CaptureStderr();
    SXMPMeta packet;
    packet.AppendArrayItem(kDc, "title", kXMP_PropArrayIsAlternate, "text");
    packet.SetProperty(kDc, "creator", "text");
    EXPECT_EQ(ErrorOf([&] { packet.SetProperty(kDc, "title", "text"); }), "102 Bad XPath");
    EXPECT_EQ(ErrorOf([&] { packet.AppendArrayItem(kDc, "creator", kXMP_PropArrayIsOrdered, "text"); }),
              "102 Bad XPath");
    // Looking for a field below a text or an array is not an error: the path just leads nowhere.
    for (const char* path : {"creator/xmp:Label", "title/xmp:Label", "title[1]/xmp:Label/xmp:Label"})
        EXPECT_FALSE(packet.DoesPropertyExist(kDc, path)) << path;
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "");

    // Merging replaces the array by the text of the same name, where SetProperty refuses that
    // change.
    SXMPMeta other;
    other.SetProperty(kDc, "title", "other");
    SXMPUtils::MergeFromJPEG(&packet, other);
    std::string title;
    packet.GetProperty(kDc, "title", &title);
    EXPECT_EQ(title, "other");
}

TEST_F(XmpToolkitTest, ForgetsAStructureThatIsReplaced)
{
    testing::internal::CaptureStderr();
    SXMPMeta packet;
    const auto hasField = [&packet](const char* path) { return packet.DoesPropertyExist(kDc, path); };
    // The structures named on the way, relation and xmp:S, are created as needed.
    packet.SetProperty(kDc, "relation/xmp:S/xmp:Label", "text");
    EXPECT_TRUE(hasField("relation/xmp:S/xmp:Label"));
    // With kXMP_DeleteExisting a text may take the place of a structure. A path looked up earlier
    // must not lead to the old field any more.
    packet.SetProperty(kDc, "relation/xmp:S", "text", kXMP_DeleteExisting);
    EXPECT_FALSE(hasField("relation/xmp:S/xmp:Label"));
    packet.DeleteProperty(kDc, "relation");
    packet.AppendArrayItem(kDc, "relation", kXMP_PropArrayIsOrdered, "", kXMP_PropValueIsStruct);
    packet.SetProperty(kDc, "relation[last()]/xmp:Label", "text");
    EXPECT_TRUE(hasField("relation[last()]/xmp:Label"));
    // last() now means the new text. The structure is still there as item 1, so a lookup that kept
    // its former result would wrongly find the label.
    packet.AppendArrayItem(kDc, "relation", 0, "text");
    EXPECT_FALSE(hasField("relation[last()]/xmp:Label"));

    packet.SetProperty(kDc, "source", "text");
    // The question mark makes xmp:S a qualifier of the text, which can be a structure itself. Its
    // field must not be found as a field of source.
    packet.SetProperty(kDc, "source/?xmp:S/xmp:Label", "text");
    EXPECT_TRUE(hasField("source/?xmp:S/xmp:Label"));
    EXPECT_FALSE(hasField("source/xmp:Label"));
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "");
}
