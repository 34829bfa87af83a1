#pragma once

#include <Vyk/Diagnostics/Dumps/DumpManager.h>

#include <set>
#include <string>
#include <vector>

class VYKImage;
class VYKMemoryImage;
class VYKTileImage;

namespace Vyk
{

class PixelData;
class Rect;
class TileImage;

// Write an image for inspection, whatever the selection of the dump manager is. The extension of the file
// name tells the format. The flags are a sum: 2 converts the samples to 8u, 4 writes a file for each plane.

VYK_API bool DumpImage(const PixelData* pixels, const std::string& fileName, int flags);
VYK_API bool DumpImage(const VYKMemoryImage* image, const std::string& fileName, int flags);
VYK_API bool DumpImage(const VYKTileImage* image, const std::string& fileName, int flags);
VYK_API bool DumpImage(const TileImage* image, const std::string& fileName, int flags);

/// A gray image of floats without gaps between the rows.
VYK_API bool DumpImage(const float* data, int width, int height, const std::string& fileName, int flags);

/// Outlines the rectangles in red. Images of four channels are refused.
VYK_API bool DumpImage(const VYKMemoryImage* image, const std::string& fileName,
                       const std::vector<Rect>& rects, int thickness, int flags);

/// Has no use for the flags.
VYK_API bool DumpImage(const VYKImage& image, const std::string& fileName, int flags);

// Hand the image to the callback instead, with the name and the target names.

VYK_API bool DumpImage(const PixelData* pixels, const std::string& name, const DumpCallback& callback,
                       const std::set<std::string>& targetNames);
VYK_API bool DumpImage(const VYKMemoryImage* image, const std::string& name, const DumpCallback& callback,
                       const std::set<std::string>& targetNames);
VYK_API bool DumpImage(const VYKMemoryImage* image, const std::string& name, const std::vector<Rect>& rects,
                       int thickness, const DumpCallback& callback, const std::set<std::string>& targetNames);
VYK_API bool DumpImage(const VYKTileImage* image, const std::string& name, const DumpCallback& callback,
                       const std::set<std::string>& targetNames);
VYK_API bool DumpImage(const TileImage* image, const std::string& name, const DumpCallback& callback,
                       const std::set<std::string>& targetNames);

/// The name of the file for one plane: "-buffer" and the index stand before the extension.
VYK_API std::string GetPlaneDumpFileName(const std::string& fileName, int planeIndex);

}  // namespace Vyk
