#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstdint>
#include <iosfwd>

namespace Vyk
{

class ImageOrientation;
class XmpMeta;

}  // namespace Vyk

namespace Vyk::XmpHelpers
{

enum class ColorLabel : std::int32_t
{
    None,
    Red,
    Yellow,
    Green,
    Blue,
    Purple,
};

VYK_API std::ostream& operator<<(std::ostream& stream, const ColorLabel& label);

/// None also for a label that is no colour.
VYK_API ColorLabel GetColorLabel(const XmpMeta& packet);
VYK_API bool SetColorLabel(XmpMeta& packet, ColorLabel label);

/// 0 for an image without rating.
VYK_API int GetRating(const XmpMeta& packet);

/// From -1, rejected, to 5 stars.
VYK_API bool SetRating(XmpMeta& packet, int rating);

VYK_API ImageOrientation GetOrientation(const XmpMeta& packet);
VYK_API bool SetOrientation(XmpMeta& packet, ImageOrientation orientation);

// The settings of a raw converter.

VYK_API bool RemoveCameraRawSettings(XmpMeta& packet);

/// Tells raw converters not to apply the settings again. False when the packet has none.
VYK_API bool MarkRawCorrectionsAsApplied(XmpMeta& packet);

}  // namespace Vyk::XmpHelpers
