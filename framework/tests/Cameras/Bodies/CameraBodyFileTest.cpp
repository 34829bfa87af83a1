/*
 * Parses camera bodies from JSON and checks what they answer: fixed properties, values chosen by
 * ISO speed, white balance for a temperature and tint, and blended colour matrices. MakeBody runs
 * the path from document to body, and MakeExif supplies the speed that some answers depend on. To
 * try a missing part, a test erases it from a new copy of the document and parses that. Some
 * damage makes the parser throw, while certain absent parts are accepted and come to light in a
 * later query.
 */
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Foundation/Values/ValueArray.h>
#include <Vyk/Metadata/Exif/ExifStore.h>

#include "Cameras/Bodies/CameraBodyFromFile.h"
#include "Support/CameraBodyDocument.h"
#include "Support/LogCapture.h"

#include <gmock/gmock.h>
#include <nlohmann/json.hpp>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Pair;

namespace
{

using Matrix = float[3][3];

// An ISO speed of 0 stands for an image that records none: the tag is left out, not stored as
// zero.
VYKExifLocal MakeExif(unsigned iso)
{
    VYKExifLocal exif;
    if (iso != 0) exif.SetTagValue({9, 53}, iso);
    return exif;
}

CameraBodyFromFile MakeBody(const nlohmann::json& document = VykTest::MakeCameraBodyDocument())
{
    return CameraBodyFromFile(ParseCameraBodyFile(document));
}

}  // namespace

TEST(CameraBodyFile, DescribesTheBody)
{
    const CameraBodyFromFile body = MakeBody();
    const VYKExifLocal exif = MakeExif(100);
    EXPECT_STREQ(body.GetCameraBodyName(), "Test 5D");
    EXPECT_TRUE(body.IsBodyType(Canon5D));
    EXPECT_EQ(body.GetCafBodyIdentifier(), "test");
    EXPECT_EQ(body.GetSensorWidthMM(), 36);
    EXPECT_TRUE(body.MustBeProperlyLinearized());
    EXPECT_EQ(body.GetSmallCRFSize(), 5);

    Vyk::Rect rect;
    EXPECT_TRUE(body.HasOPBRect() && body.GetOPBRect(rect));
    EXPECT_EQ(rect, Vyk::Rect(10, 20, 30, 8));
    auto document = VykTest::MakeCameraBodyDocument();
    document.erase("OPB");
    const CameraBodyFromFile other = MakeBody(document);
    // A body without the rectangle still returns true from GetOPBRect and sets an empty one, so
    // callers need HasOPBRect to tell the cases apart. The rectangle held the earlier result,
    // which proves that it is overwritten.
    EXPECT_TRUE(!other.HasOPBRect() && other.GetOPBRect(rect));
    EXPECT_EQ(rect, Vyk::Rect());
    int left = 0, top = 0, right = 0, bottom = 0;
    EXPECT_TRUE(body.GetJPEGCrop(&left, &top, &right, &bottom, 100, 100, &exif));
    // These are margins to cut from the four sides, not the corners of a rectangle.
    EXPECT_THAT((std::array{left, top, right, bottom}), ElementsAre(1, 3, 2, 4));

    NoiseData noise;
    EXPECT_TRUE(
        body.GetDenoiseRawCameraBody()->GetRawNoiseCurveCoeffs(&exif, noise, Vyk::RGBChannel::R, 150));
    EXPECT_EQ(noise.slope, 2);

    const TagDNGParams dng = body.GetDNGParams(UnknownOrUndefined);
    EXPECT_EQ(dng.BaselineNoise, 80U);
    EXPECT_EQ(dng.ColorMatrices->at(0), (IntMatrix3x3{10000, 0, 0, 0, 10000, 0, 0, 0, 10000}));
    EXPECT_EQ(dng.ChromaBlurRadius, (Vyk::Rational_T<unsigned>(1, 2)));
    EXPECT_EQ(dng.WhiteLevelTable.at(0), (WhiteLevelEntry{100, 1}));
}

