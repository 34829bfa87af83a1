#pragma once

#include <Vyk/Metadata/Loaders/Bmff.h>

#include "Metadata/Streams/Archives.h"

#include <array>
#include <cstdint>
#include <functional>
#include <vector>

constexpr std::uint32_t BoxType(const char (&name)[5])
{
    std::uint32_t type = 0;
    for (int i = 0; i < 4; ++i)
        type = type << 8 | static_cast<std::uint8_t>(name[i]);
    return type;
}

/// What every box begins with.
struct AtomHeader
{
    std::uint32_t size = 0;  ///< 0 for the rest of the file, 1 for a large box
    std::uint32_t type = 0;
    std::uint64_t largeSize = 0;
    std::array<std::uint8_t, 16> extendedType{};  ///< of a "uuid" box

    std::uint64_t GetHeaderSize() const;
};

/// Throws std::ios_base::failure for what cannot be a header, and for another type than the header has
/// already.
void DeserializeAtomHeader(ReadVYKStreamArchive& archive, AtomHeader& header);

namespace Vyk
{

/// Hands the box to the function, which may throw std::ios_base::failure. False, with a logged error, when
/// the box is missing or damaged.
bool BMFFReadBox(VYKStream& stream, const BoxPath& path,
                 const std::function<void(ReadVYKStreamArchive&, const AtomHeader&)>& read);

/// What the box holds; empty, with a logged error, when it is missing or cut.
std::vector<signed char> BMFFReadContent(VYKStream& stream, const BoxPath& path);

}  // namespace Vyk
