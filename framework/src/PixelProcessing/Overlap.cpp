/*
 * Works out how the memory of an output lies relative to that of an input, so that operations can
 * tell whether they may work in place. Planes are compared in pairs by address, size and strides,
 * and the worst placement of all pairs stands for the whole image. This relies on the order of the
 * Placement values, with Apart and Same at the harmless end.
 */
#include "PixelProcessing/Overlap.h"

#include <Vyk/Core/CStyle/VYKBuffer.h>
#include <Vyk/Core/Pixels/PixelDataChecks.h>

#include "Foundation/Log/FrameworkLog.h"
#include "PixelProcessing/Buffers/Operands.h"

#include <algorithm>

namespace Vyk
{

namespace
{

// Rounds towards minus infinity for a positive divisor, where plain division rounds towards zero:
// -10 by 100 gives -1.
std::int64_t DivideDown(std::int64_t value, std::int64_t divisor)
{
    return value / divisor - (value % divisor < 0 ? 1 : 0);
}

// Goes through integers, as subtracting pointers into different buffers is undefined. The result
// is negative if the second address comes first.
std::int64_t GetDistance(const void* from, const void* to)
{
    return static_cast<std::int64_t>(reinterpret_cast<std::uintptr_t>(to) -
                                     reinterpret_cast<std::uintptr_t>(from));
}

/// Whether two planes have samples in common. Views of one image interleave without that.
bool Overlap(const PlaneExtent& first, const PlaneExtent& second)
{
    if (std::min({first.width, first.height, second.width, second.height}) < 1) return false;
    const std::int64_t distance = GetDistance(first.first, second.first);
    const std::int64_t firstSize = first.width * first.pixelSize,
                       secondSize = second.width * second.pixelSize;
    // The step of a plane with a single row has no meaning, so the other plane's is taken.
    const std::int64_t step = first.height > 1 ? first.step : second.step;
    // With different steps there is no common row grid, so the whole byte ranges are compared.
    // This may report an overlap where just the gaps between rows meet.
    if (second.height > 1 && second.step != step)
        return distance < (first.height - 1) * step + firstSize &&
               -distance < (second.height - 1) * second.step + secondSize;
    // So many rows lie between two that meet.
    const std::int64_t least = DivideDown(distance - firstSize, step) + 1;
    // Two planes 40 bytes wide with a step of 100 and a distance of 50 give least 1 and most 0, so
    // they lie side by side. A distance of 30 gives 0 for both, and they overlap.
    const std::int64_t most = DivideDown(distance + secondSize - 1, step);
    return std::max(least, 1 - second.height) <= std::min(most, first.height - 1);
}

PlaneExtent GetExtent(const PixelData& pixels, int plane)
{
    return {pixels.Buffer(plane), pixels.PixelStride(), pixels.Width(), pixels.Height(), pixels.RowStride()};
}

}  // namespace

// Behind means that no written pixel starts after the pixel it is made from, as when 16-bit
// samples shrink to 8 bits from the same address. Working forwards then never overwrites input
// that is still to be read.
Placement GetPlacement(const PlaneExtent& written, const PlaneExtent& read)
{
    if (!Overlap(written, read)) return Placement::Apart;
    const std::int64_t lead = GetDistance(written.first, read.first);
    const std::int64_t stepLead = read.height > 1 ? read.step - written.step : 0;
    if (written.width != read.width || written.height != read.height || lead < 0 || stepLead < 0 ||
        written.pixelSize > read.pixelSize)
        return Placement::Shifted;
    const bool isSame = lead == 0 && stepLead == 0 && written.pixelSize == read.pixelSize;
    return isSame ? Placement::Same : Placement::Behind;
}

Placement GetPlacement(const PixelData& output, const PixelData& input)
{
    if (output.IsInvalid() || input.IsInvalid()) return Placement::Apart;
    const bool haveSameOrder =
        output.SampleLayout() == input.SampleLayout() || (output.IsPlanar() && input.IsPlanar());
    Placement worst = Placement::Apart;
    for (int to = 0; to < output.NumBuffers(); ++to)
        for (int from = 0; from < input.NumBuffers(); ++from)
        {
            Placement placement = GetPlacement(GetExtent(output, to), GetExtent(input, from));
            // Memory shared by different channels is no match even at the same address, so Same
            // turns into Exchanged.
            if (placement != Placement::Apart && (to != from || !haveSameOrder))
                placement = placement == Placement::Same ? Placement::Exchanged : Placement::Shifted;
            worst = std::max(worst, placement);
        }
    return worst;
}

Placement GetPlacement(const VYKBuffer& output, const VYKBuffer& input)
{
    return GetPlacement(*WorkArea(output).GetPixels(output), *WorkArea(input).GetPixels(input));
}

bool CheckInputAndOutput(const PixelData& input, const PixelData& output)
{
    // Validity comes first, because GetPlacement answers Apart for invalid images.
    return CheckPixelDataValidAndSameSpecs(input, output, true) &&
           (GetPlacement(output, input) <= Placement::Same ||
            FailFmt("The output lies over other pixels of the input"));
}

}  // namespace Vyk
