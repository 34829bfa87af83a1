/*
 * Turns the tags of one image directory into plain fields and decodes the image that they
 * describe. The constructor just collects values and defaults; CheckForm refuses what the decoder
 * cannot handle, and CheckImage tests the tiles against the stream. ReadImage does not repeat
 * CheckForm, so that has to come first. It lists the tiles, reads the bytes of each under a lock
 * and leaves the decoding to the tasks of the host. The decoder calls GetImageRow for each row it
 * writes, to undo row interleaving.
 */
#include "Platform/Dng/DngIfd.h"

#include "Platform/Dng/DngError.h"
#include "Platform/Dng/DngHost.h"
#include "Platform/Dng/DngPixelBuffer.h"
#include "Platform/Dng/DngStream.h"
#include "Platform/Dng/DngTileDecoder.h"

#include <algorithm>
#include <mutex>
#include <string>

inline namespace VykDng
{

namespace
{

enum Tag : std::uint16_t
{
    kNewSubFileType = 254,
    kImageWidth = 256,
    kImageLength = 257,
    kBitsPerSample = 258,
    kCompression = 259,
    kPhotometricInterpretation = 262,
    kSamplesPerPixel = 277,
    kRowsPerStrip = 278,
    kPlanarConfiguration = 284,
    kPredictor = 317,
    kTileWidth = 322,
    kTileLength = 323,
    kSampleFormat = 339,
    kLinearizationTable = 50712,
    kSubTileBlockSize = 50974,
    kRowInterleaveFactor = 50975,
    kColumnInterleaveFactor = 52547,
};

constexpr std::uint32_t kLongestSide = 1 << 24;
constexpr std::uint32_t kMostSamples = 4;
constexpr std::uint32_t kFloatingPoint = 3;

void RequireSupport(bool condition, const std::string& kind)
{
    if (!condition)
        throw dng_exception(dng_error_unsupported_dng, "DNG images " + kind + " are not supported.");
}

void RequireSize(std::uint32_t side)
{
    if (side == 0 || side > kLongestSide)
        throw dng_exception(dng_error_bad_format, "The DNG image has an impossible size.");
}

// True for an empty list, so a missing tag passes.
bool HasOnly(const std::vector<std::uint32_t>& values, std::uint32_t value)
{
    return std::ranges::all_of(values, [value](std::uint32_t other) { return other == value; });
}

}  // namespace

// Members are set in the order of their declaration, which lets the tile fields fall back on the
// image size. The rows per strip may exceed the image, hence the smaller of the two. An interleave
// factor of 0 becomes 1, as GetImageRow divides by it.
dng_ifd::dng_ifd(const dng_directory& directory)
    : fDirectory(directory),
      fUsesNewSubFileType(directory.Has(kNewSubFileType)),
      fNewSubFileType(directory.GetInteger(kNewSubFileType, sfMainImage)),
      fImageWidth(directory.GetInteger(kImageWidth, 0)),
      fImageLength(directory.GetInteger(kImageLength, 0)),
      fBitsPerSample(directory.GetInteger(kBitsPerSample, 1)),
      fSamplesPerPixel(directory.GetInteger(kSamplesPerPixel, 1)),
      fPhotometricInterpretation(directory.GetInteger(kPhotometricInterpretation, 0)),
      fPlanarConfiguration(directory.GetInteger(kPlanarConfiguration, 1)),
      fCompression(directory.GetInteger(kCompression, ccUncompressed)),
      fPredictor(directory.GetInteger(kPredictor, cpNullPredictor)),
      fTileWidth(directory.GetInteger(kTileWidth, fImageWidth)),
      fTileLength(directory.GetInteger(
          kTileLength, std::min(directory.GetInteger(kRowsPerStrip, fImageLength), fImageLength))),
      fRowInterleaveFactor(std::max(directory.GetInteger(kRowInterleaveFactor, 1), 1U))
{
}

void dng_ifd::CheckForm() const
{
    // This also catches missing size tags, which the constructor reads as 0.
    for (const std::uint32_t side : {fImageWidth, fImageLength, fTileWidth, fTileLength})
        RequireSize(side);
    const bool isJpeg = fCompression == ccJPEG || fCompression == ccLossyJPEG;
    const bool isDeflate = fCompression == ccDeflate || fCompression == ccOldDeflate;
    RequireSupport(fCompression == ccUncompressed || isJpeg || isDeflate,
                   "with the compression " + std::to_string(fCompression));
    // DecodeDeflate alone applies a predictor, so with other compressions any value passes.
    RequireSupport(fPredictor == cpNullPredictor || fPredictor == cpHorizontalDifference ||
                       fPredictor == cpHorizontalDifferenceX2 || fPredictor == cpHorizontalDifferenceX4 ||
                       !isDeflate,
                   "with the predictor " + std::to_string(fPredictor));
    // The decoder keeps one number of bits for the whole image, so 8, 8, 8 passes and 5, 6, 5 does
    // not.
    RequireSupport(fBitsPerSample >= 1 && fBitsPerSample <= (isJpeg ? 16 : 32) &&
                       HasOnly(fDirectory.GetIntegers(kBitsPerSample), fBitsPerSample),
                   "with samples of " + std::to_string(fBitsPerSample) + " bits");
    RequireSupport(fSamplesPerPixel >= 1 && fSamplesPerPixel <= kMostSamples,
                   "with " + std::to_string(fSamplesPerPixel) + " samples for each pixel");
    RequireSupport(fDirectory.GetInteger(kSampleFormat, 1) != kFloatingPoint, "with floating-point samples");
    RequireSupport(HasOnly(fDirectory.GetIntegers(kSubTileBlockSize), 1) &&
                       HasOnly(fDirectory.GetIntegers(kColumnInterleaveFactor), 1),
                   "with interleaved blocks or columns");
}

// Called for its exceptions; the list itself is dropped.
void dng_ifd::CheckImage(dng_stream& stream) const { ListTiles(*this, stream); }

void dng_ifd::ReadImage(dng_host& host, dng_stream& stream, const dng_pixel_buffer& image) const
{
    const std::vector<dng_tile> tiles = ListTiles(*this, stream);
    // GetRow does plain pointer arithmetic, so an image of another size has to be refused before
    // any sample is written.
    if (image.width != fImageWidth || image.height != fImageLength || image.planeCount != fSamplesPerPixel)
        throw dng_exception(dng_error_unknown, "The image is not one for the DNG file.");

    const dng_tile_decoder decoder(*this, host, image);
    std::mutex mutex;
    host.PerformTasks(tiles.size(), [&](std::size_t i) {
        const auto data = [&] {
            // The tasks may run on several threads but share one stream. The lock ends with this
            // inner lambda, so that decoding can go on in parallel.
            const std::scoped_lock lock(mutex);
            return stream.Read(tiles[i].offset, tiles[i].byteCount);
        }();
        decoder.Decode(tiles[i], data);
    });
}

std::uint32_t dng_ifd::GetImageRow(std::uint32_t storedRow) const
{
    // The first passes have one row more than the others.
    const std::uint32_t rows = fImageLength / fRowInterleaveFactor;
    const std::uint32_t longPasses = fImageLength % fRowInterleaveFactor;
    // With 10 rows and a factor of 4 the passes hold 3, 3, 2 and 2 rows. Stored row 4 is row 1 of
    // pass 1 and becomes 1 * 4 + 1 = 5. With a factor above the image length, rows is 0, but then
    // each row of the image takes this branch and the divisions by rows below are not reached.
    if (storedRow < longPasses * (rows + 1))
        return storedRow % (rows + 1) * fRowInterleaveFactor + storedRow / (rows + 1);
    // Takes one row off each long pass, so that the passes count as equally long. In the same
    // example stored row 7 becomes 5, and then 5 % 2 * 4 + 5 / 2 = 6.
    storedRow -= longPasses;
    return storedRow % rows * fRowInterleaveFactor + storedRow / rows;
}

std::vector<std::uint16_t> dng_ifd::GetLinearizationTable() const
{
    const auto numbers = fDirectory.GetIntegers(kLinearizationTable);
    return {numbers.begin(), numbers.end()};
}

}  // namespace VykDng
