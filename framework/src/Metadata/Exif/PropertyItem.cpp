/*
 * Manages the value buffers of property items and compares items. VYKPropertyItem_Create allocates
 * a buffer with new[], and both it and VYKPropertyItem_Destroy release one with delete[], so a
 * value set by other means must suit that. kTypes gives the size of an element, which turns a size
 * in bytes into a count.
 */
#include <Vyk/Foundation/Text/TextTools.h>
#include <Vyk/Metadata/Exif/PropertyItem.h>

#include "Foundation/Log/FrameworkLog.h"

#include <algorithm>
#include <array>
#include <cstring>

namespace
{

struct TypeInfo
{
    std::uint32_t size;
    const char* description;
};

// Indexed by the TIFF type number. InfoOf falls back on row 0 for unknown types, and its size of 0
// makes VYKPropertyItem_GetCount return 0 instead of dividing.
constexpr std::array<TypeInfo, 14> kTypes{{
    {0, ""},
    {1, "unsigned char"},
    {1, "characters in string"},
    {2, "unsigned short"},
    {4, "unsigned long"},
    {8, "unsigned rational"},
    {1, "signed char"},
    {1, "undefined bytes"},
    {2, "signed short"},
    {4, "signed long"},
    {8, "signed rational"},
    {4, "float"},
    {8, "double"},
    {4, "unsigned long (IFD)"},
}};

const TypeInfo& InfoOf(std::uint16_t type) { return kTypes[type < kTypes.size() ? type : 0]; }

template <std::size_t N>
bool Contains(const std::array<int, N>& tags, int tag)
{
    return std::ranges::find(tags, tag) != tags.end();
}

/// One SHORT and one LONG may hold the same number.
bool IsSameNumber(const VYKPropertyItem& narrow, const VYKPropertyItem& wide, bool compareValues)
{
    // The sizes restrict this to single numbers: 640 as one SHORT equals 640 as one LONG.
    if (narrow.type != kPropertyTypeShort || narrow.size != 2 || wide.type != kPropertyTypeLong ||
        wide.size != 4)
        return false;
    if (!compareValues) return true;
    if (!narrow.value || !wide.value) return false;
    std::uint16_t shortNumber = 0;
    std::uint32_t longNumber = 0;
    std::memcpy(&shortNumber, narrow.value, sizeof(shortNumber));
    std::memcpy(&longNumber, wide.value, sizeof(longNumber));
    return shortNumber == longNumber;
}

}  // namespace

std::uint32_t VYKPropertyType_GetSize(std::uint16_t type) { return InfoOf(type).size; }

const char* VYKPropertyType_GetDescription(std::uint16_t type) { return InfoOf(type).description; }

bool VYKPropertyItem_Create(VYKPropertyItem* item, std::uint32_t size)
{
    if (!item) return false;
    // A buffer of the right size is kept with its old contents, and a new one is uninitialised.
    // Either way the caller must fill it.
    if (item->value && item->size == size) return true;
    delete[] item->value;
    // Cleared before the allocation, so that an exception from new leaves an empty item and not a
    // dangling pointer.
    item->value = nullptr;
    item->size = 0;
    item->value = new std::uint8_t[size];
    item->size = size;
    return true;
}

bool VYKPropertyItem_Destroy(VYKPropertyItem* item)
{
    if (!item) return false;
    delete[] item->value;
    // With the pointer null, a second call has nothing to release. The path stays as it is.
    item->value = nullptr;
    item->size = 0;
    item->type = 0;
    item->isPrivate = item->holdsValue = item->isExcluded = false;
    return true;
}

bool VYKPropertyItem_Copy(const VYKPropertyItem* source, VYKPropertyItem* destination)
{
    if (!source || !destination) return false;
    // Otherwise the reset below would lose the item's own value.
    if (source == destination) return true;
    *destination = *source;
    // Create keeps a value that already has the right size, so a pointer left over from the source
    // would make both items share one buffer.
    destination->value = nullptr;
    if (!source->holdsValue) return true;
    VYKPropertyItem_Create(destination, source->size);
    if (source->size > 0) std::memcpy(destination->value, source->value, source->size);
    return true;
}

std::uint32_t VYKPropertyItem_GetCount(const VYKPropertyItem* item)
{
    const std::uint32_t valueSize = item ? VYKPropertyType_GetSize(item->type) : 0;
    // Rounds down: 10 bytes are five SHORTs but only one rational.
    return valueSize == 0 ? 0 : item->size / valueSize;
}

bool VYKPropertyItem_Compare(const VYKPropertyItem* a, const VYKPropertyItem* b, bool compareValues)
{
    // Where and how the image data lies says nothing about the image: offsets, row counts and byte counts;
    // compression, resolution, versions and the like.
    static constexpr std::array kAnySize{273, 278, 279};
    static constexpr std::array kAnyValue{259,   282,   283,   513,   20624, 20625,
                                          36864, 37121, 40960, 41728, 41729};
    if (!a || !b) return false;
    if (a == b) return true;
    if (a->path != b->path) return false;
    // Tried both ways round, since either item may be the narrow one.
    if (a->type != b->type) return IsSameNumber(*a, *b, compareValues) || IsSameNumber(*b, *a, compareValues);

    const int tag = a->path.GetTag();
    // Must precede the size test, as these lists may differ in length.
    if (Contains(kAnySize, tag)) return true;
    if (a->size != b->size) return false;
    // Equal pointers include two null values; a single null fails in the next line.
    if (Contains(kAnyValue, tag) || !compareValues || a->value == b->value || a->size == 0) return true;
    return a->value && b->value && std::memcmp(a->value, b->value, a->size) == 0;
}

// Tests whether the value begins with the text, so "Mod" matches "Model", and the closing zero of
// the value needs no counterpart.
bool VYKPropertyItem_CompareString(const VYKPropertyItem& item, const std::string& text)
{
    if (item.type != kPropertyTypeAscii)
        return Vyk::FailFmt("{}::{} : Item type is not string.", __func__, __LINE__);
    if (item.size < text.size()) return false;
    if (!item.value) return Vyk::FailFmt("{}::{} : Item value is null.", __func__, __LINE__);
    return std::memcmp(item.value, text.data(), text.size()) == 0;
}

bool VYKPropertyItem_AsTrimmedString(const VYKPropertyItem& item, std::string& out)
{
    using namespace std::string_literals;
    if (item.type != kPropertyTypeAscii)
        return Vyk::FailFmt("{}::{} : Item type is not string.", __func__, __LINE__);
    if (!item.value) return Vyk::FailFmt("{}::{} : the item value pointer is nullptr.", __func__, __LINE__);
    // The s suffix keeps the zero character in the set, where a plain literal would end. ASCII
    // values normally close with one.
    out = Vyk::Trim(std::string(reinterpret_cast<const char*>(item.value), item.size), " \t\r\n\0"s);
    return true;
}
