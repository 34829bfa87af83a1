/*
 * Checks how tiles collected under a key become one image that goes to a file or a callback.
 * DumpTile stores pixels with their position, mode and flags, BuildImage joins what a key has
 * gathered, and Flush writes the selected keys and forgets them. While a selection is set, tiles
 * are gathered under names that do not match it too; the name is checked by Flush. The settings of
 * DumpManager are static, so the fixture sets them for each test and restores them.
 */
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Core/Pixels/PixelDataWrapping.h>
#include <Vyk/Diagnostics/Dumps/DumpManager.h>
#include <Vyk/Diagnostics/Dumps/TileDumper.h>
#include <Vyk/PixelProcessing/Operations/PixelFill.h>

#include "Support/LogCapture.h"
#include "Support/TemporaryFolder.h"

#include <climits>

#include <gmock/gmock.h>

using namespace Vyk;
using Mode = TileDumper::DumpMode;

namespace
{

PixelData MakeTile(int width, int height, float value, SampleType type = kSampleType8u)
{
    PixelData tile(type, kSampleLayoutY, width, height, "");
    FillPixelData(tile, value);
    return tile;
}

// Puts the samples of a row side by side and ends the row with a space, so the text is only clear
// for values from 0 to 9. It reads bytes and fits 8-bit images only.
std::string Samples(const PixelData* image)
{
    if (!image) return "none";
    std::string text;
    for (int plane = 0; plane < image->NumBuffers(); ++plane)
        for (int y = 0; y < image->Height(); ++y)
        {
            for (int x = 0; x < image->Width(); ++x)
                text += std::to_string(
                    static_cast<const std::uint8_t*>(image->Buffer(plane))[y * image->RowStride() + x]);
            text += ' ';
        }
    return text;
}

std::string SameName(std::string key) { return key; }

class TileDumperTest : public testing::Test
{
protected:
    // The folder is declared before previousPath_ and so exists when its File is called here.
    TileDumperTest() : previousPath_(std::exchange(DumpManager::pathSaveImage, folder.File("run")))
    {
        DumpManager::SetSelection("image");
    }
    ~TileDumperTest() override
    {
        DumpManager::ClearSelection();
        // The callback may refer to locals of a test that are gone by now.
        DumpManager::SetDumpCallback({});
        DumpManager::dumpImageFormat = DumpManager::DumpImageFormat::Tiff;
        DumpManager::pathSaveImage = previousPath_;
    }

    std::vector<std::string> FlushedFiles()
    {
        dumper.Flush(SameName, manager);
        std::vector<std::string> names;
        for (const auto& entry : std::filesystem::directory_iterator(folder.Path()))
            names.push_back(entry.path().filename());
        return names;
    }

    const VykTest::TemporaryFolder folder;
    TileDumper dumper;
    DumpManager manager;

private:
    std::string previousPath_;
};

}  // namespace

TEST_F(TileDumperTest, PutsTilesTogether)
{
    dumper.DumpTile(MakeTile(2, 2, 1), {1, 1, 2, 2}, "image", Mode::Image, 0);
    // Overlaps the first tile at column 2 of row 1, where the later one wins. The image starts at
    // 0,0 and reaches to the furthest edges, 4 x 3, with zeros where no tile lies.
    dumper.DumpTile(MakeTile(2, 1, 2), {2, 1, 2, 1}, "image", Mode::Image, 0);
    EXPECT_EQ(Samples(dumper.BuildImage("image").get()), "0000 0122 0110 ");

    const VykTest::LogCapture log;
    // The 1 x 1 size of the tile counts, not that of the rectangle, whose lower edge would
    // overflow an int.
    dumper.DumpTile(MakeTile(1, 1, 3), {0, 2, INT_MAX, INT_MAX}, "image", Mode::Image, 0);
    EXPECT_EQ(Samples(dumper.BuildImage("image").get()), "0000 0122 3110 ");
}

TEST_F(TileDumperTest, PlacesTheTileOfAnImageThatItReachesBeyond)
{
    PixelData pixels = MakeTile(2, 2, 1);
    static_cast<std::uint8_t*>(pixels.Buffer(0))[0] = 5;
    const VYKImage image = WrapPixelDataInVirtualFullResVYKImage(pixels, {0, 0, 2, 2});
    // Asks for a border that the image does not have. Only the common part, 2 x 2 at 0,0, is
    // stored, so the 5 stays in the corner.
    dumper.DumpTile(image, {-1, -1, 3, 3}, "image", Mode::Image, 0);
    EXPECT_EQ(Samples(dumper.BuildImage("image").get()), "51 11 ");

    const VykTest::LogCapture log;
    dumper.DumpTile(image, {9, 9, 3, 3}, "outside", Mode::Image, 0);
    EXPECT_TRUE(log.Contains("ERROR Vyk::TileDumper::DumpTile:69 : Cannot dump tile for key outside"));
}

