/*
 * Decides whether two images match within a tolerance and logs the first difference found. Images
 * of one type and layout are compared directly on their samples, row by row; other combinations
 * are converted to a common number type first. The result says whether a comparison took place,
 * and identical holds its outcome, so differing images still give true. Integer and floating-point
 * images have separate entry points, and the variants for images compare views of their valid
 * rectangles through these.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Pixels/PixelDataChecks.h>
#include <Vyk/Diagnostics/Comparison/ImageIdentity.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/System/Vectorized.h"
#include "PixelProcessing/PixelNumbers.h"
#include "PixelProcessing/SampleNumber.h"

#include <cmath>
#include <sstream>

namespace Vyk
{

namespace
{

/// Whether numbers differ by more than the tolerance. What is not a number differs from all that are.
template <class T, class Tolerance>
[[gnu::always_inline]] inline bool Differ(T a, T b, Tolerance tolerance)
{
    using Wide = std::conditional_t<std::is_same_v<T, int>, std::int64_t, Tolerance>;
    // Integers are widened to 64 bits, since 2000000000 minus -2000000000 does not fit into 32. A
    // NaN makes the first test false, which is why the second is needed; two NaNs count as equal.
    // The single | evaluates both sides without a branch, which suits vectorized loops.
    return (std::abs(Wide{a} - Wide{b}) > tolerance) | (std::isnan(a) != std::isnan(b));
}

// Goes through the whole row without leaving early, so that the loop can be vectorized.
template <class T, class Tolerance>
VYK_VECTORIZED bool AnyDiffers(const T* a, const T* b, std::size_t count, Tolerance tolerance)
{
    bool differs = false;
    for (std::size_t i = 0; i < count; ++i)
        differs |= Differ(a[i], b[i], tolerance);
    return differs;
}

/// The first index where two rows differ, or their size.
template <class T, class Tolerance>
std::size_t FindDifference(std::span<const T> a, std::span<const T> b, Tolerance tolerance)
{
    if (!AnyDiffers(a.data(), b.data(), a.size(), tolerance)) return a.size();
    std::size_t i = 0;
    // Needs no bound, because the check above has found a difference with the same predicate.
    // Changing one of the two without the other could run past the end.
    while (!Differ(a[i], b[i], tolerance))
        ++i;
    return i;
}

/// For images of one type and layout.
template <class T, class Tolerance>
bool AreImagesIdenticalFast_T(const PixelData& first, const PixelData& second, bool& identical,
                              Tolerance tolerance)
{
    // Set first, so that images of different sizes leave false behind.
    identical = false;
    if (!CheckPixelDataSameSizesNumChannels(first, second, true)) return false;
    // A row of a planar image holds a single channel, so its index is the position x itself. In
    // interleaved rows the channels alternate: with 3 channels, index 7 is channel 1 of the pixel
    // at x=2.
    const std::size_t channels = first.IsPlanar() ? 1 : first.NumChannels();
    identical = ForEachRow<T>(
        [&](int plane, int y, std::span<const T> a, std::span<const T> b) {
            const std::size_t i = FindDifference(a, b, tolerance);
            // The size of the row stands for no difference.
            if (i == a.size()) return true;
            return FailFmt("{}::{} Pixel difference: position (x={}, y={}), channel {}, values {:g}|{:g}",
                           "Vyk::`anonymous-namespace'::AreImagesIdenticalFast_T", 61, i / channels, y,
                           plane + i % channels, static_cast<double>(a[i]), static_cast<double>(b[i]));
        },
        first, second);
    return true;
}

/// Doubles also tell apart what integers cannot: fractions, and 16x samples above full scale.
template <class Number, class Sample>
Number ToComparable(Sample sample)
{
    if constexpr (!std::is_same_v<Number, double>)
        return ConvertNumber<Number>(sample);
    else if constexpr (std::is_same_v<Sample, VYKPixel16x>)
        return std::max<double>(ConvertNumber<int>(sample), (sample.bits - 1.0) * 65536);
    else
        return ToNumber(sample);
}

/// For images of any type and layout. The type of the tolerance is that of the compared numbers.
template <class Number>
bool AreImagesIdentical_T(const PixelData& first, const PixelData& second, bool& identical, Number tolerance)
{
    identical = false;
    if (!CheckPixelDataSameSizesNumChannels(first, second, true)) return false;
    std::vector<Number> a, b;
    for (int y = 0; y < first.Height(); ++y)
    {
        const auto convert = [](auto sample) { return ToComparable<Number>(sample); };
        // Both rows arrive as interleaved numbers of one type, whatever the layout of their
        // images, so equal indices mean the same pixel and channel. The tolerance therefore
        // applies to converted numbers and not to raw samples.
        ReadRow(first, y, a, convert);
        ReadRow(second, y, b, convert);
        const std::size_t i = FindDifference<Number>(a, b, tolerance);
        if (i == a.size()) continue;
        std::ostringstream detail;
        // Keeps the decimal point in the log independent of the program's locale.
        detail.imbue(std::locale::classic());
        if constexpr (std::is_same_v<Number, double>) detail.precision(10);  // all digits of an integer
        detail << "vals " << a[i] << ", " << b[i] << " differ, thresh " << tolerance;
        LogErrorFmt("{}::{} at x,y {},{} channel {} : {}", "Vyk::`anonymous-namespace'::AreImagesIdentical_T",
                    106, i / first.NumChannels(), y, i % first.NumChannels(), detail.str());
        // The comparison itself has succeeded; identical is still false from the start.
        return true;
    }
    identical = true;
    return true;
}

bool HaveSameFormat(const PixelData& first, const PixelData& second)
{
    return first.SampleType() == second.SampleType() && first.SampleLayout() == second.SampleLayout();
}

// The two families of checks, told apart by the tolerance.

bool ComparePixels(const PixelData& first, const PixelData& second, bool& identical, int tolerance)
{
    return AreImagesIdentical(first, second, identical, tolerance);
}

bool ComparePixels(const PixelData& first, const PixelData& second, bool& identical, float tolerance)
{
    return AreFloatImagesIdentical(first, second, identical, tolerance);
}

// Shared by the integer and float variants; the type of the tolerance selects the overload of
// ComparePixels and with it the checks on the sample type.
template <class Tolerance>
bool CompareImages(const VYKImage& first, const VYKImage& second, bool& identical, Tolerance tolerance,
                   const char* function, int line)
{
    const Rect rect = first.GetValidRect();
    // Images with different valid rectangles count as a failed call, not as differing images, and
    // identical is left as it was.
    if (rect != second.GetValidRect()) return FailFmt("{} : Invalid full res.", function);
    VYKBuffer firstView, secondView;
    first.GetClippedSubBuffer(&firstView, rect);
    second.GetClippedSubBuffer(&secondView, rect);
    if (!ComparePixels(*firstView.GetPixelData(), *secondView.GetPixelData(), identical, tolerance))
        return false;
    // The position logged before counts from the corner of the view, so the rectangle is added
    // here to locate it in the image.
    if (!identical)
        LogErrorFmt("{}::{} Images differ: first image valid rect {},{} - {},{} image size {},{}", function,
                    line, rect.GetLeft(), rect.GetTop(), rect.GetRight(), rect.GetBottom(), first.GetWidth(),
                    first.GetHeight());
    return true;
}

}  // namespace

bool AreImagesIdentical(const PixelData& first, const PixelData& second, bool& identical, int tolerance)
{
    // One float image is enough to refuse, and identical is not written in that case.
    if (first.SampleType() == kSampleType32f || second.SampleType() == kSampleType32f)
        return FailFmt("{} : Expecting integer sample type.", "Vyk::AreImagesIdentical");
    if (HaveSameFormat(first, second))
    {
        const SampleType type = first.SampleType();
        if (type == kSampleType8u)
            return AreImagesIdenticalFast_T<std::uint8_t>(first, second, identical, tolerance);
        if (type == kSampleType16s)
            return AreImagesIdenticalFast_T<std::int16_t>(first, second, identical, tolerance);
        if (type == kSampleType16u)
            return AreImagesIdenticalFast_T<std::uint16_t>(first, second, identical, tolerance);
    }
    // If either image has one of these types, both are compared as doubles, even when their
    // formats agree. What remains, such as 8u against 16u or two layouts of one type, is compared
    // as int.
    for (const SampleType type : {first.SampleType(), second.SampleType()})
        if (type == kSampleType16x || type == kSampleType16f)
            return AreImagesIdentical_T<double>(first, second, identical, tolerance);
    return AreImagesIdentical_T<int>(first, second, identical, tolerance);
}

bool AreFloatImagesIdentical(const PixelData& first, const PixelData& second, bool& identical,
                             float tolerance)
{
    if (first.SampleType() != kSampleType32f || second.SampleType() != kSampleType32f)
        return FailFmt("{} : Expecting floating point sample type.", "Vyk::AreFloatImagesIdentical");
    // Both types are known to be 32f here, so the formats can differ just in layout, and then the
    // rows are brought into a common order first.
    return HaveSameFormat(first, second)
               ? AreImagesIdenticalFast_T<float>(first, second, identical, tolerance)
               : AreImagesIdentical_T<float>(first, second, identical, tolerance);
}

bool AreImagesIdentical(const VYKImage& first, const VYKImage& second, bool& identical, int tolerance)
{
    return CompareImages(first, second, identical, tolerance, "Vyk::AreImagesIdentical", 261);
}

bool AreFloatImagesIdentical(const VYKImage& first, const VYKImage& second, bool& identical, float tolerance)
{
    return CompareImages(first, second, identical, tolerance, "Vyk::AreFloatImagesIdentical", 359);
}

}  // namespace Vyk
