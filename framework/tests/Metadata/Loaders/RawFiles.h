#pragma once

#include <Vyk/Metadata/Exif/PropertyItem.h>

#include <initializer_list>
#include <string>
#include <vector>

class VYKExif;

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

/// A little-endian TIFF structure with all tags, also those of SubIFDs.
std::string MakeTiff(const std::vector<RawTag>& tags);

/// A JPEG file that ends where its samples would begin.
std::string MakeJpeg(const std::string& tiff);

}  // namespace VykTest
