/*
 * Computes sample by sample on one or two planes: sums, differences, extremes, limits, constants
 * and conversions. The public methods only choose a sample type and an operation; the templates
 * above them hand both to ForEachSample or TransformPlane, which walk the planes. Integer samples
 * are widened to int first and brought back to their type by Saturate, so intermediate results do
 * not wrap. No state is kept between calls, and the bool of the walking function is passed on to
 * the caller.
 */
#include <Vyk/PixelProcessing/ImageTools/ImageTools.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Math/SaturateRound.h"
#include "PixelProcessing/SamplePlane.h"

#include <cstdlib>
#include <functional>

using namespace Vyk;

namespace
{

/// Writes operation(a, b).
template <class T, class Operation>
bool Combine(const T* src1, const T* src2, T* dst, int width, int height, int src1Step, int src2Step,
             int dstStep, const Operation& operation)
{
    return ForEachSample(
        width, height, [operation](T a, T b, T& result) { result = operation(a, b); },
        SamplePlane<const T>{src1, src1Step}, SamplePlane<const T>{src2, src2Step},
        SamplePlane<T>{dst, dstStep});
}

// The int parameters widen the samples before the addition: 200 + 100 reaches Saturate as 300,
// where eight bits would have wrapped to 44.
template <class T>
struct Sum
{
    T operator()(int a, int b) const { return Saturate<T>(a + b); }
};

// The order of the sources matters, and the result may be negative: 10 - 20 reaches Saturate as
// -10, not as 246.
template <class T>
struct Difference
{
    T operator()(int a, int b) const { return Saturate<T>(a - b); }
};

// For bytes the distance fits its type, but 16-bit samples can lie up to 65535 apart, as 32767 and
// -32768 do, so the result has to go through Saturate as well. The int difference leaves std::abs
// no value it could overflow on.
template <class T>
struct Distance
{
    T operator()(int a, int b) const { return Saturate<T>(std::abs(a - b)); }
};

// Of floats that cannot be compared the first.

template <class T>
struct Lower
{
    T operator()(T a, T b) const { return b < a ? b : a; }
};

template <class T>
struct Higher
{
    T operator()(T a, T b) const { return a < b ? b : a; }
};

// Finds both extremes in one pass over the sources. The samples arrive as copies, so storing the
// lower one cannot disturb the comparison for the higher one.
template <class T>
bool WriteLowerAndHigher(const T* src1, const T* src2, T* dstMin, T* dstMax, int width, int height,
                         int src1Step, int src2Step, int dstMinStep, int dstMaxStep)
{
    return ForEachSample(
        width, height,
        [](T a, T b, T& low, T& high) {
            low = Lower<T>()(a, b);
            high = Higher<T>()(a, b);
        },
        SamplePlane<const T>{src1, src1Step}, SamplePlane<const T>{src2, src2Step},
        SamplePlane<T>{dstMin, dstMinStep}, SamplePlane<T>{dstMax, dstMaxStep});
}

// Replaces samples at or beyond a limit by a value that need not be the limit itself. With limits
// 10 and 200 and values 0 and 255, a sample of 10 becomes 0, 11 stays 11 and 200 becomes 255.
template <class T>
bool SaturatePlane(const T* src, T* dst, int width, int height, T low, T high, T lowValue, T highValue,
                   int srcStep, int dstStep)
{
    // Limits that span the whole type mean a plain copy: lowValue and highValue are then ignored,
    // even for samples that equal a limit.
    if (low == std::numeric_limits<T>::min() && high == std::numeric_limits<T>::max())
        return TransformPlane(src, dst, width, height, srcStep, dstStep, [](T sample) { return sample; });
    // Crossed limits would leave no sample unchanged, so they count as an error, as does an empty
    // plane.
    if (low > high || width < 1 || height < 1) return false;
    return TransformPlane(src, dst, width, height, srcStep, dstStep, [=](T sample) {
        const T raised = sample <= low ? lowValue : sample;
        // The upper limit is tested last and wins when both limits are equal: with low and high at
        // 100, a sample of 100 becomes highValue and 99 becomes lowValue.
        return sample >= high ? highValue : raised;
    });
}

/// The result of operation(sample) shifted to the right.
template <class T, class Operation>
bool TransformAndShift(const T* src, T* dst, unsigned int shift, int width, int height, int srcStep,
                       int dstStep, const Operation& operation)
{
    // The shift acts on the int result before Saturate sees it, so a large product can still come
    // back into range: 200 * 3 >> 2 gives 150, although 600 is no byte. Taking the shift modulo 32
    // keeps it defined for an int; 33 shifts by one bit.
    return TransformPlane(
        src, dst, width, height, srcStep, dstStep,
        [operation, bits = shift % 32](T sample) { return Saturate<T>(operation(int{sample}) >> bits); });
}

/// Adds a constant that may be negative.
template <class T>
bool AddInPlace(T* srcDst, int value, int width, int height, int step)
{
    // Source and target are the same plane, which works because each result depends on its own
    // sample alone. The sum is formed in int, so a negative value can be added to unsigned
    // samples.
    return TransformPlane(srcDst, srcDst, width, height, step, step,
                          [=](T sample) { return Saturate<T>(sample + value); });
}

// Checks the steps before the planes are touched and reports a step of zero or less under the name
// of the calling method. Here each step follows its plane, whereas Combine takes all the steps at
// the end; mixing up the two orders is easy.
template <class Operation>
bool CombineFloats(const float* src1, int src1Step, const float* src2, int src2Step, float* dst, int dstStep,
                   int width, int height, const std::string& function, const Operation& operation)
{
    if (src1Step > 0 && src2Step > 0 && dstStep > 0)
        return Combine(src1, src2, dst, width, height, src1Step, src2Step, dstStep, operation);
    return FailFmt("{} line step incorrect", function);
}

}  // namespace

