#pragma once

#include <Vyk/Foundation/Errors/StatusTemplate.h>
#include <Vyk/Foundation/Export.h>

#include <cstdint>
#include <iosfwd>

namespace Vyk
{

/// Why loading or saving an image failed.
enum class ImageStatusCode : std::int32_t
{
    NoError = 0,
    LoadInfoError = 1,
    LoadImageError = 2,
    LoadExifError = 3,
    LoadCancelled = 4,
    LoadPreviewError = 5,
    LoadThumbnailError = 6,
    SaveImageError = 7,
    PixelFormatError = 8,
    InternalError = 9,
};

/// The name of the code.
VYK_API std::ostream& operator<<(std::ostream& stream, const ImageStatusCode& code);

/// The load and save functions change it only when they fail. They take null too.
using ImageStatus = StatusTemplate<ImageStatusCode>;

}  // namespace Vyk
