/*
 * Checks which formats have a loader or saver, and compares the bytes that the BMP saver writes
 * for a tiny image with expected strings. Unsupported requests give a null pointer or no file, and
 * some of them must also leave an error in the log.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/ImageIO/ImageLoader.h>
#include <Vyk/ImageIO/ImageSaver.h>
#include <Vyk/ImageIO/LoaderRegistry.h>
#include <Vyk/Metadata/Loaders/ExifLoader.h>
#include <Vyk/Metadata/Model/FileFormats.h>

#include "Support/LogCapture.h"
#include "Support/TemporaryFolder.h"

#include <filesystem>

#include <gtest/gtest.h>

namespace
{

TEST(LoaderRegistry, RefusesFormatsWithoutLoader)
{
    const VykTest::LogCapture log;
    EXPECT_TRUE(GetVYKImageLoaderInstance(VYK_FORMAT_JPEG));
    EXPECT_TRUE(GetVYKImageLoaderInstance(VYK_FORMAT_BMP));
    EXPECT_TRUE(GetVYKExifLoaderInstance_Legacy(VYK_FORMAT_BMP));
    EXPECT_FALSE(GetVYKImageLoaderInstance(static_cast<VYKImageFormats>(28)));
    // Has to come before the next request: the number 28 is refused silently, while THM is refused
    // with an error.
    EXPECT_TRUE(log.Lines().empty());
    EXPECT_FALSE(GetVYKImageLoaderInstance(VYK_FORMAT_THM));
    EXPECT_TRUE(log.Contains("ERROR GetVYKImageLoaderInstance format 2 is not supported"));
    EXPECT_TRUE(GetVYKImageSaverInstance(VYK_FORMAT_OTHER_DNG));
    EXPECT_FALSE(GetVYKImageSaverInstance(VYK_FORMAT_DNG));
    EXPECT_TRUE(log.Contains("ERROR GetVYKImageSaverInstance format 4 is not supported"));
}

TEST(BmpSaver, WritesGrayAndColor)
{
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder folder;
    const auto save = [&](Vyk::SampleType type, Vyk::SampleLayout layout) {
        VYKImageLocal image(3, 2, type, layout);
        VYKImage_Create(&image, "");
        // Plane 0 gets a to f, plane 1 g to l and plane 2 m to r, so each byte in the file tells
        // its origin. Rows are addressed by their byte size, which may exceed the width.
        for (int plane = 0; plane < image.GetNbChannels(); ++plane)
            for (int i = 0; i < 6; ++i)
                static_cast<char*>(image.GetChannelBufferAddress(
                    plane))[i / 3 * image.GetRowByteSize() + i % 3] = static_cast<char>('a' + 6 * plane + i);
        const std::string path = folder.File("image.bmp");
        // Otherwise a file from the previous call would pass for the result of a refused save.
        std::filesystem::remove(path);
        const bool isSaved = GetVYKImageSaverInstance(VYK_FORMAT_BMP)->Save(image, path, 0);
        EXPECT_EQ(std::filesystem::exists(path), isSaved);
        return isSaved ? VykTest::ReadFile(path) : "";
    };
    using namespace std::string_literals;
    const std::string gray = save(Vyk::kSampleType8u, Vyk::kSampleLayoutY);
    // The size 0x43E is 14 + 40 header bytes, 256 * 4 for the palette and two rows of 4. Pixels
    // start at 0x436 = 1078. The s suffix keeps the zeros in the string.
    EXPECT_EQ(gray.substr(0, 14), "BM\x3E\x04\0\0\0\0\0\0\x36\x04\0\0"s);
    EXPECT_EQ(gray.substr(54 + 255 * 4), "\xFF\xFF\xFF\0def\0abc\0"s);
    const std::string color = save(Vyk::kSampleType8u, Vyk::kSampleLayoutRGB_Planar);
    EXPECT_EQ(color.substr(14, 16), "\x28\0\0\0\x03\0\0\0\x02\0\0\0\x01\0\x18\0"s);
    // Rows run from bottom to top and pixels are blue, green, red: p, j, d is the fourth pixel.
    // Nine bytes are padded to twelve.
    EXPECT_EQ(color.substr(54), "pjdqkerlf\0\0\0mganhboic\0\0\0"s);
    EXPECT_EQ(save(Vyk::kSampleType16u, Vyk::kSampleLayoutY), "");
    EXPECT_EQ(save(Vyk::kSampleType8u, Vyk::kSampleLayoutRGBA_Planar), "");
}

}  // namespace