// Float sums are stored as they are, without limits. The name for the message is put together on
// every call, even a successful one; GetName supplies the middle, which for ImageToolsC yields
// "ImageToolsC::AddC1".
bool ImageTools::AddC1(const float* src1, int src1Step, const float* src2, int src2Step, float* dst,
                       int dstStep, int width, int height) const
{
    return CombineFloats(src1, src1Step, src2, src2Step, dst, dstStep, width, height,
                         "ImageTools" + GetName() + "::AddC1", std::plus<float>());
}

bool ImageTools::MultiplyC1(const float* src1, int src1Step, const float* src2, int src2Step, float* dst,
                            int dstStep, int width, int height) const
{
    return CombineFloats(src1, src1Step, src2, src2Step, dst, dstStep, width, height,
                         "ImageTools" + GetName() + "::MultiplyC1", std::multiplies<float>());
}

bool ImageTools::Add8u(const std::uint8_t* src1, const std::uint8_t* src2, std::uint8_t* dst, int width,
                       int height, int src1Step, int src2Step, int dstStep) const
{
    return Combine(src1, src2, dst, width, height, src1Step, src2Step, dstStep, Sum<std::uint8_t>());
}

bool ImageTools::Add16s(const std::int16_t* src1, const std::int16_t* src2, std::int16_t* dst, int width,
                        int height, int src1Step, int src2Step, int dstStep) const
{
    return Combine(src1, src2, dst, width, height, src1Step, src2Step, dstStep, Sum<std::int16_t>());
}

// The second source doubles as the target, so its address and step are passed twice.
bool ImageTools::Add16s(const std::int16_t* src, std::int16_t* srcDst, int width, int height, int srcStep,
                        int srcDstStep) const
{
    return Add16s(src, srcDst, srcDst, width, height, srcStep, srcDstStep, srcDstStep);
}

// Subtracts the second plane from the first.
bool ImageTools::Substract8u(const std::uint8_t* src1, const std::uint8_t* src2, std::uint8_t* dst, int width,
                             int height, int src1Step, int src2Step, int dstStep) const
{
    return Combine(src1, src2, dst, width, height, src1Step, src2Step, dstStep, Difference<std::uint8_t>());
}

bool ImageTools::Substract16s(const std::int16_t* src1, const std::int16_t* src2, std::int16_t* dst,
                              int width, int height, int src1Step, int src2Step, int dstStep) const
{
    return Combine(src1, src2, dst, width, height, src1Step, src2Step, dstStep, Difference<std::int16_t>());
}

bool ImageTools::AbsoluteDifference8u(const std::uint8_t* src1, const std::uint8_t* src2, std::uint8_t* dst,
                                      int width, int height, int src1Step, int src2Step, int dstStep) const
{
    return Combine(src1, src2, dst, width, height, src1Step, src2Step, dstStep, Distance<std::uint8_t>());
}

