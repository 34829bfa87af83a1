/*
 * Checks the built-in camera bodies through ICameraBody: white balance, colour matrices, tone
 * curves, levels, crops and gains. The helpers look up a body by its type, build an Exif with an
 * ISO speed and wrap single calls. Some tests walk the whole list for rules that every body
 * without a DNG colour specification must keep, others compare single bodies with tables of
 * numbers. Where messages matter, a LogCapture is alive during the call. Tests that need fact
 * tables or a sample photograph skip themselves when these are not present.
 */
#include <Vyk/Cameras/CameraBodyInfo.h>
#include <Vyk/Cameras/Color/ColorDataBase.h>
#include <Vyk/Cameras/IterableCameraBodyList.h>
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Foundation/Math/MatrixOperations.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Foundation/Values/ValueArray.h>
#include <Vyk/Metadata/Exif/BlackLevels.h>
#include <Vyk/Metadata/Exif/Exif.h>

#include "Cameras/Color/CalibrationFromColors.h"
#include "Cameras/Color/CameraColors.h"
#include "Cameras/Dng/DngParameterDatabase.h"
#include "Cameras/Noise/FillNoise.h"
#include "Support/LogCapture.h"
#include "Support/RawFiles.h"
#include "Support/Samples.h"

#include <algorithm>
#include <cmath>
#include <fstream>
#include <numbers>
#include <numeric>
#include <sstream>

#include <gmock/gmock.h>

using namespace std::string_literals;
using testing::ElementsAre;
using testing::FloatNear;
using Vyk::ValueArray;

namespace
{

// The type must be in the list, as the result is dereferenced without comparing it with the end.
// The returned reference is used after the local list is gone, so this relies on bodies that
// outlive the list object.
const ICameraBody& Find(BodyType type)
{
    const IterableCameraBodyList bodies;
    return **std::ranges::find_if(bodies, [&](const ICameraBody* body) { return body->IsBodyType(type); });
}

// An ISO speed of 0 stands for an Exif without the tag, not for a tag with the value 0. Many tests
// use it to see what a body does when the speed is unknown.
VYKExifLocal MakeExif(unsigned iso)
{
    VYKExifLocal exif;
    if (iso != 0) exif.SetTagValue({9, 53}, iso);
    return exif;
}

// Tells a refusal from a level: nullopt means that the body returned false, whatever it may have
// written. MayWriteAGuessWithoutAnIsoSpeed looks at the written value instead.
std::optional<float> GetSaturation(BodyType type, unsigned iso)
{
    const VYKExifLocal exif = MakeExif(iso);
    float saturation = 0;
    if (!Find(type).GetSaturationCapteur(&exif, &saturation)) return std::nullopt;
    return saturation;
}

// Returns the four values in the order of the method's parameters. A refusal is recorded as a test
// failure, but the caller still gets an array and goes on.
std::array<int, 4> GetCrop(BodyType type, int width, int height, const VYKExif& exif)
{
    std::array<int, 4> crop{};
    EXPECT_TRUE(Find(type).GetJPEGCrop(&crop[0], &crop[1], &crop[2], &crop[3], width, height, &exif));
    return crop;
}

// Passes no Exif, so the result depends only on the body, the temperature and the tint. The scales
// are in the order red, green, blue.
std::array<float, 3> GetScales(const ICameraBody& body, float temperature, float tint)
{
    float scales[3] = {};
    EXPECT_TRUE(body.GetWBLambdaScales(nullptr, temperature, tint, scales));
    return std::to_array(scales);
}

// The curve has one entry for each 15-bit level, 0 to 32767, so the buffer must hold 32768 values.
std::vector<std::uint16_t> GetToneCurve(const ICameraBody& body, float temperature)
{
    std::vector<std::uint16_t> curve(32768);
    EXPECT_TRUE(body.GetToneCurve(curve.data(), temperature));
    return curve;
}

/// The first element of each matrix, which tells them apart.
struct Colors
{
    float before;
    float after;
    float fidelity;
};

// Asks for the normal and the fidelity matrices under the same conditions, and checks on the way
// what the flag means: it is set just when the second matrix starts with 1, as an identity does.
// The fidelity rendering must always have an identity as its second matrix. A preset of -1 means
// that only the temperature is given.
Colors GetColors(BodyType type, int preset, float temperature, unsigned iso = 100)
{
    const VYKExifLocal exif = MakeExif(iso);
    float before[3][3], after[3][3], fidelity[3][3], identity[3][3];
    bool hasOneMatrix = false;
    EXPECT_TRUE(
        Find(type).GetColorProfile2Matrix(before, after, &hasOneMatrix, preset, temperature, 0, &exif));
    EXPECT_EQ(hasOneMatrix, after[0][0] == 1);
    EXPECT_TRUE(Find(type).GetColorProfile2MatrixFidelity(fidelity, identity, &hasOneMatrix, preset,
                                                          temperature, 0, &exif));
    EXPECT_EQ(identity[0][0], 1);
    return {before[0][0], after[0][0], fidelity[0][0]};
}

/// The columns of the lines of a table of public facts about cameras; no line where there is none.
std::vector<std::vector<std::string>> ReadFacts(const char* name)
{
    std::vector<std::vector<std::string>> lines;
    // A file that cannot be opened gives no lines, and the result is empty.
    std::ifstream file(VykTest::SamplesFolder() / "../facts" / name);
    std::string line;
    std::getline(file, line);  // the names of the columns
    while (std::getline(file, line))
    {
        std::istringstream cells(line);
        auto& columns = lines.emplace_back();
        // Reuses line for the cells. The stream holds its own copy of the text, so overwriting
        // line does not disturb it.
        while (std::getline(cells, line, '\t'))
            columns.push_back(line);
    }
    return lines;
}

/// Null for a camera without a built-in body.
const ICameraBody* FindBody(const std::string& type)
{
    // The list must live until the iterator has been compared and dereferenced; only the pointer
    // to the body leaves the function.
    const IterableCameraBodyList bodies;
    const auto* const found = std::ranges::find(bodies, BodyType{std::stoi(type)}, &ICameraBody::GetBodyType);
    return found != bodies.end() ? *found : nullptr;
}

}  // namespace

// A body must stand in all four tables or in none, since a camera with colours but no noise data
// would work only in part. One entry anywhere makes isBuiltIn true, and then each table without
// the body is reported by its file name.
TEST(BuiltInBodies, StandInEveryTable)
{
    std::set<BodyType> listed;
    for (const ICameraBody* body : IterableCameraBodyList())
        listed.insert(body->GetBodyType());
    for (const BodyType body : GetAllDeclaredBodies())
    {
        if (body == RGBCustom || body == VykartaTest || body == UncalibratedDNG) continue;
        const std::pair<const char*, bool> tables[] = {
            {"Bodies/<Brand>Bodies.cpp", listed.contains(body)},
            {"Color/CameraColors.cpp", FindCameraColors(body) != nullptr},
            {"Noise/EstimatedNoise.cpp", !BuildRawNoiseTableForBody(body).empty()},
            {"Dng/<Brand>DngData.cpp", BodyTypeHasDNGParams(body)}};
        // True as soon as one table has the body. Comparing each table with it also accepts
        // declared types that are in no table at all.
        const bool isBuiltIn = std::ranges::any_of(tables, &std::pair<const char*, bool>::second);
        for (const auto& [table, hasBody] : tables)
            EXPECT_EQ(hasBody, isBuiltIn) << table << " lacks " << body;
    }
}

// When data for a body is lacking, the error must name the table to extend and the body. The first
// two messages are compared in full, the third only for the name of the body.
TEST(BuiltInBodies, NameTheTableThatTheyNeed)
{
    // Static, so that the lambdas below can use them without capturing them.
    static constexpr BodyNoise kNoise{{NikonA}, "default", {{100, 6400}}};
    static constexpr BodyNoise kOddSpeeds{{NikonD3}, "default", {{110, 6400}}};
    const auto makeColors = [] { MakeCalibration({.type = GoProHero1}); };
    const auto estimateNoise = [] { FillNoise(kNoise); };
    const auto listSpeeds = [] { FillNoise(kOddSpeeds); };
    EXPECT_THAT(makeColors, testing::ThrowsMessage<std::logic_error>("CameraColors.cpp lacks GoProHero1"));
    EXPECT_THAT(estimateNoise, testing::ThrowsMessage<std::logic_error>("SensorSizes.cpp lacks NikonA"));
    EXPECT_THAT(listSpeeds, testing::ThrowsMessage<std::logic_error>(testing::HasSubstr("NikonD3")));
}

