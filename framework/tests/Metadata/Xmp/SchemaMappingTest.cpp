/*
 * Checks the mapping between XMP packets and the typed schema in both directions. Most tests load
 * a small packet, read the schema from it, change a member, write the schema back and then look at
 * single properties by path. That shows both what the schema understands and what a write does to
 * content it has no member for, such as foreign fields, further languages and unreadable values.
 * Templates that visit the members of the schema cover the whole of it without listing its keys.
 */
#include "Metadata/Xmp/SchemaMapping.h"
#include "Metadata/Xmp/SchemaMembers.h"
#include "Support/LogCapture.h"
#include "Support/Samples.h"
#include "Support/TemporaryFolder.h"

#include <cstdio>
#include <set>

#include <gtest/gtest.h>

using namespace std::string_literals;
using namespace Vyk;
using namespace Vyk::XmpNamespace;

namespace
{

/// A packet with these properties; the prefixes are those that the schema's keys use.
std::string Packet(const std::string& properties)
{
    // The namespaces of prefixes a and b differ only in the final slash, yet they are two
    // namespaces with a Rating of their own.
    return R"(<x:xmpmeta xmlns:x="adobe:ns:meta/"><rdf:RDF xmlns:rdf="http://www.w3.org/1999/02/22-rdf-syntax-ns#">
<rdf:Description rdf:about="" xmlns:dc="http://purl.org/dc/elements/1.1/" xmlns:xmp="http://ns.adobe.com/xap/1.0/"
 xmlns:exif="http://ns.adobe.com/exif/1.0/" xmlns:tiff="http://ns.adobe.com/tiff/1.0/"
 xmlns:Iptc4xmpCore="http://iptc.org/std/Iptc4xmpCore/1.0/xmlns/"
 xmlns:Iptc4xmpExt="http://iptc.org/std/Iptc4xmpExt/2008-02-29/" xmlns:plus="http://ns.useplus.org/ldf/xmp/1.0/"
 xmlns:a="http://ns.microsoft.com/photo/1.0/" xmlns:b="http://ns.microsoft.com/photo/1.0"
 xmlns:other="http://example.com/other/">)" +
           properties + "</rdf:Description></rdf:RDF></x:xmpmeta>";
}

// Returns void because ASSERT_EQ needs it. A failed assertion leaves only this helper, and the
// calling test runs on.
void Load(XmpMeta& packet, const std::string& properties)
{
    const std::string text = Packet(properties);
    ASSERT_EQ(packet.LoadFromBuffer(text.data(), static_cast<unsigned>(text.size()), nullptr).code,
              XmpMeta::LoadStatusCode::Success);
}

// The text "(absent)" lets a test tell a missing property from an empty one.
std::string TextOf(const XmpMeta& packet, const URI& ns, const std::string& path)
{
    Value value;
    return packet.GetProperty(ns, path, ValueType::String, value) ? value.AsString() : "(absent)";
}

// The path names a single item, such as title[2], since the language is a qualifier of the item
// and not of the array. Items count from 1.
std::string LanguageOf(const XmpMeta& packet, const std::string& path)
{
    return packet.GetQualifier(kDc, path, kXml, "lang").value_or("(none)");
}

XMP::LocationStructure City(const std::string& name)
{
    XMP::LocationStructure location;
    location.Iptc4xmpExt_City = name;
    return location;
}

