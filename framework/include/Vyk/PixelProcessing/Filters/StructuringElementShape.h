#pragma once

#include <cstdint>

namespace Vyk
{

/// The neighbours that a morphological operation looks at.
enum class StructuringElementShape : std::int32_t
{
    Cross3x3 = 0,   ///< whatever size is asked for
    Square3x3 = 1,  ///< whatever size is asked for
    Rectangle = 2,
    Disc = 3,  ///< in a square
};

}  // namespace Vyk
