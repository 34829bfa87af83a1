/*
 * Writes border modes and directions to a stream as the bare names of their enumerators, for logs
 * and messages. Both operators return the stream, so that output can be chained.
 */
#include <Vyk/PixelProcessing/Operations/BordersManagementMode.h>

#include <ostream>

namespace Vyk
{

std::ostream& operator<<(std::ostream& stream, const BordersManagementMode& mode)
{
    switch (mode)
    {
        case BordersManagementMode::mirrorBorder: return stream << "mirrorBorder";
        case BordersManagementMode::replicateEdgesBorder: return stream << "replicateEdgesBorder";
        case BordersManagementMode::loopImage: return stream << "loopImage";
        case BordersManagementMode::zeroPadding: return stream << "zeroPadding";
        // A value without a case above still prints something and does not throw, so logging
        // cannot fail on it.
        default: return stream << "unknown";
    }
}

std::ostream& operator<<(std::ostream& stream, const SpatialDirection& direction)
{
    switch (direction)
    {
        case SpatialDirection::top: return stream << "top";
        case SpatialDirection::left: return stream << "left";
        case SpatialDirection::bottom: return stream << "bottom";
        case SpatialDirection::right: return stream << "right";
        default: return stream << "unknown";
    }
}

}  // namespace Vyk
