#pragma once

#include <Vyk/ImageIO/ImageStatus.h>

#include <cstdint>
#include <memory>
#include <string>

class VYKExif;
class VYKImage;
class VYKImageLocal;

namespace Vyk
{

class Dictionary;
class Image;
class ProgressBlock;

/// Copies the pixels into planes that the savers take. Those that a load has turned upright are turned back
/// where the metadata of the file would turn them again. The status may be null; the texts tell in it that
/// the image has no pixels, or that they could not be copied.
bool CopyImageForSaving(const Image& image, const VYKExif& file, std::unique_ptr<VYKImage>& copy,
                        ImageStatus* status, ProgressBlock& block, const std::string& noPixelsText,
                        const std::string& copyFailedText);

/// The image itself if its pixels can be viewed as PixelData, or a black copy of its full size onto which
/// those that there are were put. Null, after a message, for an image without pixels.
const VYKImage* GetWholeImage(const VYKImage& image, VYKImageLocal& copy);

/// What the pixels take without compression.
std::uint64_t GetPixelBytes(const VYKImage& image);

/// False unless the options ask for compression.
bool GetTiffCompressionOption(const Dictionary& options);

}  // namespace Vyk
