#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstdint>
#include <span>

class Testable;
class VYKExif;
class VYKImage;

/// What the rows of uncompressed samples in Nikon's files are aligned to, in bytes; 0 for nothing.
VYK_API unsigned int GetRowAlignment(const VYKExif& exif);

/// Fills the image with samples of 14 bits, the lowest bit first, in rows that are padded to 16 bytes.
VYK_API bool DecodePacked14Bits(VYKImage& image, std::span<const std::uint8_t> data, const Testable* cancel);
