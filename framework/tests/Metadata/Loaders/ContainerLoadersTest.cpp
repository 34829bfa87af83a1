/*
 * Loads files that describe image data or point to it, and checks the tags that result. The
 * .vykbayer and .vykmultiimages files are text tables, the .cfa file begins with a binary header.
 * Relative paths in the tables count from the folder of the table. VykBayerSideData carries a
 * dictionary together with that folder inside the private tags, so paths can still be resolved
 * once the file is closed.
 */
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Loaders/VykMultiImagesExifLoader.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Query/VykBayerSideData.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Metadata/Loaders/VykBayerExifLoader.h"
#include "Support/LogCapture.h"
#include "Support/RawFiles.h"
#include "Support/TemporaryFolder.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace std::string_literals;

namespace
{

/// Loads a file of the folder.
bool Load(const VykTest::TemporaryFolder& folder, const char* name, Vyk::Exif& exif)
{
    return VYKExif_Load(exif.GetInternalExif(), (folder.Path() / name).c_str());
}

}  // namespace

TEST(ContainerLoaders, DescribeRawDataInOtherFiles)
{
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder folder;
    // The raw string keeps the backslash as it is, and the path is later expected with a normal
    // separator. The key "wrong" names no tag and must not make the loading fail.
    VykTest::WriteFile(folder.Path() / "a.vykbayer", R"(
        image = { path = "raw\mosaic.tif", bitsPerSample = 12, defects = "defects.txt" }
        exif = { ["0:271"] = "SONY", ["0:272"] = "ILCE-9", ["0:256"] = 600, ["0:257"] = 400,
                 ["E:34855"] = 100, ["D:11"] = 0xB4B4B4B4, wrong = 1 }
        additionalImages = { { path = "second.tif", bitsPerSample = 14 } })");
    Vyk::Exif exif;
    EXPECT_TRUE(Load(folder, "a.vykbayer", exif));
    // Values come from different places: D:13 is bitsPerSample of the image and D:63 the width
    // given as 0:256.
    const std::pair<const char*, Vyk::Value> expected[] = {
        {"0:272", "ILCE-9"}, {"E:34855", 100u}, {"D:6", 240u}, {"D:12", 2u}, {"D:13", 12u}, {"D:63", 600u}};
    for (const auto& [key, value] : expected)
        EXPECT_EQ(exif.GetValue(key), value) << key;

    VykBayerSideData sideData;
    // The entry "defects" is no tag, but reaches the caller as side data.
    EXPECT_TRUE(sideData.LoadFrom(*exif.GetInternalExif()));
    EXPECT_EQ(sideData.ResolvePath(sideData.GetDictionary()["defects"].AsString()),
              folder.Path() / "defects.txt");

    VYKStreamFile stream((folder.Path() / "a.vykbayer").wstring(), VYKStreamFile::kRead);
    // Reads the same table directly, without going through a store.
    const auto infos = VYKExifLoader_VykBayer::ExtractImageInfos(stream);
    ASSERT_TRUE(infos);
    EXPECT_EQ(infos->image.path, folder.Path() / "raw/mosaic.tif");
    // Works on the store loaded above, which already has the camera tags. The additional stores
    // are looked at after GeneratePrivateTags has succeeded.
    VYKExifPrivateTagGenerator_VykBayer generator(*exif.GetInternalExif(), *infos, SonyA9, false);
    EXPECT_TRUE(generator.GeneratePrivateTags());
    ASSERT_EQ(generator.GetAdditionalExifs().size(), 1);
    // The second image has its own 14 bits, but no exif table, so its model comes from the first.
    EXPECT_EQ(generator.GetAdditionalExifs()[0]->GetTagValue({9, 13}), Vyk::Value(14u));
    EXPECT_EQ(generator.GetAdditionalExifs()[0]->GetTagValue({0, 272}), Vyk::Value("ILCE-9"));
}

