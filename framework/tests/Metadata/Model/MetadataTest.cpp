/*
 * Checks how metadata objects are built from EXIF, binary IPTC and XMP, and how they choose among
 * places that hold the same tag. Most tests fill the stores by hand, create the object and then
 * ask either for the merged value of a tag or for the value at one location. The object copies
 * what it is built from, so later changes to the stores do not reach it. Others cover the packet
 * embedded in EXIF, keyword lists with their upper levels, and loading from a file with a sidecar.
 */
#include <Vyk/Foundation/Errors/StatusTemplate.h>
#include <Vyk/Foundation/Values/ValueArray.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Iptc/IptcRecords.h>
#include <Vyk/Metadata/Iptc/IptcValues.h>
#include <Vyk/Metadata/Model/DcSubject.h>
#include <Vyk/Metadata/Model/Metadata.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>

#include "Support/LogCapture.h"
#include "Support/Samples.h"
#include "Support/TemporaryFolder.h"

#include <sstream>

#include <gmock/gmock.h>

using namespace Vyk::Metadata;
using testing::IsEmpty;
using testing::UnorderedElementsAre;
using Vyk::XmpMeta;
using Vyk::XmpNamespace::kDc;
using Vyk::XmpNamespace::kExif;
using Vyk::XmpNamespace::kTiff;
using Vyk::XmpNamespace::kXmp;

TEST(Metadata, AnEmptyObjectHoldsNothing)
{
    const VykTest::LogCapture log(Vyk::LogLevel::Info);
    const auto metadata = Metadata::CreateEmptyMetadata();
    EXPECT_TRUE(metadata->GetAllTagItems().empty() && metadata->GetOriginalSources().empty());
    EXPECT_EQ(metadata->GetImageType(), ImageType::RGB);
    // The printed text contains the address of the object, so the expected text has to be put
    // together at run time.
    const void* address = metadata.get();
    EXPECT_EQ((std::ostringstream() << *metadata).str(),
              (std::ostringstream() << "Metadata @ " << address << ", 0 tags: {\n}").str());
    EXPECT_THAT(log.Lines(), IsEmpty());
}

TEST(Metadata, TheMostTrustedPlaceTellsTheValue)
{
    // Precedence depends on the tag: the maker comes from EXIF although XMP has one too, while the
    // XMP rating 3 wins over the EXIF rating 2.
    const VykTest::LogCapture log;
    Vyk::Exif exif;
    VYKExif& store = *exif.GetInternalExif();
    store.SetTagValue({0, 271}, "EXIF maker");
    store.SetTagValue({0, 18246}, 2);
    // The IPTC block has to exist before a record can be set in it.
    CreateBinaryIptcIfMissing(IptcLocations[0], store);
    SetIptcTagValue(store, IPTCTag::City, "Paris");
    XmpMeta xmp;
    xmp.SetProperty(kTiff, "Make", "XMP maker");
    xmp.SetProperty(kXmp, "Rating", 3);

    const auto metadata = Metadata::CreateMetadata_Legacy(exif, xmp);
    exif.RemoveValue("0:271");  // the object has its own copies
    xmp.DeleteProperty(kXmp, "Rating");

    EXPECT_EQ(metadata->GetTagItem(TagId::Maker), TagValue("EXIF maker"));
    EXPECT_EQ(metadata->GetTagItem(TagId::Rating), TagValue(3));
    EXPECT_EQ(metadata->GetTagItem(TagId::ImageCity), TagValue("Paris"));
    EXPECT_EQ(metadata->GetTagItem(TagId::Model), std::nullopt);
    // Asking for one location does not fall back to another: the city is in binary IPTC and stays
    // unknown here.
    EXPECT_EQ(metadata->GetTagItemFromLocation(Location::XMPIPTC, TagId::ImageCity), std::nullopt);
    EXPECT_EQ(metadata->GetTagItemFromLocation(Location::XMPExif, TagId::Maker), TagValue("XMP maker"));
    // XMP counts as two sources because the rating and the maker belong to different XMP
    // locations.
    EXPECT_THAT(metadata->GetOriginalSources(),
                UnorderedElementsAre(Location::Exif, Location::BinaryIPTC, Location::XMP, Location::XMPExif));

    using Items = std::unordered_map<TagId, TagValue>;
    const Items readOnly = {{TagId::Maker, "EXIF maker"}};
    const Items writable = {{TagId::Rating, 3}, {TagId::ImageCity, "Paris"}};
    EXPECT_EQ(metadata->GetAllReadOnlyTagItems(), readOnly);
    EXPECT_EQ(metadata->GetAllWritableTagItems(), writable);
    // A tag counts once however many places hold it: one read-only tag and two writable ones make
    // 3.
    EXPECT_EQ(metadata->GetAllTagItems().size(), 3u);
    // The rating is 2 here, not the merged 3, since this view shows what the location itself
    // holds.
    EXPECT_EQ(metadata->GetAllTagItemsFromLocation(Location::Exif),
              (Items{{TagId::Maker, "EXIF maker"}, {TagId::Rating, 2}}));
    EXPECT_THAT(log.Lines(), IsEmpty());
}

