/*
 * Compares the ip_ipp and ip_cpp versions of ApplyConvolution and MeanFilter with plain sums over
 * the window, computed in double and rounded once at the end. The reference reads pixels outside
 * the image through PixelRegion::Get with the border mode under test, so the filter and the
 * reference must agree on borders too. Further tests pin down where the two implementations
 * differ, such as the centre of an even window, and which log line follows a refusal. A LogCapture
 * is created just before the refused calls whose lines are compared.
 */
#include <Vyk/PixelProcessing/Filters/Convolution.h>

#include "Support/LogCapture.h"
#include "Support/PixelRegion.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include <gtest/gtest.h>

using namespace Vyk;
using VykTest::PixelRegion;
using enum BordersManagementMode;

namespace
{

// Size and anchor of a kernel whose coefficients are kept apart, row by row. The anchor is the
// place in the window that lies on the output pixel, counted from the left and top.
struct Kernel
{
    int width, height;
    int anchorX, anchorY;
};

/// Sixteenths, so that all sums are exact.
std::vector<float> MakeCoefficients(const Kernel& kernel)
{
    std::vector<float> values(static_cast<std::size_t>(kernel.width) * kernel.height);
    // Because 7 and 11 have no common factor, 11 successive coefficients differ, running from
    // -3/16 to 7/16, so a mirrored or shifted kernel gives other sums. The remainder is made an
    // int before 3 is taken off, as unsigned arithmetic would wrap at i = 0.
    for (std::size_t i = 0; i < values.size(); ++i)
        values[i] = static_cast<float>(static_cast<int>(i * 7 % 11) - 3) / 16;
    return values;
}

double Round(double sum, SampleType type)
{
    // Integer results saturate first and are then rounded with halves away from zero: 300 gives
    // 255, 2.5 gives 3 and, for 16s, -2.5 gives -3. Other types pass unchanged.
    if (type == kSampleType8u) return std::round(std::clamp(sum, 0.0, 255.0));
    if (type == kSampleType16s) return std::round(std::clamp(sum, -32768.0, 32767.0));
    return sum;
}

/// The definition, pixel by pixel.
double Convolve(const PixelRegion& input, const Kernel& kernel, const std::vector<float>& values, int x,
                int y, int plane, BordersManagementMode mode)
{
    double sum = 0;
    // The kernel is applied flipped in both directions, as convolution demands. With width 5 and
    // anchor 0, column 0 reads x + 4 and column 4 reads x; with width 4 and anchor 3, column 0
    // reads x and column 3 reads x - 3.
    for (int row = 0; row < kernel.height; ++row)
        for (int column = 0; column < kernel.width; ++column)
            sum += values[row * kernel.width + column] *
                   input.Get(x - kernel.anchorX + kernel.width - 1 - column,
                             y - kernel.anchorY + kernel.height - 1 - row, plane, mode);
    return Round(sum, (*input).SampleType());
}

}  // namespace

