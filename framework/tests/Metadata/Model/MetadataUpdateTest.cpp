/*
 * Checks how a new metadata object is made from an existing one by stripping data, removing tags
 * and setting values, while the source stays as it was. A test fills an EXIF store or an XMP
 * packet by hand, builds a source from it, runs an update and looks at single locations, raw bytes
 * or the creation way. Much of it concerns copies that other programs keep in tags of their own: a
 * changed or removed value takes its copies along, while a value written back unchanged leaves
 * them. A refused update gives a null pointer.
 */
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Iptc/IptcRecords.h>
#include <Vyk/Metadata/Iptc/IptcValues.h>
#include <Vyk/Metadata/Model/Metadata.h>
#include <Vyk/Metadata/Model/MetadataUpdate.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>

#include "Metadata/Iptc/IptcBytes.h"
#include "Metadata/Xmp/VisitProperties.h"
#include "Support/LinearTime.h"
#include "Support/LogCapture.h"

#include <algorithm>
#include <iterator>
#include <set>

#include <gmock/gmock.h>

using namespace Vyk::Metadata;
using CreationWay = Metadata::CreationWay;
using DataToStrip = Metadata::DataToStrip;
using MetadataPointer = std::shared_ptr<const Metadata>;

namespace
{

/// Has binary IPTC, a rating and a city.
MetadataPointer MakeSource()
{
    Vyk::Exif exif;
    VYKExif& store = *exif.GetInternalExif();
    // The rating is in EXIF alone and the city in binary IPTC alone, with no XMP, so a test can
    // tell which further places an update has filled.
    store.SetTagValue({0, 18246}, 2);
    CreateBinaryIptcIfMissing(IptcLocations[0], store);
    SetIptcTagValue(store, IPTCTag::City, "Paris");
    return Metadata::CreateMetadata_Legacy(exif);
}

// Reads a single location without falling back to others, unlike GetTagItem, which would hide a
// place that was missed.
std::optional<TagValue> GetAt(const MetadataPointer& metadata, Location location, TagId tag)
{
    return metadata->GetTagItemFromLocation(location, tag);
}

}  // namespace

TEST(MetadataUpdate, WritesAndRemovesTagsAtAllTheirPlaces)
{
    const VykTest::LogCapture log(Vyk::LogLevel::Info);
    const MetadataPointer source = MakeSource();
    // The arguments after the source are the data to strip, the tags to remove and the values to
    // set, in this order.
    const auto updated =
        Metadata::CreateUpdatedMetadata(*source, {}, {TagId::Rating}, {{TagId::ImageCity, "Lyon"}});
    ASSERT_TRUE(updated);
    EXPECT_EQ(updated->GetTagItem(TagId::Rating), std::nullopt);
    EXPECT_EQ(GetAt(updated, Location::BinaryIPTC, TagId::ImageCity), TagValue("Lyon"));
    // The source had no city in XMP: an update also fills places of a tag that were empty before.
    EXPECT_EQ(GetAt(updated, Location::XMPIPTC, TagId::ImageCity), TagValue("Lyon"));
    EXPECT_EQ(source->GetTagItem(TagId::ImageCity), TagValue("Paris"));
    // The EXIF carries the packet.
    const auto reread = Metadata::CreateMetadata_Legacy(*updated->GetExifRepresentation());
    EXPECT_EQ(reread->GetAllTagItems(), updated->GetAllTagItems());
    EXPECT_THAT(log.Lines(), testing::IsEmpty());
}

TEST(MetadataUpdate, TouchesOnlyThePlacesAskedFor)
{
    const Location places[] = {Location::XMP, Location::XMPIPTC};
    const auto updated = MetadataInternalAccess::UpdateExifUsingTagValues(
        MakeSource(), {{TagId::Rating, 5}, {TagId::ImageCity, "Lyon"}}, {}, places);
    // Exif and BinaryIPTC are not among the places asked for, so they keep 2 and "Paris" and now
    // disagree with the XMP locations.
    EXPECT_EQ(GetAt(updated, Location::Exif, TagId::Rating), TagValue(2));
    EXPECT_EQ(GetAt(updated, Location::XMP, TagId::Rating), TagValue(5));
    EXPECT_EQ(GetAt(updated, Location::BinaryIPTC, TagId::ImageCity), TagValue("Paris"));
    EXPECT_EQ(GetAt(updated, Location::XMPIPTC, TagId::ImageCity), TagValue("Lyon"));
}

