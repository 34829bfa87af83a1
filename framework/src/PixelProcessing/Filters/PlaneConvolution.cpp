#include "PixelProcessing/Filters/PlaneConvolution.h"

#include <Vyk/PixelProcessing/Filters/Convolution.h>
#include <Vyk/PixelProcessing/Operations/PixelCopy.h>

#include "Foundation/Samples/SampleDispatch.h"
#include "Foundation/System/Vectorized.h"
#include "PixelProcessing/Conversion/SampleConversion.h"
#include "PixelProcessing/Filters/ByteKernel.h"
#include "PixelProcessing/Filters/RowSums.h"
#include "PixelProcessing/Filters/WindowRows.h"
#include "PixelProcessing/Overlap.h"
#include "PixelProcessing/PixelRows.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace Vyk
{

namespace
{

using enum BordersManagementMode;

static_assert(kRowSumsPadding <= WindowRows::kSlack);

/// A coefficient and the place in the window that it weighs.
struct Tap
{
    int row;
    int column;
    float weight;
};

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
        const float total = std::accumulate(taps_.begin(), taps_.end(), 0.0f, [](float sum, const Tap& tap) {
            return sum + std::abs(tap.weight);
        });
        hasFiniteSums_ = total < 1e30f;
        isDense_ = taps_.size() == std::size_t{1} * kernel.width * kernel.height;
        if (KnowsOutside(mode))
            borderTaps_.assign(taps_.rbegin(), taps_.rend());  // results keep to this order of the sums
        else
            borderTaps_ = {{reach_.top, reach_.left, 1.0f}};
    }

    const WindowReach& GetReach() const { return reach_; }

    /// Whether the sums of integers are numbers.
    bool HasFiniteSums() const { return hasFiniteSums_; }

    /// Writes the sums for row y of an image as SumRows does.
    template <class Sample, class To>
    void SumRow(const float* const* window, int y, const Size& image, To* sums)
    {
        const int width = image.GetWidth();
        if (!IsInside(y, image)) return SumTaps<Sample>(borderTaps_, window, 0, width, sums);
        SumTaps<Sample>(taps_, window, 0, width, sums);
        SumBorders<Sample>(window, width, sums);
    }

    /// The same for row y and the next one. The window has one more row.
    template <class Sample>
    void SumTwoRows(const float* const* window, int y, const Size& image, Sample* upper, Sample* lower)
    {
        if (!isDense_ || !IsInside(y, image) || !IsInside(y + 1, image))
        {
            SumRow<Sample>(window, y, image, upper);
            return SumRow<Sample>(window + 1, y + 1, image, lower);
        }
        // Only the upper sums reach the first row of the window.
        const std::size_t shift = reach_.left + 1 + reach_.right;
        WeighRows(taps_, window + 1);
        for (std::size_t i = taps_.size() - shift; i < taps_.size(); ++i)
            rows_.push_back({window[0] + taps_[i].column, 0});
        Vyk::SumTwoRows(rows_, shift, 0, image.GetWidth(), upper, lower);
        SumBorders<Sample>(window, image.GetWidth(), upper);
        SumBorders<Sample>(window + 1, image.GetWidth(), lower);
    }

private:
    /// Whether the row has pixels whose window lies in the image.
    bool IsInside(int y, const Size& image) const
    {
        return y >= reach_.top && y < image.GetHeight() - reach_.bottom &&
               reach_.left < image.GetWidth() - reach_.right;
    }

    void WeighRows(const std::vector<Tap>& taps, const float* const* window)
    {
        rows_.clear();
        for (const Tap& tap : taps)
            rows_.push_back({window[tap.row] + tap.column, tap.weight});
    }

    /// Writes the sums for the pixels from begin to end as SumRows does.
    template <class Sample, class To>
    void SumTaps(const std::vector<Tap>& taps, const float* const* window, int begin, int end, To* sums)
    {
        if (begin == end) return;
        WeighRows(taps, window);
        SumRows<Sample>(rows_, begin, end, sums);
    }

    /// Replaces the sums at both ends of a row. To leave them out before would only misalign the others.
    template <class Sample, class To>
    void SumBorders(const float* const* window, int width, To* sums)
    {
        SumTaps<Sample>(borderTaps_, window, 0, reach_.left, sums);
        SumTaps<Sample>(borderTaps_, window, width - reach_.right, width, sums);
    }

    WindowReach reach_;
    std::vector<Tap> taps_;
    std::vector<Tap> borderTaps_;  ///< for pixels whose window leaves the image
    std::vector<WeighedRow> rows_;
    bool isDense_;  ///< all coefficients have taps
    bool hasFiniteSums_;
};

