#pragma once

#include <Vyk/Metadata/Exif/PropertyId.h>

#include <cstdint>
#include <string>
#include <utility>

struct TagName;

/// TIFF value types.
enum VYKPropertyType : std::uint16_t
{
    kPropertyTypeByte = 1,
    kPropertyTypeAscii = 2,
    kPropertyTypeShort = 3,
    kPropertyTypeLong = 4,
    kPropertyTypeRational = 5,
    kPropertyTypeSByte = 6,
    kPropertyTypeUndefined = 7,
    kPropertyTypeSShort = 8,
    kPropertyTypeSLong = 9,
    kPropertyTypeSRational = 10,
    kPropertyTypeFloat = 11,
    kPropertyTypeDouble = 12,
    kPropertyTypeIfd = 13,
};

/// Bytes of one value; 0 for an unknown type.
VYK_API std::uint32_t VYKPropertyType_GetSize(std::uint16_t type);

/// Empty for an unknown type.
VYK_API const char* VYKPropertyType_GetDescription(std::uint16_t type);

/// One property. A copy shares the value bytes: use VYKPropertyItem_Copy for a copy of its own, and
/// VYKPropertyItemLocal for one that frees them.
struct VYK_API VYKPropertyItem
{
    const TagName* interpretations = nullptr;  ///< the table that names the tag
    VYKPropertyID path;
    std::uint32_t size = 0;         ///< of the value, in bytes
    std::uint8_t* value = nullptr;  ///< numbers in the machine's byte order
    std::uint16_t type = 0;
    bool isPrivate = false;  ///< no plain entry of its directory, which the TIFF writers leave out
    bool holdsValue = false;
    bool isExcluded = false;  ///< never written
};

/// Gives the item a block of that size. One of the same size stays as it is; a new one is not cleared.
VYK_API bool VYKPropertyItem_Create(VYKPropertyItem* item, std::uint32_t size);

/// Frees the value and clears the type and the flags.
VYK_API bool VYKPropertyItem_Destroy(VYKPropertyItem* item);

/// The destination must not hold a value.
VYK_API bool VYKPropertyItem_Copy(const VYKPropertyItem* source, VYKPropertyItem* destination);

/// Number of values.
VYK_API std::uint32_t VYKPropertyItem_GetCount(const VYKPropertyItem* item);

/// Whether both stand for the same property. Tags that depend on the layout of the file may differ.
VYK_API bool VYKPropertyItem_Compare(const VYKPropertyItem* a, const VYKPropertyItem* b, bool compareValues);

/// Whether an ASCII item begins with the text.
VYK_API bool VYKPropertyItem_CompareString(const VYKPropertyItem& item, const std::string& text);

/// The text of an ASCII item without blanks, line ends and NULs around it.
VYK_API bool VYKPropertyItem_AsTrimmedString(const VYKPropertyItem& item, std::string& out);

/// An item that frees its value.
struct VYK_API VYKPropertyItemLocal : VYKPropertyItem
{
    VYKPropertyItemLocal() = default;
    VYKPropertyItemLocal(VYKPropertyItemLocal&& other) noexcept : VYKPropertyItem(std::move(other))
    {
        other.value = nullptr;
    }
    VYKPropertyItemLocal& operator=(VYKPropertyItemLocal&& other) noexcept
    {
        std::swap<VYKPropertyItem>(*this, other);
        return *this;
    }
    ~VYKPropertyItemLocal() { VYKPropertyItem_Destroy(this); }
};
