/*
 * Exercises the functions that derive private tags and other facts from an EXIF object: raw type
 * flags, crop margins, metering mode and focal length, byte order, DNG converters and the colour
 * filter grid. Small helpers build an object with just the tags a function looks for, and the
 * tests read the results back from directory 9 or from the return value. Where a function reports
 * trouble through the log, a LogCapture has to exist before the call.
 */
#include <Vyk/Foundation/Geometry/Rect.h>
#include <Vyk/Foundation/Math/Rational.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Foundation/Values/ValueArray.h>
#include <Vyk/Metadata/DNG/DngPropertyId.h>
#include <Vyk/Metadata/Exif/TagSetters.h>
#include <Vyk/Metadata/Query/ExifQueries.h>
#include <Vyk/Metadata/Query/PrivateTags.h>

#include "Support/LogCapture.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;

namespace
{

// Stores the values as 16-bit numbers, the width that the vector's element type gives to
// AddValueToExif.
void SetShorts(VYKExif& exif, const VYKPropertyID& path, const std::vector<std::uint16_t>& values)
{
    AddValueToExif(exif, path, values.data(), values.size(), "test");
}

/// With a main image of that size.
VYKExifLocal MakeImage(std::uint16_t width, std::uint16_t height)
{
    // Tag 254 with value 0 marks directory 0 as the full-resolution image; 256 and 257 hold its
    // width and height.
    VYKExifLocal exif;
    SetShorts(exif, {0, 254}, {0});
    SetShorts(exif, {0, 256}, {width});
    SetShorts(exif, {0, 257}, {height});
    return exif;
}

std::array<int, 4> GetCropMargins(const VYKExif& exif)
{
    // Starting from -1 keeps a tag that could not be read from passing as margins of zero.
    std::array<int, 4> margins{-1, -1, -1, -1};
    exif.GetTagValueAs({9, 57}, margins);
    return margins;
}

}  // namespace

TEST(PrivateTags, RawTypeSetsItsFlagsAndTheFileType)
{
    struct Case
    {
        RawType type;
        bool isRaw;
        bool isLinear;
        unsigned int fileType;
    };
    const Case cases[] = {{kRGB, false, false, 1},         {kLinearDNG, false, true, 2},
                          {kRawFujiXTrans, true, true, 2}, {kRawCanonSRaw, true, true, 3},
                          {kRawNikonSRaw, true, true, 4},  {kRawSonyCRaw, true, true, 5}};
    for (const Case& c : cases)
    {
        // SetFileTypeTag is given no type, so it depends on what SetRawFormatType has stored and
        // must come second. The flags are independent: kLinearDNG is linear without being raw.
        VYKExifLocal exif;
        EXPECT_TRUE(SetRawFormatType(exif, c.type));
        SetFileTypeTag(exif);
        EXPECT_EQ(exif.GetTagValueIfPresent<unsigned int>({9, 6}), c.type);
        EXPECT_EQ(exif.GetTagValueIfPresent<unsigned int>({9, 8}), c.isRaw);
        EXPECT_EQ(exif.GetTagValueIfPresent<unsigned int>({9, 17}), c.isLinear);
        EXPECT_EQ(exif.GetTagValueIfPresent<unsigned int>({9, 68}), c.fileType);
    }
}

