/*
 * Decodes Nikon raw samples by the route that the metadata and the size of the data call for.
 * OnLoadNativeChannels finds the directory of the mosaic, DescribeSamples gathers what the tags
 * say, and Decode picks between TICO data, uncompressed samples, packed rows and Huffman codes. A
 * step that fails ends the load with false. Conversion to 16s comes last and only on request, when
 * the image is already filled.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Foundation/Threads/ThreadPool.h>
#include <Vyk/ImageIO/RawLoaders/NefUncompressed.h>
#include <Vyk/ImageIO/RawLoaders/TicoPayload.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>
#include <Vyk/PixelProcessing/Conversion/DepthConversion.h>

#include "Foundation/Errors/ExceptionBarrier.h"
#include "Foundation/Log/FrameworkLog.h"
#include "ImageIO/RawLoaders/NefHuffman.h"
#include "ImageIO/RawLoaders/NefUncompressed.h"
#include "ImageIO/RawLoaders/RawData.h"
#include "ImageIO/RawLoaders/RawLoaders.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Loaders/NefExifLoader.h"
#include "Metadata/Tiff/PixelTags.h"
#include "Metadata/Tiff/TiffValues.h"
#include "Platform/TicoDecoder.h"

#include <algorithm>

namespace
{

constexpr int kSmallRaw = 8;

// Gives false, so that a failed step can be written as "step || Fail(text)".
bool Fail(const char* text)
{
    return Vyk::FailFmt("{}: {}", "`anonymous-namespace'::VYKImageLoader_NEF_optim_Load", text);
}

/// What the metadata tells of the samples.
struct Samples
{
    VYKPropertyID directory;
    unsigned int bits;
    // Is 0 where the maker note gives none. Decode then treats it like 10 and looks at the data
    // itself.
    int nefCompression;
    bool isCompressed;
    bool isMakerNoteLittleEndian;
    bool hasSwappedBytes;  ///< in words of 16 bits
};

/// Some files say that they are compressed although their maker note knows better.
bool IsCompressed(unsigned int compression, int nefCompression)
{
    constexpr unsigned int kNikonCompressed = 34713;
    constexpr int kUncompressed[] = {2, 5, 6};
    // The maker note wins: 34713 together with 5 counts as uncompressed, together with 0 as
    // compressed.
    return std::ranges::find(kUncompressed, nefCompression) == std::end(kUncompressed) &&
           compression == kNikonCompressed;
}

/// Empty, with a logged error, for a file that cannot be decoded.
std::optional<Samples> DescribeSamples(const VYKExif& exif, const VYKPropertyID& directory)
{
    constexpr int kSwappedPrecision = 14;
    constexpr int kMakerNoteTags[] = {Tags::Nikon::kShootingData.GetTag(),
                                      Tags::Nikon::kCompression.GetTag()};
    const auto fail = [](const char* text) {
        Fail(text);
        return std::nullopt;
    };
    const auto byteOrder = exif.GetTagValueIfPresent<unsigned int>(Tags::kParsedMakerNoteByteOrder);
    if (!byteOrder) return fail("Cannot read MakerNoteByteOrder tag.");
    const auto bits = exif.GetTagValueIfPresent<unsigned int>(directory + TagNumber::kBitsPerSample);
    if (!bits) return fail("Cannot read BitPerSample tag.");
    const auto compression = exif.GetTagValueIfPresent<unsigned int>(directory + TagNumber::kCompression);
    if (!compression) return fail("Cannot read Compression tag.");
    // Damage has to be found before the maker note's compression is read, as the fallback to 0
    // would pass for a real answer.
    if (HasDamagedTags(exif, Vyk::kMakerNoteDirectory, kMakerNoteTags)) return std::nullopt;
    const int nefCompression = NEF::GetNefCompression(exif).value_or(0);
    if (nefCompression == kSmallRaw) return fail("sRaw format is not supported.");
    // Only a mosaic that repeats after two columns and two rows is accepted; a pattern size that
    // cannot be read is refused as well.
    if (NEF::GetCFAPatternDim(exif, directory) != std::pair(2, 2))
        return fail("Failed to get CFA pattern dim.");
    const auto precision = exif.GetTagValueIfPresent<int>(Tags::kVykPrecision);
    if (!precision) return fail("Failed to read RawNativePrecision tag.");

    Samples samples{directory,
                    *bits,
                    nefCompression,
                    IsCompressed(*compression, nefCompression),
                    *byteOrder == kTiffLittleEndian,
                    false};
    // Set afterwards because it depends on isCompressed. All three conditions must hold: 14 bits
    // of precision, no compression and a little-endian maker note.
    samples.hasSwappedBytes =
        *precision == kSwappedPrecision && !samples.isCompressed && samples.isMakerNoteLittleEndian;
    return samples;
}

void SwapBytes(std::span<std::uint8_t> data)
{
    // Comparing i + 1 with the size keeps an empty span out of the loop and leaves an odd last
    // byte as it is: 1, 2, 3 becomes 2, 1, 3.
    for (std::size_t i = 0; i + 1 < data.size(); i += 2)
        std::swap(data[i], data[i + 1]);
}

bool DecodeTico(std::span<const std::uint8_t> data, VYKImage& image)
{
    if (!Vyk::HasTicoDecoder()) Fail("No TICO decoder in this build.");
    return DecodeIpxData(data, image) || Fail("Failed to decode IPX data.");
}

bool Decode(std::span<std::uint8_t> data, const Samples& samples, const VYKExif& exif, VYKImage& image,
            const Testable* cancel)
{
    constexpr int kPacked12Bits = 9;
    const bool isAnyForm = samples.nefCompression == 0 || samples.nefCompression == 10;
    // Gives 12 for form 9, 14 for forms 0 and 10, and 0 for the others, which skips the test for
    // packed rows below.
    const int packedBits = samples.nefCompression == kPacked12Bits ? 12 : isAnyForm ? 14 : 0;
    // Must precede the test for compression, because for these forms the data itself shows whether
    // it is IPX.
    if (isAnyForm && IsIpxData(data)) return DecodeTico(data, image);
    if (!samples.isCompressed)
    {
        // Changes the caller's buffer in place, so it may run only once for the same data.
        if (samples.hasSwappedBytes) SwapBytes(data);
        const auto packing =
            Vyk::FindNefPacking(exif, samples.nefCompression, image, data.size(), samples.bits);
        return Vyk::UnpackSamples(data, packing, image, cancel) ||
               Fail("Failed to decode uncompressed data.");
    }
    // The tags call these samples compressed, but a size that yields exactly the expected depth
    // shows that they are merely packed. Otherwise they go on to the Huffman decoder.
    if (packedBits > 0 && Vyk::GetBitsPerSample(image, data.size()) == packedBits)
        return Vyk::DecodePackedRows(image, data, packedBits, cancel) ||
               Fail("Failed to decode packed data.");
    const auto decode = [&] {
        return Vyk::DecodeNefSamples(data, exif, samples.isMakerNoteLittleEndian, samples.bits, image,
                                     cancel);
    };
    // DecodeNefSamples throws for damaged data. The barrier turns that into an empty result, which
    // counts as false here.
    return Vyk::CallAndLogExceptions("DecodeNefSamples", decode).value_or(false) ||
           Fail("Failed to decode compressed data.");
}

}  // namespace

bool VYKImageLoader_NEF::OnLoadNativeChannels(VYKImage& image, VYKStream& stream, const VYKExif& exif,
                                              ConvertTo16s convertTo16s, const Testable* cancel)
{
    // Tested before anything is read, so a missing pool leaves stream and image untouched.
    if (!Vyk::ThreadPool::ExecutionThreadPool())
        return Vyk::FailFmt("{}:{} thread pool does not exist! cannot complete operation",
                            "VYKImageLoader_NEF::OnLoadNativeChannels", __LINE__);
    const auto directory = FindMosaic(exif);
    const auto samples = directory ? DescribeSamples(exif, *directory) : std::nullopt;
    // Samples are empty whenever the directory is, so this one test also covers the use of
    // *directory.
    const auto data = samples ? Vyk::ReadPixelData(stream, exif, *directory, image, cancel) : std::nullopt;
    return data && Decode(data->GetBytes(), *samples, exif, image, cancel) &&
           (convertTo16s == ConvertTo16s::No || ConvertBufferFromAnyTo16s(image, samples->bits));
}
