#pragma once

#include <cstdint>
#include <span>

class Testable;
class VYKImage;

namespace Vyk
{

/// How samples of up to 16 bits lie one behind the other.
struct SamplePacking
{
    enum class Order
    {
        HighestBitFirst,
        HighestBitFirstInWords,  ///< of 32 bits, little-endian
        LowestBitFirst,
    };

    int bits = 0;
    Order order = Order::HighestBitFirst;
    int unusedBits = 0;            ///< after each sample
    bool hasGaps = false;          ///< a byte after every ten samples
    std::uint64_t rowPadding = 0;  ///< bytes after each row
    bool hasFields = false;        ///< every second row comes after all others
};

/// How many bits each sample has when the image fills the bytes: at most 16. 0 when they are fewer than
/// the file tells: then it lacks samples, or they are compressed.
int GetBitsPerSample(const VYKImage& image, std::uint64_t byteCount, unsigned int toldBits = 0);

/// Bits from the start of a row to that of the next one.
std::uint64_t GetPackedRowSize(const SamplePacking& packing, int width);

/// Whether the data is long enough for all samples of the image. Logs an error when it is not.
bool HoldsAllSamples(std::span<const std::uint8_t> data, const SamplePacking& packing, const VYKImage& image);

/// Fills the image, on all processors. Samples that the data does not hold become 0. False when cancelled, or
/// with a logged error for samples without bits.
bool UnpackSamples(std::span<const std::uint8_t> data, const SamplePacking& packing, VYKImage& image,
                   const Testable* cancel);

}  // namespace Vyk