bool ImageTools::AbsoluteDifference16s(const std::int16_t* src1, const std::int16_t* src2, std::int16_t* dst,
                                       int width, int height, int src1Step, int src2Step, int dstStep) const
{
    return Combine(src1, src2, dst, width, height, src1Step, src2Step, dstStep, Distance<std::int16_t>());
}

bool ImageTools::Max2Buffers8u(const std::uint8_t* src1, const std::uint8_t* src2, std::uint8_t* dst,
                               int width, int height, int src1Step, int src2Step, int dstStep) const
{
    return Combine(src1, src2, dst, width, height, src1Step, src2Step, dstStep, Higher<std::uint8_t>());
}

bool ImageTools::Max2Buffers16s(const std::int16_t* src1, const std::int16_t* src2, std::int16_t* dst,
                                int width, int height, int src1Step, int src2Step, int dstStep) const
{
    return Combine(src1, src2, dst, width, height, src1Step, src2Step, dstStep, Higher<std::int16_t>());
}

bool ImageTools::Min2Buffers8u(const std::uint8_t* src1, const std::uint8_t* src2, std::uint8_t* dst,
                               int width, int height, int src1Step, int src2Step, int dstStep) const
{
    return Combine(src1, src2, dst, width, height, src1Step, src2Step, dstStep, Lower<std::uint8_t>());
}

bool ImageTools::Min2Buffers16s(const std::int16_t* src1, const std::int16_t* src2, std::int16_t* dst,
                                int width, int height, int src1Step, int src2Step, int dstStep) const
{
    return Combine(src1, src2, dst, width, height, src1Step, src2Step, dstStep, Lower<std::int16_t>());
}

// The order of the sources matters when a sample is NaN: NaN in src1 is written to the target,
// while NaN in src2 gives way to the sample of src1.
bool ImageTools::Min2Buffers32f(const float* src1, const float* src2, float* dst, int width, int height,
                                int src1Step, int src2Step, int dstStep) const
{
    return Combine(src1, src2, dst, width, height, src1Step, src2Step, dstStep, Lower<float>());
}

bool ImageTools::MinMax2Buffers8u(const std::uint8_t* src1, const std::uint8_t* src2, std::uint8_t* dstMin,
                                  std::uint8_t* dstMax, int width, int height, int src1Step, int src2Step,
                                  int dstMinStep, int dstMaxStep) const
{
    return WriteLowerAndHigher(src1, src2, dstMin, dstMax, width, height, src1Step, src2Step, dstMinStep,
                               dstMaxStep);
}

bool ImageTools::MinMax2Buffers16s(const std::int16_t* src1, const std::int16_t* src2, std::int16_t* dstMin,
                                   std::int16_t* dstMax, int width, int height, int src1Step, int src2Step,
                                   int dstMinStep, int dstMaxStep) const
{
    return WriteLowerAndHigher(src1, src2, dstMin, dstMax, width, height, src1Step, src2Step, dstMinStep,
                               dstMaxStep);
}

bool ImageTools::Saturate8u(const std::uint8_t* src, std::uint8_t* dst, int width, int height,
                            std::uint8_t low, std::uint8_t high, std::uint8_t lowValue,
                            std::uint8_t highValue, int srcStep, int dstStep) const
{
    return SaturatePlane(src, dst, width, height, low, high, lowValue, highValue, srcStep, dstStep);
}

// Passes the plane as both source and target; the limits are treated as in Saturate8u.
bool ImageTools::SaturateInPlace8u(std::uint8_t* srcDst, int width, int height, std::uint8_t low,
                                   std::uint8_t high, std::uint8_t lowValue, std::uint8_t highValue,
                                   int step) const
{
    return SaturatePlane<std::uint8_t>(srcDst, srcDst, width, height, low, high, lowValue, highValue, step,
                                       step);
}

bool ImageTools::Saturate16s(const std::int16_t* src, std::int16_t* dst, int width, int height,
                             std::int16_t low, std::int16_t high, std::int16_t lowValue,
                             std::int16_t highValue, int srcStep, int dstStep) const
{
    return SaturatePlane(src, dst, width, height, low, high, lowValue, highValue, srcStep, dstStep);
}

bool ImageTools::SaturateInPlace16s(std::int16_t* srcDst, int width, int height, std::int16_t low,
                                    std::int16_t high, std::int16_t lowValue, std::int16_t highValue,
                                    int step) const
{
    return SaturatePlane<std::int16_t>(srcDst, srcDst, width, height, low, high, lowValue, highValue, step,
                                       step);
}

