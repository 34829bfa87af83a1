#pragma once

#include <Vyk/Cameras/Dng/DngParameters.h>
#include <Vyk/Metadata/Query/BodyTypes.h>

#include <string>

/// Whether the database describes the body to DNG files.
bool BodyTypeHasDNGParams(BodyType body);

/// Empty for a body that the database doesn't have.
TagDNGParams BuildTagDNGParamsForBody(BodyType body);

/// The body whose DNG files name it so, letter by letter; UnknownOrUndefined for other texts.
BodyType GetBodyTypeFromUniqueCameraModel(const std::string& model);
