#include "PixelProcessing/Filters/PlaneConvolution.h"

#include <Vyk/PixelProcessing/Filters/Convolution.h>
#include <Vyk/PixelProcessing/Operations/PixelCopy.h>

#include "Foundation/Samples/SampleDispatch.h"
#include "Foundation/System/Vectorized.h"
#include "PixelProcessing/Conversion/SampleConversion.h"
#include "PixelProcessing/Conversion/SampleRounding.h"
#include "PixelProcessing/Filters/ByteKernel.h"
#include "PixelProcessing/Filters/WindowRows.h"
#include "PixelProcessing/Overlap.h"
#include "PixelProcessing/PixelRows.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <numeric>

namespace Vyk
{

namespace
{

using enum BordersManagementMode;

/// A coefficient and the place in the window that it weighs.
struct Tap
{
    int row;
    int column;
    float weight;
};

/// Eight floats, wherever they lie. Write the type out: auto forgets that they need not be aligned.
typedef float Floats __attribute__((vector_size(32), aligned(4), may_alias));
constexpr int kBlock = 4 * 8;
static_assert(kBlock <= WindowRows::kSlack);

/// The samples that a coefficient weighs, by the column of the pixel.
struct WeighedRow
{
    const float* samples;
    float weight;
};

/// The weighted sums for a block of pixels.
struct BlockSums
{
    Floats a{}, b{}, c{}, d{};

    [[gnu::always_inline]] BlockSums(const std::vector<WeighedRow>& rows, std::ptrdiff_t x)
    {
        for (const WeighedRow& row : rows)
        {
            const Floats* samples = reinterpret_cast<const Floats*>(row.samples + x);
            a += row.weight * samples[0];
            b += row.weight * samples[1];
            c += row.weight * samples[2];
            d += row.weight * samples[3];
        }
    }
};

/// Writes the weighted sums for the pixels from begin to end.
VYK_VECTORIZED void SumRows(const std::vector<WeighedRow>& rows, std::ptrdiff_t begin, std::ptrdiff_t end,
                            float* sums)
{
    for (std::ptrdiff_t x = begin; x < end; x += kBlock)
    {
        const BlockSums block(rows, x);
        float last[kBlock];
        const bool isWhole = x + kBlock <= end;
        Floats* to = reinterpret_cast<Floats*>(isWhole ? sums + x : last);
        to[0] = block.a;
        to[1] = block.b;
        to[2] = block.c;
        to[3] = block.d;
        if (!isWhole) std::copy_n(last, end - x, sums + x);
    }
}

#if defined(__x86_64__)

/// The same, rounded to samples, which can be written as floats. To round at once spares a pass over the row.
template <class Sample, class To>
[[gnu::target("avx2")]] void SumAndRoundRows(const std::vector<WeighedRow>& rows, std::ptrdiff_t begin,
                                             std::ptrdiff_t end, To* sums)
{
    for (std::ptrdiff_t x = begin; x < end; x += kBlock)
    {
        const BlockSums block(rows, x);
        To last[kBlock];
        const bool isWhole = x + kBlock <= end;
        StoreRounded<Sample>({block.a, block.b, block.c, block.d}, isWhole ? sums + x : last);
        if (!isWhole) std::copy_n(last, end - x, sums + x);
    }
}

#endif

/// Sums round to samples, which can be written as floats too. Those for floats stay as they are.
template <class Sample, class To>
void SumTaps(const std::vector<Tap>& taps, const float* const* window, int begin, int end, To* to)
{
    if (begin == end) return;
    std::vector<WeighedRow> rows;
    rows.reserve(taps.size());
    for (const Tap& tap : taps)
        rows.push_back({window[tap.row] + tap.column, tap.weight});
    if constexpr (std::is_same_v<Sample, float>)
        SumRows(rows, begin, end, to);
    else
    {
#if defined(__x86_64__)
        if (__builtin_cpu_supports("avx2")) return SumAndRoundRows<Sample>(rows, begin, end, to);
#endif
        std::vector<float> sums(end);
        SumRows(rows, begin, end, sums.data());
        std::transform(sums.begin() + begin, sums.end(), to + begin,
                       [](float sum) { return static_cast<To>(SampleRules::Round<Sample>(sum)); });
    }
}

WindowReach MakeReach(const FloatKernel& kernel)
{
    const int left = ResolveAnchor(kernel.anchorX, kernel.width),
              top = ResolveAnchor(kernel.anchorY, kernel.height);
    return {left, kernel.width - 1 - left, top, kernel.height - 1 - top};
}

bool KnowsOutside(BordersManagementMode mode)
{
    return mode == mirrorBorder || mode == replicateEdgesBorder || mode == zeroPadding;
}

/// A kernel made ready to work on rows.
class RowConvolution
{
public:
    RowConvolution(const FloatKernel& kernel, BordersManagementMode mode) : reach_(MakeReach(kernel))
    {
        // A convolution turns its kernel by a half turn. Coefficients of 0 would only cost time.
        for (int y = 0; y < kernel.height; ++y)
            for (int x = 0; x < kernel.width; ++x)
                if (const float weight = kernel.values[std::ptrdiff_t{y} * kernel.width + x]; weight != 0)
                    taps_.push_back({kernel.height - 1 - y, kernel.width - 1 - x, weight});
        if (KnowsOutside(mode))
            borderTaps_.assign(taps_.rbegin(), taps_.rend());  // results keep to this order of the sums
        else
            borderTaps_ = {{reach_.top, reach_.left, 1.0f}};
    }