TEST(PrivateTags, CropMarginsAreWhatTheCropLeaves)
{
    const VykTest::LogCapture log;
    // The margins come in the order top, left, bottom, right. For the crop at x 10, y 12 with size
    // 6000 by 4000, the bottom is 4024 - 12 - 4000 = 12 and the right is 6032 - 10 - 6000 = 22.
    const VYKExifLocal source = MakeImage(6032, 4024);
    VYKExifLocal target;
    EXPECT_TRUE(SetDngCropMarginsToPrivateTag({10, 12, 6000, 4000}, source, target));
    EXPECT_THAT(GetCropMargins(target), ElementsAre(12, 10, 12, 22));
    // An empty crop, one that ends at 33 + 6000 = 6033 in an image 6032 wide, and one whose right
    // edge exceeds a 32-bit int. Each still succeeds but writes zeros over the margins left by the
    // call before.
    for (const Vyk::Rect& wrong :
         {Vyk::Rect(10, 12, 0, 4000), Vyk::Rect(33, 0, 6000, 4000), Vyk::Rect(2147483647, 0, 2, 2)})
    {
        EXPECT_TRUE(SetDngCropMarginsToPrivateTag(wrong, source, target));
        EXPECT_THAT(GetCropMargins(target), ElementsAre(0, 0, 0, 0));
    }
    // Without an image in the source there is no size to measure against, and the call fails.
    EXPECT_FALSE(SetDngCropMarginsToPrivateTag({0, 0, 1, 1}, VYKExifLocal(), target));
}

TEST(PrivateTags, ExistingValuesStay)
{
    VYKExifLocal exif;
    // With no source tags, nothing is written, and the focal length call still counts as a
    // success.
    SetMeteringModeTag(exif);
    EXPECT_TRUE(SetPrivateFocalLengthTag(exif));
    EXPECT_FALSE(exif.HasTag({9, 71}));
    EXPECT_FALSE(exif.HasTag({9, 67}));
    // The first round fills the private tags from the EXIF ones. The second offers 6 and 6/2, but
    // the tags keep 5 and 5/2 because they already exist.
    for (const unsigned int value : {5U, 6U})
    {
        exif.SetTagValue(Vyk::kExifDirectory + 37383, value);
        exif.SetTagValue(Vyk::kExifDirectory + 37386, Vyk::Rational_T<unsigned int>(value, 2));
        SetMeteringModeTag(exif);
        EXPECT_TRUE(SetPrivateFocalLengthTag(exif));
    }
    EXPECT_EQ(exif.GetTagValue({9, 71}), Vyk::Value(5U));
    EXPECT_EQ(exif.GetTagValue({9, 67}), Vyk::Value(Vyk::Rational_T<unsigned int>(5, 2)));
}

TEST(PrivateTags, ByteOrderIsLittleEndianWhenUnknown)
{
    const VykTest::LogCapture log;
    VYKExifLocal exif;
    EXPECT_TRUE(IsExifOfMachineOrder(exif));
    EXPECT_THAT(log.Lines(), ElementsAre("ERROR IsExifOfMachineOrder: no native byte order tag found."));
    // 0x4D4D is the TIFF mark "MM" for big-endian data and 0x4949 is "II" for little-endian, the
    // order expected of the machine here.
    exif.SetTagValue({15, 1, 14}, 0x4D4DU);
    EXPECT_FALSE(IsExifOfMachineOrder(exif));
    exif.SetTagValue({15, 1, 14}, 0x4949U);
    EXPECT_TRUE(IsExifOfMachineOrder(exif));
}

TEST(PrivateTags, DngConvertersNameThemselves)
{
    struct Case
    {
        VYKPropertyID path;
        const char* text;
        bool isConverter;
    };
    const VYKPropertyID software{0, 305};
    const VYKPropertyID previewApplication{0, 330, 0, 50966};
    // The name may stand in the software tag or in the preview's own tag, and blanks around it do
    // no harm. The word "ADOBE" alone is not enough.
    const Case cases[] = {{previewApplication, " Adobe DNG Converter\n", true},
                          {software, "Capture One 23 Windows", true},
                          {software, "ADOBE", false},
                          {software, "Firmware 1.2", false}};
    for (const Case& c : cases)
    {
        VYKExifLocal exif = MakeImage(10, 10);
        // Builds a sub-directory below tag 330 with 254 set to 1, a reduced image, and 259 set to
        // 7, JPEG compression. The DngPropertyID is created only after these tags and the name are
        // in place.
        SetShorts(exif, {0, 330}, {8});
        SetShorts(exif, {0, 330, 0, 254}, {1});
        SetShorts(exif, {0, 330, 0, 259}, {7});
        AddValueToExif(exif, c.path, c.text, "name");
        EXPECT_EQ(IsImageFromDngConverter(Vyk::DngPropertyID(exif)), c.isConverter) << c.text;
    }
}