TEST(CameraBodyFile, ValuesFollowTheIsoSpeed)
{
    const CameraBodyFromFile body = MakeBody();
    struct Case
    {
        unsigned iso;
        float coefficient;
        float saturation;
    };
    // Speed 50 gets the same values as 100. At 800 the coefficient falls back to 1, yet the
    // saturation stays at the 32000 of speed 200. Without a speed both take defaults, 1 and 32767.
    for (const auto& [iso, coefficient, saturation] :
         {Case{50, 2, 31000}, {100, 2, 31000}, {200, 4, 32000}, {800, 1, 32000}, {0, 1, 32767}})
    {
        const VYKExifLocal exif = MakeExif(iso);
        float value = 0;
        EXPECT_TRUE(body.GetCoeffScales(&exif, &value));
        EXPECT_EQ(value, coefficient) << iso;
        EXPECT_TRUE(body.GetSaturationCapteur(&exif, &value));
        EXPECT_EQ(value, saturation) << iso;
    }
}

TEST(CameraBodyFile, GivesTheWhiteBalanceOfTemperatures)
{
    const VykTest::LogCapture log;
    const CameraBodyFromFile body = MakeBody();
    float scales[3];
    EXPECT_TRUE(body.GetWBLambdaScales(nullptr, 2500, 0, scales));
    EXPECT_THAT(scales, ElementsAre(2, 1, 4));
    EXPECT_TRUE(body.GetWBLambdaScales(nullptr, 6000, 100, scales));
    EXPECT_THAT(scales, ElementsAre(4, 1, 2));
    // The accepted range includes 2000 and 50000 kelvin, and tints up to 100, so these calls step
    // just outside it. NaN needs its own case because it compares as neither too low nor too high.
    EXPECT_FALSE(body.GetWBLambdaScales(nullptr, 1999, 0, scales));
    EXPECT_FALSE(body.GetWBLambdaScales(nullptr, 50001, 0, scales));
    EXPECT_FALSE(body.GetWBLambdaScales(nullptr, 2500, 101, scales));
    EXPECT_FALSE(body.GetWBLambdaScales(nullptr, std::nanf(""), 0, scales));
    // The four failed calls log one line apiece and the two successful ones log nothing, since
    // ElementsAre also checks the number of lines.
    EXPECT_THAT(
        log.Lines(),
        ElementsAre(HasSubstr("CameraBodyFromFile::GetWBLambdaScales given temperature(1999) cannot be"),
                    HasSubstr("temperature(50001)"),
                    testing::ContainsRegex("GetWBLambdaScales::[0-9]+ given tint.101. .* of size 2$"),
                    HasSubstr("temperature(nan)")));

    // The map is both input and output. The entry for tint -100 is overwritten, the one for 100 is
    // added, and the unrelated key 7 keeps its pair. Each pair holds the red and blue scales, with
    // green being 1.
    std::map<int, std::pair<float, float>> ratios{{-100, {0, 0}}, {7, {7, 7}}};
    EXPECT_TRUE(body.ApproximateTintScalesForTemperature(4500, ratios));
    EXPECT_THAT(ratios,
                ElementsAre(Pair(-100, Pair(2.5F, 2)), Pair(7, Pair(7, 7)), Pair(100, Pair(3.5F, 3))));

    // In the order of their names.
    EXPECT_EQ(body.GetWBPresetCount(), 3);
    EXPECT_EQ(body.StringPresetIDFromPresetIndex(0), StringPresetID::Cloudy);
    const auto tungsten = body.GetWhiteBalanceInfo(nullptr, StringPresetID::Tungsten);
    ASSERT_TRUE(tungsten);
    EXPECT_EQ(tungsten->presetIndex, 2);
    EXPECT_THAT(tungsten->lambdaScales, ElementsAre(2, 1, 4));
    // Cloudy has an index and is counted above, but it has no white balance to give. A valid
    // preset index therefore does not promise that GetWhiteBalanceInfo succeeds.
    EXPECT_FALSE(body.GetWhiteBalanceInfo(nullptr, StringPresetID::Cloudy));
    EXPECT_FALSE(body.GetWhiteBalanceInfo(nullptr, StringPresetID::Flash));
}