TEST(MetadataUpdate, NoCopyOfARemovedTextStays)
{
    const std::string creator = VykTest::Dataset(2, 80, "Annie");
    // The note holds the name twice: inside an IPTC record, and as plain text that 27 null bytes
    // fill up to 32 bytes.
    const std::string note = "note" + creator + "Annie" + std::string(27, '\0') + "end";
    Vyk::Exif exif;
    VYKExif& store = *exif.GetInternalExif();
    for (const char* path : {"0:315", "1:315", "0:40093", "E:42032"})
        VykTest::SetBytes(store, path, "Annie", kPropertyTypeAscii);
    VykTest::SetBytes(store, "E:37500", note);
    VykTest::SetBytes(store, "0:34853:28", "Annietown");
    // One block hides another one, and the last is damaged.
    VykTest::SetBytes(
        store, "0:34377",
        VykTest::Resource(1028, creator) + VykTest::Resource(1028, creator) + "8BIM, damaged: Annie");
    // The packet has the name as a plain value, as the end of a keyword path, behind a coordinate
    // and within longer texts of a nested location. Comparing whole values with "Annie" would miss
    // most of these.
    VykTest::SetBytes(store, "0:700", R"(<x:xmpmeta xmlns:x="adobe:ns:meta/">
<rdf:RDF xmlns:rdf="http://www.w3.org/1999/02/22-rdf-syntax-ns#"><rdf:Description rdf:about=""
  xmlns:aux="http://ns.adobe.com/exif/1.0/aux/" aux:OwnerName="Annie"
  xmlns:digiKam="http://www.digikam.org/ns/1.0/" digiKam:TagsList="People/Annie"
  xmlns:drone-dji="http://www.dji.com/drone-dji/1.0/" drone-dji:GpsLatitude="+1 Annie"
  xmlns:Iptc4xmpExt="http://iptc.org/std/Iptc4xmpExt/2008-02-29/">
 <Iptc4xmpExt:LocationCreated><rdf:Bag><rdf:li Iptc4xmpExt:City="Annietown"
  Iptc4xmpExt:Sublocation="Annie's"/></rdf:Bag></Iptc4xmpExt:LocationCreated>
</rdf:Description></rdf:RDF></x:xmpmeta>)");
    const auto updated = Metadata::CreateUpdatedMetadata(
        *Metadata::CreateMetadata_Legacy(exif), {},
        {TagId::ContactCreator, TagId::ImageCity, TagId::ImageLocation, TagId::Keywords, TagId::GPSDegrees},
        {});
    ASSERT_TRUE(updated);
    const VYKExif& left = *updated->GetExifRepresentation()->GetInternalExif();
    // "Annietown" contains the name too, so one search covers the city, the GPS text and the
    // creator. Returning true continues with the next tag.
    left.EnumerateTags(VYKExif::kAllTags, [&left](const VYKPropertyID& path, const VYKExif&) {
        EXPECT_THAT(VykTest::GetBytes(left, path.ToString()), testing::Not(testing::HasSubstr("Annie")))
            << path.ToString();
        return true;
    });
    // The text in the maker note is overwritten, not cut out, so the bytes behind it keep their
    // positions.
    EXPECT_EQ(VykTest::GetBytes(left, "E:37500").size(), note.size());
}

