#pragma once

#include <Vyk/Metadata/Tiff/TiffUpdate.h>

#include <cstdint>
#include <optional>
#include <vector>

inline constexpr std::uint32_t kLongestJpegSegment = 0xFFFF;

/// Bytes of a TIFF structure, from begin up to end.
struct TiffRange
{
    std::uint64_t begin = 0;
    std::uint64_t end = 0;
};

/// The strips, tiles or thumbnail of one image; empty when the tags don't fit each other.
std::optional<std::vector<TiffRange>> GetImageData(const VYKExif& exif, const VYKPropertyID& directory,
                                                   const IfdDataTags& tags);

/// The data of all images.
std::optional<std::vector<TiffRange>> GetAllImageData(const VYKExif& exif);

/// The thumbnails that begin in an EXIF block of that size. It may lack their ends.
std::vector<TiffRange> GetThumbnailData(const VYKExif& exif, std::uint32_t blockSize);
