#pragma once

#include <Vyk/Foundation/Export.h>
#include <Vyk/Foundation/Geometry/Size.h>

#include <array>
#include <cstddef>
#include <cstdint>
#include <string>
#include <typeinfo>
#include <vector>

namespace Vyk
{

struct NPYElementType
{
    char byteOrder;  ///< '<' little-endian, '>' big-endian, '|' not applicable
    char kind;       ///< 'f' floating point, 'i' signed, 'u' unsigned, 'c' complex
    std::uint32_t itemSize;
};

/// A four-dimensional array: planes, height, width and samples per pixel of a plane.
struct NPYArray
{
    std::array<std::uint32_t, 4> dims{};
    bool fortranOrder = false;
    std::vector<std::byte> data;

    Size GetSize() const { return Size(static_cast<int>(dims[2]), static_cast<int>(dims[1])); }
};

/// Replaces the file at the path.
VYK_API void WriteNPYArray_throws(const std::string& path, const NPYArray& array,
                                  const std::type_info& elementType);

/// Reads arrays in C order only.
VYK_API NPYArray ReadNPYArray_throws(const std::string& path, NPYElementType& elementType);

}  // namespace Vyk
