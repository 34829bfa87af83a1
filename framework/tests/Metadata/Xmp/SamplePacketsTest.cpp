/*
 * Round-trips real packets and lets exiftool judge the result. Exiftool first extracts the XMP of
 * the sample files into one folder; each packet that loads then gets another rating through the
 * schema and is saved under the same name in a second folder. The descriptions of both folders are
 * compared file by file, so damage done by loading, mapping or saving shows up as a difference.
 */
#include <Vyk/Metadata/Xmp/XmpMeta.h>
#include <Vyk/Metadata/Xmp/XmpSchema.h>

#include "Support/ExifTool.h"
#include "Support/LogCapture.h"
#include "Support/Samples.h"
#include "Support/TemporaryFolder.h"

#include <filesystem>

#include <gtest/gtest.h>
#include <nlohmann/json.hpp>

using namespace Vyk;
using VykTest::RunExifTool;

namespace
{

/// What exiftool finds in the packets of a folder, by file name.
nlohmann::json Describe(const std::filesystem::path& folder)
{
    nlohmann::json files;
    for (nlohmann::json& file :
         nlohmann::json::parse(RunExifTool("-j -G0:4 -a -n -struct -XMP:all '" + folder.string() + "'")))
    {
        // The name must be taken before SourceFile is erased below. It is the key by which a
        // packet meets its counterpart, as the folders differ.
        const std::string name = std::filesystem::path(file["SourceFile"].get<std::string>()).filename();
        for (const char* changed : {"SourceFile", "XMP:XMPToolkit", "XMP:Rating"})
            file.erase(changed);
        files[name] = file;
    }
    return files;
}

}  // namespace

TEST(SamplePacketsTest, SurviveTheChangeOfOneProperty)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    VYK_SKIP_WITHOUT_EXIFTOOL();
    VykTest::LogCapture log;
    const VykTest::TemporaryFolder folder;
    const std::filesystem::path before = folder.Path() / "before";
    const std::filesystem::path after = folder.Path() / "after";
    create_directory(before);
    create_directory(after);
    // The copy number from %-c keeps samples of equal name from different subfolders apart.
    RunExifTool("-q -b -XMP -w '" + before.string() + "/%f_%e%-c.xmp' -r '" +
                VykTest::SamplesFolder().string() + "'");

    int changed = 0;
    for (const auto& file : std::filesystem::directory_iterator(before))
    {
        XmpMeta packet;
        if (packet.LoadFromXMPFile(file.path(), nullptr).code != XmpMeta::LoadStatusCode::Success)
        {
            // A packet that does not load has no counterpart in the second folder, so it must not
            // be described among the expected ones.
            remove(file.path());
            continue;
        }
        std::unique_ptr<XMP::FullSchema> schema = packet.GetXMPSchema();
        // The new rating differs from the old whatever that was: 4 becomes 5, and 5 or an absent
        // rating becomes 4.
        schema->iptc.xmp_Rating = schema->iptc.xmp_Rating == 4 ? 5 : 4;
        EXPECT_TRUE(packet.SetXMPSchema(*schema)) << file.path();
        EXPECT_TRUE(packet.SaveToXMPFile(after / file.path().filename()));
        ++changed;
    }
    EXPECT_GT(changed, 15);

    nlohmann::json expected = Describe(before);
    expected.erase("utf16le-non-bmp_xmp.xmp");  // exiftool reads only its UTF-8 form right
    const nlohmann::json found = Describe(after);
    for (const auto& [name, properties] : expected.items())
        EXPECT_EQ(nlohmann::json::diff(properties, found[name]).dump(2), "[]") << name;
}
