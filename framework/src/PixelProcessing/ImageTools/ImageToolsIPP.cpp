/*
 * Adapts the shared sample tools for measuring, counting, limiting, converting, flipping and
 * arithmetic with a constant. The methods are thin: some hand a rule for a single sample to
 * TransformPlane through the templates below, others call the base class or CountInBins with
 * changed arguments. The arithmetic runs in int and is narrowed only at the end, so intermediate
 * results may exceed the sample type. Nothing is kept between calls, so the methods need no
 * particular order.
 */
#include "PixelProcessing/ImageTools/ImageToolsIPP.h"

#include <Vyk/PixelProcessing/ImageTools/ScopedIpp.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Math/FloatToInt.h"
#include "PixelProcessing/SampleHistogram.h"

#include <functional>

using namespace Vyk;

namespace
{

/// Writes operation(sample, value) divided by a power of two, rounded to the nearest, halves to even.
template <class T, class Operation>
bool TransformAndScale(const T* src, T* dst, T value, unsigned int shift, int width, int height, int srcStep,
                       int dstStep, const Operation& operation)
{
    // A shift of 32 or more would be undefined for int. Capping it at 31 loses nothing, because a
    // result of at most 1 << 30 in magnitude already rounds to 0 there.
    const unsigned int bits = std::min(shift, 31u);
    // half is one less than half the divisor, so an exact tie rounds up only with the extra 1 that
    // an odd quotient adds. A shift of 0 makes both values 0 and leaves the result as it is, and
    // it also avoids shifting by -1.
    const int half = bits == 0 ? 0 : (1 << (bits - 1)) - 1, odd = bits == 0 ? 0 : 1;
    return TransformPlane(src, dst, width, height, srcStep, dstStep, [=](T sample) {
        // The sample is the left operand, which matters for subtraction: the constant is taken
        // from the sample and not the other way round.
        const int result = operation(int{sample}, int{value});  // at most 1 << 30, which leaves room for half
        // With a shift of 2, half is 1: a result of 6 (1.5) has the odd quotient 1 and gives (6 +
        // 1 + 1) >> 2 = 2, while 10 (2.5) has the even quotient 2 and gives (10 + 1 + 0) >> 2 = 2.
        return Saturate<T>((result + half + (result >> bits & odd)) >> bits);
    });
}

/// The limits wrap around: one that leaves the range of the type replaces nothing.
template <class T>
bool ReplaceOutside(const T* src, T* dst, int width, int height, T low, T high, T lowValue, T highValue,
                    int srcStep, int dstStep)
{
    // Moving both limits inwards makes the limits themselves count as outside: with low 10 a
    // sample of 10 is replaced and 11 is kept. For bytes, low 255 wraps to lowest 0, and no sample
    // lies below that.
    const T lowest = static_cast<T>(low + 1), highest = static_cast<T>(high - 1);
    // At least one value has to remain between the limits. Low 10 and high 12 keep 11, but low 10
    // and high 11 give lowest 11 and highest 10 and fail before the target is touched.
    if (lowest > highest) return false;
    return TransformPlane(src, dst, width, height, srcStep, dstStep, [=](T sample) {
        // The second test looks at the original sample, not at raised, so a lowValue above the
        // upper limit is written unchanged.
        const T raised = sample < lowest ? lowValue : sample;
        return sample > highest ? highValue : raised;
    });
}

/// Cuts the fraction off.
template <class T>
bool Truncate(const float* src, T* dst, int width, int height, int srcStep, int dstStep)
{
    // The fraction goes before the value is limited to the target type, so 2.9 becomes 2; the
    // NormalizeInverse methods of this class round to the nearest instead.
    return TransformPlane(src, dst, width, height, srcStep, dstStep,
                          [](float sample) { return Saturate<T>(TruncateToInt(sample)); });
}

// Reports why a measurement gave nothing and passes the outcome of FailFmt on. Only the pointer is
// examined, so a width or height of 0 is reported as a failed Mean_StdDev and not as invalid
// input.
bool FailToMeasure(const void* src)
{
    // This text is what appears in the log, so a search for the name of this function will not
    // find the message.
    constexpr const char* name = "`anonymous-namespace'::MeanVariance";
    return src ? FailFmt("{}: IPP Mean_StdDev failed", name) : FailFmt("{}: Invalid input", name);
}

}  // namespace

std::string ImageToolsIPP::GetVersion() const { return GetIPPVersion(); }

std::string ImageToolsIPP::GetName() const { return "IPP"; }

ImageTools::ImplementationType ImageToolsIPP::GetImplementationType() const
{
    return ImplementationType::IPP;
}

bool ImageToolsIPP::MeanVariancePixels8u(const std::uint8_t* src, int width, int height, float& mean,
                                         float& variance, int step) const
{
    // The base class has already set mean and variance to 0 when it returns false; the right side
    // runs only then and adds the log entry.
    return ImageTools::MeanVariancePixels8u(src, width, height, mean, variance, step) || FailToMeasure(src);
}

bool ImageToolsIPP::MeanVariancePixels32f(const float* src, int width, int height, float& mean,
                                          float& variance, int step) const
{
    return ImageTools::MeanVariancePixels32f(src, width, height, mean, variance, step) || FailToMeasure(src);
}

bool ImageToolsIPP::Histogram8u(const std::uint8_t* src, int width, int height, int binCount,
                                unsigned int* histogram, int step) const
{
    // The base class tests the bin count with AreEvenBins and passes true as the last argument.
    // Here the count goes straight to CountInBins, with false.
    return CountInBins(src, width, height, binCount, histogram, step, false);
}

