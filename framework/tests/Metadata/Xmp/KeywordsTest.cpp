/*
 * Follows keywords between their forms: paths of levels, texts joined by "|", the flat and
 * hierarchical lists of an XMP packet, and the IPTC record. Writing derives the flat list from the
 * paths, and reading merges both lists again without repeating what a path already holds. The
 * tests write through one function and read through another or through Texts, so that both
 * directions have to agree.
 */
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Foundation/Values/ValueArray.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Iptc/IptcRecords.h>
#include <Vyk/Metadata/Iptc/IptcValues.h>
#include <Vyk/Metadata/Xmp/Keywords.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>
#include <Vyk/Metadata/Xmp/XmpSchema.h>

#include "Support/LogCapture.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace Vyk;
using namespace Vyk::XmpNamespace;
using testing::ElementsAre;
using testing::Optional;

namespace
{

// A missing property gives an empty list, the same as an empty array.
std::vector<std::string> Texts(const XmpMeta& packet, const URI& ns, const std::string& path)
{
    Value value;
    std::vector<std::string> texts;
    if (packet.DoesPropertyExist(ns, path) && packet.GetProperty(ns, path, ValueType::ValueArray, value))
        for (const Value& text : value.AsValueArray())
            texts.push_back(text.AsString());
    return texts;
}

}  // namespace

TEST(Keywords, PathsAndTexts)
{
    // Empty levels are dropped, so "a||b|" and "a|b" become the same path and "|" becomes none.
    // Spaces are kept, which makes " a | b " a path of its own.
    const HierarchicalKeywords paths = XmpHelpers::Unflatten(
        {"Places|France|Paris", "a||b|", "a|b", "|", "", "Animals", "Animals|", " a | b "});
    EXPECT_EQ(paths,
              (HierarchicalKeywords{{" a ", " b "}, {"Animals"}, {"Places", "France", "Paris"}, {"a", "b"}}));
    // Takes the last level of each path, once: B ends two paths. A path that is empty or ends in
    // an empty level gives nothing.
    EXPECT_THAT(XmpHelpers::FlattenHierarchicalKeywords({{}, {"A", "B"}, {"C", "B"}, {"D", ""}, {"E"}}),
                ElementsAre("B", "E"));
}

TEST(Keywords, AreReadFromBothForms)
{
    XMP::FullSchema schema;
    EXPECT_TRUE(Metadata::GetKeywords(schema).empty());
    schema.dc.dc_subject = {"Paris", "Holiday", "Places|Italy"};
    schema.undocumented.lr_hierarchicalSubject = {"Places|France|Paris"};
    // Paris is dropped from the flat list because it is a level of a path, while Places|Italy is
    // split although it comes from that list.
    EXPECT_EQ(Metadata::GetKeywords(schema),
              (HierarchicalKeywords{{"Holiday"}, {"Places", "France", "Paris"}, {"Places", "Italy"}}));
}

TEST(Keywords, AreWrittenInBothForms)
{
    VykTest::LogCapture log;
    XmpMeta packet;
    // An old keyword in a third place, which writing must remove so that it can't contradict the
    // new ones.
    packet.SetProperty(kMicrosoftPhoto, "LastKeywordXMP", ValueArray().Append("old"));
    const HierarchicalKeywords keywords{{"Animals", "Cat"}, {"Pets", "Cat"}, {"Holiday"}};
    EXPECT_TRUE(XmpHelpers::SetKeywords(packet, keywords));
    EXPECT_THAT(Texts(packet, kDc, "subject"), ElementsAre("Cat", "Holiday"));
    EXPECT_THAT(Texts(packet, kLr, "hierarchicalSubject"), ElementsAre("Animals|Cat", "Holiday", "Pets|Cat"));
    EXPECT_FALSE(packet.UsesNameSpace(kMicrosoftPhoto));

    // The separator inside a level would be read back as two levels, so the call is refused and
    // the packet keeps its former keywords.
    EXPECT_FALSE(XmpHelpers::SetKeywords(packet, {{"A|B"}}));
    EXPECT_TRUE(log.Contains("IsValidKeywordsInput - found forbidden '|' character in keyword: \"A|B\""));
    EXPECT_EQ(XmpHelpers::GetKeywords(packet), keywords);

    // Puts the upper levels into the flat list too. Reading still gives the same paths, as Animals
    // and Pets are recognised as levels of them.
    EXPECT_TRUE(Metadata::WriteFullDcSubject(packet, keywords));
    EXPECT_THAT(Texts(packet, kDc, "subject"), ElementsAre("Animals", "Cat", "Holiday", "Pets"));
    EXPECT_EQ(XmpHelpers::GetKeywords(packet), keywords);

    EXPECT_TRUE(XmpHelpers::SetKeywords(packet, {}));
    EXPECT_FALSE(packet.UsesNameSpace(kDc) || packet.UsesNameSpace(kLr));
}

TEST(Keywords, IptcTakesTheLastLevels)
{
    VYKExifLocal exif;
    // Made first, so the load below meets a record without keywords rather than no record, and
    // still gives no value.
    CreateBinaryIptcIfMissing(IptcLocations[0], exif);
    EXPECT_EQ(Metadata::LoadKeywordsFromIptc(exif, IPTCTag::Keywords), std::nullopt);
    EXPECT_TRUE(Metadata::WriteKeywordsToIptc({{"Places", "Paris"}, {"Animals", "Dogs"}, {"Dogs"}}, exif,
                                              IPTCTag::Keywords));
    // Two paths end in Dogs, which is written once. The upper levels are lost here.
    EXPECT_EQ(GetIptcTagValue(exif, IPTCTag::Keywords), Value(ValueArray().Append("Dogs").Append("Paris")));

    // The literal is split because the "a" after \xE9 would count as another hex digit. The single
    // byte E9 must come back as é in UTF-8.
    SetIptcTagValue(exif, IPTCTag::Keywords,
                    ValueArray()
                        .Append("Animals|Dogs")
                        .Append("Orl\xE9"
                                "ans"));
    EXPECT_THAT(Metadata::LoadKeywordsFromIptc(exif, IPTCTag::Keywords),
                Optional(HierarchicalKeywords{{"Animals", "Dogs"}, {"Orl\u00E9ans"}}));

    VykTest::LogCapture log;
    SetIptcTagValue(exif, IPTCTag::City, "Rome");
    EXPECT_EQ(Metadata::LoadKeywordsFromIptc(exif, IPTCTag::City), std::nullopt);
    EXPECT_TRUE(log.Contains("Tag Keywords type should be either array or convertible to array."));
}
