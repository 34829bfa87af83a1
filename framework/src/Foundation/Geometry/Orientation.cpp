#include <Vyk/Foundation/Geometry/Orientation.h>

#include "Foundation/Log/FrameworkLog.h"

#include <algorithm>
#include <cmath>
#include <ostream>

namespace Vyk
{

namespace
{

enum class Flip
{
    None,
    Horizontal,
    Vertical,
};

struct OrientationInfo
{
    const char* text;
    int clockwiseTurns;
    Flip flip;
    int exifValue;
    const char* parameterName;
};

/// In the order of OrientationType.
constexpr OrientationInfo orientations[] = {
    {"cw_turns_0/flip_0", 0, Flip::None, 1, "None"},
    {"cw_turns_0/flip_H", 0, Flip::Horizontal, 2, "HorizontalFlip"},
    {"cw_turns_2/flip_0", 2, Flip::None, 3, "180CW"},
    {"cw_turns_0/flip_V", 0, Flip::Vertical, 4, "VerticalFlip"},
    {"cw_turns_1/flip_H", 1, Flip::Horizontal, 7, "90CWAndHorizontalFlip"},
    {"cw_turns_1/flip_0", 1, Flip::None, 6, "90CW"},
    {"cw_turns_3/flip_H", 3, Flip::Horizontal, 5, "270CWAndHorizontalFlip"},
    {"cw_turns_3/flip_0", 3, Flip::None, 8, "270CW"},
};

bool IsKnown(OrientationType orientation)
{
    return orientation >= OrientationType::Turns0 && orientation <= OrientationType::Turns3;
}

bool IsKnown(RotationCounterClockWise rotation)
{
    return rotation >= RotationCounterClockWise::Degrees0 && rotation <= RotationCounterClockWise::Degrees270;
}

/// Unknown orientations count as no change.
const OrientationInfo& InfoOf(OrientationType orientation)
{
    return orientations[IsKnown(orientation) ? static_cast<int>(orientation) : 0];
}

const OrientationInfo* FindExifValue(int exifValue)
{
    const auto* found = std::ranges::find(orientations, exifValue, &OrientationInfo::exifValue);
    return found == std::end(orientations) ? nullptr : found;
}

void LogUnsupportedExifValue(int exifValue)
{
    LogInfoFmt("Unsupported exif rotation value found {}", exifValue);
}

constexpr Matrix33<float> flipHorizontal{-1, 0, 0, 0, 1, 0, 0, 0, 1};
constexpr Matrix33<float> flipVertical{1, 0, 0, 0, -1, 0, 0, 0, 1};

}  // namespace

std::ostream& operator<<(std::ostream& stream, OrientationType orientation)
{
    return IsKnown(orientation) ? stream << InfoOf(orientation).text : stream;
}

std::ostream& operator<<(std::ostream& stream, RotationCounterClockWise rotation)
{
    static constexpr const char* texts[] = {"ccw_0/cw_turns_0", "ccw_90/cw_turns_3", "ccw_180/cw_turns_2",
                                            "ccw_270/cw_turns_1"};
    return IsKnown(rotation) ? stream << texts[static_cast<int>(rotation)] : stream;
}

std::optional<OrientationType> ExifOrientationValueToOrientationType(int exifValue)
{
    if (const OrientationInfo* info = FindExifValue(exifValue))
        return static_cast<OrientationType>(info - orientations);
    LogUnsupportedExifValue(exifValue);
    return {};
}

std::optional<RotationCounterClockWise> ExifRotationValueToRotationType(int exifValue)
{
    const OrientationInfo* info = FindExifValue(exifValue);
    if (info && info->flip == Flip::None) return RotationTypeFromCWQuarterTurns(info->clockwiseTurns);
    LogUnsupportedExifValue(exifValue);
    return {};
}

int RotationTypeToExifRotationValue(RotationCounterClockWise rotation)
{
    return IsKnown(rotation) ? InfoOf(ConvertRotationTypeToOrientationType(rotation)).exifValue : 0;
}

OrientationType ConvertRotationTypeToOrientationType(RotationCounterClockWise rotation)
{
    static constexpr OrientationType byClockwiseTurns[] = {OrientationType::Turns0, OrientationType::Turns1,
                                                           OrientationType::Turns2, OrientationType::Turns3};
    return byClockwiseTurns[RotationTypeToNumberOfClockwiseTurns(rotation)];
}

RotationCounterClockWise ExtractRotationTypeFromOrientationType(OrientationType orientation)
{
    return RotationTypeFromCWQuarterTurns(InfoOf(orientation).clockwiseTurns);
}

int OrientationTypeToNumberOfClockwiseTurns(OrientationType orientation)
{
    return InfoOf(orientation).clockwiseTurns;
}

int RotationTypeToNumberOfClockwiseTurns(RotationCounterClockWise rotation)
{
    return IsKnown(rotation) ? -static_cast<int>(rotation) & 3 : 0;
}

RotationCounterClockWise GetInvertedRotation(RotationCounterClockWise rotation)
{
    return static_cast<RotationCounterClockWise>(RotationTypeToNumberOfClockwiseTurns(rotation));
}

RotationCounterClockWise RotationTypeFromCWQuarterTurns(int turns)
{
    return static_cast<RotationCounterClockWise>(-turns & 3);
}

bool IsOrientationFlipped(OrientationType orientation) { return InfoOf(orientation).flip != Flip::None; }

bool IsQuarterTurn(OrientationType orientation) { return InfoOf(orientation).clockwiseTurns % 2 != 0; }

std::optional<RotationCounterClockWise> ComposeInputAndOutputRotation(RotationCounterClockWise input,
                                                                      RotationCounterClockWise output)
{
    return RotationTypeFromCWQuarterTurns(RotationTypeToNumberOfClockwiseTurns(input) -
                                          RotationTypeToNumberOfClockwiseTurns(output));
}

float ComposeInputDegreesCWAndOutputRotation(float inputDegreesCW, RotationCounterClockWise output)
{
    const auto outputDegrees = static_cast<float>(90 * RotationTypeToNumberOfClockwiseTurns(output));
    const float degrees = std::fmod(inputDegreesCW - outputDegrees, 360.0f);
    return degrees < 0 ? degrees + 360 : degrees;
}

Matrix33<float> CreateOrientationMatrix(OrientationType orientation)
{
    const OrientationInfo& info = InfoOf(orientation);
    const Matrix33<float> rotation = GetQuarterTurnCWRotationMatrix(info.clockwiseTurns);
    switch (info.flip)
    {
        case Flip::Horizontal: return flipHorizontal * rotation;
        case Flip::Vertical: return flipVertical * rotation;
        default: return rotation;
    }
}

Matrix33<float> CreateOrientationMatrixIgnoringFlipComponent(OrientationType orientation)
{
    const Matrix33<float> matrix = CreateOrientationMatrix(orientation);
    return IsOrientationFlipped(orientation) ? matrix * flipHorizontal : matrix;
}

Matrix33<float> CreateRotationMatrix(RotationCounterClockWise rotation)
{
    return GetQuarterTurnCWRotationMatrix(RotationTypeToNumberOfClockwiseTurns(rotation));
}

Matrix33<float> GetQuarterTurnCWRotationMatrix(unsigned int turns)
{
    static constexpr Matrix33<float> matrices[] = {
        {1, 0, 0, 0, 1, 0, 0, 0, 1},
        {0, -1, 0, 1, 0, 0, 0, 0, 1},
        {-1, 0, 0, 0, -1, 0, 0, 0, 1},
        {0, 1, 0, -1, 0, 0, 0, 0, 1},
    };
    return matrices[turns % 4];
}

Matrix33<float> GetQuarterTurnCCWRotationMatrix(unsigned int turns)
{
    return GetQuarterTurnCWRotationMatrix(-turns);
}

bool IsQuarterTurnMatrix(const Matrix33<float>& matrix)
{
    const Matrix33<float> withoutTranslation =
        Matrix33<float>(1, 0, -matrix(0, 2), 0, 1, -matrix(1, 2), 0, 0, 1) * matrix;
    for (int i = 0; i < 3; ++i)
        for (int j = 0; j < 3; ++j)
            if (withoutTranslation.Column(i) * withoutTranslation.Column(j) != (i == j ? 1 : 0)) return false;
    return matrix(0, 0) == 0 && matrix(1, 1) == 0;
}

Rect GetOrientedRect(const Rect& rect, OrientationType orientation)
{
    return IsQuarterTurn(orientation) ? RotateRect(rect) : rect;
}

Rect RotateRect(const Rect& rect) { return {rect.GetY(), rect.GetX(), rect.GetHeight(), rect.GetWidth()}; }

std::string OutputOrientationTypeToValueParamString(const OrientationType& orientation)
{
    return InfoOf(orientation).parameterName;
}

}  // namespace Vyk
