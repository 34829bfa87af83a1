/*
 * Checks and splits reads before a derived class serves them. Both Read methods go through
 * RequireInside, so a range past the end throws before DoRead is called.
 */
#include "Platform/Dng/DngStream.h"

#include "Platform/Dng/DngError.h"

#include <algorithm>
#include <limits>

inline namespace VykDng
{

std::uint64_t dng_stream::Length()
{
    // If this throws, the flag stays false and the next call asks again.
    if (!hasLength_) length_ = DoGetLength();
    hasLength_ = true;
    return length_;
}

void dng_stream::RequireInside(std::uint64_t offset, std::uint64_t count)
{
    // Subtracts because offset + count could wrap around.
    if (offset > Length() || count > Length() - offset)
        throw dng_exception(dng_error_end_of_file, "The DNG file is cut short.");
}

void dng_stream::Read(std::uint64_t offset, void* data, std::size_t count)
{
    RequireInside(offset, count);
    for (auto* to = static_cast<std::byte*>(data); count > 0;)
    {
        // DoRead takes a 32-bit count, so longer reads go in parts.
        constexpr std::size_t kMost = std::numeric_limits<std::uint32_t>::max();
        const auto part = static_cast<std::uint32_t>(std::min(count, kMost));
        DoRead(to, part, offset);
        to += part;
        offset += part;
        count -= part;
    }
}

std::vector<std::uint8_t> dng_stream::Read(std::uint64_t offset, std::uint64_t count)
{
    RequireInside(offset, count);
    std::vector<std::uint8_t> bytes(count);
    Read(offset, bytes.data(), bytes.size());
    return bytes;
}

}  // namespace VykDng