// A neutral colour must stay neutral at every step. A matrix turns (1, 1, 1) into the sums of its
// rows, so each row has to add up to 1. The tone curve is the same for all channels and keeps them
// equal; it only has to rise without falling back and to map both ends onto themselves.
TEST(BuiltInBodies, RenderWhiteAsWhite)
{
    VYKExifLocal exif = MakeExif(100);
    // A body may choose its matrix by this tag; ChooseTheirColors varies it for VykartaTest.
    exif.SetTagValue({9, 20}, ValueArray().Append(0.5).Append(1.0).Append(0.5));
    std::set<BodyType> types;
    for (const ICameraBody* body : IterableCameraBodyList())
    {
        if (body->UsesDNGColorSpec()) continue;
        SCOPED_TRACE(body->GetCameraBodyName());
        // Fails when a type stands in the list twice; Find would then only ever reach the first of
        // the two.
        EXPECT_TRUE(types.insert(body->GetBodyType()).second);
        float before[3][3], after[3][3];
        bool isFidelity = false;
        // 0 and 1e7 lie far outside the usual temperatures and check that the choice or blending
        // of matrices holds at its ends. The presets start at -1, which stands for none.
        for (const float temperature : {0.0F, 3500.0F, 4500.0F, 1e7F})
            for (int preset = -1; preset < body->GetWBPresetCount(); ++preset)
            {
                ASSERT_TRUE(
                    body->GetColorProfile2Matrix(before, after, &isFidelity, preset, temperature, 0, &exif));
                for (const auto& matrix : {&before, &after})
                    for (const auto& row : *matrix)
                        EXPECT_NEAR(std::accumulate(row, row + 3, 0.0F), 1, 1e-3);
                // Passes a null Exif, which the fidelity rendering must accept. Only the first
                // matrix is summed up here, as GetColors looks at the second.
                ASSERT_TRUE(body->GetColorProfile2MatrixFidelity(before, after, &isFidelity, preset,
                                                                 temperature, 0, nullptr));
                for (const auto& row : before)
                    EXPECT_NEAR(std::accumulate(row, row + 3, 0.0F), 1, 1e-3);
            }
        const auto curve = GetToneCurve(*body, 4100);
        EXPECT_TRUE(std::ranges::is_sorted(curve));
        EXPECT_EQ(curve.front(), 0);
        EXPECT_EQ(curve.back(), 32767);
    }
}

// Starts from a wanted colour and asks which raw values the fidelity rendering would turn into it.
// The same raw values then go through the normal rendering, that is first matrix, tone curve and
// second matrix, and the hue that comes out may differ from the wanted one by at most 15 degrees.
// Brightness and saturation are left free, since the normal rendering changes them on purpose
// through its curve.
TEST(BuiltInBodies, HaveNearlyTheSameHuesInBothRenderings)
{
    // Linear Adobe RGB.
    constexpr float kColors[][3] = {{0.3F, 0.12F, 0.12F}, {0.3F, 0.3F, 0.12F},  {0.12F, 0.3F, 0.12F},
                                    {0.12F, 0.3F, 0.3F},  {0.12F, 0.12F, 0.3F}, {0.3F, 0.12F, 0.3F}};
    // The angle around the grey axis, in degrees. For red, (0.3, 0.12, 0.12), it is atan2(0, 0.36)
    // = 0; for green, (0.12, 0.3, 0.12), it is atan2(0.312, -0.18) = 120.
    const auto getHue = [](const float(&c)[3]) {
        return std::atan2(std::sqrt(3.0F) * (c[1] - c[2]), 2 * c[0] - c[1] - c[2]) * 180 / std::numbers::pi;
    };
    for (const BodyType type : {FujiX100S, FujiXT3, NikonP7800, NikonZ9, OMSystemOM5, OlympusEP1, SonyA9})
        for (const float temperature : {2850.0F, 5200.0F})
        {
            const auto curve = GetToneCurve(Find(type), temperature);
            float before[3][3], after[3][3], fidelity[3][3], identity[3][3];
            bool hasOneMatrix = false;
            ASSERT_TRUE(Find(type).GetColorProfile2MatrixFidelity(fidelity, identity, &hasOneMatrix, -1,
                                                                  temperature, 0, nullptr));
            ASSERT_TRUE(
                Find(type).GetColorProfile2Matrix(before, after, &hasOneMatrix, -1, temperature, 0, nullptr));
            // Inverts in place: from here on fidelity leads from a colour back to raw values.
            ASSERT_TRUE(Vyk::InverseMatrix3x3(fidelity, fidelity));
            for (const auto& color : kColors)
            {
                float raw[3], linear[3], rendered[3];
                Vyk::ApplyMatrix3x3(fidelity, color, raw);
                Vyk::ApplyMatrix3x3(before, raw, linear);
                // Clamping keeps the index inside the 32768 entries, as a matrix may yield values
                // below 0 or above 1. A value of 0.5 reads entry 16384.
                for (float& value : linear)
                    value = curve[std::lround(std::clamp(value, 0.0F, 1.0F) * 32767)] / 32767.0F;
                Vyk::ApplyMatrix3x3(after, linear, rendered);
                // Takes the result back to linear light, in which kColors are given. Negative
                // values are raised to 0 first, because their power would be NaN.
                for (float& value : rendered)
                    value = std::pow(std::max(value, 0.0F), 2.2F);
                // The remainder takes the shorter way round the circle: hues of 359 and 1 degrees
                // differ by -2, not by 358.
                EXPECT_NEAR(std::remainder(getHue(rendered) - getHue(color), 360), 0, 15)
                    << type << " at " << temperature;
            }
        }
}

// The scales must change steadily over the grid. With a rising temperature red needs more gain and
// blue less; with a rising tint both need more, while green stays at 1. A wrong entry in a
// calibration would break this order between two neighbours, and the message then gives the
// temperature and the tint.
TEST(BuiltInBodies, NeedMoreRedInCoolerLightAndMoreOfBothWithATint)
{
    constexpr float kTemperatures[] = {2000, 2500, 2850, 4000, 5200, 6000, 8000, 10000, 20000, 50000};
    for (const ICameraBody* body : IterableCameraBodyList())
    {
        if (body->UsesDNGColorSpec()) continue;
        SCOPED_TRACE(body->GetCameraBodyName());
        for (std::size_t i = 0; i < std::size(kTemperatures); ++i)
            for (const float tint : {-200.0F, -100.0F, 0.0F, 100.0F, 200.0F})
            {
                const auto [red, green, blue] = GetScales(*body, kTemperatures[i], tint);
                // Asserts rather than expects, so that a broken body ends the test instead of
                // failing at each of its fifty grid points.
                ASSERT_TRUE(red > 0.1F && red < 30 && green == 1 && blue > 0.1F && blue < 30);
                if (i > 0)
                {
                    // The neighbour at the next lower temperature, which has the warmer light.
                    const auto warmer = GetScales(*body, kTemperatures[i - 1], tint);
                    ASSERT_TRUE(red > warmer[0] && blue < warmer[2]) << kTemperatures[i] << " K " << tint;
                }
                // The lowest tint has no neighbour: -300 would lie outside the grid, whose tints
                // end at -200.
                if (tint > -200)
                {
                    const auto greener = GetScales(*body, kTemperatures[i], tint - 100);
                    ASSERT_TRUE(red > greener[0] && blue > greener[2]) << kTemperatures[i] << " K " << tint;
                }
            }
    }
}

