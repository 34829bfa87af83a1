/*
 * Checks how single tag values are converted, written and read back in an XMP schema and in an
 * Exif store. The helpers look up the table row of a tag and pass it to the access functions, so
 * the tests name only a tag, a place and a value. Most tests build up one schema or store step by
 * step, and later expectations rely on what earlier lines left there. Log captures let them check
 * messages as well as results.
 */
#include <Vyk/Foundation/Math/Rational.h>
#include <Vyk/Foundation/Values/ValueArray.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Model/TagAccess.h>
#include <Vyk/Metadata/Xmp/XmpSchema.h>

#include "Support/LogCapture.h"

#include <array>

#include <gmock/gmock.h>

using namespace Vyk::Metadata;
using testing::ElementsAre;
using testing::IsEmpty;
using Vyk::Value;
using Vyk::ValueArray;

namespace
{

// An empty value asks for removal: it goes to the same write function as a real value, and the
// tests expect true for it even though nothing is stored afterwards.
bool WriteXmp(TagId tag, Location place, XMP::FullSchema& schema, const std::optional<TagValue>& value)
{
    return WriteXmpTag(value, FindInternalTagInfo(tag), place, schema);
}

std::optional<TagValue> ReadXmp(TagId tag, Location place, const XMP::FullSchema& schema)
{
    return ReadTagFromXmp(schema, FindInternalTagInfo(tag), place);
}

bool WriteExif(TagId tag, const TagValue& value, VYKExif& exif)
{
    return WriteExifTag(tag, value, FindInternalTagInfo(tag), exif);
}

}  // namespace

TEST(TagAccess, ConvertsValuesToTheTypeOfTheTag)
{
    VykTest::LogCapture log;
    struct Case
    {
        TagId tag;
        Value value;
        std::optional<TagValue> expected;
        const char* message;
    };
    // The byte E9 is e-acute in Latin-1 and must come out as the UTF-8 pair C3 A9. The rational
    // 28/10 gives 2.8, while 0/0 has no value and gives nothing. Flash turns the number 1 into the
    // name Fired, and 2 has no name. One bad element in an array refuses the whole array, so "a"
    // is not kept on its own.
    const Case cases[] = {
        {TagId::Maker, "caf\xE9", "caf\xC3\xA9", nullptr},
        {TagId::Maker, 1, std::nullopt, "Tag Maker type should be string."},
        {TagId::Maker, Value(), std::nullopt, nullptr},
        {TagId::ISO, 400u, 400, nullptr},
        {TagId::ISO, "x", std::nullopt, "Tag ISO type should be either integer or convertible to integer 0."},
        {TagId::Flash, 1, "Fired", nullptr},
        {TagId::Flash, 2, std::nullopt, "Tag Flash type should be valid int, got 2."},
        {TagId::FNumber, Vyk::Rational_T<unsigned int>(28, 10), 2.8, nullptr},
        {TagId::ExposureBias, Vyk::Rational_T<int>(0, 0), std::nullopt, nullptr},
        {TagId::FNumber, "x", std::nullopt, "Tag FNumber type should be either double"},
        {TagId::ImageSceneCode, ValueArray(), std::vector<std::string>(), nullptr},
        {TagId::ImageSceneCode, 1, std::nullopt, "Tag ImageSceneCode type should be either array"},
        {TagId::ImageSceneCode, ValueArray().Append("a").Append(ValueArray()), std::nullopt,
         "Tag ImageSceneCode could not convert to vector of strings got size 0."},
        {TagId::GPSAltitude, 1, std::nullopt, nullptr},
    };
    for (const Case& c : cases)
    {
        EXPECT_EQ(MakeTagValue(c.tag, FindInternalTagInfo(c.tag), c.value), c.expected) << c.tag;
        // A null message means only that this row asks for no particular message, not that the log
        // must be empty.
        EXPECT_TRUE(!c.message || log.Contains(c.message)) << c.tag << c.value;
    }
}

TEST(TagAccess, RefusesValuesOfAnotherType)
{
    XMP::FullSchema schema;
    VYKExifLocal exif;
    const VykTest::LogCapture log;
    for (const auto& [tag, info] : GetInternalTagInfos())
    {
        // An integer tag gets the text "4", so a writer that parsed text into numbers would be
        // caught. Tags of other types get the integer 4.
        const TagValue wrong = info.tagType == TagType::Int ? TagValue("4") : TagValue(4);
        for (const Location place : info.locations)
            EXPECT_FALSE(IsXmpLocation(place) && WriteXmpTag(wrong, info, place, schema))
                << tag << " at " << place;
        // The Exif write is tried only for tags with a special accessor that are not read-only.
        // The && below skips the call for the rest, so they cannot touch the store.
        const bool isSpecial =
            info.GetExifComplexPropertyAccessor() && info.accessType != AccessType::ReadOnly;
        EXPECT_FALSE(isSpecial && WriteExifTag(tag, wrong, info, exif)) << tag;
    }
    // A refusal must leave no trace: after all the attempts the schema still equals a new one and
    // the Exif store has no items.
    EXPECT_EQ(schema, XMP::FullSchema());
    EXPECT_EQ(exif.GetPropertyItemsCount(), 0u);
}

