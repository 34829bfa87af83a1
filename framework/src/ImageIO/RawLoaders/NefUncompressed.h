#pragma once

#include "ImageIO/RawLoaders/PackedSamples.h"

class VYKExif;

namespace Vyk
{

/// How the uncompressed samples of a file of Nikon lie in so many bytes.
SamplePacking FindNefPacking(const VYKExif& exif, int nefCompression, const VYKImage& image,
                             std::uint64_t byteCount);

}  // namespace Vyk
