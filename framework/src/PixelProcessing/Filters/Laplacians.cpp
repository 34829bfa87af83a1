/*
 * Computes second differences of planar images, along the rows into one output and along the
 * columns into the other. ComputeLaplacians validates the images, picks the code for the input and
 * output sample types and has ComputeRow fill the matching rows of both outputs in one step.
 * Pixels on an edge have a single neighbour in that direction and get a plain difference to it.
 */
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/PixelProcessing/Filters/Laplacians.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Samples/SampleDispatch.h"
#include "PixelProcessing/Filters/Differences.h"
#include "PixelProcessing/Overlap.h"
#include "PixelProcessing/PixelRows.h"

namespace Vyk
{

namespace
{

/// The neighbours are added before the centre is subtracted twice, which floats notice.
template <class From, class To>
VYK_VECTORIZED void SubtractTwice(const From* before, const From* center, const From* after, To* to,
                                  std::ptrdiff_t count)
{
    using Number = DifferenceNumber<To>;
    for (std::ptrdiff_t x = 0; x < count; ++x)
    {
        const auto c = static_cast<Number>(center[x]);
        // Neighbours 10 and 40 around a centre of 20 give 50 - 40 = 10.
        to[x] = static_cast<To>(static_cast<Number>(before[x]) + static_cast<Number>(after[x]) - (c + c));
    }
}

// Needs at least two columns and two rows, which CheckLaplacians ensures. With less, the neighbour
// read at an edge would lie outside the image.
template <class From, class To>
void ComputeRow(const PixelData& input, int plane, int y, std::span<To> horizontal, std::span<To> vertical)
{
    const auto getRow = [&](int row) { return RowOf<From>(input, plane, row).data(); };
    const From* const row = getRow(y);
    const std::ptrdiff_t width = input.Width(), last = width - 1;
    SubtractRows(row + 1, row, horizontal.data(), 1);
    // With a width of 2 the count is 0, and the two edge pixels make up the whole row.
    SubtractTwice(row, row + 1, row + 2, horizontal.data() + 1, width - 2);
    SubtractRows(row + last - 1, row + last, horizontal.data() + last, 1);

    // The first and last rows use the one row beside them. As on the left and right edges, the
    // neighbour is passed first and the pixel itself second.
    if (y == 0)
        SubtractRows(getRow(1), row, vertical.data(), width);
    else if (y == input.Height() - 1)
        SubtractRows(getRow(y - 1), row, vertical.data(), width);
    else
        SubtractTwice(getRow(y - 1), row, getRow(y + 1), vertical.data(), width);
}

}  // namespace

// Covers everything but overlap, which ComputeLaplacians tests afterwards.
bool CheckLaplacians(const PixelData& input, const PixelData& horizontal, const PixelData& vertical)
{
    constexpr const char* name = "Vyk::ComputeLaplacians";
    if (!input.IsPlanar() || !horizontal.IsPlanar() || !vertical.IsPlanar())
        return FailFmt("{}: expecting planar images", name);
    const auto isAlike = [&](const PixelData& output) {
        return input.Size() == output.Size() && input.NumChannels() == output.NumChannels();
    };
    // Both outputs must share a sample type because a single To serves them in ComputeRow.
    if (!isAlike(horizontal) || !isAlike(vertical) || horizontal.SampleType() != vertical.SampleType())
        return FailFmt("{}: images don't have the same properties", name);
    const SampleType from = input.SampleType(), to = horizontal.SampleType();
    if (from != kSampleType8u && from != kSampleType16s && from != kSampleType32f)
        return FailFmt("{}: unsupported input sample type", name);
    // 16s output is accepted for 8u input alone, whose results stay within -510 to 510. A 16s
    // input could reach 32767 + 32767 + 2 * 32768 = 131070, too much for 16 bits.
    if (to != kSampleType32f && (to != kSampleType16s || from != kSampleType8u))
        return FailFmt("{}: unsupported output sample type", name);
    if (input.Width() >= 2 && input.Height() >= 2) return true;
    return FailFmt("{}: Image to small ({}x{})", "`anonymous-namespace'::ComputeLaplacians_T", input.Width(),
                   input.Height());
}

bool ComputeLaplacians(const PixelData& input, PixelData& horizontal, PixelData& vertical)
{
    if (!CheckLaplacians(input, horizontal, vertical)) return false;
    // Input rows are read again for the rows above and below them, so writing a result into the
    // input would spoil later rows. The outputs must not share memory with each other either.
    if (!AreApart(horizontal, input) || !AreApart(vertical, input) || !AreApart(vertical, horizontal))
        return FailFmt("{}: In place process not supported", "Vyk::ComputeLaplacians");
    // This also instantiates 16s to 16s and 32f to 16s, pairs that CheckLaplacians has already
    // turned away.
    return SwitchOnExplicitType<kSampleType8u, kSampleType16s, kSampleType32f>(
        input.SampleType(), [&]<class From>() {
            return SwitchOnExplicitType<kSampleType16s, kSampleType32f>(
                horizontal.SampleType(), [&]<class To>() {
                    return ForEachRow<To>(
                        [&](int plane, int y, std::span<To> columns, std::span<To> rows) {
                            ComputeRow<From>(input, plane, y, columns, rows);
                            return true;
                        },
                        horizontal, vertical);
                });
        });
}

}  // namespace Vyk