TEST(MetadataUpdate, AChangedTextLeavesNoCopyForWindows)
{
    const std::string paths[] = {"0:40091", "0:40092", "0:40093", "0:40094"};
    // Gives each of the four Windows tags the text "old", runs one update and returns the paths
    // that are still there. The second argument decides which of them counts as a copy of
    // something that changed.
    const auto listCopies = [&paths](const std::string& iptc, const TagValues& values) {
        Vyk::Exif exif;
        VYKExif& store = *exif.GetInternalExif();
        for (const std::string& path : paths)
            VykTest::SetBytes(store, path, "old", kPropertyTypeByte);
        VykTest::SetBytes(store, "0:33723", iptc);
        // Parses the block that was just set as raw bytes; called earlier, it would find none of
        // the records.
        ParseIRBAndIPTCTags(store);
        const auto updated =
            Metadata::CreateUpdatedMetadata(*Metadata::CreateMetadata_Legacy(exif), {}, {}, values);
        EXPECT_EQ(updated->GetCreationWay(), CreationWay::NonDestructiveUpdate);
        std::set<std::string> left;
        for (const std::string& path : paths)
            if (updated->GetExifRepresentation()->GetInternalExif()->HasTag(VYKPropertyID(path)))
                left.insert(path);
        return left;
    };
    using testing::ElementsAre;
    // A keyword record in IPTC, which gives the source a keyword that an update can replace.
    const std::string oldKeyword = VykTest::Dataset(2, 25, "old");
    const TagValue keywords = Vyk::HierarchicalKeywords{{"new"}};
    // Each value takes one path along: the title 0:40091, the comment 0:40092, the creator 0:40093
    // and the keywords 0:40094. The keyword case needs the old IPTC keyword, as the check after
    // these shows.
    EXPECT_THAT(listCopies({}, {{TagId::StatusTitle, "new"}}), ElementsAre(paths[1], paths[2], paths[3]));
    EXPECT_THAT(listCopies({}, {{TagId::UserComment, "new"}}), ElementsAre(paths[0], paths[2], paths[3]));
    EXPECT_THAT(listCopies({}, {{TagId::ContactCreator, std::vector<std::string>{"new"}}}),
                ElementsAre(paths[0], paths[1], paths[3]));
    EXPECT_THAT(listCopies(oldKeyword, {{TagId::Keywords, keywords}}),
                ElementsAre(paths[0], paths[1], paths[2]));
    // These were no copies of what hosts saw.
    EXPECT_THAT(listCopies({}, {{TagId::Keywords, keywords}}), testing::SizeIs(4));
    // Setting empty lists where the source has neither keywords nor creators is no change, so the
    // Windows tags stay.
    EXPECT_THAT(listCopies({}, {{TagId::Keywords, Vyk::HierarchicalKeywords()},
                                {TagId::ContactCreator, std::vector<std::string>()}}),
                testing::SizeIs(4));
    // The description has no partner among the four paths, so changing it leaves them alone, even
    // though the source has a keyword.
    EXPECT_THAT(listCopies(oldKeyword, {{TagId::ContentDescription, "new"}}), testing::SizeIs(4));
}

