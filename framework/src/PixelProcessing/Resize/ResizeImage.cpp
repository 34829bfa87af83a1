/*
 * Resizes whole images or rectangles of them with weights that are prepared beforehand.
 * PrepareResizeImageROI stores the sizes and, if they differ, the resampling data; ResizeImageROI
 * checks the images against them and then copies, resizes plane by plane, or takes interlaced
 * pixels apart into temporary planes. ResizeImage does both steps for the valid part of the
 * output. Rectangles are in coordinates of the full images throughout.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Core/Pixels/PixelDataWrapping.h>
#include <Vyk/PixelProcessing/Conversion/PixelConversion.h>
#include <Vyk/PixelProcessing/Operations/PixelCopy.h>
#include <Vyk/PixelProcessing/Resize/ResizeImage.h>

#include "Foundation/Log/FrameworkLog.h"
#include "PixelProcessing/Buffers/Operands.h"
#include "PixelProcessing/Overlap.h"
#include "PixelProcessing/Resize/PreparedResize.h"

#include <algorithm>
#include <optional>

using namespace Vyk;

struct ResizeImagePreparedData
{
    VYKImageInfo input;
    VYKImageInfo output;
    std::shared_ptr<const ResizeWithROIPreparedData> resize;  ///< none for images of the same size
};

namespace
{

/// Pixels are copied from the same rectangle.
bool CopyRect(const VYKImage& input, VYKImage& output, const Rect& rect)
{
    const auto from = input.GetSubPixelData(rect);
    const auto to = output.GetSubPixelData(rect);
    // A rectangle that one of the images cannot provide makes the copy fail before a pixel is
    // written.
    return from && to && ip_ipp::CopyPixelData(*from, *to);
}

bool ResizePlanes(const VYKImage& input, VYKImage& output, const Rect& outputROI,
                  const ResizeWithROIPreparedData& prepared)
{
    // A failure stops at once and leaves the planes before it written. An image without channels
    // counts as a failure too.
    for (int plane = 0; plane < input.GetNbChannels(); ++plane)
        if (!ResizePlane(input.GetSampleType(), GetPlane(input, plane), GetPlane(output, plane),
                         input.GetValidRect(), outputROI, prepared))
            return false;
    return input.GetNbChannels() > 0;
}

/// Resizes planes that hold the interlaced pixels for the time being, a band of rows after the other.
bool ResizeInterlaced(const VYKImage& input, VYKImage& output, const Rect& outputROI,
                      const ResizeWithROIPreparedData& prepared)
{
    constexpr int kBandHeight = 16;
    const SampleLayout planar = GetPlanarSampleLayout(input.GetSampleLayout());
    Rect inputROI;
    // The whole rectangle is tested up front, since the loop dereferences the parts for each band
    // without a test of its own.
    if (planar == kSampleLayoutUnknown || !ComputeResizeInputROI(outputROI, prepared, inputROI) ||
        !input.GetSubPixelData(inputROI) || !output.GetSubPixelData(outputROI))
        return false;
    std::optional<PixelData> inputPlanes;
    // One band of output planes is used again for all bands, which keeps the temporary memory
    // small however tall the rectangle is.
    PixelData outputPlanes(output.GetSampleType(), planar, outputROI.GetWidth(),
                           std::min(kBandHeight, outputROI.GetHeight()), "");
    for (int y = 0; y < outputROI.GetHeight(); y += kBandHeight)
    {
        // The last band takes what is left: a height of 40 gives bands of 16, 16 and 8 rows.
        const Rect band(outputROI.GetX(), outputROI.GetY() + y, outputROI.GetWidth(),
                        std::min(kBandHeight, outputROI.GetHeight() - y));
        if (!ComputeResizeInputROI(band, prepared, inputROI)) return false;
        // Bands can need different numbers of input rows, so the buffer is replaced when it is too
        // low. Its width can stay, as all bands span the same output columns.
        if (!inputPlanes || inputPlanes->Height() < inputROI.GetHeight())
            inputPlanes.emplace(input.GetSampleType(), planar, inputROI.GetSize(), "");
        // The buffers may be taller than this band needs, and the conversions want both sides to
        // have the same size.
        const auto from = inputPlanes->GetSubBuffer(Rect::FromSize(inputROI.GetSize()));
        const auto to = outputPlanes.GetSubBuffer(Rect::FromSize(band.GetSize()));
        if (!from || !to || !ConvertPixelData(*input.GetSubPixelData(inputROI), *from)) return false;
        // The planes hold just a band, but are presented at its place in the full image. The
        // prepared weights go by full coordinates and would pick the wrong rows otherwise.
        VYKImage target = WrapPixelDataInVirtualFullResVYKImage(*to, band);
        if (!ResizePlanes(WrapPixelDataInVirtualFullResVYKImage(*from, inputROI), target, band, prepared) ||
            !ConvertPixelData(*to, *output.GetSubPixelData(band)))
            return false;
    }
    return true;
}

}  // namespace

bool PrepareResizeImageROI(const ImageTools* tools, const VYKImageInfo& input, const VYKImageInfo& output,
                           ImageTools::InterpolationType interpolation,
                           ImageTools::AntialiasingType antialiasing,
                           std::shared_ptr<const ResizeImagePreparedData>& prepared)
{
    auto data = std::make_shared<ResizeImagePreparedData>(input, output);
    // Equal sizes need neither tools nor a known bit depth, and leave resize null, which the other
    // functions take as the sign to copy.
    const bool isReady =
        input.GetSize() == output.GetSize() ||
        (tools && input.GetChannelBitCount() != 0 &&
         PrepareResize(*tools, input.GetSize(), output.GetSize(), interpolation, antialiasing, data->resize));
    // On failure the caller's pointer keeps its former value.
    if (isReady) prepared = std::move(data);
    return isReady;
}

bool ComputeResizeImageInputROI(const Rect& outputROI, const ResizeImagePreparedData& prepared,
                                Rect& inputROI)
{
    if (prepared.resize) return ComputeResizeInputROI(outputROI, *prepared.resize, inputROI);
    // A copy needs exactly the pixels it writes, whereas resampling also reads neighbours.
    inputROI = outputROI;
    return true;
}

bool ResizeImageROI(const VYKImage* input, VYKImage* output, const Rect& outputROI,
                    const ResizeImagePreparedData& prepared)
{
    // Samples are not converted here, so the channels, colours and bit depth must agree.
    if (!HasPixels(input) || !HasPixels(output) || input->GetNbChannels() != output->GetNbChannels() ||
        input->GetNbColors() != output->GetNbColors() ||
        input->GetChannelBitCount() != output->GetChannelBitCount())
        return false;
    // The weights hold for one pair of full sizes and would reach for the wrong pixels with
    // another.
    if (input->GetSize() != prepared.input.GetSize() || output->GetSize() != prepared.output.GetSize())
        return Vyk::FailFmt("{}: Parameters incompatible with prepared parameters.", __func__);
    if (!prepared.resize) return CopyRect(*input, *output, outputROI);
    // An input pixel contributes to several output pixels, so an output that overlaps the input
    // would spoil samples before their last use.
    if (!output->GetValidRect().Includes(outputROI) || !AreApart(*output, *input)) return false;
    const auto resize = IsInterlacedSampleLayout(input->GetSampleLayout()) ? ResizeInterlaced : ResizePlanes;
    return resize(*input, *output, outputROI, *prepared.resize);
}

bool ResizeImage(const ImageTools* tools, const VYKImage* input, VYKImage* output,
                 ImageTools::InterpolationType interpolation, ImageTools::AntialiasingType antialiasing)
{
    if (!tools || !input || !output) return false;
    std::shared_ptr<const ResizeImagePreparedData> prepared;
    if (!PrepareResizeImageROI(tools, *input, *output, interpolation, antialiasing, prepared))
        return Vyk::FailFmt("{}: Failed to prepare resizing data.", __func__);
    // The valid rectangle may be smaller than the output, and then just that part is made.
    return ResizeImageROI(input, output, output->GetValidRect(), *prepared);
}

const Vyk::Resampler* Vyk::FindMixer(const ResizeImagePreparedData& prepared)
{
    // The result is null for a plain copy and for a resampler that does not mix pixels. Otherwise
    // it points into the prepared data, which must stay alive as long as it is used.
    return prepared.resize && prepared.resize->resampler.MixesPixels() ? &prepared.resize->resampler
                                                                       : nullptr;
}
