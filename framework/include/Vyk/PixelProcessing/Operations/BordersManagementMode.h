#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstdint>
#include <iosfwd>

namespace Vyk
{

/// What operations take for the pixels around an image, here with columns a b c at its edge.
enum class BordersManagementMode : std::int32_t
{
    isolatedBorder = 0,
    mirrorBorder = 1,      ///< c b a | a b c
    mirrorAroundEdge = 2,  ///< c b | a b c
    mirrorXTrans = 3,      ///< around the outermost multiples of 3, which keeps the colours of a 6x6 mosaic
    replicateEdgesBorder = 4,  ///< a a | a b c
    loopImage = 5,
    zeroPadding = 6,
    fullPadding = 7,     ///< 255 in every type
    constantBorder = 8,  ///< a value that the caller gives
};

enum class SpatialDirection : std::int32_t
{
    top = 0,
    left = 1,
    bottom = 2,
    right = 3,
};

VYK_API std::ostream& operator<<(std::ostream& stream, const BordersManagementMode& mode);
VYK_API std::ostream& operator<<(std::ostream& stream, const SpatialDirection& direction);

}  // namespace Vyk
