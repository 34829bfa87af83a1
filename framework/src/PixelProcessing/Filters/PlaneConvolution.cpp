/*
 * Convolves the planes of an image with a float kernel, either with the whole kernel at once or
 * with a row pass followed by a column pass. RowConvolution turns the kernel into a list of taps,
 * and a window of rows supplies the samples around the current row. SumRows adds up the weighed
 * samples and writes the output row. The window starts at row 0 and moves down once for each
 * further row, so rows must be made in order. Bytes can take a shorter way through ByteKernel, and
 * risky sums a longer one through a buffer of floats.
 */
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

// SumRows may read this many samples past the end of a row, so the rows of a window need at least
// that much slack.
static_assert(kRowSumsPadding <= WindowRows::kSlack);

/// A coefficient and the place in the window that it weighs.
struct Tap
{
    int row;
    int column;
    float weight;
};

// The anchor counts from the left and top of the window, in which the kernel is already turned. A
// width of 4 with anchor 3 reaches 3 to the left and 0 to the right; with anchor -1 it resolves to
// 1 and reaches 1 and 2.
WindowReach MakeReach(const FloatKernel& kernel)
{
    const int left = ResolveAnchor(kernel.anchorX, kernel.width),
              top = ResolveAnchor(kernel.anchorY, kernel.height);
    return {left, kernel.width - 1 - left, top, kernel.height - 1 - top};
}

// Modes that give a value to pixels beyond the edge. With the others, a pixel whose window leaves
// the image keeps its own value.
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
        // The sum of magnitudes bounds what integers can yield: 65535 times 1e30 is still far
        // below the largest float. A total that is not a number fails the comparison too, and so
        // counts as not finite.
        const float total = std::accumulate(taps_.begin(), taps_.end(), 0.0f, [](float sum, const Tap& tap) {
            return sum + std::abs(tap.weight);
        });
        hasFiniteSums_ = total < 1e30f;
        // Float sums depend on the order of their terms, so the reversed list may differ in the
        // last bits. Without a known outside, the single tap of weight 1 at the anchor copies the
        // pixel.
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
        const int width = image.GetWidth(), right = width - reach_.right;
        // With 2 columns of reach on both sides, a width of 5 leaves only column 2 inside. A width
        // of 4 leaves none, and the whole row counts as border, as do rows too close to the top or
        // bottom.
        if (y < reach_.top || y >= image.GetHeight() - reach_.bottom || reach_.left >= right)
            return SumTaps<Sample>(borderTaps_, window, 0, width, sums);
        SumTaps<Sample>(taps_, window, 0, width, sums);  // to leave the borders out would misalign the others
        // The border pixels were just summed with the full kernel, so these calls must come second
        // to replace them.
        SumTaps<Sample>(borderTaps_, window, 0, reach_.left, sums);
        SumTaps<Sample>(borderTaps_, window, right, width, sums);
    }

private:
    /// Writes the sums for the pixels from begin to end as SumRows does.
    template <class Sample, class To>
    void SumTaps(const std::vector<Tap>& taps, const float* const* window, int begin, int end, To* sums)
    {
        // A side without reach has no border pixels.
        if (begin == end) return;
        rows_.clear();
        // Window rows begin as far left of pixel 0 as the window reaches, so pixel x finds the
        // sample for a tap at column + x.
        for (const Tap& tap : taps)
            rows_.push_back({window[tap.row] + tap.column, tap.weight});
        SumRows<Sample>(rows_, begin, end, sums);
    }

    WindowReach reach_;
    // In kernel order, so columns fall by one along a row without zeros. SumBlock looks for such
    // runs to add rows in pairs.
    std::vector<Tap> taps_;
    std::vector<Tap> borderTaps_;  ///< for pixels whose window leaves the image
    // Kept between calls to reuse its memory, which means that two threads must not share one
    // object.
    std::vector<WeighedRow> rows_;
    bool hasFiniteSums_;
};

// Cuts towards zero: 2.7 becomes 2 and -2.7 becomes -2. Rounding afterwards leaves such whole
// numbers alone.
VYK_VECTORIZED void Truncate(std::vector<float>& sums)
{
    for (float& sum : sums)
        sum = std::trunc(sum);
}

template <class T>
void ConvolvePlane(WindowRows& window, RowConvolution& convolution, PixelData& output, int plane)
{
    for (int y = 0; y < output.Height(); ++y)
    {
        // The window already stands at row 0 when it is made.
        if (y > 0) window.MoveDown();
        convolution.SumRow<T>(window.GetRows(), y, output.Size(), RowOf<T>(output, plane, y).data());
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
        // Summed as float samples to keep the fractions. With T the sums would come back rounded,
        // and 2.7 would be cut to 3 instead of 2.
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
            // Modes without an outside read replicated edges merely to fill the window, since
            // border pixels take just their own sample in the end.
            for (int plane = 0; plane < input.NumBuffers(); ++plane)
                convolve.template operator()<T>(plane, KnowsOutside(mode) ? mode : replicateEdgesBorder);
            return true;
        });
}

