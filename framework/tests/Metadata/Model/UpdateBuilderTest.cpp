/*
 * Checks when a metadata update is refused or skipped before the file matters, and what it reports
 * once the file does matter. An update is built by chained calls, each returning the update, and
 * Apply judges the whole chain at the end, giving a status and log lines.
 */
#include <Vyk/Core/Image.h>
#include <Vyk/Metadata/Model/UpdateBuilder.h>
#include <Vyk/Metadata/Xmp/XmpNamespaces.h>

#include "Support/LogCapture.h"
#include "Support/TemporaryFolder.h"

#include <functional>

#include <gmock/gmock.h>

using namespace Vyk::Metadata;

TEST(UpdateBuilder, RefusesContradictions)
{
    const Vyk::XmpTag label{Vyk::XmpNamespace::kXmp, "Label"};
    using Build = std::function<VYKMetadataUpdate(VYKMetadataUpdate)>;
    // Repeating a setting is refused even when nothing differs, as with "Red" twice or two empty
    // lists of locations.
    const std::pair<Build, const char*> cases[] = {
        {[](auto update) { return update.UpdateTag(TagId::Rating, 3).UpdateTag(TagId::Rating, 4); },
         "UpdateTags: Tag 6 was updated already."},
        {[&](auto update) { return update.UpdateXmpTag(label, "Red").UpdateXmpTag(label, "Red"); },
         "UpdateXmpTags: Xmp tag Label was updated already."},
        {[](auto update) { return update.SetLocations({}).SetLocations({}); },
         "SetLocations: Locations were set already."},
        {[](auto update) { return update.UpdateTag(TagId::Rating, 3).RemoveTag(TagId::Rating); },
         "Validate: The same tag is updated and removed."},
        {[&](auto update) { return update.UpdateXmpTag(label, "Red").RemoveXmpTag(label); },
         "Validate: The same xmp tag is updated and removed."},
    };
    for (const auto& [build, message] : cases)
    {
        const VykTest::LogCapture log;
        // The file does not exist, so this status also shows that contradictions are found before
        // the file is opened.
        EXPECT_EQ(build({}).Apply("missing.jpg"), MetadataUpdateStatus::DuplicatedItemsError);
        EXPECT_TRUE(log.Contains(message)) << message;
        EXPECT_TRUE(log.Contains("Apply: Metadata update configuration is incorrect."));
    }
}

TEST(UpdateBuilder, LooksAtTheFileOnlyWhenThereIsWork)
{
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder folder;
    const std::string png = folder.File("image.png");
    // The file exists but is empty, so there is no image data in it to go by.
    VykTest::WriteFile(png, "");
    const auto rate = [](const std::string& path, const std::vector<Location>& locations) {
        return Vyk::Image::UpdateMetadata(path, {{TagId::Rating, 3}}, {}, locations);
    };
    // With no locations there is nowhere to write, so a missing file is no error.
    EXPECT_EQ(rate("missing.jpg", {}), MetadataUpdateStatus::Skipped);
    EXPECT_EQ(VYKMetadataUpdate().Apply("missing.jpg"), MetadataUpdateStatus::Skipped);
    // The same location twice is not a contradiction here: the update goes on to the file and
    // fails there.
    EXPECT_EQ(rate("missing.jpg", {Location::XMP, Location::XMP}), MetadataUpdateStatus::Error);
    EXPECT_TRUE(log.Contains("Apply: Unknown image format."));
    EXPECT_EQ(rate(png, {Location::XMP}), MetadataUpdateStatus::Error);
    EXPECT_TRUE(log.Contains("Apply: Metadata update is not supported for format 20. Its files end in .png."));
}
