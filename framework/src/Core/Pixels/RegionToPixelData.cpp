/*
 * Copies a rectangle of a tile image into pixel data of the same size and, on request, blanks the
 * places where the image has no valid pixels. Arguments are checked before anything is written.
 * Then the region to copy is built, reduced by the invalid part if that is to be hidden, and
 * copied synchronously through a wrapper around the pixel data.
 */
#include <Vyk/Core/CStyle/VYKTileImage.h>
#include <Vyk/Core/Pixels/PixelDataWrapping.h>
#include <Vyk/Core/Pixels/RegionToPixelData.h>
#include <Vyk/Core/Regions/Region.h>
#include <Vyk/Core/TileImage.h>
#include <Vyk/PixelProcessing/Operations/PixelCopy.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Foundation/Samples/LayoutInfo.h"

namespace Vyk
{

bool CopySubImageToPixelDataOptionallyHideInvalidRegions(const Image* image, const Rect& regionRect,
                                                         PixelData& pixelData, bool hideInvalidRegions)
{
    if (pixelData.IsInvalid()) return FailFmt("{}: Input PixelData instance is invalid !", VYK_FUNCTION);
    if (pixelData.Size() != regionRect.GetSize())
        return FailFmt("{}: regionRect size doesn't match pixelData's size ({} != {})", VYK_FUNCTION,
                       regionRect.GetSize(), pixelData.Size());
    const auto* tileImage = dynamic_cast<const TileImage*>(image);
    if (!tileImage) return FailFmt("{}: Can't convert input Image into a TileImage", VYK_FUNCTION);
    if (MixesInksAndColors(image->GetSampleLayout(), pixelData.SampleLayout()))
        return FailFmt("{}: Cannot copy {} into {}", VYK_FUNCTION, image->GetSampleLayout(),
                       pixelData.SampleLayout());
    // A region cannot hold places far outside.
    if (!regionRect.TestIntersection(Rect::FromSize(image->Size())))
        return !hideInvalidRegions || ip_ipp::ClearPixelData(pixelData);
    Region toCopy(regionRect);
    // A bounding box that differs from the rectangle shows that the region could not take it in
    // full.
    if (toCopy.GetBoundingBox() != regionRect)
        return FailFmt("{}: {} reaches too far for a region.", VYK_FUNCTION, regionRect);
    Region invalid(regionRect), valid;
    tileImage->GetValidPatch(valid);
    invalid.Remove(valid);
    if (hideInvalidRegions && !invalid.IsEmpty())
    {
        // The whole target is cleared, and the copy then overwrites the valid places. Without
        // hideInvalidRegions, toCopy keeps the full rectangle.
        toCopy.Remove(invalid);
        if (!ip_ipp::ClearPixelData(pixelData)) return false;
    }
    VYKImage target = WrapPixelDataInVYKImage(pixelData);
    // The shift moves the corner of the rectangle to (0, 0) of the target: with a corner at (200,
    // 300), image pixel (205, 300) lands at (5, 0).
    return tileImage->GetVYKTileImage()->CopySubImageSync(nullptr, *toCopy.GetVYKPatch(), target,
                                                          {-regionRect.GetX(), -regionRect.GetY()});
}

}  // namespace Vyk
