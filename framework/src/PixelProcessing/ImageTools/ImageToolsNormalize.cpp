/*
 * Converts between integer samples and floats in which 1 stands for the largest value of the
 * integer type. ToFloat and ToSample hold the rule for one sample, and TransformPlane applies it
 * to the plane. The base class goes through the free functions and ConvertPortably, which cut off
 * on the way back; ImageToolsIPP goes through Convert, which rounds and is stricter about the
 * size. Both routes check the steps before a sample is written.
 */
#include <Vyk/PixelProcessing/ImageTools/ImageToolsNormalize.h>

#include "Foundation/Log/FrameworkLog.h"
#include "PixelProcessing/ImageTools/ImageToolsIPP.h"
#include "PixelProcessing/SamplePlane.h"

#include <cmath>

using namespace Vyk;

namespace
{

// 255 for bytes and 32767 for 16-bit samples, both exact as float.
template <class T>
constexpr float kFullScale = std::numeric_limits<T>::max();

template <class T>
struct ToFloat
{
    // Multiplies by the reciprocal, so the last bit can differ from a true division. The signed
    // range is not symmetric: -32768 gives about -1.00003.
    float operator()(T sample) const { return sample * (1 / kFullScale<T>); }
};

/// What is no number gives 0.
template <class T, bool rounds>
struct ToSample
{
    T operator()(float value) const
    {
        // Only NaN differs from itself. It has to be caught here, because std::max and std::min as
        // called below would let it through to the cast. Compiler options that assume there are no
        // NaNs would remove this test.
        const float scaled = value == value ? value * kFullScale<T> : 0;
        // Limiting comes before the cast, since casting a float outside the range of T is
        // undefined. For bytes 1.2 scales to 306 and is limited to 255, and -0.1 ends at 0;
        // infinities end at the limits too.
        const float limited =
            std::min<float>(std::max<float>(scaled, std::numeric_limits<T>::min()), kFullScale<T>);
        // rint follows the current rounding mode, by default to the nearest with halves to even.
        // For bytes 0.5 scales to 127.5, which gives 128 when rounded and 127 when cut off.
        return static_cast<T>(rounds ? std::rint(limited) : limited);
    }
};

template <class T>
bool HoldsRow(int step, int width)
{
    // A step below 1 means that none was given and passes. The product is formed in 64 bits,
    // because width * 4 can exceed an int. A row of 100 floats needs a step of at least 400.
    return step < 1 || step >= std::int64_t{width} * std::int64_t{sizeof(T)};
}

template <class T>
bool CheckLineBytesSteps(int step, int width)
{
    // Logs only when the row does not fit.
    return HoldsRow<T>(step, width) || FailFmt("{} : width ({}) is too large for line bytes step ({})",
                                               "`anonymous-namespace'::CheckLineBytesSteps", width, step);
}

template <class From, class To, class Rule>
bool ConvertPortably(const From* src, To* dst, int width, int height, int srcStep, int dstStep, Rule rule)
{
    // The source step is checked first, and a failure there ends the chain, so at most one of the
    // two step messages is logged.
    return CheckLineBytesSteps<From>(srcStep, width) && CheckLineBytesSteps<To>(dstStep, width) &&
           TransformPlane(src, dst, width, height, srcStep, dstStep, rule);
}

template <class From, class To, class Rule>
bool Convert(const From* src, To* dst, int width, int height, int srcStep, int dstStep, Rule rule)
{
    constexpr bool isInverse = std::is_same_v<From, float>;
    constexpr const char* name =
        isInverse ? "ImageToolsIPP::NormalizeInverseC1Aux" : "ImageToolsIPP::NormalizeC1Aux";
    // A negative width needs its own test, because its row size is negative and HoldsRow would
    // accept it. The numbers after the name are only part of the message.
    if (width < 0 || !HoldsRow<From>(srcStep, width))
        return FailFmt("{}:{} invalid input bytes step ({}) for width ({})", name, isInverse ? 2927 : 2880,
                       srcStep, width);
    if (!HoldsRow<To>(dstStep, width))
        return FailFmt("{}:{} invalid output bytes step ({}) for width ({})", name, isInverse ? 2932 : 2885,
                       dstStep, width);
    // An empty size returns false without a message, unlike a bad step. ConvertPortably makes no
    // such test and leaves empty sizes to TransformPlane.
    return width > 0 && height > 0 && TransformPlane(src, dst, width, height, srcStep, dstStep, rule);
}

}  // namespace

