#pragma once

#include <Vyk/Metadata/Tiff/TiffUpdate.h>

#include <cstdint>
#include <optional>
#include <vector>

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
