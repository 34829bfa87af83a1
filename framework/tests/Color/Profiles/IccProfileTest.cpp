/*
 * Checks how a VYKICCProfile takes, shares and gives up its bytes, whether they come from memory,
 * a stream or a file. A test fills a profile and reads it back through Text or compares its
 * pointer. The last test instead reads the color space tag of exif data and compares the log.
 */
#include <Vyk/Color/Profiles/IccProfile.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Support/LogCapture.h"
#include "Support/TemporaryFolder.h"

#include <gtest/gtest.h>

namespace
{

std::string Text(const VYKICCProfile& icc) { return {static_cast<const char*>(icc.data), icc.size}; }

}  // namespace

TEST(IccProfile, CopiesAdoptsAndForgetsBytes)
{
    VYKICCProfile icc, copy;
    EXPECT_TRUE(VYKICCProfile_Set(&icc, "abc", 3, true));
    EXPECT_TRUE(VYKICCProfile_Copy(&icc, &copy));
    const void* bytes = copy.data;
    // The new bytes have the size of the old ones, so the buffer stays and is filled again.
    EXPECT_TRUE(VYKICCProfile_Set(&copy, "xyz", 3, true));
    EXPECT_EQ(copy.data, bytes);
    EXPECT_EQ(Text(icc) + Text(copy), "abcxyz");

    // The source lies inside the buffer being set, so it must be read before that buffer is freed
    // or overwritten.
    EXPECT_TRUE(VYKICCProfile_Set(&copy, static_cast<const char*>(copy.data) + 1, 2, true));
    EXPECT_EQ(Text(copy), "yz");

    const VYKICCProfile empty;
    // The result is false, yet the target is emptied and does not keep "yz".
    EXPECT_FALSE(VYKICCProfile_Copy(&empty, &copy));
    EXPECT_EQ(copy.data, nullptr);

    const char constant[] = "constant";
    // False is no failure here: the profile now points to the array itself, which Reset must not
    // free.
    EXPECT_FALSE(VYKICCProfile_Set(&icc, constant, 8, false));
    EXPECT_EQ(icc.data, constant);
    EXPECT_TRUE(VYKICCProfile_Reset(&icc));
    EXPECT_EQ(icc.size, 0u);
    EXPECT_FALSE(VYKICCProfile_Destroy(nullptr));
}

TEST(IccProfile, LoadsWholeStreamsOnly)
{
    VYKICCProfile icc;
    VYKStreamBuffer stream("profile", 7);
    EXPECT_TRUE(VYKICCProfile_Load(&icc, &stream));
    EXPECT_EQ(Text(icc), "profile");
    // From position 1 the first byte would be missing, so the load fails and also drops the
    // profile loaded before.
    ASSERT_TRUE(stream.Seek(1, VYKStream::kFromStart));
    EXPECT_FALSE(VYKICCProfile_Load(&icc, &stream));
    EXPECT_EQ(icc.data, nullptr);
}

TEST(IccProfile, KeepsItsBytesInAFile)
{
    const VykTest::TemporaryFolder folder;
    const std::string path = folder.File("profile.icc");
    VYKICCProfile icc;
    EXPECT_FALSE(VYKICCProfile_Save(&icc, path.c_str()));
    EXPECT_FALSE(std::filesystem::exists(path));

    ASSERT_TRUE(VYKICCProfile_Set(&icc, "a\0b", 3, true));
    EXPECT_TRUE(VYKICCProfile_Save(&icc, path.c_str()));
    VYKICCProfile loaded;
    EXPECT_TRUE(VYKICCProfile_Load(&loaded, path.c_str()));
    EXPECT_EQ(Text(loaded), Text(icc));
    VYKICCProfile_Destroy(&icc);
    VYKICCProfile_Destroy(&loaded);
}

TEST(IccProfile, ReadsTheColorSpaceTag)
{
    VYKExifLocal exif;
    EXPECT_FALSE(GetExifColorspace(exif));
    const VykTest::LogCapture log;
    // Only 3 is unknown; the single log line expected below shows that the other values log
    // nothing.
    for (const auto& [value, known] : {std::pair(1, true), {3, false}, {0xFFFD, true}, {0xFFFF, true}})
    {
        ASSERT_TRUE(exif.SetTagValue(VYKPropertyID("E:40961"), Vyk::Value(value)));
        const auto colorSpace = GetExifColorspace(exif);
        EXPECT_EQ(colorSpace, known ? std::optional(ExifColorSpace(value)) : std::nullopt);
    }
    EXPECT_EQ(log.Lines(), std::vector<std::string>{
                               "WARNING GetExifColorspace:: Unsupported ColorSpace value found in exif 3"});
}
