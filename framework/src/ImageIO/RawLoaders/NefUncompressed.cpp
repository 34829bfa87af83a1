/*
 * Works out how uncompressed or packed Nikon rows lie in the data, above all how many bytes of
 * padding follow each row. FindNefPacking derives a layout from the metadata and the size of the
 * data and leaves the unpacking to its caller, while DecodePackedRows assumes the lowest bit first
 * and unpacks at once.
 */
#include "ImageIO/RawLoaders/NefUncompressed.h"

#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/ImageIO/RawLoaders/NefUncompressed.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Query/BodyTypes.h>

#include "ImageIO/RawLoaders/RawRows.h"
#include "Metadata/Exif/TagPaths.h"

#include <algorithm>
#include <string>

namespace
{

using Order = Vyk::SamplePacking::Order;

constexpr unsigned int kAlignment = 16;

/// These programs write the files of a D100 anew, without padding.
bool IsWrittenByProgram(const VYKExif& exif)
{
    const auto software = exif.GetTagValueIfPresent<std::string>(Tags::kSoftware).value_or("");
    return software.starts_with("Nikon Capture Editor") || software.starts_with("Capture NX");
}

}  // namespace

// Gives the alignment in bytes, or 0 for rows without padding, which is also the answer for bodies
// not listed.
unsigned int GetRowAlignment(const VYKExif& exif)
{
    switch (GetBodyType(&exif))
    {
        case NikonD100: return IsWrittenByProgram(exif) ? 0 : kAlignment;
        case NikonD5:
        case NikonD500:
        case NikonZ6:
        case NikonD6:
        case NikonZ5:
        case NikonZ6II: return kAlignment;
        default: return 0;
    }
}

bool DecodePacked14Bits(VYKImage& image, std::span<const std::uint8_t> data, const Testable* cancel)
{
    return Vyk::DecodePackedRows(image, data, 14, cancel);
}

namespace Vyk
{

bool DecodePackedRows(VYKImage& image, std::span<const std::uint8_t> data, int bits, const Testable* cancel)
{
    SamplePacking packing{.bits = bits, .order = Order::LowestBitFirst};
    const std::uint64_t rowBits = GetPackedRowSize(packing, image.GetWidth());
    // Rows are padded only if the data does not fit them exactly. A row of 1400 bits has 175 bytes
    // and gets 1 more to reach 176; the outer remainder turns 16 into 0 for rows that are already
    // aligned.
    if (8 * data.size() != rowBits * image.GetHeight())
        packing.rowPadding = (kAlignment - rowBits / 8 % kAlignment) % kAlignment;
    // Rows must end on a whole byte, and the size is checked with the padding included before
    // anything is unpacked.
    return IsRawImage(image) && rowBits % 8 == 0 && HoldsAllSamples(data, packing, image) &&
           UnpackSamples(data, packing, image, cancel);
}

SamplePacking FindNefPacking(const VYKExif& exif, int nefCompression, const VYKImage& image,
                             std::uint64_t byteCount, unsigned int toldBits)
{
    constexpr int kSamplesWithGaps = 2;
    constexpr int kSamplesInWords = 5;
    constexpr int kSamplesInPairs = 6;
    constexpr int kPackedBits = 12;
    SamplePacking packing{.bits = GetBitsPerSample(image, byteCount, toldBits)};
    // The Coolpix cameras, such as the E8800.
    packing.hasFields = exif.GetTagValueIfPresent<std::string>(Tags::kModel).value_or("").starts_with('E');
    if (packing.bits == kPackedBits && nefCompression == kSamplesInWords)
        packing.order = Order::HighestBitFirstInWords;
    else if (packing.bits == kPackedBits && nefCompression == kSamplesInPairs)
        packing.order = Order::LowestBitFirst;
    else if (nefCompression == kSamplesWithGaps)
    {
        // Some files have none, whatever their maker note says.
        packing.hasGaps = true;
        // The gaps are assumed first so that GetPackedRowSize counts them, and are kept only if
        // the data has room for rows of that size.
        packing.hasGaps = GetPackedRowSize(packing, image.GetWidth()) * image.GetHeight() <= 8 * byteCount;
    }

    // What is left of the data, divided among the rows.
    const std::uint64_t rowSize = byteCount / image.GetHeight();
    const std::uint64_t usedSize = GetPackedRowSize(packing, image.GetWidth()) / 8;
    // The first comparison of sizes keeps the unsigned difference from wrapping. A surplus of 10
    // bytes in each row becomes the padding, one of 40 is cut to 15, since padding is always
    // shorter than the alignment.
    if (const unsigned int alignment = GetRowAlignment(exif); alignment > 0 && rowSize > usedSize)
        packing.rowPadding = std::min<std::uint64_t>(rowSize - usedSize, alignment - 1);
    return packing;
}

}  // namespace Vyk