TEST(Metadata, AnXmpDateTakesTheTimeZoneOfTheSameMomentInExif)
{
    const VykTest::LogCapture log;
    Vyk::Exif exif;
    exif.SetValue("E:36867", "2021:06:15 10:20:30");
    exif.SetValue("E:36881", "-05:00");
    const DateTime::TimeZoneOffset newYork{1, 5, 0};
    const DateTime::TimeZoneOffset paris{0, 2, 0};
    struct Case
    {
        const char* xmp;
        DateTime expected;
    };
    // The XMP date without a zone borrows -05:00 only while it names the same second as the EXIF
    // date. One second later it stays without a zone, and a zone of its own, +02:00, is kept.
    const Case cases[] = {
        {"2021-06-15T10:20:30", {2021, 6, 15, 10, 20, 30, 0, newYork}},
        {"2021-06-15T10:20:31", {2021, 6, 15, 10, 20, 31}},
        {"2021-06-15T10:20:30+02:00", {2021, 6, 15, 10, 20, 30, 0, paris}},
    };
    for (const Case& c : cases)
    {
        XmpMeta xmp;
        xmp.SetProperty(kExif, "DateTimeOriginal", c.xmp);
        const auto metadata = Metadata::CreateMetadata_Legacy(exif, xmp);
        EXPECT_EQ(metadata->GetTagItem(TagId::ShotDateTime), TagValue(c.expected)) << c.xmp;
    }
    EXPECT_THAT(log.Lines(), IsEmpty());
}

TEST(Metadata, ShowsTheXmpPropertiesOfANamespace)
{
    XmpMeta xmp;
    xmp.SetProperty(kXmp, "Rating", 3);
    // The path creates the structure Flash along with its field; the list below shows the
    // structure, not the field.
    xmp.SetProperty(kExif, "Flash/exif:Fired", true);
    // An array has to be created and given an item before the item can be set, and items count
    // from 1.
    xmp.CreateEmptyArray(kExif, "ISOSpeedRatings", XmpMeta::AggregateType::Ordered);
    xmp.AppendArrayItem(kExif, "ISOSpeedRatings");
    xmp.SetProperty(kExif, "ISOSpeedRatings[1]", 100);
    const auto metadata = Metadata::CreateMetadata_Legacy(Vyk::Exif(), xmp);
    EXPECT_THAT(metadata->GetXmpTagItems(kXmp), UnorderedElementsAre("Rating"));
    // A star marks properties that have parts, here a structure and an array.
    EXPECT_THAT(metadata->GetXmpTagItems(kExif), UnorderedElementsAre("*Flash", "*ISOSpeedRatings"));
    EXPECT_EQ(metadata->GetXmpTagValue(kXmp, "Rating"), "3");
    // "Label" is not set. The others show that a value is found by its bare name alone, without
    // prefix, index or path.
    for (const char* name : {"Label", "xmp:Rating", "Rating[1]", "Rating/x"})
        EXPECT_FALSE(metadata->GetXmpTagValue(kXmp, name)) << name;
}

TEST(Metadata, ReadsThePacketThatExifCarries)
{
    VykTest::LogCapture log;
    Vyk::Exif exif;
    XmpMeta xmp;
    xmp.SetProperty(kXmp, "Label", "Red");
    // The packet is stored inside the EXIF, and the object below is created without a separate XMP
    // argument, so the label has to come from there.
    ASSERT_TRUE(xmp.SaveToExif(exif));
    EXPECT_EQ(Metadata::CreateMetadata_Legacy(exif)->GetTagItem(TagId::ColorLabel), TagValue("Red"));

    // Broken XMP does not prevent the object: it is created all the same, and a message is logged.
    const std::string broken = "<x:xmpmeta";
    exif.GetInternalExif()->SetRawTagValue({0, 700}, 1, {broken.begin(), broken.end()});
    EXPECT_TRUE(Metadata::CreateMetadata_Legacy(exif));
    EXPECT_TRUE(log.Contains("CreateMetadata_Legacy: Failed to parse XMP data."));
}

