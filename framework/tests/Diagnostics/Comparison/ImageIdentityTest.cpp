/*
 * Checks the comparison that decides whether two images are equal within a tolerance and logs
 * where they differ. The return value says whether the images could be compared, the reference
 * argument whether they are identical. Describe folds both and the first log line into one string;
 * Compare and CompareFloats use it for plain buffers, and the tests for tiled images and files
 * pass it lambdas of their own. The expected texts are log lines word for word, numbers included,
 * so a changed message fails here.
 */
#include <Vyk/Core/CStyle/VYKSimpleTileImage.h>
#include <Vyk/Core/Pixels/PixelDataWrapping.h>
#include <Vyk/Core/Regions/Region.h>
#include <Vyk/Core/TileImage.h>
#include <Vyk/Diagnostics/Comparison/DifferenceStatistics.h>
#include <Vyk/Diagnostics/Comparison/ImageIdentity.h>
#include <Vyk/Diagnostics/Dumps/ImageDump.h>

#include "Support/LogCapture.h"
#include "Support/PixelSamples.h"
#include "Support/TemporaryFolder.h"

#include <cmath>
#include <limits>

#include <gmock/gmock.h>

using namespace Vyk;
using VykTest::MakePixels;

namespace
{

/// The answer, or what was logged about the first difference.
template <class Check>
std::string Describe(Check&& check)
{
    // The capture has to start before the check runs, and a check that finds a difference must log
    // something, since the first line is read without a test for an empty log.
    const VykTest::LogCapture log;
    bool identical = true;
    if (!check(identical)) return "refused";
    return identical ? "identical" : log.Lines().front();
}

std::string Compare(const PixelData& first, const PixelData& second, int tolerance = 0)
{
    return Describe([&](bool& identical) { return AreImagesIdentical(first, second, identical, tolerance); });
}

std::string CompareFloats(const PixelData& first, const PixelData& second, float tolerance)
{
    return Describe(
        [&](bool& identical) { return AreFloatImagesIdentical(first, second, identical, tolerance); });
}

PixelData Bytes(SampleLayout layout, int width, const std::vector<std::uint8_t>& samples)
{
    return MakePixels(kSampleType8u, layout, width, 1, samples);
}

// The prefix tells which way the comparison took: this one appears for 8-bit, signed 16-bit and
// float pairs of one layout.
const std::string kFast = "ERROR Vyk::`anonymous-namespace'::AreImagesIdenticalFast_T::61 Pixel difference: ";
// This one appears for pairs of different layouts, and also for 16x and 32s pairs of one layout.
const std::string kMixed = "ERROR Vyk::`anonymous-namespace'::AreImagesIdentical_T::106 at x,y ";

// Returns the bare pointer because AddAdditionalImage takes one as well as the TileImage
// constructor.
VYKTileImage* MakeTiles(const PixelData& pixels)
{
    return VYKSimpleTileImage::CreateTileImage(nullptr, WrapPixelDataInVYKImage(pixels), 128);
}

SharedPtr<TileImage> MakeTileImage(const PixelData& pixels)
{
    return SharedPtr<TileImage>(new TileImage(MakeTiles(pixels)));
}

}  // namespace

