#pragma once

#include "Platform/JpegDifferences.h"

#include <cstdint>
#include <span>
#include <vector>

class Testable;
class VYKExif;
class VYKImage;

namespace Vyk
{

/// The codes of images of 12 or 14 bits.
enum class NefCodes
{
    Lossy,
    LossyAfterSplit,  ///< from a row on that the maker note tells
    Lossless,
};
std::vector<DifferenceCode> MakeNefCodes(NefCodes codes, unsigned int bitsPerSample);

/// Decodes the compressed samples of Nikon's files, with the curve that the maker note holds. False when
/// cancelled, or with a logged error. Throws std::runtime_error for damaged data.
bool DecodeNefSamples(std::span<const std::uint8_t> data, const VYKExif& exif, bool isMakerNoteLittleEndian,
                      unsigned int bitsPerSample, VYKImage& image, const Testable* cancel);

}  // namespace Vyk
