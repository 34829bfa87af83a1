#pragma once

#include <cstdint>
#include <span>

/// How far the start and the end of an EXIF block are from the image data, before and after an update.
struct ExifBlockMove
{
    std::uint64_t oldStart = 0;
    std::uint64_t oldEnd = 0;
    std::uint64_t newStart = 0;
    std::uint64_t newEnd = 0;
};

/// Some cameras append a preview, or their maker note, to the JPEG file. Corrects the offsets in the EXIF
/// block that point there. Those of its directories have followed the end of the block, those in the maker
/// note have not changed.
void CorrectOffsetsBehindImage(std::span<char> exifBlock, const ExifBlockMove& move);
