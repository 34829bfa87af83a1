#pragma once

#include <Vyk/Foundation/Geometry/Point.h>
#include <Vyk/Foundation/Geometry/Size.h>

#include <cstdint>
#include <span>

class Testable;
class VYKImage;

namespace Vyk
{

/// The order in which the samples of a sensor are stored.
struct StoredSensor
{
    Size size;

    /// Columns and rows before the image.
    Point2D_T<int> origin{};

    // Vertical slices, each from top to bottom: so many of one width, then the last one. Without them, rows.

    int sliceCount = 0;
    int sliceWidth = 0;
    int lastSliceWidth = 0;
};

/// Decodes a mosaic that is stored as lossless JPEG data. False when cancelled, or with a logged error.
/// Throws std::runtime_error for damaged data.
bool DecodeLosslessMosaic(std::span<const std::uint8_t> data, StoredSensor sensor, VYKImage& image,
                          const Testable* cancel);

}  // namespace Vyk
