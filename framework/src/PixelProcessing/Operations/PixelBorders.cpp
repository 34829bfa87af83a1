/*
 * Fills, copies, adds and removes the border bands of planar images. Adding borders checks the
 * sizes, copies the input into the middle of the larger output and then extends that output in
 * place, so the middle has to be written before the bands that are derived from it. Mirror and
 * replicate modes look up a source column and row for each output position once and reuse these
 * tables for all planes, while the padding modes hand over to the constant fill. Removing borders
 * is the plain reverse copy. Failures come back as false, mostly with a logged message.
 */
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Core/Pixels/PixelDataChecks.h>
#include <Vyk/PixelProcessing/Operations/PixelBorders.h>
#include <Vyk/PixelProcessing/Operations/PixelFill.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Samples/SampleDispatch.h"
#include "PixelProcessing/Operations/SourceIndex.h"
#include "PixelProcessing/Overlap.h"
#include "PixelProcessing/PixelRows.h"

#include <algorithm>
#include <cstring>
#include <vector>

namespace Vyk
{

namespace
{

using enum BordersManagementMode;

// Tabulates the source position for each of count positions along one axis. Because a column's
// source doesn't depend on the row, two one-dimensional tables describe the whole border, and the
// inner loops only do look-ups.
std::vector<int> SourceIndexes(int count, const Inside& inside, BordersManagementMode mode)
{
    std::vector<int> indexes(count);
    for (int index = 0; index < count; ++index)
        indexes[index] = SourceIndex(index, inside, mode);
    return indexes;
}

// Writes just the positions outside the inner rectangle and never touches that rectangle in the
// output. This is what lets input and output be the same image, as in AddBorders: the inner
// samples stay intact while the bands are built from them.
template <class T>
void ExtendPlane(const PixelData& input, PixelData& output, int plane, const Inside& columns,
                 const Inside& rows, const std::vector<int>& sourceColumns,
                 const std::vector<int>& sourceRows)
{
    for (int y = 0; y < output.Height(); ++y)
    {
        const std::span<const T> from = RowOf<T>(input, plane, sourceRows[y]);
        const std::span<T> to = RowOf<T>(output, plane, y);
        // The range is half open, first included and end excluded, whereas Inside has an inclusive
        // last. That is why the right band starts at columns.last + 1.
        const auto copy = [&](int first, int end) {
            for (int x = first; x < end; ++x)
                to[x] = from[sourceColumns[x]];
        };
        // A row that crosses the inner rectangle gets its two side bands only. With width 10, left
        // 2 and right 3, columns is {2, 6}, so x 0 to 1 and 7 to 9 are written. Rows above and
        // below are written over their full width, which also fills the corners.
        if (rows.Contains(y))
        {
            copy(0, columns.first);
            copy(columns.last + 1, output.Width());
        }
        else
            copy(0, output.Width());
    }
}

/// Calls function.template operator()<T>() with an integer of the sample's size.
template <class Function>
void SwitchOnSampleSize(SampleType type, Function&& function)
{
    // Border samples are moved without arithmetic, so an unsigned integer of the same width
    // carries floats and signed values bit for bit. Sizes other than 8 and 16 bits are handled as
    // four-byte samples.
    switch (GetNumBitsOfSampleType(type))
    {
        case 8: return function.template operator()<std::uint8_t>();
        case 16: return function.template operator()<std::uint16_t>();
        default: return function.template operator()<std::uint32_t>();
    }
}

/// The tests that extending and copying share; the images are planar and alike after them.
bool CheckPlanarPair(const PixelData& input, const PixelData& output, const char* function)
{
    // An unknown sample type returns false without a message from here, unlike the two tests
    // below.
    if (!IsKnownType(output.SampleType()) || !IsKnownType(input.SampleType())) return false;
    if (!input.IsPlanar() || !output.IsPlanar()) return FailFmt("{} pixel data must be planar", function);
    if (!CheckInputAndOutput(input, output)) return FailFmt("{} incompatible pixel data", function);
    return true;
}

// Builds both index tables and then runs ExtendPlane for each plane. The inner rectangle needs at
// least one column and one row to draw samples from: width 10 with left 5 and right 5 gives
// columns {5, 4}, which is refused before any table is built.
bool ReplicateBorders(const PixelData& input, PixelData& output, const Inside& columns, const Inside& rows,
                      BordersManagementMode mode)
{
    constexpr const char* kernel = "`anonymous-namespace'::ReplicateBordersTemplate";
    if (columns.first > columns.last)
        return FailFmt("{}({}): '{}' precondition failed.", kernel, 175, "ROILeft <= ROIRight");
    if (rows.first > rows.last)
        return FailFmt("{}({}): '{}' precondition failed.", kernel, 176, "ROITop <= ROIBottom");
    const std::vector<int> sourceColumns = SourceIndexes(input.Width(), columns, mode);
    const std::vector<int> sourceRows = SourceIndexes(input.Height(), rows, mode);
    for (int plane = 0; plane < input.NumBuffers(); ++plane)
        SwitchOnSampleSize(input.SampleType(), [&]<class T>() {
            ExtendPlane<T>(input, output, plane, columns, rows, sourceColumns, sourceRows);
        });
    return true;
}

/// Checks what adding and removing borders share; the larger image has the borders.
bool CheckSizes(const PixelData& smaller, const PixelData& larger, int left, int right, int top, int bottom,
                const char* function)
{
    // Negative borders are refused separately, since -1 and +1 would otherwise cancel out in the
    // sum. The sum is taken in 64 bits so that large borders can't overflow int. A width of 100
    // with borders 2 and 3 needs a larger width of exactly 105.
    const auto differs = [](int small, int large, int before, int after) {
        return before < 0 || after < 0 || std::int64_t{small} + before + after != large;
    };
    if (differs(smaller.Width(), larger.Width(), left, right)) return FailFmt("{}: width mismatch", function);
    if (differs(smaller.Height(), larger.Height(), top, bottom))
        return FailFmt("{}: height mismatch", function);
    if (!smaller.IsPlanar() || !larger.IsPlanar()) return FailFmt("{}: pixel data are not planar", function);
    if (smaller.NumChannels() != larger.NumChannels())
        return FailFmt("{}: channels number mismatch", function);
    if (smaller.SampleType() != larger.SampleType()) return FailFmt("{}: sample types mismatch", function);
    // The images must not share memory, because the callers go on to memcpy between them.
    return AreApart(smaller, larger) || FailFmt("{}: the images overlap", function);
}

// Limits adding and removing borders to these four types, although CopyPlanes itself only depends
// on the sample size.
bool IsMovedType(SampleType type)
{
    return type == kSampleType8u || type == kSampleType16s || type == kSampleType16u ||
           type == kSampleType32f;
}

/// Copies all planes between an image and a part of another one at (left, top).
void CopyPlanes(const PixelData& from, int fromX, int fromY, PixelData& to, int toX, int toY, int width,
                int height)
{
    // Rows are addressed as bytes, so x offsets and widths have to be scaled by the sample size; y
    // needs no scaling because RowOf finds the row. A width or height of 0 copies nothing, which
    // the border copies below rely on when a band is empty.
    const int sampleBytes = from.NumBitsPerSample() / 8;
    for (int plane = 0; plane < from.NumBuffers(); ++plane)
        for (int y = 0; y < height; ++y)
            std::memcpy(RowOf<std::byte>(to, plane, toY + y).data() + std::ptrdiff_t{toX} * sampleBytes,
                        RowOf<std::byte>(from, plane, fromY + y).data() + std::ptrdiff_t{fromX} * sampleBytes,
                        static_cast<std::size_t>(width) * sampleBytes);
}

}  // namespace

// Writes only the bands of the output; the middle has to be there already, since no mode copies it
// from the input. Input and output may be the same image.
bool ExtendPixelData(const PixelData& input, PixelData& output, int left, int right, int top, int bottom,
                     BordersManagementMode mode)
{
    constexpr const char* name = "`anonymous-namespace'::ExtendPixelDataFunctor::Call";
    if (!CheckPlanarPair(input, output, name)) return false;
    const int width = input.Width();
    const int height = input.Height();
    // A single border may be as large as the image. With width 8 and left 8 the padding modes fill
    // everything, but the mirror and replicate modes still fail later because no inner column is
    // left.
    const auto fits = [](int border, int size) { return border >= 0 && border <= size; };
    if (!fits(left, width) || !fits(right, width) || !fits(top, height) || !fits(bottom, height))
        return FailFmt("{} incompatible border size", name);

    switch (mode)
    {
        case mirrorBorder:
        case mirrorAroundEdge:
        case mirrorXTrans:
        case replicateEdgesBorder:
            // Inside takes inclusive ends, hence the - 1: width 10 with right 3 ends at column 6.
            if (ReplicateBorders(input, output, {left, width - right - 1}, {top, height - bottom - 1}, mode))
                return true;
            return FailFmt("{} failed replicate borders", name);
        case zeroPadding: return ClearPixelDataBorders(output, left, right, top, bottom, 0.0f);
        // The fill value is 255 whatever the sample type is, and is not scaled to the type's
        // range.
        case fullPadding: return ClearPixelDataBorders(output, left, right, top, bottom, 255.0f);
        default: return FailFmt("Unsupported border management", name);
    }
}

// Copies only the border bands from input to output and leaves the output's middle as it was.
// Oversized or negative borders are clamped here, where ExtendPixelData refuses them.
bool CopyPixelDataBorders(const PixelData& input, PixelData& output, int left, int right, int top, int bottom)
{
    if (!CheckPlanarPair(input, output, "`anonymous-namespace'::CopyPixelDataBordersFunctor::Call"))
        return false;
    const int width = input.Width();
    const int height = input.Height();
    left = std::clamp(left, 0, width);
    right = std::clamp(right, 0, width);
    top = std::clamp(top, 0, height);
    bottom = std::clamp(bottom, 0, height);
    // Once the bands meet or cross there is no middle to preserve, so one full copy replaces them.
    // It also keeps the inner height below positive.
    if (left + right >= width || top + bottom >= height)
    {
        CopyPlanes(input, 0, 0, output, 0, 0, width, height);
        return true;
    }
    // Top and bottom bands take the full width and so include the corners; the side bands cover
    // only the rows between. For height 8, top 1 and bottom 2, the sides are rows 1 to 5 and no
    // sample is copied twice.
    const int inside = height - top - bottom;
    CopyPlanes(input, 0, 0, output, 0, 0, width, top);
    CopyPlanes(input, 0, top, output, 0, top, left, inside);
    CopyPlanes(input, width - right, top, output, width - right, top, right, inside);
    CopyPlanes(input, 0, height - bottom, output, 0, height - bottom, width, bottom);
    return true;
}

bool AddBorders(const PixelData& input, int left, int right, int top, int bottom, PixelData& output,
                BordersManagementMode mode)
{
    constexpr const char* name = "Vyk::AddBorders";
    if (!CheckSizes(input, output, left, right, top, bottom, name)) return false;
    if (!IsMovedType(input.SampleType()))
        return FailFmt("{}: unsupported pixel type", "`anonymous-namespace'::CopyCenter");
    // The centre goes in first because the call below reads its border samples from the output
    // itself. If that call fails, the output already holds the centre.
    CopyPlanes(input, 0, 0, output, left, top, input.Width(), input.Height());
    if (!ExtendPixelData(output, output, left, right, top, bottom, mode))
        return FailFmt("{}: failed replicating borders", name);
    return true;
}

bool RemoveBorders(const PixelData& input, int left, int right, int top, int bottom, PixelData& output)
{
    // The arguments are swapped on purpose: here the output is the smaller image and the input the
    // one with borders.
    if (!CheckSizes(output, input, left, right, top, bottom, "Vyk::RemoveBorders")) return false;
    if (!IsMovedType(input.SampleType()))
        return FailFmt("{}: unsupported pixel type", "`anonymous-namespace'::RemoveBordersFromOneChannel");
    CopyPlanes(input, left, top, output, 0, 0, output.Width(), output.Height());
    return true;
}

}  // namespace Vyk
