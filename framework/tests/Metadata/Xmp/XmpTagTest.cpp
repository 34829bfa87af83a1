/*
 * Checks that a URI made from unowned text points to the caller's characters without copying them.
 */
#include <Vyk/Metadata/Xmp/XmpTag.h>

#include <gtest/gtest.h>

TEST(URI, RefersToTheTextThatItIsGiven)
{
    const std::string text = "http://example.com/ns/1.0/";
    EXPECT_TRUE(Vyk::URI::FromUnownedString(text).Text().data() == text.data());
    EXPECT_TRUE(Vyk::URI::FromUnownedString(text.c_str()).Text().data() == text.data());
}
