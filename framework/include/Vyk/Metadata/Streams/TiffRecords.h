#pragma once

#include <Vyk/Metadata/Exif/PropertyItem.h>

#include <cstdint>

/// The first 8 bytes of a TIFF structure.
struct VYK_API TiffHeader
{
    std::uint16_t byteOrder = 0;  ///< 0x4949 ("II") little-endian, 0x4D4D ("MM") big-endian
    std::uint16_t magic = 0;
    std::uint32_t firstIfdOffset = 0;

    bool IsValid() const;
    bool operator==(const TiffHeader&) const = default;
};

/// One entry of a TIFF directory.
struct VYK_API TiffField
{
    TiffField() = default;
    TiffField(std::uint16_t tag, std::uint16_t type, std::uint32_t count, std::uint32_t valueOrOffset)
        : tag(tag), type(type), count(count), valueOrOffset(valueOrOffset)
    {
    }
    explicit TiffField(const VYKPropertyItem& item, std::uint32_t valueOrOffset = 0);

    /// Of all values, modulo 2^32.
    std::uint32_t GetSizeInBytes() const { return VYKPropertyType_GetSize(type) * count; }

    std::uint16_t tag = 0;
    std::uint16_t type = 0;
    std::uint32_t count = 0;
    std::uint32_t valueOrOffset = 0;
};
