/*
 * Tests the helpers that let OpenCV work on the memory of PixelData: translating types and border
 * modes, making kernels, wrapping an image and resizing regions. Small vectors serve as images
 * through View, so a test can look at the raw samples, including the gaps between rows, after a
 * call. Failures come in two forms that the tests keep apart: some calls throw with an exact
 * message, others log and return an empty or false result.
 */
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/PixelProcessing/Filters/StructuringElementShape.h>
#include <Vyk/PixelProcessing/Operations/BordersManagementMode.h>

#include "PixelProcessing/OpenCVHelpers.h"
#include "Support/LogCapture.h"

#include <numeric>

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <opencv2/imgproc.hpp>

using namespace Vyk;
using testing::ThrowsMessage;

namespace
{

// The image doesn't own its pixels: the vector has to outlive it and must not be resized
// meanwhile. The row stride is in bytes, whatever the sample type.
template <class Sample>
PixelData View(std::vector<Sample>& memory, SampleType type, SampleLayout layout, int width, int height,
               int rowStride)
{
    void* plane = memory.data();
    return {PixelData::NoOwnerShipTag{}, &plane, 1, type, layout, width, height, rowStride};
}

// Writes each row as digits followed by a slash, so a wrong kernel is readable in the failure. A
// missing kernel gives an empty string.
std::string Cells(const std::optional<cv::Mat>& kernel)
{
    std::string cells;
    for (int y = 0; kernel && y < kernel->rows; ++y, cells += '/')
        for (int x = 0; x < kernel->cols; ++x)
            cells += static_cast<char>('0' + kernel->at<std::uint8_t>(y, x));
    return cells;
}

}  // namespace

TEST(OpenCVHelpers, CreatesNoMatrixLargerThanItsMemory)
{
    LargeVector<std::byte> memory;
    constexpr int side = std::numeric_limits<int>::max();  // as an int, the product is 1
    // A size worked out in int would ask for a tiny buffer and succeed, leaving a matrix that
    // claims far more than it has.
    EXPECT_THROW(OpenCVHelpers::CreateMatrix({side, side}, CV_8U, memory), std::bad_alloc);
}

TEST(OpenCVHelpers, TranslatesTypesAndBorders)
{
    EXPECT_EQ(OpenCVHelpers::GetOpenCVSampleType(kSampleType8u, 3), CV_8UC3);
    EXPECT_EQ(OpenCVHelpers::GetOpenCVSampleType(kSampleType32f, 1), CV_32FC1);
    EXPECT_THAT([] { OpenCVHelpers::GetOpenCVSampleType(kSampleType16f, 1); },
                ThrowsMessage<std::runtime_error>("Unsupported sample type"));

    // Modes are given by number, so renumbering the enumeration breaks this table. Two of them, 6
    // and 8, share the constant border.
    const std::pair<int, int> borders[]{
        {0, cv::BORDER_ISOLATED},  {1, cv::BORDER_REFLECT}, {2, cv::BORDER_REFLECT_101},
        {4, cv::BORDER_REPLICATE}, {5, cv::BORDER_WRAP},    {6, cv::BORDER_CONSTANT},
        {8, cv::BORDER_CONSTANT},
    };
    for (const auto& [mode, border] : borders)
        EXPECT_EQ(OpenCVHelpers::GetOpenCVBorderType(BordersManagementMode(mode)), border) << mode;
    EXPECT_THAT([] { OpenCVHelpers::GetOpenCVBorderType(BordersManagementMode::mirrorXTrans); },
                ThrowsMessage<std::runtime_error>("xtrans border management is not supported"));
    EXPECT_THAT([] { OpenCVHelpers::GetOpenCVBorderType(BordersManagementMode::fullPadding); },
                ThrowsMessage<std::runtime_error>("unsupported border type"));
}

TEST(OpenCVHelpers, MakesStructuringElements)
{
    const struct
    {
        int shape;
        Size size;
        // Expected rows of the kernel, and the one line of log or null when nothing may be logged.
        const char *cells, *log;
    } elements[]{
        {0, {3, 3}, "010/111/010/", nullptr},
        {1, {5, 4}, "111/111/111/", "WARNING structuring element will be resized from 5x4 to 3x3"},
        {2, {2, 3}, "11/11/11/", nullptr},
        {3, {3, 3}, "111/111/111/", nullptr},
        {3, {4, 4}, "0110/1111/1111/0110/", nullptr},
        {3, {5, 5}, "01110/11111/11111/11111/01110/", nullptr},
        {3, {4, 5}, "", "ERROR kernel of disc-shaped structuring element must be a square"},
        {4, {3, 3}, "", "ERROR unsupported structuring element"},
    };
    // Sizes are width by height: 2 x 3 gives three rows of two cells. A disc of 3 x 3 is still a
    // full square, and from 4 x 4 on the corners are missing.
    for (const auto& [shape, size, cells, message] : elements)
    {
        const VykTest::LogCapture log;
        EXPECT_EQ(Cells(OpenCVHelpers::GetStructuringElement(StructuringElementShape(shape), size)), cells);
        EXPECT_EQ(log.Lines(), message ? std::vector<std::string>{message} : std::vector<std::string>{});
    }
}