TEST(ImageIdentity, SeesFractionsHighlightsAndWhatIsNoNumber)
{
    // The bits go in as they are, whatever the sample type, so half floats can be written as hex
    // words.
    const auto word = [](SampleType type, std::uint16_t bits) {
        return MakePixels(type, kSampleLayoutY, 1, 1, std::vector{bits});
    };
    const auto real = [](float number) {
        return MakePixels(kSampleType32f, kSampleLayoutY, 1, 1, std::vector{number});
    };
    // As half floats these are about 0.1 and 0.9, which would both turn into 0 if cut to whole
    // numbers.
    EXPECT_NE(Compare(word(kSampleType16f, 0x2E66), word(kSampleType16f, 0x3B33)), "identical");
    // The second logged value is past the range of int; clamped to it, both would be 2147483647
    // and pass as equal.
    EXPECT_EQ(Compare(word(kSampleType16x, 32768), word(kSampleType16x, 60000)),
              kMixed + "0,0 channel 0 : vals 2147483647, 3932094464 differ, thresh 0");
    EXPECT_EQ(Compare(word(kSampleType16x, 60000), word(kSampleType16x, 60000)), "identical");
    // A distance to NaN is NaN and never greater than the tolerance, so a plain greater-than check
    // would let this pair pass.
    EXPECT_NE(CompareFloats(real(NAN), real(0.5f), 1), "identical");
    EXPECT_EQ(CompareFloats(real(NAN), real(NAN), 0), "identical");

    DifferenceStatistics statistics;
    ASSERT_TRUE(ComputeDifferenceStatistics(real(NAN), real(0.5f), statistics, 1));
    EXPECT_EQ(statistics.numDifferentPixels, 1);
}

TEST(ImageIdentity, ReportsTheFirstDifferenceOfOneFormat)
{
    const PixelData interlaced = Bytes(kSampleLayoutRGB_Interlaced, 2, {1, 2, 3, 4, 200, 6});
    EXPECT_EQ(Compare(interlaced, interlaced), "identical");
    const PixelData darker = Bytes(kSampleLayoutRGB_Interlaced, 2, {1, 2, 3, 4, 180, 9});
    // The largest distance is 200 - 180 = 20, and a distance equal to the tolerance is allowed.
    EXPECT_EQ(Compare(interlaced, darker, 20), "identical");
    EXPECT_EQ(Compare(interlaced, darker, 19), kFast + "position (x=1, y=0), channel 1, values 200|180");

    const PixelData planar = Bytes(kSampleLayoutRGB_Planar, 2, {1, 2, 3, 4, 5, 6});
    EXPECT_EQ(Compare(planar, Bytes(kSampleLayoutRGB_Planar, 2, {1, 2, 3, 4, 5, 7})),
              kFast + "position (x=1, y=0), channel 2, values 6|7");

    const PixelData lowest = MakePixels<std::int16_t>(kSampleType16s, kSampleLayoutY, 1, 1, {-32768});
    const PixelData highest = MakePixels<std::int16_t>(kSampleType16s, kSampleLayoutY, 1, 1, {32767});
    // The two ends of the type lie 65535 apart, more than a signed 16-bit value can hold, so the
    // distance needs a wider type.
    EXPECT_EQ(Compare(lowest, highest, 65534), kFast + "position (x=0, y=0), channel 0, values -32768|32767");
    EXPECT_EQ(Compare(lowest, highest, 65535), "identical");
}

TEST(ImageIdentity, ComparesAcrossFormats)
{
    const PixelData planar = Bytes(kSampleLayoutRGB_Planar, 2, {1, 4, 2, 5, 3, 6});
    const PixelData interlaced =
        MakePixels<std::uint16_t>(kSampleType16u, kSampleLayoutRGB_Interlaced, 2, 1, {1, 2, 3, 4, 5, 6});
    EXPECT_EQ(Compare(planar, interlaced), "identical");
    // Channels are paired by position and not by colour: 1, 2, 3 meets 1, 2, 3, then 4, 5, 6 meets
    // 6, 5, 4, whose first channel is 2 apart.
    EXPECT_EQ(Compare(planar, Bytes(kSampleLayoutBGR_Interlaced, 2, {1, 2, 3, 6, 5, 4}), 1),
              kMixed + "1,0 channel 0 : vals 4, 6 differ, thresh 1");

    const auto number = [](int value) {
        return MakePixels<int>(kSampleType32s, kSampleLayoutY, 1, 1, {value});
    };
    constexpr int highest = std::numeric_limits<int>::max();
    // The distance is 4294967295, which overflows int, so it has to be found in a wider type to
    // exceed even the highest tolerance.
    EXPECT_EQ(Compare(number(highest), number(-highest - 1), highest),
              kMixed + "0,0 channel 0 : vals 2147483647, -2147483648 differ, thresh 2147483647");
}