TEST(TagAccess, ChangesOnlyItsPartOfSharedProperties)
{
    XMP::FullSchema schema;
    // Two entries show that writing replaces just the first, giving "titre" and "Titel", while
    // removing empties the whole list.
    schema.iptc.dc_title = {"title", "Titel"};
    schema.iptc.Iptc4xmpExt_LocationShown.resize(2);
    schema.iptc.Iptc4xmpExt_LocationShown[1].Iptc4xmpExt_City = "Rome";
    schema.undocumented.MicrosoftPhoto_Rating = 50;

    EXPECT_TRUE(WriteXmp(TagId::StatusTitle, Location::XMPIPTC, schema, "titre"));
    EXPECT_THAT(schema.iptc.dc_title, ElementsAre("titre", "Titel"));
    EXPECT_TRUE(WriteXmp(TagId::StatusTitle, Location::XMPIPTC, schema, std::nullopt));
    EXPECT_THAT(schema.iptc.dc_title, IsEmpty());

    // A reference, so the checks below see each later write to the schema.
    const auto& shown = schema.iptc.Iptc4xmpExt_LocationShown;
    EXPECT_TRUE(WriteXmp(TagId::ImageCity, Location::XMPIPTCExt, schema, "Paris"));
    EXPECT_EQ(shown[0].Iptc4xmpExt_City, "Paris");
    EXPECT_EQ(shown[1].Iptc4xmpExt_City, "Rome");
    EXPECT_TRUE(WriteXmp(TagId::ImageCity, Location::XMPIPTCExt, schema, std::nullopt));
    // Writing changed only the first location, but removal clears the city in both. Otherwise Rome
    // would remain as the city after the tag was removed.
    EXPECT_FALSE(shown[0].Iptc4xmpExt_City || shown[1].Iptc4xmpExt_City);

    // The refused 6 must leave the neighbouring Microsoft rating at 50. The accepted -1 clears it,
    // so the two properties cannot disagree.
    EXPECT_FALSE(WriteXmp(TagId::Rating, Location::XMP, schema, 6));
    EXPECT_EQ(schema.undocumented.MicrosoftPhoto_Rating, 50);
    EXPECT_TRUE(WriteXmp(TagId::Rating, Location::XMP, schema, -1));
    EXPECT_FALSE(schema.undocumented.MicrosoftPhoto_Rating);
}

TEST(TagAccess, TakesTheNextPropertyWhereTheFirstIsAbsent)
{
    const VykTest::LogCapture log;
    XMP::FullSchema schema;
    schema.exif.exif_ISOSpeedRatings = {100, 200};
    EXPECT_EQ(ReadXmp(TagId::ISO, Location::XMPExif, schema), TagValue(100));
    schema.basic.xmp_MetadataDate = DateTime{2021, 1, 1};
    EXPECT_EQ(ReadXmp(TagId::ModifyDateTime, Location::XMP, schema), TagValue(DateTime{2021, 1, 1}));
    // An empty string counts as absent here, so the reader goes on to the aux serial number.
    schema.exif.exifEX_BodySerialNumber = "";
    schema.aux.aux_SerialNumber = "12";
    EXPECT_EQ(ReadXmp(TagId::SerialNumber, Location::XMPExif, schema), TagValue("12"));
    // Program 12 gives no value by itself. Once the scene capture type is 3 as well, the same read
    // gives NightScene, so the order of these steps matters.
    schema.exif.exif_ExposureProgram = 12;
    EXPECT_EQ(ReadXmp(TagId::ExposureProgram, Location::XMPExif, schema), std::nullopt);
    schema.exif.exif_SceneCaptureType = 3;
    EXPECT_EQ(ReadXmp(TagId::ExposureProgram, Location::XMPExif, schema),
              TagValue(ExposureProgram::NightScene));
    // The denominator is zero, yet the XMP read gives 0.0 and not an empty result.
    schema.exif.exif_FNumber = {5, 0};
    EXPECT_EQ(ReadXmp(TagId::FNumber, Location::XMPExif, schema), TagValue(0.0));
}

TEST(TagAccess, RoundsAltitudesForXmp)
{
    // The numerator is the altitude times 10000, with halves rounded away from zero: 0.00125 gives
    // 12.5 and then 13, and -0.00125 gives -13. For 300000 the product is 3000000000, beyond a
    // 32-bit int, so it stops at 2147483647.
    const std::pair<double, int> cases[] = {
        {12.34567, 123457}, {0.00125, 13}, {-0.00125, -13}, {300000, 2147483647}};
    for (const auto& [metres, numerator] : cases)
    {
        XMP::FullSchema schema;
        EXPECT_TRUE(WriteXmp(TagId::GPSAltitude, Location::XMPExif, schema, GPSAltitudeItem{metres, 0}));
        EXPECT_EQ(schema.exif.exif_GPSAltitude->numerator, numerator);
        EXPECT_EQ(schema.exif.exif_GPSAltitude->denominator, 10000);
    }
}