// A host may write back its whole form after the user changed one field. Fields that stayed the
// same must then not destroy what other programs have stored, and differences that the form itself
// causes, such as line ends, must not count as changes.
TEST(MetadataUpdate, AFormWrittenBackKeepsTheTextsOfOtherPrograms)
{
    Vyk::Exif exif;
    VYKExif& store = *exif.GetInternalExif();
    const std::string windowsPaths[] = {"0:40091", "0:40092", "0:40093", "0:40094"};
    for (const std::string& path : windowsPaths)
        VykTest::SetBytes(store, path, "typed in Windows");
    // The description has a Windows line end and the IPTC title "Dusk" differs from the XMP title
    // "Night", so the places disagree from the start.
    VykTest::SetBytes(store, "0:270", "first\r\nsecond", kPropertyTypeAscii);
    VykTest::SetBytes(store, "0:33723", VykTest::Dataset(2, 5, "Dusk"));
    ParseIRBAndIPTCTags(store);
    VykTest::SetBytes(store, "0:700", R"(<x:xmpmeta xmlns:x="adobe:ns:meta/">
<rdf:RDF xmlns:rdf="http://www.w3.org/1999/02/22-rdf-syntax-ns#"><rdf:Description rdf:about=""
  xmlns:a="http://ns.acdsee.com/iptc/1.0/" a:author="Bob" a:caption="a boat" a:notes="call Bob"
  a:rating="3" a:categories="trips" a:keywords="Bob" xmlns:digiKam="http://www.digikam.org/ns/1.0/"
  digiKam:TagsList="quay"
  xmlns:dc="http://purl.org/dc/elements/1.1/" xmlns:xmp="http://ns.adobe.com/xap/1.0/" xmp:Rating="4">
 <dc:title><rdf:Alt><rdf:li xml:lang="x-default">Night</rdf:li></rdf:Alt></dc:title>
 <dc:creator><rdf:Seq><rdf:li>Bob</rdf:li></rdf:Seq></dc:creator>
 <dc:subject><rdf:Bag><rdf:li>pier</rdf:li></rdf:Bag></dc:subject>
</rdf:Description></rdf:RDF></x:xmpmeta>)");
    const auto source = Metadata::CreateMetadata_Legacy(exif);
    using Names = std::set<std::string>;
    // Lists the Windows paths that still have content together with the property names in two
    // foreign XMP namespaces. The names do not overlap with the paths, so one set can hold both.
    const auto listCopies = [&windowsPaths](const Metadata& metadata) {
        Names names;
        for (const std::string& path : windowsPaths)
            if (!VykTest::GetBytes(*metadata.GetExifRepresentation()->GetInternalExif(), path).empty())
                names.insert(path);
        for (const Vyk::URI& ns :
             {Vyk::URI("http://ns.acdsee.com/iptc/1.0/"), Vyk::URI("http://www.digikam.org/ns/1.0/")})
            for (const std::string& name : metadata.GetXmpTagItems(ns))
                names.insert(name);
        return names;
    };

    // Inserting into a map does not overwrite existing keys, so the values of a case win and the
    // form fills in the rest. The form is copied into the lambda, and each call starts from the
    // same one.
    const auto change = [form = source->GetAllWritableTagItems()](TagValues values) {
        values.insert(form.begin(), form.end());
        return values;
    };
    // A form may send an empty text for each field it shows. These are the writable text tags that
    // the source does not have, so writing them must change nothing.
    TagValues emptyFields;
    for (const auto& [tag, info] : GetInternalTagInfos())
        if (info.accessType == AccessType::Writable && info.tagType == TagType::String &&
            !source->GetTagItem(tag))
            emptyFields.emplace(tag, "");
    struct Case
    {
        TagValues values;
        Names gone;
    };
    // Blanks and line breaks at the end, the kind of line break and an empty creator after "Bob"
    // are no changes, but a blank inside a word is one: "Nigh t" drops the Windows title. Emptying
    // goes further than replacing: a new description takes "caption" along, an empty one also
    // "notes", and empty keywords take "categories" and "keywords" besides the two that a new list
    // removes.
    const Case cases[] = {
        {change({}), {}},
        {change(emptyFields), {}},
        {change({{TagId::StatusTitle, "Night \r\n"},
                 {TagId::ContentDescription, "first\nsecond"},
                 {TagId::ContactCreator, std::vector<std::string>{"Bob", ""}},
                 {TagId::Keywords, Vyk::HierarchicalKeywords{{"pier "}}}}),
         {}},
        {change({{TagId::StatusTitle, "Nigh t"}}), {"0:40091"}},
        {change({{TagId::StatusTitle, ""}}), {"0:40091"}},
        {change({{TagId::UserComment, "new"}}), {"0:40092"}},
        {change({{TagId::ContentDescription, "first second"}}), {"caption"}},
        {change({{TagId::ContentDescription, ""}}), {"caption", "notes"}},
        {change({{TagId::ContactCreator, std::vector<std::string>{"Ann"}}}), {"0:40093", "author"}},
        {change({{TagId::Keywords, Vyk::HierarchicalKeywords{{"pier"}, {"sea"}}}}), {"0:40094", "TagsList"}},
        {change({{TagId::Keywords, Vyk::HierarchicalKeywords()}}),
         {"0:40094", "TagsList", "categories", "keywords"}},
        {change({{TagId::Rating, 5}}), {"rating"}},
    };
    for (const Case& c : cases)
    {
        const auto updated = Metadata::CreateUpdatedMetadata(*source, {}, {}, c.values);
        ASSERT_TRUE(updated);
        Names gone;
        // The difference needs sorted ranges, which std::set provides. It holds what the source
        // had and the update lost; additions do not show up in it.
        std::ranges::set_difference(listCopies(*source), listCopies(*updated),
                                    std::inserter(gone, gone.end()));
        EXPECT_EQ(gone, c.gone);
        // All places of a tag agree afterwards, to the last blank.
        const auto getText = [&](TagId tag) { return std::get<std::string>(c.values.at(tag)); };
        // This also holds for the unchanged form, where "first\r\nsecond" from EXIF is written to
        // XMP exactly as the form has it.
        for (const TagId tag : {TagId::StatusTitle, TagId::ContentDescription})
            EXPECT_EQ(GetAt(updated, Location::XMPIPTC, tag), TagValue(getText(tag)));
        // An emptied title may leave no IPTC record, which counts as an empty text. With the
        // unchanged form, "Night" replaces the differing "Dusk" here.
        EXPECT_EQ(GetAt(updated, Location::BinaryIPTC, TagId::StatusTitle).value_or(""),
                  TagValue(getText(TagId::StatusTitle)));
    }
}

