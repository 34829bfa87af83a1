/*
 * Checks that encrypted data comes back with the same password, that stored data from before can
 * still be read, and that wrong passwords or short input end in one and the same error. Results
 * are compared as strings, for which the helpers turn buffers and exceptions into text.
 */
#include <Vyk/Foundation/Text/Base64.h>
#include <Vyk/Foundation/Text/Encryption.h>

#include "BuildSettings.h"

#include <stdexcept>

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

std::string Text(const ByteBuffer& buffer) { return std::string(buffer.begin(), buffer.end()); }

std::string DecryptionError(const std::string& encrypted, const std::string& password)
{
    try
    {
        // The prefix keeps a decryption that succeeds from being mistaken for an error text.
        return "none: " + Text(Decrypt_throws(encrypted, password));
    }
    catch (const std::runtime_error& error)
    {
        return error.what();
    }
}

constexpr const char* kInvalidArgument = "exception raised with hresult code -2147024809 (0x80070057)";

}  // namespace

TEST(Encryption, GivesTheDataBack)
{
    // The size is 32 bytes plus the data padded to the next multiple of 16, with at least one byte
    // of padding. So 15 bytes give 32 + 16 = 48, while 16 need another block and give 64.
    for (const auto& [size, encryptedSize] : {std::pair(0, 48), std::pair(15, 48), std::pair(16, 64)})
    {
        const std::string data(static_cast<std::size_t>(size), '\0');
        const ByteBuffer encrypted = Encrypt_throws(data, "password");
        EXPECT_EQ(encrypted.size(), static_cast<std::size_t>(encryptedSize));
        // The same data and password give different bytes each time, so encrypted results cannot
        // be compared with each other.
        EXPECT_NE(encrypted, Encrypt_throws(data, "password"));
        EXPECT_EQ(Text(Decrypt_throws(encrypted, "password")), data);
    }
}

TEST(Encryption, ReadsWhatEarlierVersionsWrote)
{
    // The stored text fits one salt, so builds with another one skip the test.
    if (std::string(VYK_ENCRYPTION_SALT) != "uVRlPsMwJAaj/OexJidf")
        GTEST_SKIP() << "Written with the usual salt.";
    const std::string stored = Base64Decode(
        "zJMC0B1DH08uV8Dx1iqilPr48Af3Wob9XXa1RbeXaNZy/oOq1OrPX3anOOOUWDq2B/un/XNQtUXyJtFKQAzg7A");
    EXPECT_EQ(Text(Decrypt_throws(stored, "password")), "photographs exist once");
    EXPECT_EQ(DecryptionError(stored, "Password"), kInvalidArgument);
}

TEST(Encryption, RefusesWhatIsTooShort)
{
    // The smallest valid size is 48, one more than the last case.
    for (const std::size_t size : {0, 31, 32, 47})
        EXPECT_EQ(DecryptionError(std::string(size, 'x'), ""), kInvalidArgument);
}