TEST(TagAccess, WritesSpecialExifForms)
{
    VykTest::LogCapture log;
    VYKExifLocal exif;
    EXPECT_TRUE(WriteExif(TagId::Orientation, "Rotate90CW", exif));
    // Writing does not create an orientation in directory 1. Once one exists there, the next write
    // must update both directories, and Rotate180 is stored as 3 in each.
    EXPECT_FALSE(exif.HasTag({1, 274}));
    exif.SetTagValue({1, 274}, 1);
    EXPECT_TRUE(WriteExif(TagId::Orientation, "Rotate180", exif));
    EXPECT_EQ(exif.GetTagValue({0, 274}).AsInt(), 3);
    EXPECT_EQ(exif.GetTagValue({1, 274}).AsInt(), 3);
    // Names are matched with their case, so a small first letter is enough for a refusal.
    EXPECT_FALSE(WriteExif(TagId::Orientation, "rotate90CW", exif));

    EXPECT_TRUE(WriteExif(TagId::ContactCreator, std::vector<std::string>{"Ann", "Bob"}, exif));
    EXPECT_EQ(exif.GetTagValue({0, 315}).AsString(), "Ann Bob");
    // This has to stay before the rating steps, because removing a rating writes to the log.
    EXPECT_THAT(log.Lines(), IsEmpty());

    EXPECT_TRUE(WriteExif(TagId::Rating, 3, exif));
    // The refused 6 leaves the stored 3 alone. The following -1 succeeds by removing the property
    // and logs that it did.
    EXPECT_FALSE(WriteExif(TagId::Rating, 6, exif));
    EXPECT_EQ(exif.GetTagValue({0, 18246}).AsInt(), 3);
    EXPECT_TRUE(WriteExif(TagId::Rating, -1, exif));
    EXPECT_FALSE(exif.HasTag({0, 18246}));
    EXPECT_TRUE(log.Contains("value -1 is not set to tag 0:18246 due to the tag type. The tag is removed."));
}

TEST(TagAccess, MakesALensNameFromItsDescription)
{
    const VykTest::LogCapture log;
    VYKExifLocal exif;
    const InternalTagInfo& info = FindInternalTagInfo(TagId::LensModel);
    EXPECT_EQ(ReadTagFromExif(exif, info, TagId::LensModel), std::nullopt);
    using Ranges = std::array<std::array<std::uint32_t, 2>, 4>;
    // Each row holds the shortest and longest focal length, then the f-number at each end, as
    // numerator and denominator. Equal f-numbers are shown once, and 0/1 or 0/0 counts as unknown,
    // so 50/1 with only 14/10 at the end gives "50mm f/1.4". For 227/32, which is 7.09375, the
    // name shows 7.1. An empty name means that no lens name is expected.
    const std::pair<Ranges, const char*> cases[] = {
        {{{{24, 1}, {70, 1}, {4, 1}, {4, 1}}}, "24-70mm f/4"},
        {{{{7, 1}, {21, 1}, {0, 1}, {0, 0}}}, "7-21mm"},
        {{{{227, 32}, {682, 32}, {28, 10}, {49, 10}}}, "7.1-21.3mm f/2.8-4.9"},
        {{{{445000001, 100000000}, {89, 1}, {32, 10}, {32, 10}}}, "4.45-89mm f/3.2"},
        {{{{50, 1}, {0, 0}, {0, 0}, {14, 10}}}, "50mm f/1.4"},
        {{{{0, 1}, {0, 1}, {0, 1}, {0, 1}}}, ""},
        {{{{0, 0}, {0, 0}, {0, 0}, {0, 0}}}, ""},
        {{{{0, 10}, {0, 10}, {28, 10}, {28, 10}}}, ""},
        {{{{1, 1}, {65535, 1}, {0, 1}, {0, 1}}}, ""},
    };
    // These texts count as no lens name, so each one must make the reader fall back to the ranges.
    for (const char* unknown : {"", "----", "0.0 mm f/0.0"})
        for (const auto& [ranges, name] : cases)
        {
            // The four pairs are handed over as their 32 bytes in memory, in the byte order of the
            // machine, which is how raw rationals are given to the store here.
            const auto* const bytes = reinterpret_cast<const signed char*>(ranges.data());
            exif.SetRawTagValue({9, 22}, kPropertyTypeRational, {bytes, bytes + sizeof(ranges)});
            exif.SetTagValue({9, 52}, unknown);
            const auto expected = *name ? std::optional(TagValue(name)) : std::nullopt;
            EXPECT_EQ(ReadTagFromExif(exif, info, TagId::LensModel), expected) << name;
        }
    XMP::FullSchema schema;
    schema.exif.exifEX_LensModel = "----";
    EXPECT_EQ(ReadXmp(TagId::LensModel, Location::XMPExif, schema), std::nullopt);
}