TEST(ImageIdentity, ComparesFloats)
{
    constexpr float infinity = std::numeric_limits<float>::infinity();
    const auto make = [](SampleLayout layout, const std::vector<float>& samples) {
        return MakePixels(kSampleType32f, layout, static_cast<int>(samples.size()) / 2, 1, samples);
    };
    const PixelData first = make(kSampleLayoutYA_Interlaced, {NAN, infinity, 0.25f, 0});
    // Equal infinities and paired NaN count as identical though their differences are NaN; 0.25
    // against 0.5 is just within the tolerance.
    EXPECT_EQ(CompareFloats(first, make(kSampleLayoutYA_Interlaced, {NAN, infinity, 0.5f, 0}), 0.25f),
              "identical");
    EXPECT_EQ(CompareFloats(first, make(kSampleLayoutYA_Interlaced, {NAN, 1, 0.25f, 0}), 1),
              kFast + "position (x=0, y=0), channel 1, values inf|1");
    // The planes are NaN, 1234567 and infinity, 0, so pixel 0 matches and pixel 1 is the first to
    // differ.
    EXPECT_EQ(CompareFloats(first, make(kSampleLayoutYA_Planar, {NAN, 1234567, infinity, 0}), 0.5f),
              kMixed + "1,0 channel 0 : vals 0.25, 1.23457e+06 differ, thresh 0.5");
}

TEST(ImageIdentity, RefusesWhatItCannotCompare)
{
    const PixelData bytes = Bytes(kSampleLayoutY, 2, {1, 2});
    const PixelData floats(kSampleType32f, kSampleLayoutY, 2, 1, "");
    EXPECT_EQ(Compare(bytes, floats), "refused");
    EXPECT_EQ(CompareFloats(bytes, floats, 1), "refused");
    EXPECT_EQ(Compare(bytes, Bytes(kSampleLayoutY, 1, {1})), "refused");
    EXPECT_EQ(Compare(bytes, Bytes(kSampleLayoutYA_Interlaced, 2, {1, 2, 3, 4})), "refused");
}

TEST(ImageIdentity, SaysWhichPartOfAnImageDiffers)
{
    const PixelData first = Bytes(kSampleLayoutY, 2, {1, 2});
    const PixelData second = Bytes(kSampleLayoutY, 2, {1, 3});
    const VYKImage part = WrapPixelDataInVirtualFullResVYKImage(first, {5, 3, 2, 1});
    const VYKImage otherPart = WrapPixelDataInVirtualFullResVYKImage(second, {5, 3, 2, 1});
    const VykTest::LogCapture log;
    bool identical = true;
    EXPECT_TRUE(AreImagesIdentical(part, otherPart, identical, 0));
    EXPECT_FALSE(identical);
    // The corner 6,3 is the last pixel inside, and the size 7,4 is 5 + 2 by 3 + 1, counted from
    // the origin of the full image.
    EXPECT_EQ(
        log.Lines().back(),
        "ERROR Vyk::AreImagesIdentical::261 Images differ: first image valid rect 5,3 - 6,3 image size 7,4");
    // The same pixels without the offset belong to a full image of 2 by 1 instead of 7 by 4, so
    // the pair is refused.
    EXPECT_FALSE(AreImagesIdentical(part, WrapPixelDataInVYKImage(first), identical, 0));
    EXPECT_EQ(log.Lines().back(), "ERROR Vyk::AreImagesIdentical : Invalid full res.");
}

