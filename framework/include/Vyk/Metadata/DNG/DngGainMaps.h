#pragma once

#include <Vyk/Metadata/DNG/DngOpcodes.h>

#include <vector>

namespace Vyk
{

// The gains of a mosaic that correct its lens shading: a map for each site of the 2x2 cell, row by row, or
// one for all. Empty, with a logged message, for maps of another kind.

VYK_API std::vector<DngOpcodes::GainMap> GetDNGGainMapAtLocation(const DngPropertyID& dng,
                                                                 const DngOpcodes::OpcodeTagId& location);

/// Also tells which list they come from.
VYK_API std::vector<DngOpcodes::GainMap> GetDNGGainMap(const DngPropertyID& dng,
                                                       DngOpcodes::OpcodeTagId& location);

}  // namespace Vyk
