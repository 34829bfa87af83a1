#pragma once

#include "ImageIO/RawLoaders/PackedSamples.h"

class VYKExif;

namespace Vyk
{

/// How the uncompressed samples of a file of Nikon, which tells how many bits each has, lie in so many bytes.
SamplePacking FindNefPacking(const VYKExif& exif, int nefCompression, const VYKImage& image,
                             std::uint64_t byteCount, unsigned int toldBits);

}  // namespace Vyk
