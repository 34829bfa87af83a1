/*
 * Checks convolution with one kernel, with chains of kernels and with repeated passes, along with
 * the storage of the kernels themselves. Chains and repeated passes go through a caller's
 * temporary image, so the tests vary which images are given or shared. The kernel tests cover the
 * text format, copying and ownership: a kernel holds allocated arrays, which must be released by
 * destroying it or the array it belongs to.
 */
#include <Vyk/PixelProcessing/Buffers/ConvolutionFilters.h>
#include <Vyk/PixelProcessing/ImageTools/ImageTools.h>

#include "Support/TemporaryFolder.h"
#include "Support/TestImage.h"

#include <gtest/gtest.h>

using namespace Vyk;
using namespace VykTest;
using Bytes = std::vector<std::uint8_t>;

namespace
{

// Starts zeroed, so Destroy also runs on kernels that never received any coefficients. Don't copy
// it: both copies would hold the same arrays and destroy them.
struct OwnedKernel : VYKConvolutionKernel
{
    OwnedKernel() : VYKConvolutionKernel{} {}
    ~OwnedKernel() { VYKConvolutionKernel_Destroy(this); }

    /// Size, anchor, divisor and coefficients.
    std::vector<int> Numbers() const
    {
        // An empty kernel has zero width and height, so this yields just the five leading numbers.
        std::vector<int> numbers{width, height, anchorX, anchorY, divisor};
        numbers.insert(numbers.end(), values, values + width * height);
        return numbers;
    }
};

Image8u MakeRow(const Bytes& samples)
{
    return Image8u(kSampleType8u, kSampleLayoutY, samples.size(), 1, samples);
}

// Their order matters at the ends of a row.
int moveRight[] = {0, 1}, smooth[] = {1, 2, 1}, triple[] = {3};
// Coefficients are applied in reverse order: {0, 1} with anchor 1 takes the left neighbor, which
// moves the row right. That pushes the final 8 of the test row out before smoothing; in the
// opposite order, 8 / 4 = 2 would reach the last sample.
const VYKConvolutionKernel kChain[] = {
    {2, 1, 1, 0, 1, moveRight, nullptr}, {3, 1, 1, 0, 4, smooth, nullptr}, {1, 1, 0, 0, 1, triple, nullptr}};

}  // namespace

TEST(ConvolutionFilters, ChainsEndInTheOutput)
{
    const Bytes samples{0, 40, 0, 0, 8};
    // Indexed by the number of kernels applied; an empty chain is a plain copy.
    const Bytes results[] = {samples, {0, 0, 40, 0, 0}, {0, 10, 20, 10, 0}, {0, 30, 60, 30, 0}};
    const ImageTools* tools = GetImageToolsInstance();
    for (unsigned int count = 0; count < 4; ++count)
    {
        Image8u input = MakeRow(samples), output = MakeRow(Bytes(5, 7)),
                temp(kSampleType8u, kSampleLayoutY, 9, 2, {99});
        // Without a temporary image, one kernel still works between two images, but in place only
        // the empty chain does. Refused calls must leave input intact, as the next call reads it
        // again.
        EXPECT_EQ(ConvolutionFilterExBuffer(tools, &input, &output, nullptr, kChain, count), count < 2);
        EXPECT_EQ(ConvolutionFilterExBuffer(tools, &input, &input, nullptr, kChain, count), count < 1);
        ASSERT_TRUE(ConvolutionFilterExBuffer(tools, &input, &output, &temp, kChain, count));
        EXPECT_EQ(output.Samples(), results[count]);
        ASSERT_TRUE(ConvolutionFilterExBuffer(tools, &input, &input, &temp, kChain, count));
        EXPECT_EQ(input.Samples(), results[count]);
    }
}

