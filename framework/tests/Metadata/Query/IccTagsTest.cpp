/*
 * Tests that the tags describing the colour space of an image change together with its ICC
 * profile. Describe gathers three tags and the size of the profile into one string, so a tag left
 * behind by an earlier call shows up. The first test goes through the setters on one store, each
 * call replacing what the previous one wrote. The second passes the store its own profile.
 */
#include <Vyk/Color/Profiles/IccProfile.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Query/IccTags.h>

#include <gtest/gtest.h>

namespace
{

/// Colour space, interoperability index, the framework's own tag and the size of the profile.
std::string Describe(const VYKExif& exif)
{
    // The start values stand for missing tags; a missing index shows as two blanks in a row.
    int colorSpace = 0, id = -1;
    std::string index;
    exif.GetTagValueAs(VYKPropertyID("E:40961"), &colorSpace);
    exif.GetTagValueAs(VYKPropertyID("E:40965:1"), &index);
    exif.GetTagValueAs(VYKPropertyID("D:9"), &id);
    return std::to_string(colorSpace) + " " + index + " " + std::to_string(id) + " " +
           std::to_string(VYKExif_GetICCProfileNoCopy(&exif).size);
}

}  // namespace

TEST(IccTags, KeepAllDescriptionsInStep)
{
    VYKExifLocal exif;
    // The gamma tag, here 2.2, shows which setters leave it in place.
    ASSERT_TRUE(exif.SetTagValue(VYKPropertyID("E:42240"), Vyk::Value(Vyk::Rational_T<unsigned>(22, 10))));
    const std::string profile(700, 'p');
    EXPECT_TRUE(VYKExif_SetICCProfileOrSRGB(&exif, profile.data(), 700));
    EXPECT_EQ(Describe(exif), "65535  9 700");
    // Without profile data the call returns false but still changes the image: it is described as
    // sRGB, and the old 700 bytes are gone.
    EXPECT_FALSE(VYKExif_SetICCProfileOrSRGB(&exif, profile.data(), 0));
    EXPECT_EQ(Describe(exif), "1  0 0");
    EXPECT_TRUE(exif.HasTag(VYKPropertyID("E:42240")));

    EXPECT_TRUE(VYKExif_SetICCProfile_adobeRGB(&exif));
    EXPECT_EQ(Describe(exif), "65535 R03 1 560");
    EXPECT_TRUE(VYKExif_SetICCProfile_sRGB(&exif));
    EXPECT_EQ(Describe(exif), "1 R98 0 0");
    // The gamma outlived the calls with profile data but not the two setters for named colour
    // spaces.
    EXPECT_FALSE(exif.HasTag(VYKPropertyID("E:42240")));
    EXPECT_FALSE(VYKExif_SetICCProfile_sRGB(nullptr));
}

TEST(IccTags, EmbedTheProfileThatTheStoreHolds)
{
    VYKExifLocal exif;
    const std::string profile(700, 'p');
    ASSERT_TRUE(VYKExif_SetICCProfileOrSRGB(&exif, profile.data(), 700));
    const VYKICCProfile own = VYKExif_GetICCProfileNoCopy(&exif);
    // The source is the memory of the value being replaced, so its bytes must be copied before the
    // old value is released. The profile is fetched anew below because own may no longer be valid.
    EXPECT_TRUE(VYKExif_SetICCProfileOrSRGB(&exif, own.data, static_cast<std::uint32_t>(own.size)));
    const VYKICCProfile icc = VYKExif_GetICCProfileNoCopy(&exif);
    EXPECT_EQ(std::string(static_cast<const char*>(icc.data), icc.size), profile);
}
