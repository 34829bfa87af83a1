/*
 * Encrypts and decrypts byte buffers with AES-256 in CBC mode, under a key that PBKDF2 derives
 * from a password. Both directions go through Transform, which derives the key, runs the cipher
 * and appends its output to a buffer. An encrypted buffer is 32 random bytes followed by the
 * ciphertext, so decryption reads the initial vector and its part of the salt from the buffer
 * itself. A failed check leaves as a std::runtime_error whose text carries the code.
 */
#include <Vyk/Foundation/Text/Base64.h>
#include <Vyk/Foundation/Text/Encryption.h>
#include <Vyk/Foundation/Text/TextFormat.h>
#include <Vyk/Foundation/Text/TextTools.h>

#include "BuildSettings.h"

#include <algorithm>
#include <array>
#include <memory>
#include <stdexcept>

#include <openssl/evp.h>
#include <openssl/rand.h>

namespace Vyk
{

namespace
{

constexpr std::size_t kRandomBlockSize = 32;
constexpr std::size_t kInitialVectorSize = 16;
constexpr std::size_t kCipherBlockSize = 16;
constexpr int kIterations = 10000;

constexpr std::int32_t kGeneralFailure = static_cast<std::int32_t>(0x80004005);
constexpr std::int32_t kInvalidArgument = static_cast<std::int32_t>(0x80070057);

using Key = std::array<std::uint8_t, 32>;

void ThrowUnless(bool success, std::int32_t code)
{
    if (success) return;
    throw std::runtime_error(
        Format("exception raised with hresult code %d (0x%x)", code, static_cast<unsigned>(code)));
}

/// The random block starts every encrypted buffer: its first half is the initial vector, the rest goes into
/// the key.
Key DeriveKey(const std::string& password, const std::uint8_t* randomBlock)
{
    std::string salt = Base64Decode(Trim(VYK_ENCRYPTION_SALT, "="));
    // The salt is the built-in part followed by the last 16 bytes of the random block, so one
    // password gives each buffer a key of its own. Data already encrypted can be read only while
    // this order, the hash and kIterations stay as they are.
    salt.append(randomBlock + kInitialVectorSize, randomBlock + kRandomBlockSize);
    Key key;
    const int derived =
        PKCS5_PBKDF2_HMAC(password.data(), static_cast<int>(password.size()),
                          reinterpret_cast<const unsigned char*>(salt.data()), static_cast<int>(salt.size()),
                          kIterations, EVP_sha512(), static_cast<int>(key.size()), key.data());
    ThrowUnless(derived == 1, kGeneralFailure);
    return key;
}

enum class Direction
{
    // The values go to EVP_CipherInit_ex as they are, where 0 decrypts and 1 encrypts.
    Decrypt = 0,
    Encrypt = 1,
};

/// Appends the data in its other form.
void Transform(Direction direction, const std::string& password, const std::uint8_t* randomBlock,
               const std::uint8_t* data, std::size_t size, ByteBuffer& output)
{
    const std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> cipher(EVP_CIPHER_CTX_new(),
                                                                                 &EVP_CIPHER_CTX_free);
    const Key key = DeriveKey(password, randomBlock);
    // The context is tested first, so a failed allocation never reaches the call. Of randomBlock
    // the cipher reads only the first 16 bytes.
    ThrowUnless(cipher && EVP_CipherInit_ex(cipher.get(), EVP_aes_256_cbc(), nullptr, key.data(), randomBlock,
                                            static_cast<int>(direction)) == 1,
                kGeneralFailure);

    std::size_t end = output.size();
    // Padding adds 1 to 16 bytes, so one more block is room enough: 20 bytes become 32.
    output.resize(end + size + kCipherBlockSize);
    int written = 0;
    // The cipher counts in int.
    constexpr std::size_t kStep = std::size_t{1} << 30;
    // end moves by what the cipher wrote, not by what it was fed, since it may hold bytes back
    // until a block is full.
    for (std::size_t done = 0; done < size; done += kStep, end += static_cast<std::size_t>(written))
        ThrowUnless(EVP_CipherUpdate(cipher.get(), output.data() + end, &written, data + done,
                                     static_cast<int>(std::min(kStep, size - done))) == 1,
                    kGeneralFailure);
    // Decryption checks the padding here, so a wrong password or damaged data usually shows up at
    // this step, hence the other code.
    ThrowUnless(EVP_CipherFinal_ex(cipher.get(), output.data() + end, &written) == 1, kInvalidArgument);
    output.resize(end + static_cast<std::size_t>(written));
}

ByteBuffer ToBuffer(const std::string& bytes) { return ByteBuffer(bytes.begin(), bytes.end()); }

}  // namespace

ByteBuffer Encrypt_throws(const ByteBuffer& data, const std::string& password)
{
    ByteBuffer result(kRandomBlockSize);
    ThrowUnless(RAND_bytes(result.data(), static_cast<int>(result.size())) == 1, kGeneralFailure);
    const ByteBuffer randomBlock = result;
    Transform(Direction::Encrypt, password, randomBlock.data(), data.data(), data.size(), result);
    return result;
}

ByteBuffer Encrypt_throws(const std::string& data, const std::string& password)
{
    return Encrypt_throws(ToBuffer(data), password);
}

ByteBuffer Decrypt_throws(const ByteBuffer& encrypted, const std::string& password)
{
    // Even empty data encrypts to one block of padding, so the shortest valid buffer has 48 bytes.
    ThrowUnless(encrypted.size() > kRandomBlockSize, kInvalidArgument);
    ByteBuffer result;
    Transform(Direction::Decrypt, password, encrypted.data(), encrypted.data() + kRandomBlockSize,
              encrypted.size() - kRandomBlockSize, result);
    return result;
}

ByteBuffer Decrypt_throws(const std::string& encrypted, const std::string& password)
{
    return Decrypt_throws(ToBuffer(encrypted), password);
}

}  // namespace Vyk