/// Gives a member some value of its type.
template <class T>
void Fill(T& value)
{
    // The order of the branches matters. Optionals are opened first and their content filled by
    // recursion, and strings must be caught before the test for resize, which they would pass too.
    // What is left at the end is taken for a structure, whose members are filled one by one.
    if constexpr (requires { value.has_value(); })
        Fill(value.emplace());
    else if constexpr (std::is_same_v<T, std::string>)
        value = "text & more";
    else if constexpr (std::is_arithmetic_v<T>)
        value = 1;
    else if constexpr (std::is_same_v<T, Metadata::DateTime>)
        value = {2021, 3, 4, 5, 6, 7, 120, Metadata::DateTime::TimeZoneOffset{1, 2, 30}};
    else if constexpr (std::is_same_v<T, Rational_T<int>>)
        value = {-5, 2};
    else if constexpr (requires { value.resize(2); })
    {
        // Only the second of the two items is filled. The first keeps its default, so a round trip
        // also proves that an empty item holds its place in the array.
        value.resize(2);
        Fill(value[1]);
    }
    else
        XMP::VisitMembers<T>([&](const char*, auto member) { Fill(value.*member); });
}

}  // namespace

TEST(SchemaMappingTest, EveryMemberIsWrittenAndReadBack)
{
    VykTest::LogCapture log;
    XMP::FullSchema schema;
    Fill(schema);
    std::set<std::string> keys;
    // The outer visit yields the parts of the schema and the inner one the keys of each part. Only
    // the type of a part is needed for that, and the set counts a key once even if several parts
    // should have it.
    XMP::VisitMembers<XMP::FullSchema>([&](const char*, auto part) {
        using Part = std::remove_cvref_t<decltype(schema.*part)>;
        XMP::VisitMembers<Part>([&](const char* key, auto) { keys.insert(key); });
    });
    // The number guards the visit itself: were members skipped, the loops below would pass without
    // having tested them. It has to change whenever the schema gains or loses a key.
    EXPECT_EQ(keys.size(), 87u);

    XmpMeta packet;
    EXPECT_TRUE(packet.SetXMPSchema(schema));
    EXPECT_TRUE(*packet.GetXMPSchema() == schema);
    // Equality alone could hide a member that is written under a wrong name and read back from
    // there, so each key is also looked up in the packet.
    for (const std::string& key : keys)
    {
        const XmpTag tag = XMP::ResolveXmpPropertyKey(key);
        EXPECT_TRUE(packet.DoesPropertyExist(tag.ns, tag.name)) << key;
    }

    // The schema has no member for this property. Writing an empty schema has to remove each
    // property with a key, but not this one.
    packet.SetProperty(kXmp, "Nickname", "stays");
    EXPECT_TRUE(packet.SetXMPSchema({}));
    EXPECT_TRUE(*packet.GetXMPSchema() == XMP::FullSchema());
    for (const std::string& key : keys)
    {
        const XmpTag tag = XMP::ResolveXmpPropertyKey(key);
        EXPECT_FALSE(packet.DoesPropertyExist(tag.ns, tag.name)) << key;
    }
    EXPECT_EQ(TextOf(packet, kXmp, "Nickname"), "stays");
    EXPECT_TRUE(log.Lines().empty());
}

TEST(SchemaMappingTest, KeysNameTheirNamespace)
{
    EXPECT_EQ(XMP::ResolveXmpPropertyKey("exif_GPSAltitudeRef"), (XmpTag{kExif, "GPSAltitudeRef"}));
    EXPECT_EQ(XMP::ResolveXmpPropertyKey("MicrosoftPhotoLegacy_Rating"),
              (XmpTag{kMicrosoftPhotoLegacy, "Rating"}));
    // A prefix that is not known throws instead of yielding a tag without a namespace.
    EXPECT_THROW(XMP::ResolveXmpPropertyKey("abc_Title"), std::out_of_range);
}