// XMP can name two places: where the image was taken and which place it shows. The packet has
// Berlin for the first and Paris for the second, and writing the form back must not mix them.
TEST(MetadataUpdate, AFormWrittenBackLeavesThePlaceThatTheImageShows)
{
    constexpr const char* kPacket = R"(<x:xmpmeta xmlns:x="adobe:ns:meta/">
<rdf:RDF xmlns:rdf="http://www.w3.org/1999/02/22-rdf-syntax-ns#"><rdf:Description rdf:about=""
  xmlns:photoshop="http://ns.adobe.com/photoshop/1.0/" photoshop:City="Berlin" photoshop:Country="Germany"
  xmlns:Iptc4xmpExt="http://iptc.org/std/Iptc4xmpExt/2008-02-29/">
 <Iptc4xmpExt:LocationShown><rdf:Bag><rdf:li Iptc4xmpExt:City="Paris" Iptc4xmpExt:CountryCode="FRA"/></rdf:Bag>
 </Iptc4xmpExt:LocationShown></rdf:Description></rdf:RDF></x:xmpmeta>)";
    Vyk::XmpMeta xmp;
    xmp.LoadFromBuffer(kPacket, static_cast<unsigned int>(std::string_view(kPacket).size()), nullptr);
    const auto source = Metadata::CreateMetadata_Legacy(Vyk::Exif(), xmp);
    // A changeable copy that both rounds share; each round overwrites the city, so nothing is left
    // over from the one before.
    TagValues form = source->GetAllWritableTagItems();
    using Place = std::pair<std::optional<TagValue>, std::optional<TagValue>>;
    // With Berlin unchanged, the shown place keeps Paris and still has a country code but no
    // country. With Bonn, it is rewritten and takes over both the new city and the country
    // "Germany" from the form.
    for (const auto& [city, shown] :
         {std::pair("Berlin", Place("Paris", std::nullopt)), std::pair("Bonn", Place("Bonn", "Germany"))})
    {
        form[TagId::ImageCity] = city;
        const auto updated = Metadata::CreateUpdatedMetadata(*source, {}, {}, form);
        ASSERT_TRUE(updated);
        EXPECT_EQ(updated->GetTagItem(TagId::ImageCity), TagValue(city));
        EXPECT_EQ(Place(GetAt(updated, Location::XMPIPTCExt, TagId::ImageCity),
                        GetAt(updated, Location::XMPIPTCExt, TagId::ImageCountry)),
                  shown);
    }
}

// Setting creators and keywords to empty lists must give the same EXIF, byte for byte as far as
// its comparison goes, as naming both tags for removal.
TEST(MetadataUpdate, AnEmptyListIsARemoval)
{
    Vyk::Exif exif;
    VYKExif& store = *exif.GetInternalExif();
    for (const char* path : {"0:315", "0:40093", "0:40094", "E:42032"})
        VykTest::SetBytes(store, path, "Annie", kPropertyTypeAscii);
    // The same name stands as keyword and as creator, next to the copies in the Windows and camera
    // tags above.
    VykTest::SetBytes(store, "0:33723", VykTest::Dataset(2, 25, "Annie") + VykTest::Dataset(2, 80, "Annie"));
    ParseIRBAndIPTCTags(store);
    const auto source = Metadata::CreateMetadata_Legacy(exif);
    const auto removed =
        Metadata::CreateUpdatedMetadata(*source, {}, {TagId::ContactCreator, TagId::Keywords}, {});
    // Created after the explicit removal, so that the log covers the empty lists and the update
    // that follows.
    const VykTest::LogCapture log(Vyk::LogLevel::Info);
    const auto emptied = Metadata::CreateUpdatedMetadata(*source, {}, {},
                                                         {{TagId::ContactCreator, std::vector<std::string>()},
                                                          {TagId::Keywords, Vyk::HierarchicalKeywords()}});
    ASSERT_TRUE(emptied);
    EXPECT_TRUE(*emptied->GetExifRepresentation()->GetInternalExif() ==
                *removed->GetExifRepresentation()->GetInternalExif());
    // A second update still works, so emptying through values does not count as a destructive
    // step, after which a removal would be refused. Removing a rating that is not there logs
    // nothing.
    EXPECT_TRUE(Metadata::CreateUpdatedMetadata(*emptied, {}, {TagId::Rating}, {}));
    EXPECT_THAT(log.Lines(), testing::IsEmpty());
}

