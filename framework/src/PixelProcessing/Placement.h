#pragma once

#include <cstdint>

class VYKBuffer;

namespace Vyk
{

class PixelData;

/// How what is written lies in memory to what is read, the harmless ways first.
enum class Placement
{
    Apart,
    Same,       ///< a sample replaces itself
    Exchanged,  ///< a pixel replaces itself, but its channels change places: it must be read whole first
    Behind,     ///< a sample replaces itself or what was read before it, when all are read in their order
    Shifted,    ///< a sample may replace one that is still to be read
};

/// The memory of one plane.
struct PlaneExtent
{
    const void* first;
    std::int64_t pixelSize;  ///< bytes
    std::int64_t width;
    std::int64_t height;
    std::int64_t step;  ///< bytes from one row to the next
};

Placement GetPlacement(const PlaneExtent& written, const PlaneExtent& read);

/// The worst placement among their planes. Apart for invalid images.
Placement GetPlacement(const PixelData& output, const PixelData& input);
Placement GetPlacement(const VYKBuffer& output, const VYKBuffer& input);

/// Whether they have no sample in common.
template <class Pixels>
bool AreApart(const Pixels& first, const Pixels& second)
{
    return GetPlacement(first, second) == Placement::Apart;
}

}  // namespace Vyk
