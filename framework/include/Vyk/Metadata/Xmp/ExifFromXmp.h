#pragma once

#include <Vyk/Foundation/Export.h>

namespace Vyk
{
class Exif;
}

namespace Vyk::XmpHelpers
{

/// Fills the EXIF of an image that has none from its XMP packet. The profile may be null; the width and the
/// height given here win over those of the packet.
VYK_API bool CreateFakeExifFromBuffer(const char* packet, unsigned int packetSize, const void* iccProfile,
                                      unsigned int iccProfileSize, unsigned int width, unsigned int height,
                                      Exif& exif);

}  // namespace Vyk::XmpHelpers
