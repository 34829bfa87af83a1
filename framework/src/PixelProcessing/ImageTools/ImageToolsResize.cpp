/*
 * Resizes a region of one image into a region of another in three steps that share a prepared
 * object. A caller first prepares for the full sizes and the two modes, then may ask which input
 * region an output region needs, and finally resizes with the same sizes and modes. The methods
 * for the three sample types differ only in the type they pass on; the checks before the work are
 * in Resize.
 */
#include "Foundation/Log/FrameworkLog.h"
#include "PixelProcessing/Placement.h"
#include "PixelProcessing/Resize/PreparedResize.h"

using namespace Vyk;

namespace
{

/// A resize with all that was said when it was prepared.
bool Resize(SampleType type, const SourcePlane& source, const TargetPlane& target, const Size& input,
            const Size& output, const Rect& inputROI, const Rect& outputROI,
            ImageTools::InterpolationType interpolation, ImageTools::AntialiasingType antialiasing,
            const ResizeWithROIPreparedData* prepared)
{
    // Bytes per sample, needed because the planes are untyped and addressed in bytes.
    const int sampleSize = GetNumBitsOfSampleType(type) / 8;
    // Describes a region by its first byte, sample size, extent and row stride. The column is
    // widened before the multiplication so that the byte offset is not limited to an int.
    const auto getExtent = [sampleSize](const auto& plane, const Rect& rect) {
        return PlaneExtent{
            plane.template GetPixel<std::byte>(std::ptrdiff_t{rect.GetX()} * sampleSize, rect.GetY()),
            sampleSize, rect.GetWidth(), rect.GetHeight(), plane.rowStride};
    };
    // Compares only the two regions and not the whole planes, so what lies outside them does not
    // matter here. This failure returns without a message, and it comes before the prepared data
    // is looked at.
    if (!AreApart(getExtent(target, outputROI), getExtent(source, inputROI))) return false;
    // The prepared data fits only the sizes and modes it was made for, so all four must match; a
    // null pointer takes the failing path as well. The regions are not compared, so one prepared
    // object can serve several regions, for example the tiles of one output. The sample type is
    // not compared either.
    if (prepared && prepared->input == input && prepared->output == output &&
        prepared->interpolation == interpolation && prepared->antialiasing == antialiasing)
        return ResizePlane(type, source, target, inputROI, outputROI, *prepared);
    return FailFmt("{}: Parameters incompatible with prepared parameters.",
                   "`anonymous-namespace'::ResizeWithROI");
}

/// Rows follow each other without gaps when no step is given.
template <class T, class Void>
PlaneAddress<Void> Locate(Void* first, int step, int width)
{
    // A step of 0 or less counts as not given: a row of 100 floats then takes 400 bytes. The width
    // is widened first so that the product is formed in ptrdiff_t.
    return {first, step > 0 ? step : std::ptrdiff_t{width} * static_cast<std::ptrdiff_t>(sizeof(T))};
}

}  // namespace

bool ImageTools::PrepareResizeWithROI8u(int inputWidth, int inputHeight, int outputWidth, int outputHeight,
                                        InterpolationType interpolation, AntialiasingType antialiasing,
                                        std::shared_ptr<const ResizeWithROIPreparedData>& prepared) const
{
    // The sizes are those of the whole images, not of a region. ResizeWithROI8u compares them with
    // its own arguments later, so both calls must pass the same ones.
    return PrepareResize(*this, {inputWidth, inputHeight}, {outputWidth, outputHeight}, interpolation,
                         antialiasing, prepared);
}

bool ImageTools::ComputeResizeInputROI8u(const Rect& outputROI, const ResizeWithROIPreparedData& prepared,
                                         Rect& inputROI) const
{
    // Call this after preparing: it derives from the prepared data which input region belongs to
    // outputROI, and the result can be passed to ResizeWithROI8u as inputROI.
    return ComputeResizeInputROI(outputROI, prepared, inputROI);
}

