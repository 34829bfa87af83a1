/*
 * Checks that images of several kinds reach a file or a callback with their samples intact. The
 * tests build small images with known numbers, dump them into a temporary folder and read the
 * files back, comparing a text form or the raw samples. The flags are bits: 1 turns raw samples
 * into floats, 2 shows them as 8-bit and 4 writes one file per plane. A failure shows in the
 * result of DumpImage, and for DumpRaw the tests look for it in the log.
 */
#include <Vyk/Core/CStyle/VYKSimpleTileImage.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Core/Pixels/PixelDataWrapping.h>
#include <Vyk/Core/TileImage.h>
#include <Vyk/Diagnostics/Dumps/ImageDump.h>
#include <Vyk/Diagnostics/Dumps/RawDump.h>
#include <Vyk/ImageIO/LoadFunctions.h>
#include <Vyk/PixelProcessing/Conversion/PixelConversion.h>

#include "Support/LogCapture.h"
#include "Support/PixelSamples.h"
#include "Support/TemporaryFolder.h"

#include <cstring>

#include <gmock/gmock.h>

using namespace Vyk;

namespace
{

/// Two rows of three pixels whose samples are 100, 200, and so on, in reading order.
PixelData MakeImage(SampleType type, SampleLayout layout)
{
    PixelData image(type, layout, 3, 2, "");
    // A planar buffer holds one sample per pixel, an interlaced one holds all channels. RGB gives
    // planes that start at 100, 700 and 1300, or a single buffer with 9 samples per row.
    const int samplesPerRow = 3 * (image.IsPlanar() ? 1 : image.NumChannels());
    int value = 0;
    // The index runs over both rows without using the stride, so this needs rows without padding
    // and a 16-bit sample type.
    for (int plane = 0; plane < image.NumBuffers(); ++plane)
        for (int i = 0; i < 2 * samplesPerRow; ++i)
            static_cast<std::uint16_t*>(image.Buffer(plane))[i] = static_cast<std::uint16_t>(value += 100);
    return image;
}

// Returns text for a failed load too, so that a comparison shows the failure instead of using an
// image that is not there.
std::string LoadAsText(const std::string& path)
{
    VYKImage image;
    return VYKImage_Load(image, path, nullptr, nullptr) ? ToString(*image.GetPixelData()) : "no image";
}

// The directory iterator gives no fixed order, so callers may only compare the count or test for
// emptiness.
std::vector<std::string> ListFiles(const VykTest::TemporaryFolder& folder)
{
    std::vector<std::string> names;
    for (const auto& entry : std::filesystem::directory_iterator(folder.Path()))
        names.push_back(entry.path().filename());
    return names;
}

// Copies the bytes instead of casting the pointer, so their alignment does not matter. Bytes at
// the end that do not fill a whole T are dropped: 7 bytes give one float.
template <class T>
std::vector<T> ReadNumbers(const std::string& path)
{
    const std::string bytes = VykTest::ReadFile(path);
    std::vector<T> numbers(bytes.size() / sizeof(T));
    std::memcpy(numbers.data(), bytes.data(), numbers.size() * sizeof(T));
    return numbers;
}

}  // namespace

TEST(ImageDump, NamesTheFileOfEachPlane)
{
    // The suffix goes before the last dot of the file name itself. A dot in a folder, as in out.d,
    // does not count, but a leading dot does, so .hidden gets the suffix in front.
    const std::tuple<const char*, int, const char*> cases[] = {
        {"dump.tiff", 0, "dump-buffer0.tiff"},
        {"a.b.c", 12, "a.b-buffer12.c"},
        {"noext", 3, "noext-buffer3"},
        {".hidden", 2, "-buffer2.hidden"},
        {"", 5, "-buffer5"},
        {"./out.d/img", 1, "./out.d/img-buffer1"},
    };
    for (const auto& [name, plane, expected] : cases)
        EXPECT_EQ(GetPlaneDumpFileName(name, plane), expected);
}

