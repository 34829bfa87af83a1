#pragma once

#include <Vyk/Correction/Serialization/ClassRegistry.h>

#include <cstdint>
#include <map>
#include <utility>
#include <vector>

// A list or a map is stored as a 32-bit count and its elements. An element is whatever the streams know,
// another list, or a smart pointer, which is stored with its class id and may be null.
//
// The count may lie, so a list grows only with the elements that arrive. When reading throws, it holds those
// that were complete.

template <class T>
void ReadList(InputStream& in, std::vector<T>& list);
template <class T>
void WriteList(OutputStream& out, const std::vector<T>& list);

template <class T>
void ReadElement(InputStream& in, T& element)
{
    if constexpr (requires { typename T::element_type; })
        ReadDynObject(in, element);
    else if constexpr (requires { ReadList(in, element); })
        ReadList(in, element);
    else
        in >> element;
}

template <class T>
void WriteElement(OutputStream& out, const T& element)
{
    if constexpr (requires { typename T::element_type; })
        WriteDynObject(out, element.get());
    else if constexpr (requires { WriteList(out, element); })
        WriteList(out, element);
    else
        out << element;
}

inline std::uint32_t ReadCount(InputStream& in)
{
    std::uint32_t count = 0;
    in >> count;
    return count;
}

inline void WriteCount(OutputStream& out, std::size_t count)
{
    if (!std::in_range<std::uint32_t>(count)) throw StreamException(StreamException::OutputCannotWrite);
    out << static_cast<std::uint32_t>(count);
}

/// Replaces the list.
template <class T>
void ReadList(InputStream& in, std::vector<T>& list)
{
    const std::uint32_t count = ReadCount(in);
    list.clear();
    while (list.size() < count)
    {
        T element{};
        ReadElement(in, element);
        list.push_back(std::move(element));
    }
}

template <class T>
void WriteList(OutputStream& out, const std::vector<T>& list)
{
    WriteCount(out, list.size());
    for (const T& element : list)
        WriteElement(out, element);
}

/// Adds to the map: a key that it has already keeps its value.
template <class Key, class T, class Order>
void ReadMap(InputStream& in, std::map<Key, T, Order>& map)
{
    for (std::uint32_t left = ReadCount(in); left > 0; --left)
    {
        Key key{};
        T value{};
        ReadElement(in, key);
        ReadElement(in, value);
        map.try_emplace(std::move(key), std::move(value));
    }
}

template <class Key, class T, class Order>
void WriteMap(OutputStream& out, const std::map<Key, T, Order>& map)
{
    WriteCount(out, map.size());
    for (const auto& [key, value] : map)
    {
        WriteElement(out, key);
        WriteElement(out, value);
    }
}
