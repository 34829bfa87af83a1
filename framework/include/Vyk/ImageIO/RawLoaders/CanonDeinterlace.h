#pragma once

#include <Vyk/Foundation/Export.h>

class VYKImage;

namespace Canon
{

/// Splits a mosaic of 16-bit samples into four planes, as the Bayer grid in its properties says.
///
/// A destination without pixels gets half the size, rounded down; one that has pixels must be four planes of
/// 16 bits and no larger than that. Unless the properties are copied, it shares those of the source.
VYK_API bool RawDesinterlace(const VYKImage* source, VYKImage* destination, bool copyExif);

}  // namespace Canon
