/*
 * Checks which property each tag reads at each of its places, in XMP, Exif and binary IPTC. Each
 * test fills one store with values that mostly differ from one another, lists every tag with a
 * place of the wanted kind through ListTags, and compares the whole text with an expected list. A
 * tag that reads the wrong property therefore shows up as a changed line. The lists follow the
 * order of the tag table and of the places in each row, so a new row, place or order needs the
 * same change in the expected text.
 */
#include <Vyk/Foundation/Math/Rational.h>
#include <Vyk/Foundation/Values/ValueArray.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Iptc/IptcTags.h>
#include <Vyk/Metadata/Model/TagAccess.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>
#include <Vyk/Metadata/Xmp/XmpSchema.h>

#include "Support/LogCapture.h"

#include <map>
#include <sstream>

#include <gtest/gtest.h>

using namespace Vyk::Metadata;
using Vyk::Value;

namespace
{

// A missing value becomes visible text, so a tag that reads nothing still gets its own line in the
// list and shows up in the comparison.
std::string Print(const std::optional<TagValue>& value)
{
    return value ? (std::ostringstream() << *value).str() : "(none)";
}

/// Every property that a tag reads, each with a value of its own.
constexpr const char* kPacket = R"(<x:xmpmeta xmlns:x="adobe:ns:meta/">
<rdf:RDF xmlns:rdf="http://www.w3.org/1999/02/22-rdf-syntax-ns#">
<rdf:Description rdf:about=""
  xmlns:aux="http://ns.adobe.com/exif/1.0/aux/"
  xmlns:crs="http://ns.adobe.com/camera-raw-settings/1.0/"
  xmlns:dc="http://purl.org/dc/elements/1.1/"
  xmlns:exif="http://ns.adobe.com/exif/1.0/"
  xmlns:exifEX="http://cipa.jp/exif/1.0/"
  xmlns:Iptc4xmpCore="http://iptc.org/std/Iptc4xmpCore/1.0/xmlns/"
  xmlns:Iptc4xmpExt="http://iptc.org/std/Iptc4xmpExt/2008-02-29/"
  xmlns:lr="http://ns.adobe.com/lightroom/1.0/"
  xmlns:photoshop="http://ns.adobe.com/photoshop/1.0/"
  xmlns:plus="http://ns.useplus.org/ldf/xmp/1.0/"
  xmlns:tiff="http://ns.adobe.com/tiff/1.0/"
  xmlns:vyk="http://ns.vykarta.com/vyk/1.0/"
  xmlns:xmp="http://ns.adobe.com/xap/1.0/"
  xmlns:xmpRights="http://ns.adobe.com/xap/1.0/rights/"
  aux:SerialNumber="serial"
  crs:CameraProfile="crs profile"
  exif:ColorSpace="65535"
  exif:DateTimeOriginal="2021-01-01T01:01:01"
  exif:DigitalZoomRatio="3/2"
  exif:ExposureBiasValue="-1/3"
  exif:ExposureProgram="3"
  exif:ExposureTime="1/125"
  exif:FNumber="28/10"
  exif:FocalLength="50/1"
  exif:GPSAltitude="355/10"
  exif:GPSAltitudeRef="1"
  exif:GPSLatitude="48,30.0N"
  exif:GPSLongitude="2,15.0W"
  exif:MeteringMode="5"
  exif:PixelXDimension="6000"
  exif:PixelYDimension="4000"
  exifEX:LensModel="lens"
  exifEX:PhotographicSensitivity="400"
  Iptc4xmpCore:CountryCode="country code"
  Iptc4xmpCore:IntellectualGenre="genre"
  Iptc4xmpCore:Location="location"
  photoshop:AuthorsPosition="job title"
  photoshop:CaptionWriter="caption writer"
  photoshop:Category="category"
  photoshop:City="city"
  photoshop:Country="country"
  photoshop:Credit="credit"
  photoshop:DateCreated="2022-02-02T02:02:02"
  photoshop:Headline="headline"
  photoshop:Instructions="instructions"
  photoshop:Source="source"
  photoshop:State="state"
  photoshop:TransmissionReference="job"
  tiff:Make="make"
  tiff:Model="model"
  tiff:Orientation="6"
  tiff:ResolutionUnit="3"
  tiff:XResolution="300/1"
  tiff:YResolution="72/1"
  vyk:LUProject="project"
  xmp:CreateDate="2023-03-03T03:03:03"
  xmp:CreatorTool="tool"
  xmp:Label="label"
  xmp:ModifyDate="2024-04-04T04:04:04"
  xmp:Rating="4"
  xmp:RatingPercent="75"
  xmpRights:WebStatement="web statement">
 <exif:Flash exif:Fired="True" exif:Return="3" exif:Mode="1" exif:Function="False" exif:RedEyeMode="True"/>
 <exif:UserComment><rdf:Alt><rdf:li xml:lang="x-default">comment</rdf:li></rdf:Alt></exif:UserComment>
 <dc:creator><rdf:Seq><rdf:li>A</rdf:li><rdf:li>B</rdf:li></rdf:Seq></dc:creator>
 <dc:description><rdf:Alt><rdf:li xml:lang="x-default">description</rdf:li></rdf:Alt></dc:description>
 <dc:rights><rdf:Alt><rdf:li xml:lang="x-default">rights</rdf:li></rdf:Alt></dc:rights>
 <dc:subject><rdf:Bag><rdf:li>Dogs</rdf:li></rdf:Bag></dc:subject>
 <dc:title><rdf:Alt><rdf:li xml:lang="x-default">title</rdf:li></rdf:Alt></dc:title>
 <lr:hierarchicalSubject><rdf:Bag><rdf:li>Animals|Dogs</rdf:li></rdf:Bag></lr:hierarchicalSubject>
 <photoshop:SupplementalCategories><rdf:Bag><rdf:li>C</rdf:li></rdf:Bag></photoshop:SupplementalCategories>
 <Iptc4xmpCore:Scene><rdf:Bag><rdf:li>D</rdf:li></rdf:Bag></Iptc4xmpCore:Scene>
 <Iptc4xmpCore:SubjectCode><rdf:Bag><rdf:li>E</rdf:li></rdf:Bag></Iptc4xmpCore:SubjectCode>
 <Iptc4xmpCore:CreatorContactInfo Iptc4xmpCore:CiAdrExtadr="c address" Iptc4xmpCore:CiAdrCity="c city"
  Iptc4xmpCore:CiAdrRegion="c state" Iptc4xmpCore:CiAdrPcode="c code" Iptc4xmpCore:CiAdrCtry="c country"
  Iptc4xmpCore:CiTelWork="c phone" Iptc4xmpCore:CiEmailWork="c email" Iptc4xmpCore:CiUrlWork="c web"/>
 <Iptc4xmpExt:LocationShown><rdf:Bag><rdf:li Iptc4xmpExt:City="s city" Iptc4xmpExt:CountryName="s country"
  Iptc4xmpExt:LocationName="s location" Iptc4xmpExt:ProvinceState="s state"/></rdf:Bag></Iptc4xmpExt:LocationShown>
 <plus:ImageCreator><rdf:Seq><rdf:li plus:ImageCreatorName="F"/></rdf:Seq></plus:ImageCreator>
 <xmpRights:UsageTerms><rdf:Alt><rdf:li xml:lang="x-default">terms</rdf:li></rdf:Alt></xmpRights:UsageTerms>
</rdf:Description></rdf:RDF></x:xmpmeta>)";