bool ImageToolsIPP::Histogram16s(const std::int16_t* src, int width, int height, int binCount,
                                 unsigned int* histogram, int step) const
{
    return CountInBins(src, width, height, binCount, histogram, step, false);
}

bool ImageToolsIPP::Saturate8u(const std::uint8_t* src, std::uint8_t* dst, int width, int height,
                               std::uint8_t low, std::uint8_t high, std::uint8_t lowValue,
                               std::uint8_t highValue, int srcStep, int dstStep) const
{
    return ReplaceOutside(src, dst, width, height, low, high, lowValue, highValue, srcStep, dstStep);
}

bool ImageToolsIPP::Saturate16s(const std::int16_t* src, std::int16_t* dst, int width, int height,
                                std::int16_t low, std::int16_t high, std::int16_t lowValue,
                                std::int16_t highValue, int srcStep, int dstStep) const
{
    return ReplaceOutside(src, dst, width, height, low, high, lowValue, highValue, srcStep, dstStep);
}

bool ImageToolsIPP::Convert32f8u(const float* src, std::uint8_t* dst, int width, int height, int srcStep,
                                 int dstStep) const
{
    return Truncate(src, dst, width, height, srcStep, dstStep);
}

bool ImageToolsIPP::Convert32f16s(const float* src, std::int16_t* dst, int width, int height, int srcStep,
                                  int dstStep) const
{
    return Truncate(src, dst, width, height, srcStep, dstStep);
}

bool ImageToolsIPP::Flip8u(const std::uint8_t* src, std::uint8_t* dst, int width, int height,
                           const FlipType& type, int srcStep, int dstStep) const
{
    // Here the names tell the axis.
    const FlipType other = type == FlipType::FlipVertical     ? FlipType::FlipHorizontal
                           : type == FlipType::FlipHorizontal ? FlipType::FlipVertical
                                                              : type;
    // Only the vertical and horizontal types change places; another type reaches the base class as
    // it came.
    return ImageTools::Flip8u(src, dst, width, height, other, srcStep, dstStep);
}

bool ImageToolsIPP::MultiplyConstant8u(const std::uint8_t* src, std::uint8_t* dst, std::uint8_t value,
                                       unsigned int shift, int width, int height, int srcStep,
                                       int dstStep) const
{
    // The product of two bytes is at most 255 * 255 = 65025, so it is exact in int. For example, 5
    // * 3 with a shift of 1 is 7.5 and becomes 8.
    return TransformAndScale(src, dst, value, shift, width, height, srcStep, dstStep, std::multiplies<int>());
}

bool ImageToolsIPP::MultiplyConstant16s(const std::int16_t* src, std::int16_t* dst, std::int16_t value,
                                        unsigned int shift, int width, int height, int srcStep,
                                        int dstStep) const
{
    // The largest product, -32768 * -32768, is 1 << 30; this is the case that sets the bound in
    // TransformAndScale.
    return TransformAndScale(src, dst, value, shift, width, height, srcStep, dstStep, std::multiplies<int>());
}

bool ImageToolsIPP::AddConstant8u(const std::uint8_t* src, std::uint8_t* dst, std::uint8_t value,
                                  unsigned int shift, int width, int height, int srcStep, int dstStep) const
{
    // The sum is scaled before it is narrowed: 250 + 20 with a shift of 1 gives 135, although 270
    // does not fit into a byte.
    return TransformAndScale(src, dst, value, shift, width, height, srcStep, dstStep, std::plus<int>());
}

bool ImageToolsIPP::AddConstant16s(const std::int16_t* src, std::int16_t* dst, std::int16_t value,
                                   unsigned int shift, int width, int height, int srcStep, int dstStep) const
{
    return TransformAndScale(src, dst, value, shift, width, height, srcStep, dstStep, std::plus<int>());
}

bool ImageToolsIPP::SubtractConstant8u(const std::uint8_t* src, std::uint8_t* dst, std::uint8_t value,
                                       unsigned int shift, int width, int height, int srcStep,
                                       int dstStep) const
{
    // A difference may be negative up to the final narrowing: 10 - 20 with a shift of 2 is -2.5
    // and rounds to -2 before Saturate turns it into a byte.
    return TransformAndScale(src, dst, value, shift, width, height, srcStep, dstStep, std::minus<int>());
}

bool ImageToolsIPP::AddConstant8uInPlace(std::uint8_t* srcDst, std::uint8_t value, unsigned int shift,
                                         int width, int height, int step) const
{
    // Source and target are the same plane with the same step, so a result lands exactly on the
    // sample it was made from and no other sample is needed for it.
    return TransformAndScale<std::uint8_t>(srcDst, srcDst, value, shift, width, height, step, step,
                                           std::plus<int>());
}

bool ImageToolsIPP::AddConstant16sInPlace(std::int16_t* srcDst, std::int16_t value, unsigned int shift,
                                          int width, int height, int step) const
{
    return TransformAndScale<std::int16_t>(srcDst, srcDst, value, shift, width, height, step, step,
                                           std::plus<int>());
}

bool ImageToolsIPP::SubtractConstant8uInPlace(std::uint8_t* srcDst, std::uint8_t value, unsigned int shift,
                                              int width, int height, int step) const
{
    return TransformAndScale<std::uint8_t>(srcDst, srcDst, value, shift, width, height, step, step,
                                           std::minus<int>());
}
