/*
 * Checks what the base class for image savers does around the actual encoding: replacing files,
 * choosing thumbnail sizes, averaging pixels and turning images upright. WordSaver stands in for
 * an encoder, so the content of a saved file is known. For the pixel tests, MakeImage builds an
 * image from a flat list of samples, the saver processes it, and GetPixels flattens the result for
 * comparison. An empty list stands for an operation that reported false.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Foundation/Samples/SampleElement.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/ImageIO/ImageSaver.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Support/LogCapture.h"
#include "Support/TemporaryFolder.h"

#include <algorithm>
#include <filesystem>

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

/// Writes a word, and then succeeds or not.
class WordSaver : public VYKImageSaver
{
public:
    // With false the word is still written before the failure is reported, which imitates an
    // encoder that breaks off after producing output.
    explicit WordSaver(bool succeeds) : succeeds_(succeeds) {}

    using VYKImageSaver::AutoRotateImage;
    using VYKImageSaver::Save;
    // Overriding one overload hides the others of the same name, so the using declaration above is
    // what keeps the overload that takes a path callable.
    bool Save(const VYKImage&, VYKStream& stream, const unsigned int&) override
    {
        return stream.WriteExactly("new", 3) && succeeds_;
    }

private:
    bool succeeds_;
};

// The samples are packed without padding, row by row and plane by plane, while rows of the image
// may be padded; hence one copy per row. Interlaced channels count towards the row length: two RGB
// pixels make 6 samples. In a planar 2 x 2 image the second plane starts at sample (1 * 2 + 0) * 2
// = 4. The list must hold samples for all rows and planes, as nothing checks its size.
template <class T>
std::unique_ptr<VYKImage> MakeImage(const Size& size, SampleType type, SampleLayout layout,
                                    const std::vector<T>& samples)
{
    auto image = std::make_unique<VYKImageLocal>();
    VYKImage_Create(image.get(), size, type, layout, nullptr, "");
    const int rowLength = size.GetWidth() * image->GetNbInterlacingChannels();
    for (int plane = 0; plane < image->GetNbChannels(); ++plane)
        for (int y = 0; y < size.GetHeight(); ++y)
            std::copy_n(&samples[std::size_t(plane * size.GetHeight() + y) * rowLength], rowLength,
                        reinterpret_cast<T*>(static_cast<char*>(image->GetChannelBufferAddress(plane)) +
                                             y * image->GetRowByteSize()));
    return image;
}

// Reads each sample as one byte, so it suits 8-bit images only. Stepping by the row stride leaves
// out any padding.
std::vector<int> GetPixels(const VYKImage& image)
{
    const auto pixels = image.GetPixelData();
    std::vector<int> values;
    for (int plane = 0; plane < pixels->NumBuffers(); ++plane)
        for (int y = 0; y < pixels->Height(); ++y)
            for (int x = 0; x < pixels->Width(); ++x)
                values.push_back(
                    static_cast<const std::uint8_t*>(pixels->Buffer(plane))[y * pixels->RowStride() + x]);
    return values;
}

// Halves the size, so each output pixel stands for a block of 2 x 2. A failure gives an empty
// list, which no expected result equals.
template <class T>
std::vector<int> Reduce(const Size& size, SampleType type, SampleLayout layout, const std::vector<T>& samples)
{
    VYKImageLocal thumbnail;
    const auto image = MakeImage(size, type, layout, samples);
    const bool done = VYKImageSaver::CreateThumbnailFromImage(*image, size / 2, thumbnail);
    return done ? GetPixels(thumbnail) : std::vector<int>{};
}

}  // namespace

TEST(ImageSaver, KeepsTheOldFileUnlessTheSaveSucceeds)
{
    const VykTest::TemporaryFolder folder;
    const std::string path = folder.File("photo.x");
    VykTest::WriteFile(path, "old content");
    EXPECT_FALSE(WordSaver(false).Save(VYKImageLocal(), path, 0));
    EXPECT_EQ(VykTest::ReadFile(path), "old content");
    EXPECT_TRUE(WordSaver(true).Save(VYKImageLocal(), path, 0));
    EXPECT_EQ(VykTest::ReadFile(path), "new");
    EXPECT_FALSE(WordSaver(true).Save(VYKImageLocal(), "", 0));
    const VykTest::LogCapture log;
    EXPECT_FALSE(WordSaver(true).Save(VYKImageLocal(), folder.File("no folder/photo.x"), 0));
    // Only photo.x may remain: neither the failed saves nor the successful one may leave a
    // temporary file behind.
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder.Path()), {}), 1);
}

// An image of 320 pixels gets no thumbnail, but one of 321 does. The expected sizes are those of
// division by 2 and by 32, rounded down: 6000 / 32 gives 187, while 6000 / 16 would give 375. For
// 40000 x 10, a divisor that brings the width down to 320 is at least 125, which leaves no row at
// all.
TEST(ImageSaver, ChoosesThumbnailSizes)
{
    const WordSaver saver(true);
    const auto sizeOf = [&](int width, int height) {
        return saver.GetThumbnailSize(Size(width, height), UnknownOrUndefined);
    };
    EXPECT_EQ(sizeOf(320, 200), std::nullopt);
    EXPECT_EQ(sizeOf(321, 200), Size(160, 100));
    EXPECT_EQ(sizeOf(6000, 4000), Size(187, 125));
    EXPECT_EQ(sizeOf(4000, 6000), Size(125, 187));
    EXPECT_EQ(sizeOf(40000, 10), std::nullopt);
}

TEST(ImageSaver, AveragesSquareBlocks)
{
    using Pixels = std::vector<int>;
    const Size one(2, 2);
    // The mean of 11.5 is rounded down.
    EXPECT_EQ(Reduce<std::uint8_t>(one, kSampleType8u, kSampleLayoutY, {10, 11, 12, 13}), Pixels{11});
    // Full 16-bit precision is needed until after the averaging: the mean is 25600, and 25600 /
    // 128 = 200. Cutting each sample to 8 bits first would give 199, 200, 200 and 200, whose mean
    // rounds down to 199.
    EXPECT_EQ(Reduce<std::int16_t>(one, kSampleType16s, kSampleLayoutY, {25599, 25601, 25600, 25600}),
              Pixels{200});
    EXPECT_EQ(Reduce<std::int16_t>(one, kSampleType16s, kSampleLayoutY, {-5, -5, -5, -5}), Pixels{0});
    EXPECT_EQ(Reduce<std::uint16_t>(one, kSampleType16u, kSampleLayoutY, {65535, 65535, 65535, 65535}),
              Pixels{255});
    // In this type 0x8000 already stands for full brightness, unlike in the unsigned 16-bit type
    // above, where 65535 does.
    EXPECT_EQ(Reduce<std::uint16_t>(one, kSampleType16x, kSampleLayoutY, {0x8000, 0x8000, 0x8000, 0x8000}),
              Pixels{255});
    EXPECT_EQ(Reduce<float>(one, kSampleType32f, kSampleLayoutY, {0.25f, 0.75f, 0.5f, 0.5f}), Pixels{128});
    // Values above 1 are clamped rather than wrapped around, as negative ones are clamped to 0
    // above.
    EXPECT_EQ(Reduce<float>(one, kSampleType32f, kSampleLayoutY, {1.2f, 1.2f, 1.2f, 1.2f}), Pixels{255});
    const std::vector<std::uint8_t> planes = {1, 1, 1, 1, 4, 4, 4, 4, 2, 2, 2, 2};
    EXPECT_EQ(Reduce<std::uint8_t>(one, kSampleType8u, kSampleLayoutRGB_Planar, planes), Pixels({1, 4, 2}));
    const std::vector<std::uint8_t> pixels = {1, 2, 3, 1, 2, 3, 1, 2, 3, 1, 2, 3};
    EXPECT_EQ(Reduce<std::uint8_t>(one, kSampleType8u, kSampleLayoutRGB_Interlaced, pixels),
              Pixels({1, 2, 3}));

    const auto image =
        MakeImage<std::uint8_t>({9, 9}, kSampleType8u, kSampleLayoutY, std::vector<std::uint8_t>(81));
    VYKImageLocal thumbnail;
    // A 9 x 9 image cannot be reduced by 3, by 1, or by different factors in the two directions.
    // Blocks of 4 do work, as 9 / 4 rounds down to 2.
    for (const Size& size : {Size(3, 3), Size(9, 9), Size(2, 4)})
        EXPECT_FALSE(VYKImageSaver::CreateThumbnailFromImage(*image, size, thumbnail)) << size.GetHeight();
    EXPECT_TRUE(VYKImageSaver::CreateThumbnailFromImage(*image, Size(2, 2), thumbnail));
}

TEST(ImageSaver, TurnsImagesUpright)
{
    const VykTest::LogCapture log;
    const auto image = MakeImage<std::uint8_t>({3, 1}, kSampleType8u, kSampleLayoutY, {1, 2, 3});
    const auto turn = [&](int orientation) {
        image->GetExif().SetTagValue({0, 274}, orientation);
        VYKImageLocal upright;
        if (!WordSaver::AutoRotateImage(*image, upright, image->GetExif())) return std::vector<int>();
        std::vector<int> pixels = GetPixels(upright);
        // The height goes last because the pixels alone are ambiguous: orientations 3 and 8 both
        // give 3, 2, 1, once as a single row and once as a column of three.
        pixels.push_back(upright.GetHeight());
        return pixels;
    };
    const std::vector<int> none;
    EXPECT_EQ(turn(1), none);
    EXPECT_EQ(turn(2), none) << "mirrored images stay as they are";
    EXPECT_EQ(turn(3), std::vector<int>({3, 2, 1, 1}));
    EXPECT_EQ(turn(6), std::vector<int>({1, 2, 3, 3}));
    EXPECT_EQ(turn(8), std::vector<int>({3, 2, 1, 3}));
}
