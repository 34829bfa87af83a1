/*
 * Picks extremes across planes or buffers: the largest or smallest sample at each place over all
 * planes of an image, the largest level of a whole image, and the smaller of two 8-bit buffers.
 * The functions for all planes pass a comparison through Select, which checks the operands and the
 * type, to SelectPlanes, which works row by row. The level of an image is found plane by plane
 * with MaxPixelsBuffer and keeps its packed form.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/PixelProcessing/Buffers/PixelStatistics.h>
#include <Vyk/PixelProcessing/Buffers/PlaneExtremes.h>
#include <Vyk/PixelProcessing/ImageTools/ImageTools.h>

#include "Foundation/Samples/SampleDispatch.h"
#include "PixelProcessing/Buffers/Operands.h"
#include "PixelProcessing/SampleNumber.h"

#include <functional>

using namespace Vyk;

namespace
{

/// The first two planes are read before a row of the output is written, so it may lie in them.
template <class T, class IsBetter>
bool SelectPlanes(const VYKImage& input, VYKImage& output, IsBetter isBetter)
{
    // ToNumber serves the comparison only; the chosen sample itself is stored. Since a and b are
    // copies, best may be the same variable as a.
    const auto select = [=](T a, T b, T& best) { best = isBetter(ToNumber(b), ToNumber(a)) ? b : a; };
    const WorkArea area(input);
    const int last = input.GetNbChannels() - 1;
    const PlaneExtent written = area.Write<T>(output).GetExtent(area.width, area.height);
    // From the third plane on, a row is read after the same output row has been written, so those
    // planes must lie fully apart from the output.
    for (int plane = 0; plane <= last; ++plane)
        if (GetPlacement(written, area.Read<T>(input, plane).GetExtent(area.width, area.height)) >
            (plane < 2 ? Placement::Behind : Placement::Apart))
            return false;
    for (int y = 0; y < area.height; ++y)
    {
        const auto from = [&](int plane) { return area.Read<T>(input, plane).GetRow(y, area.width); };
        T* const to = area.Write<T>(output).GetRow(y, area.width);
        // An image with one plane passes it twice here, which makes a plain copy. With samples 5,
        // 9 and 7 and the largest wanted, this step stores 9 and the loop below keeps it.
        ApplyToRow(area.width, select, from(0), from(std::min(last, 1)), to);
        for (int plane = 2; plane <= last; ++plane)
            ApplyToRow(
                area.width, [=](T sample, T& best) { select(best, sample, best); }, from(plane), to);
    }
    return true;
}

template <class IsBetter>
bool Select(const ImageTools* tools, const VYKImage* input, VYKImage* output, IsBetter isBetter)
{
    if (!tools || !input || !HaveDepth(input->GetChannelBitCount(), output)) return false;
    // An image without planes but with a size counts as done, and the output is not touched.
    if (input->GetNbChannels() == 0) return input->GetSize().Min() > 0;
    return Covers(output, input) && SwitchOnType(input->GetSampleType(), [&]<class T>() {
               return SelectPlanes<T>(*input, *output, isBetter);
           });
}

}  // namespace

bool MaxAllBuffersImage(const ImageTools* tools, const VYKImage* input, VYKImage* output)
{
    // A null input passes the depth test, as HaveDepth is false for it, and is then refused by
    // Select.
    return !HaveDepth(32, input) && Select(tools, input, output, std::greater());
}

bool MinAllBuffersImage(const ImageTools* tools, const VYKImage* input, VYKImage* output)
{
    return Select(tools, input, output, std::less());
}

bool MaxPixelsImage(const ImageTools* tools, const VYKImage* input, VYKPixelGeneric* max)
{
    // Packed levels have the order of their samples.
    VYKPixelGeneric largest = 0;
    const auto search = [&](int, const VYKBuffer* plane) {
        VYKPixelGeneric level = 0;
        if (!MaxPixelsBuffer(tools, plane, &level)) return false;
        largest = std::max(largest, level);
        return true;
    };
    if (!max || !ForEachChannelBuffer(search, input)) return false;
    *max = largest;
    return true;
}

bool MaxPixelsImage16s(const ImageTools* tools, const VYKImage* input, std::int16_t* max)
{
    if (!max) return false;
    VYKPixelGeneric level = 0;
    // The shift undoes the packing of 16-bit levels: 0x07D007D0 >> 17 is 1000. If the search
    // fails, level is still 0, so the caller gets 0 along with false.
    const bool isFound = HaveDepth(16, input) && MaxPixelsImage(tools, input, &level);
    *max = static_cast<std::int16_t>(level >> 17);
    return isFound;
}

bool MinBuffer8u(const ImageTools* tools, const VYKBuffer* a, const VYKBuffer* b, VYKBuffer* output)
{
    if (!tools) return false;
    // The minimum of a buffer with itself is its content. This way needs an output of the same
    // size, while the one below also takes a larger output.
    if (a == b) return CopyPixels(b, output);
    if (!HaveDepth(8, a, b, output) || !Matches(b, a) || !Covers(output, a)) return false;
    const WorkArea area(*a);
    const auto first = area.Read<std::uint8_t>(*a), second = area.Read<std::uint8_t>(*b);
    const auto target = area.Write<std::uint8_t>(*output);
    return tools->Min2Buffers8u(first.first, second.first, target.first, area.width, area.height, first.step,
                                second.step, target.step);
}
