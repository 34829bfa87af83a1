#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstdint>

class VYKExif;
struct VYKICCProfile;

// The functions below answer false, or an empty profile, when the store is null.

/// The embedded profile. The bytes belong to the store: reset the result, don't destroy it.
VYK_API VYKICCProfile VYKExif_GetICCProfileNoCopy(const VYKExif* exif);

/// Marks the image as sRGB, which needs no embedded profile.
VYK_API bool VYKExif_SetICCProfile_sRGB(VYKExif* exif);

/// Embeds a profile. Without bytes the image becomes sRGB and the result is false.
VYK_API bool VYKExif_SetICCProfileOrSRGB(VYKExif* exif, const void* data, std::uint32_t size);

/// Marks the image as Adobe RGB and embeds that profile.
VYK_API bool VYKExif_SetICCProfile_adobeRGB(VYKExif* exif);