VYK_VECTORIZED void Truncate(std::vector<float>& sums)
{
    for (float& sum : sums)
        sum = std::trunc(sum);
}

/// The window has one row more than the kernel.
template <class T>
void ConvolvePlane(WindowRows& window, RowConvolution& convolution, PixelData& output, int plane)
{
    const Size size = output.Size();
    for (int y = 0; y < size.GetHeight(); y += 2)
    {
        if (y > 0) window.MoveDown(2);
        T* const to = RowOf<T>(output, plane, y).data();
        if (y + 1 < size.GetHeight())
            convolution.SumTwoRows(window.GetRows(), y, size, to, RowOf<T>(output, plane, y + 1).data());
        else
            convolution.SumRow<T>(window.GetRows(), y, size, to);
    }
}

/// Looks at the sums before they become samples.
template <class T>
void ConvolvePlaneWithCare(WindowRows& window, RowConvolution& convolution, PixelData& output, int plane,
                           Fractions fractions)
{
    std::vector<float> sums(output.Width());
    for (int y = 0; y < output.Height(); ++y)
    {
        if (y > 0) window.MoveDown();
        convolution.SumRow<float>(window.GetRows(), y, output.Size(), sums.data());
        if (fractions == Fractions::Truncate) Truncate(sums);
        RoundToSamples(sums.data(), RowOf<T>(output, plane, y).data(), output.Width());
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

/// Smooths words. Keeps the fractions of rows for the columns, and so needs fewer steps.
class WordKernel
{
public:
    /// Takes an odd number of values that are the same from both ends. None for others.
    static std::optional<WordKernel> Make(const std::vector<float>& values)
    {
        if (values.size() % 2 == 0 || !std::equal(values.begin(), values.end(), values.rbegin()))
            return std::nullopt;
        return WordKernel{{values.begin() + std::ssize(values) / 2, values.end()}};
    }

    void SumRow(const float* const* rows, std::ptrdiff_t count, float* sums) const
    {
        SumRows({weights_, rows + weights_.size() - 1}, count, sums);
    }
    void SumColumns(const float* const* rows, std::ptrdiff_t count, std::int16_t* upper,
                    std::int16_t* lower) const
    {
        SumTwoRows({weights_, rows + weights_.size() - 1}, count, upper, lower);
    }

private:
    explicit WordKernel(std::vector<float> weights) : weights_(std::move(weights)) {}

    std::vector<float> weights_;  ///< from the middle on
};

void CopySamples(const std::uint8_t* from, std::uint8_t* to, int count) { std::copy_n(from, count, to); }
void CopySamples(const float* from, std::int16_t* to, int count) { RoundToSamples(from, to, count); }

/// Convolves rows, then columns, with a kernel for samples of type T that sums up Numbers.
template <class T, class Number, class Kernel>
void Smooth(const PixelData& input, int plane, const Kernel& kernel, int reach, PixelData& output,
            BordersManagementMode mode, BordersManagementMode readMode)
{
    const int width = input.Width(), height = input.Height();
    const int border = KnowsOutside(mode) ? 0 : reach;  // as wide as that, pixels stay as they are
    const WideRows source(input, plane, reach, reach, readMode);
    std::vector<const Number*> neighbours(2 * reach + 2);
    const auto smoothRow = [&](int y, Number* row) {
        source.Read(y, row);
        std::iota(neighbours.begin(), neighbours.end(), row);
        kernel.SumRow(neighbours.data(), width, row);
        const T* const samples = RowOf<T>(input, plane, y).data();
        const int kept = std::min(border, width);
        std::copy_n(samples, kept, row);
        std::copy_n(samples + width - kept, kept, row + width - kept);
    };
    WindowRowsOf<Number> window(height, source.GetLength(), reach, reach + 1, readMode, smoothRow);
    std::vector<T> rowBelow(width);  // of the image, where the last row is without a partner
    for (int y = 0; y < height; y += 2)
    {
        if (y > 0) window.MoveDown(2);
        T* const targets[] = {RowOf<T>(output, plane, y).data(),
                              y + 1 < height ? RowOf<T>(output, plane, y + 1).data() : rowBelow.data()};
        kernel.SumColumns(window.GetRows(), width, targets[0], targets[1]);
        for (int i = 0; i < 2; ++i)
            if (y + i < border || y + i >= height - border)
                CopySamples(window.GetRows()[reach + i], targets[i], width);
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
    if (!kernel.values || GetPlacement(output, input) != Placement::Apart) return false;
    if (kernel.width < 1 || kernel.height < 1) return ip_ipp::CopyPixelData(input, output);
    RowConvolution convolution(kernel, mode);
    return ForEachPlane(input, mode, [&]<class T>(int plane, BordersManagementMode readMode) {
        WindowReach reach = convolution.GetReach();
        ++reach.bottom;
        WindowRows window(input, plane, reach, readMode);
        if constexpr (!std::is_same_v<T, float>)
            if (fractions == Fractions::Truncate || !convolution.HasFiniteSums())
                return ConvolvePlaneWithCare<T>(window, convolution, output, plane, fractions);
        ConvolvePlane<T>(window, convolution, output, plane);
    });
}

bool ConvolveRowsAndColumns(const PixelData& input, const std::vector<float>& values, PixelData& output,
                            BordersManagementMode mode, bool roundsRows)
{
    // Rows are read before they are written, but a mirror comes back to them.
    if (GetPlacement(output, input) > (mode == replicateEdgesBorder ? Placement::Same : Placement::Apart))
        return WithCopy(input, [&](const PixelData& copy) {
            return ConvolveRowsAndColumns(copy, values, output, mode, roundsRows);
        });
    const int count = static_cast<int>(values.size()), reach = count / 2;
    RowConvolution rows({values.data(), count, 1, reach, 0}, mode);
    RowConvolution columns({values.data(), 1, count, 0, reach}, mode);
    const std::optional<ByteKernel> byteKernel = roundsRows ? ByteKernel::Make(values) : std::nullopt;
    const std::optional<WordKernel> wordKernel = roundsRows ? WordKernel::Make(values) : std::nullopt;
    return ForEachPlane(input, mode, [&]<class T>(int plane, BordersManagementMode readMode) {
        if constexpr (std::is_same_v<T, std::uint8_t>)
            if (byteKernel) return Smooth<T, T>(input, plane, *byteKernel, reach, output, mode, readMode);
        if constexpr (std::is_same_v<T, std::int16_t>)
            if (wordKernel) return Smooth<T, float>(input, plane, *wordKernel, reach, output, mode, readMode);
        const WideRows source(input, plane, reach, reach, readMode);
        std::vector<float> wideRow(source.GetLength() + kRowSumsPadding);
        const auto convolveRow = [&](int y, float* row) {
            source.Read(y, wideRow.data());
            const float* const window = wideRow.data();
            if (roundsRows)
                rows.SumRow<T>(&window, y, input.Size(), row);
            else
                rows.SumRow<float>(&window, y, input.Size(), row);
        };
        WindowRows window(input.Height(), input.Width(), reach, reach + 1, readMode, convolveRow);
        ConvolvePlane<T>(window, columns, output, plane);
    });
}

}  // namespace Vyk
