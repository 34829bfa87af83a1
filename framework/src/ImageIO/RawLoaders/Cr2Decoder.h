#pragma once

#include <Vyk/Metadata/Exif/PropertyId.h>

class Testable;
class VYKExif;
class VYKImage;
class VYKStream;

namespace Vyk
{

/// Decodes the mosaic that the directory of a CR2 file describes. False when cancelled, or with a logged
/// error. Throws std::runtime_error for damaged data.
bool DecodeCr2Samples(VYKStream& stream, const VYKExif& exif, const VYKPropertyID& directory, VYKImage& image,
                      const Testable* cancel);

}  // namespace Vyk
