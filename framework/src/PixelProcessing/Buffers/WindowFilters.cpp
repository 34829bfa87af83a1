/*
 * Runs one of five window filters of ImageTools over a single buffer or over each channel buffer
 * of an image. The named functions only fix the filter type. Those for buffers call
 * ApplyFilterBuffer directly, and those for images reach it through FilterImage, once for a pair
 * of channel buffers. The checks of the operands and the choice by sample type therefore stand in
 * one place, and false means either refused operands or a filter call that failed.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/PixelProcessing/Buffers/WindowFilters.h>

#include "PixelProcessing/Buffers/Operands.h"

using namespace Vyk;
using enum ImageTools::FilterType;

namespace
{

// The channel index is ignored, as each channel gets the same filter type and size. A null tools
// pointer is passed on and refused in ApplyFilterBuffer.
bool FilterImage(const ImageTools* tools, const VYKImage* input, VYKImage* output,
                 ImageTools::FilterType type, int size)
{
    return ForEachChannelBuffer([&](int, const VYKBuffer* from,
                                    VYKBuffer* to) { return ApplyFilterBuffer(tools, from, to, type, size); },
                                input, output);
}

}  // namespace

bool ApplyFilterBuffer(const ImageTools* tools, const VYKBuffer* input, VYKBuffer* output,
                       ImageTools::FilterType type, int size)
{
    // One sample type T serves both pointers below, so the two buffers must agree in their tools
    // type. The size is not checked here but goes to the filter as given.
    if (!tools || !Covers(output, input) || IsInterlaced(*input) ||
        GetToolsType(*output) != GetToolsType(*input))
        return false;
    const WorkArea area(*input);
    // T is deduced from the member function passed in, so the pixels are read as just the type
    // that function takes. The steps of input and output are passed separately and may differ.
    const auto filter = [&]<class T>(bool (ImageTools::*apply)(ImageTools::FilterType, const T*, T*, int, int,
                                                               int, int, int) const) {
        const auto from = area.Read<T>(*input);
        const auto to = area.Write<T>(*output);
        return (tools->*apply)(type, from.first, to.first, area.width, area.height, size, from.step, to.step);
    };
    // Another sample type ends in false before any pixel is accessed.
    switch (GetToolsType(*input))
    {
        case kSampleType8u: return filter(&ImageTools::ApplyFilter8u);
        case kSampleType16s: return filter(&ImageTools::ApplyFilter16s);
        case kSampleType32f: return filter(&ImageTools::ApplyFilter32f);
        default: return false;
    }
}

bool MinFilterBuffer(const ImageTools* tools, const VYKBuffer* input, VYKBuffer* output, int size)
{
    return ApplyFilterBuffer(tools, input, output, Min, size);
}

bool MaxFilterBuffer(const ImageTools* tools, const VYKBuffer* input, VYKBuffer* output, int size)
{
    return ApplyFilterBuffer(tools, input, output, Max, size);
}

bool MeanFilterBuffer(const ImageTools* tools, const VYKBuffer* input, VYKBuffer* output, int size)
{
    return ApplyFilterBuffer(tools, input, output, Mean, size);
}

bool GradientFilterBuffer(const ImageTools* tools, const VYKBuffer* input, VYKBuffer* output, int size)
{
    return ApplyFilterBuffer(tools, input, output, Gradient, size);
}

bool MedianFilterBuffer(const ImageTools* tools, const VYKBuffer* input, VYKBuffer* output, int size)
{
    return ApplyFilterBuffer(tools, input, output, Median, size);
}

bool MinFilterImage(const ImageTools* tools, const VYKImage* input, VYKImage* output, int size)
{
    return FilterImage(tools, input, output, Min, size);
}

bool MaxFilterImage(const ImageTools* tools, const VYKImage* input, VYKImage* output, int size)
{
    return FilterImage(tools, input, output, Max, size);
}

bool MeanFilterImage(const ImageTools* tools, const VYKImage* input, VYKImage* output, int size)
{
    return FilterImage(tools, input, output, Mean, size);
}

bool GradientFilterImage(const ImageTools* tools, const VYKImage* input, VYKImage* output, int size)
{
    return FilterImage(tools, input, output, Gradient, size);
}

bool MedianFilterImage(const ImageTools* tools, const VYKImage* input, VYKImage* output, int size)
{
    return FilterImage(tools, input, output, Median, size);
}
