#pragma once

#include <stdexcept>
#include <string>

namespace Vyk
{

// Lookups and number parsing whose messages reach callers; the standard library words them its own way.

template <class Map, class Key>
auto& AtOrThrow(Map& map, const Key& key)
{
    const auto found = map.find(key);
    if (found == map.end()) throw std::out_of_range("invalid map<K, T> key");
    return found->second;
}

inline long long ToLongLong(const std::string& text, std::size_t* used = nullptr, int base = 10)
{
    try
    {
        return std::stoll(text, used, base);
    }
    catch (const std::out_of_range&)
    {
        throw std::out_of_range("stoll argument out of range");
    }
    catch (const std::invalid_argument&)
    {
        throw std::invalid_argument("invalid stoll argument");
    }
}

}  // namespace Vyk
