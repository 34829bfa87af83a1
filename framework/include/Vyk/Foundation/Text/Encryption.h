#pragma once

#include <Vyk/Foundation/Export.h>
#include <Vyk/Platform/ByteBuffer.h>

#include <string>

namespace Vyk
{

/// Encrypts with a password (AES-256); each call gives other bytes.
VYK_API ByteBuffer Encrypt_throws(const ByteBuffer& data, const std::string& password);
VYK_API ByteBuffer Encrypt_throws(const std::string& data, const std::string& password);

/// Throws std::runtime_error for a wrong password or damaged data, as far as the padding shows it.
VYK_API ByteBuffer Decrypt_throws(const ByteBuffer& encrypted, const std::string& password);
VYK_API ByteBuffer Decrypt_throws(const std::string& encrypted, const std::string& password);

}  // namespace Vyk
