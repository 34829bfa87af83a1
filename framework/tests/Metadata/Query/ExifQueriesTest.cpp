/*
 * Tests the functions that answer questions about an image from its tags: the kind of raw data,
 * the date, the exposure, the orientation, gravity and faces. Most tests start with an empty
 * store, check the answer for missing tags, then set tags one after another and ask again. The
 * order of the lines therefore matters, because earlier tags stay in the store. Missing values are
 * reported by an empty optional or by false, and the captured log shows which failures leave a
 * message.
 */
#include <Vyk/Foundation/Math/Rational.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Exif/TagSetters.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Query/ExifQueries.h>

#include "Support/LogCapture.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::IsEmpty;
using Vyk::kExifDirectory;
using Vyk::kMainDirectory;
using Vyk::kMakerNoteDirectory;

namespace
{

Vyk::Value Ratio(unsigned int numerator, unsigned int denominator)
{
    return Vyk::Rational_T<unsigned int>(numerator, denominator);
}

}  // namespace

TEST(ExifQueries, RawTypesFallIntoKinds)
{
    struct Case
    {
        RawType type;
        bool isLinear;
        bool isRaw;
        bool isBayer;
        bool isXtrans;
    };
    // Linear is the wider kind: a linear DNG is linear but not raw, while the raw types here are
    // both. RGB is neither. The small raw types of Canon and Nikon count as Bayer.
    const Case cases[] = {
        {kRGB, false, false, false, false},       {kLinearDNG, true, false, false, false},
        {kRawDNGXtrans, true, true, false, true}, {kRawFujiXTrans, true, true, false, true},
        {kRawCanonSRaw, true, true, true, false}, {kRawNikonSRaw, true, true, true, false},
    };
    for (const Case& c : cases)
    {
        VYKExifLocal exif;
        exif.SetTagValue({9, 6}, static_cast<unsigned int>(c.type));
        EXPECT_EQ(VYKExif_IsLinear(exif), c.isLinear) << c.type;
        EXPECT_EQ(VYKExif_IsRaw(exif), c.isRaw) << c.type;
        EXPECT_EQ(VYKExif_IsRawBayer(exif), c.isBayer) << c.type;
        EXPECT_EQ(VYKExif_IsRawXtrans(exif), c.isXtrans) << c.type;
        EXPECT_EQ(VYKExif_IsLinearDNG(exif), c.type == kLinearDNG) << c.type;
        // Of the types in the table, Canon's alone counts as SRaw; Nikon's does not.
        EXPECT_EQ(VYKExif_IsSRaw(&exif), c.type == kRawCanonSRaw) << c.type;
        EXPECT_FALSE(VYKExif_IsCRaw(&exif)) << c.type;
    }
    // A store without a raw type is not taken for linear.
    EXPECT_FALSE(VYKExif_IsLinear(VYKExifLocal()));

    const VykTest::LogCapture log;
    EXPECT_FALSE(VYKExif_IsSRaw(nullptr));
    EXPECT_FALSE(VYKExif_IsRaw(nullptr));
    // Two calls with a null pointer leave one line: VYKExif_IsSRaw answers false silently.
    EXPECT_THAT(log.Lines(), ElementsAre("ERROR VYKExif_IsRaw: the Exif is nullptr."));
}

TEST(ExifQueries, SomeRawFilesAreNotSupported)
{
    EXPECT_FALSE(IsRawSupportedForBody(FujiS2));
    EXPECT_FALSE(IsRawSupportedForBody(FujiS100FS));
    EXPECT_TRUE(IsRawSupportedForBody(FujiX100));
    // A Fuji that was not recognised is not refused; unsupported bodies have to be known.
    EXPECT_TRUE(IsRawSupportedForBody(UnidentifiedFuji));
}

TEST(ExifQueries, DateTakenStandsInOneOfTwoPlaces)
{
    VYKExifLocal exif;
    EXPECT_EQ(GetDateTimeOriginal(exif), std::nullopt);
    // The date is found in the main directory if the Exif directory has none.
    AddValueToExif(exif, kMainDirectory + 36867, "2020:01:02 03:04:05", "date");
    EXPECT_EQ(GetDateTimeOriginal(exif), "2020:01:02 03:04:05");
    // A lone zero byte is an empty text. It hides the date that the main directory still holds, so
    // the answer is empty.
    exif.SetRawTagValue(kExifDirectory + 36867, kPropertyTypeAscii, {0});
    EXPECT_EQ(GetDateTimeOriginal(exif), std::nullopt);
}