TEST(PrivateTags, CfaColoursBecomeAGrid)
{
    struct Case
    {
        std::vector<signed char> colours;
        std::uint32_t grid;
    };
    // Each colour takes two bits, the first one lowest, and the second green becomes 3. So 0, 1,
    // 1, 2 turns into 0, 1, 3, 2, which is binary 10110100 or 0xB4, and that byte is repeated four
    // times. No colours give 0.
    const Case cases[] = {
        {{0, 1, 1, 2}, 0xB4B4B4B4}, {{1, 0, 2, 1}, 0xE1E1E1E1}, {{2, 1, 1, 0}, 0x36363636}, {{}, 0}};
    for (const Case& c : cases)
        EXPECT_EQ(BayerGridFromCfaBytes(c.colours), c.grid);
}

TEST(PrivateTags, GridComesFromTheExifDirectory)
{
    const VykTest::LogCapture log;
    struct Case
    {
        std::vector<signed char> bytes;
        bool littleEndian;
        std::optional<std::uint32_t> grid;
    };
    // The buffer starts with two 16-bit sizes, followed by the colours. Bytes 0, 2 mean 2 in
    // big-endian order but 512 when read as little-endian, which is refused. Missing colours are
    // refused too.
    const Case cases[] = {{{2, 0, 2, 0, 0, 1, 1, 2}, true, 0xB4B4B4B4},
                          {{0, 2, 0, 2, 0, 1, 1, 2}, false, 0xB4B4B4B4},
                          {{0, 2, 0, 2, 0, 1, 1, 2}, true, std::nullopt},
                          {{0, 2, 0, 2, 0, 1, 1}, false, std::nullopt},
                          {{0, 2, 0, 2}, false, std::nullopt}};
    for (const Case& c : cases)
    {
        VYKExifLocal exif;
        exif.SetRawTagValue(Vyk::kExifDirectory + 41730, kPropertyTypeUndefined, c.bytes);
        EXPECT_EQ(GetBayerGridFromCfaBuffer(exif, c.littleEndian), c.grid);
    }
}

TEST(PrivateTags, GridComesFromTheMainImage)
{
    struct Case
    {
        std::vector<std::uint16_t> size;
        std::vector<signed char> colours;
        const char* message;  // empty for a grid without complaint
    };
    // A size of 0x200 is 2 with its bytes swapped and is corrected with a message that is no
    // error. The 6 by 6 row has its full 36 colours, so the dimensions alone are to blame; six
    // colours for a 2 by 2 pattern fail on the count.
    const Case cases[] = {{{2, 2}, {0, 1, 1, 2}, ""},
                          {{0x200, 0x200}, {0, 1, 1, 2}, "were corrected"},
                          {{3, 3}, {0, 1, 1, 2}, "Incorrect pattern dimensions."},
                          {{6, 6}, std::vector<signed char>(36), "Incorrect pattern dimensions."},
                          {{2, 2}, {0, 1, 1, 2, 0, 1}, "Incorrect CFA pattern size."},
                          {{2}, {0, 1, 1, 2}, "Failed to get CFA pattern size."}};
    for (const Case& c : cases)
    {
        const VykTest::LogCapture log;
        VYKExifLocal exif = MakeImage(100, 100);
        SetShorts(exif, {0, 33421}, c.size);
        exif.SetRawTagValue({0, 33422}, kPropertyTypeByte, c.colours);
        // Starting from 0 lets the comparison below demand that success and the right grid occur
        // together.
        std::uint32_t grid = 0;
        const bool isGood = GetBayerGridFromCfaPattern(exif, grid);
        EXPECT_EQ(isGood, grid == 0xB4B4B4B4) << c.message;
        EXPECT_EQ(isGood, !log.Contains("ERROR")) << c.message;
        EXPECT_TRUE(log.Contains(c.message) || *c.message == '\0') << c.message;
    }
}
