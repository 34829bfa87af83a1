/*
 * Compares MD5 digests, as upper-case hexadecimal text, with known values, also for empty input.
 */
#include "Platform/Digest.h"

#include <gtest/gtest.h>

TEST(Digest, MD5AsText)
{
    EXPECT_EQ(Vyk::ToHexadecimal(Vyk::Md5("abc", 3)), "900150983CD24FB0D6963F7D28E17F72");
    EXPECT_EQ(Vyk::ToHexadecimal(Vyk::Md5(nullptr, 0)), "D41D8CD98F00B204E9800998ECF8427E");
}