TEST(ExifQueries, ShootingParameters)
{
    const VykTest::LogCapture log;
    VYKExifLocal exif;
    // Starts at a value other than 0, so that the check below proves that a failing call wrote 0.
    float value = 7;
    EXPECT_EQ(GetExposureTime(exif), std::nullopt);
    EXPECT_FALSE(GetFNumber(&exif, value));
    EXPECT_FALSE(GetFNumber(nullptr, value));
    EXPECT_FALSE(GetFocaleMM(exif, value));
    EXPECT_EQ(value, 0);
    EXPECT_EQ(GetFlashInfo(exif), FlashInfo::Unknown);
    // The three calls for the f-number and the focal length leave a single line between them.
    EXPECT_THAT(log.Lines(), ElementsAre("ERROR GetExposureTime: Failed to get ExposureTime value.",
                                         "ERROR Error when getting fnumber tag value",
                                         "DEBUG GetFlashInfo Couldn't extract Flash tag from exif"));

    exif.SetTagValue(kExifDirectory + 33434, Ratio(1, 250));
    EXPECT_FLOAT_EQ(GetExposureTime(exif).value_or(0), 0.004F);
    // An exposure time of 0 counts as missing.
    exif.SetTagValue(kExifDirectory + 33434, Ratio(0, 1));
    EXPECT_EQ(GetExposureTime(exif), std::nullopt);

    // The f-number is found in the main directory too: 56 / 10 is 5.6.
    AddRationalToExif(exif, kMainDirectory + 33437, 56, 10, "aperture");
    EXPECT_TRUE(GetFNumber(&exif, value));
    EXPECT_FLOAT_EQ(value, 5.6F);

    // A focal length of 0 is refused like a missing one.
    exif.SetTagValue(kExifDirectory + 37386, Ratio(0, 1));
    EXPECT_FALSE(GetFocaleMM(exif, value));
    exif.SetTagValue(kExifDirectory + 37386, Ratio(50, 1));
    EXPECT_TRUE(GetFocaleMM(exif, value));
    EXPECT_EQ(value, 50);

    // The lowest bit tells whether the flash fired. 0x19 has it set; 0x18 below is the same value
    // without it, and its other bits do not count as fired.
    exif.SetTagValue(kExifDirectory + 37385, 0x19U);
    EXPECT_EQ(GetFlashInfo(exif), FlashInfo::Fired);
    exif.SetTagValue(kExifDirectory + 37385, 0x18U);
    EXPECT_EQ(GetFlashInfo(exif), FlashInfo::NotFired);
}

TEST(ExifQueries, OrientationAndRotation)
{
    const VykTest::LogCapture log;
    VYKExifLocal exif;
    EXPECT_EQ(GetOrientation(&exif), std::nullopt);
    EXPECT_EQ(GetRotationCCW(nullptr), std::nullopt);
    EXPECT_THAT(log.Lines(), ElementsAre("INFO GetOrientation: Failed to get orientation tag value",
                                         "INFO GetRotationCCW: Failed to get rotation tag value"));
    exif.SetTagValue({0, 274}, 6U);
    EXPECT_EQ(GetOrientation(&exif), Vyk::OrientationType::Turns1);
    // Orientation 6 is a quarter turn clockwise, which is 270 degrees counterclockwise.
    EXPECT_EQ(GetRotationCCW(&exif), Vyk::RotationCounterClockWise::Degrees270);
    exif.SetTagValue({0, 274}, 2U);
    EXPECT_EQ(GetOrientation(&exif), Vyk::OrientationType::Turns0FlipH);
    // A mirrored image cannot be described by a rotation alone, so there is no answer.
    EXPECT_EQ(GetRotationCCW(&exif), std::nullopt);
}

TEST(ExifQueries, GravityTurnsIntoImageAxes)
{
    VYKExifLocal exif;
    // Divided by 16384 these are -1, 0.5 and 0.25. The result takes the second, the third and then
    // the first value, each with its sign changed: -0.5, -0.25 and 1.
    const std::int16_t gravity[] = {-16384, 8192, 4096};
    AddValueToExif(exif, kMakerNoteDirectory + 8, gravity, 3, "gravity");
    std::array<float, 3> values{};
    EXPECT_TRUE(GetRawAccelerometerValues(&exif, values));
    EXPECT_THAT(values, ElementsAre(-0.5F, -0.25F, 1.0F));
}

TEST(ExifQueries, FacesMayDisagreeWithTheirCount)
{
    // The number of faces in one tag, the number of values in the other, and what should come of
    // them.
    struct Case
    {
        std::uint16_t count;
        std::size_t values;
        bool isGood;
        std::size_t faces;
        std::size_t messages;
    };
    // A face takes four values, and the smaller number of faces wins: 12 values with a count of 2
    // give two faces, 8 values with a count of 3 also two, each with one message. A count of 0 is
    // good whatever the other tag holds. Seven values cannot be split into faces, so that call
    // fails, as it does without the second tag.
    const Case cases[] = {{2, 8, true, 2, 0}, {2, 12, true, 2, 1}, {3, 8, true, 2, 1},
                          {0, 7, true, 0, 0}, {2, 7, false, 0, 2}, {2, 0, false, 0, 1}};
    const std::uint16_t edges[] = {10, 20, 19, 29, 0, 0, 0, 0, 5, 5, 6, 6};
    for (const Case& c : cases)
    {
        const VykTest::LogCapture log(Vyk::LogLevel::Warning);
        VYKExifLocal exif;
        AddValueToExif(exif, kMakerNoteDirectory + 9, &c.count, 1, "count");
        // No values means that the tag is left out, not that it is empty.
        if (c.values > 0) AddValueToExif(exif, kMakerNoteDirectory + 10, edges, c.values, "faces");
        // Filled beforehand, so that the size proves that old faces are dropped, also on failure.
        std::vector<Vyk::RectFloat> faces(5);
        EXPECT_EQ(GetFacesPosition(&exif, faces), c.isGood);
        ASSERT_EQ(faces.size(), c.faces);
        // The edges are inclusive: from 10 to 19 is a width of 19 - 10 + 1 = 10, and from 20 to 29
        // a height of 10. The first condition keeps an empty vector from being indexed.
        EXPECT_TRUE(faces.empty() || faces[0] == Vyk::RectFloat(10, 20, 10, 10));
        EXPECT_EQ(log.Lines().size(), c.messages);
    }
}
