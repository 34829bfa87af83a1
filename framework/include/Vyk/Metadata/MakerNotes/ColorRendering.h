#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstdint>
#include <optional>

/// Numbers of the picture styles that cameras and the framework offer.
enum ColorRenderingType : std::int32_t
{
};

namespace Vyk::Metadata
{
class Metadata;
}

/// The style that the camera was set to. Needs the framework object.
VYK_API std::optional<ColorRenderingType> GetNativeCameraRendering(const Vyk::Metadata::Metadata& metadata);

VYK_API bool IsBlackAndWhite(ColorRenderingType type);

/// Also true for styles that tint a gray image.
VYK_API bool IsMonochromatic(ColorRenderingType type);

/// Whether the style is one of the framework's own.
VYK_API bool IsVykLook(ColorRenderingType type);
