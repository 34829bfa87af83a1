#pragma once

#include <cstdint>
#include <vector>

namespace Vyk
{

using ByteBuffer = std::vector<std::uint8_t>;

}  // namespace Vyk
