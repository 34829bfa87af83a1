#include "Diagnostics/RegionCopy.h"

#include <Vyk/Core/PixelData.h>
#include <Vyk/Core/VYKImage.h>
#include <Vyk/Core/VYKTileImage.h>
#include <Vyk/PixelProcessing/PixelCopy.h>

#include "Foundation/FrameworkLog.h"

namespace Vyk
{

bool CopyRegion(const VYKTileImage& tiles, const Region& region, const Rect* validRect, SampleLayout layout,
                VYKImage& copy, const char* function)
{
    if (!VYKImage_Create(&copy, tiles.Size(), tiles.GetSampleType(), layout, validRect, ""))
        return FailFmt("{} can't create subimage", function);
    ip_ipp::ClearPixelData(*copy.GetPixelData());
    return tiles.CopySubImage(nullptr, *region.GetVYKPatch(), copy) ||
           FailFmt("{} can't copy subimage", function);
}

}  // namespace Vyk
