#include "PixelProcessing/Filters/PlaneConvolution.h"

#include <Vyk/PixelProcessing/Filters/Convolution.h>
#include <Vyk/PixelProcessing/Operations/PixelCopy.h>

#include "Foundation/Samples/SampleDispatch.h"
#include "Foundation/System/Vectorized.h"
#include "PixelProcessing/Conversion/SampleConversion.h"
#include "PixelProcessing/Filters/WindowRows.h"
#include "PixelProcessing/PixelRows.h"

#include <algorithm>
#include <cmath>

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

/// Writes the weighted sums for the pixels from begin to end.
VYK_VECTORIZED void SumRows(const std::vector<WeighedRow>& rows, std::ptrdiff_t begin, std::ptrdiff_t end,
                            float* sums)
{
    for (std::ptrdiff_t x = begin; x < end; x += kBlock)
    {
        Floats a{}, b{}, c{}, d{};
        for (const WeighedRow& row : rows)
        {
            const Floats* samples = reinterpret_cast<const Floats*>(row.samples + x);
            a += row.weight * samples[0];
            b += row.weight * samples[1];
            c += row.weight * samples[2];
            d += row.weight * samples[3];
        }
        float last[kBlock];
        const bool isWhole = x + kBlock <= end;
        Floats* to = reinterpret_cast<Floats*>(isWhole ? sums + x : last);
        to[0] = a;
        to[1] = b;
        to[2] = c;
        to[3] = d;
        if (!isWhole) std::copy_n(last, end - x, sums + x);
    }
}

void SumTaps(const std::vector<Tap>& taps, const float* const* window, int begin, int end, float* sums)
{
    if (begin == end) return;
    std::vector<WeighedRow> rows;
    rows.reserve(taps.size());
    for (const Tap& tap : taps)
        rows.push_back({window[tap.row] + tap.column, tap.weight});
    SumRows(rows, begin, end, sums);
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

    /// Writes the sums for row y of an image.
    void SumRow(const float* const* window, int y, const Size& image, float* sums) const
    {
        const int width = image.GetWidth(), left = reach_.left, right = width - reach_.right;
        if (y < reach_.top || y >= image.GetHeight() - reach_.bottom || left >= right)
            return SumTaps(borderTaps_, window, 0, width, sums);
        SumTaps(borderTaps_, window, 0, left, sums);
        SumTaps(taps_, window, left, right, sums);
        SumTaps(borderTaps_, window, right, width, sums);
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
    std::vector<float> sums(output.Width());
    for (int y = 0; y < output.Height(); ++y)
    {
        if (y > 0) window.MoveDown();
        T* const to = RowOf<T>(output, plane, y).data();
        if constexpr (std::is_same_v<T, float>)
            convolution.SumRow(window.GetRows(), y, output.Size(), to);
        else
        {
            convolution.SumRow(window.GetRows(), y, output.Size(), sums.data());
            if (fractions == Fractions::Truncate) Truncate(sums);
            RoundToSamples(sums.data(), to, output.Width());
        }
    }
}

/// Calls convolve.template operator()<T>(plane, mode for reading) for each plane.
template <class Convolve>
bool ForEachPlane(const PixelData& input, BordersManagementMode mode, const Convolve& convolve)
{
    return SwitchOnExplicitType<kSampleType8u, kSampleType16s, kSampleType16u, kSampleType32f>(
        input.SampleType(), [&]<class T>() {
            for (int plane = 0; plane < input.NumBuffers(); ++plane)
                convolve.template operator()<T>(plane, KnowsOutside(mode) ? mode : replicateEdgesBorder);
            return true;
        });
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
    if (!kernel.values || SharePlane(input, output)) return false;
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
    if (SharePlane(input, output) && mode != replicateEdgesBorder)
    {
        PixelData copy(input.SampleType(), input.SampleLayout(), input.Size(), "");
        return ip_ipp::CopyPixelData(input, copy) &&
               ConvolveRowsAndColumns(copy, values, output, mode, roundsRows);
    }
    const int count = static_cast<int>(values.size()), reach = count / 2;
    const RowConvolution rows({values.data(), count, 1, reach, 0}, mode);
    const RowConvolution columns({values.data(), 1, count, 0, reach}, mode);
    return ForEachPlane(input, mode, [&]<class T>(int plane, BordersManagementMode readMode) {
        const WideRows source(input, plane, reach, reach, readMode);
        std::vector<float> wideRow(source.GetLength() + WindowRows::kSlack);
        std::vector<T> samples(input.Width());
        const auto convolveRow = [&](int y, float* row) {
            source.Read(y, wideRow.data());
            const float* const window = wideRow.data();
            rows.SumRow(&window, y, input.Size(), row);
            if constexpr (!std::is_same_v<T, float>)
            {
                if (!roundsRows) return;
                RoundToSamples(row, samples.data(), input.Width());
                CopyAsFloats(samples.data(), row, input.Width());
            }
        };
        WindowRows window(input.Height(), input.Width(), reach, reach, readMode, convolveRow);
        ConvolvePlane<T>(window, columns, output, plane, Fractions::Round);
    });
}

}  // namespace Vyk