TEST(ConvolutionFilters, MaskSelectsPlanes)
{
    const Rect tile(700, 800, 1, 1);
    Image16s input(kSampleType16s, kSampleLayoutRGB_Planar, 900, 900, {1, 2, -3}, tile);
    Image16s output(kSampleType16s, kSampleLayoutRGB_Planar, 900, 900, {7}, tile),
        temp(kSampleType16s, kSampleLayoutY, 900, 900, {7}, tile);
    // Mask 5 selects planes 0 and 2. Plane 1 is copied instead of skipped, so it shows the input's
    // 2 and not the old 7.
    ASSERT_TRUE(ConvolutionFilterImage(GetImageToolsInstance(), &input, &output, &kChain[2], 5));
    EXPECT_EQ(output.Samples(), (std::vector<std::int16_t>{3, 2, -9}));
    ASSERT_TRUE(ConvolutionFilterImage(GetImageToolsInstance(), &input, &output, nullptr, 5));
    EXPECT_EQ(output.Samples(), input.Samples());
    // The single gray temporary is enough for any plane. In a tile of one pixel the neighbors
    // repeat its value, so plane 1 stays 2 through the first two kernels and is then tripled.
    ASSERT_TRUE(ConvolutionFilterExImage(GetImageToolsInstance(), &input, &input, &temp, kChain, 3, 2));
    EXPECT_EQ(input.Samples(), (std::vector<std::int16_t>{1, 6, -3}));
}

TEST(ConvolutionFilters, IterationsMirrorTheBandsAndKeepTheirCondition)
{
    // After each pass the end samples take the value of the nearest computed one. The plain filter
    // gives 16, 16, 32, 16, 16 and then (16 + 2 * 16 + 32) / 4 = 20 beside the center. The
    // conditional variants take the maximum or minimum with the input after each pass: the maximum
    // holds the center at 64, and the minimum holds the zeros.
    const std::pair<decltype(&ConvolutionIterImage), Bytes> cases[] = {
        {ConvolutionIterImage, {20, 20, 24, 20, 20}},
        {ConvolutionCondMaxImage, {28, 28, 64, 28, 28}},
        {ConvolutionCondMinImage, {0, 0, 16, 0, 0}},
    };
    for (const auto& [iterate, expected] : cases)
    {
        Image8u input = MakeRow({0, 0, 64, 0, 0}), output = MakeRow(Bytes(5, 7)), temp = MakeRow(Bytes(5, 9));
        ASSERT_TRUE(iterate(GetImageToolsInstance(), &input, &temp, &output, &kChain[1], 2));
        EXPECT_EQ(output.Samples(), expected);
        // The temporary image must differ from the output, and at least one iteration is required.
        // Neither refusal may touch the earlier result.
        EXPECT_FALSE(iterate(GetImageToolsInstance(), &input, &output, &output, &kChain[1], 2));
        EXPECT_FALSE(iterate(GetImageToolsInstance(), &input, &temp, &output, &kChain[1], 0));
        EXPECT_EQ(output.Samples(), expected);
    }
}

TEST(ConvolutionFilters, RefuseOperandsThatDoNotFit)
{
    const ImageTools* tools = GetImageToolsInstance();
    const Image16s deep(kSampleType16s, kSampleLayoutY, 3, 1, {1});
    const Image8u wide = MakeRow(Bytes(4, 1)),
                  interlaced(kSampleType8u, kSampleLayoutRGB_Interlaced, 3, 1, {1});
    Image8u output = MakeRow(Bytes(3, 7)),
            interlacedOutput(kSampleType8u, kSampleLayoutRGB_Interlaced, 3, 1, {1});
    // In turn: another sample type, another width, filtering in place without a temporary image,
    // and null.
    for (const VYKBuffer* input : std::initializer_list<const VYKBuffer*>{&deep, &wide, &output, nullptr})
        EXPECT_FALSE(ConvolutionFilterBuffer(tools, input, &output, &kChain[2]));
    EXPECT_FALSE(ConvolutionFilterBuffer(tools, &interlaced, &interlacedOutput, &kChain[2]));
    EXPECT_EQ(output.Samples(), Bytes(3, 7));
}