// Goes from temperature and tint to scales and back again. The Exif is empty, so nothing from a
// file takes part. The temperature must return within a thousandth, which is 2.15 K at 2150 K and
// 15 K at 15000 K, and the tint within half a unit.
TEST(BuiltInBodies, SolveTheirScalesBack)
{
    const VYKExifLocal exif;
    for (const ICameraBody* body : IterableCameraBodyList())
        for (const auto& [temperature, tint] :
             {std::pair{2150.0F, -170.0F}, {2850.0F, 120.0F}, {4630.0F, 20.0F}, {15000.0F, 50.0F}})
        {
            if (body->UsesDNGColorSpec()) continue;
            SCOPED_TRACE(body->GetCameraBodyName());
            float foundTemperature = 0;
            float foundTint = 0;
            ASSERT_TRUE(body->FindTempTintFromScales(exif, GetScales(*body, temperature, tint),
                                                     foundTemperature, foundTint));
            EXPECT_NEAR(foundTemperature, temperature, temperature / 1000);
            EXPECT_NEAR(foundTint, tint, 0.5);
        }
}

// Compares red and blue scales with fixed numbers at the given temperatures and tints, including
// corners of the grid such as 2000 K with a tint of -200. Green must be exactly 1.
TEST(BuiltInBodies, BalanceAsMeasured)
{
    struct Case
    {
        BodyType type;
        float temperature;
        float tint;
        float red;
        float blue;
        // A fraction of the expected scale, not a difference: 1e-4 allows 2.30803 to be off by
        // 0.00023. Cases with less exact numbers state a wider one, such as 0.12.
        float tolerance = 1e-4F;
    };
    for (const auto& [type, temperature, tint, red, blue, tolerance] :
         {Case{AppleIPhoneX, 4600, 50, 2.30803F, 2.28083F},
          {AppleIPhone11, 2425, 0, 1.00695F, 3.7611F},
          {AppleIPhone8, 50000, 200, 16.7195F, 1.4551F},
          {AppleIPhone8Plus, 2000, 0, 0.625F, 4.5723F, 0.02F},  // estimated from the same matrices
          {AppleIPhone8Plus, 50000, 200, 16.7195F, 1.4551F, 0.02F},
          {Canon1300D, 4600, 0, 1.84452F, 1.87676F},
          {Canon1300D, 5200, 50, 2.24258F, 1.84313F},
          {Canon1300D, 3200, 0, 1.433F, 2.301F, 0.12F},  // the camera's preset; 4000 K is no guide to it
          {FujiXT1, 2000, -100, 0.259103F, 2.199819F},
          {NikonZ8, 5200, -200, 1.1066585F, 0.604499F},
          {PentaxK3, 2000, -200, 0.242212F, 1.282995F},
          {SonyA7RV, 5200, 100, 2.984F, 2.2077F}})
        EXPECT_THAT(GetScales(Find(type), temperature, tint),
                    ElementsAre(FloatNear(red, red * tolerance), 1, FloatNear(blue, blue * tolerance)))
            << type;
}

// Looks for levels that cannot be right, over speeds from ISO 25 to 204800, so that the rows for
// low, usual and very high speeds all come into play. Each body must answer each of these calls
// when the ISO speed is known.
TEST(BuiltInBodies, HaveSoundLevelsAndCrops)
{
    const VykTest::LogCapture log;  // the images lack what some bodies look for
    for (const ICameraBody* body : IterableCameraBodyList())
        for (const unsigned iso : {25, 50, 100, 160, 400, 1250, 6400, 25600, 204800})
        {
            if (body->UsesDNGColorSpec()) continue;
            SCOPED_TRACE(body->GetCameraBodyName() + std::to_string(iso));
            const VYKExifLocal exif = MakeExif(iso);
            std::uint16_t black = 0;
            float saturation = 0;
            float coefficient = 0;
            EXPECT_TRUE(body->GetOffsetLinLut(&exif, 0, &black));
            EXPECT_TRUE(body->GetSaturationCapteur(&exif, &saturation));
            EXPECT_TRUE(body->GetCoeffScales(&exif, &coefficient));
            // Levels are on the 15-bit scale, so 32767 is the most there is. The white level must
            // also lie well above the black one: with a black level of 2048 it has to exceed 8192.
            EXPECT_TRUE(saturation > 4 * black && saturation > 8000 && saturation <= 32767) << saturation;
            EXPECT_GE(coefficient, 0.25F);

            std::array<int, 4> crop{};
            EXPECT_TRUE(body->GetJPEGCrop(&crop[0], &crop[1], &crop[2], &crop[3], 3000, 2000, &exif));
            // A border above 256 pixels, or a negative one, would point to a wrong row or to
            // swapped values.
            EXPECT_THAT(crop, testing::Each(testing::AllOf(testing::Ge(0), testing::Le(256))));
        }
}

// Compares the bodies with two tables of facts, if they are there. The first gives maker and
// model, by which the library must find the same type again; the second gives white balances, of
// which only those for daylight count. Cameras without a built-in body are passed over in both.
TEST(BuiltInBodies, AgreeWithWhatIsKnownOfTheCameras)
{
    if (ReadFacts("camera-models.tsv").empty()) GTEST_SKIP() << "The facts are not present.";
    for (const auto& camera : ReadFacts("camera-models.tsv"))
    {
        const ICameraBody* body = FindBody(camera[0]);
        if (!body) continue;
        EXPECT_EQ(FindBodyTypeByMakeAndModel(camera[2], camera[3]), body->GetBodyType()) << camera[3];
    }

    for (const auto& balance : ReadFacts("camera-whitebalance.tsv"))
    {
        // The names in this table vary, so two of them are taken as daylight.
        const ICameraBody* body = FindBody(balance[0]);
        if (!body || (balance[1] != "Daylight" && balance[1] != "Direct Sunlight")) continue;
        if (body->GetBodyType() == CanonS90) continue;  // all its presets are alike
        // The difference below is measured in powers of two. Since 2 to the power of 0.21 is about
        // 1.157, a listed scale of 2 allows 1.73 to 2.31, the same factor up and down.
        const auto daylight = body->GetWhiteBalanceInfo(nullptr, StringPresetID::Daylight);
        ASSERT_TRUE(daylight);
        // Makers do not agree on what daylight is.
        EXPECT_NEAR(std::log2(daylight->lambdaScales[0] / std::stof(balance[2])), 0, 0.21) << balance[0];
        EXPECT_NEAR(std::log2(daylight->lambdaScales[2] / std::stof(balance[4])), 0, 0.21) << balance[0];
    }
}

TEST(BuiltInBodies, BalanceDaylightLikeTheCameras)
{
    struct Case
    {
        BodyType type;
        float red;
        float blue;
    };
    for (const auto& [type, red, blue] : {Case{Canon5D, 1.988F, 1.457F},
                                          {Canon50D, 2.099F, 1.402F},
                                          {Canon500D, 2.023F, 1.418F},
                                          {Canon1DMkII, 1.957F, 1.296F},
                                          {CanonR3, 1.958F, 1.747F},
                                          {CanonS100, 2.078F, 2.552F},
                                          {FujiXT3, 1.755F, 1.864F},
                                          {NikonD850, 1.9F, 1.375F},
                                          {NikonP7100, 1.65F, 2.135F},
                                          {Ravlen, 1.777F, 2.008F}})
    {
        const auto daylight = Find(type).GetWhiteBalanceInfo(nullptr, StringPresetID::Daylight);
        ASSERT_TRUE(daylight);
        EXPECT_THAT(daylight->lambdaScales,
                    ElementsAre(FloatNear(red, red * 0.08F), 1, FloatNear(blue, blue * 0.08F)))
            << type;
    }
}