TEST(SchemaMappingTest, ReadsWhatItCan)
{
    VykTest::LogCapture log;
    XmpMeta packet;
    Load(packet, R"(
<exif:WhiteBalance>Auto</exif:WhiteBalance><exif:PixelXDimension>4000</exif:PixelXDimension>
<tiff:XResolution>300</tiff:XResolution><tiff:YResolution>2/4</tiff:YResolution>
<exif:Flash rdf:parseType="Resource"><exif:Fired>True</exif:Fired></exif:Flash>
<dc:subject><rdf:Bag/></dc:subject><Iptc4xmpCore:Scene>no array</Iptc4xmpCore:Scene>
<dc:title><rdf:Alt><rdf:li xml:lang="x-default">A</rdf:li><rdf:li xml:lang="fr">B</rdf:li></rdf:Alt></dc:title>
<Iptc4xmpExt:ModelAge><rdf:Bag><rdf:li>12</rdf:li><rdf:li>x</rdf:li><rdf:li>30</rdf:li></rdf:Bag></Iptc4xmpExt:ModelAge>
<Iptc4xmpExt:LocationShown><rdf:Bag><rdf:li rdf:parseType="Resource"/><rdf:li rdf:parseType="Resource">
<Iptc4xmpExt:City>Lyon</Iptc4xmpExt:City></rdf:li></rdf:Bag></Iptc4xmpExt:LocationShown>
<a:Rating>75</a:Rating><b:Rating>50</b:Rating>)");

    const XMP::FullSchema schema = *packet.GetXMPSchema();
    // "Auto" is no integer, so the optional member stays empty. The failure costs only this value,
    // and the properties after it are still read.
    EXPECT_FALSE(schema.exif.exif_WhiteBalance);
    EXPECT_EQ(schema.exif.exif_PixelXDimension, 4000);
    // A resolution without a denominator is read as a fraction over 1, while 2/4 keeps its terms
    // and is not reduced to 1/2.
    EXPECT_EQ(schema.tiff.tiff_XResolution->ToString(), "300/1");
    EXPECT_EQ(schema.tiff.tiff_YResolution->ToString(), "2/4");
    EXPECT_EQ(schema.exif.exif_Flash->exif_Fired, true);
    EXPECT_FALSE(schema.exif.exif_Flash->exif_Mode);
    // An empty bag gives an optional that is set but holds no items, which differs from an absent
    // property. Plain text where an array is expected, as in Scene, gives no items.
    EXPECT_TRUE(schema.dc.dc_subject && schema.dc.dc_subject->empty());
    EXPECT_TRUE(schema.iptc.Iptc4xmpCore_Scene.empty());
    EXPECT_EQ(schema.iptc.dc_title, (XMP::Alt<std::string>{"A", "B"}));
    // The unreadable item becomes 0 rather than being dropped, so 30 keeps its third place.
    EXPECT_EQ(schema.iptc.Iptc4xmpExt_ModelAge, (XMP::Bag<int>{12, 0, 30}));
    // The structure without fields likewise stays as a default item ahead of Lyon.
    EXPECT_EQ(schema.iptc.Iptc4xmpExt_LocationShown, (XMP::Bag<XMP::LocationStructure>{{}, City("Lyon")}));
    EXPECT_EQ(schema.undocumented.MicrosoftPhoto_Rating, 75);
    EXPECT_EQ(schema.undocumented.MicrosoftPhotoLegacy_Rating, 50);

    EXPECT_TRUE(
        log.Contains("INFO XMP parsing: Error parsing data at WhiteBalance:http://ns.adobe.com/exif/1.0/, "
                     "using nullopt instead(Failed to read int value)"));
    // The index in the message counts from 1 as XMP paths do, so [2] is the item "x". Items fall
    // back to a default value, whereas the optional above falls back to nullopt.
    EXPECT_TRUE(
        log.Contains("INFO XMP parsing: Error parsing data at ModelAge[2]:"
                     "http://iptc.org/std/Iptc4xmpExt/2008-02-29/, using default value instead("));
}

