/*
 * Feeds small sets of EXIF and XMP tags to CreateCommonPrivateTags and checks the tags of
 * directory 9, written "D:", that it derives from them. Most cases are rows of a table that Check
 * plays through. The tests that need an exact TIFF type or byte layout build a VYKExifLocal from
 * raw bytes instead. Together they fix which source wins when several name the same fact: existing
 * private tags come first, then XMP, then EXIF.
 */
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Foundation/Values/ValueArray.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/MakerNotes/ExifProcessor.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>

#include "Support/LogCapture.h"

#include <gtest/gtest.h>

namespace
{

using Rational = Vyk::Rational_T<unsigned int>;
using Tags = std::vector<std::pair<const char*, Vyk::Value>>;

constexpr const char* kIso = "E:34855";
constexpr const char* kSubjectDistance = "E:37382";

// Builds the four numbers in the order that D:22 keeps them: both focal lengths, then both
// f-numbers. "24/1 70/1 4/1 5/1" in XMP thus equals Lens(24, 70, 4, 5).
Vyk::Value Lens(double shortest, double longest, double first, double last)
{
    Vyk::ValueArray values;
    for (const double number : {shortest, longest, first, last})
        values.Append(Vyk::Value(number));
    return values;
}

// One row of the table. Tags that are not listed in expected are not compared, so a row states
// only what it is about.
struct Case
{
    const char* description;
    BodyType body;
    Tags exif;
    // Kept apart from the EXIF tags because these go through SetProperty, which needs the
    // namespace besides the name.
    Tags xmp;       ///< names in the auxiliary namespace
    Tags expected;  ///< an invalid value stands for an absent tag
};

// Sets up both sources, runs the processor once, then reads the results. The checks on the input
// matter: a key that is refused would otherwise look like a fault of the processor.
void Check(const Case& test)
{
    SCOPED_TRACE(test.description);
    Vyk::Exif exif;
    for (const auto& [key, value] : test.exif)
        EXPECT_TRUE(exif.SetValue(key, value)) << key;
    Vyk::XmpMeta xmp;
    for (const auto& [name, value] : test.xmp)
        EXPECT_TRUE(xmp.SetProperty(Vyk::XmpNamespace::kAux, name, value)) << name;
    // The processor writes into the internal EXIF of the same object that is read below, so input
    // tags that it changes or removes can be checked with the same keys as new ones.
    EXPECT_TRUE(VYKExifProcessor::CreateCommonPrivateTags(test.body, xmp, *exif.GetInternalExif()));
    for (const auto& [key, value] : test.expected)
        EXPECT_EQ(exif.GetValue(key), value) << key;
}

TEST(CommonPrivateTags, KeepTheTypeThatAnotherProgramGaveItsSettings)
{
    const VykTest::LogCapture log;
    // The zero in the middle shows whether the value is carried as bytes; handled as text it would
    // end after the 3.
    const std::vector<signed char> settings{1, 2, 3, 0, 5};
    VYKExifLocal exif;
    ASSERT_TRUE(exif.SetRawTagValue({1, 65006}, kPropertyTypeByte, settings));
    EXPECT_TRUE(VYKExifProcessor::CreateCommonPrivateTags(Canon5D, Vyk::XmpMeta(), exif));
    // The settings were stored in directory 1 and are expected in directory 0, byte for byte.
    EXPECT_EQ(exif.GetRawTagValue({0, 65006}), settings);
    // Shows that the processor also got to the other tags after moving the settings.
    EXPECT_TRUE(exif.HasTag({9, 9}));
}

TEST(CommonPrivateTags, ComeFromExifAndXmp)
{
    const VykTest::LogCapture log;
    // EXIF writes an infinite subject distance as a numerator with all bits set. D:23 then gets
    // 655.35, while the EXIF tag keeps the large number.
    const Rational infinity(0xFFFFFFFF, 1);
    // Several rows differ only in the body, because the same input is trusted for one camera and
    // dropped for another: "150/100" in XMP becomes 1.5 for Canon1DXMk3 but gives no D:23 for
    // Canon5D. A distance of 3/2 in EXIF is likewise kept for Canon5D and removed for OlympusTG5.
    const Case cases[] = {
        {"the body, and sRGB without a profile",
         Canon5D,
         {},
         {},
         {{"D:24", unsigned{Canon5D}}, {"D:9", 0u}, {"D:53", {}}}},
        {"the ISO rating", Canon5D, {{kIso, 100}}, {}, {{"D:53", 100u}}},
        {"a focusing distance", Canon5D, {{kSubjectDistance, Rational(3, 2)}}, {}, {{"D:23", 1.5}}},
        {"infinity",
         Canon5D,
         {{kSubjectDistance, infinity}},
         {},
         {{"D:23", 655.35}, {kSubjectDistance, 4294967295.0}}},
        {"a distance of 0 that means nothing",
         GoProHero4Black,
         {{kSubjectDistance, Rational(0, 1)}},
         {},
         {{kSubjectDistance, {}}}},
        {"a distance that the camera invents",
         OlympusTG5,
         {{kSubjectDistance, Rational(3, 2)}},
         {},
         {{kSubjectDistance, {}}, {"D:23", {}}}},
        {"the lens of XMP before that of EXIF",
         Canon5D,
         {{"E:42036", "EXIF lens"}},
         {{"Lens", " XMP lens "}},
         {{"D:52", "XMP lens"}}},
        {"the lens of EXIF", Canon5D, {{"E:42036", "EXIF lens"}}, {{"Lens", "0.0 mm f/0.0"}}, {{"D:52", "EXIF lens"}}},
        {"the zoom range of XMP",
         Canon5D,
         {},
         {{"LensInfo", "24/1 70/1 4/1 5/1"}},
         {{"D:22", Lens(24.0, 70.0, 4.0, 5.0)}}},
        {"the settings of an editor",
         Canon5D,
         {{"1:65006", "new"}, {"0:65006", "old"}},
         {},
         {{"0:65006", "new"}}},
        {"a distance in XMP", Canon1DXMk3, {}, {{"ApproximateFocusDistance", "150/100"}}, {{"D:23", 1.5}}},
        {"a distance in XMP that is not reliable",
         Canon5D,
         {},
         {{"ApproximateFocusDistance", "150/100"}},
         {{"D:23", {}}}},
        {"the second camera of a phone",
         SamsungGalaxySIII,
         {{"E:33437", 2.8}, {kIso, 20}},
         {},
         {{"D:66", 1}, {"D:53", 20u}, {"E:37386", 2.5}, {kSubjectDistance, {}}}},
        {"what a phone records itself",
         AppleIPhone11,
         {{"E:37386", 4.0}, {"E:33437", 1.75}},
         {},
         {{"D:53", {}}, {"E:37386", 4.0}, {"E:33437", 1.75}}},
        {"the wide camera of a phone",
         AppleIPhone11,
         {{"E:37386", 1.54}},
         {},
         {{"D:66", 3}, {"E:33437", 2.4}}},
        {"the front camera of a phone",
         AppleIPhone11,
         {{"E:42036", "iPhone 11 front camera"}},
         {},
         {{"D:66", 1}}},
    };
    for (const Case& test : cases)
        Check(test);
}

TEST(CommonPrivateTags, HoldSpeedsThatTheRatingCannot)
{
    // The rating has 16 bits and stops at 65535, so higher speeds are held by one of these three
    // tags. Each must work alone.
    for (const int tag : {34865, 34866, 34867})
        for (const VYKPropertyID& usual : {VYKPropertyID{0, 34665, 34855}, VYKPropertyID{9, 53}})
        {
            VYKExifLocal exif;
            exif.SetTagValue(usual, 65535);
            // The four bytes are a little-endian long: 0x20 * 256 + 3 * 65536 = 8192 + 196608 =
            // 204800.
            exif.SetRawTagValue({0, 34665, tag}, kPropertyTypeLong, {0, 0x20, 3, 0});
            EXPECT_TRUE(VYKExifProcessor::CreateCommonPrivateTags(Canon5D, Vyk::XmpMeta(), exif));
            EXPECT_EQ(exif.GetTagValue({9, 53}), Vyk::Value(204800u)) << tag << ' ' << usual.ToString();
        }
}

TEST(CommonPrivateTags, FindTheLensInTheMainDirectory)
{
    VYKExifLocal exif;
    std::vector<signed char> rationals;
    Vyk::ValueArray range;
    for (const signed char number : {50, 50, 2, 2})
    {
        // Each number becomes eight little-endian bytes, a numerator and the denominator 1, so 50
        // is stored as 50/1. The range built beside it holds the same rationals for the comparison
        // below.
        rationals.insert(rationals.end(), {number, 0, 0, 0, 1, 0, 0, 0});
        range.Append(Rational(static_cast<unsigned int>(number), 1));
    }
    // The lens tags lie directly in directory 0 here, not in the EXIF directory 34665 where the
    // rows above put them.
    exif.SetRawTagValue({0, 42034}, kPropertyTypeRational, rationals);
    // The closing zero belongs to the ASCII type and must not show up in the lens name.
    exif.SetRawTagValue({0, 42036}, kPropertyTypeAscii, {'5', '0', 'm', 'm', 0});
    EXPECT_TRUE(VYKExifProcessor::CreateCommonPrivateTags(Canon5D, Vyk::XmpMeta(), exif));
    EXPECT_EQ(exif.GetTagValue({9, 52}), Vyk::Value("50mm"));
    EXPECT_EQ(exif.GetTagValue({9, 22}), Vyk::Value(range));
}

TEST(CommonPrivateTags, KeepWhatTheMakerNoteSaid)
{
    // Both private tags are set before the run and have competing values in EXIF, and the lens in
    // XMP too. They must come out unchanged.
    Check({"",
           Canon5D,
           {{"D:52", "lens"}, {"D:53", 125u}, {"E:42036", "other"}, {kIso, 100}},
           {{"Lens", "other"}},
           {{"D:52", "lens"}, {"D:53", 125u}}});
}

}  // namespace