TEST(Convolution, EqualsItsDefinition)
{
    struct Case
    {
        SampleType type;
        SampleLayout layout;
        int width, height;
        Kernel kernel;
        BordersManagementMode mode;
    };
    // The anchors include corners and off-centre places, the 7x5 kernel is as large as its image,
    // and the last case shrinks both to one pixel.
    const Case cases[] = {
        {kSampleType8u, kSampleLayoutY, 71, 9, {3, 3, 1, 1}, mirrorBorder},
        {kSampleType8u, kSampleLayoutRGB_Planar, 33, 7, {5, 4, 0, 3}, zeroPadding},
        {kSampleType16s, kSampleLayoutYA_Planar, 40, 8, {4, 3, 3, 0}, replicateEdgesBorder},
        {kSampleType16s, kSampleLayoutY, 7, 5, {7, 5, 2, 4}, mirrorBorder},
        {kSampleType32f, kSampleLayoutCMYK_Planar, 131, 6, {3, 5, 1, 2}, mirrorBorder},
        {kSampleType32f, kSampleLayoutY, 1, 1, {1, 1, 0, 0}, zeroPadding},
    };
    for (const Case& c : cases)
    {
        const PixelRegion input(c.type, c.layout, c.width, c.height);
        const std::vector<float> values = MakeCoefficients(c.kernel);
        // ApplyConvolution is overloaded, so the casts select the version with explicit anchors;
        // the bare names would leave the list without a type to deduce.
        for (const auto convolve :
             {static_cast<bool (*)(const PixelData&, const float*, int, int, int, int, PixelData&,
                                   BordersManagementMode)>(ip_ipp::ApplyConvolution),
              static_cast<bool (*)(const PixelData&, const float*, int, int, int, int, PixelData&,
                                   BordersManagementMode)>(ip_cpp::ApplyConvolution)})
        {
            // Built anew for each implementation, so that the second cannot pass on pixels the
            // first one wrote.
            PixelRegion output(c.type, c.layout, c.width, c.height, 2);
            ASSERT_TRUE(convolve(*input, values.data(), c.kernel.width, c.kernel.height, c.kernel.anchorX,
                                 c.kernel.anchorY, *output, c.mode));
            output.Expect([&](int x, int y, int plane) {
                return Convolve(input, c.kernel, values, x, y, plane, c.mode);
            });
        }
    }
}

TEST(Convolution, TakesImagesSmallerThanThePortableKernel)
{
    const PixelRegion input(kSampleType16s, kSampleLayoutY, 2, 3);
    // The call below gives no anchor; 4, 4 is what ip_cpp must choose, half the size rounded down
    // (9 / 2 and 8 / 2). The window reaches 4 pixels left of a 2-pixel-wide image, so mirroring
    // has to go on past a single reflection.
    const Kernel kernel{9, 8, 4, 4};
    const std::vector<float> values = MakeCoefficients(kernel);
    PixelRegion output(kSampleType16s, kSampleLayoutY, 2, 3, 2);
    ASSERT_TRUE(ip_cpp::ApplyConvolution(*input, values.data(), 9, 8, *output, mirrorBorder));
    output.Expect(
        [&](int x, int y, int plane) { return Convolve(input, kernel, values, x, y, plane, mirrorBorder); });

    const VykTest::LogCapture log;
    // The same image and kernel are too much for ip_ipp, which must report failure. Just the first
    // log line is compared.
    EXPECT_FALSE(ip_ipp::ApplyConvolution(*input, values.data(), 9, 8, *output, mirrorBorder));
    EXPECT_EQ(log.Lines().at(0),
              "ERROR Vyk::ip_ipp::ApplyConvolution::<lambda_1>::operator (): failed "
              "applying convolution");
}

TEST(Convolution, KeepsTheBordersInOtherModes)
{
    const PixelRegion input(kSampleType8u, kSampleLayoutY, 12, 9);
    PixelRegion output(kSampleType8u, kSampleLayoutY, 12, 9, 2);
    // Divided by the divisor 4, the single coefficient becomes 1. Being the last of the flipped
    // kernel, it reads the top left pixel of the window, so the filter shifts the image by the
    // anchor. The wanted shift is 1, the centre, although -1 and 5 are passed as anchors.
    const std::int32_t values[] = {0, 0, 0, 0, 0, 0, 0, 0, 4};
    ASSERT_TRUE(
        ip_ipp::ApplyConvolution(*input, ConvolutionKernel{3, 3, -1, 5, 4, values}, *output, loopImage));
    output.Expect([&](int x, int y, int) {
        // With loopImage the outermost pixels are copied from the input. The bool counts as 0 or 1
        // in the subtraction, giving the copy at the border and the shift inside.
        const bool isInside = x > 0 && x < 11 && y > 0 && y < 8;
        return input.Get(x - isInside, y - isInside);
    });
}

