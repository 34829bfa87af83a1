#pragma once

#include <Vyk/Metadata/Tiff/TiffStructureReader.h>

#include <cstdint>
#include <optional>
#include <vector>

/// Of a tag that tells nothing, as some programs write.
inline bool IsEmptyValue(const TiffField& entry)
{
    return entry.type != 0 && entry.count == 0 && entry.valueOrOffset == 0;
}

/// The table of a directory, as far as it lies in the stream.
struct TiffStructureReader::Table
{
    /// Whether it is probably none, or what is left of one.
    bool IsMostlyDamaged(std::size_t damagedCount) const
    {
        constexpr std::size_t kMostDamaged = 5;
        return damagedCount > kMostDamaged && damagedCount > entries.size() / 2;
    }

    std::uint64_t position = 0;  ///< of the count, with which the table begins
    std::uint16_t count = 0;
    std::vector<TiffField> entries;
    std::optional<std::uint32_t> nextLink;
};
