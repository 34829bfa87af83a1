/*
 * Builds small tag stores by hand and checks what VYKExifLoader_LibTiff concludes from them,
 * without reading a TIFF file. The first test asks which directory holds the main image and which
 * the thumbnail; the second asks whether a store looks like an edited image followed by its
 * original. MakeExif fills the stores from pairs of path and value.
 */
#include <Vyk/Foundation/Values/Value.h>

#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Loaders/TiffExifLoader.h"
#include "Metadata/Tiff/PixelTags.h"
#include "Support/LogCapture.h"

#include <gtest/gtest.h>

namespace
{

VYKExifLocal MakeExif(std::initializer_list<std::pair<VYKPropertyID, Vyk::Value>> tags)
{
    VYKExifLocal exif;
    for (const auto& [tag, value] : tags)
        EXPECT_TRUE(exif.SetTagValue(tag, value)) << tag;
    return exif;
}

TEST(TiffExifLoader, FindsTheImagesOfAFile)
{
    const VYKPropertyID photoshopThumbnail{0, 34377, 1036};
    // The value 1 is a filler for tags whose presence is what the case needs.
    const auto raw = [](const VYKPropertyID& tag) { return std::pair(tag, Vyk::Value(1)); };
    // In TIFF, tag 256 is the image width, bit 0 of 254 marks a reduced image, and 513 points to
    // an embedded JPEG. So 254 = 1 in directory 0 moves the main image to directory 1, and that
    // reduced image in front isn't reported as a thumbnail. With no image at all, directory 0 is
    // still the answer.
    struct
    {
        const char* description;
        VYKExifLocal exif;
        VYKPropertyID main;
        std::optional<VYKPropertyID> thumbnail;
    } cases[] = {
        {"pages", MakeExif({raw({0, 256}), raw({1, 256})}), {0}, {}},
        {"a thumbnail behind",
         MakeExif({raw({0, 256}), raw({1, 256}), {{1, 254}, 1}}),
         {0},
         VYKPropertyID{1}},
        {"a thumbnail in front", MakeExif({raw({0, 256}), {{0, 254}, 1}, raw({1, 256})}), {1}, {}},
        {"a JPEG thumbnail", MakeExif({raw({0, 256}), raw({1, 513})}), {0}, VYKPropertyID{1}},
        {"no image", MakeExif({}), {0}, {}},
    };
    for (const auto& [description, exif, main, thumbnail] : cases)
    {
        EXPECT_EQ(VYKExifLoader_LibTiff::FindMainImageDir(exif), main) << description;
        EXPECT_EQ(VYKExifLoader_LibTiff::FindThumbnailDir(exif), thumbnail) << description;
    }
    // Directory 0 has no width in the store, but the list of damaged tags names it, so the search
    // must not move on to directory 1.
    VYKExifLocal damaged = MakeExif({raw({1, 256})});
    EXPECT_TRUE(AddToTagList(damaged, Tags::kParsedDamagedTags, {{0, 256}}));
    EXPECT_EQ(VYKExifLoader_LibTiff::FindMainImageDir(damaged), Vyk::kMainDirectory)
        << "not the second page in place of the first";
    VYKExifLocal photoshop;
    photoshop.SetRawTagValue(photoshopThumbnail, kPropertyTypeByte, {1});
    EXPECT_EQ(VYKExifLoader_LibTiff::FindThumbnailDir(photoshop), photoshopThumbnail);
}

TEST(TiffExifLoader, RecognisesAnEditedImageWithItsOriginal)
{
    const VykTest::LogCapture log;
    // Each call starts from a store that conforms and applies the changes on top, so a refusal can
    // be traced to the one tag that was changed.
    const auto conforms = [](std::initializer_list<std::pair<VYKPropertyID, Vyk::Value>> changes) {
        VYKExifLocal exif = MakeExif({{{0, 305}, "Editor 3"}, {{1, 65006}, "settings"}});
        for (const auto& [tag, value] : changes)
            EXPECT_TRUE(exif.SetTagValue(tag, value)) << tag;
        return VYKExifLoader_LibTiff::ConformsToNonDestructiveWorkflow(exif, "Editor");
    };
    // "Editor 3" is accepted for "Editor", so the software's text may say more than the name.
    // Refused are another software, empty settings in directory 1, a directory 1 marked as
    // reduced, and a third directory.
    EXPECT_TRUE(conforms({}));
    EXPECT_TRUE(conforms({{{0, 254}, 0}}));
    EXPECT_FALSE(conforms({{{0, 305}, "Other"}}));
    EXPECT_TRUE(log.Contains("expecting tag Editor but got Other - rejecting image"));
    EXPECT_FALSE(conforms({{{1, 65006}, ""}}));
    EXPECT_FALSE(conforms({{{1, 254}, 1}}));
    EXPECT_FALSE(conforms({{{2, 256}, 1}}));
}

}  // namespace
