#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstdint>
#include <memory>

class VYKExifLoader;
class VYKImageLoader;
class VYKImageSaver;
enum VYKImageFormats : std::int32_t;

// A new loader or saver of the format; null, with a logged error, for a format without one.

VYK_API std::unique_ptr<VYKImageLoader> GetVYKImageLoaderInstance(VYKImageFormats format);
VYK_API std::unique_ptr<VYKImageSaver> GetVYKImageSaverInstance(VYKImageFormats format);
VYK_API std::unique_ptr<VYKExifLoader> GetVYKExifLoaderInstance_Legacy(VYKImageFormats format);
