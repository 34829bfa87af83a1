/*
 * Copies a region of a tiled image into a newly created one and answers false if creating or
 * copying fails.
 */
#include "Diagnostics/RegionCopy.h"

#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/CStyle/VYKTileImage.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/PixelProcessing/Operations/PixelCopy.h>

#include "Foundation/Log/FrameworkLog.h"

namespace Vyk
{

bool CopyRegion(const VYKTileImage& tiles, const Region& region, const Rect* validRect, SampleLayout layout,
                VYKImage& copy, const char* function)
{
    if (!VYKImage_Create(&copy, tiles.Size(), tiles.GetSampleType(), layout, validRect, ""))
        return FailFmt("{} can't create subimage", function);
    // Must come before the copy, which fills the region alone and leaves other pixels as they are.
    ip_ipp::ClearPixelData(*copy.GetPixelData());
    return tiles.CopySubImage(nullptr, *region.GetVYKPatch(), copy) ||
           FailFmt("{} can't copy subimage", function);
}

}  // namespace Vyk
