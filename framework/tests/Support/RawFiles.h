#pragma once

#include <Vyk/Metadata/Exif/PropertyItem.h>
#include <Vyk/Metadata/Query/ExifQueries.h>

#include <initializer_list>
#include <string>
#include <vector>

class VYKExif;
class VYKExifLocal;

namespace VykTest
{

/// One tag of a file or a store.
struct RawTag
{
    RawTag(const char* path, const char* text);
    RawTag(const char* path, std::initializer_list<std::uint16_t> numbers);

    /// The bytes of values of the type.
    RawTag(const char* path, std::uint16_t type, std::string bytes);

    VYKPropertyID path;
    std::uint16_t type;
    std::string bytes;
};

void SetTags(VYKExif& exif, const std::vector<RawTag>& tags);

/// The metadata of a DNG file whose main image lies in its first directory.
VYKExifLocal MakeDng(const std::vector<RawTag>& tags, RawType type = kRawDNGBayer);

/// A little-endian TIFF structure with all tags, also those of SubIFDs.
std::string MakeTiff(const std::vector<RawTag>& tags);

/// The same with strips of data, which the directory "0" or "0:330:1" then tells.
std::string MakeTiff(std::vector<RawTag> tags, const std::string& directory,
                     const std::vector<std::string>& strips);

/// A JPEG file that ends where its samples would begin.
std::string MakeJpeg(const std::string& tiff);

/// The JPEG file with the metadata.
std::string AddExifToJpeg(const std::string& jpeg, const std::string& tiff);

/// A file of Fujifilm: a JPEG file with the metadata, a list of records, and a TIFF structure.
std::string MakeRaf(const std::string& jpeg, const std::string& records, const std::string& mosaic);

}  // namespace VykTest