// Simulates a sensor and checks that the fidelity matrix undoes it. A colour goes from linear
// Adobe RGB to XYZ and on to raw values; these are balanced so that white becomes (1, 1, 1), and
// the body's matrix must lead back to the colour within 0.05 per channel. Swapped rows and columns
// or the matrix of another sensor would show here, though RenderWhiteAsWhite may accept them.
TEST(BuiltInBodies, RenderTheColorsOfTheirOwnSensors)
{
    using Vector = std::array<double, 3>;
    // Takes the nine numbers row by row: i / 3 is the row and i % 3 the column, so number 5
    // belongs to row 1, column 2. Being generic, it serves the integer matrix, the array and the
    // span alike.
    const auto multiply = [](const auto& matrix, const Vector& vector) {
        Vector product{};
        for (std::size_t i = 0; i < 9; ++i)
            product[i / 3] += matrix[i] * vector[i % 3];
        return product;
    };
    constexpr std::array<double, 9> kAdobeRgbToXyz = {0.57667, 0.18556, 0.18823, 0.29734, 0.62736,
                                                      0.07529, 0.02703, 0.07069, 0.99134};
    // From XYZ to the raw colours in daylight.
    for (const auto& [type, sensor] :
         {std::pair{CanonR3, IntMatrix3x3{9423, -2839, -1195, -4532, 12377, 2415, -483, 1374, 5276}},
          {SonyRX100, {8651, -2754, -1057, -3464, 12207, 1373, -568, 1398, 4434}},
          {OlympusE520, {8344, -2322, -1020, -7596, 15635, 2048, -1748, 2269, 7287}}})
    {
        float fidelity[3][3], identity[3][3];
        bool hasOneMatrix = false;
        // 6500 K is close to the white point of Adobe RGB, for which the matrix to XYZ holds.
        ASSERT_TRUE(Find(type).GetColorProfile2MatrixFidelity(fidelity, identity, &hasOneMatrix, -1, 6500, 0,
                                                              nullptr));
        // Dividing by the raw values of white balances the channels, and also cancels the scale of
        // the integers in the sensor's matrix.
        const Vector white = multiply(sensor, multiply(kAdobeRgbToXyz, {1, 1, 1}));
        for (const Vector& color : {Vector{0.6, 0.1, 0.1}, {0.1, 0.6, 0.1}, {0.1, 0.1, 0.6}})
        {
            Vector raw = multiply(sensor, multiply(kAdobeRgbToXyz, color));
            for (int i = 0; i < 3; ++i)
                raw[i] /= white[i];
            // The span reads the 3 by 3 array as nine numbers in a row, as multiply wants them.
            const Vector rendered = multiply(std::span(&fidelity[0][0], 9), raw);
            for (int i = 0; i < 3; ++i)
                EXPECT_NEAR(rendered[i], color[i], 0.05) << type;
        }
    }
}

// Samples single rows of the bodies' tables, above all where a body departs from its relatives or
// where a value changes with the ISO speed. An edit of shared rows that reaches a body it should
// not reach shows up here.
TEST(BuiltInBodies, DifferAsTheirRowsSay)
{
    EXPECT_EQ(GetSaturation(Canon1DMkIV, 160), 26640);
    EXPECT_EQ(GetSaturation(Canon1DMkIV, 200), 30568);
    EXPECT_EQ(GetSaturation(Canon1DMkIV, 25601), 32737);
    // Without an ISO speed this body answers with its level for ISO 200, whereas Canon1DsMkIII,
    // next, refuses.
    EXPECT_EQ(GetSaturation(Canon1DMkIV, 0), 30568);
    EXPECT_EQ(GetSaturation(Canon1DsMkIII, 0), std::nullopt);
    EXPECT_EQ(GetSaturation(Nikon1J5, 401), 30656);
    EXPECT_EQ(GetSaturation(NikonD850, 0), 32376);
    EXPECT_EQ(GetSaturation(LeicaDLux7, 320), 31713);
    // ISO 100 still belongs to the lower step; the next one begins right above it.
    EXPECT_EQ(GetSaturation(OlympusEP1, 100), 32240);
    EXPECT_EQ(GetSaturation(OlympusEP1, 101), 32600);
    EXPECT_EQ(GetSaturation(SonyA99II, 0), 32336);
    EXPECT_EQ(GetSaturation(SonyA100, 0), std::nullopt);
    // The level at ISO 320 must lie more than 15 percent below the one at ISO 400, so the rows for
    // such speeds in between must not be merged with their neighbours.
    for (const BodyType type : {Canon100D, Canon550D, Canon1200D, CanonR})
        EXPECT_LT(GetSaturation(type, 320), *GetSaturation(type, 400) * 0.85F) << type;
    EXPECT_EQ(GetSaturation(Canon50D, 1250), GetSaturation(Canon50D, 640));
    EXPECT_LT(GetSaturation(Canon1DsMkII, 1600), 30000);
    for (const BodyType type : {Canon5DMkIII, Canon7DMkII})
        EXPECT_LT(GetSaturation(type, 25600), *GetSaturation(type, 51200) * 0.95F) << type;
    EXPECT_EQ(GetSaturation(CanonR, 200), GetSaturation(CanonR, 0));
    EXPECT_EQ(Find(DJIMavicPro).GetBodyOptionValue(), 2);
    EXPECT_EQ(Find(DJIMavicPro).GetBodyVariant(), 0);
    EXPECT_FLOAT_EQ(Find(SamsungNX30).GetBodyScaleFactor(), 4.0F / 7);
    EXPECT_TRUE(Find(Ravlen).HasBodySpecificData());
    EXPECT_EQ(Find(Ravlen).EvaluateBodyCurve(10), 176);

    VYKExifLocal exif;
    // The Exif has no recorded crop yet, so both answers come from the bodies' own rows for this
    // image size.
    EXPECT_THAT(GetCrop(Canon1DMkIII, 3264, 2152, exif), ElementsAre(9, 9, 39, 7));
    EXPECT_THAT(GetCrop(Nikon1J1, 1952, 1302, exif), ElementsAre(11, 5, 21, 9));
    // From here on a crop is recorded. Canon1DMkIII passes over it. Nikon1J1 uses it at 1952 by
    // 1302, where it gave 11, 5, 21, 9 before, but not at 3904 by 2604. It takes each pair in
    // reverse: 10, 20, 30, 40 becomes 20, 10, 40, 30.
    exif.SetTagValue({9, 57}, ValueArray().Append(10).Append(20).Append(30).Append(40));
    EXPECT_THAT(GetCrop(Canon1DMkIII, 3264, 2000, exif), ElementsAre(88, 25, 8, 5)) << "ignores the record";
    EXPECT_THAT(GetCrop(Nikon1J1, 3904, 2604, exif), ElementsAre(11, 5, 21, 7));
    EXPECT_THAT(GetCrop(Nikon1J1, 1952, 1302, exif), ElementsAre(20, 10, 40, 30));
    EXPECT_THAT(GetCrop(NikonD750, 2524, 1676, exif), ElementsAre(32, 8, 8, 8));
    EXPECT_THAT(GetCrop(PanasonicGF5, 4144, 3016, exif), ElementsAre(8, 8, 136, 8));
    EXPECT_THAT(GetCrop(SonyA7R, 2416, 3224, exif), ElementsAre(4, 4, 28, 4));

    std::uint16_t offset = 7;
    // std::data of a list with one element gives the address of a temporary Exif, which lives
    // until the whole statement is done.
    EXPECT_TRUE(Find(Nikon1J1).GetOffsetLinLut(std::data({MakeExif(3201)}), 0, &offset));
    EXPECT_EQ(offset, 32);

    Vyk::Rect black;
    EXPECT_TRUE(Find(Canon450D).GetOPBRect(black));
    EXPECT_EQ(black, Vyk::Rect(4, 446, 18, 2000));
    EXPECT_TRUE(Find(Ravlen).GetOPBRect(black));
    EXPECT_EQ(black, Vyk::Rect(0, 1096, 70, 1000)) << "in its own row";
    EXPECT_FALSE(Find(Canon550D).GetOPBRect(black));
}