TEST(SchemaMappingTest, WritingOneMemberLeavesTheRestAsItWas)
{
    VykTest::LogCapture log;
    XmpMeta packet;
    Load(packet, R"(
<exif:WhiteBalance>Auto</exif:WhiteBalance><tiff:XResolution>300</tiff:XResolution><dc:subject><rdf:Bag/></dc:subject>
<exif:Flash rdf:parseType="Resource"><exif:Fired>True</exif:Fired><other:Gel>blue</other:Gel></exif:Flash>
<dc:title><rdf:Alt><rdf:li xml:lang="x-default">A</rdf:li><rdf:li xml:lang="fr">B</rdf:li></rdf:Alt></dc:title>)");
    // The packet holds what a careless write would alter: "Auto" reads as nothing, 300 would come
    // back as 300/1, the bag is empty and the title has languages that the schema does not show.
    const std::string before = packet.SaveToString();
    XMP::FullSchema schema = *packet.GetXMPSchema();
    schema.iptc.xmp_Rating = 3;
    EXPECT_TRUE(packet.SetXMPSchema(schema));
    EXPECT_EQ(TextOf(packet, kXmp, "Rating"), "3");
    // With the added rating gone again, the text must match the earlier one exactly. This proves
    // that unchanged members were not written anew.
    packet.DeleteProperty(kXmp, "Rating");
    EXPECT_EQ(packet.SaveToString(), before);

    // Unknown fields outlive a change of those beside them.
    schema.exif.exif_Flash->exif_Mode = 2;
    EXPECT_TRUE(packet.SetXMPSchema(schema));
    EXPECT_EQ(TextOf(packet, kExif, "Flash/exif:Mode"), "2");
    EXPECT_EQ(TextOf(packet, kExif, "Flash/other:Gel"), "blue");
}

TEST(SchemaMappingTest, AlternativesKeepTheirLanguages)
{
    XmpMeta packet;
    Load(packet, R"(<dc:title><rdf:Alt><rdf:li xml:lang="x-default">A</rdf:li><rdf:li xml:lang="fr">B</rdf:li>
<rdf:li xml:lang="de">C</rdf:li></rdf:Alt></dc:title>)");
    XMP::FullSchema schema = *packet.GetXMPSchema();
    // Each call writes to the same packet, so it starts from the titles and languages that the
    // call before it left. It returns the language of each item in order, with a blank after each.
    const auto write = [&](XMP::Alt<std::string> title) {
        schema.iptc.dc_title = std::move(title);
        EXPECT_TRUE(packet.SetXMPSchema(schema));
        EXPECT_EQ(packet.GetXMPSchema()->iptc.dc_title, schema.iptc.dc_title);
        std::string languages;
        for (std::size_t i = 1; i <= schema.iptc.dc_title.size(); ++i)
            languages += LanguageOf(packet, "title[" + std::to_string(i) + "]") + ' ';
        return languages;
    };
    // The first text is new but keeps its language by its place, as the number of items is
    // unchanged.
    EXPECT_EQ(write({"A2", "B", "C"}), "x-default fr de ");
    // With B gone, C moves from the third place to the second and takes "de" along. Going by place
    // alone would label it "fr".
    EXPECT_EQ(write({"A2", "C"}), "x-default de ");
    EXPECT_EQ(write({"New"}), "x-default ");
    // An added text has no language to inherit and is marked "und", for undetermined.
    EXPECT_EQ(write({"New", "Newer"}), "x-default und ");
    EXPECT_EQ(write({}), "");
    // Nothing is left to inherit from after the title was emptied, so the first item becomes the
    // default again.
    EXPECT_EQ(write({"Again"}), "x-default ");

    Load(packet, R"(<dc:title><rdf:Alt><rdf:li xml:lang="fr">Nuit</rdf:li></rdf:Alt></dc:title>)");
    // The only existing item is French and not the default. The new text is therefore put before
    // it as x-default, and "Nuit" stays, so reading gives two items although one was written.
    schema.iptc.dc_title = {"Night"};
    EXPECT_TRUE(packet.SetXMPSchema(schema));
    EXPECT_EQ(packet.GetXMPSchema()->iptc.dc_title, (XMP::Alt<std::string>{"Night", "Nuit"}));
    EXPECT_EQ(LanguageOf(packet, "title[1]") + LanguageOf(packet, "title[2]"), "x-defaultfr");
}

