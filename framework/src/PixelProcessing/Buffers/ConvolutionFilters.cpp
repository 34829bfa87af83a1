/*
 * Convolves planar images with one kernel, with a chain of kernels, or repeatedly with the same
 * one. Chains alternate between the output and a temporary buffer so that the last pass lands in
 * the output. The iterating functions copy the previous result to the temporary buffer, filter it
 * back into the output, mirror the borders and, for the conditional variants, keep the larger or
 * smaller sample. Image functions run the buffer functions plane by plane and reuse a single
 * temporary plane for all of them.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/PixelProcessing/Buffers/ConvolutionFilters.h>
#include <Vyk/PixelProcessing/Filters/Convolution.h>
#include <Vyk/PixelProcessing/ImageTools/ImageTools.h>
#include <Vyk/PixelProcessing/Operations/PixelBorders.h>

#include "PixelProcessing/Buffers/Operands.h"
#include "PixelProcessing/Overlap.h"

using namespace Vyk;

namespace
{

/// Whether the other buffer can take the convolved input.
bool Fits(const VYKBuffer* other, const VYKBuffer* input)
{
    // The sample types are compared as the tools see them, and only 8-bit unsigned and 16-bit
    // signed planes are accepted.
    if (!Covers(other, input) || IsInterlaced(*input)) return false;
    const SampleType type = GetToolsType(*input);
    return (type == kSampleType8u || type == kSampleType16s) && GetToolsType(*other) == type;
}

// Compares only the start addresses of the first planes; AreApart is used where buffers must not
// overlap at all.
bool BeginTogether(const VYKBuffer& a, const VYKBuffer& b)
{
    return a.GetChannelBufferAddress(0) == b.GetChannelBufferAddress(0);
}

/// The area of the input in a buffer that fits it. Such views can be copied into each other.
VYKBuffer GetView(const VYKBuffer& buffer, const VYKBuffer& input)
{
    VYKBuffer view = WorkArea(input).GetView(buffer);
    // Fits compares only the tools' types, so the view takes over the input's exact sample type
    // for views of different buffers to agree.
    view.SetSampleType(input.GetSampleType());
    return view;
}

bool CopyArea(const VYKBuffer& input, VYKBuffer& output)
{
    const VYKBuffer from = GetView(input, input);
    VYKBuffer to = GetView(output, input);
    return CopyPixels(&from, &to);
}

/// Whether the first plane of the temporary buffer can serve between all planes of the others.
bool FitsBetween(const VYKBuffer* temp, const VYKBuffer& input, const VYKBuffer& output)
{
    // The temporary plane is rewritten for each plane in turn, so it must not touch planes still
    // to be read or already finished.
    if (!Fits(temp, &input)) return false;
    const VYKBuffer plane = GetView(*temp, input);
    return AreApart(plane, input) && AreApart(plane, output);
}

/// Calls filter(input plane, output plane) for the planes in the mask, and copies the others.
template <class Filter>
bool FilterPlanes(const VYKImage* input, VYKImage* output, int planeMask, const Filter& filter)
{
    return Fits(output, input) && ForEachChannelBuffer(
                                      [&](int plane, const VYKBuffer* from, VYKBuffer* to) {
                                          // Bit n stands for plane n: a mask of 5 filters planes 0
                                          // and 2 and copies plane 1.
                                          return planeMask >> plane & 1 ? filter(from, to)
                                                                        : CopyArea(*from, *to);
                                      },
                                      input, output);
}

/// What a pass keeps of the new sample and the one before it.
enum class Keep
{
    New,
    Larger,
    Smaller,
};

template <class T>
bool Combine(const ImageTools& tools,
             bool (ImageTools::*operation)(const T*, const T*, T*, int, int, int, int, int) const,
             const VYKBuffer& before, VYKBuffer& after)
{
    const WorkArea area(before);
    const auto from = area.Read<T>(before);
    const auto to = area.Write<T>(after);
    // The newer samples are both the first operand and the target, so the result replaces them in
    // place while the older ones stay unchanged.
    return (tools.*operation)(to.first, from.first, to.first, area.width, area.height, to.step, from.step,
                              to.step);
}

bool Select(const ImageTools& tools, Keep keep, const VYKBuffer& before, VYKBuffer& after)
{
    // The filtered samples are already in place, so there is nothing to combine.
    if (keep == Keep::New) return true;
    const bool larger = keep == Keep::Larger;
    if (HaveDepth(8, &before))
        return Combine(tools, larger ? &ImageTools::Max2Buffers8u : &ImageTools::Min2Buffers8u, before,
                       after);
    return Combine(tools, larger ? &ImageTools::Max2Buffers16s : &ImageTools::Min2Buffers16s, before, after);
}

// Runs all passes on one plane. Input, temporary and output buffers must have matching shapes, and
// the input is only read. If a pass fails, the output may already hold the result of earlier ones.
bool IterateBuffer(const ImageTools* tools, const VYKBuffer* input, VYKBuffer* temp, VYKBuffer* output,
                   const VYKConvolutionKernel* kernel, int iterations, Keep keep)
{
    if (!tools || !kernel || iterations < 1 || !Matches(output, input) || !Matches(temp, input) ||
        !Fits(output, input) || !Fits(temp, input) || BeginTogether(*output, *input))
        return false;
    // The views name the same memory as temp and output, restricted to the input's area, so
    // copying into temp also fills before.
    VYKBuffer before = GetView(*temp, *input), after = GetView(*output, *input);
    if (!AreApart(before, GetView(*input, *input)) || !AreApart(before, after)) return false;
    // Half the kernel on each side is rebuilt by mirroring. A kernel 5 wide gives 2 columns per
    // side, so the area must be at least 5 wide to leave an inner sample.
    const int columns = kernel->width / 2, rows = kernel->height / 2;
    if (2 * columns >= after.GetWidth() || 2 * rows >= after.GetHeight()) return false;  // nothing to mirror
    const std::unique_ptr<PixelData> pixels = after.GetPixelData();
    // The order matters: the previous result must be saved before filtering overwrites it, and
    // borders are mirrored before Select, so border samples are compared as well. The first pass
    // takes the input, later ones the output of the pass before.
    for (int pass = 0; pass < iterations; ++pass)
        if (!(pass == 0 ? CopyArea(*input, *temp) : CopyPixels(&after, &before)) ||
            !ConvolutionFilterBuffer(tools, &before, &after, kernel) ||
            !ExtendPixelData(*pixels, *pixels, columns, columns, rows, rows,
                             BordersManagementMode::mirrorBorder) ||
            !Select(*tools, keep, before, after))
            return false;
    return true;
}

bool IterateImage(const ImageTools* tools, const VYKImage* input, VYKBuffer* temp, VYKImage* output,
                  const VYKConvolutionKernel* kernel, int iterations, Keep keep)
{
    if (!input || !output || input->GetNbChannels() != output->GetNbChannels()) return false;
    // An image without channels succeeds before the buffers are examined.
    if (input->GetNbChannels() == 0) return true;
    if (!Fits(output, input) || !FitsBetween(temp, *input, *output)) return false;
    const auto iterate = [&](int, const VYKBuffer* from, VYKBuffer* to) {
        return IterateBuffer(tools, from, temp, to, kernel, iterations, keep);
    };
    // Each plane finishes all its iterations before the next one starts, which is why one
    // temporary plane is enough.
    return ForEachChannelBuffer(iterate, input, output);
}

}  // namespace

bool ConvolutionFilterBuffer(const ImageTools* tools, const VYKBuffer* input, VYKBuffer* output,
                             const ConvolutionKernel& kernel)
{
    if (!tools || !Fits(output, input)) return false;
    const WorkArea area(*input);
    // The member pointer fixes the sample type, so one body serves both depths.
    const auto convolve = [&]<class T>(bool (ImageTools::*operation)(const T*, T*, int, int, const int*, int,
                                                                     int, int, int, int, int, int) const) {
        const auto from = area.Read<T>(*input);
        const auto to = area.Write<T>(*output);
        return (tools->*operation)(from.first, to.first, area.width, area.height, kernel.values, kernel.width,
                                   kernel.height, kernel.divisor, kernel.anchorX, kernel.anchorY, from.step,
                                   to.step);
    };
    return HaveDepth(8, input) ? convolve.operator()<std::uint8_t>(&ImageTools::ConvolutionFilter8u)
                               : convolve.operator()<std::int16_t>(&ImageTools::ConvolutionFilter16s);
}

bool ConvolutionFilterBuffer(const ImageTools* tools, const VYKBuffer* input, VYKBuffer* output,
                             const VYKConvolutionKernel* kernel)
{
    // Filtering in place is refused, even when a missing kernel would only lead to a copy.
    if (!tools || !Covers(output, input) || BeginTogether(*output, *input)) return false;
    // A kernel without values means no filtering, so within a chain such a pass just hands its
    // samples on.
    if (!kernel || !kernel->values) return CopyPixels(input, output);
    return ConvolutionFilterBuffer(tools, input, output,
                                   ConvolutionKernel{kernel->width, kernel->height, kernel->anchorX,
                                                     kernel->anchorY, kernel->divisor, kernel->values});
}

bool ConvolutionFilterExBuffer(const ImageTools* tools, const VYKBuffer* input, VYKBuffer* output,
                               VYKBuffer* temp, const VYKConvolutionKernel* kernels, unsigned int count)
{
    // An empty chain is a plain copy and needs neither tools nor a temporary buffer.
    if (!kernels || count == 0) return CopyPixels(input, output);
    if (!tools || !Fits(output, input)) return false;
    // The passes take turns, so that the last one writes the output.
    VYKBuffer source = GetView(*input, *input), targets[2] = {GetView(*output, *input), {}};
    const bool isInPlace = !AreApart(source, targets[0]);
    // A single pass between separate buffers writes the output directly, so temp is looked at only
    // in the other cases.
    if (isInPlace || count > 1)
    {
        if (!Fits(temp, input)) return false;
        targets[1] = GetView(*temp, *input);
        if (!AreApart(targets[1], source) || !AreApart(targets[1], targets[0])) return false;
    }
    // With an odd number of passes the first one writes the output, which here is also its source.
    // The input is therefore moved to the temporary buffer first. With an even number the first
    // pass writes there anyway.
    if (isInPlace && count % 2 != 0)
    {
        if (!CopyPixels(&source, &targets[1])) return false;
        source = targets[1];
    }
    for (unsigned int pass = 0; pass < count; ++pass)
    {
        // Counting back from the end makes the last index 0, the output: three passes write
        // output, temporary and output.
        VYKBuffer& target = targets[(count - 1 - pass) % 2];
        if (!ConvolutionFilterBuffer(tools, &source, &target, &kernels[pass])) return false;
        // Only the view is assigned, no samples, so the next pass reads what this one wrote.
        source = target;
    }
    return true;
}

bool ConvolutionFilterImage(const ImageTools* tools, const VYKImage* input, VYKImage* output,
                            const VYKConvolutionKernel* kernel, int planeMask)
{
    // Without a kernel or selected planes the image is copied, and then input and output may be
    // the same object as far as this function is concerned.
    if (!kernel || planeMask == 0) return CopyPixels(input, output);
    return tools && input != output &&
           FilterPlanes(input, output, planeMask, [&](const VYKBuffer* from, VYKBuffer* to) {
               return ConvolutionFilterBuffer(tools, from, to, kernel);
           });
}

bool ConvolutionFilterExImage(const ImageTools* tools, const VYKImage* input, VYKImage* output,
                              VYKBuffer* temp, const VYKConvolutionKernel* kernels, unsigned int count,
                              int planeMask)
{
    if (!kernels || count == 0 || planeMask == 0) return CopyPixels(input, output);
    // The temporary buffer is checked against all planes up front, but only when it is needed: for
    // several kernels or when input and output overlap.
    if (!tools || !Fits(output, input) ||
        (temp && (count > 1 || !AreApart(*input, *output)) && !FitsBetween(temp, *input, *output)))
        return false;
    return FilterPlanes(input, output, planeMask, [&](const VYKBuffer* from, VYKBuffer* to) {
        return ConvolutionFilterExBuffer(tools, from, to, temp, kernels, count);
    });
}

// Each pass replaces the samples by their filtered values.
bool ConvolutionIterBuffer(const ImageTools* tools, const VYKBuffer* input, VYKBuffer* temp,
                           VYKBuffer* output, const VYKConvolutionKernel* kernel, int iterations)
{
    return IterateBuffer(tools, input, temp, output, kernel, iterations, Keep::New);
}

// A sample is replaced only by a larger filtered value: with 100 before and 90 after filtering, it
// stays 100. The output thus never falls below the input.
bool ConvolutionCondMaxBuffer(const ImageTools* tools, const VYKBuffer* input, VYKBuffer* temp,
                              VYKBuffer* output, const VYKConvolutionKernel* kernel, int iterations)
{
    return IterateBuffer(tools, input, temp, output, kernel, iterations, Keep::Larger);
}

// The counterpart for smaller values: with 100 before and 90 after filtering, 90 is kept, and the
// output never rises above the input.
bool ConvolutionCondMinBuffer(const ImageTools* tools, const VYKBuffer* input, VYKBuffer* temp,
                              VYKBuffer* output, const VYKConvolutionKernel* kernel, int iterations)
{
    return IterateBuffer(tools, input, temp, output, kernel, iterations, Keep::Smaller);
}

// Temp is a single plane that must lie apart from all planes of both images.
bool ConvolutionIterImage(const ImageTools* tools, const VYKImage* input, VYKBuffer* temp, VYKImage* output,
                          const VYKConvolutionKernel* kernel, int iterations)
{
    return IterateImage(tools, input, temp, output, kernel, iterations, Keep::New);
}

bool ConvolutionCondMaxImage(const ImageTools* tools, const VYKImage* input, VYKBuffer* temp,
                             VYKImage* output, const VYKConvolutionKernel* kernel, int iterations)
{
    return IterateImage(tools, input, temp, output, kernel, iterations, Keep::Larger);
}

bool ConvolutionCondMinImage(const ImageTools* tools, const VYKImage* input, VYKBuffer* temp,
                             VYKImage* output, const VYKConvolutionKernel* kernel, int iterations)
{
    return IterateImage(tools, input, temp, output, kernel, iterations, Keep::Smaller);
}