bool Vyk::ImageTools_Normalize(const std::int16_t* src, float* dst, int width, int height, int srcStep,
                               int dstStep)
{
    return ConvertPortably(src, dst, width, height, srcStep, dstStep, ToFloat<std::int16_t>());
}

bool Vyk::ImageTools_Normalize(const std::uint8_t* src, float* dst, int width, int height, int srcStep,
                               int dstStep)
{
    return ConvertPortably(src, dst, width, height, srcStep, dstStep, ToFloat<std::uint8_t>());
}

bool Vyk::ImageTools_NormalizeInverse(const float* src, std::int16_t* dst, int width, int height, int srcStep,
                                      int dstStep)
{
    // The false selects cutting off, so a value converted to float and back can come out one lower
    // if the float lands just under the whole number.
    return ConvertPortably(src, dst, width, height, srcStep, dstStep, ToSample<std::int16_t, false>());
}

bool Vyk::ImageTools_NormalizeInverse(const float* src, std::uint8_t* dst, int width, int height, int srcStep,
                                      int dstStep)
{
    return ConvertPortably(src, dst, width, height, srcStep, dstStep, ToSample<std::uint8_t, false>());
}

bool ImageTools::Normalize(const std::int16_t* src, float* dst, int width, int height, int srcStep,
                           int dstStep) const
{
    // Forwards to the free function, so callers with and without an ImageTools object get the same
    // result.
    return ImageTools_Normalize(src, dst, width, height, srcStep, dstStep);
}

bool ImageTools::Normalize(const std::uint8_t* src, float* dst, int width, int height, int srcStep,
                           int dstStep) const
{
    return ImageTools_Normalize(src, dst, width, height, srcStep, dstStep);
}

bool ImageTools::NormalizeInverse(const float* src, std::int16_t* dst, int width, int height, int srcStep,
                                  int dstStep) const
{
    return ImageTools_NormalizeInverse(src, dst, width, height, srcStep, dstStep);
}

bool ImageTools::NormalizeInverse(const float* src, std::uint8_t* dst, int width, int height, int srcStep,
                                  int dstStep) const
{
    return ImageTools_NormalizeInverse(src, dst, width, height, srcStep, dstStep);
}

bool ImageToolsIPP::Normalize(const std::int16_t* src, float* dst, int width, int height, int srcStep,
                              int dstStep) const
{
    return Convert(src, dst, width, height, srcStep, dstStep, ToFloat<std::int16_t>());
}

bool ImageToolsIPP::Normalize(const std::uint8_t* src, float* dst, int width, int height, int srcStep,
                              int dstStep) const
{
    return Convert(src, dst, width, height, srcStep, dstStep, ToFloat<std::uint8_t>());
}

bool ImageToolsIPP::NormalizeInverse(const float* src, std::int16_t* dst, int width, int height, int srcStep,
                                     int dstStep) const
{
    // Here true selects rounding, the only difference in the sample rule from the base class.
    return Convert(src, dst, width, height, srcStep, dstStep, ToSample<std::int16_t, true>());
}

bool ImageToolsIPP::NormalizeInverse(const float* src, std::uint8_t* dst, int width, int height, int srcStep,
                                     int dstStep) const
{
    return Convert(src, dst, width, height, srcStep, dstStep, ToSample<std::uint8_t, true>());
}