TEST(SchemaMappingTest, TheFirstLanguageStandsForAText)
{
    XmpMeta packet;
    Load(packet, R"(<Iptc4xmpExt:LocationShown><rdf:Bag><rdf:li rdf:parseType="Resource">
<Iptc4xmpExt:LocationName><rdf:Alt><rdf:li xml:lang="x-default">Louvre</rdf:li><rdf:li xml:lang="de">Museum</rdf:li>
</rdf:Alt></Iptc4xmpExt:LocationName></rdf:li></rdf:Bag></Iptc4xmpExt:LocationShown>)");
    XMP::FullSchema schema = *packet.GetXMPSchema();
    // A reference into the schema, so the assignments below change what is written next.
    XMP::OptionalText& name = schema.iptc.Iptc4xmpExt_LocationShown.at(0).Iptc4xmpExt_LocationName;
    EXPECT_EQ(name, "Louvre");
    name = "Orsay";
    EXPECT_TRUE(packet.SetXMPSchema(schema));
    const std::string path = "LocationShown[1]/Iptc4xmpExt:LocationName";
    EXPECT_EQ(TextOf(packet, kIptc4xmpExt, path + "[1]"), "Orsay");
    // The schema shows one text only, so a write replaces the first language and leaves the others
    // alone.
    EXPECT_EQ(TextOf(packet, kIptc4xmpExt, path + "[2]"), "Museum");
    // Clearing the text removes the whole alternative, including the German item that the schema
    // never showed.
    name.reset();
    EXPECT_TRUE(packet.SetXMPSchema(schema));
    EXPECT_FALSE(packet.DoesPropertyExist(kIptc4xmpExt, path));
}

TEST(SchemaMappingTest, OlderNamesStandForNewerOnesAndFollowThem)
{
    XmpMeta packet;
    Load(packet, R"(<tiff:Software>old</tiff:Software><xmp:CreatorTool>new</xmp:CreatorTool>
<tiff:Artist>Ann</tiff:Artist><exif:DateTimeDigitized>2021-03-04</exif:DateTimeDigitized>
<tiff:Copyright><rdf:Alt/></tiff:Copyright>
<tiff:ImageDescription><rdf:Alt><rdf:li xml:lang="x-default">Night</rdf:li><rdf:li xml:lang="fr">Nuit</rdf:li>
</rdf:Alt></tiff:ImageDescription>)");
    XMP::FullSchema schema = *packet.GetXMPSchema();
    // Both names are present here, and the newer one wins over tiff:Software.
    EXPECT_EQ(schema.basic.xmp_CreatorTool, "new");
    EXPECT_EQ(schema.basic.xmp_CreateDate->day, 4u);
    // The older property is a single text, which is read as a sequence of one item.
    EXPECT_EQ(schema.iptc.dc_creator, XMP::Seq<std::string>{"Ann"});
    // Only the default language is taken from the older name, so "Nuit" does not appear in the
    // schema.
    EXPECT_EQ(schema.iptc.dc_description, XMP::Alt<std::string>{"Night"});
    EXPECT_TRUE(schema.iptc.dc_rights.empty());

    schema.iptc.dc_description = {"Day"};
    schema.iptc.dc_creator = {"Ben"};
    EXPECT_TRUE(packet.SetXMPSchema(schema));
    const std::string text = packet.SaveToString();
    // The check goes through saved text and a second packet, so it covers what a later reader
    // would find and not just the state in memory.
    XmpMeta saved;
    saved.LoadFromBuffer(text.data(), static_cast<unsigned>(text.size()), nullptr);
    EXPECT_TRUE(*saved.GetXMPSchema() == schema);
    // The creator tool was not changed, so its older name keeps its differing value. A write
    // touches an older name only along with the member it stands for.
    EXPECT_EQ(TextOf(saved, kTiff, "Software"), "old");
    // The description was changed, and its older name follows in the default language while the
    // French item stays.
    EXPECT_EQ(TextOf(saved, kTiff, "ImageDescription[1]"), "Day");
    EXPECT_EQ(TextOf(saved, kTiff, "ImageDescription[2]"), "Nuit");
    // The changed creator is handled differently: the old tiff:Artist is removed rather than
    // updated.
    EXPECT_EQ(TextOf(saved, kTiff, "Artist"), "(absent)");
}

