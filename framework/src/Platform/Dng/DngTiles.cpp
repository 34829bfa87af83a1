/*
 * Turns the directory of an image into a list of tiles, each with its place in the image and its
 * range of bytes in the stream. ListTiles checks the counts, the overhang and then each range, and
 * hands every tile to AppendTile, which tests whether the bytes can hold the samples. Uncompressed
 * tiles are then cut into pieces of whole rows, while compressed ones stay whole. A failed check
 * throws, so a caller gets a full list or none.
 */
#include "Platform/Dng/DngTiles.h"

#include "Foundation/Math/DivideUp.h"
#include "Platform/Dng/DngError.h"
#include "Platform/Dng/DngIfd.h"
#include "Platform/Dng/DngStream.h"

#include <algorithm>

inline namespace VykDng
{

namespace
{

enum Tag : std::uint16_t
{
    kStripOffsets = 273,
    kStripByteCounts = 279,
    kTileOffsets = 324,
    kTileByteCounts = 325,
};

constexpr std::uint64_t kPieceSize = 1 << 20;

/// No compression reduces samples to less than one byte for so many.
constexpr std::uint64_t kMostSamplesPerByte = 1032;

[[noreturn]] void FailOnMissingData()
{
    throw dng_exception(dng_error_bad_format, "The DNG file lacks a part of the image.");
}

/// What lies right of the image is decoded too, and all tiles may share the same few bytes.
void CheckOverhang(const dng_ifd& ifd, std::uint64_t tiledWidth)
{
    constexpr std::uint64_t kHarmlessSamples = 32 * 1024 * 1024;
    constexpr std::uint64_t kMostTimes = 8;
    // Both limits must be passed to fail, so a narrow image in one wide tile is accepted while the
    // samples to decode stay few.
    if (tiledWidth * ifd.fImageLength * ifd.fSamplesPerPixel > kHarmlessSamples &&
        tiledWidth > kMostTimes * ifd.fImageWidth)
        throw dng_exception(dng_error_bad_format, "The tiles of the DNG file are far larger than its image.");
}

void AppendPieces(const dng_ifd& ifd, dng_tile tile, std::vector<dng_tile>& tiles)
{
    const std::uint64_t rowBytes = GetRowBytes(ifd, tile);
    // A row of 36,000 bytes gives 29 rows a piece, so 100 rows become pieces of 29, 29, 29 and 13.
    // A row longer than a piece would give 0 rows and an endless loop, hence the 1.
    const auto mostRows = static_cast<std::uint32_t>(std::max<std::uint64_t>(kPieceSize / rowBytes, 1));
    const std::uint32_t bottom = tile.top + tile.height;
    while (tile.top < bottom)
    {
        tile.height = std::min(mostRows, bottom - tile.top);
        // The count from the file is replaced by the exact size, so surplus bytes at the end of a
        // tile are left out.
        tile.byteCount = rowBytes * tile.height;
        tiles.push_back(tile);
        tile.offset += tile.byteCount;
        tile.top += tile.height;
    }
}

void AppendTile(const dng_ifd& ifd, dng_tile tile, std::vector<dng_tile>& tiles)
{
    if (ifd.fCompression == ccUncompressed)
    {
        // Some writers cut a tile where the image ends.
        const auto isTooSmall = [&] { return tile.byteCount < GetRowBytes(ifd, tile) * tile.height; };
        // The second test sees the new width. With 8-bit samples in one plane, 10 rows of 256
        // columns need 2,560 bytes; if only 1,000 are there and 100 columns are visible, the
        // narrower tile fits.
        if (isTooSmall()) tile.width = tile.visibleWidth;
        if (isTooSmall()) FailOnMissingData();
        AppendPieces(ifd, tile, tiles);
        return;
    }
    // The division rounds down: 196,608 samples need at least 190 bytes.
    if (tile.GetRowSize() * tile.height / kMostSamplesPerByte > tile.byteCount) FailOnMissingData();
    tiles.push_back(tile);
}

}  // namespace

std::uint64_t GetRowBytes(const dng_ifd& ifd, const dng_tile& tile)
{
    // Each row begins on a whole byte: 5 samples of 12 bits are 60 bits and take 8 bytes.
    return Vyk::DivideUp(tile.GetRowSize() * ifd.fBitsPerSample, 8);
}

std::vector<dng_tile> ListTiles(const dng_ifd& ifd, dng_stream& stream)
{
    ifd.CheckForm();
    const bool hasTiles = ifd.fDirectory.Has(kTileOffsets);
    const auto offsets = ifd.fDirectory.GetIntegers(hasTiles ? kTileOffsets : kStripOffsets);
    const auto byteCounts = ifd.fDirectory.GetIntegers(hasTiles ? kTileByteCounts : kStripByteCounts);

    const bool hasSeparatePlanes = ifd.fPlanarConfiguration == 2;
    const std::uint64_t across = (ifd.fImageWidth + std::uint64_t{ifd.fTileWidth} - 1) / ifd.fTileWidth;
    const std::uint64_t down = (ifd.fImageLength + std::uint64_t{ifd.fTileLength} - 1) / ifd.fTileLength;
    const std::uint64_t count = across * down * (hasSeparatePlanes ? ifd.fSamplesPerPixel : 1);
    if (std::min(offsets.size(), byteCounts.size()) < count) FailOnMissingData();
    CheckOverhang(ifd, across * ifd.fTileWidth);

    std::vector<dng_tile> tiles;
    for (std::size_t i = 0; i < count; ++i)
    {
        const auto left = static_cast<std::uint32_t>(i % across * ifd.fTileWidth);
        // Separate planes follow one another, each with all its tiles. With 3 tiles across and 2
        // down, tile 8 is in column 2, row 0 of plane 1.
        const auto top = static_cast<std::uint32_t>(i / across % down * ifd.fTileLength);
        const dng_tile tile{
            .left = left,
            .top = top,
            .width = ifd.fTileWidth,
            .height = std::min(ifd.fTileLength, ifd.fImageLength - top),
            .visibleWidth = std::min(ifd.fTileWidth, ifd.fImageWidth - left),
            .firstPlane = hasSeparatePlanes ? static_cast<std::uint32_t>(i / (across * down)) : 0,
            .planeCount = hasSeparatePlanes ? 1 : ifd.fSamplesPerPixel,
            .offset = offsets[i],
            .byteCount = byteCounts[i]};
        // The offset is tested first so that the subtraction cannot wrap; a sum of offset and
        // count could.
        if (tile.offset > stream.Length() || tile.byteCount > stream.Length() - tile.offset)
            throw dng_exception(dng_error_end_of_file, "The DNG file is cut short.");
        AppendTile(ifd, tile, tiles);
    }
    return tiles;
}

}  // namespace VykDng