TEST(ImageDump, WritesWhatTheFlagsAskFor)
{
    const VykTest::TemporaryFolder folder;
    const PixelData image = MakeImage(kSampleType16s, kSampleLayoutRGB_Planar);
    ASSERT_TRUE(DumpImage(&image, folder.File("whole.tiff"), 0));
    EXPECT_EQ(LoadAsText(folder.File("whole.tiff")), ToString(image));

    ASSERT_TRUE(DumpImage(&image, folder.File("bytes.tif"), 2));
    EXPECT_EQ(LoadAsText(folder.File("bytes.tif")), ToString(*PixelDataViewAs(image, kSampleType8u)));

    // 6 is 2 + 4, which asks for 8-bit samples and a file per plane.
    ASSERT_TRUE(DumpImage(&image, folder.File("d.tiff"), 6));
    for (int plane = 0; plane < 3; ++plane)
        EXPECT_EQ(LoadAsText(folder.File("d-buffer" + std::to_string(plane) + ".tiff")),
                  ToString(*PixelDataViewAs(*image.GetChannelView(plane), kSampleType8u)));

    const PixelData interlaced = MakeImage(kSampleType16s, kSampleLayoutRGB_Interlaced);
    // An interlaced image has one buffer, so flag 4 makes only buffer0. The file loads as a planar
    // image, which is why the expected pixels are converted first.
    ASSERT_TRUE(DumpImage(&interlaced, folder.File("i.tiff"), 4));
    PixelData planar(kSampleType16s, kSampleLayoutRGB_Planar, 3, 2, "");
    ASSERT_TRUE(ConvertPixelData(interlaced, planar));
    EXPECT_EQ(LoadAsText(folder.File("i-buffer0.tiff")), ToString(planar));
    // These are whole, bytes, three files of d and one of i.
    EXPECT_EQ(ListFiles(folder).size(), 6u);
}

TEST(ImageDump, HandsEveryKindOfImageToTheCallback)
{
    const PixelData interlaced = MakeImage(kSampleType16u, kSampleLayoutRGB_Interlaced);
    PixelData planar(kSampleType16u, kSampleLayoutRGB_Planar, 3, 2, "");
    ASSERT_TRUE(ConvertPixelData(interlaced, planar));
    const VYKImage memoryImage = WrapPixelDataInVYKImage(interlaced);
    const SharedPtr<TileImage> tileImage(
        new TileImage(VYKSimpleTileImage::CreateTileImage(nullptr, memoryImage, 128)));

    std::vector<std::string> received;
    const DumpCallback callback = [&](const std::set<std::string>& targets, const std::string& name,
                                      const PixelData& pixels) {
        // Takes the first target without a check, so the set must not be empty.
        received.push_back(*targets.begin() + " " + name + " " + ToString(pixels));
    };
    const std::set<std::string> targets{"target"};
    // Pixel data and memory images arrive in their own layout, while both kinds of tile image
    // arrive planar.
    EXPECT_TRUE(DumpImage(&interlaced, "a", callback, targets));
    EXPECT_TRUE(DumpImage(&memoryImage, "b", callback, targets));
    EXPECT_TRUE(DumpImage(tileImage->GetVYKTileImage(), "c", callback, targets));
    EXPECT_TRUE(DumpImage(tileImage.get(), "d", callback, targets));
    EXPECT_THAT(received,
                testing::ElementsAre("target a " + ToString(interlaced), "target b " + ToString(interlaced),
                                     "target c " + ToString(planar), "target d " + ToString(planar)));
}

TEST(ImageDump, OutlinesRectanglesOnACopy)
{
    const PixelData image = MakeImage(kSampleType16s, kSampleLayoutY);
    const VYKImage memoryImage = WrapPixelDataInVYKImage(image);
    const std::string before = ToString(image);
    std::vector<std::int16_t> received;
    const DumpCallback callback = [&](const auto&, const std::string&, const PixelData& pixels) {
        received = VykTest::GetPixels<std::int16_t>(pixels);
    };
    // The rectangle reaches past the three columns and is cut off there. Only columns 1 and 2 of
    // row 0 turn into 32767, the highest signed 16-bit value.
    EXPECT_TRUE(DumpImage(&memoryImage, "outlined", {Rect(1, 0, 5, 1)}, 1, callback, {}));
    EXPECT_THAT(received, testing::ElementsAre(100, 32767, 32767, 400, 500, 600));
    EXPECT_EQ(ToString(image), before);
    const VykTest::LogCapture log;
    // With -1 in place of the 1 above, painting fails and the dump with it.
    EXPECT_FALSE(DumpImage(&memoryImage, "outlined", {Rect(1, 0, 5, 1)}, -1, 0));
    EXPECT_TRUE(log.Contains("ERROR Vyk::DumpImage: failed painting rectangles"));
}

