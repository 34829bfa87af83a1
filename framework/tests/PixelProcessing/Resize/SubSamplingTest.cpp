/*
 * Checks reduction by block means: for free factors, for repeated halving, for color mosaics and
 * for a limit on the image size. SetSamples and GetSamples move plain lists of numbers in and out
 * of images, so most expectations are short lists worked out by hand. MakeRamp supplies larger
 * inputs for tests that compare two routes to the same result, such as planar against interlaced
 * or whole against parts. One test places its input directly before protected memory to catch
 * reads past the end.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/PixelProcessing/Conversion/PixelConversion.h>
#include <Vyk/PixelProcessing/Operations/PixelComparison.h>
#include <Vyk/PixelProcessing/Operations/PixelCopy.h>
#include <Vyk/PixelProcessing/Resize/SizeReduction.h>
#include <Vyk/PixelProcessing/Resize/SubSampling.h>

#include "PixelProcessing/PixelRows.h"
#include "Support/LogCapture.h"

#include <gtest/gtest.h>
#include <sys/mman.h>
#include <unistd.h>

using namespace Vyk;

namespace
{

VYKImage MakeImage(const Size& size, SampleType type, SampleLayout layout = kSampleLayoutY,
                   const Rect* part = nullptr)
{
    VYKImage image;
    EXPECT_TRUE(VYKImage_Create(&image, size, type, layout, part, ""));
    return image;
}

// Takes the samples in the order in which ForEachRow visits the rows. The list must be at least as
// long as the image has samples, as its end is not checked, and T must match the sample type of
// the image.
template <class T>
void SetSamples(VYKImage& image, const std::vector<int>& samples)
{
    const auto pixels = image.GetPixelData();
    auto next = samples.begin();
    ForEachRow<T>(
        [&](int, int, std::span<T> row) {
            for (T& sample : row)
                sample = static_cast<T>(*next++);
            return true;
        },
        *pixels);
}

std::vector<int> GetSamples(const VYKImage& image)
{
    std::vector<int> samples;
    const auto pixels = image.GetPixelData();
    const auto collect = [&](int, int, auto row) {
        samples.insert(samples.end(), row.begin(), row.end());
        return true;
    };
    // Whatever is not 8u is read as signed 16-bit, so only these two types may be passed.
    if (image.GetSampleType() == kSampleType8u)
        ForEachRow<std::uint8_t>(collect, *pixels);
    else
        ForEachRow<std::int16_t>(collect, *pixels);
    return samples;
}

/// The samples count up, with a jump for each row.
VYKImage MakeRamp(const Size& size, SampleLayout layout = kSampleLayoutY)
{
    VYKImage image = MakeImage(size, kSampleType16s, layout);
    // The counter runs on through rows and planes. Values rise by 37 and wrap at 8191: sample 221
    // is 8177 and sample 222 is 23. They fit into 16 bits, and the first 8191 are all different,
    // so a misplaced sample is noticed.
    int value = 0;
    const auto pixels = image.GetPixelData();
    ForEachRow<std::int16_t>(
        [&](int, int, auto row) {
            for (std::int16_t& sample : row)
                sample = static_cast<std::int16_t>(value++ * 37 % 8191);
            return true;
        },
        *pixels);
    return image;
}

}  // namespace

TEST(SubSampling, AveragesBlocks)
{
    struct Case
    {
        Size input;
        std::vector<int> samples;
        Size output;
        bool centreWeighted;
        std::vector<int> means;
    };
    // With 3 columns to 2, the blocks share the middle sample: (10 + 20) / 2 and (20 + 40) / 2.
    // Centre weighting counts the middle of three twice, so 0, 90, 0 gives 180 / 4 = 45. In a 2 x
    // 2 block it changes nothing: 33 / 4 = 8.25 gives 8. Equal sizes return the input.
    const Case cases[] = {
        {{3, 1}, {10, 20, 40}, {2, 1}, false, {15, 30}},
        {{3, 1}, {-1, -2, -3}, {1, 1}, false, {-2}},
        {{3, 1}, {0, 90, 0}, {1, 1}, true, {45}},
        {{4, 2}, {0, 0, 8, 8, 0, 100, 8, 9}, {2, 1}, true, {25, 8}},
        {{2, 1}, {5, 6}, {2, 1}, false, {5, 6}},
    };
    for (const Case& c : cases)
    {
        VYKImage input = MakeImage(c.input, kSampleType16s), output = MakeImage(c.output, kSampleType16s);
        SetSamples<std::int16_t>(input, c.samples);
        ASSERT_TRUE(SubSampling_Mean(&input, &output, c.centreWeighted));
        EXPECT_EQ(GetSamples(output), c.means);
    }
}

TEST(SubSampling, AveragesTallBlocks)
{
    // 140,000 samples of 32767 add up to 4,587,380,000, more than an unsigned 32-bit sum can hold,
    // and the row count alone exceeds 16 bits.
    const Size size(2, 70'000);
    VYKImage input = MakeImage(size, kSampleType16s), output = MakeImage({1, 1}, kSampleType16s);
    SetSamples<std::int16_t>(input, std::vector<int>(size.GetSurface(), 32767));
    ASSERT_TRUE(SubSampling_Mean(&input, &output, false));
    EXPECT_EQ(GetSamples(output), std::vector<int>{32767});
}

TEST(SubSampling, ConvertsMeansToTheOutputsDepth)
{
    VYKImage bytes = MakeImage({4, 4}, kSampleType8u), words = MakeImage({2, 2}, kSampleType16s);
    SetSamples<std::uint8_t>(bytes, std::vector<int>(16, 255));
    ASSERT_TRUE(HalfSubSampling_Mean(&bytes, &words));
    // Full scale maps to full scale: 255 in 8u becomes 32767 in 16s, not 255.
    EXPECT_EQ(GetSamples(words), std::vector<int>(4, 32767));
    VYKImage byte = MakeImage({1, 1}, kSampleType8u);
    // One 8u step is about 128 in 16s, so 100 falls to 0. Negative means are clamped to 0 and do
    // not wrap around.
    for (const auto& [sample, mean] : {std::pair{100, 0}, {-300, 0}, {32767, 255}})
    {
        SetSamples<std::int16_t>(words, std::vector<int>(4, sample));
        ASSERT_TRUE(HalfSubSampling_Mean(&words, &byte));
        EXPECT_EQ(GetSamples(byte), std::vector{mean});
    }
}

TEST(SubSampling, HalvesOnlyByPowersOfTwo)
{
    struct Case
    {
        Size input, output;
        bool works;
    };
    // The factor must be the same power of two on both axes, and at least 2. 9 columns halve to 4
    // by dropping the remainder; 6 to 2 is a factor of 3; 8 x 4 to 2 x 2 needs 4 and 2.
    for (const Case& c : {Case{{8, 8}, {2, 2}, true},
                          {{9, 8}, {4, 4}, true},
                          {{6, 6}, {2, 2}, false},
                          {{8, 4}, {2, 2}, false},
                          {{2, 2}, {2, 2}, false}})
    {
        const VYKImage input = MakeRamp(c.input);
        VYKImage output = MakeImage(c.output, kSampleType16s);
        EXPECT_EQ(HalfSubSampling_Mean(&input, &output), c.works) << c.input;
    }
    // The sizes would fit here, so it is the 32f input that is refused.
    VYKImage real = MakeImage({2, 2}, kSampleType32f), bytes = MakeImage({1, 1}, kSampleType8u);
    EXPECT_FALSE(HalfSubSampling_Mean(&real, &bytes));
}

TEST(SubSampling, AveragesEachChannelOfInterlacedPixels)
{
    const VYKImage planar = MakeRamp({23, 14}, kSampleLayoutRGB_Planar);
    VYKImage interlaced = MakeImage({23, 14}, kSampleType16s, kSampleLayoutRGB_Interlaced);
    ASSERT_TRUE(ConvertPixelData(*planar.GetPixelData(), *interlaced.GetPixelData()));
    // 11 x 7 is close to halving, while 9 x 5 has fractional factors on both axes.
    for (const Size& size : {Size(11, 7), Size(9, 5)})
    {
        VYKImage expected = MakeImage(size, kSampleType16s, kSampleLayoutRGB_Planar);
        VYKImage reduced = MakeImage(size, kSampleType16s, kSampleLayoutRGB_Interlaced);
        VYKImage separated = MakeImage(size, kSampleType16s, kSampleLayoutRGB_Planar);
        ASSERT_TRUE(SubSampling_Mean(&planar, &expected, true));
        ASSERT_TRUE(SubSampling_Mean(&interlaced, &reduced, true));
        ASSERT_TRUE(ConvertPixelData(*reduced.GetPixelData(), *separated.GetPixelData()));
        EXPECT_EQ(GetSamples(separated), GetSamples(expected)) << size;
    }
}

TEST(SubSampling, TellsWhatAPartNeeds)
{
    Rect needed;
    // Twice the part would be 40 x 40 from (20, 20). The answer is two columns and two rows
    // larger, so callers must not work it out from the factor alone.
    ASSERT_TRUE(ComputeSubSamplingMeanInputROI({1000, 1000}, {500, 500}, {10, 10, 20, 20}, needed));
    EXPECT_EQ(needed, Rect(20, 20, 42, 42));

    const VYKImage input = MakeRamp({50, 30});
    VYKImage whole = MakeImage({17, 11}, kSampleType16s), joined = MakeImage({17, 11}, kSampleType16s);
    ASSERT_TRUE(SubSampling_Mean(&input, &whole, true));
    for (int x = 0; x < 17; x += 5)
    {
        const Rect part(x, 0, std::min(5, 17 - x), 11);
        ASSERT_TRUE(ComputeSubSamplingMeanInputROI(input.GetSize(), whole.GetSize(), part, needed));
        // Holds only the needed rectangle at its place in the full image, so the strip can use
        // nothing beyond what was asked for.
        VYKImage source = MakeImage(input.GetSize(), kSampleType16s, kSampleLayoutY, &needed);
        ip_ipp::CopyPixelData(*input.GetSubPixelData(needed), *source.GetPixelData());
        ASSERT_TRUE(SubSampling_Mean(&source, &joined, part, true));
    }
    EXPECT_EQ(GetSamples(joined), GetSamples(whole));
}

TEST(SubSampling, KeepsTheColorsOfAMosaic)
{
    VYKImage mosaic = MakeImage({18, 10}, kSampleType16s), reduced = MakeImage({7, 4}, kSampleType16s);
    std::vector<int> samples;
    // Each of the four colors has one value: 100, 101, 110 or 111, by the parity of column and
    // row. The mean of equal samples is that value, so any other number shows that colors were
    // mixed.
    for (int i = 0; i < 18 * 10; ++i)
        samples.push_back(100 + i % 2 + i / 18 % 2 * 10);
    SetSamples<std::int16_t>(mosaic, samples);
    ASSERT_TRUE(SubSampling_Mean_Interlace(&mosaic, &reduced, true));
    std::vector<int> expected;
    // The column has to be taken first with i % 7: as 7 is odd, i % 2 would swap the colors in
    // every second row.
    for (int i = 0; i < 7 * 4; ++i)
        expected.push_back(100 + i % 7 % 2 + i / 7 % 2 * 10);
    EXPECT_EQ(GetSamples(reduced), expected);
}

TEST(SubSampling, ReadsNoSampleBehindThoseOfAMosaic)
{
    const std::ptrdiff_t pageSize = sysconf(_SC_PAGESIZE);
    void* const pages =
        mmap(nullptr, 2 * pageSize, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
    ASSERT_NE(pages, MAP_FAILED);
    std::byte* const end = static_cast<std::byte*>(pages) + pageSize;
    // The second page allows no access, so reading even one sample past the end of the first page
    // stops the test with a fault.
    ASSERT_EQ(mprotect(end, pageSize, PROT_NONE), 0);

    const Rect part(4, 4, 4, 4), needed(14, 14, 20, 20);
    VYKImage input(64, 64, kSampleType16s, kSampleLayoutY),
        output = MakeImage({16, 16}, kSampleType16s, kSampleLayoutY, &part);
    // The buffer stands for just this rectangle of the 64 x 64 image, in rows of 20 samples or 40
    // bytes without padding.
    input.SetVirtualFullResRect(needed);
    input.SetRowByteSize(needed.GetWidth() * 2);
    // The address to set is that of pixel (0, 0), which lies outside the rectangle. It is chosen
    // so that the last needed sample, at column 33 and row 33, ends exactly at the protected page:
    // (33 * 20 + 33 + 1) * 2 = 1388 bytes before it.
    input.SetChannelBufferAddress(end - (needed.GetBottom() * needed.GetWidth() + needed.GetRight() + 1) * 2,
                                  0);
    EXPECT_TRUE(SubSampling_Mean_Interlace(&input, &output, false));
    munmap(pages, 2 * pageSize);
}

TEST(ReduceImageSize, KeepsTheAspectRatio)
{
    const VykTest::LogCapture log;
    struct Case
    {
        Size input;
        int maximum;
        Size output;
    };
    // 300 * 50 / 400 = 37.5 is cut to 37, an image within the limit keeps its size, and 31 * 5 /
    // 185, about 0.84, still leaves one column.
    for (const Case& c : {Case{{400, 300}, 50, {50, 37}}, {{30, 40}, 50, {30, 40}}, {{31, 185}, 5, {1, 5}}})
    {
        const VYKImage input = MakeRamp(c.input, kSampleLayoutRGB_Planar);
        // Starts empty: this function chooses the output size itself, whereas the others take
        // their factors from the sizes of both images.
        VYKImage output;
        ASSERT_TRUE(ReduceImageSizeIteratively(input, output, c.maximum));
        EXPECT_EQ(output.GetSize(), c.output);
    }
    VYKImage output;
    EXPECT_FALSE(ReduceImageSizeIteratively(MakeRamp({100, 10}, kSampleLayoutRGB_Planar), output, 9));
    EXPECT_TRUE(log.Contains("input image size (100 x 10) is not reducible"));
    // The limit of 10 would leave one full row, but a single-channel image is refused for its
    // type.
    EXPECT_FALSE(ReduceImageSizeIteratively(MakeRamp({100, 10}), output, 10));
    EXPECT_TRUE(log.Contains("ReduceImageSizeIteratively : Incorrect input image type"));
}
