#pragma once

#include <Vyk/Metadata/Query/LoadSaveOptions.h>

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

class Testable;
class VYKImage;
class VYKImageInfo;
enum VYKImageFormats : std::int32_t;

// The image files that another file lists. Their paths are UTF-8.

namespace Vyk
{

/// Empty, with a logged error, for a file that lists others itself: such files could form a loop.
std::optional<VYKImageFormats> FindListedFormat(const std::string& path);

// These log why they fail.

bool LoadListedImageInfo(VYKImageInfo& info, const std::string& path);

/// Whether the images fit into memory together.
bool AreAcceptableListedImages(const std::vector<std::string>& paths);

/// Gray images stay gray, and mosaics stay whole.
bool LoadListedImage(VYKImage& image, const std::string& path, ConvertTo16s convertTo16s,
                     const Testable* cancel);

}  // namespace Vyk
