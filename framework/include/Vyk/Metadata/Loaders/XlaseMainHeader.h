#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstdint>

class VYKStream;

/// How the samples of a CR3 file are compressed.
struct XlaseMainHeader
{
    std::uint32_t version = 0;
    std::uint32_t width = 0;
    std::uint32_t height = 0;
    std::uint32_t tileWidth = 0;
    std::uint32_t tileHeight = 0;
    std::uint32_t sampleBits = 0;
    std::uint32_t planeCount = 0;  ///< 4 for a mosaic
    std::uint32_t cfaPhase = 0;    ///< the site of red in the 2x2 cell, row by row
    std::uint32_t encodingType = 0;
    std::uint32_t levelCount = 0;  ///< of the wavelets; none in lossless data
    std::uint32_t hasTileColumns = 0;
    std::uint32_t hasTileRows = 0;
    std::uint32_t codestreamHeaderSize = 0;
    std::uint32_t hasExtension = 0;
    std::uint32_t hasMedianBits = 0;
    std::uint32_t medianBits = 0;
};

VYK_API bool LoadXlaseMainHeader(VYKStream& stream, XlaseMainHeader& header);
