#pragma once

#include <Vyk/Metadata/Exif/ExifStore.h>

#include <string>
#include <vector>

namespace VykTest
{

/// The TIFF structure of a sample file, from its header to its end.
struct TiffSample
{
    std::string file;  ///< below the samples folder
    std::string data;
};

/// All of them; damaged files only when asked for.
std::vector<TiffSample> TiffSamples(const std::string& folder = "", bool withDamaged = false);

/// The tags of the image and camera with their types and bytes. Pointers, and what the framework recorded,
/// are left out.
std::vector<std::string> DescribeTags(const VYKExif& exif);

}  // namespace VykTest