    const WindowReach& GetReach() const { return reach_; }

    /// Writes the sums for row y of an image, as SumTaps does.
    template <class Sample, class To>
    void SumRow(const float* const* window, int y, const Size& image, To* to) const
    {
        const int width = image.GetWidth(), left = reach_.left, right = width - reach_.right;
        if (y < reach_.top || y >= image.GetHeight() - reach_.bottom || left >= right)
            return SumTaps<Sample>(borderTaps_, window, 0, width, to);
        SumTaps<Sample>(borderTaps_, window, 0, left, to);
        SumTaps<Sample>(taps_, window, left, right, to);
        SumTaps<Sample>(borderTaps_, window, right, width, to);
    }

private:
    WindowReach reach_;
    std::vector<Tap> taps_;
    std::vector<Tap> borderTaps_;  ///< for pixels whose window leaves the image
};

VYK_VECTORIZED void Truncate(std::vector<float>& sums)
{
    for (float& sum : sums)
        sum = std::trunc(sum);
}

template <class T>
void ConvolvePlane(WindowRows& window, const RowConvolution& convolution, PixelData& output, int plane,
                   Fractions fractions)
{
    std::vector<float> sums(fractions == Fractions::Truncate ? output.Width() : 0);
    for (int y = 0; y < output.Height(); ++y)
    {
        if (y > 0) window.MoveDown();
        T* const to = RowOf<T>(output, plane, y).data();
        if constexpr (!std::is_same_v<T, float>)
            if (fractions == Fractions::Truncate)
            {
                convolution.SumRow<float>(window.GetRows(), y, output.Size(), sums.data());
                Truncate(sums);
                RoundToSamples(sums.data(), to, output.Width());
                continue;
            }
        convolution.SumRow<T>(window.GetRows(), y, output.Size(), to);
    }
}

BordersManagementMode GetReadMode(BordersManagementMode mode)
{
    return KnowsOutside(mode) ? mode : replicateEdgesBorder;
}

/// Calls convolve.template operator()<T>(plane, mode for reading) for each plane.
template <class Convolve>
bool ForEachPlane(const PixelData& input, BordersManagementMode mode, const Convolve& convolve)
{
    return SwitchOnExplicitType<kSampleType8u, kSampleType16s, kSampleType16u, kSampleType32f>(
        input.SampleType(), [&]<class T>() {
            for (int plane = 0; plane < input.NumBuffers(); ++plane)
                convolve.template operator()<T>(plane, GetReadMode(mode));
            return true;
        });
}

/// Convolves rows, then columns.
void ConvolveBytes(const PixelData& input, int plane, const ByteKernel& kernel, int reach, PixelData& output,
                   BordersManagementMode mode)
{
    const int width = input.Width(), height = input.Height();
    const bool keepsBorder = !KnowsOutside(mode);
    const WideRows source(input, plane, reach, reach, GetReadMode(mode));
    std::vector<std::uint8_t> wideRow(source.GetLength());
    std::vector<const std::uint8_t*> neighbours(2 * reach + 1);
    std::iota(neighbours.begin(), neighbours.end(), wideRow.data());
    const auto convolveRow = [&](int y, std::uint8_t* row) {
        source.Read(y, wideRow.data());
        kernel.Sum(neighbours.data(), width, row);
        if (!keepsBorder) return;
        const std::uint8_t* const samples = neighbours[reach];
        const int border = std::min(reach, width);
        std::copy_n(samples, border, row);
        std::copy_n(samples + width - border, border, row + width - border);
    };
    WindowRowsOf<std::uint8_t> window(height, width, reach, reach, GetReadMode(mode), convolveRow);
    for (int y = 0; y < height; ++y)
    {
        if (y > 0) window.MoveDown();
        std::uint8_t* const to = RowOf<std::uint8_t>(output, plane, y).data();
        if (keepsBorder && (y < reach || y >= height - reach))
            std::copy_n(window.GetRows()[reach], width, to);
        else
            kernel.Sum(window.GetRows(), width, to);
    }
}

}  // namespace

std::vector<float> DivideCoefficients(const ConvolutionKernel& kernel)
{
    std::vector<float> values;
    if (!kernel.values || kernel.width < 1 || kernel.height < 1) return values;
    values.resize(static_cast<std::size_t>(kernel.width) * kernel.height);
    const auto divisor = static_cast<float>(kernel.divisor == 0 ? 1 : kernel.divisor);
    std::transform(kernel.values, kernel.values + values.size(), values.begin(),
                   [&](int coefficient) { return static_cast<float>(coefficient) / divisor; });
    return values;
}

bool ConvolvePlanes(const PixelData& input, const FloatKernel& kernel, PixelData& output,
                    BordersManagementMode mode, Fractions fractions)
{
    if (!kernel.values || Overlap(input, output)) return false;
    if (kernel.width < 1 || kernel.height < 1) return ip_ipp::CopyPixelData(input, output);
    const RowConvolution convolution(kernel, mode);
    return ForEachPlane(input, mode, [&]<class T>(int plane, BordersManagementMode readMode) {
        WindowRows window(input, plane, convolution.GetReach(), readMode);
        ConvolvePlane<T>(window, convolution, output, plane, fractions);
    });
}

bool ConvolveRowsAndColumns(const PixelData& input, const std::vector<float>& values, PixelData& output,
                            BordersManagementMode mode, bool roundsRows)
{
    // Rows are read before they are written, but a mirror comes back to them.
    if (LiesOverOtherSamples(output, input) || (Overlap(input, output) && mode != replicateEdgesBorder))
        return WithCopy(input, [&](const PixelData& copy) {
            return ConvolveRowsAndColumns(copy, values, output, mode, roundsRows);
        });
    const int count = static_cast<int>(values.size()), reach = count / 2;
    if (input.SampleType() == kSampleType8u && roundsRows)
        if (const std::optional<ByteKernel> kernel = ByteKernel::Make(values))
        {
            for (int plane = 0; plane < input.NumBuffers(); ++plane)
                ConvolveBytes(input, plane, *kernel, reach, output, mode);
            return true;
        }
    const RowConvolution rows({values.data(), count, 1, reach, 0}, mode);
    const RowConvolution columns({values.data(), 1, count, 0, reach}, mode);
    return ForEachPlane(input, mode, [&]<class T>(int plane, BordersManagementMode readMode) {
        const WideRows source(input, plane, reach, reach, readMode);
        std::vector<float> wideRow(source.GetLength() + WindowRows::kSlack);
        const auto convolveRow = [&](int y, float* row) {
            source.Read(y, wideRow.data());
            const float* const window = wideRow.data();
            if (roundsRows)
                rows.SumRow<T>(&window, y, input.Size(), row);
            else
                rows.SumRow<float>(&window, y, input.Size(), row);
        };
        WindowRows window(input.Height(), input.Width(), reach, reach, readMode, convolveRow);
        ConvolvePlane<T>(window, columns, output, plane, Fractions::Round);
    });
}

}  // namespace Vyk