// The text starts with a line break because the raw string opens before one, and ListTags starts
// its result in the same way. Values appear after conversion: 28/10 as 2.8, 1/125 as 0.008, and
// -1/3 as -0.333333 with the six digits a stream prints by default. A tag with two XMP places has
// two lines: CreateDateTime gives 2022 from photoshop:DateCreated and 2023 from xmp:CreateDate.
// Keywords gives one path, Animals then Dogs, split at the bar, with no second entry for the flat
// dc:subject.
constexpr const char* kXmpTags = R"(
ImageWidth at XMPExif: 6000
ImageHeight at XMPExif: 4000
ISO at XMPExif: 400
FNumber at XMPExif: 2.8
ExposureTime at XMPExif: 0.008
FocalLength at XMPExif: 50
Rating at XMP: 4
RatingPercent at XMP: 75
ShotDateTime at XMPExif: D=1 M=1 Y=2021 h=1 m=1 s=1
CreateDateTime at XMPIPTC: D=2 M=2 Y=2022 h=2 m=2 s=2
CreateDateTime at XMP: D=3 M=3 Y=2023 h=3 m=3 s=3
ModifyDateTime at XMP: D=4 M=4 Y=2024 h=4 m=4 s=4
Maker at XMPExif: make
Model at XMPExif: model
SerialNumber at XMPExif: serial
Software at XMP: tool
ExposureProgramLegacy at XMPExif: AperturePriority
ExposureProgram at XMPExif: AperturePriority
LensModel at XMPExif: lens
MeteringMode at XMPExif: MultiSegment
Flash at XMPExif: OnRedEyeReturnDetected
GPSDegrees at XMPExif: [lat=(d=48 m=30 s=0 r=N) long=(d=2 m=15 s=0 r=W)]
GPSAltitude at XMPExif: a=35.5 r=1
ContactCreator at XMPIPTCExt: (F)
ContactCreator at XMPIPTC: (A, B)
ContactCreatorsJobTitle at XMPIPTC: job title
ContactAddress at XMPIPTC: c address
ContactCity at XMPIPTC: c city
ContactState at XMPIPTC: c state
ContactPostalCode at XMPIPTC: c code
ContactCountry at XMPIPTC: c country
ContactPhone at XMPIPTC: c phone
ContactEmail at XMPIPTC: c email
ContactWebsite at XMPIPTC: c web
ContentHeadline at XMPIPTC: headline
ContentDescription at XMPIPTC: description
ContentCategory at XMPIPTC: category
ContentOtherCategories at XMPIPTC: (C)
ContentSubjectCode at XMPIPTC: (E)
ContentDescriptionWriter at XMPIPTC: caption writer
ImageIntellectualGenre at XMPIPTC: genre
ImageSceneCode at XMPIPTC: (D)
ImageLocation at XMPIPTCExt: s location
ImageLocation at XMPIPTC: location
ImageCity at XMPIPTCExt: s city
ImageCity at XMPIPTC: city
ImageState at XMPIPTCExt: s state
ImageState at XMPIPTC: state
ImageCountry at XMPIPTCExt: s country
ImageCountry at XMPIPTC: country
ImageCountryCode at XMPIPTC: country code
StatusTitle at XMPIPTC: title
StatusJobIdentifier at XMPIPTC: job
StatusInstructions at XMPIPTC: instructions
StatusSource at XMPIPTC: source
StatusCopyrightNotice at XMPIPTC: rights
StatusCreditLine at XMPIPTC: credit
RightsUsageTerms at XMPIPTC: terms
RightsWebStatement at XMPIPTC: web statement
Keywords at XMPIPTC: ((Animals, Dogs))
Project at XMP: project
ColorLabel at XMP: label
Orientation at XMPExif: Rotate90CW
ExposureBias at XMPExif: -0.333333
Colorspace at XMPExif: Uncalibrated
UserComment at XMPExif: comment
DigitalZoom at XMPExif: 1.5
XResolution at XMPExif: 300
YResolution at XMPExif: 72
ResolutionUnit at XMPExif: Centimeters
CameraProfile at XMP: crs profile
)";