TEST(ConvolutionKernelFile, ReadsWhatTheGrammarAllows)
{
    // A failure in the size or anchor lines leaves the kernel as it was, including the marker
    // divisor 77. Later failures leave it zeroed.
    const std::vector<int> untouched{0, 0, 0, 0, 77}, emptied(5);
    // Lines without the needed leading numbers are skipped before the size and anchor, and text
    // after a number is ignored up to the next blank. A negative divisor is made positive by
    // negating the coefficients, so 1, 3 over -4 become -1, -3 over 4; this fails where
    // -2147483648 would need negating. A zero divisor is replaced by the coefficient sum.
    const std::pair<std::string, std::vector<int>> cases[] = {
        {"2 2\n1 0\n1 2\n3 4\n8", {2, 2, 1, 0, 8, 1, 2, 3, 4}},
        {"title\n9\n 2\t1 # size\r\n; 5 5\n0 0\n\n+1x  3/2 9\n-4 more\nrest", {2, 1, 0, 0, 4, -1, -3}},
        {"2 1\n0 0\n1 1\n0\n", {2, 1, 0, 0, 2, 1, 1}},
        {"1 1\n0 0\n-2147483648\n1\n", {1, 1, 0, 0, 1, -2147483648}},
        {"", untouched},
        {"0 1\n0 0\n1\n1\n", untouched},
        {"2 1\n2 0\n1 1\n1\n", untouched},
        {"9999999999 1\n1 1\n0 0\n1\n1\n", untouched},
        {"2 1\n0 0\n1\n1\n1\n", emptied},
        {"2 1\n0 0\n1 1\n", emptied},
        {"2000000000 2000000000\n0 0\n1 1\n1\n", emptied},
        {"1 1\n0 0\n-2147483648\n-1\n", emptied},
        {"1 1\n0 0\n1\n-2147483648\n", emptied},
        {"1 1\n0 0\n2147483648\n1\n", emptied},
    };
    const TemporaryFolder folder;
    for (const auto& [text, numbers] : cases)
    {
        WriteFile(folder.File("kernel"), text);
        OwnedKernel kernel;
        kernel.divisor = 77;
        // Successful cases list at least one coefficient after the five leading numbers.
        EXPECT_EQ(VYKConvolutionKernel_Load(&kernel, folder.File("kernel").c_str()), numbers.size() > 5)
            << text;
        ASSERT_EQ(kernel.Numbers(), numbers) << text;
        if (!kernel.values) continue;
        EXPECT_EQ(kernel.normalizedValues[0], static_cast<float>(numbers[5]) / numbers[4]);
    }
    OwnedKernel kernel;
    // A folder is not a readable kernel file.
    EXPECT_FALSE(VYKConvolutionKernel_Load(&kernel, folder.Path().c_str()));
}

TEST(ConvolutionKernelFile, KeepsLongRows)
{
    const TemporaryFolder folder;
    const std::string path = folder.File("kernel");
    OwnedKernel kernel, loaded, empty;
    ASSERT_TRUE(VYKConvolutionKernel_Create(&kernel, 2, 2));
    ASSERT_TRUE(VYKConvolutionKernel_Save(&kernel, path.c_str()));
    // The refused save must not truncate the file, which is read right after it.
    EXPECT_FALSE(VYKConvolutionKernel_Save(&empty, path.c_str()));
    // A new 2 by 2 kernel is all ones, anchored at 1 1, with the coefficient sum as divisor.
    EXPECT_EQ(ReadFile(path), "2 2\n1 1\n1 1 \n1 1 \n4\n");

    std::vector<int> values(900, -123456);
    const VYKConvolutionKernel wide{300, 3, 7, 2, 5, values.data(), nullptr};
    // The target already holds a smaller kernel, which is replaced. The source has no normalized
    // values, so the copy has to compute them. Copying a kernel onto itself must keep its
    // contents.
    ASSERT_TRUE(VYKConvolutionKernel_Copy(&wide, &kernel));
    ASSERT_TRUE(VYKConvolutionKernel_Copy(&kernel, &kernel));
    EXPECT_EQ(kernel.normalizedValues[899], -123456.0f / 5);
    ASSERT_TRUE(VYKConvolutionKernel_Save(&kernel, path.c_str()));
    ASSERT_TRUE(VYKConvolutionKernel_Load(&loaded, path.c_str()));
    values.insert(values.begin(), {300, 3, 7, 2, 5});
    EXPECT_EQ(loaded.Numbers(), values);
}

TEST(ConvolutionKernelArray, OwnsItsKernels)
{
    VYKConvolutionKernelArray array{};
    ASSERT_TRUE(VYKConvolutionKernelArray_Create(&array, 2));
    // 65536 * 65536 is 2^32, which wraps to 0 in 32 bits, so the size has to be checked before
    // allocating.
    EXPECT_FALSE(VYKConvolutionKernel_Create(&array.kernels[0], 65536, 65536));
    EXPECT_TRUE(VYKConvolutionKernel_Create(&array.kernels[1], 4, 3));
    // This also releases the 4 by 3 kernel, which is not destroyed separately. A second call finds
    // nothing left and fails.
    EXPECT_TRUE(VYKConvolutionKernelArray_Destroy(&array));
    EXPECT_FALSE(VYKConvolutionKernelArray_Destroy(&array));
}
