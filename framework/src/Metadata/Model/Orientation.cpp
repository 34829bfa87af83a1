/*
 * Converts between EXIF orientation codes and ImageOrientation values through one table, and turns
 * the orientation tag of a metadata object into the text or the number of clockwise turns for
 * output. The two conversions leave their output argument untouched when the table has no match.
 * The two output functions share ReadOrientation and return nothing when it finds no usable
 * orientation.
 */
#include <Vyk/Foundation/Geometry/ImageOrientation.h>
#include <Vyk/Foundation/Geometry/Orientation.h>
#include <Vyk/Metadata/Model/KeyTexts.h>
#include <Vyk/Metadata/Model/Metadata.h>
#include <Vyk/Metadata/Model/Orientation.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"

#include <algorithm>

namespace Vyk
{

namespace
{

/// In the order of the EXIF codes, from 1 on.
constexpr ImageOrientation kOrientations[] = {{0, 0, 0}, {0, 1, 0}, {2, 0, 0}, {2, 1, 0},
                                              {1, 0, 1}, {1, 0, 0}, {3, 0, 1}, {3, 0, 0}};

}  // namespace

bool ToImageOrientation(int exifCode, ImageOrientation& orientation)
{
    if (exifCode < 1 || exifCode > static_cast<int>(std::size(kOrientations)))
        return FailFmt("{} - invalid input exif orientation value: {}", VYK_FUNCTION, exifCode);
    // Codes start at 1 and the table at 0, so code 6 reads index 5, which is {1, 0, 0}.
    orientation = kOrientations[exifCode - 1];
    return true;
}

bool FromImageOrientation(const ImageOrientation& orientation, int& exifCode)
{
    const auto found = std::ranges::find(kOrientations, orientation);
    if (found == std::end(kOrientations))
        return FailFmt("{} - unsupported input image orientation", VYK_FUNCTION);
    exifCode = static_cast<int>(found - kOrientations) + 1;
    return true;
}

namespace Metadata
{

namespace
{

std::optional<OrientationType> ReadOrientation(const Metadata& metadata)
{
    const std::optional<TagValue> value = metadata.GetTagItem(TagId::Orientation);
    // A value that is not text counts as no orientation, just like an absent tag.
    const auto* name = value ? std::get_if<std::string>(&*value) : nullptr;
    const std::optional<int> code = name ? ConvertOrientationFromString(*name) : std::nullopt;
    return code ? ExifOrientationValueToOrientationType(*code) : std::nullopt;
}

}  // namespace

std::optional<std::string> GetOutputOrientation(const Metadata& metadata)
{
    const std::optional<OrientationType> orientation = ReadOrientation(metadata);
    if (!orientation) return std::nullopt;
    return OutputOrientationTypeToValueParamString(*orientation);
}

std::optional<int> GetOutputRotation(const Metadata& metadata)
{
    const std::optional<OrientationType> orientation = ReadOrientation(metadata);
    // Turns alone cannot express a mirrored image, so a flipped orientation gives no rotation
    // here.
    if (!orientation || IsOrientationFlipped(*orientation)) return std::nullopt;
    return OrientationTypeToNumberOfClockwiseTurns(*orientation);
}

}  // namespace Metadata

}  // namespace Vyk