// The expected values come from the properties set in the Exif test. The flash value 89 is 64 + 24
// + 1, in Exif terms red-eye mode, automatic mode and fired, hence AutoFiredRedEye. The serial
// number is stored as "  1234 " and must lose its spaces. The altitude 355/10 prints as 35.5 with
// its reference 1 beside it, and the user comment appears without its character code.
constexpr const char* kExifTags = R"(
ImageWidth at Exif: 6000
ImageHeight at Exif: 4000
ISO at Exif: 400
FNumber at Exif: 2.8
ExposureTime at Exif: 0.008
FocalLength at Exif: 50
Rating at Exif: 4
RatingPercent at Exif: 75
ShotDateTime at Exif: D=1 M=1 Y=2021 h=1 m=1 s=1
CreateDateTime at Exif: D=3 M=3 Y=2023 h=3 m=3 s=3
ModifyDateTime at Exif: D=4 M=4 Y=2024 h=4 m=4 s=4
Maker at Exif: make
Model at Exif: model
SerialNumber at Exif: 1234
Software at Exif: software
ExposureProgramLegacy at Exif: AperturePriority
ExposureProgram at Exif: AperturePriority
LensModel at Exif: lens
MeteringMode at Exif: SpotMeteringHighlights
WhiteBalanceMode at Exif: Cloudy
Flash at Exif: AutoFiredRedEye
GPSDegrees at Exif: [lat=(d=48 m=30 s=0 r=N) long=(d=2 m=15 s=0 r=W)]
GPSAltitude at Exif: a=35.5 r=1
ContactCreator at Exif: (artist)
ContentDescription at Exif: description
StatusCopyrightNotice at Exif: copyright
Orientation at Exif: Rotate90CW
ExposureBias at Exif: -0.333333
EnginePresetSettings at Exif: settings
Colorspace at Exif: sRGB IEC61966-2.1
UserComment at Exif: comment
DigitalZoom at Exif: 1.5
XResolution at Exif: 300
YResolution at Exif: 72
ResolutionUnit at Exif: Centimeters
CameraProfile at Exif: profile
)";