TEST(ContainerLoaders, TakeTheMetadataOfTheFirstImage)
{
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder folder;
    VykTest::WriteFile(folder.Path() / "a.jpg",
                       VykTest::MakeJpeg(VykTest::MakeTiff({{"0:271", "SONY"}, {"0:272", "ILCE-9"}})));
    // The test writes no /b.jpg: loading needs the first image alone.
    VykTest::WriteFile(folder.Path() / "list.vykmultiimages", "images = { 'a.jpg', '/b.jpg' }");
    // A list that names itself has to end in a refusal, not in endless loading.
    VykTest::WriteFile(folder.Path() / "loop.vykmultiimages", "images = { 'loop.vykmultiimages' }");
    VykTest::WriteFile(folder.Path() / "none.vykmultiimages", "images = {}");
    Vyk::Exif exif;
    EXPECT_TRUE(Load(folder, "list.vykmultiimages", exif));
    EXPECT_EQ(exif.GetValue("0:272"), Vyk::Value("ILCE-9"));
    EXPECT_FALSE(Load(folder, "loop.vykmultiimages", exif));
    EXPECT_FALSE(Load(folder, "none.vykmultiimages", exif));

    VYKStreamFile stream((folder.Path() / "list.vykmultiimages").wstring(), VYKStreamFile::kRead);
    // The relative name is joined with the folder, the absolute one stays.
    EXPECT_THAT(VYKExifLoader_VykMultiImages::GetImagesFullPath(stream),
                testing::ElementsAre((folder.Path() / "a.jpg").string(), "/b.jpg"));
}

TEST(ContainerLoaders, DescribeTheSamplesOfCfaFiles)
{
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder folder;
    // The numbers are little-endian: 0x2C + 256 is 300 and 0xC8 is 200, and the expected D:63 and
    // D:64 are twice that, 600 and 400. The last byte, 14, is expected as D:13.
    const std::string header = " AFC\1\0\0\0\x2C\1\0\0\xC8\0\0\0\2\x0E"s;
    VykTest::WriteFile(folder.Path() / "a.cfa", header);
    // Differs in byte 4 alone, and this is enough for a refusal. The copy is needed because
    // replace changes the string in place.
    VykTest::WriteFile(folder.Path() / "newer.cfa", std::string(header).replace(4, 1, "\2"));
    Vyk::Exif exif;
    EXPECT_TRUE(Load(folder, "a.cfa", exif));
    const std::pair<const char*, unsigned int> expected[] = {
        {"D:6", 192}, {"D:11", 0xB4B4B4B4}, {"D:12", 2}, {"D:13", 14}, {"D:63", 600}, {"D:64", 400}};
    for (const auto& [key, value] : expected)
        EXPECT_EQ(exif.GetValue(key), Vyk::Value(value)) << key;
    EXPECT_FALSE(Load(folder, "newer.cfa", exif));
}

TEST(VykBayerSideData, TravelsInThePrivateTags)
{
    const VykTest::LogCapture log;
    VYKExifLocal exif;
    // A text and a number, so that both kinds have to survive the way through the tag.
    const VykBayerSideData written({{"flat", "flat.tif"}, {"count", 3.0}}, "/data/set");
    EXPECT_TRUE(written.WriteTo(exif));
    VykBayerSideData read;
    EXPECT_TRUE(read.LoadFrom(exif));
    EXPECT_EQ(read.GetDictionary(), written.GetDictionary());
    // The reading object was never given a folder, so it must have come with the tags.
    EXPECT_EQ(read.ResolvePath("flat.tif"), "/data/set/flat.tif");

    // Text that is no table, a table without the folder, and a folder that is not a string.
    const std::pair<const char*, const char*> cases[] = {
        {"3", "Invalid side data dictionary: '3'"},
        {"{ a = 1 }", "must contain a valid '__rootFolderPath__' key"},
        {"{ __rootFolderPath__ = 1 }", "must contain a valid '__rootFolderPath__' key"},
    };
    for (const auto& [text, message] : cases)
    {
        exif.SetTagValue({9, 69}, text);
        EXPECT_FALSE(read.LoadFrom(exif)) << text;
        EXPECT_TRUE(log.Contains(message)) << text;
    }
    // A store without side data is no error. The object filled earlier ends up empty.
    EXPECT_TRUE(read.LoadFrom(VYKExifLocal()));
    EXPECT_TRUE(read.GetDictionary().Empty());
}
