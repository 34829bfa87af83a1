#pragma once

#include "Support/RawPixels.h"

#include <string>

// How cameras compress their samples.

namespace VykTest
{

/// For samples of 12 bits.
std::string EncodeOlympus(const Mosaic& mosaic);

}  // namespace VykTest