// A rating of 5 and a percentage of 99 tell the same thing on two scales. Once the rating changes,
// the old percentage would contradict it and has to go, unless the caller supplies a new one.
TEST(MetadataUpdate, APercentageGoesWithTheRatingThatItTold)
{
    Vyk::Exif exif;
    exif.GetInternalExif()->SetTagValue({0, 18246}, 5);
    exif.GetInternalExif()->SetTagValue({0, 18249}, 99);
    Vyk::XmpMeta xmp;
    xmp.SetProperty(Vyk::XmpNamespace::kXmp, "RatingPercent", 99);
    const auto source = Metadata::CreateMetadata_Legacy(exif, xmp);
    struct Case
    {
        TagIds tagsToRemove;
        TagValues values;
        std::optional<TagValue> percent;
    };
    // With rating 2 and percentage 25, both are written, whichever comes first in the list. With
    // rating 2 and the old 99, the 99 is taken as a leftover of the form and removed. Rating 5 is
    // no change, so 99 stays, and a removed rating does not prevent a new percentage.
    const Case cases[] = {
        {{}, {{TagId::Rating, 1}}, {}},
        {{TagId::Rating}, {}, {}},
        {{}, {{TagId::Rating, 2}, {TagId::RatingPercent, 25}}, 25},
        {{}, {{TagId::RatingPercent, 25}, {TagId::Rating, 2}}, 25},
        // Forms that repeat the old percentage, and the old rating.
        {{}, {{TagId::Rating, 2}, {TagId::RatingPercent, 99}}, {}},
        {{}, {{TagId::Rating, 5}}, 99},
        {{TagId::Rating}, {{TagId::RatingPercent, 25}}, 25},
        {{}, {{TagId::ImageCity, "Lyon"}}, 99},
    };
    for (const Case& c : cases)
    {
        const auto updated = Metadata::CreateUpdatedMetadata(*source, {}, c.tagsToRemove, c.values);
        // EXIF and XMP each had their own 99, so both have to be looked at; the merged value could
        // hide one that was forgotten.
        EXPECT_EQ(GetAt(updated, Location::Exif, TagId::RatingPercent), c.percent);
        EXPECT_EQ(GetAt(updated, Location::XMP, TagId::RatingPercent), c.percent);
    }
}

// The multiset matters: the packet has "author", "caption" and "rating" in two namespaces, and a
// plain set would not notice that one of two equal names is gone.
TEST(MetadataUpdate, AChangeLeavesNoCopyInXmp)
{
    using Names = std::multiset<std::string>;
    // The namespace "album" repeats names of a known one. Its properties are no known copies and
    // have to survive.
    constexpr const char* kPacket = R"(<x:xmpmeta xmlns:x="adobe:ns:meta/">
<rdf:RDF xmlns:rdf="http://www.w3.org/1999/02/22-rdf-syntax-ns#"><rdf:Description rdf:about=""
  xmlns:a="http://ns.acdsee.com/iptc/1.0/" a:author="old" a:caption="old" a:categories="old" a:notes="old"
  a:rating="5" a:keywords="old" xmlns:digiKam="http://www.digikam.org/ns/1.0/" digiKam:TagsList="old"
  xmlns:album="http://example.com/" album:author="old" album:caption="old" album:rating="5"
  xmlns:lr="http://ns.adobe.com/lightroom/1.0/" xmlns:tiff="http://ns.adobe.com/tiff/1.0/" tiff:artist="old"
  xmlns:m="http://ns.iview-multimedia.com/mediapro/1.0/"
  xmlns:Iptc4xmpExt="http://iptc.org/std/Iptc4xmpExt/2008-02-29/">
 <lr:weightedFlatSubject><rdf:Bag><rdf:li>old</rdf:li></rdf:Bag></lr:weightedFlatSubject>
 <m:CatalogSets><rdf:Bag><rdf:li>old</rdf:li></rdf:Bag></m:CatalogSets>
 <Iptc4xmpExt:LocationCreated><rdf:Bag><rdf:li Iptc4xmpExt:CountryCode="old"
  Iptc4xmpExt:Sublocation="old"/></rdf:Bag></Iptc4xmpExt:LocationCreated>
 <Iptc4xmpExt:LocationShown><rdf:Bag>
  <rdf:li Iptc4xmpExt:City="Rome" Iptc4xmpExt:CountryCode="old" Iptc4xmpExt:Sublocation="old"/>
  <rdf:li Iptc4xmpExt:CountryCode="old" Iptc4xmpExt:Sublocation="old"/></rdf:Bag></Iptc4xmpExt:LocationShown>
</rdf:Description></rdf:RDF></x:xmpmeta>)";
    Vyk::XmpMeta xmp;
    xmp.LoadFromBuffer(kPacket, static_cast<unsigned int>(std::string_view(kPacket).size()), nullptr);
    const auto source = Metadata::CreateMetadata_Legacy(Vyk::Exif(), xmp);
    const auto list = [](const Metadata& metadata) {
        Names names;
        // Works on a clone, so the packet of the metadata object is not at risk. Properties with
        // parts are skipped and their parts listed instead, and the prefix before the first colon
        // is cut off: "lr:weightedFlatSubject[1]" becomes "weightedFlatSubject[1]".
        Vyk::VisitProperties(*metadata.GetXmpRepresentation()->Clone(),
                             [&names](const Vyk::URI&, const std::string& path, bool hasParts) {
                                 if (!hasParts) names.insert(path.substr(path.find(':') + 1));
                             });
        return names;
    };
    struct Case
    {
        TagValues values;
        Names gone;
    };
    // Names are compared, not values, so a property that merely gets a new value does not count as
    // gone. "CatalogSets", "categories" and "keywords" survive new keywords, "notes" survives a
    // new description, and of the two shown places only the first loses a field. A title has no
    // copy in this packet.
    const Case cases[] = {
        {{{TagId::Keywords, Vyk::HierarchicalKeywords{{"new"}}}}, {"TagsList", "weightedFlatSubject[1]"}},
        {{{TagId::Rating, 1}}, {"rating"}},
        {{{TagId::ContentDescription, "new"}}, {"caption"}},
        {{{TagId::ContactCreator, std::vector<std::string>{"new"}}}, {"artist", "author"}},
        {{{TagId::ImageLocation, "new"}}, {"LocationShown[1]/Iptc4xmpExt:Sublocation"}},
        {{{TagId::ImageCountryCode, "FRA"},
          {TagId::GPSDegrees, GPSLatitudeAndLongitude{{45, 0, 0, 'N'}, {5, 0, 0, 'E'}}}},
         {"LocationShown[1]/Iptc4xmpExt:CountryCode"}},
        {{{TagId::StatusTitle, "new"}}, {}},
    };
    for (const Case& c : cases)
    {
        const auto updated = Metadata::CreateUpdatedMetadata(*source, {}, {}, c.values);
        ASSERT_TRUE(updated);
        Names gone;
        // Keeps the count of equal names: with "author" twice before and once after, one "author"
        // is in the difference.
        std::ranges::set_difference(list(*source), list(*updated), std::inserter(gone, gone.end()));
        EXPECT_EQ(gone, c.gone);
        // Besides dropping copies, the update has to deliver each new value as the merged one.
        for (const auto& [tag, value] : c.values)
            EXPECT_EQ(updated->GetTagItem(tag), value);
    }
}

