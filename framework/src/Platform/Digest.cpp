/*
 * Computes MD5 digests with OpenSSL and writes them as text.
 */
#include "Platform/Digest.h"

#include <stdexcept>

#include <openssl/evp.h>

namespace Vyk
{

Md5Digest Md5(const void* data, std::size_t size)
{
    Md5Digest digest;
    // EVP_Digest returns 1 on success; a system policy may disable MD5.
    if (EVP_Digest(data, size, digest.data(), nullptr, EVP_md5(), nullptr) != 1)
        throw std::runtime_error("This system's OpenSSL refuses MD5.");
    return digest;
}

std::string ToHexadecimal(const Md5Digest& digest)
{
    std::string text;
    for (const std::uint8_t byte : digest)
    {
        // High half first: 0x3F gives "3F".
        text += "0123456789ABCDEF"[byte >> 4];
        text += "0123456789ABCDEF"[byte & 0xF];
    }
    return text;
}

}  // namespace Vyk
