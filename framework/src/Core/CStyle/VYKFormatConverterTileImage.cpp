/*
 * Presents a tiled image in another sample type and layout. The base class calls
 * OperationOnCreation when a tile is first locked, and that converts the source's tile of the same
 * number; a created tile isn't converted again until Purge has dropped it. Questions about
 * validity go to the source.
 */
#include <Vyk/Core/CStyle/VYKFormatConverterTileImage.h>
#include <Vyk/Core/CStyle/VYKSimpleTileImage.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/PixelProcessing/Conversion/PixelConversion.h>

#include "Core/CStyle/LockedTile.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"

// The same size and tile size give both images the same tiles, so a tile number can be passed on
// unchanged.
VYKFormatConverterTileImage::VYKFormatConverterTileImage(const VYKSimpleTileImage& source,
                                                         Vyk::SampleType type, Vyk::SampleLayout layout)
    : VYKTileImage(VYKTiler2D(source.Size(), source.TileSize()), type, layout), source_(source)
{
}

VYKFormatConverterTileImage::~VYKFormatConverterTileImage() = default;

void VYKFormatConverterTileImage::GetValidPatch(Vyk::Region& out, const Vyk::Region& within) const
{
    source_.GetValidPatch(out, within);
}

void VYKFormatConverterTileImage::GetValidPatch(Vyk::Region& out) const { source_.GetValidPatch(out); }

void VYKFormatConverterTileImage::GetInvalidPatch(Vyk::Region& out, const Vyk::Region& within) const
{
    source_.GetInvalidPatch(out, within);
}

void VYKFormatConverterTileImage::GetInvalidPatch(Vyk::Region& out) const { source_.GetInvalidPatch(out); }

bool VYKFormatConverterTileImage::OperationOnCreation(std::uint32_t tile,
                                                      const std::shared_ptr<LockedTile>& lockedTile) const
{
    VYKImage* sourceTile = nullptr;
    // With kUse the source tile outlasts a purge, but once created it isn't held back by writers.
    if (!source_.LockImage(tile, LockedTile::kUse, sourceTile))
        return Vyk::FailFmt("{}:{} cannot lock tile", VYK_FUNCTION, __LINE__);
    const auto from = std::as_const(*sourceTile).GetPixelData();
    const auto to = lockedTile->image.GetPixelData();
    const bool isConverted = from && to && Vyk::ConvertPixelData(*from, *to);
    // Unlocks before the outcome is looked at, or a failed conversion would leave the source tile
    // in use.
    if (!source_.UnlockImage(tile, LockedTile::kUse, sourceTile))
        return Vyk::FailFmt("{}:{} cannot unlock tile", VYK_FUNCTION, __LINE__);
    return isConverted || Vyk::FailFmt("{}:{} cannot copy convert tile {}", VYK_FUNCTION, __LINE__, tile);
}