TEST(CameraBodyFile, BlendsColoursBetweenTwoTemperatures)
{
    const CameraBodyFromFile body = MakeBody();
    Matrix before, after;
    bool isFidelity = true;
    const auto get = [&](float temperature) {
        return body.GetColorProfile2Matrix(before, after, &isFidelity, 0, temperature, 0, nullptr);
    };
    EXPECT_TRUE(get(3000));
    EXPECT_THAT(before[0], ElementsAre(1, 0, 0));
    // The row lies halfway between (1, 0, 0) and (2, -1, 0). That fits a blend by reciprocal
    // temperature, as 1/4000 is the mean of 1/3000 and 1/6000; a blend in kelvin would have moved
    // only a third of the way.
    EXPECT_TRUE(get(4000));
    EXPECT_THAT(before[0], ElementsAre(1.5F, -0.5F, 0));
    EXPECT_THAT(after[1], ElementsAre(0, 2, -1));
    // NaN does not spread into the matrices: it selects the upper end of the blend. The flag
    // started as true, so finding it false below shows that the call sets it.
    EXPECT_TRUE(get(std::nanf("")));
    EXPECT_THAT(before[0], ElementsAre(2, -1, 0));
    EXPECT_FALSE(isFidelity);

    EXPECT_TRUE(body.GetFidelityMatrixBounds(before, after, 0, 0, nullptr));
    EXPECT_THAT(before[2], ElementsAre(0, 0, 1));
    EXPECT_THAT(after[2], ElementsAre(0, -4, 5));

    auto document = VykTest::MakeCameraBodyDocument();
    // The parser accepts a document with this one matrix missing, and the query fails instead. An
    // empty ColorProfileMatrices object, by contrast, is refused while parsing.
    document["ColorProfileMatrices"].erase("AfterTCDaylight");
    EXPECT_FALSE(MakeBody(document).GetColorProfile2Matrix(before, after, &isFidelity, 0, 3000, 0, nullptr));
}

TEST(CameraBodyFile, RefusesDamagedDocuments)
{
    struct Case
    {
        const char* path;
        const char* value;  // null removes the member
        const char* error;
    };
    // Each row damages an otherwise valid document in one place, so the error can come from
    // nothing else. The texts are parts of the parser's messages and have to change with them.
    // Nine numbers in TemperatureTintToLambda end at index 8, hence the failure at index 9. The
    // empty path in the last row replaces the whole document.
    const Case cases[] = {
        {"/SmallCRFSize", nullptr, "key 'SmallCRFSize' not found"},
        {"/MustBeProperlyLinearized", "1", "type must be boolean"},
        {"/CameraBodyId", "1e300", "out of range"},
        {"/OPB", "[1, 2, 3]", "array index 3 is out of range"},
        {"/ColorProfileMatrices", "{}", "Invalid color profile matrices"},
        {"/ColorProfileMatrices/AfterTCDaylight", "[[1, 0, 0], [0, 1, 0]]", "Invalid color profile matrix"},
        {"/ColorProfile/1/32767", nullptr, "Invalid Lut profile"},
        {"/TemperatureTintToLambda", "[2000, -100, 1, 1, 4, 100, 2, 1, 5]", "array index 9 is out of range"},
        {"/TemperatureTintToLambda", "[]", "array index 0 is out of range"},
        {"/CoeffScales/more", "1", "An error occured pasring the coeffScales"},
        {"/CoeffScales/Scales/0/iso", "\"200\"", "type must be number"},
        {"/DenoiseRawData/0/Data/0/Channel", "\"Red\"", "Unknown key for RBG channel Red"},
        {"/DNGParams/BaseExpCalcType", "\"kUsingISO\"", "pasring the BaseLineExposureCalcType"},
        {"/DNGParams/ColorMatrices/0", "[1, 2]", "array index 2 is out of range"},
        {"", "[]", "cannot use at() with array"},
    };
    for (const auto& [path, value, error] : cases)
    {
        const nlohmann::json::json_pointer pointer(path);
        nlohmann::json document = VykTest::MakeCameraBodyDocument();
        // Assigning through a pointer also creates a member that is not there yet, which is how
        // "/CoeffScales/more" adds one. When removing from an array, the last element goes
        // whatever index the path names, so a path such as "/ColorProfile/1/32767" has to name the
        // last one.
        if (value)
            document[pointer] = nlohmann::json::parse(value);
        else if (nlohmann::json& parent = document[pointer.parent_pointer()]; parent.is_array())
            parent.erase(parent.size() - 1);
        else
            parent.erase(pointer.back());
        try
        {
            ParseCameraBodyFile(document);
            ADD_FAILURE() << path;
        }
        catch (const std::exception& thrown)
        {
            EXPECT_THAT(thrown.what(), HasSubstr(error)) << path;
        }
    }
}
