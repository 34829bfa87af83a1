#pragma once

#include <Vyk/Metadata/Exif/PropertyItem.h>

#include <cstddef>
#include <cstring>
#include <optional>

namespace Vyk
{

/// The element at that index of an array of T. Empty for no item and when the value ends before it.
template <class T>
std::optional<T> ReadPropertyValue(const VYKPropertyItem* item, std::size_t index = 0)
{
    if (!item || !item->value || item->size / sizeof(T) <= index) return std::nullopt;
    T element;
    std::memcpy(&element, item->value + index * sizeof(T), sizeof(T));
    return element;
}

}  // namespace Vyk
