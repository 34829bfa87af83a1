/*
 * Tells whether all samples of an image, or of a region of a tiled image, are zero. The return
 * value says whether the check could be made, and the answer itself is in black. Tiled images are
 * first copied into one ordinary image, and all variants end in the check on pixel data.
 */
#include <Vyk/Core/CStyle/VYKTileImage.h>
#include <Vyk/Core/Regions/Region.h>
#include <Vyk/Core/TileImage.h>
#include <Vyk/Diagnostics/Comparison/BlackImage.h>

#include "Diagnostics/RegionCopy.h"
#include "Foundation/Log/FrameworkLog.h"
#include "PixelProcessing/PixelRows.h"

namespace Vyk
{

namespace
{

constexpr const char* kName = "Vyk::IsImageBlack";

template <class T>
bool HoldsOnlyZeros(const PixelData& pixels)
{
    return ForEachRow<T>(
        [](int, int, std::span<const T> row) {
            // Collecting the bits of the whole row avoids a branch per sample; the result is zero
            // exactly when each sample is.
            T bits = 0;
            for (const T sample : row)
                bits |= sample;
            return bits == 0;
        },
        pixels);
}

}  // namespace

bool IsImageBlack(const PixelData& pixels, bool& black)
{
    switch (pixels.SampleType())
    {
        case kSampleType8u: black = HoldsOnlyZeros<std::uint8_t>(pixels); return true;
        // Signed samples can be read as unsigned, since zero is the one value without any bit set
        // in both types.
        case kSampleType16s:
        case kSampleType16u: black = HoldsOnlyZeros<std::uint16_t>(pixels); return true;
        // Here black is left unset, so callers must look at the return value first.
        default: return FailFmt("{} : unsupported image sample type.", kName);
    }
}

bool IsImageBlack(const VYKImage& image, bool& black) { return IsImageBlack(*image.GetPixelData(), black); }

bool IsImageBlack(const TileImage& image, const Region& region, bool& black)
{
    const VYKTileImage& tiles = *image.GetVYKTileImage();
    // Limits the copy to the part of the region that the tiles cover.
    const Rect bounds = region.GetBoundingBox().GetIntersection(tiles.Bounds());
    VYKImageLocal copy;
    return CopyRegion(tiles, region, &bounds, tiles.GetSampleLayout(), copy, kName) &&
           IsImageBlack(copy, black);
}

bool IsImageBlack(const TileImage& image, bool& black)
{
    return IsImageBlack(image, image.GetVYKTileImage()->Bounds(), black);
}

}  // namespace Vyk