bool ImageTools::ResizeWithROI8u(const std::uint8_t* src, std::uint8_t* dst, int inputWidth, int inputHeight,
                                 int outputWidth, int outputHeight, const Rect& inputROI,
                                 const Rect& outputROI, InterpolationType interpolation,
                                 AntialiasingType antialiasing, int srcStep, int dstStep,
                                 const ResizeWithROIPreparedData* prepared) const
{
    // src and dst point to the first sample of the whole images, and the regions are offsets
    // within them. That is why a missing step is derived from the full widths and not from those
    // of the regions.
    return Resize(kSampleType8u, Locate<std::uint8_t, const void>(src, srcStep, inputWidth),
                  Locate<std::uint8_t, void>(dst, dstStep, outputWidth), {inputWidth, inputHeight},
                  {outputWidth, outputHeight}, inputROI, outputROI, interpolation, antialiasing, prepared);
}

bool ImageTools::PrepareResizeWithROI16s(int inputWidth, int inputHeight, int outputWidth, int outputHeight,
                                         InterpolationType interpolation, AntialiasingType antialiasing,
                                         std::shared_ptr<const ResizeWithROIPreparedData>& prepared) const
{
    // Passes the same arguments to PrepareResize as the 8-bit method; the sample type plays no
    // part until the resize itself.
    return PrepareResize(*this, {inputWidth, inputHeight}, {outputWidth, outputHeight}, interpolation,
                         antialiasing, prepared);
}

bool ImageTools::ComputeResizeInputROI16s(const Rect& outputROI, const ResizeWithROIPreparedData& prepared,
                                          Rect& inputROI) const
{
    return ComputeResizeInputROI(outputROI, prepared, inputROI);
}

bool ImageTools::ResizeWithROI16s(const std::int16_t* src, std::int16_t* dst, int inputWidth, int inputHeight,
                                  int outputWidth, int outputHeight, const Rect& inputROI,
                                  const Rect& outputROI, InterpolationType interpolation,
                                  AntialiasingType antialiasing, int srcStep, int dstStep,
                                  const ResizeWithROIPreparedData* prepared) const
{
    // The steps are in bytes for 16-bit samples too, so a row of 100 samples without gaps has a
    // step of 200.
    return Resize(kSampleType16s, Locate<std::int16_t, const void>(src, srcStep, inputWidth),
                  Locate<std::int16_t, void>(dst, dstStep, outputWidth), {inputWidth, inputHeight},
                  {outputWidth, outputHeight}, inputROI, outputROI, interpolation, antialiasing, prepared);
}

bool ImageTools::PrepareResizeWithROI32f(int inputWidth, int inputHeight, int outputWidth, int outputHeight,
                                         InterpolationType interpolation, AntialiasingType antialiasing,
                                         std::shared_ptr<const ResizeWithROIPreparedData>& prepared) const
{
    return PrepareResize(*this, {inputWidth, inputHeight}, {outputWidth, outputHeight}, interpolation,
                         antialiasing, prepared);
}

bool ImageTools::ComputeResizeInputROI32f(const Rect& outputROI, const ResizeWithROIPreparedData& prepared,
                                          Rect& inputROI) const
{
    // Fills only inputROI; the prepared data is const and can be used again for the next region.
    return ComputeResizeInputROI(outputROI, prepared, inputROI);
}

bool ImageTools::ResizeWithROI32f(const float* src, float* dst, int inputWidth, int inputHeight,
                                  int outputWidth, int outputHeight, const Rect& inputROI,
                                  const Rect& outputROI, InterpolationType interpolation,
                                  AntialiasingType antialiasing, int srcStep, int dstStep,
                                  const ResizeWithROIPreparedData* prepared) const
{
    // The sample type and the template arguments of Locate have to agree: the first sets how
    // samples are read, the second the size of a row without a step.
    return Resize(kSampleType32f, Locate<float, const void>(src, srcStep, inputWidth),
                  Locate<float, void>(dst, dstStep, outputWidth), {inputWidth, inputHeight},
                  {outputWidth, outputHeight}, inputROI, outputROI, interpolation, antialiasing, prepared);
}
