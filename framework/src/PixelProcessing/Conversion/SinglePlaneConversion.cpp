#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/PixelProcessing/Conversion/SinglePlaneConversion.h>
#include <Vyk/PixelProcessing/Operations/PixelCopy.h>

#include "Foundation/Samples/SampleDispatch.h"
#include "PixelProcessing/PixelRows.h"

#include <algorithm>
#include <array>
#include <limits>
#include <memory>

using namespace Vyk;

namespace
{

using Mode = SinglePlaneConversionMode;

/// A weighted sum of red, green and blue is shifted right.
struct Weights
{
    std::array<int, 3> factors;
    int shift;
};

Weights ChooseWeights(Mode mode, int bits)
{
    if (mode == Mode::Average) return {{85, 86, 85}, 8};
    return bits == 8 ? Weights{{76, 150, 29}, 8} : Weights{{306, 601, 117}, 10};
}

template <class T>
auto Order(T sample)
{
    if constexpr (std::is_same_v<T, VYKFloat16>)
        return DecodeFloat16(sample);
    else
        return sample;
}

template <class T>
void SelectPlanes(const PixelData& input, PixelData& output, bool maximum)
{
    const auto less = [](const T& a, const T& b) { return Order(a) < Order(b); };
    for (int y = 0; y < input.Height(); ++y)
    {
        const std::span<T> to = RowOf<T>(output, 0, y);
        std::ranges::copy(RowOf<T>(input, 0, y), to.begin());
        for (int plane = 1; plane < input.NumBuffers(); ++plane)
        {
            const std::span<const T> from = RowOf<T>(input, plane, y);
            if (maximum)
                std::ranges::transform(from, to, to.begin(), [&](T a, T b) { return std::max(b, a, less); });
            else
                std::ranges::transform(from, to, to.begin(), [&](T a, T b) { return std::min(b, a, less); });
        }
    }
}

template <class T>
void SumPlanes(const PixelData& input, PixelData& output, const Weights& weights)
{
    for (int y = 0; y < input.Height(); ++y)
    {
        const std::span<const T> red = RowOf<T>(input, 0, y);
        const std::span<const T> green = RowOf<T>(input, 1, y);
        const std::span<const T> blue = RowOf<T>(input, 2, y);
        const std::span<T> to = RowOf<T>(output, 0, y);
        for (std::size_t x = 0; x < red.size(); ++x)
        {
            const int sum =
                red[x] * weights.factors[0] + green[x] * weights.factors[1] + blue[x] * weights.factors[2];
            to[x] = static_cast<T>(std::clamp<int>(sum >> weights.shift, std::numeric_limits<T>::min(),
                                                   std::numeric_limits<T>::max()));
        }
    }
}

bool Select(const PixelData& input, PixelData& output, bool maximum)
{
    if (maximum && input.NumBitsPerSample() == 32) return false;
    return SwitchOnType(input.SampleType(), [&]<class T>() {
        SelectPlanes<T>(input, output, maximum);
        return true;
    });
}

bool Sum(const PixelData& input, PixelData& output, Mode mode)
{
    if (input.NumBuffers() < 3) return ip_ipp::CopyPixelData(input, output);
    const Weights weights = ChooseWeights(mode, input.NumBitsPerSample());
    switch (input.SampleType())
    {
        case kSampleType8u: SumPlanes<std::uint8_t>(input, output, weights); return true;
        case kSampleType16s: SumPlanes<std::int16_t>(input, output, weights); return true;
        case kSampleType16u:
        case kSampleType16x: SumPlanes<std::uint16_t>(input, output, weights); return true;
        default: return false;
    }
}

}  // namespace

bool ConvertToSinglePlane(const VYKImage& input, VYKImage& output, const ImageTools* tools, Mode mode)
{
    if (output.GetNbChannels() >= 2)
    {
        LogErrorFmt("{}: Output image has more than 1 plan", "ConvertToSinglePlane");
        return false;
    }
    const std::unique_ptr<const PixelData> from = input.GetPixelData();
    const std::unique_ptr<PixelData> to = output.GetPixelData();
    if (!tools || !from || !to || from->IsInvalid() || to->IsInvalid() ||
        from->SampleType() != to->SampleType() || from->Width() > to->Width() ||
        from->Height() > to->Height())
        return false;
    if (from->NumBuffers() == 1 && from->SampleLayout() != to->SampleLayout()) return false;

    const bool sums = mode == Mode::Luminance || mode == Mode::Average;
    return sums ? Sum(*from, *to, mode) : Select(*from, *to, mode != Mode::Minimum);
}