TEST(OpenCVHelpers, SharesThePixelsOfAnImage)
{
    // Two rows of ten samples: three pixels of three channels take nine, and the tenth is a gap,
    // which makes the stride 20 bytes.
    std::vector<std::uint16_t> memory(2 * 10);
    PixelData image = View(memory, kSampleType16u, kSampleLayoutRGB_Interlaced, 3, 2, 20);
    std::optional<cv::Mat> matrix = OpenCVHelpers::WrapImageInMat(image);
    ASSERT_TRUE(matrix);
    EXPECT_EQ(matrix->size(), cv::Size(3, 2));
    // Row 1, column 2, channel 1 is sample 10 + 2 * 3 + 1 = 17. Finding the 7 there proves that
    // the matrix is a view and honours the stride.
    matrix->at<cv::Vec<std::uint16_t, 3>>(1, 2)[1] = 7;
    EXPECT_EQ(memory[10 + 7], 7);

    const VykTest::LogCapture log;
    PixelData half = View(memory, kSampleType16f, kSampleLayoutY, 3, 2, 20);
    // The message repeats the source text of the condition, so rewording that check also changes
    // what is expected here.
    EXPECT_THAT(
        [&] { OpenCVHelpers::WrapImageInMat(half); },
        ThrowsMessage<std::runtime_error>(
            "Vyk::CheckPixelDataTypesLayouts(image, {Vyk::kSampleType16s, Vyk::kSampleType16u, "
            "Vyk::kSampleType8u, Vyk::kSampleType32f}, {Vyk::kSampleLayoutY, "
            "Vyk::kSampleLayoutRGB_Interlaced}) "
            "&& \"Input must be in 8u, 16s, 16u, 32f in RGB interlaced or LayoutY format.\" ; precondition "
            "failed."));
}

TEST(OpenCVHelpers, ResizesRegionsInPlace)
{
    // The origin 0.5 becomes 0 and the side 1.5 becomes 2, so the result still covers the exact
    // region from 0.5 to 2.
    EXPECT_EQ(OpenCVHelpers::RescaleROI({1, 1, 3, 3}, 0.5, 0.5), Rect(0, 0, 2, 2));
    EXPECT_EQ(OpenCVHelpers::RescaleROI({-3, 2, 4, 1}, 2, 1), Rect(-6, 2, 8, 1));

    std::vector<std::int16_t> input(6 * 4), output(5 * 5, -1);
    std::iota(input.begin(), input.end(), 0);
    // The region starts at sample 7 of the input and its first row is 7, 8, 9, 10. Halving with
    // nearest picks 7 and 9, which land at column 2 of row 3. The other samples must keep their
    // -1.
    OpenCVHelpers::ResizeRegion(input.data(), output.data(), {1, 1, 4, 2}, {2, 3, 2, 1}, cv::INTER_NEAREST,
                                12, 10, CV_16S);
    std::vector<std::int16_t> expected(5 * 5, -1);
    expected[3 * 5 + 2] = 7;
    expected[3 * 5 + 3] = 9;
    EXPECT_EQ(output, expected);
    EXPECT_THAT(
        [&] { OpenCVHelpers::ResizeRegion(nullptr, output.data(), {}, {}, cv::INTER_NEAREST, 0, 0, CV_16S); },
        ThrowsMessage<std::runtime_error>(
            "input && \"Input buffer cannot be nullptr\" ; precondition failed."));

    const PixelData small = View(input, kSampleType16s, kSampleLayoutY, 2, 1, 12);
    PixelData large = View(output, kSampleType16s, kSampleLayoutY, 4, 2, 10);
    EXPECT_TRUE(OpenCVHelpers::ResizePixelData(small, large, cv::INTER_NEAREST, CV_16S));
    // Each sample is doubled in both directions, and the fifth place of a row lies outside the
    // image, so it stays -1.
    EXPECT_EQ(std::vector(output.begin(), output.begin() + 10),
              (std::vector<std::int16_t>{0, 0, 1, 1, -1, 0, 0, 1, 1, -1}));

    const VykTest::LogCapture log;
    PixelData unsupported = View(input, kSampleType16u, kSampleLayoutY, 2, 1, 12);
    // An unsupported type isn't thrown but logged, and the caller learns of it from the return
    // value.
    EXPECT_FALSE(OpenCVHelpers::ResizePixelData(unsupported, unsupported, cv::INTER_NEAREST, CV_16U));
    EXPECT_EQ(log.Lines(), std::vector<std::string>{"ERROR SwitchOnExplicitType: Unsupported pixel type (" +
                                                    ToString(kSampleType16u) + ")"});
}
