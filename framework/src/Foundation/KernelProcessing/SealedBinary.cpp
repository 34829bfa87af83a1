#include "Foundation/KernelProcessing/SealedBinary.h"

#include "Platform/Digest.h"

#include <algorithm>

namespace Vyk::Foundation::KernelProcessing
{

namespace
{

constexpr std::array<unsigned char, 8> kMark = {'V', 'y', 'k', 'C', 'L', 'B', 'i', 'n'};
constexpr std::size_t kLengthSize = 8;

using Header = std::array<unsigned char, kMark.size() + kLengthSize + sizeof(Md5Digest)>;

Header HeaderOf(std::span<const unsigned char> binary)
{
    Header header;
    auto next = std::ranges::copy(kMark, header.begin()).out;
    for (std::size_t i = 0; i < kLengthSize; ++i)
        *next++ = static_cast<unsigned char>(binary.size() >> 8 * i);
    std::ranges::copy(Md5(binary.data(), binary.size()), next);
    return header;
}

}  // namespace

void Seal(std::vector<unsigned char>& binary)
{
    const Header header = HeaderOf(binary);
    binary.insert(binary.begin(), header.begin(), header.end());
}

std::optional<std::span<const unsigned char>> Unseal(std::span<const unsigned char> bytes)
{
    // The cut may lie within the mark.
    const auto start = bytes.first(std::min(bytes.size(), kMark.size()));
    if (!std::equal(start.begin(), start.end(), kMark.begin())) return bytes;

    if (bytes.size() < sizeof(Header)) return std::nullopt;
    const auto binary = bytes.subspan(sizeof(Header));
    if (!std::ranges::equal(HeaderOf(binary), bytes.first(sizeof(Header)))) return std::nullopt;
    return binary;
}

}  // namespace Vyk::Foundation::KernelProcessing
