/*
 * Checks the averaging reduction of images in its ip_ipp and ip_cpp forms, together with the
 * functions that relate input and output rectangles. MakeImage fills float images with a
 * repeatable pattern, and Average works out from first principles what an output pixel must hold,
 * with Overlap giving the weight of each input pixel. The remaining tests use fixed rectangles and
 * captured log lines. Refused calls are matched to their messages by position, so the order of
 * those calls matters.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/PixelProcessing/Resize/Binning.h>

#include "PixelProcessing/PixelRows.h"
#include "Support/LogCapture.h"

#include <algorithm>
#include <cmath>

#include <gtest/gtest.h>

using namespace Vyk;
using VykTest::LogCapture;

namespace
{

VYKImage MakeImage(const Size& size, SampleLayout layout = kSampleLayoutY, const Rect* part = nullptr,
                   SampleType type = kSampleType32f)
{
    VYKImage image;
    EXPECT_TRUE(VYKImage_Create(&image, size, type, layout, part, ""));
    // Only 32f images get the pattern. It holds whole numbers from 0 to 63 that differ between
    // planes: x = 9, y = 1 in plane 1 gives 79 % 64 = 15.
    if (type == kSampleType32f)
        ForEachRow<float>(
            [](int plane, int y, std::span<float> row) {
                for (std::size_t x = 0; x < row.size(); ++x)
                    row[x] = static_cast<float>((x * 7 + y * 11 + plane * 5) % 64);
                return true;
            },
            *image.GetPixelData());
    return image;
}

/// How much of old pixel i the new pixel covers, in old pixels.
double Overlap(int i, int newPixel, double scale)
{
    // New pixel 1 at scale 2.5 spans 2.5 to 5, so old pixel 2 counts 0.5 and old pixel 3 counts 1.
    // Pixels outside the span would give a negative length, which becomes 0.
    return std::max(0.0, std::min(i + 1.0, (newPixel + 1) * scale) - std::max<double>(i, newPixel * scale));
}

// Visits the whole input for one output pixel, since pixels outside its area weigh 0. This is slow
// but independent of the code under test. The input must hold 32f samples.
double Average(const PixelData& input, const Size& output, int x, int y, int plane)
{
    const double scaleX = double(input.Width()) / output.GetWidth();
    const double scaleY = double(input.Height()) / output.GetHeight();
    double sum = 0;
    for (int row = 0; row < input.Height(); ++row)
        for (int column = 0; column < input.Width(); ++column)
            sum += Overlap(column, x, scaleX) * Overlap(row, y, scaleY) *
                   RowOf<float>(input, plane, row)[column];
    // The weights add up to scaleX * scaleY, the area of the new pixel in old pixels, so this
    // division turns the sum into a mean.
    return sum / scaleX / scaleY;
}

}  // namespace

TEST(Binning, AveragesTheAreaOfEachPixelInOneRectangle)
{
    struct Case
    {
        bool (*reduce)(const VYKImage&, VYKImage&, const Rect&);
        SampleLayout layout;
        Size output;
    };
    const Size inputSize(36, 24);
    // Each form gets one reduction by whole factors (2 and 3) and one by fractions, where
    // neighbouring output pixels share input pixels: 36 to 17 columns is a factor of about 2.12.
    for (const Case& c : {Case{ip_ipp::DownSampleByBinning, kSampleLayoutRGB_Planar, Size(18, 12)},
                          Case{ip_ipp::DownSampleByBinning, kSampleLayoutY, Size(17, 7)},
                          Case{ip_cpp::DownSampleByBinning, kSampleLayoutY, Size(12, 8)},
                          Case{ip_cpp::DownSampleByBinning, kSampleLayoutY, Size(11, 7)}})
    {
        const VYKImage input = MakeImage(inputSize, c.layout);
        // Both images start with the same pattern, so a write outside the requested rectangle
        // shows up as a difference from before.
        VYKImage output = MakeImage(c.output, c.layout), before = MakeImage(c.output, c.layout);
        const Rect part(3, 2, 7, 4);
        ASSERT_TRUE(c.reduce(input, output, part));
        ForEachRow<float>(
            [&](int plane, int y, std::span<const float> row, std::span<const float> old) {
                for (int x = 0; x < c.output.GetWidth(); ++x)
                    EXPECT_NEAR(row[x],
                                part.Includes(Rect(x, y, 1, 1))
                                    ? Average(*input.GetPixelData(), c.output, x, y, plane)
                                    : old[x],
                                1e-3);
                return true;
            },
            std::as_const(*output.GetPixelData()), std::as_const(*before.GetPixelData()));
    }
}

TEST(Binning, RelatesRectangles)
{
    Rect rect;
    const Size input(1000, 800), half(500, 400);
    // Only output pixels whose whole area lies in the input rectangle count. Columns 11 to 111
    // halve to 5.5 and 55.5, which leaves 6 to 55, a width of 49.
    ASSERT_TRUE(ComputeDownSampleByBinningOutputROI(input, half, Rect(11, 11, 100, 50), rect));
    EXPECT_EQ(rect, Rect(6, 6, 49, 24));
    // Columns 1 to 3 contain no complete block of 4, so the width becomes 0 and not negative.
    ASSERT_TRUE(ComputeDownSampleByBinningOutputROI(Size(400, 400), Size(100, 100), Rect(1, 0, 2, 4), rect));
    EXPECT_EQ(rect, Rect(1, 0, 0, 1));
    for (const auto compute :
         {ip_ipp::ComputeDownSampleByBinningInputROI, ip_cpp::ComputeDownSampleByBinningInputROI})
    {
        ASSERT_TRUE(compute(kSampleType32f, input, half, Rect(5, 5, 50, 25), rect));
        EXPECT_EQ(rect, Rect(10, 10, 100, 50));
    }
    // 5472 / 800 = 6.84 has no exact binary form. A rounding error must not cost the last row or
    // column when a full image is mapped in either direction.
    for (const auto& [large, small] : {std::pair{5472, 800}, {6000, 100}})
    {
        const Size from(large, large), to(small, small);
        ASSERT_TRUE(ComputeDownSampleByBinningOutputROI(from, to, Rect::FromSize(from), rect));
        EXPECT_EQ(rect, Rect::FromSize(to));
        ASSERT_TRUE(
            ip_cpp::ComputeDownSampleByBinningInputROI(kSampleType32f, from, to, Rect::FromSize(to), rect));
        EXPECT_EQ(rect, Rect::FromSize(from));
    }
    // Pixels that a new one covers in part are needed too.
    ASSERT_TRUE(ip_ipp::ComputeDownSampleByBinningInputROI(kSampleType32f, Size(10, 10), Size(4, 10),
                                                           Rect(1, 0, 1, 1), rect));
    // New pixel 1 spans 2.5 to 5 and so touches columns 2, 3 and 4. A larger answer is accepted as
    // well.
    EXPECT_TRUE(rect.Includes(Rect(2, 0, 3, 1)));
}

TEST(Binning, SaysWhatItRefuses)
{
    const Size size(20, 20), half(10, 10);
    const Rect all(0, 0, 10, 10), corner(0, 0, 10, 20);
    const VYKImage bytes = MakeImage(size, kSampleLayoutY, nullptr, kSampleType8u);
    const VYKImage part = MakeImage(size, kSampleLayoutY, &corner), whole = MakeImage(size);
    VYKImage output = MakeImage(half), planes = MakeImage(half, kSampleLayoutRGB_Planar);
    Rect rect;
    const LogCapture log;
    EXPECT_FALSE(ComputeDownSampleByBinningOutputROI(Size(100, 100), Size(200, 100), all, rect));
    EXPECT_FALSE(
        ip_cpp::ComputeDownSampleByBinningInputROI(kSampleType32f, Size(0, 0), Size(0, 0), all, rect));
    EXPECT_FALSE(ip_ipp::ComputeDownSampleByBinningInputROI(kSampleType16s, size, half, all, rect));
    // Columns 5 to 10 reach one past the output, which is 10 wide.
    EXPECT_FALSE(
        ip_ipp::ComputeDownSampleByBinningInputROI(kSampleType32f, size, half, Rect(5, 5, 6, 1), rect));
    EXPECT_FALSE(ip_ipp::DownSampleByBinning(bytes, output, all));
    EXPECT_FALSE(ip_cpp::DownSampleByBinning(bytes, output, all));
    // The input holds just its left 10 columns, while the full output needs all 20.
    EXPECT_FALSE(ip_ipp::DownSampleByBinning(part, output, all));
    EXPECT_FALSE(ip_ipp::DownSampleByBinning(whole, planes, all));
    const std::vector<std::string> lines = log.Lines();
    // One line per refused call, so an index below is the position of the call above.
    ASSERT_EQ(lines.size(), 8u);
    EXPECT_EQ(lines[0],
              "ERROR Vyk::ComputeDownSampleByBinningOutputROI: invalid scale factors (x = 2, y = 1)");
    EXPECT_EQ(lines[2],
              "ERROR Vyk::ip_ipp::ComputeDownSampleByBinningInputROI : unexpected sample type SampleType16s");
    EXPECT_EQ(lines[3],
              "ERROR Vyk::ip_ipp::ComputeDownSampleByBinningInputROI : error in "
              "ippiResizeGetSrcRoi_32f with code -6");
    EXPECT_EQ(lines[4],
              "ERROR Vyk::ip_ipp::DownSampleByBinning : sample type not handled for ResizeSuperROI "
              "opening");
    EXPECT_EQ(lines[5],
              "ERROR Vyk::ip_cpp::DownSampleByBinning : sample type not handled for DownSampleByBinning");
    EXPECT_EQ(lines[6],
              "ERROR Vyk::ip_ipp::DownSampleByBinning_32f : the input valid region don't contain the "
              "src ROI");
    // Here the refusal is an exception and not a false result, although both images have the same
    // layout. It comes after the log was read, so it cannot disturb the count.
    EXPECT_THROW(ip_cpp::DownSampleByBinning(MakeImage(size, kSampleLayoutRGB_Planar), planes, all),
                 std::runtime_error);
}
