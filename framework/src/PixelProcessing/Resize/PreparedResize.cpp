/*
 * Prepares and runs the resize of single planes. PrepareResize picks a kernel by the kind of
 * implementation, the sizes and the modes asked for, and puts a Resampler built from it into
 * constant shared data. ComputeResizeInputROI then tells which input a part of the output needs,
 * and ResizePlane checks that the caller's input region covers that need before the Resampler does
 * the work.
 */
#include "PixelProcessing/Resize/PreparedResize.h"

#include "Foundation/Log/FrameworkLog.h"

namespace Vyk
{

namespace
{

using Antialiasing = ImageTools::AntialiasingType;
using Interpolation = ImageTools::InterpolationType;

constexpr int kSizeError = -6;

/// The numbers name the place, whatever the file.
bool Refuse(const char* message, const char* function, int place)
{
    return FailFmt(message, function, place, kSizeError);
}

struct Filter
{
    ResamplingKernel kernel;
    bool antialiasing;
};

// Area is taken only if both sides shrink: 100 x 100 to 50 x 100 follows the interpolation even
// with antialiasing asked for. Antialiasing is dropped in all those other cases.
Filter ChoosePortableFilter(const Size& input, const Size& output, Interpolation interpolation,
                            Antialiasing antialiasing)
{
    const bool isReduction = output.GetWidth() < input.GetWidth() && output.GetHeight() < input.GetHeight();
    if (antialiasing == Antialiasing::Antialiasing && isReduction) return {ResamplingKernel::Area, true};
    switch (interpolation)
    {
        case Interpolation::Nearest: return {ResamplingKernel::Nearest, false};
        case Interpolation::Cubic: return {ResamplingKernel::Cubic, false};
        default: return {ResamplingKernel::Linear, false};
    }
}

bool IsAntialiased(Antialiasing antialiasing)
{
    if (antialiasing != Antialiasing::None && antialiasing != Antialiasing::Antialiasing)
        LogWarningFmt("{}: unexpected antialiasing mode, falling back to no antialiasing ({})",
                      "`anonymous-namespace'::GetIppAntialiasingType", static_cast<int>(antialiasing));
    return antialiasing == Antialiasing::Antialiasing;
}

/// Images that are smaller than a kernel take the next smaller one.
Filter ChooseIppFilter(const Size& input, Interpolation interpolation, Antialiasing antialiasing)
{
    const bool isAntialiased = IsAntialiased(antialiasing);
    const int side = input.Min();
    // The limits on size come before the kernel asked for, so the order counts: an input with a
    // side of 3 gets Linear where Cubic was wanted, one with a side of 1 gets Nearest.
    if (interpolation == Interpolation::Nearest || side < 2) return {ResamplingKernel::Nearest, false};
    if (interpolation == Interpolation::Linear || side < 4) return {ResamplingKernel::Linear, isAntialiased};
    if (interpolation == Interpolation::Cubic) return {ResamplingKernel::SmoothCubic, isAntialiased};
    return {ResamplingKernel::Nearest, false};
}

}  // namespace

bool PrepareResize(const ImageTools& tools, const Size& input, const Size& output,
                   Interpolation interpolation, Antialiasing antialiasing,
                   std::shared_ptr<const ResizeWithROIPreparedData>& prepared)
{
    const bool isPortable = tools.GetImplementationType() == ImageTools::ImplementationType::Portable;
    // The weights divide one length by the other, so both must be at least 1. A refusal here
    // leaves prepared as it was.
    if (input.Min() < 1 || output.Min() < 1)
        return Refuse(isPortable ? "Cannot prepare resize from or to empty surface"
                                 : "{}:{}: ippiResizeGetSize failure ({})",
                      "`anonymous-namespace'::PrepareResizeWithROI", 1406);
    const Filter filter = isPortable ? ChoosePortableFilter(input, output, interpolation, antialiasing)
                                     : ChooseIppFilter(input, interpolation, antialiasing);
    prepared = std::make_shared<const ResizeWithROIPreparedData>(
        ResizeWithROIPreparedData{input, output, interpolation, antialiasing,
                                  Resampler(input, output, filter.kernel, filter.antialiasing)});
    return true;
}

bool ComputeResizeInputROI(const Rect& outputROI, const ResizeWithROIPreparedData& prepared, Rect& inputROI)
{
    Rect region = outputROI;
    if (!region.Clip(Rect::FromSize(prepared.output)))
        return Refuse("{}:{}: ResizeGetSrcRoi failure ({})", "`anonymous-namespace'::ComputeResizeInputROI",
                      1492);
    // The whole output gets the whole input, even where less is read: Nearest from 4 columns to 2
    // reads columns 0 and 2, so its own region would stop after column 2.
    inputROI = region.GetSize() == prepared.output ? Rect::FromSize(prepared.input)
                                                   : prepared.resampler.GetInputRegion(region);
    return true;
}

bool ResizePlane(SampleType type, const SourcePlane& source, const TargetPlane& target, const Rect& inputROI,
                 const Rect& outputROI, const ResizeWithROIPreparedData& prepared)
{
    if (!source.first || !target.first) return false;
    // Nothing is clipped here. GetInputRegion uses the edges of the region as indices into its
    // tables, so they must lie inside the output.
    if (outputROI.IsEmpty() || !Rect::FromSize(prepared.output).Includes(outputROI))
        return Refuse("{}:{}: ResizeGetSrcRoi failure ({})", "`anonymous-namespace'::ResizeWithROI", 1605);
    // The Resampler makes no range checks of its own. An input region larger than needed passes.
    if (!inputROI.Includes(prepared.resampler.GetInputRegion(outputROI)))
        return Refuse("{}:{}: Requested source ROI not included in provided input ROI",
                      "`anonymous-namespace'::ResizeWithROI", 1613);
    prepared.resampler.Resize(type, source, target, outputROI);
    return true;
}

}  // namespace Vyk