/// Convolves rows, then columns.
void ConvolveBytes(const PixelData& input, int plane, const ByteKernel& kernel, int reach, PixelData& output,
                   BordersManagementMode mode, BordersManagementMode readMode)
{
    const int width = input.Width(), height = input.Height();
    // For an image narrower than twice this, the two copies in convolveRow overlap and keep the
    // whole row.
    const int border = KnowsOutside(mode) ? 0 : reach;  // as wide as that, pixels stay as they are
    const WideRows source(input, plane, reach, reach, readMode);
    std::vector<const std::uint8_t*> neighbours(2 * reach + 1);
    const auto convolveRow = [&](int y, std::uint8_t* row) {
        source.Read(y, row);
        // Turns the row pass into the form of a column pass: pointer i is the row shifted by i
        // samples. The row is also the target. Pixel x reads samples x to x + 2 * reach, so its
        // result lands on a sample that no pixel further right needs.
        std::iota(neighbours.begin(), neighbours.end(), row);
        kernel.SumRow(neighbours.data(), width, row);
        const std::uint8_t* const samples = RowOf<std::uint8_t>(input, plane, y).data();
        const int kept = std::min(border, width);
        std::copy_n(samples, kept, row);
        std::copy_n(samples + width - kept, kept, row + width - kept);
    };
    // Rows are as long as the widened source, not the image, because convolveRow first reads the
    // samples with their margins into them.
    WindowRowsOf<std::uint8_t> window(height, source.GetLength(), reach, reach, readMode, convolveRow);
    for (int y = 0; y < height; ++y)
    {
        if (y > 0) window.MoveDown();
        std::uint8_t* const row = RowOf<std::uint8_t>(output, plane, y).data();
        // The middle row of the window has been convolved along x already, so only the column pass
        // is left out here.
        if (y < border || y >= height - border)
            std::copy_n(window.GetRows()[reach], width, row);
        else
            kernel.SumColumn(window.GetRows(), width, row);
    }
}

}  // namespace

std::vector<float> DivideCoefficients(const ConvolutionKernel& kernel)
{
    std::vector<float> values;
    if (!kernel.values || kernel.width < 1 || kernel.height < 1) return values;
    // Widened before the product, which could overflow an int.
    values.resize(static_cast<std::size_t>(kernel.width) * kernel.height);
    const auto divisor = static_cast<float>(kernel.divisor == 0 ? 1 : kernel.divisor);
    // Divides as floats: 1, 2, 1 with divisor 4 give 0.25, 0.5, 0.25, where integers would give 0.
    std::transform(kernel.values, kernel.values + values.size(), values.begin(),
                   [&](int coefficient) { return static_cast<float>(coefficient) / divisor; });
    return values;
}

bool ConvolvePlanes(const PixelData& input, const FloatKernel& kernel, PixelData& output,
                    BordersManagementMode mode, Fractions fractions)
{
    // Missing values fail even if the size is empty, while an empty size with values present
    // copies the image.
    if (!kernel.values || GetPlacement(output, input) != Placement::Apart) return false;
    if (kernel.width < 1 || kernel.height < 1) return ip_ipp::CopyPixelData(input, output);
    RowConvolution convolution(kernel, mode);
    return ForEachPlane(input, mode, [&]<class T>(int plane, BordersManagementMode readMode) {
        WindowRows window(input, plane, convolution.GetReach(), readMode);
        // SumRows needs real numbers when it writes integers, so sums that may overflow go through
        // floats, as do those to be cut. Float output needs neither.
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
            // The copy lies apart from the output, so this goes only one level deep.
            return ConvolveRowsAndColumns(copy, values, output, mode, roundsRows);
        });
    // The count is odd, so 5 values give a reach of 2, which is also the index of the middle one.
    const int count = static_cast<int>(values.size()), reach = count / 2;
    RowConvolution rows({values.data(), count, 1, reach, 0}, mode);
    RowConvolution columns({values.data(), 1, count, 0, reach}, mode);
    // Without a byte kernel, bytes take the float way below like the other types.
    const std::optional<ByteKernel> byteKernel = roundsRows ? ByteKernel::Make(values) : std::nullopt;
    return ForEachPlane(input, mode, [&]<class T>(int plane, BordersManagementMode readMode) {
        if constexpr (std::is_same_v<T, std::uint8_t>)
            if (byteKernel) return ConvolveBytes(input, plane, *byteKernel, reach, output, mode, readMode);
        const WideRows source(input, plane, reach, reach, readMode);
        // SumRows reads past the end of the widened row, hence the padding.
        std::vector<float> wideRow(source.GetLength() + kRowSumsPadding);
        const auto convolveRow = [&](int y, float* row) {
            source.Read(y, wideRow.data());
            const float* const window = wideRow.data();
            // Both calls write floats, but the first rounds them to whole numbers: 2.5 is passed
            // to the column pass as 3 or as 2.5. The row kernel has no reach up or down, so y
            // makes no row a border.
            if (roundsRows)
                rows.SumRow<T>(&window, y, input.Size(), row);
            else
                rows.SumRow<float>(&window, y, input.Size(), row);
        };
        WindowRows window(input.Height(), input.Width(), reach, reach, readMode, convolveRow);
        ConvolvePlane<T>(window, columns, output, plane);
    });
}

}  // namespace Vyk