TEST(SchemaMappingTest, ItemsOfArraysAreNotMixedUp)
{
    XmpMeta packet;
    Load(packet, R"(<Iptc4xmpExt:LocationShown><rdf:Bag>
<rdf:li rdf:parseType="Resource"><Iptc4xmpExt:City>Lyon</Iptc4xmpExt:City><other:Id>1</other:Id></rdf:li>
<rdf:li rdf:parseType="Resource"><Iptc4xmpExt:City>Nice</Iptc4xmpExt:City><other:Id>2</other:Id></rdf:li>
</rdf:Bag></Iptc4xmpExt:LocationShown>)");
    XMP::FullSchema schema = *packet.GetXMPSchema();
    auto& locations = schema.iptc.Iptc4xmpExt_LocationShown;

    // Each case works on a clone, so it starts from the packet as loaded with Lyon as 1 and Nice
    // as 2.
    const std::shared_ptr<XmpMeta> swapped = packet.Clone();
    std::swap(locations[0], locations[1]);
    EXPECT_TRUE(swapped->SetXMPSchema(schema));
    EXPECT_EQ(TextOf(*swapped, kIptc4xmpExt, "LocationShown[1]/Iptc4xmpExt:City"), "Nice");
    // The identifier of Lyon must not end up beside Nice. Whether the item keeps its own
    // identifier or has none is left open here.
    EXPECT_NE(TextOf(*swapped, kIptc4xmpExt, "LocationShown[1]/other:Id"), "1");

    const std::shared_ptr<XmpMeta> edited = packet.Clone();
    // Without their cities the items have nothing left to be recognised by. Their number is
    // unchanged, so each keeps the unknown field at its place.
    for (XMP::LocationStructure& location : locations)
        location.Iptc4xmpExt_City.reset();
    EXPECT_TRUE(edited->SetXMPSchema(schema));
    for (const char* number : {"1", "2"})
        EXPECT_EQ(TextOf(*edited, kIptc4xmpExt, "LocationShown["s + number + "]/other:Id"), number);

    locations = {City("Nice")};
    EXPECT_TRUE(packet.SetXMPSchema(schema));
    // The single item left equals the former second one, so it brings identifier 2 along to the
    // first place.
    EXPECT_EQ(TextOf(packet, kIptc4xmpExt, "LocationShown[1]/other:Id"), "2");
    // A changed field must not make the item count as a new one, so its identifier stays.
    locations[0].Iptc4xmpExt_CountryCode = "FR";
    EXPECT_TRUE(packet.SetXMPSchema(schema));
    EXPECT_EQ(TextOf(packet, kIptc4xmpExt, "LocationShown[1]/other:Id"), "2");

    locations.insert(locations.begin(), City("Paris"));
    EXPECT_TRUE(packet.SetXMPSchema(schema));
    EXPECT_EQ(packet.GetXMPSchema()->iptc.Iptc4xmpExt_LocationShown, locations);
    // Paris is new and must not inherit the identifier of the item whose place it takes.
    EXPECT_EQ(TextOf(packet, kIptc4xmpExt, "LocationShown[1]/other:Id"), "(absent)");
}