// Most datasets hold their own number as text, so the right-hand side tells which dataset the tag
// reads: ContentHeadline reads 105. The exceptions need a special form. ShotDateTime joins 55 and
// 60, CreateDateTime joins 62 and 63, and ContentSubjectCode takes 04000000 out of the longer text
// in dataset 12. Tags that hold lists are printed in parentheses even with one entry.
constexpr const char* kIptcTags = R"(
ShotDateTime at BinaryIPTC: D=1 M=1 Y=2021 h=1 m=1 s=1
CreateDateTime at BinaryIPTC: D=2 M=2 Y=2022 h=2 m=2 s=2
ContactCreator at BinaryIPTC: (80)
ContactCreatorsJobTitle at BinaryIPTC: 85
ContentHeadline at BinaryIPTC: 105
ContentDescription at BinaryIPTC: 120
ContentCategory at BinaryIPTC: 15
ContentOtherCategories at BinaryIPTC: (20)
ContentSubjectCode at BinaryIPTC: (04000000)
ContentDescriptionWriter at BinaryIPTC: 122
ImageIntellectualGenre at BinaryIPTC: 4
ImageLocation at BinaryIPTC: 92
ImageCity at BinaryIPTC: 90
ImageState at BinaryIPTC: 95
ImageCountry at BinaryIPTC: 101
ImageCountryCode at BinaryIPTC: 100
StatusTitle at BinaryIPTC: 5
StatusJobIdentifier at BinaryIPTC: 103
StatusInstructions at BinaryIPTC: 40
StatusSource at BinaryIPTC: 115
StatusCopyrightNotice at BinaryIPTC: 116
StatusCreditLine at BinaryIPTC: 110
Keywords at BinaryIPTC: ((25))
)";

/// The tags that have a place of such a kind, with what they read there.
template <class Read>
std::string ListTags(bool (*isWanted)(Location), const Read& read)
{
    // The ate flag puts the write position after the initial line break. Without it the first
    // output would overwrite that character, and the result would no longer match the expected
    // lists.
    std::ostringstream lines("\n", std::ios::ate);
    // Each place of a row is tested separately, so a tag with several wanted places gets a line
    // for each, and a tag with none gets no line.
    for (const auto& [tag, info] : GetInternalTagInfos())
        for (const Location place : info.locations)
            if (isWanted(place))
                lines << tag << " at " << place << ": " << Print(read(tag, info, place)) << '\n';
    return lines.str();
}

}  // namespace

// Loads the packet, turns it into a schema and reads every XMP place of every tag from it. The
// text passes through the real parser, so namespaces, structures and arrays are covered along with
// the choice of property.
TEST(TagPlaces, EachTagReadsItsXmpProperties)
{
    const VykTest::LogCapture log;
    const std::string text = kPacket;
    Vyk::XmpMeta packet;
    packet.LoadFromBuffer(text.data(), static_cast<unsigned int>(text.size()), nullptr);
    const auto schema = packet.GetXMPSchema();
    // The schema is dereferenced below, so a packet that fails to parse must end the test here.
    ASSERT_TRUE(schema);
    // IsXmpLocation accepts more than one kind of place, so the reader needs the place to choose
    // between properties such as the plain city and the city of the shown location.
    EXPECT_EQ(ListTags(IsXmpLocation, [&](TagId, const InternalTagInfo& info,
                                          Location place) { return ReadTagFromXmp(*schema, info, place); }),
              kXmpTags);
    // Properties that are present and well formed must be read without a single log line.
    EXPECT_TRUE(log.Lines().empty());
}

