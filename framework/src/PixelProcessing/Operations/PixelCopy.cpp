/*
 * Copies, clears and pastes images whose specs already agree, moving raw bytes instead of typed
 * samples. Copying and clearing first work out the longest stretches free of row padding, then
 * handle each plane stretch by stretch. Both namespaces share these routines and differ in which
 * inputs they accept for a copy. Pasting clips the source to the destination and reduces to a copy
 * between two sub-buffers of equal size.
 */
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Core/Pixels/PixelDataChecks.h>
#include <Vyk/PixelProcessing/Conversion/PixelConversion.h>
#include <Vyk/PixelProcessing/Operations/PixelCopy.h>

#include "Foundation/Samples/SampleDispatch.h"
#include "PixelProcessing/Overlap.h"

#include <cstring>

namespace Vyk
{

namespace
{

/// Stretches of bytes that hold nothing but samples: the rows of a plane, or the whole plane.
struct Runs
{
    std::size_t count;
    std::size_t size;
};

// For 10 rows of 5 pixels at 3 bytes each this gives one run of 150 bytes when merged, or 10 runs
// of 15 bytes. Merging is valid only if the rows follow each other without a gap.
Runs GetRuns(const PixelData& pixelData, bool mergeRows)
{
    const auto rows = static_cast<std::size_t>(pixelData.Height());
    const std::size_t rowSize = std::size_t(pixelData.Width()) * std::size_t(pixelData.PixelStride());
    return mergeRows ? Runs{1, rows * rowSize} : Runs{rows, rowSize};
}

bool HasGapsBetweenRows(const PixelData& pixelData)
{
    return pixelData.RowStride() != std::int64_t{pixelData.Width()} * pixelData.PixelStride();
}

bool CopyPlanes(const PixelData& source, PixelData& destination)
{
    // memcpy may not be used on ranges that partly overlap, so for placements ranked above Same
    // the source is duplicated first and the copy takes its place. The comparison depends on the
    // order of the enumerators.
    if (GetPlacement(destination, source) > Placement::Same)
        return WithCopy(source, [&](const PixelData& copy) { return CopyPlanes(copy, destination); });
    // Both images have to be free of gaps. If one had rows of 60 bytes with stride 60 and the
    // other stride 64, a merged copy would shift every row after the first.
    const Runs runs = GetRuns(source, !HasGapsBetweenRows(source) && !HasGapsBetweenRows(destination));
    for (int plane = 0; plane < source.NumBuffers(); ++plane)
    {
        const auto* from = static_cast<const std::byte*>(source.Buffer(plane));
        auto* to = static_cast<std::byte*>(destination.Buffer(plane));
        // An image copied onto itself is already right, and memcpy needs distinct ranges.
        if (from == to) continue;
        for (std::size_t run = 0; run < runs.count; ++run)
            std::memcpy(to + run * destination.RowStride(), from + run * source.RowStride(), runs.size);
    }
    return true;
}

bool ClearPlanes(PixelData& pixelData)
{
    if (!IsKnownType(pixelData.SampleType())) return false;
    const Runs runs = GetRuns(pixelData, !HasGapsBetweenRows(pixelData));
    for (int plane = 0; plane < pixelData.NumBuffers(); ++plane)
    {
        auto* to = static_cast<std::byte*>(pixelData.Buffer(plane));
        // Padding between rows is left untouched. Zero bytes also stand for 0 in floating-point
        // samples.
        for (std::size_t run = 0; run < runs.count; ++run)
            std::memset(to + run * pixelData.RowStride(), 0, runs.size);
    }
    return true;
}

}  // namespace

bool ip_ipp::CopyPixelData(const PixelData& source, PixelData& destination)
{
    if (!IsKnownType(destination.SampleType()) || !IsKnownType(source.SampleType())) return false;
    if (!CheckPixelDataValidAndSameSpecs(source, destination, true))
        return FailFmt("{} incompatible pixel data", "`anonymous-namespace'::CopyPixelDataFunctor::Call");
    return CopyPlanes(source, destination);
}

bool ip_cpp::CopyPixelData(const PixelData& source, PixelData& destination)
{
    if (!IsKnownType(destination.SampleType()) || !IsKnownType(source.SampleType())) return false;
    // A smaller source is handed to the conversion instead of failing the specs check. Both
    // directions have to fit: 4x4 into 8x8 takes this path, 8x4 into 4x8 doesn't.
    const bool isSmaller = source.Size() != destination.Size() &&
                           Rect::FromSize(destination.Size()).Includes(Rect::FromSize(source.Size()));
    if (isSmaller) return ConvertPixelData(source, destination);
    if (!CheckPixelDataValidAndSameSpecs(source, destination, false)) return false;
    return CopyPlanes(source, destination);
}

bool ip_ipp::ClearPixelData(PixelData& pixelData) { return ClearPlanes(pixelData); }
bool ip_cpp::ClearPixelData(PixelData& pixelData) { return ClearPlanes(pixelData); }

bool PastePixelData(PixelData& destination, const PixelData& source, int x, int y)
{
    constexpr const char* name = "`anonymous-namespace'::PastePixelDataT::Call";
    if (!IsKnownType(source.SampleType()) || !IsKnownType(destination.SampleType())) return false;
    if (destination.SampleLayout() != source.SampleLayout())
        return FailFmt("{}: Sample layout mismatch", name);
    if (destination.SampleType() != source.SampleType()) return FailFmt("{}: Sample type mismatch", name);

    // Touching edges don't count: a source 4 wide at x = -4 ends just before column 0. A paste
    // that misses the destination altogether succeeds without changing anything.
    const bool overlaps =
        x < destination.Width() && x > -source.Width() && y < destination.Height() && y > -source.Height();
    if (!overlaps) return true;
    const Rect target =
        Rect(x, y, source.Width(), source.Height()).GetIntersection(Rect::FromSize(destination.Size()));
    // Shifting the clipped rectangle back by (x, y) gives the matching part of the source. A 10x10
    // source at (-3, 5) on an 8x8 destination gives the target (0, 5) of size 7x3, read from (3,
    // 0) in the source.
    const auto from = source.GetSubBuffer(target.GetTranslatedRect({-x, -y}));
    const auto to = destination.GetSubBuffer(target);
    return from && to && ip_ipp::CopyPixelData(*from, *to);
}

}  // namespace Vyk
