#pragma once

#include "ImageIO/RawLoaders/PackedSamples.h"

class VYKExif;

namespace Vyk
{

/// Fills the image with samples whose lowest bit comes first. Rows are padded to 16 bytes, if at all.
bool DecodePackedRows(VYKImage& image, std::span<const std::uint8_t> data, int bits, const Testable* cancel);

/// How the uncompressed samples of a file of Nikon, which tells how many bits each has, lie in so many bytes.
SamplePacking FindNefPacking(const VYKExif& exif, int nefCompression, const VYKImage& image,
                             std::uint64_t byteCount, unsigned int toldBits);

}  // namespace Vyk
