#pragma once

#include "Metadata/Exif/TagPaths.h"

#include <cstdint>

class VYKExif;
enum BodyType : std::int32_t;

namespace Vyk
{

/// Where the files that the framework saves describe their main image.
inline constexpr VYKPropertyID kSavedDngImageDirectory = Tags::kSubIfds + 0;

/// Gives a DNG file what a converter must know of the camera: its names, colours and
/// white balance. False, without a change, for a body without DNG parameters.
bool SetDNGTagsBodies(const VYKExif& exif, BodyType body, VYKExif& file);

}  // namespace Vyk
