/*
 * Guards the way of the estimate image into the masks. ReadEstimate fetches it from a dictionary
 * and reports problems by a log message and null, while RequireEstimate states the same needs as
 * preconditions on an image passed directly. Both ask for 16-bit signed samples in planar RGB
 * layout and for pixels in all three planes.
 */
#include "Core/Masks/EstimateInput.h"

#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Masks/ConvertedImageData.h>
#include <Vyk/Core/Masks/SharedPointerCast.h>
#include <Vyk/Core/Pixels/PixelDataChecks.h>
#include <Vyk/Foundation/Values/Dictionary.h>

#include "Foundation/Errors/Checks.h"
#include "PixelProcessing/Buffers/Operands.h"

namespace Vyk
{

namespace
{

// The layout is planar, so each of the three planes needs its own buffer.
bool HasPixels(const VYKImage& image)
{
    return image.GetValidRect().IsValid() && image.GetChannelBufferAddress(0) &&
           image.GetChannelBufferAddress(1) && image.GetChannelBufferAddress(2);
}

bool CheckEstimate(const VYKImage& image, const EstimateReader& reader)
{
    const auto& [function, imageName, namesFormats] = reader;
    // Pixels are looked at once type and layout fit, so a wrong format is reported as such.
    if (CheckPixelDataTypesLayouts(image, {kSampleType16s}, {kSampleLayoutRGB_Planar}, true))
        return HasPixels(image) || FailFmt("{} {} image has no pixels.", function, imageName);
    if (!namesFormats) return FailFmt("{} Invalid {} image type or Layout.", function, imageName);
    return FailFmt("{} Invalid {} image type or Layout. expected: {}:{} received: {}:{}", function, imageName,
                   kSampleType16s, kSampleLayoutRGB_Planar, image.GetSampleType(), image.GetSampleLayout());
}

}  // namespace

std::shared_ptr<const ConvertedImageData> ReadEstimate(const Dictionary& dictionary,
                                                       const EstimateReader& reader)
{
    const auto& [function, imageName, namesFormats] = reader;
    bool ok = false;
    // Each test relies on the one before it, and the first that fails gives the single message.
    const auto data = CastAsSharedPtr<ConvertedImageData>(dictionary["ConvertedImageData"], &ok);
    if (!ok)
        LogErrorFmt("{} failed to extract a valid {} image.", function, imageName);
    else if (!data)
        LogErrorFmt("{} Invalid converted image data for {}.", function, imageName);
    else if (!data->image)
        LogErrorFmt("{} IQbQr image pointer is null.", function);
    else if (CheckEstimate(*data->image, reader))
        return data;
    return nullptr;
}

std::shared_ptr<const VYKImage> RequireEstimate(std::shared_ptr<const VYKImage> image)
{
    // The messages quote the conditions.
    const auto& m_inputIQbQrEstimScale = image;
    // The null test has to come first, as the later conditions read from the image.
    VYK_PRECONDITION(m_inputIQbQrEstimScale && "IQbQr image must be non-null");
    VYK_PRECONDITION(m_inputIQbQrEstimScale->GetSampleType() == kSampleType16s &&
                     "IQbQr Image sample type must be 16s");
    VYK_PRECONDITION(m_inputIQbQrEstimScale->GetSampleLayout() == kSampleLayoutRGB_Planar &&
                     "IQbQr Image sample layout must be RGB planar");
    VYK_PRECONDITION(HasPixels(*m_inputIQbQrEstimScale) && "IQbQr image must have pixels");
    if (image->GetRowByteSize() != 0) return image;
    // The masks ask the image for the size of its rows at each pixel.
    const auto sized = std::make_shared<VYKImage>(*image);
    // The row size is set on a copy, so the caller's image object keeps its own value of 0.
    sized->SetRowByteSize(GetRowStep(*image));
    return sized;
}

}  // namespace Vyk
