/*
 * Checks the table that describes each tag: its name, access, places and allowed values, and
 * whether those places can really be used. The first tests compare the rows with fixed counts,
 * orders and messages. The last one takes a sample value for each tag that is not read-only
 * through writing, reading and removing at each of its places, using one Exif store and one schema
 * throughout, so every step must leave the place empty for the next.
 */
#include <Vyk/Foundation/Math/Rational.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Foundation/Values/ValueArray.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Iptc/IptcRecords.h>
#include <Vyk/Metadata/Iptc/IptcValues.h>
#include <Vyk/Metadata/Model/TagAccess.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>
#include <Vyk/Metadata/Xmp/XmpSchema.h>

#include "Support/LogCapture.h"

#include <sstream>

#include <gmock/gmock.h>

using namespace Vyk::Metadata;
using testing::ElementsAre;

namespace
{

std::string Print(const std::optional<TagValue>& value)
{
    return value ? (std::ostringstream() << *value).str() : "(none)";
}

/// A value that any tag of the type accepts.
TagValue SampleValue(const InternalTagInfo& info)
{
    // A tag with a list accepts nothing outside it, so the sample is taken from there. The switch
    // below is reached only by tags without a list.
    if (!info.allowedValues.empty()) return info.allowedValues.back();
    switch (info.tagType)
    {
        case TagType::Int: return 4;
        // All string arrays share this sample, so it has the eight-digit form of a subject code,
        // the one the IPTC test uses for ContentSubjectCode.
        case TagType::ArrayOfStrings: return std::vector<std::string>{"04000000"};
        case TagType::GPSLatitudeAndLongitude:
            return GPSLatitudeAndLongitude{{48, 30, 0, 'N'}, {2, 15, 0, 'W'}};
        case TagType::GPSAltitudeItem: return GPSAltitudeItem{35.5, 1};
        case TagType::HierarchicalKeywords: return Vyk::HierarchicalKeywords{{"Paris"}};
        case TagType::DateTime:
            return DateTime{2021, 6, 15, 10, 20, 30, 0, DateTime::TimeZoneOffset{0, 2, 0}};
        default: return "abc";
    }
}

}  // namespace

TEST(TagTable, HasARowForEachTag)
{
    std::map<AccessType, int> tags;
    int inIptc = 0;
    for (const auto& [tag, info] : GetInternalTagInfos())
    {
        // The text streamed for a tag and the name in its row must agree, since log messages and
        // test output use both.
        EXPECT_EQ((std::ostringstream() << tag).str(), info.name);
        EXPECT_EQ(info.name.empty(), false);
        ++tags[info.accessType];
        inIptc += info.HasLocation(Location::BinaryIPTC);
    }
    // The counts add up to 21 + 45 + 1 = 67 rows. Adding a tag or changing its access means
    // changing them here.
    EXPECT_EQ(tags,
              (std::map<AccessType, int>{
                  {AccessType::ReadOnly, 21}, {AccessType::Writable, 45}, {AccessType::AutoUpdated, 1}}));
    EXPECT_EQ(inIptc, 23);
    // With 67 rows, the id 67 has none, and the lookup must throw and not return some other row.
    EXPECT_THROW(FindInternalTagInfo(TagId{67}), std::out_of_range);
}

TEST(TagTable, KnowsThePlacesOfATag)
{
    EXPECT_THAT(FindTagInfo(TagId::CreateDateTime).locations,
                ElementsAre(Location::XMPIPTC, Location::XMP, Location::Exif, Location::BinaryIPTC));
    EXPECT_THAT(FindTagInfo(TagId::CameraProfile).locations, ElementsAre(Location::XMP, Location::Exif));
    EXPECT_EQ(FindInternalTagInfo(TagId::Rating).GetExifAddress(), VYKPropertyID({0, 34853, 0}));
    EXPECT_FALSE(FindInternalTagInfo(TagId::ContactAddress).GetExifAddress());
    // One tag with an XMP place is enough: Rating has one, WhiteBalanceMode does not, so the
    // second call gives false.
    EXPECT_TRUE(HasXmpLocation({{TagId::WhiteBalanceMode, "Auto"}, {TagId::Rating, 1}}));
    EXPECT_FALSE(HasXmpLocation({{TagId::WhiteBalanceMode, "Auto"}}));

    // XMP is given twice and must come out once. The result follows the requested order, not the
    // order of this list, and passing true instead of false turns it round.
    const Location some[] = {Location::Exif, Location::XMP, Location::XMPIPTC, Location::XMP};
    EXPECT_THAT(SortLocationsByOrder(some, false, LocationOrder::ExifFirst),
                ElementsAre(Location::Exif, Location::XMPIPTC, Location::XMP));
    EXPECT_THAT(SortLocationsByOrder(some, true, LocationOrder::ExifFirst),
                ElementsAre(Location::XMP, Location::XMPIPTC, Location::Exif));
    // An order value that is not known gives an empty list, not a default order.
    EXPECT_TRUE(MakeLocationOrder(false, LocationOrder{7}).empty());
}

