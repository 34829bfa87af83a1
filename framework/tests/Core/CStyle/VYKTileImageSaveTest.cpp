/*
 * Saves tile images of 16-bit samples as JPEG and loads them back to check the layout and
 * brightness that arrive in the file.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/CStyle/VYKSimpleTileImage.h>
#include <Vyk/ImageIO/LoadFunctions.h>

#include "Support/LogCapture.h"
#include "Support/TemporaryFolder.h"

#include <cstring>
#include <filesystem>

#include <gtest/gtest.h>

using namespace Vyk;

TEST(VYKTileImageSave, WritesWhatOtherProgramsShow)
{
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder folder;
    // Source layout first, layout after reloading second; the RGBA case comes back as planar RGB
    // without its alpha.
    const std::pair<SampleLayout, SampleLayout> layouts[] = {
        {kSampleLayoutY, kSampleLayoutY},
        {kSampleLayoutRGBA_Interlaced, kSampleLayoutRGB_Planar},
        {kSampleLayoutCMYK_Planar, kSampleLayoutCMYK_Planar},
    };
    for (const auto& [layout, savedLayout] : layouts)
    {
        VYKImageLocal source;
        VYKImage_Create(&source, 40, 30, kSampleType16s, layout, nullptr, "");
        // Byte 64 in both halves of a 16-bit sample gives 0x4040 = 16448, half of 32767, which is
        // 128 in 8 bits.
        for (int plane = 0; plane < source.GetNbChannels(); ++plane)
            std::memset(source.GetChannelBufferAddress(plane), 64, std::size_t(30) * source.GetRowByteSize());
        const std::unique_ptr<VYKTileImage> tiles(VYKSimpleTileImage::CreateTileImage(nullptr, source, 16));
        const std::string path = folder.File("image.jpg");
        ASSERT_TRUE(tiles->SaveImage(path));
        VYKImageLocal saved;
        ASSERT_TRUE(VYKImage_Load(saved, path, nullptr, nullptr));
        EXPECT_EQ(saved.GetSampleLayout(), savedLayout);
        EXPECT_NEAR(*static_cast<const unsigned char*>(saved.GetChannelBufferAddress(0)), 128, 2);

        // An unknown extension must fail without leaving an empty file behind.
        EXPECT_FALSE(tiles->SaveImage(folder.File("image.xyz")));
        EXPECT_FALSE(std::filesystem::exists(folder.File("image.xyz")));
    }
}
