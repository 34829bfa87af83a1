#pragma once

#include <Vyk/Metadata/Exif/ExifStore.h>

#include <cstdint>
#include <string>

enum VYKExifTagType : std::int32_t
{
    kPrivateTag = 0,
    kTiffTag = 1,  ///< a plain entry of its directory
};

// These check type and size of the data against each other and against what the tag must have. What they
// refuse is logged, and the store stays as it was.

/// Stores a copy of the bytes. Without data, the item has a size but no value.
VYK_API bool SetExifTag(VYKExif& exif, const VYKPropertyID& path, std::uint32_t size, const void* data,
                        std::uint16_t type, VYKExifTagType tagType);

/// Takes the type that the tag must have.
VYK_API bool SetExifTag(VYKExif& exif, const VYKPropertyID& path, std::uint32_t size, const void* data,
                        VYKExifTagType tagType);

/// Tags of the framework's own directories become private ones.
VYK_API bool SetExifTag(VYKExif& exif, const VYKPropertyID& path, std::uint32_t size, const void* data);
VYK_API bool SetExifTag(VYKExif& exif, const VYKPropertyID& path, const std::string& text, std::uint16_t type,
                        VYKExifTagType tagType);
VYK_API bool SetExifTag(VYKExif& exif, const VYKPropertyItem& item);

// Plain entries. The label names the value in the messages.

VYK_API bool AddRationalToExif(VYKExif& exif, const VYKPropertyID& path, std::uint32_t numerator,
                               std::uint32_t denominator, const char* label);
VYK_API bool AddValueToExif(VYKExif& exif, const VYKPropertyID& path, const std::string& text,
                            const char* label);
VYK_API bool AddValueToExif(VYKExif& exif, const VYKPropertyID& path, const std::int16_t* values,
                            std::uint64_t count, const char* label);
VYK_API bool AddValueToExif(VYKExif& exif, const VYKPropertyID& path, const std::uint16_t* values,
                            std::uint64_t count, const char* label);
VYK_API bool AddValueToExif(VYKExif& exif, const VYKPropertyID& path, const std::int32_t* values,
                            std::uint64_t count, const char* label);
VYK_API bool AddValueToExif(VYKExif& exif, const VYKPropertyID& path, const std::uint32_t* values,
                            std::uint64_t count, const char* label);

enum class CopyPrivateTags : std::int32_t
{
    Yes = 0,
    No = 1,
};

/// Copies what is needed to show an image right: orientation, resolution, colour space and camera body.
VYK_API bool CopyImportantTags(const VYKExif& source, CopyPrivateTags copyPrivateTags, VYKExif& target);