// Stores the properties one by one, then reads every tag with an Exif place. The paths lead to
// different directories: 0:270 is a number in the main one, and 0:34853:2 goes one level deeper,
// into the GPS directory.
TEST(TagPlaces, EachTagReadsItsExifProperties)
{
    // Makes unsigned rationals only. The exposure bias of -1/3 is negative, so its row builds a
    // signed rational itself.
    const auto ratio = [](unsigned int a, unsigned int b) {
        return Value(Vyk::Rational_T<unsigned int>(a, b));
    };
    const VykTest::LogCapture log;
    VYKExifLocal exif;
    // Numbers are stored in the form the property has in a file, not in the form of the tag. A
    // coordinate is an array of three rationals for degrees, minutes and seconds, so 48/1, 30/1
    // and 0/1 read back as 48 degrees 30 minutes, with the letter N taken from the property before
    // it. Orientation 6 becomes Rotate90CW, and resolution unit 3 becomes Centimeters.
    const std::pair<const char*, Value> properties[] = {
        {"0:270", "description"},
        {"0:271", "make"},
        {"0:272", "model"},
        {"0:274", 6},
        {"0:282", ratio(300, 1)},
        {"0:283", ratio(72, 1)},
        {"0:296", 3},
        {"0:305", "software"},
        {"0:306", "2024:04:04 04:04:04"},
        {"0:315", "artist"},
        {"0:18246", 4},
        {"0:18249", 75},
        {"0:33432", "copyright"},
        {"0:50936", "profile"},
        {"0:65006", "settings"},
        {"E:33434", ratio(1, 125)},
        {"E:33437", ratio(28, 10)},
        {"E:34850", 3},
        {"E:36867", "2021:01:01 01:01:01"},
        {"E:36868", "2023:03:03 03:03:03"},
        {"E:37380", Vyk::Rational_T<int>(-1, 3)},
        {"E:37385", 89},
        {"E:37386", ratio(50, 1)},
        {"E:41988", ratio(3, 2)},
        {"E:42033", "  1234 "},
        {"0:34853:1", "N"},
        {"0:34853:2", Vyk::ValueArray().Append(ratio(48, 1)).Append(ratio(30, 1)).Append(ratio(0, 1))},
        {"0:34853:3", "W"},
        {"0:34853:4", Vyk::ValueArray().Append(ratio(2, 1)).Append(ratio(15, 1)).Append(ratio(0, 1))},
        {"0:34853:5", 1},
        {"0:34853:6", ratio(355, 10)},
        {"D:9", 0},
        {"D:19", 2},
        {"D:52", "lens"},
        {"D:53", 400u},
        {"D:63", 6000u},
        {"D:64", 4000u},
        {"D:71", 1002},
    };
    // A property that the store refuses is reported with its path, which is easier to trace than
    // the wrong or missing tag that would follow from it.
    for (const auto& [path, value] : properties)
        EXPECT_TRUE(exif.SetTagValue(VYKPropertyID(std::string(path)), value)) << path;
    // The length must be given, because the text contains zero bytes and would otherwise end after
    // ASCII. It is 8 bytes of character code, the word and three zeros, plus 7 for "comment", 15
    // in all. Change the number along with the text.
    const std::string comment("ASCII\0\0\0comment", 15);
    // Type 7 is undefined bytes in TIFF, the type Exif uses for a user comment. It is set raw so
    // that the code and its zeros reach the reader unchanged.
    exif.SetRawTagValue({0, 34665, 37510}, 7, {comment.begin(), comment.end()});
    // The filter leaves a single place, so the reader needs no place, but it does take the tag
    // itself along with the row.
    EXPECT_EQ(ListTags([](Location place) { return place == Location::Exif; },
                       [&](TagId tag, const InternalTagInfo& info, Location) {
                           return ReadTagFromExif(exif, info, tag);
                       }),
              kExifTags);
    EXPECT_TRUE(log.Lines().empty());
}

// Fills the datasets 0 to 127 of one record, including those that no tag reads. A tag that goes to
// a neighbouring dataset then prints the wrong number and not an empty result.
TEST(TagPlaces, EachTagReadsItsIptcDataset)
{
    const VykTest::LogCapture log;
    VYKExifLocal exif;
    // These datasets cannot hold just their number, because a date, a time or a subject code has a
    // fixed form. 20210101 with 010101 reads as 1 January 2021, 01:01:01.
    const std::map<int, std::string> texts = {
        {12, "IPTC:04000000:::"}, {55, "20210101"}, {60, "010101"}, {62, "20220202"}, {63, "020202"}};
    for (int dataset = 0; dataset < 128; ++dataset)
    {
        const auto found = texts.find(dataset);
        const std::string text = found == texts.end() ? std::to_string(dataset) : found->second;
        // The sum runs from left to right: the block address is extended by record 2 and then by
        // the dataset. Writing 2 + dataset in parentheses would give one number and another
        // address. Type 2 is ASCII text in TIFF, and the bytes are passed without a closing zero.
        exif.SetRawTagValue(IptcLocations[0] + 2 + dataset, 2, {text.begin(), text.end()});
    }
    EXPECT_EQ(ListTags([](Location place) { return place == Location::BinaryIPTC; },
                       [&](TagId tag, const InternalTagInfo& info, Location) {
                           return ReadTagFromIptc(exif, info, tag);
                       }),
              kIptcTags);
    EXPECT_TRUE(log.Lines().empty());
}
