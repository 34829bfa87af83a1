#pragma once

#include <Vyk/Foundation/Export.h>

#include <vector>

struct NoiseData;

namespace Vyk
{

class DngPropertyID;

/// Appends the noise of each colour, or of all colours together. False, with a logged error, for a file that
/// does not tell.
VYK_API bool GetDNGNoiseProfile(const DngPropertyID& dng, std::vector<NoiseData>& profile);

}  // namespace Vyk
