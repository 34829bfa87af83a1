/*
 * Checks in which directory a DNG tag is looked up when a file holds several images. The helpers
 * build such an Exif, the tests add single tags by path, and the path chosen by DngPropertyID is
 * compared with the expected one.
 */
#include <Vyk/Foundation/FeatureToggles.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/DNG/DngPropertyId.h>
#include <Vyk/Metadata/Exif/TagSetters.h>

#include <gtest/gtest.h>

using Vyk::DngPropertyID;
using Vyk::DngTag;

namespace
{

// Describes a square image in the directory at path, with size as both width and height.
void AddIfd(VYKExif& exif, const VYKPropertyID& path, std::uint16_t subfileType, std::uint16_t size)
{
    const std::uint16_t compression = 7;
    AddValueToExif(exif, path + 254, &subfileType, 1, "type");
    AddValueToExif(exif, path + 256, &size, 1, "width");
    AddValueToExif(exif, path + 257, &size, 1, "height");
    AddValueToExif(exif, path + 259, &compression, 1, "compression");
}

/// A thumbnail, an enhanced image and the raw image.
VYKExifLocal MakeDng()
{
    VYKExifLocal exif;
    const std::uint32_t offsets[2] = {};
    AddValueToExif(exif, {0, 330}, offsets, 2, "SubIFDs");
    // The subfile type tells the images apart. The enhanced image is larger than the raw one, so
    // picking the largest would give the wrong directory.
    AddIfd(exif, {0}, 1, 100);
    AddIfd(exif, {0, 330, 0}, 16, 2000);
    AddIfd(exif, {0, 330, 1}, 0, 1000);
    return exif;
}

}  // namespace

TEST(DngPropertyId, TagsAreFoundWhereWritersPutThem)
{
    struct Case
    {
        DngTag tag;
        // Path of the one tag added to the file, or empty to add none.
        const char* present;
        const char* found;
    };
    // With no tag present, BlackLevel points to the raw image at 0:330:1, the other two to
    // directory 0. A tag that exists elsewhere, be it in another image or in the profile at
    // 0:50933, is found there instead.
    const Case cases[] = {
        {DngTag::BlackLevel, "", "0:330:1:50714"},
        {DngTag::BlackLevel, "0:330:1:50714", "0:330:1:50714"},
        {DngTag::BlackLevel, "0:50714", "0:50714"},
        {DngTag::BlackLevel, "0:330:0:50714", "0:330:0:50714"},
        {DngTag::ColorMatrix1, "", "0:50721"},
        {DngTag::ColorMatrix1, "0:330:0:50721", "0:330:0:50721"},
        {DngTag::ColorMatrix1, "0:50933:50721", "0:50933:50721"},
        {DngTag::PreviewApplicationName, "", "0:50966"},
        {DngTag::PreviewApplicationName, "0:330:1:50966", "0:330:1:50966"},
    };
    for (const Case& c : cases)
    {
        VYKExifLocal exif = MakeDng();
        if (*c.present != '\0') exif.SetRawTagValue(VYKPropertyID(c.present), kPropertyTypeByte, {1});
        const DngPropertyID dng(exif);
        EXPECT_EQ(dng.Get(c.tag).ToString(), c.found);
        EXPECT_EQ(dng.HasTag(c.tag), *c.present != '\0');
        EXPECT_EQ(dng.GetTagValuesCount(c.tag), *c.present == '\0' ? 0 : 1);
    }
}

TEST(DngPropertyId, EnhancedImagesHaveTheirOwnTags)
{
    VYKExifLocal exif = MakeDng();
    exif.SetRawTagValue({0, 330, 1, 50717}, kPropertyTypeByte, {1});
    EXPECT_FALSE(DngPropertyID(exif).IsUsedEnhancedIFD());
    // The toggle counts while the DngPropertyID is built, so it can be turned off again before the
    // checks. It is global and would otherwise stay on for later tests.
    Vyk::FeatureToggles::Enable(Vyk::FeatureToggles::Key::SupportEnhancedDNG);
    const DngPropertyID dng(exif);
    Vyk::FeatureToggles::Disable(Vyk::FeatureToggles::Key::SupportEnhancedDNG);
    EXPECT_TRUE(dng.IsUsedEnhancedIFD());
    EXPECT_EQ(dng.Get(DngTag::WhiteLevel).ToString(), "0:330:0:50717");
    // The white level of the raw image is not borrowed for the enhanced one.
    EXPECT_FALSE(dng.HasTag(DngTag::WhiteLevel));
}

TEST(DngPropertyId, WithoutAnImageItsTagsAreAbsent)
{
    VYKExifLocal exif;
    // Both tags exist in directory 0, but nothing there describes an image, so they are reported
    // as absent.
    exif.SetRawTagValue({0, 50966}, kPropertyTypeAscii, {'x'});
    exif.SetRawTagValue({0, 50714}, kPropertyTypeByte, {1});
    const DngPropertyID dng(exif);
    for (const DngTag tag : {DngTag::PreviewApplicationName, DngTag::BlackLevel})
    {
        EXPECT_FALSE(dng.HasTag(tag));
        EXPECT_FALSE(dng.GetTagValue(tag).IsValid());
        EXPECT_TRUE(dng.GetRawTagValue(tag).empty());
    }
}

TEST(DngPropertyId, DngTagsHaveTheirNumbers)
{
    for (const int tag : {50706, 50740, 51125, 52543})
        EXPECT_TRUE(Vyk::IsDngTag({0, tag})) << tag;
    // 50742 lies between accepted numbers, so a single range check would not do.
    for (const int tag : {271, 50742, 52539})
        EXPECT_FALSE(Vyk::IsDngTag({0, tag})) << tag;
    EXPECT_FALSE(Vyk::IsDngTag({}));
}