TEST(ImageIdentity, ComparesRegionsOfTiledImages)
{
    const auto first = MakeTileImage(Bytes(kSampleLayoutY, 4, {1, 2, 3, 4}));
    const auto second = MakeTileImage(Bytes(kSampleLayoutY, 4, {1, 9, 3, 4}));
    const auto compare = [&](const Region& a, const Region& b) {
        return Describe(
            [&](bool& identical) { return AreImagesIdentical(*first, a, *second, b, identical, 0); });
    };
    // Covers x 0, 2 and 3 and skips x 1, where 2 stands against 9.
    const Region ends({Rect(0, 0, 1, 1), Rect(2, 0, 2, 1)});
    EXPECT_EQ(compare(ends, ends), "identical");
    EXPECT_EQ(compare(Rect(0, 0, 2, 1), Rect(0, 0, 2, 1)),
              kFast + "position (x=1, y=0), channel 0, values 2|9");
    EXPECT_EQ(compare(Rect(0, 0, 2, 1), Rect(0, 0, 3, 1)), "refused");

    // The images differ in alpha alone, which does not count here for tiled BGRA images.
    const auto opaque = MakeTileImage(Bytes(kSampleLayoutBGRA_Interlaced, 1, {1, 2, 3, 255}));
    const auto clear = MakeTileImage(Bytes(kSampleLayoutBGRA_Interlaced, 1, {1, 2, 3, 0}));
    EXPECT_EQ(Describe([&](bool& identical) { return AreImagesIdentical(*opaque, *clear, identical, 0); }),
              "identical");
}

TEST(ImageIdentity, ComparesAdditionalImages)
{
    const PixelData main = Bytes(kSampleLayoutY, 2, {1, 2});
    const auto first = MakeTileImage(main), second = MakeTileImage(main);
    const auto compare = [&] {
        return Describe([&](bool& identical) { return AreImagesIdentical(*first, *second, identical, 0); });
    };
    first->AddAdditionalImage(MakeTiles(main), AdditionalMetadata());
    EXPECT_EQ(compare(), "ERROR Images have different numbers of additional images 1 vs 0");
    second->AddAdditionalImage(MakeTiles(main), AdditionalMetadata());
    EXPECT_EQ(compare(), "identical");
    first->AddAdditionalImage(MakeTiles(main), AdditionalMetadata());
    second->AddAdditionalImage(MakeTiles(Bytes(kSampleLayoutY, 2, {1, 3})), AdditionalMetadata());
    // The main images and the first additional pair are equal, so this line comes from the second
    // pair.
    EXPECT_EQ(compare(), kFast + "position (x=1, y=0), channel 0, values 2|3");
}

TEST(ImageIdentity, ComparesWithFiles)
{
    const VykTest::TemporaryFolder folder;
    const std::string path = folder.File("image.tiff");
    const PixelData pixels = Bytes(kSampleLayoutRGB_Interlaced, 2, {1, 2, 3, 4, 5, 6});
    ASSERT_TRUE(DumpImage(&pixels, path, 0));
    const auto image = MakeTileImage(pixels);
    const auto compare = [&](const TileImage* compared, const std::string& file) {
        return Describe([&](bool& identical) { return AreImagesIdentical(compared, file, identical, 0); });
    };
    EXPECT_EQ(compare(image.get(), path), "identical");
    EXPECT_EQ(compare(image.get(), folder.File("missing.tiff")), "refused");
    EXPECT_EQ(compare(nullptr, path), "refused");
}

TEST(ImageIdentity, ComparesTiledFloats)
{
    const auto make = [](float value) {
        return MakeTileImage(MakePixels<float>(kSampleType32f, kSampleLayoutY, 1, 1, {value}));
    };
    const auto compare = [](const TileImage& first, const TileImage& second) {
        return Describe(
            [&](bool& identical) { return AreFloatImagesIdentical(first, second, identical, 0.5f); });
    };
    // The temporary pointers live until the end of the whole expression, so the references stay
    // valid during the call.
    EXPECT_EQ(compare(*make(1), *make(1.5f)), "identical");
    EXPECT_EQ(compare(*make(1), *make(2)), kFast + "position (x=0, y=0), channel 0, values 1|2");
    EXPECT_EQ(compare(*make(1), *MakeTileImage(Bytes(kSampleLayoutY, 1, {1}))), "refused");
}
