/*
 * Checks that the full EXIF loading options request the XMP sidecar, that the reduced ones leave
 * the entry unset, and that the help text covers the save options.
 */
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>

#include <algorithm>
#include <string_view>

#include <gtest/gtest.h>

TEST(LoadSaveOptions, AskForTheSidecar)
{
    EXPECT_EQ(Vyk::ExifLoadingOptionsFull()[Vyk::kImageLoadOptionXMPSidecar], Vyk::Value(true));
    EXPECT_FALSE(Vyk::ExifLoadingOptionsNoXmpSidecar()[Vyk::kImageLoadOptionXMPSidecar].IsValid());
}

TEST(LoadSaveOptions, AreDocumented)
{
    const std::string_view text = Vyk::SaveOptionsDocumentation();
    // The line count is exact, so adding or removing a line of the help text means changing this
    // number too.
    EXPECT_EQ(std::count(text.begin(), text.end(), '\n'), 20);
    EXPECT_TRUE(text.ends_with("Only supported by JPEG format.\n"));
    // The line break after the key means that a key must end its line; a mention in mid-sentence
    // does not count.
    for (const char* key : {Vyk::kImageSaveOptionTIFFForce8bits, Vyk::kImageSaveOptionTIFFForce16bits,
                            Vyk::kImageSaveOptionTIFFCompression, Vyk::kImageSaveOptionJPEGQuality,
                            Vyk::kImageSaveOptionEXIFData, Vyk::kImageSaveOptionOutputColorProfile,
                            Vyk::kImageSaveOptionNoThumbnail, Vyk::kImageSaveOptionSoftwareTagOverwrite,
                            Vyk::kImageSaveOptionCustomSoftwareTag, Vyk::kImageSaveOptionAutoRotation})
        EXPECT_NE(text.find(std::string(key) + '\n'), text.npos) << key;
}
