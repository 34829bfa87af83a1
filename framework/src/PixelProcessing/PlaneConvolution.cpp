/*
 * Convolves each plane of an image with a float kernel. ConvolvePlanes turns the kernel into a
 * list of taps once, then moves a window of float rows down each plane, adds the weighted samples
 * of a row in a buffer and stores them as samples of the output. Sums are made in whole blocks
 * that run past the end of a row, so the buffers need spare room and the parts of a row must be
 * summed from left to right.
 */
#include "PixelProcessing/PlaneConvolution.h"

#include <Vyk/PixelProcessing/PixelBorders.h>
#include <Vyk/PixelProcessing/PixelCopy.h>

#include "Foundation/SampleDispatch.h"
#include "Foundation/Vectorized.h"
#include "PixelProcessing/PixelRows.h"
#include "PixelProcessing/WindowRows.h"

#include <algorithm>
#include <limits>
#include <vector>

namespace Vyk
{

namespace
{

/// A coefficient and the place in the window that it weighs.
struct Tap
{
    // Row and column count from the top left of the window, not from its anchor, so neither is
    // negative.
    int row;
    int column;
    float weight;
};

/// Eight floats, wherever they lie. Write the type out: auto forgets that they need not be aligned.
typedef float Floats __attribute__((vector_size(32), aligned(4), may_alias));
constexpr int kBlock = 4 * 8;
// Whole blocks read up to 31 floats past the last pixel, and the window rows must have that much
// behind them.
static_assert(kBlock <= WindowRows::kSlack);

/// Writes the weighted sums for the pixels from begin on, and some more after the end.
VYK_VECTORIZED void SumTaps(const std::vector<Tap>& taps, const float* const* rows, std::ptrdiff_t begin,
                            std::ptrdiff_t end, float* sums)
{
    for (std::ptrdiff_t x = begin; x < end; x += kBlock)
    {
        Floats a{}, b{}, c{}, d{};
        for (const Tap& tap : taps)
        {
            const Floats* samples = reinterpret_cast<const Floats*>(rows[tap.row] + tap.column + x);
            a += tap.weight * samples[0];
            b += tap.weight * samples[1];
            c += tap.weight * samples[2];
            d += tap.weight * samples[3];
        }
        Floats* to = reinterpret_cast<Floats*>(sums + x);
        to[0] = a;
        to[1] = b;
        to[2] = c;
        to[3] = d;
    }
}

/// Rounds halves away from zero.
template <class T>
VYK_VECTORIZED void StoreSums(const float* sums, T* to, std::ptrdiff_t count)
{
    // The limit comes before the cast, as a float outside the range of int has no defined result.
    // For 8 bits, 300 becomes 255, then 255.5, which is cut to 255; for 16 bits, -2.5 becomes -3.
    constexpr float lowest = std::numeric_limits<T>::min(), highest = std::numeric_limits<T>::max();
    for (std::ptrdiff_t x = 0; x < count; ++x)
    {
        float sum = sums[x] > lowest ? sums[x] : lowest;
        sum = sum < highest ? sum : highest;
        to[x] = static_cast<T>(static_cast<int>(sum + (sum < 0 ? -0.5f : 0.5f)));
    }
}

// Floats are neither limited nor rounded.
template <>
void StoreSums(const float* sums, float* to, std::ptrdiff_t count)
{
    std::copy_n(sums, count, to);
}

class PlaneConvolution
{
public:
    PlaneConvolution(const FloatKernel& kernel, const WindowReach& reach) : reach_(reach)
    {
        // A convolution turns its kernel by a half turn. Coefficients of 0 would only cost time.
        for (int y = 0; y < kernel.height; ++y)
            for (int x = 0; x < kernel.width; ++x)
                if (const float weight = kernel.values[std::ptrdiff_t{y} * kernel.width + x]; weight != 0)
                    taps_.push_back({kernel.height - 1 - y, kernel.width - 1 - x, weight});
        // Float sums depend on their order: 1e8 - 1e8 + 1 gives 1, but 1 - 1e8 + 1e8 gives 0.
        borderTaps_.assign(taps_.rbegin(), taps_.rend());
    }

    template <class T>
    void Apply(const PixelData& input, PixelData& output, int plane, BordersManagementMode mode) const
    {
        const int width = input.Width(), height = input.Height();
        WindowRows window(input, plane, reach_, mode);
        // The last block begins before width and may write 31 sums beyond it.
        std::vector<float> sums(static_cast<std::size_t>(width) + kBlock);
        for (int y = 0; y < height; ++y)
        {
            // The new window already stands at row 0, so it moves only before the later rows.
            if (y > 0) window.MoveDown();
            const bool leavesImage = y < reach_.top || y >= height - reach_.bottom;
            SumRow(window.GetRows(), width, leavesImage, sums.data());
            StoreSums(sums.data(), RowOf<T>(output, plane, y).data(), width);
        }
    }

private:
    /// Where the window leaves the image, the products are added in the opposite order, and results keep
    /// that.
    void SumRow(const float* const* rows, int width, bool leavesImage, float* sums) const
    {
        // Only pixels from left up to right have their whole window inside the row. With width 10
        // and a reach of 2 on both sides these are 2 to 7. Each call spills sums into the next
        // part, which the next call replaces, so the calls can't change places.
        const int left = reach_.left, right = width - reach_.right;
        if (leavesImage || left >= right) return SumTaps(borderTaps_, rows, 0, width, sums);
        SumTaps(borderTaps_, rows, 0, left, sums);
        SumTaps(taps_, rows, left, right, sums);
        SumTaps(borderTaps_, rows, right, width, sums);
    }

    WindowReach reach_;
    std::vector<Tap> taps_;
    std::vector<Tap> borderTaps_;
};

// An anchor outside the kernel means its middle, the lower one for even sizes: size 4 gives 1
// before the pixel and 2 after it.
WindowReach GetReach(const FloatKernel& kernel)
{
    const auto resolve = [](int anchor, int size) {
        return anchor >= 0 && anchor < size ? anchor : (size - 1) / 2;
    };
    const int left = resolve(kernel.anchorX, kernel.width), top = resolve(kernel.anchorY, kernel.height);
    return {left, kernel.width - 1 - left, top, kernel.height - 1 - top};
}

}  // namespace

bool ConvolvePlanes(const PixelData& input, const FloatKernel& kernel, PixelData& output,
                    BordersManagementMode mode)
{
    if (!kernel.values || SharePlane(input, output)) return false;
    if (kernel.width < 1 || kernel.height < 1) return ip_ipp::CopyPixelData(input, output);

    using enum BordersManagementMode;
    // Other modes still need samples beyond the edges to fill the window, so they borrow
    // replicated edges. CopyPixelDataBorders must run after the convolution, which writes the
    // border pixels too.
    const bool computesBorders = mode == mirrorBorder || mode == replicateEdgesBorder || mode == zeroPadding;
    const WindowReach reach = GetReach(kernel);
    const PlaneConvolution convolution(kernel, reach);
    const bool isConvolved = SwitchOnExplicitType<kSampleType8u, kSampleType16s, kSampleType32f>(
        input.SampleType(), [&]<class T>() {
            for (int plane = 0; plane < input.NumBuffers(); ++plane)
                convolution.Apply<T>(input, output, plane, computesBorders ? mode : replicateEdgesBorder);
            return true;
        });
    return isConvolved && (computesBorders || CopyPixelDataBorders(input, output, reach.left, reach.right,
                                                                   reach.top, reach.bottom));
}

}  // namespace Vyk