// Checks white levels against values measured in raw files, around the speeds at which they jump.
// A type may stand in several rows, as Canon100D does, and must satisfy all of them.
TEST(BuiltInBodies, SaturateWhereTheSensorsDo)
{
    struct Level
    {
        unsigned iso;
        float raw;  ///< of 14 bits
    };
    const std::vector<std::pair<std::vector<BodyType>, std::vector<Level>>> kMeasured = {
        {{Canon1DXMk2}, {{50, 16383}, {100, 16383}, {200, 16383}, {400, 16383}, {800, 16383}, {6400, 16383}}},
        {{Canon200D}, {{100, 16383}}},
        {{Canon5DMkIII}, {{160, 13306}, {10000, 13306}, {12800, 15282}}},
        {{Canon6D}, {{100, 15283}, {20000, 13225}, {25600, 15283}, {51200, 16383}}},
        {{Canon70D}, {{100, 13583}, {5000, 12559}, {6400, 15303}, {12800, 16383}}},
        {{Canon100D, Canon650D, Canon700D}, {{8000, 15303}, {25600, 16383}}},
        {{Canon100D, Canon600D, Canon650D, Canon700D, Canon750D, Canon760D},
         {{125, 13583}, {160, 12650}, {200, 15303}, {4500, 12650}, {5000, 12650}, {6400, 15303}}},
        {{Canon1200D}, {{100, 13583}, {160, 12650}, {200, 15303}, {4500, 12650}, {6400, 15303}}}};
    // The measured values have 14 bits and the levels 15, hence the division by 2. With 2 percent
    // to spare, the 15283 of Canon6D at ISO 100 calls for a level from 29955 to 31177.
    for (const auto& [types, levels] : kMeasured)
        for (const BodyType type : types)
            for (const auto& [iso, raw] : levels)
                EXPECT_NEAR(*GetSaturation(type, iso) / 2, raw, raw * 0.02F) << type << " at ISO " << iso;
}

// Returning false does not promise that the output is untouched. Some bodies write a level before
// they refuse, others leave the caller's value alone, and both are fixed here because a caller
// that ignores the result would see the difference.
TEST(BuiltInBodies, MayWriteAGuessWithoutAnIsoSpeed)
{
    const VYKExifLocal exif;
    for (const auto& [type, expected] : {std::pair{Canon1DMkIIN, 29695}, {Canon1DsMkIII, 7}})
    {
        // 7 is no plausible level, so finding it again proves that nothing was written. The black
        // levels below start with it for the same reason.
        float saturation = 7;
        EXPECT_FALSE(Find(type).GetSaturationCapteur(&exif, &saturation));
        EXPECT_EQ(saturation, expected) << type;
    }
    for (const auto& [type, expected] : {std::pair{NikonP7700, 0}, {SamsungNX10, 0}, {Nikon1J1, 7}})
    {
        std::uint16_t black = 7;
        EXPECT_FALSE(Find(type).GetOffsetLinLut(&exif, 0, &black));
        EXPECT_EQ(black, expected) << type;
    }
}

// A black level recorded in the Exif is corrected by some bodies depending on the ISO speed. The
// table has speeds on both sides of a step; after it come the ways to fail and the upper limit.
TEST(BuiltInBodies, CorrectTheRecordedBlackLevel)
{
    const VykTest::LogCapture log;
    struct Case
    {
        BodyType type;
        unsigned iso;
        int recorded;
        int expected;
    };
    // SonyRX100VI takes off 30 from ISO 3200 and 60 at ISO 10000, so 800 becomes 770 and 740. A
    // recorded 50 ends at 0, as 50 - 60 must not wrap round in 16 unsigned bits. PanasonicGH5S
    // adds 60 at ISO 204800 instead. Ravlen puts 1590 in place of a recorded 0, but keeps 512.
    for (const auto& [type, iso, recorded, expected] : {Case{SonyRX100VI, 3199, 800, 800},
                                                        {SonyRX100VI, 3200, 800, 770},
                                                        {SonyRX100VI, 10000, 800, 740},
                                                        {SonyRX100VI, 10000, 50, 0},
                                                        {SonyRX10IV, 4000, 800, 770},
                                                        {SonyRX10IV, 5000, 800, 800},
                                                        {SonyRX10IV, 8000, 800, 740},
                                                        {SonyRX10IV, 12800, 800, 750},
                                                        {SamsungNX100, 160, 0, 33},
                                                        {SamsungNX100, 161, 0, 18},
                                                        {PanasonicGH5, 100, -3, 0},
                                                        {PanasonicGH5S, 204800, 800, 860},
                                                        {PanasonicGH5S, 102400, 800, 800},
                                                        {Ravlen, 100, 0, 1590},
                                                        {Ravlen, 100, 512, 512}})
    {
        VYKExifLocal exif = MakeExif(iso);
        // With 15 here the recorded level counts as it is, since levels have 15 bits. The last
        // case of this test sets 12 and gets a scaled level.
        exif.SetTagValue({9, 13}, 15U);
        exif.SetTagValue({9, 24}, static_cast<unsigned>(type));
        ASSERT_TRUE(BlackLevels(recorded).SaveToPrivateTag(exif));
        std::uint16_t level = 0;
        EXPECT_TRUE(Find(type).GetOffsetLinLut(&exif, 0, &level));
        EXPECT_EQ(level, expected) << type << " at " << iso;
    }
    std::uint16_t level = 0;
    // A damaged tag must lead to a refusal and a line in the log, not to a level made of what is
    // there.
    VYKExifLocal damaged;
    damaged.SetTagValue({9, 13}, 15U);
    VykTest::SetTags(damaged, {{"9:47", {1, 2}}});
    EXPECT_FALSE(Find(Canon7D).GetOffsetLinLut(&damaged, 0, &level));
    EXPECT_THAT(log.Lines(),
                testing::Contains(testing::ContainsRegex("GetOffsetLinLut::[0-9]+ : BlackLevels private")));
    // The corrections of these two depend on the ISO speed, so without it they refuse.
    EXPECT_FALSE(Find(SonyRX100VI).GetOffsetLinLut(std::data({MakeExif(0)}), 0, &level));
    EXPECT_FALSE(Find(SamsungNX100).GetOffsetLinLut(std::data({MakeExif(0)}), 0, &level));

    VYKExifLocal exif = MakeExif(100);
    exif.SetTagValue({9, 13}, 15U);
    ASSERT_TRUE(BlackLevels(0).SaveToPrivateTag(exif));
    EXPECT_FALSE(Find(Ravlen).GetOffsetLinLut(&exif, 4, &level)) << "no such channel";
    EXPECT_TRUE(log.Contains("CameraBodyRavlen::GetOffsetLinLut"));

    // Levels of 12 bits are multiplied by 2 to the power of 15 - 12, so 8192 would become 65536.
    // That does not fit into 16 bits and would turn into 0; the result has to stop at 32767.
    exif.SetTagValue({9, 13}, 12U);
    ASSERT_TRUE(BlackLevels(8192).SaveToPrivateTag(exif));
    EXPECT_TRUE(Find(PanasonicGH5).GetOffsetLinLut(&exif, 0, &level));
    EXPECT_EQ(level, 32767) << "and not 65536, which has too many bits";
}

// Shows what the choice of a matrix depends on: the scales in the Exif for VykartaTest, preset and
// temperature for NikonD2X.
TEST(BuiltInBodies, ChooseTheirColors)
{
    const auto getColors = [](BodyType type, int preset, float temperature, double redScale) {
        VYKExifLocal exif;
        // The tag holds the inverse of the scale, so a red scale of 0.5 is stored as 2.
        exif.SetTagValue({9, 20}, ValueArray().Append(1 / redScale).Append(1.0).Append(1.0));
        float before[3][3], after[3][3];
        bool hasOneMatrix = false;
        EXPECT_TRUE(
            Find(type).GetColorProfile2Matrix(before, after, &hasOneMatrix, preset, temperature, 0, &exif));
        EXPECT_EQ(hasOneMatrix, type == NikonD2X);
        return before[0][0];
    };
    // Preset and temperature differ here without effect, as do red scales of 1 and 0.5. A scale of
    // 1.01 selects another matrix, so the border lies at 1 or just above it.
    EXPECT_EQ(getColors(VykartaTest, 0, 9000, 1), getColors(VykartaTest, 2, 2000, 0.5));
    EXPECT_NE(getColors(VykartaTest, 0, 9000, 1), getColors(VykartaTest, 0, 9000, 1.01));

    // With preset 6, NikonD2X blends between 3400 K and 3600 K. 3500 K lies halfway and must give
    // the mean of both ends. Preset 2 gives the same matrix at 3500 K and at 9000 K.
    const float tungsten = getColors(NikonD2X, -1, 3400, 1);
    const float daylight = getColors(NikonD2X, 6, 3600, 1);
    EXPECT_FLOAT_EQ(getColors(NikonD2X, 6, 3500, 1), (tungsten + daylight) / 2);
    EXPECT_EQ(getColors(NikonD2X, 2, 3500, 1), getColors(NikonD2X, 2, 9000, 1));
}

