#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstdint>
#include <span>

class VYKImage;

/// Whether the samples of a file are compressed as TICO data.
VYK_API bool IsIpxData(std::span<const std::uint8_t> data);

/// Fills the image with the samples of TICO data. Fails, with a logged error, in builds without a decoder.
VYK_API bool DecodeIpxData(std::span<const std::uint8_t> data, VYKImage& image);
