#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include <tiffio.h>

namespace VykTest
{

/// An image and how it is stored in a TIFF file.
struct TiffFile
{
    std::uint32_t width = 0;
    std::uint32_t height = 0;
    std::uint16_t channels = 1;
    std::uint16_t bits = 8;
    std::uint16_t sampleFormat = SAMPLEFORMAT_UINT;
    std::uint16_t photometric = PHOTOMETRIC_MINISBLACK;
    std::uint16_t compression = COMPRESSION_NONE;
    std::uint16_t predictor = PREDICTOR_NONE;
    std::uint16_t extraSamples = 0;
    std::uint32_t tileSize = 0;  ///< 0 for strips
    std::uint32_t rowsPerStrip = 7;
    bool hasSeparatePlanes = false;
    bool isBigEndian = false;
    std::vector<std::uint8_t> samples{};  ///< interlaced, in the machine's byte order

    std::size_t SampleSize() const { return bits / 8; }
    std::size_t RowSize() const { return width * channels * SampleSize(); }
};

/// Fills the samples with noise.
TiffFile AddNoise(TiffFile file);

// What libtiff itself makes of an image or a file. They throw std::runtime_error.

std::string EncodeTiff(const TiffFile& file);

/// Samples of whole bytes.
TiffFile DecodeTiff(const std::string& file);

/// The colours that a viewer shows, as RGB.
std::vector<std::uint8_t> DecodeTiffColors(const std::string& file);

}  // namespace VykTest
