/*
 * Computes a hash of the bytes of a profile, which is at least 10 for real data and -2 for none.
 */
#include <Vyk/Color/Profiles/ColorManagementProfile.h>

#include <algorithm>
#include <limits>

namespace
{

/// Bob Jenkins' hash of 1996, "lookup2": words of a byte sequence, mixed 12 bytes at a time.
struct State
{
    std::uint32_t a = 0x9E3779B9, b = 0x9E3779B9, c = 0;

    void Mix()
    {
        // Each step uses the words that the steps before it have changed, so their order is part
        // of the hash.
        Step(a, b, c, c >> 13), Step(b, c, a, a << 8), Step(c, a, b, b >> 13);
        Step(a, b, c, c >> 12), Step(b, c, a, a << 16), Step(c, a, b, b >> 5);
        Step(a, b, c, c >> 3), Step(b, c, a, a << 10), Step(c, a, b, b >> 15);
    }

    static void Step(std::uint32_t& x, std::uint32_t y, std::uint32_t z, std::uint32_t shifted)
    {
        x = (x - y - z) ^ shifted;
    }
};

/// Up to four bytes, the first one lowest.
std::uint32_t ReadWord(const std::uint8_t* bytes, std::uint32_t count)
{
    // Shifting makes the word the same on machines of either byte order: 01 02 03 gives 0x030201.
    // A count of 0 gives 0.
    std::uint32_t word = 0;
    for (std::uint32_t i = 0; i < std::min(count, 4u); ++i)
        word |= std::uint32_t{bytes[i]} << (8 * i);
    return word;
}

std::uint32_t Hash(const std::uint8_t* bytes, std::uint32_t length)
{
    State state;
    std::uint32_t left = length;
    // With 30 bytes this runs twice and leaves 6: four go into a and two into b.
    for (; left >= 12; left -= 12, bytes += 12)
    {
        state.a += ReadWord(bytes, 4);
        state.b += ReadWord(bytes + 4, 4);
        state.c += ReadWord(bytes + 8, 4);
        state.Mix();
    }
    // The lowest byte of c belongs to the length.
    state.a += ReadWord(bytes, left);
    // The condition also keeps the unsigned left - 4 from wrapping.
    if (left > 4) state.b += ReadWord(bytes + 4, left - 4);
    state.c += length + (left > 8 ? ReadWord(bytes + 8, left - 8) << 8 : 0);
    state.Mix();
    return state.c;
}

}  // namespace

int VYKColorManagementProfile::ComputeHash(const void* data, std::uint64_t size)
{
    if (!data || size == 0) return -2;
    const auto hash = static_cast<std::int32_t>(
        Hash(static_cast<const std::uint8_t*>(data), static_cast<std::uint32_t>(size)));
    // The lowest int has no positive counterpart, so it is raised by one before abs.
    const int magnitude = std::abs(std::max(hash, -std::numeric_limits<int>::max()));
    // Small values move up by 10, so 3 becomes 13 and 0 becomes 10.
    return magnitude <= 10 ? magnitude + 10 : magnitude;
}
