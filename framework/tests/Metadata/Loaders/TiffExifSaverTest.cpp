/*
 * Checks which tags VYKExifSaver_LibTiff::PrepareOutputExif takes over from a source store into
 * the store to be written. An ordinary file keeps the descriptive tags and loses those that
 * describe the stored pixels; a non-destructive one has its settings moved from directory 0 to
 * directory 1. Nothing is written to disk.
 */
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Query/IccTags.h>

#include "Metadata/Loaders/TiffExifSaver.h"
#include "Support/LogCapture.h"

#include <gtest/gtest.h>

namespace
{

using TiffType = VYKExifSaver_LibTiff::TiffType;

TEST(TiffExifSaver, KeepsWhatIsNotAboutPixels)
{
    VYKExifLocal source;
    source.SetTagValue({0, 271}, "Maker");
    source.SetTagValue({0, 273}, 8);
    source.SetTagValue({1, 256}, 4000);
    source.SetRawTagValue({0, 42113}, kPropertyTypeAscii, {'0', 0});  // no data, in maps
    source.SetTagValue({0, 65006}, "settings");
    VYKExif_SetICCProfile_adobeRGB(&source);

    VYKExif output;
    ASSERT_TRUE(VYKExifSaver_LibTiff::PrepareOutputExif(source, ExifSave::Yes, ColorProfileSave::Yes,
                                                        TiffType::Ordinary, output));
    EXPECT_TRUE(output.HasTag({0, 271}) && output.HasTag({0, 42113}) && output.HasTag({0, 34675}));
    // Tag 273 holds the strip offsets and 256 the width of a second image. Both describe the
    // source's pixel layout, which doesn't hold for the new file.
    EXPECT_FALSE(output.HasTag({0, 273}) || output.HasTag({1, 256}));
    EXPECT_EQ(output.GetTagValue({0, 65006}), Vyk::Value("settings"));
    EXPECT_TRUE(output.HasTag({0, 282})) << "the format wants a resolution";

    // The same source again with both options off: the maker and the ICC profile (34675) must now
    // stay out.
    VYKExifLocal little;
    ASSERT_TRUE(VYKExifSaver_LibTiff::PrepareOutputExif(source, ExifSave::No, ColorProfileSave::No,
                                                        TiffType::Ordinary, little));
    EXPECT_FALSE(little.HasTag({0, 271}) || little.HasTag({0, 34675}));
}

TEST(TiffExifSaver, MovesTheSettingsToTheOriginalImage)
{
    const VykTest::LogCapture log;
    VYKExifLocal source;
    // Captures the source by reference, so the tag set further down takes effect in the second
    // call.
    const auto prepare = [&](VYKExif& output) {
        return VYKExifSaver_LibTiff::PrepareOutputExif(source, ExifSave::Yes, ColorProfileSave::Yes,
                                                       TiffType::NonDestructive, output);
    };
    VYKExifLocal refused;
    // The source is still empty here. Without settings at 0:65006 there is nothing to move, and
    // the call must fail and say so in the log.
    EXPECT_FALSE(prepare(refused));
    EXPECT_TRUE(log.Contains("Failed to save as non-destructive: tag 0:65006 is missing."));

    source.SetTagValue({0, 65006}, "settings");
    VYKExifLocal output;
    EXPECT_TRUE(prepare(output));
    EXPECT_EQ(output.GetTagValue({1, 65006}), Vyk::Value("settings"));
    // The settings are moved, not copied. Directory 1 must not be marked by tag 254 either, as the
    // loader's ConformsToNonDestructiveWorkflow refuses a store with 1:254 set to 1.
    EXPECT_FALSE(output.HasTag({0, 65006}) || output.HasTag({1, 254}));
}

}  // namespace