TEST(ImageDump, RefusesWhatItCannotWrite)
{
    const VykTest::TemporaryFolder folder;
    const PixelData image = MakeImage(kSampleType16u, kSampleLayoutY);
    const VykTest::LogCapture log;
    EXPECT_FALSE(DumpImage(&image, folder.File("image.unknown"), 0));
    // A missing folder is not created for the dump, as the empty listing below confirms.
    EXPECT_FALSE(DumpImage(&image, folder.File("missing/image.tiff"), 0));
    const PixelData invalid(kSampleType8u, kSampleLayoutY, 0, 0, "");
    EXPECT_FALSE(DumpImage(&invalid, folder.File("image.tiff"), 0));
    // The cast picks the overload, which a bare nullptr could not do.
    EXPECT_FALSE(DumpImage(static_cast<const PixelData*>(nullptr), folder.File("image.tiff"), 4));
    EXPECT_FALSE(DumpImage(static_cast<const float*>(nullptr), 3, 2, folder.File("image.tiff"), 0));
    EXPECT_TRUE(log.Contains("ERROR Vyk::DumpImage: invalid pointer"));
    EXPECT_THAT(ListFiles(folder), testing::IsEmpty());
}

TEST(RawDump, WritesSamplesWithoutGaps)
{
    const VykTest::TemporaryFolder folder;
    const std::string path = folder.File("dump.raw");
    const PixelData image = MakeImage(kSampleType16u, kSampleLayoutYA_Planar);
    using Samples = std::vector<std::uint16_t>;
    DumpRaw(&image, path, 0);
    EXPECT_EQ(ReadNumbers<std::uint16_t>(path),
              Samples({100, 200, 300, 400, 500, 600, 700, 800, 900, 1000, 1100, 1200}));
    // Takes columns 1 and 2 of both rows, so 100 and 400 of the first plane must not slip in
    // between.
    DumpRaw(image.GetSubBuffer({1, 0, 2, 2}).get(), path, 4);
    EXPECT_EQ(ReadNumbers<std::uint16_t>(folder.File("dump-buffer0.raw")), Samples({200, 300, 500, 600}));
    EXPECT_EQ(ReadNumbers<std::uint16_t>(folder.File("dump-buffer1.raw")), Samples({800, 900, 1100, 1200}));
    // Flag 1 divides by 65535, the highest 16-bit value. The path still holds the twelve samples
    // of the first dump, so the old content has to go.
    DumpRaw(image.GetSubBuffer({0, 0, 1, 1}).get(), path, 1);
    EXPECT_EQ(ReadNumbers<float>(path), std::vector<float>({100 / 65535.0f, 700 / 65535.0f}));

    const PixelData interlaced = MakeImage(kSampleType16u, kSampleLayoutYA_Interlaced);
    // A row has 6 samples, two for each pixel, so pixels 1 and 2 are 300 to 600.
    DumpRaw(interlaced.GetSubBuffer({1, 0, 2, 1}).get(), path, 0);
    EXPECT_EQ(ReadNumbers<std::uint16_t>(path), Samples({300, 400, 500, 600}));
}

TEST(RawDump, WritesPartsOfNumbersOneAfterTheOther)
{
    const VykTest::TemporaryFolder folder;
    // All first parts are written before all second parts, with flag 0 as with flag 4: {1, 2}, {3,
    // 4} becomes 1, 3, 2, 4.
    const std::vector<std::pair<float, float>> pairs{{1, 2}, {3, 4}};
    const std::vector<std::complex<float>> complexes{{1, 2}, {3, 4}};
    const std::vector<float> floats;
    DumpRaw(&pairs, folder.File("pairs"), 0);
    DumpRaw(&complexes, folder.File("complexes"), 4);
    // An empty vector is no failure and makes an empty file, unlike an image without pixels, which
    // makes none.
    DumpRaw(&floats, folder.File("floats"), 1);
    EXPECT_EQ(ReadNumbers<float>(folder.File("pairs")), std::vector<float>({1, 3, 2, 4}));
    EXPECT_EQ(ReadNumbers<float>(folder.File("complexes")), std::vector<float>({1, 3, 2, 4}));
    EXPECT_EQ(std::filesystem::file_size(folder.File("floats")), 0u);
}

TEST(RawDump, ReportsWhatItCannotWrite)
{
    const VykTest::TemporaryFolder folder;
    const VykTest::LogCapture log;
    DumpRaw(static_cast<const PixelData*>(nullptr), folder.File("null"), 0);
    const PixelData invalid(kSampleType8u, kSampleLayoutY, 0, 0, "");
    DumpRaw(&invalid, folder.File("invalid"), 0);
    // 5 is 1 + 4, floats in a file per plane, and must not leave a file with a plane suffix
    // either.
    DumpRaw(&invalid, folder.File("invalid"), 5);
    const std::vector<float> floats{1};
    DumpRaw(&floats, folder.File("missing/floats"), 0);
    EXPECT_TRUE(log.Contains("ERROR Vyk::DumpRaw: invalid pointer"));
    EXPECT_TRUE(log.Contains("ERROR SwitchOnType: unmatched Type"));
    EXPECT_TRUE(log.Contains("cannot open"));
    EXPECT_THAT(ListFiles(folder), testing::IsEmpty());
}