// Bodies with measured matrices must return those numbers, and related bodies must share them. A
// body without them gets matrices derived from its fidelity matrix, which the last case checks.
TEST(BuiltInBodies, PreferMeasuredMatricesToEstimates)
{
    const Colors phone = GetColors(AppleIPhoneX, -1, 4012.5F);
    EXPECT_NEAR(phone.before, 1.17066, 1e-5);
    EXPECT_NEAR(phone.after, 1.166755, 1e-5);
    EXPECT_NEAR(phone.fidelity, 1.02673, 1e-5);
    EXPECT_EQ(GetColors(FujiXT30II, -1, 5200).fidelity, 1.0264F) << "has the matrices of the X100S";
    EXPECT_EQ(GetColors(Canon300D, 2, 2850).before, 1.13564F);
    EXPECT_EQ(GetColors(Canon300D, 2, 2850).after, 1);
    EXPECT_EQ(GetColors(NikonZ5, -1, 4000).before, GetColors(NikonZ6II, -1, 4000).before);

    // The estimate lies halfway between the identity and the fidelity matrix: a first element of
    // 1.5 there would give (1 + 1.5) / 2 = 1.25 here. The second matrix starts with the fixed
    // value 1.13.
    const Colors estimate = GetColors(SonyA9, -1, 5200);
    EXPECT_FLOAT_EQ(estimate.before, (1 + estimate.fidelity) / 2);
    EXPECT_EQ(estimate.after, 1.13F);
}

// Writes down which presets of a body share a matrix as a word with one letter for each preset. In
// "aabbacc" the presets 0, 1 and 4 share one matrix, 2 and 3 another, 5 and 6 a third. The length
// of the word also fixes the number of presets.
TEST(BuiltInBodies, ShareMatricesAmongPresets)
{
    struct Case
    {
        BodyType type;
        std::string normal;  // equal letters for equal matrices, in the order of the presets
        std::string fidelity;
    };
    for (const auto& [type, normal, fidelity] : {Case{Canon10D, "aaaaaaa", "aabbaaa"},
                                                 {Canon1DMkIIN, "aabbacc", "aabbaaa"},
                                                 {MinoltaDynax7D, "aaaaaaa", "aabcaaa"},
                                                 {NikonD60, "abaaaaaaaaaaa", "abccccaabcccc"},
                                                 {NikonD70, "abcdefc", "abccccc"},
                                                 {NikonD700, "aabbbbaaabbbb", "aabbbbacabbbb"},
                                                 {PentaxK20D, "abaaaaaaa", "aabcaaaaa"}})
    {
        // Gives each new first element the next free letter and repeats the letter of a known one:
        // 1.1, 1.1, 1.3, 1.1 would spell "aaba". The temperature stays at 15000 K, so only the
        // preset makes a difference. The pointer to member lets one lambda spell both renderings.
        const auto spell = [&](float Colors::*matrix) {
            std::map<float, char> letters;
            std::string text;
            for (int preset = 0; preset < Find(type).GetWBPresetCount(); ++preset)
                text += letters.try_emplace(GetColors(type, preset, 15000).*matrix, 'a' + letters.size())
                            .first->second;
            return text;
        };
        EXPECT_EQ(spell(&Colors::before), normal) << type;
        EXPECT_EQ(spell(&Colors::fidelity), fidelity) << type;
    }
}

// Covers bodies with more matrices than usual: Canon1DMkIIN has further ones along the
// temperature, CanonG10 has others for high ISO speeds.
TEST(BuiltInBodies, MayHaveFurtherMatrices)
{
    const auto at = [](float temperature) { return GetColors(Canon1DMkIIN, -1, temperature).before; };
    // The matrix blends from 4600 K to 4900 K, stays the same up to 6200 K and blends again up to
    // 6600 K. At the middle of a blend, as at 4750 K, it must be the mean of the two ends.
    EXPECT_FLOAT_EQ(at(4750), (at(4600) + at(4900)) / 2);
    EXPECT_EQ(at(4900), at(6200));
    EXPECT_NE(at(6200), at(6600));
    EXPECT_FLOAT_EQ(at(6400), (at(6200) + at(6600)) / 2);
    // Comparisons with NaN are false, so the search must not rely on one of them coming true; the
    // answer is the matrix of the highest temperature.
    EXPECT_EQ(at(NAN), at(6600));

    // From ISO 1600 on the normal matrix comes closer to the identity, with a preset as well as
    // without one. The fidelity matrix must not follow it.
    for (const int preset : {-1, 3})
    {
        const Colors low = GetColors(CanonG10, preset, 4500, 1599);
        const Colors high = GetColors(CanonG10, preset, 4500, 1600);
        EXPECT_LT(std::abs(high.before - 1), std::abs(low.before - 1));
        EXPECT_EQ(high.fidelity, low.fidelity);
    }
    // Zeroed so that the check below can tell that the refused call wrote no matrix.
    float before[3][3] = {}, after[3][3] = {};
    bool hasOneMatrix = true;
    EXPECT_FALSE(Find(CanonG10).GetColorProfile2Matrix(before, after, &hasOneMatrix, 0, 5200, 0,
                                                       std::data({MakeExif(0)})));
    EXPECT_EQ(before[0][0], 0);

    float low[3][3], high[3][3];
    ASSERT_TRUE(Find(Canon400D).GetFidelityMatrixBounds(low, high, -1, 0, nullptr));
    EXPECT_EQ(low[0][0], high[0][0]) << "has one for all temperatures";
}

// The curves must pass exactly through the given points, and must also be smooth between them,
// which a few points alone would not show.
TEST(BuiltInBodies, DrawToneCurvesThroughMeasuredPoints)
{
    struct Case
    {
        BodyType type;
        float temperature;
        std::map<int, int> points;
    };
    // NikonD3 blends two curves by temperature: at 4300 K, halfway between 3800 K and 4800 K,
    // level 16384 gives 29977, the mean of 29406 and 30549 without its fraction. The curve of
    // FujiXT3 reaches its maximum at 32038, before the end of the table.
    const Case cases[] = {{AppleIPhoneX, 5200, {{1, 17}, {100, 1295}, {24576, 32244}}},
                          {FujiXT3, 5200, {{5, 39}, {32037, 32766}, {32038, 32767}}},
                          {NikonD3, 3800, {{1, 10}, {16384, 29406}}},
                          {NikonD3, 4300, {{1, 9}, {16384, 29977}}},
                          {NikonD3, 4800, {{1, 9}, {16384, 30549}}},
                          {Ravlen, 5200, {{1, 6}, {1000, 5693}}}};
    for (const auto& [type, temperature, points] : cases)
    {
        // Smoothness is checked by comparing each rise over 256 levels with the rise before it.
        // The ratio must lie between 0.85 and 1.05: 400 after 420 gives 0.952 and passes, 300
        // after 420 gives 0.714 and fails.
        const auto curve = GetToneCurve(Find(type), temperature);
        for (const auto& [in, out] : points)
            EXPECT_EQ(curve[in], out) << type << " at " << temperature;
        // A kink would show as a band in a smooth sky.
        for (int level = 2048; level < 24576; level += 256)
            EXPECT_NEAR(1.0 * (curve[level + 256] - curve[level]) / (curve[level] - curve[level - 256]), 0.95,
                        0.1)
                << type << " at " << level;
    }
    EXPECT_EQ(Find(Canon7D).GetColorProfileMatrixCount(), 2);
    EXPECT_EQ(Find(Canon60D).GetColorProfileMatrixCount(), 1);
}

