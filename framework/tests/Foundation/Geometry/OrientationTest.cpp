/*
 * Checks the conversions between Exif orientation numbers, orientations made of clockwise quarter
 * turns and a flip, counterclockwise rotations, and matrices. One table runs the eight Exif values
 * through the functions, and a loop does the same for the four rotations. The direction of
 * counting differs between functions, so one quarter turn in one sense appears as three in the
 * other.
 */
#include <Vyk/Foundation/Geometry/Orientation.h>

#include "Support/LogCapture.h"

#include <sstream>

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

template <class T>
std::string Text(const T& value)
{
    std::ostringstream text;
    text << value;
    return text.str();
}

constexpr Matrix33<float> identity;
// Row by row, {x, y} becomes {-y, x}. As y points down in an image, {1, 0} moving to {0, 1} is a
// clockwise turn.
constexpr Matrix33<float> clockwise90{0, -1, 0, 1, 0, 0, 0, 0, 1};
constexpr Matrix33<float> clockwise270{0, 1, 0, -1, 0, 0, 0, 0, 1};
constexpr Matrix33<float> halfTurn{-1, 0, 0, 0, -1, 0, 0, 0, 1};
constexpr Matrix33<float> flipH{-1, 0, 0, 0, 1, 0, 0, 0, 1};
constexpr Matrix33<float> flipV{1, 0, 0, 0, -1, 0, 0, 0, 1};

}  // namespace

TEST(Orientation, EveryExifValue)
{
    // The type turns first and flips afterwards, whereas withoutFlip is the turn that remains when
    // a horizontal flip is done first. For Exif 5 that means 3 turns in the type but clockwise90
    // in the last column, and for 4 a half turn instead of none.
    const struct
    {
        int exif;
        OrientationType type;
        const char* text;
        const char* parameter;
        int turns;
        Matrix33<float> matrix;
        Matrix33<float> withoutFlip;
    } cases[] = {
        {1, OrientationType::Turns0, "cw_turns_0/flip_0", "None", 0, identity, identity},
        {2, OrientationType::Turns0FlipH, "cw_turns_0/flip_H", "HorizontalFlip", 0, flipH, identity},
        {3, OrientationType::Turns2, "cw_turns_2/flip_0", "180CW", 2, halfTurn, halfTurn},
        {4, OrientationType::Turns0FlipV, "cw_turns_0/flip_V", "VerticalFlip", 0, flipV, halfTurn},
        {5,
         OrientationType::Turns3FlipH,
         "cw_turns_3/flip_H",
         "270CWAndHorizontalFlip",
         3,
         {0, -1, 0, -1, 0, 0, 0, 0, 1},
         clockwise90},
        {6, OrientationType::Turns1, "cw_turns_1/flip_0", "90CW", 1, clockwise90, clockwise90},
        {7,
         OrientationType::Turns1FlipH,
         "cw_turns_1/flip_H",
         "90CWAndHorizontalFlip",
         1,
         {0, 1, 0, 1, 0, 0, 0, 0, 1},
         clockwise270},
        {8, OrientationType::Turns3, "cw_turns_3/flip_0", "270CW", 3, clockwise270, clockwise270},
    };
    for (const auto& [exif, type, text, parameter, turns, matrix, withoutFlip] : cases)
    {
        EXPECT_EQ(ExifOrientationValueToOrientationType(exif), type);
        EXPECT_EQ(Text(type), text);
        EXPECT_EQ(OutputOrientationTypeToValueParamString(type), parameter);
        EXPECT_EQ(OrientationTypeToNumberOfClockwiseTurns(type), turns);
        EXPECT_EQ(RotationTypeToNumberOfClockwiseTurns(ExtractRotationTypeFromOrientationType(type)), turns);
        EXPECT_EQ(IsQuarterTurn(type), turns % 2 == 1);
        EXPECT_TRUE(CreateOrientationMatrix(type) == matrix) << text;
        EXPECT_TRUE(CreateOrientationMatrixIgnoringFlipComponent(type) == withoutFlip) << text;
        EXPECT_EQ(IsQuarterTurnMatrix(matrix), turns % 2 == 1);
    }
}

