/*
 * Declares the MD5 digest type, its computation and its text form.
 */
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <string>

namespace Vyk
{

using Md5Digest = std::array<std::uint8_t, 16>;

// Throws std::runtime_error when OpenSSL fails.
Md5Digest Md5(const void* data, std::size_t size);

/// 32 upper-case hexadecimal digits.
std::string ToHexadecimal(const Md5Digest& digest);

}  // namespace Vyk
