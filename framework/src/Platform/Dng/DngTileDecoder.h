#pragma once

#include "Platform/Dng/DngPixelBuffer.h"
#include "Platform/Dng/DngTiles.h"

#include <cstdint>
#include <span>
#include <vector>

inline namespace VykDng
{

class dng_host;

/// Decodes the tiles of an image, on several threads at once if need be. Damaged data is a dng_exception.
class dng_tile_decoder
{
public:
    dng_tile_decoder(const dng_ifd& ifd, dng_host& host, const dng_pixel_buffer& image);

    void Decode(const dng_tile& tile, std::span<const std::uint8_t> data) const;

private:
    using Bytes = std::span<const std::uint8_t>;

    void DecodeUncompressed(const dng_tile& tile, Bytes data) const;
    void DecodeDeflate(const dng_tile& tile, Bytes data) const;
    void DecodeLosslessJpeg(dng_tile tile, Bytes data) const;
    void DecodeLossyJpeg(dng_tile tile, Bytes data) const;

    const dng_ifd& ifd_;
    std::vector<std::uint8_t> jpegTables_;
    dng_host& host_;
    const dng_pixel_buffer& image_;
};

}  // namespace VykDng
