#pragma once

#include <Vyk/Metadata/Exif/BlackLevels.h>

#include <cstdint>
#include <optional>
#include <vector>

enum BodyType : std::int32_t;

namespace Vyk
{

class DngPropertyID;
enum class DngTag : std::int32_t;

// Empty, with a logged error, for levels that don't fit the kind of image. Without the tag, they are 0.

/// Needs the private tags that tell the layout of a mosaic.
VYK_API std::optional<BlackLevels> GetDNGBlackLevel(const DngPropertyID& dng);
VYK_API std::optional<XtransBlackLevels> GetDNGXtransBlackLevel(const DngPropertyID& dng);

/// Of a linear DNG, on the scale of 15 bits. False, with a logged error, for another image.
VYK_API bool GetLinearDNGBlackLevel(const DngPropertyID& dng, BodyType body, RGBChannel channel,
                                    std::int16_t& level);

/// What each column (BlackLevelDeltaH) or row (BlackLevelDeltaV) adds to the black level; empty for a file
/// without the tag.
VYK_API bool GetDNGDeltaBlackLevels(const DngPropertyID& dng, DngTag tag, std::vector<float>& deltas);

}  // namespace Vyk
