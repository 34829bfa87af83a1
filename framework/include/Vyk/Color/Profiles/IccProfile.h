#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstdint>
#include <optional>

class VYKExif;
class VYKStream;

/// The bytes of an ICC profile. They come from malloc, unless VYKICCProfile_Set adopted them.
struct VYKICCProfile
{
    std::uint64_t size = 0;
    void* data = nullptr;
};

// The functions below answer false when a pointer is null.

/// False, with an empty target, when the source is empty.
VYK_API bool VYKICCProfile_Copy(const VYKICCProfile* source, VYKICCProfile* target);

/// Frees the bytes.
VYK_API bool VYKICCProfile_Destroy(VYKICCProfile* profile);

/// Forgets the bytes without freeing them.
VYK_API bool VYKICCProfile_Reset(VYKICCProfile* profile);

/// Reads the whole stream, which must stand at its start.
VYK_API bool VYKICCProfile_Load(VYKICCProfile* profile, VYKStream* stream);
VYK_API bool VYKICCProfile_Load(VYKICCProfile* profile, const char* path);
VYK_API bool VYKICCProfile_Save(const VYKICCProfile* profile, const char* path);

/// Copies the bytes or adopts the pointer. True when bytes were copied.
VYK_API bool VYKICCProfile_Set(VYKICCProfile* profile, const void* data, std::uint64_t size, bool copy);

/// Value of the EXIF tag ColorSpace.
enum class ExifColorSpace : std::uint16_t
{
    sRGB = 1,
    AdobeRGB = 2,
    WideGamutRGB = 0xFFFD,
    ICCProfile = 0xFFFE,
    Uncalibrated = 0xFFFF,
};

/// Empty for an image without the tag, or with an unknown value, which is logged.
VYK_API std::optional<ExifColorSpace> GetExifColorspace(const VYKExif& exif);
