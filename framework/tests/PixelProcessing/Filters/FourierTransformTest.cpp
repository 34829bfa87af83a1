/*
 * Checks the forward transform against the defining double sum, and the backward transform by
 * returning to the image it came from. The spectrum is a full row-major array with one complex
 * value per pixel, unscaled after the forward step. The last argument of BackwardFourierTransform
 * decides whether the result is divided by the pixel count. KernelFourierTransform is checked
 * through the same sum, on a padded image written out by hand.
 */
#include <Vyk/PixelProcessing/Filters/FourierTransform.h>

#include "Support/LogCapture.h"
#include "Support/PixelRegion.h"
#include "Support/PixelSamples.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include <gtest/gtest.h>

using namespace Vyk;
using VykTest::PixelRegion;

namespace
{

using Spectrum = std::vector<std::complex<float>>;

/// Compares with the defining sum.
void ExpectSpectrum(const Spectrum& spectrum, const PixelRegion& image)
{
    const int width = (*image).Width(), height = (*image).Height();
    // Guards the indexing below. A failed ASSERT leaves just this helper, and the calling test
    // goes on.
    ASSERT_EQ(spectrum.size(), static_cast<std::size_t>(width * height));
    for (int v = 0; v < height; ++v)
        for (int u = 0; u < width; ++u)
        {
            // Frequency u, v is stored at v * width + u. The products are converted to double
            // before the division, which would otherwise drop the fraction of the phase.
            std::complex<double> sum;
            for (int y = 0; y < height; ++y)
                for (int x = 0; x < width; ++x)
                    sum += std::polar(image.Get(x, y), -2 * std::numbers::pi *
                                                           (double(u * x) / width + double(v * y) / height));
            ASSERT_LT(std::abs(std::complex<double>(spectrum[v * width + u]) - sum), 0.05)
                << u << ", " << v << " of " << width << "x" << height;
        }
}

}  // namespace

TEST(FourierTransform, SaturatesLargeSums)
{
    PixelData image = VykTest::MakePixels(kSampleType16s, kSampleLayoutY, 512, 512,
                                          std::vector<std::int16_t>(512 * 512, 20000));
    std::vector<std::complex<float>> spectrum;
    ASSERT_TRUE(ip_ipp::ForwardFourierTransform(image, spectrum));
    // Without scaling, each pixel comes back as 20000 * 262144, about 5.2 billion. That exceeds
    // even 32 bits, so it must be limited before it is narrowed to 16.
    ASSERT_TRUE(ip_ipp::BackwardFourierTransform(spectrum, image, false));
    EXPECT_EQ(VykTest::GetPixels<std::int16_t>(image).back(), 32767);
}

TEST(FourierTransform, EqualsItsDefinitionAndReturns)
{
    for (const SampleType type : {kSampleType32f, kSampleType16s})
        for (const Size& size : {Size(8, 4), Size(15, 7), Size(1, 1), Size(1, 6), Size(9, 1), Size(1, 5),
                                 Size(127, 5), Size(4, 206)})
        {
            const PixelRegion input(type, kSampleLayoutY, size.GetWidth(), size.GetHeight());
            // None of the sizes has 3 pixels, so the forward transform has to resize the vector.
            Spectrum spectrum(3);
            ASSERT_TRUE(ip_ipp::ForwardFourierTransform(*input, spectrum));
            ExpectSpectrum(spectrum, input);

            PixelRegion output(type, kSampleLayoutY, size.GetWidth(), size.GetHeight(), 2);
            // Scaled, the round trip must restore 16-bit samples exactly and floats to within
            // 1e-3.
            ASSERT_TRUE(ip_ipp::BackwardFourierTransform(spectrum, *output, true));
            output.Expect([&](int x, int y, int) { return input.Get(x, y); },
                          type == kSampleType32f ? 1e-3 : 0);
            // Uses the same spectrum again, so the backward call before must have left it intact.
            ASSERT_TRUE(ip_ipp::BackwardFourierTransform(spectrum, *output, false));
            const double count = size.GetWidth() * size.GetHeight();
            output.Expect(
                [&](int x, int y, int) {
                    // Unscaled results grow by the pixel count: at 4x206 a sample of 40 becomes
                    // 32960, which 16 bits limit to 32767.
                    const double value = input.Get(x, y) * count;
                    return type == kSampleType32f ? value : std::clamp(value, -32768.0, 32767.0);
                },
                0.1);
        }
}

TEST(FourierTransform, CentresKernels)
{
    const float kernel[] = {1, 2, 3, 4, 5, 6};
    Spectrum spectrum;
    ASSERT_TRUE(KernelFourierTransform(kernel, 3, 2, 5, 4, spectrum));
    const PixelRegion padded(kSampleType32f, kSampleLayoutY, 5, 4, [](int x, int y, int) {
        // The kernel's centre, column 3 / 2 = 1 and row 2 / 2 = 1, holds 5 and moves to the
        // origin. What lies left of it or above wraps round to the last column or row, so a filter
        // using this spectrum does not shift the image.
        constexpr int values[4][5] = {{5, 6, 0, 0, 4}, {}, {}, {2, 3, 0, 0, 1}};
        return values[y][x];
    });
    ExpectSpectrum(spectrum, padded);
}

TEST(FourierTransform, SaysWhatItRefuses)
{
    const PixelRegion floats(kSampleType32f, kSampleLayoutY, 4, 4),
        bytes(kSampleType8u, kSampleLayoutY, 4, 4);
    const PixelRegion planes(kSampleType32f, kSampleLayoutRGB_Planar, 4, 4);
    // One value short of the 16 that a 4x4 image needs, which the backward transform must notice.
    Spectrum spectrum(15);
    const float kernel[25]{};
    const VykTest::LogCapture log;
    EXPECT_FALSE(ip_ipp::ForwardFourierTransform(*planes, spectrum));
    EXPECT_FALSE(ip_ipp::ForwardFourierTransform(*bytes, spectrum));
    EXPECT_FALSE(ip_ipp::BackwardFourierTransform(spectrum, *floats, true));
    // This ip_cpp function relies on vDSP, so the expected refusal holds on platforms other than
    // Apple's.
    EXPECT_FALSE(ip_cpp::ForwardFourierTransform(*floats, spectrum));
    EXPECT_FALSE(KernelFourierTransform(kernel, 5, 5, 4, 4, spectrum));
    EXPECT_EQ(log.Lines(),
              (std::vector<std::string>{
                  "ERROR Vyk::ip_ipp::ForwardFourierTransform: invalid PixelData",
                  "ERROR Vyk::ip_ipp::ForwardFourierTransform: unsupported sample type",
                  "ERROR Vyk::ip_ipp::BackwardFourierTransform: sizes mismatch",
                  "ERROR Vyk::ip_cpp::ForwardFourierTransform: Cannot use vDSP on non apple machine",
                  "ERROR Vyk::KernelFourierTransform: Invalid kernel size. Must me smaller than Fourier "
                  "transform size."}));
}