// These bodies keep the white balance as bare levels at a fixed place in the maker note, and the
// place differs from body to body. Each case puts the levels at one position with zeros before
// them, so a body that looks elsewhere finds nothing of use. Then the data is cut short and must
// be refused.
TEST(BuiltInBodies, ReadTheWhiteBalanceOfOldCanons)
{
    const VykTest::LogCapture log;
    struct Case
    {
        BodyType type;
        std::size_t position;  // of the levels 2048, 1024, -, 1536 in the colour data
        std::uint16_t mode;
        std::array<float, 3> scales;
    };
    // Most scales are the levels divided by the green one: 2048 / 1024 = 2 and 1536 / 1024 = 1.5.
    // Canon20D and Canon350D come out slightly differently, the latter with a further factor in
    // mode 4.
    const Case cases[] = {{Canon5D, 63, 0, {2, 1, 1.5F}},
                          {Canon30D, 63, 0, {2, 1, 1.5F}},
                          {Canon400D, 63, 0, {2, 1, 1.5F}},
                          {Canon1DsMkIII, 63, 0, {2, 1, 1.5F}},
                          {Canon20D, 25, 0, {2.0177F, 1.0089F, 1.5133F}},
                          {Canon1DMkII, 34, 0, {2, 1, 1.5F}},
                          {Canon350D, 55, 4, {2.002F * 0.8619F, 1.001F * 0.8619F, 1.5015F * 0.8619F}}};
    for (const auto& [type, position, mode, expected] : cases)
    {
        // Positions count 16-bit values, hence two bytes for each.
        std::string levels(2 * position, '\0');
        // The levels are little-endian, so the bytes 0 and 8 make 2048. The suffix s keeps the
        // zero bytes; as a plain literal the text would end at the first of them.
        levels += "\0\x08\0\x04\0\0\0\x06"s;
        const VykTest::RawTag shotInfo("0:34665:37500:4", {0, 0, 0, 0, 0, 0, 0, mode, 0});
        VYKExifLocal exif;
        VykTest::SetTags(exif, {shotInfo, {"0:34665:37500:16385", kPropertyTypeShort, levels}});
        float scales[3];
        ASSERT_TRUE(Find(type).GetWBLambdaScalesAsShot(&exif, scales)) << type;
        for (int i = 0; i < 3; ++i)
            EXPECT_NEAR(scales[i], expected[i], 0.001) << type;

        // Takes off the last 16-bit value, the blue level, so the data ends just before what is
        // needed.
        levels.resize(levels.size() - 2);
        VykTest::SetTags(exif, {{"0:34665:37500:16385", kPropertyTypeShort, levels}});
        EXPECT_FALSE(Find(type).GetWBLambdaScalesAsShot(&exif, scales)) << type;
    }
}

// Gives the same bodies tags that are absent, all zero, of the wrong type or too short. Each must
// return false. The log is compared as a whole, so a body that refuses silently must not begin to
// write messages, and the others must keep their wording.
TEST(BuiltInBodies, RefuseIncompleteMakerNotesOfOldCanons)
{
    // 160 bytes make 80 values of 0x0404, long enough for the position of each body and not zero.
    const VykTest::RawTag levels("0:34665:37500:16385", kPropertyTypeShort, std::string(160, '\4'));
    const VykTest::RawTag zeros("0:34665:37500:16385", kPropertyTypeShort, std::string(160, '\0'));
    const VykTest::RawTag bytes("0:34665:37500:16385", kPropertyTypeByte, std::string(160, '\4'));
    // Ends right at the mode, at index 7; the list in the test above has one more value behind it.
    const VykTest::RawTag upToMode("0:34665:37500:4", {0, 0, 0, 0, 0, 0, 0, 0});
    const char* const noColorData =
        "ERROR CameraBodyCanonEOS1DSMk3::GetWBLambdaScalesAsShot: Failed to load Canon color data.";
    struct Case
    {
        BodyType type;
        VykTest::RawTag first;
        // A case that names a single tag sets that tag twice, so the other kind is absent.
        VykTest::RawTag second = first;
        std::vector<std::string> lines{};
    };
    const Case cases[] = {
        {Canon20D, levels, upToMode},
        {Canon400D, levels},
        {Canon30D, upToMode},
        {Canon350D, upToMode},
        {Canon40D, zeros},
        {Canon1DMkII, upToMode, upToMode, {"ERROR Failed to load white balance scale."}},
        {Canon1DMkII, zeros, upToMode, {"ERROR White balance scale is expected to be > 0."}},
        {Canon1DsMkIII, upToMode, upToMode, {noColorData}},
        {Canon1DsMkIII, bytes, upToMode, {noColorData}}};
    for (const auto& [type, first, second, lines] : cases)
    {
        VYKExifLocal exif;
        VykTest::SetTags(exif, {first, second});
        // Starts after the tags are set, so it holds only what the call under test writes.
        const VykTest::LogCapture log;
        float scales[3];
        EXPECT_FALSE(Find(type).GetWBLambdaScalesAsShot(&exif, scales)) << type;
        EXPECT_EQ(log.Lines(), lines) << type;
    }
}

// A linear DNG file may hold samples that were already multiplied by a gain for each channel. The
// scales must then be smaller by the same factors, and the ways back from scales or from a grey
// sample must still find the original temperature and tint.
TEST(BuiltInBodies, ReckonWithSamplesThatADngFileScaled)
{
    struct Case
    {
        std::array<float, 3> gains;  ///< as the file tells them
        std::array<float, 3> factors;
    };
    // The factors are the gains relative to green: 1, 0.5, 0.75 divided by 0.5 give 2, 1, 1.5. A
    // gain of 0 cannot be divided by, and the expected factors show that the gains then count as
    // 1.
    const Case cases[] = {{{1, 1, 1}, {1, 1, 1}}, {{1, 0.5F, 0.75F}, {2, 1, 1.5F}}, {{0, 1, 1}, {1, 1, 1}}};
    const ICameraBody& body = Find(Canon5D);
    const std::array<float, 3> plain = GetScales(body, 4500, 10);
    for (const auto& [gains, factors] : cases)
    {
        const VykTest::LogCapture log;
        const std::string bytes(reinterpret_cast<const char*>(gains.data()), sizeof(gains));
        VYKExifLocal exif = VykTest::MakeDng({{"0:50727", kPropertyTypeFloat, bytes}}, kLinearDNG);
        float scales[3];
        ASSERT_TRUE(body.GetWBLambdaScales(&exif, 4500, 10, scales));
        for (int i = 0; i < 3; ++i)
            EXPECT_FLOAT_EQ(scales[i], plain[i] / factors[i]);
        float temperature = 0;
        float tint = 0;
        EXPECT_TRUE(body.FindTempTintFromScales(exif, std::to_array(scales), temperature, tint));
        EXPECT_NEAR(temperature, 4500, 1);
        EXPECT_NEAR(tint, 10, 0.5);
        // The raw values of a grey surface: multiplied by the scales, each channel becomes 0.2. A
        // red scale of 2 makes the red sample 0.1.
        const float grey[] = {0.2F / scales[0], 0.2F / scales[1], 0.2F / scales[2]};
        EXPECT_TRUE(body.FindTempTintFromGreyColorNorm(exif, grey, temperature, tint));
        EXPECT_NEAR(temperature, 4500, 1);
    }
}

// For such a file the levels come from its tags and no longer from the tables of the body, so
// three quite different bodies must give the same answer. There is no ISO speed in the Exif, and
// none may be needed.
TEST(BuiltInBodies, TakeTheLevelsOfALinearDngFileFromItsTags)
{
    const VYKExifLocal exif = VykTest::MakeDng(
        {{"0:258", {16, 16, 16}}, {"0:50714", {2048, 2048, 2048}}, {"0:50717", {65535}}}, kLinearDNG);
    for (const BodyType type : {Canon5D, SonyA200, Ravlen})
    {
        std::uint16_t black = 1;
        float saturation = 0;
        EXPECT_TRUE(Find(type).GetOffsetLinLut(&exif, 0, &black));
        EXPECT_TRUE(Find(type).GetSaturationCapteur(&exif, &saturation));
        EXPECT_EQ(black, 0) << "the loader has removed it";
        // Halving takes the levels from 16 bits to 15: 65535 becomes 32767 and 2048 becomes 1024.
        // Since the black level is already subtracted from the samples, the white level sinks by
        // it to 31743.
        EXPECT_EQ(saturation, 32767 - 1024);
        std::uint32_t iso = 0;
        EXPECT_FALSE(Find(type).GetISO(&exif, &iso)) << "only the camera's own levels depend on it";
    }
}

