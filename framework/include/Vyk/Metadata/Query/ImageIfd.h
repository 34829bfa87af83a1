#pragma once

#include <Vyk/Metadata/Exif/PropertyId.h>

#include <cstdint>
#include <optional>

class VYKExif;

/// The images of a TIFF-based file.
enum class IFDImageType : std::int32_t
{
    Main = 0,
    Screennail = 1,  ///< the largest preview
    Thumbnail = 2,   ///< the smallest preview
};

/// The directory that describes the image; empty when there is none.
VYK_API std::optional<VYKPropertyID> FindImageIFD(const VYKExif& exif, IFDImageType type);

/// Without a main image the path stays as it is.
VYK_API bool GetMainImageIFD(const VYKExif& exif, VYKPropertyID& path);
