/*
 * Checks that paths reach the file system byte for byte, without being re-encoded or shortened.
 * The fixture works in a folder whose name is not valid UTF-8 and writes, updates, lists and
 * reloads images there. A separate test uses a symbolic link to show that ".." must be left for
 * the system to resolve.
 */
#include <Vyk/Color/Profiles/ColorSpace.h>
#include <Vyk/ImageIO/LoadImage.h>
#include <Vyk/Metadata/Model/Metadata.h>
#include <Vyk/Metadata/Model/UpdateBuilder.h>

#include "Support/LogCapture.h"
#include "Support/Photograph.h"
#include "Support/TemporaryFolder.h"

#include <set>

#include <gtest/gtest.h>

using namespace Vyk;
using namespace Vyk::Metadata;
namespace fs = std::filesystem;

namespace
{

/// In which old programs wrote names.
class FileNamesInLatin1 : public testing::Test
{
protected:
    // Can call File because folder_ is a member and so is constructed before this body runs.
    FileNamesInLatin1() { fs::create_directory(File("")); }

    std::string File(const std::string& name) const { return folder_.File("\xC9t\xE9/" + name); }

    // Returns each entry of the folder, so a renamed copy or a leftover temporary file makes the
    // comparison fail as well as a missing image.
    std::set<std::string> ListNames() const
    {
        std::set<std::string> names;
        for (const auto& entry : fs::directory_iterator(File("")))
            names.insert(entry.path().filename());
        return names;
    }

    const VykTest::LogCapture log_;
    const VykTest::TemporaryFolder folder_;
};

}  // namespace

TEST_F(FileNamesInLatin1, StayAsTheyAre)
{
    std::set<std::string> expected;
    // The names differ in a single byte above 127. A conversion that replaced such bytes with one
    // substitute would make two names collide.
    for (const std::string name : {"x\xE8.jpg", "x\xE9.jpg", "x\xE8.tif", "x\xE9.tif"})
    {
        SCOPED_TRACE(name);
        // Taken before the name is inserted, so the widths run 60, 61, 62, 63 and tell which image
        // a name really leads to.
        const int width = 60 + static_cast<int>(expected.size());
        expected.insert(name);
        const SharedPtr<Image> image = VykTest::ImageWith(Exif(), width);
        ASSERT_TRUE(image->SaveDeduceFormat(File(name), {}, nullptr, nullptr));
        EXPECT_EQ(ListNames(), expected);
        EXPECT_EQ(VYKMetadataUpdate().UpdateTag(TagId::Rating, 4).Apply(File(name)),
                  MetadataUpdateStatus::Success);
        const SharedPtr<Image> loaded(LoadFullImage(File(name), {}, nullptr, nullptr));
        ASSERT_TRUE(loaded);
        EXPECT_EQ(loaded->Size().GetWidth(), width);
        EXPECT_EQ(loaded->GetMetadata()->GetTagItem(TagId::Rating), TagValue(4));
    }
}

TEST_F(FileNamesInLatin1, AreFoundFromOtherFilesAndGivenBack)
{
    ASSERT_TRUE(VykTest::ImageWith(Exif())->SaveDeduceFormat(File("x\xE8.tif"), {}, nullptr, nullptr));
    // The list refers to the image by its raw bytes and without a folder, so both the parsing and
    // the lookup have to keep the byte \xE8.
    VykTest::WriteFile(File("list.vykmultiimages"), "images = { 'x\xE8.tif' }");
    EXPECT_TRUE(SharedPtr(LoadFullImage(File("list.vykmultiimages"), {}, nullptr, nullptr)));

    ASSERT_TRUE(ColorSpace::AdobeRGBColorSpace().Dump(File("sub\xE9/p.icc")));
    const SharedPtr profile(new ColorSpace(File("sub\xE9/p.icc")));
    EXPECT_EQ(profile->GetICCProfilePath(), File("sub\xE9/p.icc"));
}

TEST(FileNamesWithLinks, MeanOneFileForReadingAndWriting)
{
    const VykTest::TemporaryFolder folder;
    fs::create_directories(folder.File("disk/year"));
    // The target is relative to the place of the link, so link leads to disk/year inside the
    // temporary folder.
    fs::create_directory_symlink("disk/year", folder.File("link"));
    for (const char* const name : {"x.tif", "disk/x.tif"})
        ASSERT_TRUE(VykTest::ImageWith(Exif(), name[0] == 'x' ? 60 : 61)
                        ->SaveDeduceFormat(folder.File(name), {}, nullptr, nullptr));
    // The system follows the link first and then goes up from disk/year, which gives disk/x.tif.
    // Shortening the text "link/.." beforehand would give the other x.tif, 60 wide.
    const std::string path = folder.File("link/../x.tif");
    EXPECT_EQ(VYKMetadataUpdate().UpdateTag(TagId::Rating, 4).Apply(path), MetadataUpdateStatus::Success);
    // Reads the image by its direct path, so width 61 and rating 4 together prove that the update
    // landed in this file.
    const SharedPtr<Image> updated(LoadFullImage(folder.File("disk/x.tif"), {}, nullptr, nullptr));
    EXPECT_EQ(updated->Size().GetWidth(), 61);
    EXPECT_EQ(updated->GetMetadata()->GetTagItem(TagId::Rating), TagValue(4));
}