TEST(TagTable, ValidatesValues)
{
    VykTest::LogCapture log;
    struct Case
    {
        TagId tag;
        TagValue value;
        bool isValid;
        const char* message;
    };
    // A value outside the list, such as "fired" in small letters, is refused silently, while a
    // wrong type or a bad reference also logs why. The altitude reference 2 and a latitude marked
    // E are such cases.
    const Case cases[] = {
        {TagId::Flash, "Fired", true, nullptr},
        {TagId::Flash, "fired", false, nullptr},
        {TagId::Flash, 1, false, "tag Flash type wrong, expecting Key : 1"},
        {TagId::ExposureProgram, ExposureProgram::NightScene, true, nullptr},
        {TagId::StatusTitle, "anything", true, nullptr},
        {TagId::GPSAltitude, GPSAltitudeItem{5, 2}, false, "Check the altitude referencial."},
        {TagId::GPSDegrees, GPSLatitudeAndLongitude{{1, 0, 0, 'E'}, {1, 0, 0, 'E'}}, false, "Check latitude"},
    };
    for (const Case& c : cases)
    {
        const InternalTagInfo& info = FindInternalTagInfo(c.tag);
        EXPECT_EQ(info.IsValueValid(c.value, LoadingType::Checked), c.isValid) << info.name;
        // Unchecked loading accepts even the values refused above. It runs before the log is
        // examined, so it must not log anything for rows without a message.
        EXPECT_TRUE(info.IsValueValid(c.value, LoadingType::Unchecked));
        EXPECT_EQ(log.Lines().empty(), c.message == nullptr) << info.name;
        EXPECT_TRUE(!c.message || log.Contains(c.message)) << info.name;
        // Without this, a message from one row would make the following rows fail their check for
        // an empty log.
        log.Clear();
    }
}

TEST(TagTable, EachWritableTagCanBeWrittenAndRemovedAtEachPlace)
{
    VykTest::LogCapture log;
    VYKExifLocal exif;
    // The IPTC blocks must exist before the loop, because the steps below read, write and remove
    // inside them without creating them.
    for (const VYKPropertyID& block : IptcLocations)
        ASSERT_TRUE(CreateBinaryIptcIfMissing(block, exif));
    XMP::FullSchema schema;
    for (const auto& [tag, info] : GetInternalTagInfos())
    {
        const TagValue value = SampleValue(info);
        for (const Location place : info.locations)
        {
            if (info.accessType == AccessType::ReadOnly) continue;
            // The three lambdas choose the store from the place, so the checks below are the same
            // for Exif, IPTC and XMP. XMP has no remove function of its own here: writing an empty
            // value does it.
            const auto read = [&] {
                if (place == Location::Exif) return ReadTagFromExif(exif, info, tag);
                if (place == Location::BinaryIPTC) return ReadTagFromIptc(exif, info, tag);
                return ReadTagFromXmp(schema, info, place);
            };
            const auto write = [&] {
                if (place == Location::Exif) return WriteExifTag(tag, value, info, exif);
                if (place == Location::BinaryIPTC) return WriteIptcTag(tag, value, info, exif);
                return WriteXmpTag(value, info, place, schema);
            };
            const auto remove = [&] {
                if (place == Location::Exif) return RemoveExifTag(tag, info, exif);
                if (place == Location::BinaryIPTC) return RemoveIptcTag(tag, info, exif);
                return WriteXmpTag(std::nullopt, info, place, schema);
            };
            // Names the tag and place in any failure below, which would otherwise look the same
            // for each round of the loop.
            SCOPED_TRACE((std::ostringstream() << tag << " at " << place).str());
            EXPECT_EQ(read(), std::nullopt);
            // Removing a tag that is not there counts as success.
            EXPECT_TRUE(remove());
            EXPECT_TRUE(write());
            // Compares the printed text, so a part of a value that printing leaves out is not
            // compared.
            EXPECT_EQ(Print(read()), Print(value));
            EXPECT_TRUE(remove());
            EXPECT_EQ(read(), std::nullopt);
        }
    }
    EXPECT_THAT(log.Lines(), ElementsAre());
}
