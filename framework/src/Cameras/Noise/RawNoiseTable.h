#pragma once

#include <Vyk/Cameras/Noise/IDenoiseRawCameraBody.h>
#include <Vyk/Metadata/Query/BodyTypes.h>

#include <array>
#include <functional>
#include <map>
#include <string>
#include <vector>

/// The noise of a camera by sensor mode and colour. The only mode of most cameras is "default".
using RawNoiseTable = std::map<std::string, std::array<std::vector<ISONoiseCoeff>, 3>, std::less<>>;

/// Measured or estimated. Empty for a body whose raw files are not supported.
RawNoiseTable BuildRawNoiseTableForBody(BodyType body);
