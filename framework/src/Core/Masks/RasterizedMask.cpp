/*
 * Sets up the image buffer of a rasterized mask and reads LumaX strengths from it. The buffer has
 * the size of the whole image but covers only the bounding box of the region. The choice made in
 * the constructor, a stored strength or one derived from the weight, fixes the channels and must
 * guide each later read.
 */
#include <Vyk/Core/Masks/RasterizedMask.h>

#include "Core/Masks/LumaXStrength.h"
#include "Foundation/Errors/Checks.h"
#include "PixelProcessing/PlaneAddress.h"

namespace Vyk
{

RasterizedMask::RasterizedMask(const Region& region, Size size, NeedsLumaXStrength needsLumaXStrength,
                               float lumaXFactor)
    : region_(region), needsLumaXStrength_(needsLumaXStrength), lumaXFactor_(lumaXFactor)
{
    const Rect maskBoundingBox = region.GetBoundingBox();
    VYK_PRECONDITION(Vyk::Rect::FromSize(size).Includes(maskBoundingBox));
    // The second channel exists only if strengths are stored separately.
    const SampleLayout sampleLayout =
        needsLumaXStrength == NeedsLumaXStrength::Yes ? kSampleLayoutYA_Planar : kSampleLayoutY;
    if (maskBoundingBox.IsValid())
    {
        if (!VYKImage_Create(&buffer_, size, kSampleType32f, sampleLayout, &maskBoundingBox, ""))
            throw std::runtime_error(
                "VYKImage_Create(&buffer, size, kSampleType32f, sampleLayout, &maskBoundingBox) ; condition "
                "failed.");
        return;
    }
    // An empty region has no pixels to create, but the buffer still reports its size, type and
    // layout.
    buffer_.SetSize(size);
    buffer_.SetSampleType(kSampleType32f);
    buffer_.SetSampleLayout(sampleLayout);
    buffer_.SetVirtualFullResRect(maskBoundingBox);
}

float RasterizedMask::LumaXStrength(const Point2D_T<int>& position) const
{
    // This must come before the pixel access, since positions outside the rectangle have no pixel
    // in the buffer.
    if (!buffer_.GetValidRect().Contains(position)) return 0;
    const bool isDerived = needsLumaXStrength_ == NeedsLumaXStrength::No;
    const int channel = isDerived ? kWeightChannel : kLumaXStrengthChannel;
    const SourcePlane plane{buffer_.GetChannelBufferAddress(channel), buffer_.GetRowByteSize()};
    const float value = *plane.GetPixel<float>(position.x, position.y);
    return isDerived ? DeriveLumaXStrength(value, lumaXFactor_) : value;
}

}  // namespace Vyk