TEST(Convolution, AveragesWindows)
{
    const PixelRegion input(kSampleType32f, kSampleLayoutRGB_Planar, 15, 8);
    PixelRegion output(kSampleType32f, kSampleLayoutRGB_Planar, 15, 8, 2);
    const auto mean = [&](int left, int right, BordersManagementMode mode) {
        // The inner lambda outlives the call to mean, so it copies left, right and mode; just the
        // input is held by reference.
        return [=, &input](int x, int y, int plane) {
            double sum = 0;
            for (int row = y - 1; row <= y + 1; ++row)
                for (int column = x - left; column <= x + right; ++column)
                    sum += input.Get(column, row, plane, mode);
            return sum / (3 * (left + 1 + right));
        };
    };
    // For an even width the two implementations centre differently: at width 4, ip_ipp covers x -
    // 1 to x + 2 and ip_cpp x - 2 to x + 1.
    ASSERT_TRUE(ip_ipp::MeanFilter(*input, 4, 3, *output, replicateEdgesBorder));
    output.Expect(mean(1, 2, replicateEdgesBorder), 1e-4);
    ASSERT_TRUE(ip_cpp::MeanFilter(*input, 4, 3, *output, zeroPadding));
    output.Expect(mean(2, 1, zeroPadding), 1e-4);

    ASSERT_TRUE(ip_ipp::MeanFilter(*input, 3, 1, *output, mirrorBorder));
    // Mirroring does not repeat the edge pixel: column -1 reads column 1, which therefore counts
    // twice.
    EXPECT_NEAR(output.Get(0, 0), (input.Get(0, 0) + 2 * input.Get(1, 0)) / 3, 1e-4);
    // A mask width of 0 is accepted and means a plain copy.
    ASSERT_TRUE(ip_ipp::MeanFilter(*input, 0, 3, *output, zeroPadding));
    output.Expect([&](int x, int y, int plane) { return input.Get(x, y, plane); });
}

TEST(Convolution, RoundsMeansOfBytesOnce)
{
    for (const Size& mask : {Size(2, 1), Size(2, 2), Size(3, 5), Size(4, 8), Size(16, 16)})
        for (const unsigned largest : {1u, 7u, 255u})
        {
            const PixelRegion input(kSampleType8u, kSampleLayoutY, 50, 40, [&](int x, int y, int) {
                return (x * 37 + y * 101 + x * y) % (largest + 1);
            });
            PixelRegion output(kSampleType8u, kSampleLayoutY, 50, 40, 2);
            ASSERT_TRUE(
                ip_ipp::MeanFilter(*input, mask.GetWidth(), mask.GetHeight(), *output, replicateEdgesBorder));
            output.Expect([&](int x, int y, int plane) {
                double sum = 0;
                // The window starts (size - 1) / 2 before the pixel: width 2 covers x and x + 1,
                // width 16 covers x - 7 to x + 8.
                for (int row = 0; row < mask.GetHeight(); ++row)
                    for (int column = 0; column < mask.GetWidth(); ++column)
                        sum += input.Get(x - (mask.GetWidth() - 1) / 2 + column,
                                         y - (mask.GetHeight() - 1) / 2 + row, plane, replicateEdgesBorder);
                return std::round(sum / mask.GetSurface());
            });
        }
}