TEST(Orientation, RotationsConvertThereAndBack)
{
    const char* texts[] = {"ccw_0/cw_turns_0", "ccw_90/cw_turns_3", "ccw_180/cw_turns_2",
                           "ccw_270/cw_turns_1"};
    for (int k = 0; k < 4; ++k)
    {
        const auto rotation = static_cast<RotationCounterClockWise>(k);
        const int turns = (4 - k) % 4;
        EXPECT_EQ(Text(rotation), texts[k]);
        EXPECT_EQ(RotationTypeFromCWQuarterTurns(turns), rotation);
        // A negative count wraps around, so -1 means the same as 3.
        EXPECT_EQ(RotationTypeFromCWQuarterTurns(turns - 4), rotation);
        EXPECT_EQ(ExifRotationValueToRotationType(RotationTypeToExifRotationValue(rotation)), rotation);
        EXPECT_EQ(ExtractRotationTypeFromOrientationType(ConvertRotationTypeToOrientationType(rotation)),
                  rotation);
        // Composing is not a plain sum, which would cancel to 0. For k = 1 the result is -2 & 3 =
        // 2, a half turn.
        EXPECT_EQ(ComposeInputAndOutputRotation(GetInvertedRotation(rotation), rotation),
                  static_cast<RotationCounterClockWise>(-2 * k & 3));
        EXPECT_TRUE(CreateRotationMatrix(rotation) == GetQuarterTurnCCWRotationMatrix(k));
        EXPECT_TRUE(CreateRotationMatrix(rotation) == GetQuarterTurnCWRotationMatrix(turns + 4));
    }
}

TEST(Orientation, UnknownValuesMeanNoChange)
{
    const VykTest::LogCapture log;
    // An unknown Exif number gives no value and one log line.
    EXPECT_FALSE(ExifOrientationValueToOrientationType(9));
    EXPECT_FALSE(ExifRotationValueToRotationType(5));
    EXPECT_EQ(log.Lines(), (std::vector<std::string>{"INFO Unsupported exif rotation value found 9",
                                                     "INFO Unsupported exif rotation value found 5"}));

    // Enum values outside the known range fall back to empty text, 0 or None.
    const auto unknown = static_cast<RotationCounterClockWise>(5);
    EXPECT_EQ(Text(unknown), "");
    EXPECT_EQ(RotationTypeToExifRotationValue(unknown), 0);
    EXPECT_EQ(OutputOrientationTypeToValueParamString(static_cast<OrientationType>(8)), "None");
}

TEST(Orientation, ComposesDegrees)
{
    using enum RotationCounterClockWise;
    // The angles add up, 45 + 90 = 135, and the sum is brought below 360 and to at least 0: 400
    // becomes 40 and -30 becomes 330.
    EXPECT_EQ(ComposeInputDegreesCWAndOutputRotation(45, Degrees90), 135);
    EXPECT_EQ(ComposeInputDegreesCWAndOutputRotation(400, Degrees0), 40);
    EXPECT_EQ(ComposeInputDegreesCWAndOutputRotation(-30, Degrees0), 330);
}

TEST(Orientation, QuarterTurnMatricesAreExact)
{
    // The translation in the last column is ignored, but the turning part must be exact: 1e-8 does
    // not pass for 0, nor -2 for -1.
    EXPECT_TRUE(IsQuarterTurnMatrix({0, -1, 100, 1, 0, 50, 0, 0, 1}));
    EXPECT_FALSE(IsQuarterTurnMatrix({1e-8f, -1, 0, 1, 1e-8f, 0, 0, 0, 1}));
    EXPECT_FALSE(IsQuarterTurnMatrix({0, -2, 0, 1, 0, 0, 0, 0, 1}));
}

TEST(Orientation, RectsExchangeTheirAxes)
{
    // No image size is passed, so the rect is not moved to its turned place: a quarter turn swaps
    // x with y and width with height, and a half turn changes nothing.
    EXPECT_EQ(GetOrientedRect({1, 2, 3, 4}, OrientationType::Turns3FlipH), Rect(2, 1, 4, 3));
    EXPECT_EQ(GetOrientedRect({1, 2, 3, 4}, OrientationType::Turns2), Rect(1, 2, 3, 4));
}