// Searching the whole note again for each removed record would take time that grows with the
// square of the count; here it has to grow in proportion.
TEST(MetadataUpdate, RemovesManyRecordsFromALongMakerNoteInOnePass)
{
    VykTest::ExpectLinearTime(100'000, [](int count) {
        std::string records, note;
        for (int i = 0; i < count; ++i)
        {
            // The keywords repeat after ten, so there are many records but few different texts,
            // while the note gets as many empty keyword records.
            records += VykTest::Dataset(2, 25, std::to_string(i % 10));
            note += VykTest::Dataset(2, 25, "");
        }
        Vyk::Exif exif;
        VykTest::SetBytes(*exif.GetInternalExif(), "0:33723", records);
        VykTest::SetBytes(*exif.GetInternalExif(), "E:37500", note);
        EXPECT_TRUE(Metadata::CreateUpdatedMetadata(*Metadata::CreateMetadata_Legacy(exif), {},
                                                    {TagId::Keywords}, {}));
    });
}

TEST(MetadataUpdate, BlankTextsAreNoValues)
{
    Vyk::Exif exif;
    VYKExif& store = *exif.GetInternalExif();
    for (const char* path : {"0:315", "0:33432"})
        VykTest::SetBytes(store, path, "   ", kPropertyTypeAscii);
    VykTest::SetBytes(store, "0:33723",
                      VykTest::Dataset(2, 80, "Annie") + VykTest::Dataset(2, 116, "(c) Annie"));
    ParseIRBAndIPTCTags(store);
    const auto metadata = Metadata::CreateMetadata_Legacy(exif);
    EXPECT_EQ(metadata->GetTagItem(TagId::ContactCreator), TagValue(std::vector<std::string>{"Annie"}));
    EXPECT_EQ(metadata->GetTagItem(TagId::StatusCopyrightNotice), TagValue("(c) Annie"));
}

// An object remembers whether data was destroyed on the way to it, and this passes on to objects
// made from it. After that, values can still be set, but a further removal is refused.
TEST(MetadataUpdate, DestroysDataOnlyOnce)
{
    const VykTest::LogCapture log;
    const auto written = Metadata::CreateUpdatedMetadata(*MakeSource(), {}, {}, {{TagId::Rating, 3}});
    EXPECT_EQ(written->GetCreationWay(), CreationWay::NonDestructiveUpdate);
    // The city was in binary IPTC, and writing the rating had not copied it elsewhere, so it
    // disappears with the block.
    const auto stripped = Metadata::CreateUpdatedMetadata(*written, {DataToStrip::Iptc}, {}, {});
    EXPECT_EQ(stripped->GetCreationWay(), CreationWay::DestructiveUpdate);
    EXPECT_EQ(stripped->GetTagItem(TagId::ImageCity), std::nullopt);
    const auto rewritten = Metadata::CreateUpdatedMetadata(*stripped, {}, {}, {{TagId::ImageCity, "Lyon"}});
    // Only a value was set in this step; the way is inherited from the stripped object.
    EXPECT_EQ(rewritten->GetCreationWay(), CreationWay::DestructiveUpdate);
    EXPECT_EQ(Metadata::CreateUpdatedMetadata(*rewritten, {}, {TagId::Rating}, {}), nullptr);
    EXPECT_TRUE(
        log.Contains("CreateUpdatedMetadata: in the chain of transformations, some data was created "
                     "destructively. Doing this again is forbidden."));
}

