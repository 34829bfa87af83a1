#pragma once

#include <Vyk/Foundation/Geometry/Rect.h>
#include <Vyk/Foundation/Math/Matrix33.h>

#include <cstdint>
#include <iosfwd>
#include <optional>
#include <string>

namespace Vyk
{

/// Clockwise quarter turns, then a horizontal or vertical flip. The numbers are not those of EXIF.
enum class OrientationType : std::int32_t
{
    Turns0 = 0,
    Turns0FlipH = 1,
    Turns2 = 2,
    Turns0FlipV = 3,
    Turns1FlipH = 4,
    Turns1 = 5,
    Turns3FlipH = 6,
    Turns3 = 7,
};

enum class RotationCounterClockWise : std::int32_t
{
    Degrees0 = 0,
    Degrees90 = 1,
    Degrees180 = 2,
    Degrees270 = 3,
};

VYK_API std::ostream& operator<<(std::ostream& stream, OrientationType orientation);
VYK_API std::ostream& operator<<(std::ostream& stream, RotationCounterClockWise rotation);

/// Empty, with a logged error, for a value that EXIF does not know.
VYK_API std::optional<OrientationType> ExifOrientationValueToOrientationType(int exifValue);

/// Empty, with a logged error, for unknown values and for flips.
VYK_API std::optional<RotationCounterClockWise> ExifRotationValueToRotationType(int exifValue);
VYK_API int RotationTypeToExifRotationValue(RotationCounterClockWise rotation);

VYK_API OrientationType ConvertRotationTypeToOrientationType(RotationCounterClockWise rotation);

/// The turns of an orientation, without its flip.
VYK_API RotationCounterClockWise ExtractRotationTypeFromOrientationType(OrientationType orientation);
VYK_API int OrientationTypeToNumberOfClockwiseTurns(OrientationType orientation);
VYK_API int RotationTypeToNumberOfClockwiseTurns(RotationCounterClockWise rotation);
VYK_API RotationCounterClockWise GetInvertedRotation(RotationCounterClockWise rotation);
VYK_API RotationCounterClockWise RotationTypeFromCWQuarterTurns(int turns);

VYK_API bool IsOrientationFlipped(OrientationType orientation);

/// Whether width and height change places.
VYK_API bool IsQuarterTurn(OrientationType orientation);

/// What remains when the input rotation is applied and the output rotation undone.
VYK_API std::optional<RotationCounterClockWise> ComposeInputAndOutputRotation(
    RotationCounterClockWise input, RotationCounterClockWise output);

/// The same in clockwise degrees, from 0 to 360.
VYK_API float ComposeInputDegreesCWAndOutputRotation(float inputDegreesCW, RotationCounterClockWise output);

/// Matrices act on the column (x, y, 1), with y growing downwards.
VYK_API Matrix33<float> CreateOrientationMatrix(OrientationType orientation);

/// The rotation that gives the orientation when it follows a horizontal flip, or no flip.
VYK_API Matrix33<float> CreateOrientationMatrixIgnoringFlipComponent(OrientationType orientation);
VYK_API Matrix33<float> CreateRotationMatrix(RotationCounterClockWise rotation);
VYK_API Matrix33<float> GetQuarterTurnCWRotationMatrix(unsigned int turns);
VYK_API Matrix33<float> GetQuarterTurnCCWRotationMatrix(unsigned int turns);

/// Whether a matrix is exactly one or three quarter turns, with or without a flip and a translation.
VYK_API bool IsQuarterTurnMatrix(const Matrix33<float>& matrix);

/// Exchanges the axes of the rectangle when the orientation does.
VYK_API Rect GetOrientedRect(const Rect& rect, OrientationType orientation);

/// Exchanges the axes of the rectangle.
VYK_API Rect RotateRect(const Rect& rect);

/// The name of an orientation in the host's output parameters.
VYK_API std::string OutputOrientationTypeToValueParamString(const OrientationType& orientation);

}  // namespace Vyk