TEST(Convolution, AveragesLargeWindowsWithoutLoss)
{
    struct Case
    {
        Size image, mask;
        BordersManagementMode mode;
    };
    for (const auto& [image, mask, mode] :
         {Case{Size(36, 4), Size(300, 20), mirrorBorder}, Case{Size(36, 4), Size(99, 50), zeroPadding},
          Case{Size(130, 34), Size(128, 33), loopImage}})
    {
        // Samples lie between 32761 and 32767. A 300x20 window adds 6000 of them, about 196
        // million, far beyond 2^24, up to which a float holds every integer.
        const PixelRegion input(kSampleType16s, kSampleLayoutYA_Planar, image.GetWidth(), image.GetHeight(),
                                [](int x, int y, int plane) { return 32767 - (x * y + plane) % 7; });
        PixelRegion output(kSampleType16s, kSampleLayoutYA_Planar, image.GetWidth(), image.GetHeight(), 2);
        ASSERT_TRUE(ip_cpp::MeanFilter(*input, mask.GetWidth(), mask.GetHeight(), *output, mode));
        output.Expect([&](int x, int y, int plane) {
            const int left = x - mask.GetWidth() / 2, right = left + mask.GetWidth();
            const int top = y - mask.GetHeight() / 2, bottom = top + mask.GetHeight();
            const bool isInside =
                left >= 0 && right <= image.GetWidth() && top >= 0 && bottom <= image.GetHeight();
            // With loopImage, pixels whose window leaves the image keep their input value. For the
            // 128x33 mask on 130x34 pixels, that leaves columns 64 to 66 and rows 16 to 17 to be
            // averaged.
            if (mode == loopImage && !isInside) return input.Get(x, y, plane);
            double sum = 0;
            for (int row = top; row < bottom; ++row)
                for (int column = left; column < right; ++column)
                    sum += input.Get(column, row, plane, mode);
            return std::round(sum / mask.GetSurface());
        });
    }
}

TEST(Convolution, SaysWhatItRefuses)
{
    const PixelRegion input(kSampleType8u, kSampleLayoutY, 5, 5);
    PixelRegion output(kSampleType8u, kSampleLayoutY, 5, 5, 2);
    PixelRegion interlaced(kSampleType8u, kSampleLayoutRGB_Interlaced, 5, 5);
    PixelRegion unsignedWords(kSampleType16u, kSampleLayoutY, 5, 5);
    const std::vector<float> values(9, 1);
    const std::int32_t one = 1;

    const VykTest::LogCapture log;
    // The fifth member is the divisor, 0 here; the next call has a valid divisor but a width of 0.
    EXPECT_FALSE(
        ip_ipp::ApplyConvolution(*input, ConvolutionKernel{1, 1, 0, 0, 0, &one}, *output, mirrorBorder));
    EXPECT_FALSE(
        ip_cpp::ApplyConvolution(*input, ConvolutionKernel{0, 1, 0, 0, 1, &one}, *output, mirrorBorder));
    // Input and output are the same image, which ip_cpp refuses.
    EXPECT_FALSE(ip_cpp::ApplyConvolution(*output, values.data(), 3, 3, *output, mirrorBorder));
    EXPECT_FALSE(ip_ipp::ApplyConvolution(*interlaced, values.data(), 3, 3, *interlaced, mirrorBorder));
    EXPECT_FALSE(ip_ipp::ApplyConvolution(*unsignedWords, values.data(), 3, 3, *unsignedWords, mirrorBorder));
    EXPECT_FALSE(ip_cpp::MeanFilter(*unsignedWords, 3, 3, *unsignedWords, mirrorBorder));
    // Here ip_ipp fails with zeroPadding, a mode that ip_cpp averages with in AveragesWindows.
    EXPECT_FALSE(ip_ipp::MeanFilter(*input, 3, 3, *output, zeroPadding));
    EXPECT_EQ(log.Lines(),
              (std::vector<std::string>{
                  "ERROR Vyk::ip_ipp::ApplyConvolution: kernel divisor is 0",
                  "ERROR Vyk::ip_cpp::ApplyConvolution: failed applying convolution",
                  "ERROR Vyk::ip_cpp::ApplyConvolution: failed applying convolution",
                  "ERROR Vyk::ip_ipp::ApplyConvolution: convolution is supported only for planar images",
                  "ERROR SwitchOnExplicitType: Unsupported pixel type (SampleType16u)",
                  "ERROR Vyk::ip_cpp::ApplyConvolution: unsupported pixel type",
                  "ERROR Vyk::ip_ipp::MeanFilter::<lambda_1>::operator (): failed applying mean filter"}));
    // A region built with the same arguments has the same pixels, so this shows that the refused
    // calls left the output as it was.
    output.Expect(
        [&](int x, int y, int) { return PixelRegion(kSampleType8u, kSampleLayoutY, 5, 5, 2).Get(x, y); });
}
