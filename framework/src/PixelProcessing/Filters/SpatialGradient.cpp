/*
 * Makes the differences between the pixels of a planar image and their neighbours on one side.
 * ComputeGradient has CheckGradient refuse what the rest cannot handle, picks the sample types and
 * lets ComputeRow fill diff row by row. Neighbours to the left or right lie in the same row and go
 * through SubtractColumns; those above or below pair two whole rows. Where the neighbour would lie
 * outside the image, the difference is 0, or with loopImage it is taken with the opposite edge.
 */
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/PixelProcessing/Filters/SpatialGradient.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Samples/SampleDispatch.h"
#include "PixelProcessing/Filters/Differences.h"
#include "PixelProcessing/Overlap.h"
#include "PixelProcessing/PixelRows.h"

#include <algorithm>

namespace Vyk
{

namespace
{

using enum BordersManagementMode;
using enum SpatialDirection;

bool IsHorizontal(SpatialDirection direction) { return direction == left || direction == right; }

template <class From, class To>
void SubtractColumns(std::span<const From> row, std::span<To> differences, SpatialDirection direction,
                     bool loops)
{
    // Needs a row that is not empty, or this wraps around; CheckGradient demands two columns for
    // horizontal directions.
    const std::size_t last = row.size() - 1;
    const bool looksRight = direction == right;
    if (looksRight)
        SubtractRows(row.data() + 1, row.data(), differences.data(), last);
    else
        SubtractRows(row.data(), row.data() + 1, differences.data() + 1, last);
    // The one column without a neighbour. In a row of 4 that looks right, columns 0 to 2 are done
    // by now and edge is 3; looping pairs sample 0 with sample 3. Looking left, edge is 0 and the
    // pair is swapped.
    const std::size_t edge = looksRight ? last : 0;
    differences[edge] = 0;
    if (loops) SubtractRows(&row[last - edge], &row[edge], &differences[edge], 1);
}

template <class From, class To>
void ComputeRow(const PixelData& input, int plane, int y, std::span<To> differences,
                SpatialDirection direction, bool loops)
{
    const std::span<const From> row = RowOf<From>(input, plane, y);
    if (IsHorizontal(direction)) return SubtractColumns<From, To>(row, differences, direction, loops);
    const int height = input.Height(), next = direction == top ? y - 1 : y + 1;
    // An edge that is replicated equals the pixel itself, so its difference is 0. With looping,
    // the modulo below turns -1 into height - 1 and height into 0; other rows pass through it
    // unchanged.
    if (!loops && (next < 0 || next == height))
        std::ranges::fill(differences, To{});
    else
        SubtractRows(RowOf<From>(input, plane, (next + height) % height).data(), row.data(),
                     differences.data(), row.size());
}

}  // namespace

bool CheckGradient(SpatialDirection direction, BordersManagementMode behavior, const PixelData& input,
                   const PixelData& diff)
{
    constexpr const char* name = "Vyk::ComputeGradient";
    constexpr const char* worker = "`anonymous-namespace'::ComputeGradientT";
    if (input.Size() != diff.Size() || input.SampleLayout() != diff.SampleLayout())
        return FailFmt("{}: Input and diff images should have same format", name);
    if (!input.IsPlanar()) return FailFmt("{}: Ony planar images are supported", name);
    const SampleType from = input.SampleType(), to = diff.SampleType();
    if (from != kSampleType8u && from != kSampleType16s && from != kSampleType32f)
        return FailFmt("{}: unsupported input sample type", name);
    // Differences of floats go only to floats, while those of 8u and 16s may go to 16s too.
    if (to != kSampleType32f && (to != kSampleType16s || from == kSampleType32f))
        return FailFmt("{}: unsupported output sample type", name);
    if (direction < top || direction > right) return FailFmt("{}: Invalid neighbor", worker);
    if (behavior != replicateEdgesBorder && behavior != loopImage)
        return FailFmt("{}: Invalid behavior", worker);
    if ((IsHorizontal(direction) ? input.Width() : input.Height()) >= 2) return true;
    return FailFmt("{}: Image to small ({}x{})", worker, input.Width(), input.Height());
}

bool ComputeGradient(SpatialDirection direction, BordersManagementMode behavior, const PixelData& input,
                     PixelData& diff)
{
    if (!CheckGradient(direction, behavior, input, diff)) return false;
    // A row is read again as the neighbour of another one, so diff must not share its memory with
    // the input.
    if (!AreApart(diff, input)) return FailFmt("{}: In place process not supported", "Vyk::ComputeGradient");
    // This instantiates all six pairs of types, also 32f to 16s, which CheckGradient has refused
    // before.
    return SwitchOnExplicitType<kSampleType8u, kSampleType16s, kSampleType32f>(
        input.SampleType(), [&]<class From>() {
            return SwitchOnExplicitType<kSampleType16s, kSampleType32f>(diff.SampleType(), [&]<class To>() {
                return ForEachRow<To>(
                    [&](int plane, int y, std::span<To> differences) {
                        ComputeRow<From>(input, plane, y, differences, direction, behavior == loopImage);
                        return true;
                    },
                    diff);
            });
        });
}

}  // namespace Vyk
