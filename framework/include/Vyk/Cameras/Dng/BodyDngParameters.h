#pragma once

#include <Vyk/Cameras/Dng/DngParameters.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Query/LensType.h>

#include <cstdint>
#include <string>

namespace Vyk
{

/// Whether the body is one of the built-in ones that DNG files can be made for.
VYK_API bool HasBodyDNGParams(BodyType body);

/// Asks the body, which may come from a file. Empty for a body without parameters, and while there is no
/// framework.
VYK_API TagDNGParams GetDNGParamsForBody(BodyType body);

/// How DNG files name the camera; some phones have a name for each of theirs. Empty for a body without
/// parameters.
VYK_API std::string GetBodyUniqueName(BodyType body, LensType lens);

/// The white level of the image once its samples are scaled to 15 bits and have lost their black level. A
/// failure is logged and leaves the level as it was.
VYK_API bool GetAdobeWhiteLevelFromCalibration(const VYKExif& exif, BodyType body, std::int16_t& whiteLevel);

}  // namespace Vyk