// The grid runs from 2000 K to 50000 K and from a tint of -200 to 200. Each case steps just over
// one of its four edges and expects a refusal with two lines in the log, one from the search in
// the grid and one from the method that started it. The texts are compared word for word, with
// their own spelling.
TEST(BuiltInBodies, SayWhatLiesOutsideTheirGrid)
{
    struct Case
    {
        float temperature;
        float tint;
        std::string search;
        std::string sought;
    };
    const Case cases[] = {
        {1999, 0,
         "FindTemperatureInArray given temperature(1999.000000) is below smallest available(2000.000000)",
         "temperature"},
        {50001, 0,
         "FindTemperatureInArray: the next entry(0.000000) is not greater then the current "
         "one(50000.000000).",
         "temperature"},
        {5000, -201,
         "FindTintToLambdaInArray given tint(-201.000000) is below smallest available(-200.000000)",
         "scales for lower temperature for the tint"},
        {5000, 200.5F,
         "FindTintToLambdaInArray: the next entry(0.000000) is not greater then the current one(200.000000).",
         "scales for lower temperature for the tint"}};
    for (const auto& [temperature, tint, search, sought] : cases)
    {
        const VykTest::LogCapture log;
        float scales[3];
        EXPECT_FALSE(Find(Canon1300D).GetWBLambdaScales(nullptr, temperature, tint, scales));
        EXPECT_THAT(log.Lines(), ElementsAre("ERROR `anonymous-namespace'::" + search,
                                             "ERROR CameraBodyCalibrated::GetWBLambdaScales: finding " +
                                                 sought + " failed."));
    }
    // A new capture, so that the lines of the cases above cannot satisfy the checks below.
    const VykTest::LogCapture log;
    std::map<int, std::pair<float, float>> ratios;
    EXPECT_FALSE(Find(Canon1300D).ApproximateTintScalesForTemperature(1999, ratios));
    EXPECT_TRUE(log.Contains(
        "CameraBodyCalibrated::ApproximateTintScalesForTemperature: finding temperature failed."));
    EXPECT_FALSE(Find(Canon1300D).GetWhiteBalanceInfo(nullptr, StringPresetID::SodiumLampFluo));
    EXPECT_TRUE(log.Contains("CameraBodyCalibrated::GetWhiteBalanceInfo: the preset ID"));
}

// The gain is both input and output. Depending on body, ISO speed and tags, the method replaces
// the caller's value, multiplies it or leaves it, and the cases tell these apart by the value that
// was there before.
TEST(BuiltInBodies, LeaveAGain)
{
    // Unlike 0 or 1 it cannot be mistaken for a default: an expected 7 means untouched, and the 14
    // of FujiXT3 means doubled.
    constexpr float kPreset = 7;  // by the caller
    struct Case
    {
        BodyType type;
        unsigned iso;
        float gain;
        // The number of a tag in group 9 and its value; the number 0 means that no such tag is
        // set.
        std::pair<std::uint16_t, double> privateTag{};
        bool lacksTable = false;
    };
    // The speeds lie close to steps of the tables: FujiGFX50R drops to a quarter from ISO 25599 to
    // 25600, from 10.126 to 2.5315. FujiXT3 and DJIMavic3 show how a tag changes the answer at the
    // same speed.
    const Case cases[] = {{CanonR5, 64, 0.5F},
                          {CanonR5, 100, 1},
                          {CanonR5, 0, kPreset},
                          {CanonR, 0, 1},
                          {Canon7D, 0, 1},
                          {Canon20D, 0, 1, {}, true},
                          {PentaxKF, 100, 1},
                          {PentaxKF, 0, kPreset},
                          {FujiGFX50R, 25599, 10.126053F},
                          {FujiGFX50R, 25600, 2.5315132F},
                          {FujiXT3, 80, 1.08F, {26, 200}},
                          {FujiXT3, 0, 2 * kPreset, {26, 200}},
                          {FujiXT3, 200, 1, {26, 401}},
                          {FujiXA5, 200, 1, {26, 200}, true},
                          {DJIMavic3, 6400, 4, {66, 0}},
                          {DJIMavic3, 6400, 1, {66, 2}},
                          {DJIMavic3, 0, kPreset, {66, 2}},
                          {DJIMavic3, 6400, 1, {66, 1}, true},
                          {DJIMavic3E, 0, 1, {}, true},
                          {DJIMavicAir2, 0, kPreset},
                          {OlympusEM1X, 64, 0.33F},
                          {OlympusEM1X, 0, kPreset},
                          {OlympusEP7, 0, 1},
                          {NokiaLumia1520, 1600, 1.375F},
                          {Ravlen, 100, 1},
                          {Ravlen, 100, 1.5F, {61, 1.5}},
                          {AppleIPhone11, 0, 1.35F},
                          {AppleIPhoneSE, 100, 0.65F},
                          {AppleIPhoneSE, 800, 2.6F}};
    for (const auto& [type, iso, expected, tag, lacksTable] : cases)
    {
        SCOPED_TRACE(Find(type).GetCameraBodyName() + " at "s + std::to_string(iso));
        VYKExifLocal exif = MakeExif(iso);
        if (tag.first != 0) exif.SetTagValue({9, tag.first}, tag.second);
        const VykTest::LogCapture log;
        float gain = kPreset;
        EXPECT_TRUE(Find(type).GetCoeffScales(&exif, &gain));
        EXPECT_FLOAT_EQ(gain, expected);
        // Checks both directions: the line about the empty table must be there when expected and
        // must be absent otherwise.
        EXPECT_EQ(log.Contains("DEBUG CameraBodyCalibrated::GetCoeffScales: the table is empty"), lacksTable);
    }

    VYKExifLocal exif;
    // With neither ISO speed nor tags both bodies refuse, and the gain is 1 afterwards, no longer
    // the 0 from before.
    float gain = 0;
    EXPECT_FALSE(Find(FujiXT3).GetCoeffScales(&exif, &gain));
    EXPECT_FALSE(Find(Canon10D).GetCoeffScales(&exif, &gain));
    EXPECT_EQ(gain, 1);
    // With this maker note tag the bodies find a gain although the ISO speed is unknown.
    // OlympusEP7 divides 206 by its second value, 580, which gives 0.355; without the tag it
    // answered 1 above.
    VykTest::SetTags(exif, {{"0:34665:37500:8256:2053", {7, 580}}});
    for (const auto& [type, expected] : {std::pair{OlympusEM1X, 0.5F}, {OlympusEP7, 206.0F / 580}})
    {
        EXPECT_TRUE(Find(type).GetCoeffScales(&exif, &gain));
        EXPECT_FLOAT_EQ(gain, expected);
    }
}

// CanonR5 leaves the caller's value alone when the speed is unknown, as the test above shows.
// ColorDataBase must therefore supply a start value of its own: the 7 has to be replaced by 1 and
// must not shine through.
TEST(BuiltInBodies, GiveColorDataNoGainWithoutAnIsoSpeed)
{
    VYKExifLocal exif;
    exif.SetTagValue({9, 19}, 0U);
    exif.SetTagValue({9, 20}, ValueArray().Append(0.5).Append(1.0).Append(0.6));
    ColorDataBase colors;
    ASSERT_TRUE(colors.Init(&exif, &Find(CanonR5)));
    float gain = 7;
    EXPECT_TRUE(colors.GetFakeIsoGain(&gain));
    EXPECT_EQ(gain, 1);
}

// Goes the whole way from a real file to a camera body: load the Exif, recognize the camera, find
// its noise body and work out the white balance of the shot. The temperature only has to be
// plausible, between 2500 K and 9000 K.
TEST(BuiltInBodies, DevelopAPhotograph)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    const VykTest::LogCapture log;  // the sample ends before its raw data
    // Declared before exif and info, so it is destroyed after them.
    const Vyk::ScopedFramework framework(1);
    const auto exif = std::make_shared<Vyk::Exif>();
    ASSERT_TRUE(exif->Load(VykTest::Sample("cr2/canon-eos-5d-head.CR2").string(), {}, nullptr, nullptr));
    const auto info = CameraBodyInfo::Create(exif);
    EXPECT_EQ(info->bodyName, "Canon EOS 5D");
    EXPECT_NE(info->denoiseRawCameraBody, nullptr);
    const float temperature = info->asShotColorInfo->whiteBalance.temperature;
    EXPECT_TRUE(temperature > 2500 && temperature < 9000) << temperature;
}
