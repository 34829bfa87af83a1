#pragma once

#include <cstdint>
#include <vector>

inline namespace VykDng
{

class dng_stream;
struct dng_ifd;

/// A part of an image whose data lies in one piece. It may reach beyond the image at the right.
struct dng_tile
{
    std::uint32_t left;
    std::uint32_t top;
    std::uint32_t width;
    std::uint32_t height;
    std::uint32_t visibleWidth;  ///< columns that belong to the image
    std::uint32_t firstPlane;
    std::uint32_t planeCount;
    std::uint64_t offset;
    std::uint64_t byteCount;

    std::uint64_t GetRowSize() const { return std::uint64_t{width} * planeCount; }
};

/// Throws dng_exception unless the image can be decoded and all of it lies in the stream. Uncompressed data
/// comes in pieces of moderate size.
std::vector<dng_tile> ListTiles(const dng_ifd& ifd, dng_stream& stream);

/// Bytes of a row of uncompressed samples.
std::uint64_t GetRowBytes(const dng_ifd& ifd, const dng_tile& tile);

}  // namespace VykDng