TEST(SchemaMappingTest, WritesNoFieldsIntoAnArray)
{
    const VykTest::LogCapture log;
    // The existing item is itself an array and cannot hold the fields of a location. Writing one
    // city over it fails, while writing two succeeds; in both cases the packet must still save to
    // text that loads.
    for (const std::size_t count : {1, 2})
    {
        XmpMeta packet;
        Load(packet,
             R"(<Iptc4xmpExt:LocationShown><rdf:Bag><rdf:li><rdf:Bag><rdf:li>Lyon</rdf:li></rdf:Bag></rdf:li>
</rdf:Bag></Iptc4xmpExt:LocationShown>)");
        XMP::FullSchema schema = *packet.GetXMPSchema();
        schema.iptc.Iptc4xmpExt_LocationShown.assign(count, City("Ulm"));
        EXPECT_EQ(packet.SetXMPSchema(schema), count == 2);
        const std::string text = packet.SaveToString();
        EXPECT_EQ(XmpMeta().LoadFromBuffer(text.data(), static_cast<unsigned>(text.size()), nullptr).code,
                  XmpMeta::LoadStatusCode::Success);
    }
}

TEST(SchemaMappingTest, FindsImageCreatorsOfOtherPrograms)
{
    XmpMeta packet;
    Load(packet, R"(<plus:ImageCreator><rdf:Seq><rdf:li rdf:parseType="Resource">
<plus:ImageCreatorName>Ann</plus:ImageCreatorName></rdf:li></rdf:Seq></plus:ImageCreator>)");
    XMP::FullSchema schema = *packet.GetXMPSchema();
    // Here the property stands in the kPlus namespace, while the schema also knows
    // kPlusImageCreator. Reading has to find it in this place too.
    ASSERT_EQ(schema.iptc.plus_ImageCreator.size(), 1u);
    EXPECT_EQ(schema.iptc.plus_ImageCreator[0].plus_ImageCreatorName, "Ann");

    schema.iptc.plus_ImageCreator[0].plus_ImageCreatorName = "Ben";
    EXPECT_TRUE(packet.SetXMPSchema(schema));
    // A change goes back to where the value was found.
    EXPECT_EQ(TextOf(packet, kPlus, "ImageCreator[1]/plus:ImageCreatorName"), "Ben");
    schema.iptc.plus_ImageCreator.clear();
    EXPECT_TRUE(packet.SetXMPSchema(schema));
    // After clearing, neither namespace may be in use, so no second copy was written on the way.
    EXPECT_FALSE(packet.UsesNameSpace(kPlus) || packet.UsesNameSpace(kPlusImageCreator));
}

TEST(SchemaMappingTest, RefusedValuesEndTheWriteWithAMessageForEachLevel)
{
    VykTest::LogCapture log;
    XmpMeta packet;
    XMP::FullSchema schema;
    schema.basic.xmp_Label = "Red";
    // The byte 0xFF can't occur in UTF-8, so the packet refuses this text.
    schema.iptc.Iptc4xmpCore_CreatorContactInfo.emplace().Iptc4xmpCore_CiAdrCity = "\xFF";
    schema.tiff.tiff_Make = "Make";
    EXPECT_FALSE(packet.SetXMPSchema(schema));
    const std::vector<std::string> lines = log.Lines();
    // One refused value gives a message for each level it passes on its way out, from the value
    // itself up to the whole schema.
    ASSERT_EQ(lines.size(), 4u);
    EXPECT_EQ(lines[1],
              "ERROR XMP writing : Failed to write struct property CreatorContactInfo in namespace "
              "http://iptc.org/std/Iptc4xmpCore/1.0/xmlns/ (error : Failed to write)");
    // The level above the contact info has no property name of its own, hence the two blanks in
    // the message.
    EXPECT_EQ(lines[2],
              "ERROR XMP writing : Failed to write struct property  in namespace "
              "http://iptc.org/std/Iptc4xmpExt/2008-02-29/ (error : Failed to write)");
    EXPECT_EQ(lines[3], "ERROR Vyk::XmpMeta::SetXMPSchema: Failed to write");
    // The write stops at the failure and is not undone: the label written before it stays in the
    // packet, and the make that would come after it is missing.
    EXPECT_EQ(TextOf(packet, kXmp, "Label"), "Red");
    EXPECT_EQ(TextOf(packet, kTiff, "Make"), "(absent)");
}
