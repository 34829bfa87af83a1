/*
 * Works out, for one axis, from which pixels each new pixel is made and with what weights. The
 * constructor asks a ScaledKernel for the first pixel and the span, folds weights that fall
 * outside the image onto the edge pixels, and divides by their sum so that they add up to 1. The
 * nearest kernel gets places without weights.
 */
#include "PixelProcessing/Resize/ResamplingWeights.h"

#include <algorithm>
#include <cmath>

namespace Vyk
{

namespace
{

double CubicWeight(double distance, double sharpness)
{
    if (distance < 1) return InnerCubicWeight(distance, sharpness);
    if (distance < 2) return OuterCubicWeight(distance, sharpness);
    return 0;
}

/// How much of the pixel between the two positions the new pixel covers.
double Overlap(double pixel, double begin, double end)
{
    return std::max(0.0, std::min(end, pixel + 1) - std::max(begin, pixel));
}

/// The kernel on the scale of one axis.
class ScaledKernel
{
public:
    // Only a reduction with antialiasing widens the kernel: 4 pixels to 1 give a stretch of 4, an
    // enlargement keeps 1.
    ScaledKernel(ResamplingKernel kernel, double scale, bool antialiasing)
        : kernel_(kernel), scale_(scale), stretch_(antialiasing ? std::max(scale, 1.0) : 1.0)
    {
    }

    /// Half of the length in which pixels count.
    double Radius() const
    {
        switch (kernel_)
        {
            case ResamplingKernel::Area: return scale_ / 2 + 0.5;
            case ResamplingKernel::Cubic: return 2 * stretch_;
            default: return stretch_;
        }
    }

    /// The most pixels that can count.
    std::int64_t Span() const
    {
        // At a whole scale new pixels end on pixel borders, so a scale of 3 needs 3 pixels, while
        // 2.5 needs room for ceil(3.5) = 4.
        const bool fitsPixels = kernel_ == ResamplingKernel::Area && scale_ == std::floor(scale_);
        return static_cast<std::int64_t>(fitsPixels ? scale_ : std::ceil(2 * Radius()));
    }

    /// The first pixel that counts.
    std::int64_t Begin(int newPixel) const
    {
        // A pixel exactly one radius away weighs 0 and is left out. For a linear doubling, new
        // pixel 3 has its centre at 1.25 and begins at floor(0.25) + 1 = 1.
        return static_cast<std::int64_t>(std::floor(Center(newPixel) - Radius())) + 1;
    }

    double Weight(int newPixel, std::int64_t pixel) const
    {
        const double distance = std::abs(static_cast<double>(pixel) - Center(newPixel)) / stretch_;
        switch (kernel_)
        {
            case ResamplingKernel::Cubic: return CubicWeight(distance, kCubicSharpness);
            // Without sharpness the curve falls from 1 to 0 and never below; beyond a distance of
            // 1 it is held at 0.
            case ResamplingKernel::SmoothCubic: return CubicWeight(std::min(distance, 1.0), 0);
            case ResamplingKernel::Area:
                return Overlap(static_cast<double>(pixel), newPixel * scale_, (newPixel + 1) * scale_);
            default: return std::max(0.0, 1 - distance);
        }
    }

private:
    double Center(int newPixel) const { return (newPixel + 0.5) * scale_ - 0.5; }

    ResamplingKernel kernel_;
    double scale_;
    double stretch_;
};

}  // namespace

ResamplingWeights::ResamplingWeights(int inputLength, int outputLength, ResamplingKernel kernel,
                                     bool antialiasing)
    : taps(1), first(outputLength)
{
    const double scale = static_cast<double>(inputLength) / outputLength;
    if (kernel == ResamplingKernel::Nearest)
    {
        for (int i = 0; i < outputLength; ++i)
            first[i] = std::min(static_cast<int>(i * scale), inputLength - 1);
        return;
    }
    const ScaledKernel scaled(kernel, scale, antialiasing);
    const std::int64_t span = scaled.Span();
    // An input shorter than the span has fewer taps, so that none lies outside it.
    taps = static_cast<int>(std::min<std::int64_t>(span, inputLength));
    weights.resize(static_cast<std::size_t>(taps) * outputLength);
    std::vector<double> own(taps);
    for (int i = 0; i < outputLength; ++i)
    {
        const std::int64_t begin = scaled.Begin(i);
        first[i] = static_cast<int>(std::clamp<std::int64_t>(begin, 0, inputLength - taps));
        std::ranges::fill(own, 0.0);
        double sum = 0;
        for (std::int64_t pixel = begin; pixel < begin + span; ++pixel)
        {
            const double weight = scaled.Weight(i, pixel);
            // In a linear doubling, new pixel 0 gets 0.25 from pixel -1 and 0.75 from pixel 0.
            // Both land on tap 0, so it equals pixel 0.
            own[std::clamp<std::int64_t>(pixel - first[i], 0, taps - 1)] += weight;
            sum += weight;
        }
        // The raw sum need not be 1: for Area at a scale of 4 it is 4.
        for (int tap = 0; tap < taps; ++tap)
            weights[static_cast<std::size_t>(tap) * outputLength + i] = static_cast<float>(own[tap] / sum);
    }
}

}  // namespace Vyk