TEST(Metadata, ListsAllLevelsOfKeywordsWhenAsked)
{
    const VykTest::LogCapture log;
    EXPECT_EQ(MakeFullDcKeywords(nullptr), nullptr);
    EXPECT_TRUE(log.Contains("MakeFullDcKeywords: originalMetadata is NULL."));
    const auto empty = Metadata::CreateEmptyMetadata();
    // With no keywords to complete, the same object comes back, not a copy, as the comparison of
    // the pointers shows.
    EXPECT_EQ(MakeFullDcKeywords(empty), empty);

    XmpMeta xmp;
    Vyk::XmpHelpers::SetKeywords(xmp, {{"Animals", "Cats"}, {"Animals", "Dogs"}});
    const auto full = MakeFullDcKeywords(Metadata::CreateMetadata_Legacy(Vyk::Exif(), xmp));
    const auto saved = XmpMeta::CreateFromExifOrEmpty(*full->GetExifRepresentation()->GetInternalExif());
    Vyk::Value subjects;
    ASSERT_TRUE(saved->GetProperty(kDc, "subject", Vyk::ValueType::ValueArray, subjects));
    // Both paths begin with "Animals", which is listed once: two paths of two levels give three
    // subjects.
    EXPECT_EQ(subjects, Vyk::ValueArray().Append("Animals").Append("Cats").Append("Dogs"));

    // The full list is needed when the values contain keywords, even an empty list of them, when
    // all levels are asked for, and when the locations reach beyond plain Exif and XMP. The calls
    // below fail one condition at a time.
    const std::unordered_map<TagId, TagValue> values = {{TagId::Keywords, Vyk::HierarchicalKeywords()}};
    const Location elsewhere[] = {Location::Exif, Location::XMP};
    EXPECT_TRUE(NeedsFullDcKeywords(DcSubjectType::AllLevels, values, Metadata::kAllLocations));
    EXPECT_FALSE(NeedsFullDcKeywords(DcSubjectType::AllLevels, values, elsewhere));
    EXPECT_FALSE(NeedsFullDcKeywords(DcSubjectType::AllLevels, {}, Metadata::kAllLocations));
    EXPECT_FALSE(NeedsFullDcKeywords(DcSubjectType::LastLevels, values, Metadata::kAllLocations));
}

TEST(Metadata, IsLoadedFromAFileAndItsSidecar)
{
    VykTest::LogCapture log;
    Vyk::StatusTemplate<Vyk::ExifStatusCode> status;
    const VykTest::TemporaryFolder folder;
    EXPECT_EQ(Metadata::LoadMetadata(folder.File("missing.jpg"), &status), nullptr);
    EXPECT_EQ(status.code, Vyk::ExifStatusCode::CannotOpenFile);
    EXPECT_TRUE(log.Contains("LoadMetadata: error while loading the Exif: Cannot open file for reading"));
    // The status is optional, so a null pointer must be accepted on the failure path as well.
    EXPECT_EQ(Metadata::LoadMetadata(folder.File("missing.jpg"), nullptr), nullptr);

    // The checks above need no sample images and run in any case; the rest ends here without them.
    VYK_SKIP_WITHOUT_SAMPLES();
    // The image is copied so that a sidecar can be written next to it without touching the
    // samples.
    std::filesystem::copy_file(VykTest::Sample("jpeg/canon/eos-5d-mark-iii.jpg"), folder.File("image.jpg"));
    EXPECT_EQ(Metadata::LoadMetadata(folder.File("image.jpg"), nullptr)->GetTagItem(TagId::Model),
              TagValue("Canon EOS 5D Mark III"));
    XmpMeta sidecar;
    sidecar.SetProperty(kXmp, "Rating", 5);
    ASSERT_TRUE(sidecar.SaveToXMPFile(folder.File("image.xmp")));
    // The sidecar is found by its name, image.xmp beside image.jpg, and its rating appears
    // although the caller did not mention it.
    EXPECT_EQ(Metadata::LoadMetadata(folder.File("image.jpg"), nullptr)->GetTagItem(TagId::Rating),
              TagValue(5));
}
