#pragma once

#include <Vyk/Foundation/Export.h>

namespace Vyk
{

class PixelData;

namespace ip_ipp
{

/// Copies between images of the same type, layout and size.
VYK_API bool CopyPixelData(const PixelData& source, PixelData& destination);

/// Sets every sample to zero.
VYK_API bool ClearPixelData(PixelData& pixelData);

}  // namespace ip_ipp

namespace ip_cpp
{

/// Copies between images of the same type, layout and size; converts a smaller source into the top left
/// corner.
VYK_API bool CopyPixelData(const PixelData& source, PixelData& destination);

/// Sets every sample to zero.
VYK_API bool ClearPixelData(PixelData& pixelData);

}  // namespace ip_cpp

/// Copies the source to a position that may lie partly or wholly outside the destination.
VYK_API bool PastePixelData(PixelData& destination, const PixelData& source, int x, int y);

}  // namespace Vyk
