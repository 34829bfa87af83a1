/*
 * Checks the image that marks where two inputs differ: a pixel with a difference in one channel
 * gets the highest value of the output type in all its channels, and the others get 0. The inputs
 * may differ in type and layout, within limits, and the output has to fit them in type and size.
 * The same marking is tried on buffers, on tiled images and through a saved file.
 */
#include <Vyk/Core/CStyle/VYKSimpleTileImage.h>
#include <Vyk/Core/Pixels/PixelDataWrapping.h>
#include <Vyk/Core/TileImage.h>
#include <Vyk/Diagnostics/Comparison/DifferenceImage.h>
#include <Vyk/ImageIO/LoadFunctions.h>

#include "Support/LogCapture.h"
#include "Support/PixelSamples.h"
#include "Support/TemporaryFolder.h"

#include <gtest/gtest.h>

using namespace Vyk;
using VykTest::GetPixels;
using VykTest::MakePixels;

namespace
{

/// Three RGB pixels; the green of the middle one can be told.
template <class T>
PixelData MakeImage(SampleType type, T green)
{
    // The fifth sample is the green of the middle pixel, so two images made with different greens
    // differ in one channel of one pixel.
    return MakePixels<T>(type, kSampleLayoutRGB_Interlaced, 3, 1, {1, 2, 3, 4, green, 6, 7, 8, 9});
}

}  // namespace

TEST(DifferenceImage, MarksPixelsThatDiffer)
{
    const PixelData first8u = MakeImage<std::uint8_t>(kSampleType8u, 5);
    const PixelData second8u = MakeImage<std::uint8_t>(kSampleType8u, 6);
    // In a planar output the marked middle pixel shows up once per plane, as 0, 255, 0 three
    // times.
    PixelData output8u(kSampleType8u, kSampleLayoutRGB_Planar, 3, 1, "");
    ASSERT_TRUE(MakeDifferenceImage(first8u, second8u, output8u));
    EXPECT_EQ(GetPixels<std::uint8_t>(output8u),
              std::vector<std::uint8_t>({0, 255, 0, 0, 255, 0, 0, 255, 0}));

    const PixelData second16s = MakeImage<std::int16_t>(kSampleType16s, 6);
    PixelData output16s(kSampleType16s, kSampleLayoutRGB_Interlaced, 3, 1, "");
    const std::vector<std::int16_t> marked16s{0, 0, 0, 32767, 32767, 32767, 0, 0, 0};
    ASSERT_TRUE(MakeDifferenceImage(first8u, second16s, output16s));
    EXPECT_EQ(GetPixels<std::int16_t>(output16s), marked16s);
    // Both inputs have green 6 here, and the output still holds the marks of the call before, so
    // nine zeros prove that unmarked pixels are written too.
    ASSERT_TRUE(MakeDifferenceImage(second16s, second8u, output16s));
    EXPECT_EQ(GetPixels<std::int16_t>(output16s), std::vector<std::int16_t>(9));

    const PixelData first16u = MakeImage<std::uint16_t>(kSampleType16u, 5);
    PixelData output16u(kSampleType16u, kSampleLayoutRGB_Interlaced, 3, 1, "");
    ASSERT_TRUE(MakeDifferenceImage(first16u, MakeImage<std::uint16_t>(kSampleType16u, 6), output16u));
    EXPECT_EQ(GetPixels<std::uint16_t>(output16u)[4], 65535);

    const VykTest::LogCapture log;
    // An 8-bit pair does not fit a 16-bit output, nor do unsigned and signed 16-bit inputs go
    // together; both calls fail without a log line.
    EXPECT_FALSE(MakeDifferenceImage(first8u, second8u, output16s));
    EXPECT_FALSE(MakeDifferenceImage(first16u, second16s, output16s));
    EXPECT_TRUE(log.Lines().empty());
    PixelData narrow(kSampleType8u, kSampleLayoutRGB_Interlaced, 2, 1, "");
    EXPECT_FALSE(MakeDifferenceImage(first8u, second8u, narrow));
}

TEST(DifferenceImage, ComparesTiledImages)
{
    const auto make = [](std::uint8_t green) {
        const PixelData pixels = MakeImage<std::uint8_t>(kSampleType8u, green);
        return SharedPtr<TileImage>(new TileImage(
            VYKSimpleTileImage::CreateTileImage(nullptr, WrapPixelDataInVYKImage(pixels), 128)));
    };
    PixelData output(kSampleType8u, kSampleLayoutRGB_Interlaced, 3, 1, "");
    // The wrapper shares the memory of output, which is why the result can be read from output
    // afterwards.
    VYKImage image = WrapPixelDataInVYKImage(output);
    ASSERT_TRUE(MakeDifferenceImage(*make(5), *make(7), image));
    EXPECT_EQ(GetPixels<std::uint8_t>(output), std::vector<std::uint8_t>({0, 0, 0, 255, 255, 255, 0, 0, 0}));
}

TEST(DifferenceImage, SavesWhatItMakes)
{
    const VykTest::TemporaryFolder folder;
    const std::string path = folder.File("difference.tiff");
    ASSERT_TRUE(SaveDifferenceImage(MakeImage<std::uint16_t>(kSampleType16u, 5),
                                    MakeImage<std::uint16_t>(kSampleType16u, 6), path));
    // The unsigned 16-bit inputs come back as a signed planar image, so the mark is 32767 and not
    // 65535.
    VYKImage loaded;
    ASSERT_TRUE(VYKImage_Load(loaded, path, nullptr, nullptr));
    EXPECT_EQ(ToString(*loaded.GetPixelData()),
              ToString(MakePixels<std::int16_t>(kSampleType16s, kSampleLayoutRGB_Planar, 3, 1,
                                                {0, 32767, 0, 0, 32767, 0, 0, 32767, 0})));

    const PixelData floats(kSampleType32f, kSampleLayoutY, 3, 1, "");
    const VykTest::LogCapture log;
    EXPECT_FALSE(SaveDifferenceImage(floats, floats, folder.File("floats.tiff")));
    EXPECT_EQ(log.Lines(),
              std::vector<std::string>{"ERROR Vyk::SaveDifferenceImage failed coputing difference image"});
    EXPECT_FALSE(std::filesystem::exists(folder.File("floats.tiff")));
}