bool ImageTools::MultiplyConstant8u(const std::uint8_t* src, std::uint8_t* dst, std::uint8_t value,
                                    unsigned int shift, int width, int height, int srcStep, int dstStep) const
{
    return TransformAndShift(src, dst, shift, width, height, srcStep, dstStep,
                             [=](int sample) { return sample * value; });
}

// The largest product, -32768 * -32768, is 2 to the power of 30 and fits an int. The shift rounds
// negative products down: 1000 * -3 >> 4 is -187.5 before rounding and gives -188.
bool ImageTools::MultiplyConstant16s(const std::int16_t* src, std::int16_t* dst, std::int16_t value,
                                     unsigned int shift, int width, int height, int srcStep,
                                     int dstStep) const
{
    return TransformAndShift(src, dst, shift, width, height, srcStep, dstStep,
                             [=](int sample) { return sample * value; });
}

// The shift applies to the whole sum, not to the constant: 100 + 20 with a shift of 2 gives 30.
// AddConstant8uInPlace works differently.
bool ImageTools::AddConstant8u(const std::uint8_t* src, std::uint8_t* dst, std::uint8_t value,
                               unsigned int shift, int width, int height, int srcStep, int dstStep) const
{
    return TransformAndShift(src, dst, shift, width, height, srcStep, dstStep,
                             [=](int sample) { return sample + value; });
}

bool ImageTools::AddConstant16s(const std::int16_t* src, std::int16_t* dst, std::int16_t value,
                                unsigned int shift, int width, int height, int srcStep, int dstStep) const
{
    return TransformAndShift(src, dst, shift, width, height, srcStep, dstStep,
                             [=](int sample) { return sample + value; });
}

// The difference may be negative when it is shifted, and then rounds down: 10 - 13 with a shift of
// 1 reaches Saturate as -2.
bool ImageTools::SubtractConstant8u(const std::uint8_t* src, std::uint8_t* dst, std::uint8_t value,
                                    unsigned int shift, int width, int height, int srcStep, int dstStep) const
{
    return TransformAndShift(src, dst, shift, width, height, srcStep, dstStep,
                             [=](int sample) { return sample - value; });
}

// Only the constant is shifted, before it is added, and the samples keep their scale: 100 with a
// value of 20 and a shift of 2 becomes 105, where AddConstant8u would give 30. The remainder binds
// tighter than the shift, so the shift count is what is reduced modulo 32.
bool ImageTools::AddConstant8uInPlace(std::uint8_t* srcDst, std::uint8_t value, unsigned int shift, int width,
                                      int height, int step) const
{
    return AddInPlace(srcDst, (value >> shift % 32), width, height, step);
}

// A negative constant is rounded down by its shift: -5 with a shift of 1 adds -3.
bool ImageTools::AddConstant16sInPlace(std::int16_t* srcDst, std::int16_t value, unsigned int shift,
                                       int width, int height, int step) const
{
    return AddInPlace(srcDst, (value >> shift % 32), width, height, step);
}

bool ImageTools::SubtractConstant8uInPlace(std::uint8_t* srcDst, std::uint8_t value, unsigned int shift,
                                           int width, int height, int step) const
{
    // Negated after the shift, so the constant is rounded towards zero: 5 with a shift of 1
    // subtracts 2, whereas shifting -5 would subtract 3.
    return AddInPlace(srcDst, -(value >> shift % 32), width, height, step);
}

// Every byte has an exact float, and nothing is rescaled: 255 becomes 255.0f, not 1.0f.
bool ImageTools::Convert8u32f(const std::uint8_t* src, float* dst, int width, int height, int srcStep,
                              int dstStep) const
{
    return TransformPlane(src, dst, width, height, srcStep, dstStep,
                          [](std::uint8_t sample) { return static_cast<float>(sample); });
}

// The samples are not rescaled either, so floats between 0 and 1 do not spread over the range of a
// byte.
bool ImageTools::Convert32f8u(const float* src, std::uint8_t* dst, int width, int height, int srcStep,
                              int dstStep) const
{
    return TransformPlane(src, dst, width, height, srcStep, dstStep,
                          [](float sample) { return SaturateRound_T<std::uint8_t>(sample); });
}

bool ImageTools::Convert32f16s(const float* src, std::int16_t* dst, int width, int height, int srcStep,
                               int dstStep) const
{
    return TransformPlane(src, dst, width, height, srcStep, dstStep,
                          [](float sample) { return SaturateRound_T<std::int16_t>(sample); });
}