// Stripping comes before writing. In the other order, the new city would be lost together with the
// old block.
TEST(MetadataUpdate, WritesIptcAgainWhereItWasStripped)
{
    const auto updated =
        Metadata::CreateUpdatedMetadata(*MakeSource(), {DataToStrip::Iptc}, {}, {{TagId::ImageCity, "Lyon"}});
    EXPECT_EQ(GetAt(updated, Location::BinaryIPTC, TagId::ImageCity), TagValue("Lyon"));
}

TEST(MetadataUpdate, RefusesWhatTagsCannotHold)
{
    struct Case
    {
        TagIds tagsToRemove;
        TagValues values;
        const char* message;
    };
    // The first two tags are not writable at all. The third value is a text where a date is
    // expected, and the fourth has the right type but names a day that does not exist, which comes
    // out only when it is written.
    const Case cases[] = {
        {{TagId::ImageWidth}, {}, "RemoveTags: failed to remove. Tag ImageWidth is not writable."},
        {{},
         {{TagId::ModifyDateTime, DateTime{2021, 1, 2}}},
         "UpdateTags: failed to update. Tag ModifyDateTime is not writable."},
        {{},
         {{TagId::ShotDateTime, "yesterday"}},
         "UpdateTags: Tag ShotDateTime invalid value obtained yesterday, expecting"},
        {{},
         {{TagId::ShotDateTime, DateTime{2021, 2, 30}}},
         "UpdateTags: error writing tag ShotDateTime to "},
    };
    const MetadataPointer source = MakeSource();
    for (const Case& c : cases)
    {
        // A fresh log for each case, so a message of an earlier case cannot satisfy the check.
        const VykTest::LogCapture log;
        EXPECT_EQ(Metadata::CreateUpdatedMetadata(*source, {}, c.tagsToRemove, c.values), nullptr);
        EXPECT_TRUE(log.Contains(c.message)) << testing::PrintToString(log.Lines());
    }
    // A null source is answered with null as well, not with a crash.
    const VykTest::LogCapture log;
    EXPECT_EQ(MetadataInternalAccess::UpdateExifUsingTagValues(nullptr, {}, {}, {}), nullptr);
}

// When a tag is both to be removed and to be set, the removal wins, and the clash is logged
// without failing the update.
TEST(MetadataUpdate, ARemovedTagStaysRemoved)
{
    const VykTest::LogCapture log;
    const auto updated =
        Metadata::CreateUpdatedMetadata(*MakeSource(), {}, {TagId::Rating}, {{TagId::Rating, 3}});
    EXPECT_EQ(updated->GetTagItem(TagId::Rating), std::nullopt);
    EXPECT_TRUE(log.Contains("attempt to remove and to update tag Rating at the same time."));
}

// CreateUpdatedMetadata refuses ModifyDateTime as not writable; this function is the way to set it
// when an image is saved.
TEST(MetadataUpdate, WritesTheDateOfASave)
{
    const VykTest::LogCapture log;
    const DateTime now{2024, 2, 29, 12, 30, 15};
    const auto saved = WriteAutoUpdateTags(*MakeSource(), {{TagId::ModifyDateTime, now}});
    ASSERT_TRUE(saved);
    EXPECT_EQ(GetAt(saved, Location::Exif, TagId::ModifyDateTime), TagValue(now));
    // Built again from the EXIF alone, the object shows that the date has also reached the XMP
    // packet stored in it.
    const auto reread = Metadata::CreateMetadata_Legacy(*saved->GetExifRepresentation());
    EXPECT_EQ(GetAt(reread, Location::XMP, TagId::ModifyDateTime), TagValue(now));

    // A number is no date, so nothing is returned and the log names the tag and the location that
    // failed.
    EXPECT_EQ(WriteAutoUpdateTags(*saved, {{TagId::ModifyDateTime, 7}}), nullptr);
    EXPECT_TRUE(log.Contains("WriteAutoUpdateTags: failed to set tag ModifyDateTime at Exif."));
}
