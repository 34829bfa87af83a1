#pragma once

#include <Vyk/Foundation/Samples/SampleFormat.h>

class VYKImage;
class VYKTileImage;

namespace Vyk
{

class Rect;
class Region;

/// Creates an image of the same size that holds the region's pixels and is black elsewhere. With a rectangle
/// it has memory for that part only. The function's name goes into the messages.
bool CopyRegion(const VYKTileImage& tiles, const Region& region, const Rect* validRect, SampleLayout layout,
                VYKImage& copy, const char* function);

}  // namespace Vyk
