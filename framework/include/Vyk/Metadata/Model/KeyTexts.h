#pragma once

#include <Vyk/Metadata/Model/TagId.h>
#include <Vyk/Metadata/Model/TagValue.h>

#include <optional>
#include <string>

enum class WBMode : std::int32_t;

namespace Vyk
{

// The names that the host sees in place of the codes of EXIF and XMP. A code without a name gives no text.

VYK_API std::optional<std::string> ConvertExposureProgramToString(int code);
VYK_API std::optional<std::string> ConvertFlashToString(int code);
VYK_API std::optional<std::string> ConvertMeteringModeToString(int code);
VYK_API std::optional<std::string> ConvertOrientationToString(int code);
VYK_API std::optional<std::string> ConvertResolutionUnitToString(int code);

/// Empty text for an unknown mode.
VYK_API std::optional<std::string> ConvertWBModeToString(WBMode mode);

/// The colour space of the EXIF tag ColorSpace.
VYK_API std::optional<std::string> ConvertColorSpaceToString(int code);

VYK_API std::optional<int> ConvertFlashFromString(const std::string& name);
VYK_API std::optional<int> ConvertMeteringModeFromString(const std::string& name);
VYK_API std::optional<int> ConvertOrientationFromString(const std::string& name);

/// 0, with a logged warning, for an unknown name.
VYK_API int ConvertExposureFromString(const std::string& name);

}  // namespace Vyk

namespace Vyk::Metadata
{

/// Throws std::runtime_error for a tag that has no names.
VYK_API std::optional<std::string> ConvertKeyTagValueToString(TagId tag, int code);

/// Empty for a code that EXIF does not know.
VYK_API std::optional<ExposureProgram> ConvertExifExposureProgramValue(int code);

/// From -1, rejected, to 5 stars.
VYK_API bool IsRatingValueValid(int rating);

}  // namespace Vyk::Metadata
