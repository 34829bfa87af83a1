#pragma once

#include <Vyk/Metadata/Tiff/TiffStructureReader.h>

#include "Metadata/Streams/Archives.h"

#include <cstdint>
#include <optional>
#include <vector>

/// The table of a directory, as far as it lies in the stream.
struct TiffStructureReader::Table
{
    std::uint64_t position = 0;  ///< of the count, with which the table begins
    std::uint16_t count = 0;
    std::vector<TiffField> entries;
    std::optional<std::uint32_t> nextLink;
};
