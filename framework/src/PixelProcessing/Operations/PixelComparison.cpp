/*
 * Decides whether images match, at several levels of strictness. The strict comparisons need equal
 * specs and go row by row, letting only float samples differ slightly; a single plane can also be
 * checked against packed samples from a stream or from memory. The loose comparison accepts other
 * layouts, sample types and sizes by converting each sample of the first image to the second's
 * type. SpecsComparison gathers the tests on format and size alone, without reading samples. A
 * last function flattens a one-channel float image into a list of coefficients.
 */
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Core/Pixels/PixelDataChecks.h>
#include <Vyk/PixelProcessing/Operations/PixelComparison.h>

#include "Foundation/Samples/SampleDispatch.h"
#include "PixelProcessing/Conversion/SampleConversion.h"
#include "PixelProcessing/PixelRows.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <istream>

namespace Vyk
{

namespace
{

constexpr float kTolerance = 0.001f;

enum class ColorModel
{
    None,
    Gray,
    RGB,
    CMYK,
};

ColorModel ModelOf(SampleLayout layout)
{
    switch (layout)
    {
        case kSampleLayoutY:
        case kSampleLayoutYA_Planar:
        case kSampleLayoutYA_Interlaced: return ColorModel::Gray;
        case kSampleLayoutCMYK_Planar:
        case kSampleLayoutCMYK_Interlaced: return ColorModel::CMYK;
        // Whatever is neither gray nor CMYK counts as RGB as long as it has channels, RGBG
        // included. Layouts without channels give None.
        default: return GetNumChannelsOfSampleLayout(layout) > 0 ? ColorModel::RGB : ColorModel::None;
    }
}

bool HaveSamePlanarLayout(SampleLayout first, SampleLayout second)
{
    if (first == second) return true;
    const SampleLayout secondPlanar = GetPlanarSampleLayout(second);
    // The test for nonzero values keeps a layout of value 0 from matching anything but itself,
    // even if the planar forms agree.
    return GetPlanarSampleLayout(first) == secondPlanar && first && second;
}

// The order of the arguments matters: the first image may be smaller than the second in either
// direction, but not larger. This bound keeps EqualConvertedChannel from running out of samples in
// the second image.
bool AreComparable(const PixelData& first, const PixelData& second)
{
    return !first.IsInvalid() && !second.IsInvalid() && first.Width() <= second.Width() &&
           first.Height() <= second.Height() &&
           ModelOf(first.SampleLayout()) == ModelOf(second.SampleLayout());
}

// The length comes from the first row, so the second must be at least as long. Types other than
// float are compared bit by bit. A NaN in a float row makes the rows differ, because no comparison
// with it holds.
template <class T>
bool EqualRows(std::span<const T> first, std::span<const T> second)
{
    if constexpr (std::is_same_v<T, float>)
        return std::equal(first.begin(), first.end(), second.begin(),
                          [](float a, float b) { return std::abs(a - b) <= kTolerance; });
    else
        return std::memcmp(first.data(), second.data(), first.size_bytes()) == 0;
}

/// Compares one plane with rows that nextRow reads into a buffer.
template <class NextRow>
bool ComparePlane(const PixelData& pixelData, int channel, NextRow&& nextRow)
{
    // The expected data is packed: each request is for width times the sample size, with no row
    // padding. The first mismatch or failed read ends the comparison, which leaves the source
    // somewhere in the middle.
    return SwitchOnType(pixelData.SampleType(), [&]<class T>() {
        if (!pixelData.IsPlanar() || !pixelData.Buffer(channel)) return false;
        std::vector<T> expected(pixelData.Width());
        for (int y = 0; y < pixelData.Height(); ++y)
        {
            if (!nextRow(expected.data(), expected.size() * sizeof(T))) return false;
            if (!EqualRows<T>(RowOf<T>(pixelData, channel, y), expected)) return false;
        }
        return true;
    });
}

/// Channel of a position in the comparison; only this interlaced layout is reordered.
int ComparedChannel(const PixelData& pixels, int position)
{
    // Swaps blue and red so that equal positions mean equal colours: positions 0, 1, 2 and 3 read
    // channels 2, 1, 0 and 3.
    return pixels.SampleLayout() == kSampleLayoutBGRA_Interlaced && position < 3 ? 2 - position : position;
}

int CountComparedChannels(const PixelData& first, const PixelData& second)
{
    const bool oneIsRgbg = (first.SampleLayout() == kSampleLayoutRGBG_Planar) !=
                           (second.SampleLayout() == kSampleLayoutRGBG_Planar);
    return std::min(first.NumChannels(), second.NumChannels()) - (oneIsRgbg ? 1 : 0);
}

// Walks the second channel as one running sequence that wraps at its own width, not at the first
// image's. If the first is 2 wide and the second 3 wide, the first sample of row 1 in the first
// meets the sample at x 2 of row 0 in the second.
template <class From, class To>
bool EqualConvertedChannel(const PixelData& first, const PixelData& second, int position)
{
    int secondX = 0, secondY = 0;
    const int secondChannel = ComparedChannel(second, position);
    ChannelRow<const To> expected = ChannelRowOf<To>(second, secondChannel, 0);
    for (int y = 0; y < first.Height(); ++y)
    {
        const ChannelRow<const From> samples = ChannelRowOf<From>(first, ComparedChannel(first, position), y);
        for (int x = 0; x < samples.count; ++x)
        {
            // The next row is fetched only when another sample is needed, so finishing exactly at
            // the end of the last row doesn't ask for a row beyond it.
            if (secondX == expected.count)
            {
                expected = ChannelRowOf<To>(second, secondChannel, ++secondY);
                secondX = 0;
            }
            // Equality is exact after the conversion; kTolerance plays no part here.
            if (!(ConvertSample<To>(samples[x]) == expected[secondX++])) return false;
        }
    }
    return true;
}

}  // namespace

// Several members are computed from others, such as sameSize and sameSpecs. C++ initialises
// members in the order the class declares them, not in the order of this list, so the declarations
// must keep the inputs ahead of the results.
SpecsComparison::SpecsComparison(const PixelData& first, const PixelData& second)
    : bothValid(!first.IsInvalid() && !second.IsInvalid()),
      sameWidth(first.Width() == second.Width()),
      sameHeight(first.Height() == second.Height()),
      sameSize(sameWidth && sameHeight),
      sameLayout(first.SampleLayout() == second.SampleLayout()),
      samePlanarity(first.IsPlanar() == second.IsPlanar()),
      samePlanarLayout(HaveSamePlanarLayout(first.SampleLayout(), second.SampleLayout())),
      sameType(first.SampleType() == second.SampleType()),
      sameStride(first.RowStride() == second.RowStride()),
      sameNumChannels(first.NumChannels() == second.NumChannels()),
      comparableWithDifferentLayoutAndSize(AreComparable(first, second)),
      sameSpecs(bothValid && sameSize && sameLayout && sameType),
      sameSpecsAndStride(sameSpecs && sameStride)
{
}

bool ComparePixelDataBuffers(const PixelData& first, const PixelData& second)
{
    if (!IsKnownType(second.SampleType()) || !IsKnownType(first.SampleType())) return false;
    if (!CheckPixelDataValidAndSameSpecs(first, second, true))
        return FailFmt("{} : PixelDatas must have valid and same specs for comparison",
                       "`anonymous-namespace'::ComparePixelDataBuffersT::Call");
    return SwitchOnType(first.SampleType(), [&]<class T>() {
        return ForEachRow<T>([](int, int, auto a, auto b) { return EqualRows<T>(a, b); }, first, second);
    });
}

bool ComparePixelDataChannel(const PixelData& pixelData, std::istream& expected, int channel)
{
    return ComparePlane(pixelData, channel, [&](void* row, std::size_t size) {
        // A stream that ends before a full row sets the fail state and the planes count as
        // different. Surplus data after the last row isn't looked at.
        return !expected.read(static_cast<char*>(row), static_cast<std::streamsize>(size)).fail();
    });
}

// The memory must hold width times height samples of the image's type without padding; nothing
// here can check its length. The pointer moves on by one packed row per call.
bool ComparePixelDataChannel(const PixelData& pixelData, const void* expected, int channel)
{
    const auto* next = static_cast<const std::byte*>(expected);
    return ComparePlane(pixelData, channel, [&](void* row, std::size_t size) {
        std::memcpy(row, next, size);
        next += size;
        return true;
    });
}

bool ComparePixelDataBuffersWithDifferentLayoutAndSize(PixelData& first, PixelData& second)
{
    if (!AreComparable(first, second)) return false;
    const int channels = CountComparedChannels(first, second);
    // Two nested dispatches pick the pair of types. Samples are converted from the first image's
    // type to the second's, so swapping the arguments can change the result.
    return SwitchOnType(second.SampleType(), [&]<class To>() {
        return SwitchOnType(first.SampleType(), [&]<class From>() {
            for (int position = 0; position < channels; ++position)
                if (!EqualConvertedChannel<From, To>(first, second, position)) return false;
            return true;
        });
    });
}

bool PixelDataKernelToVector(const PixelData& kernel, std::vector<float>& coefficients)
{
    if (kernel.SampleLayout() != kSampleLayoutY || kernel.SampleType() != kSampleType32f)
        return FailFmt("{}: unsupported kernel pixel data format", "Vyk::PixelDataKernelToVector");
    return ForEachRow<float>(
        [&](int, int, auto row) {
            // Coefficients are appended row after row, and earlier contents of the vector stay in
            // front of them.
            coefficients.insert(coefficients.end(), row.begin(), row.end());
            return true;
        },
        kernel);
}

}  // namespace Vyk
