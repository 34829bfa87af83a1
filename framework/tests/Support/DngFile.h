#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <utility>
#include <vector>

namespace VykTest
{

/// A tag whose numbers are stored as the type says.
struct DngTagValue
{
    DngTagValue() = default;
    DngTagValue(std::uint16_t tag, const char* text);
    DngTagValue(std::uint16_t tag, std::uint16_t type, std::vector<double> numbers)
        : tag(tag), type(type), numbers(std::move(numbers))
    {
    }

    std::uint16_t tag = 0;
    std::uint16_t type = 0;  ///< 1 BYTE, 2 ASCII, 3 SHORT, 4 LONG, 7 UNDEFINED, 11 FLOAT, 12 DOUBLE
    std::vector<double> numbers;
};

/// An image and how it is stored in a DNG file.
struct DngImage
{
    std::uint32_t width = 0;
    std::uint32_t height = 0;
    std::uint16_t channels = 1;
    std::uint16_t bits = 16;
    std::uint16_t compression = 1;
    std::uint16_t predictor = 1;
    std::uint32_t tileWidth = 0;  ///< 0 for strips
    std::uint32_t tileHeight = 0;
    bool hasSeparatePlanes = false;
    bool cutsTiles = false;                ///< where the image ends
    std::uint16_t jpegComponents = 0;      ///< of lossless data; 0 for one for each channel
    std::vector<std::uint16_t> samples{};  ///< interlaced
    std::vector<DngTagValue> tags{};       ///< replace or complete those that describe the image
};

/// Fills the samples with noise and smooth parts.
DngImage AddNoise(DngImage image);

/// The first image goes to the first directory, the others to its SubIFDs.
std::string EncodeDng(const std::vector<DngImage>& images, bool isBigEndian = false);

/// The pixels that LibRaw reads from a file with colours. Throws std::runtime_error.
std::vector<std::uint16_t> DecodeColorsWithLibRaw(const std::string& file);

}  // namespace VykTest