TEST_F(TileDumperTest, SplitsMosaics)
{
    PixelData mosaic = MakeTile(4, 2, 0);
    // Fills both rows in one go, which needs a stride of 4.
    for (int i = 0; i < 8; ++i)
        static_cast<std::uint8_t*>(mosaic.Buffer(0))[i] = static_cast<std::uint8_t>(i);
    dumper.DumpInterlacedTile(mosaic, {0, 0, 4, 2}, "even", 2, Mode::Image, 0);
    // Each group takes one position of the 2 x 2 cell, in the order top left, top right, bottom
    // right, bottom left.
    EXPECT_EQ(Samples(dumper.BuildImage("even").get()), "02 13 57 46 ");
    // Three columns do not make whole cells of two, so no image comes out.
    dumper.DumpInterlacedTile(MakeTile(3, 2, 0), {0, 0, 3, 2}, "odd", 2, Mode::Image, 0);
    const VykTest::LogCapture log;
    EXPECT_EQ(dumper.BuildImage("odd"), nullptr);
}

TEST_F(TileDumperTest, WarnsAboutTilesThatDiffer)
{
    dumper.DumpTile(MakeTile(2, 1, 1), {0, 0, 2, 1}, "image", Mode::Image, 0);
    const VykTest::LogCapture log;
    // Differs in five ways: 2 x 1 pixels for a 1 x 1 rectangle, mode, phase, flags and sample
    // type. Each gives its own warning, and the image keeps only the first tile.
    dumper.DumpInterlacedTile(MakeTile(2, 1, 2, kSampleType16u), {0, 0, 1, 1}, "image", 1, Mode::Raw, 4);
    const std::string start = "WARNING Vyk::TileDumper::DumpTile: ";
    EXPECT_THAT(log.Lines(),
                testing::ElementsAre(
                    start + "dimension mismatch while dumping tile for key image",
                    start + "dump mode mismatch for key image", start + "dump phase mismatch for key image",
                    start + "flags mismatch for key image", start + "sample type mismatch for key image"));
    EXPECT_EQ(Samples(dumper.BuildImage("image").get()), "11 ");
    EXPECT_EQ(dumper.BuildImage("other"), nullptr);
    EXPECT_TRUE(log.Contains("ERROR Vyk::TileDumper::BuildImage: no data for key other"));
}

TEST_F(TileDumperTest, WritesSelectedImagesOnce)
{
    dumper.DumpTile(MakeTile(2, 2, 1), {0, 0, 2, 2}, "image/1", Mode::Image, 0);
    dumper.DumpTile(MakeTile(2, 2, 1), {0, 0, 2, 2}, "raw image", Mode::Raw, 0);
    dumper.DumpTile(MakeTile(2, 2, 1), {0, 0, 2, 2}, "other", Mode::Image, 0);
    DumpManager::ClearSelection();
    // Without a selection nothing is stored, so this tile stays out although its name matches
    // again at the flush.
    dumper.DumpTile(MakeTile(2, 2, 1), {0, 0, 2, 2}, "image while off", Mode::Image, 0);
    DumpManager::SetSelection("image");
    EXPECT_THAT(FlushedFiles(), testing::UnorderedElementsAre("run_image_1.tiff", "run_raw image.raw"));
    EXPECT_EQ(VykTest::ReadFile(folder.File("run_raw image.raw")), "\1\1\1\1");

    DumpManager::dumpImageFormat = DumpManager::DumpImageFormat::Jpeg;
    // If Flush kept its tiles, the next one would write this image again.
    std::filesystem::remove(folder.File("run_image_1.tiff"));
    dumper.DumpTile(MakeTile(2, 2, 1, kSampleType16u), {0, 0, 2, 2}, "image", Mode::Image, 0);
    EXPECT_THAT(FlushedFiles(), testing::UnorderedElementsAre("run_image.jpg", "run_raw image.raw"));
}

TEST_F(TileDumperTest, PrefersTheCallbackToFiles)
{
    manager.AddTargetName("b");
    manager.AddTargetName("a");
    manager.AddTargetName("c");
    manager.RemoveTargetName("c");
    EXPECT_TRUE(manager.HaveTargetName("a"));
    EXPECT_FALSE(manager.HaveTargetName("c"));
    std::string received;
    DumpManager::SetDumpCallback([&](const auto& targets, const std::string& name, const PixelData& pixels) {
        received = testing::PrintToString(targets) + name + " " + Samples(&pixels);
    });
    dumper.DumpTile(MakeTile(2, 1, 1), {0, 0, 2, 1}, "image", Mode::Image, 0);
    EXPECT_THAT(FlushedFiles(), testing::IsEmpty());
    // The targets are a sorted set, so a comes before b although it was added later.
    EXPECT_EQ(received, R"({ "a", "b" }image 11 )");
}
