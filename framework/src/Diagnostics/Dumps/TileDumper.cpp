/*
 * Collects copies of tiles under a key and later joins those of each key into one image to dump.
 * Every way in leads to StoreTile, which does nothing while no selection is set. Flush names each
 * key, asks the selection, builds the image and delivers it as an image or raw, then forgets all
 * tiles. Storing is guarded by a lock, but BuildImage and Flush take none, so call them when no
 * thread stores tiles any more.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Diagnostics/Dumps/DumpManager.h>
#include <Vyk/Diagnostics/Dumps/RawDump.h>
#include <Vyk/Diagnostics/Dumps/TileDumper.h>
#include <Vyk/PixelProcessing/Operations/PixelCopy.h>
#include <Vyk/PixelProcessing/Operations/PixelFill.h>

#include "Foundation/Log/FrameworkLog.h"

#include <algorithm>

namespace Vyk
{

namespace
{

// Any negative phase means pixels without a mosaic; BuildImage tests for that.
constexpr int kNoMosaic = -1;

/// Makes an image of half the size with a plane for each colour of the mosaic. Null where it cannot.
std::unique_ptr<PixelData> SplitMosaic(const PixelData& mosaic, int phase)
{
    // Odd sizes round down: a mosaic of 5 by 4 gives planes of 2 by 2.
    auto planes = std::make_unique<PixelData>(mosaic.SampleType(), kSampleLayoutRGBG_Planar,
                                              mosaic.Width() / 2, mosaic.Height() / 2, "");
    return FillPixelDataFromBayer(*planes, mosaic, static_cast<BayerLayout>(phase)) ? std::move(planes)
                                                                                    : nullptr;
}

}  // namespace

TileDumper::TileDumper() = default;
TileDumper::~TileDumper() = default;

void TileDumper::DumpTile(const PixelData& pixelData, const Rect& rect, const std::string& key,
                          DumpMode dumpMode, int flags)
{
    StoreTile(pixelData, rect, key, kNoMosaic, dumpMode, flags);
}

void TileDumper::DumpInterlacedTile(const PixelData& pixelData, const Rect& rect, const std::string& key,
                                    int phase, DumpMode dumpMode, int flags)
{
    StoreTile(pixelData, rect, key, phase, dumpMode, flags);
}

void TileDumper::DumpTile(const VYKImage& image, const Rect& rect, const std::string& key, DumpMode dumpMode,
                          int flags)
{
    // StoreTile checks this too, but asking here saves fetching the pixels for nothing.
    if (!DumpManager::IsDumpEnabled()) return;
    if (!image.IsVirtualFullRes())
        return StoreTile(*image.GetPixelData(), rect, key, kNoMosaic, dumpMode, flags);

    // The rectangle may reach beyond the image, but its pixels don't.
    const Rect inside = rect.GetIntersection(Rect::FromSize(image.GetSize()));
    // Receives just the clipped part. It is stored with the clipped rectangle, so that size and
    // position fit its pixels.
    VYKBuffer tile;
    if (image.GetClippedSubBuffer(&tile, inside))
        StoreTile(*tile.GetPixelData(), inside, key, kNoMosaic, dumpMode, flags);
    else
        LogErrorFmt("{}:{} : Cannot dump tile for key {}", "Vyk::TileDumper::DumpTile", 69, key);
}

void TileDumper::StoreTile(const PixelData& pixelData, const Rect& rect, const std::string& key, int phase,
                           DumpMode dumpMode, int flags)
{
    // Only asks whether there is any selection. Whether this tile is wanted shows in Flush, where
    // the key gets its name.
    if (!DumpManager::IsDumpEnabled()) return;
    const std::lock_guard lock(mutex_);
    // Mismatches are only logged; the tile is stored all the same.
    const auto warnUnless = [&key](bool same, const char* message) {
        if (!same) LogWarningFmt(message, "Vyk::TileDumper::DumpTile", key);
    };
    warnUnless(pixelData.Size() == rect.GetSize(), "{}: dimension mismatch while dumping tile for key {}");
    // Creates the entry if the key is new. It stays empty if the copy below fails, which is why
    // BuildImage and Flush check for empty lists.
    std::vector<TileEntry>& tiles = tiles_[key];
    if (!tiles.empty())
    {
        // The first tile is the measure, because BuildImage and Flush take sample type, layout,
        // phase, mode and flags from it alone.
        const TileEntry& first = tiles.front();
        warnUnless(first.dumpMode == dumpMode, "{}: dump mode mismatch for key {}");
        warnUnless(first.phase == phase, "{}: dump phase mismatch for key {}");
        warnUnless(first.flags == flags, "{}: flags mismatch for key {}");
        warnUnless(first.pixelData->SampleLayout() == pixelData.SampleLayout(),
                   "{}: sample layout mismatch for key {}");
        warnUnless(first.pixelData->SampleType() == pixelData.SampleType(),
                   "{}: sample type mismatch for key {}");
    }
    // The pixels are copied since they must last until Flush, while the caller may reuse its
    // buffer at once.
    const auto copy =
        std::make_shared<PixelData>(pixelData.SampleType(), pixelData.SampleLayout(), pixelData.Size(), "");
    if (ip_ipp::CopyPixelData(pixelData, *copy))
        tiles.push_back({rect, copy, dumpMode, phase, flags});
    else
        LogErrorFmt("{}: failed copying PixelData", "Vyk::TileDumper::DumpTile");
}

std::unique_ptr<PixelData> TileDumper::BuildImage(const std::string& key) const
{
    const auto fail = [&key](const char* message) {
        return FailFmt<nullptr>(message, "Vyk::TileDumper::BuildImage", key);
    };
    // Uses find, since the method is const and must not add a key.
    const auto found = tiles_.find(key);
    if (found == tiles_.end()) return fail("{}: no data for key {}");
    const std::vector<TileEntry>& tiles = found->second;
    if (tiles.empty()) return fail("{}: empty data map for key {}");

    Rect bounds;
    for (const TileEntry& tile : tiles)
    {
        // A rectangle larger than its tile must not make a huge image.
        const Rect filled(tile.rect.GetTopLeftPoint(), tile.pixelData->Size());
        // Counts only what both the rectangle and the pixels cover: a rectangle of 100 by 100 with
        // a tile of 64 by 64 adds 64 by 64.
        bounds = bounds.GetBoundingRectWith(filled.GetIntersection(tile.rect));
    }
    // Cuts off what lies at negative coordinates.
    bounds.Intersect({0, 0, INT32_MAX, INT32_MAX});
    const TileEntry& first = tiles.front();
    auto image = std::make_unique<PixelData>(first.pixelData->SampleType(), first.pixelData->SampleLayout(),
                                             bounds.GetSize(), "");
    // Tiles need not cover the whole image, so the gaps must hold defined values.
    if (!ip_ipp::ClearPixelData(*image)) return fail("{}: failed filling PixelData for key {}");
    for (const TileEntry& tile : tiles)
        PastePixelData(*image, *tile.pixelData, tile.rect.GetX(), tile.rect.GetY());
    // The mosaic is split only after joining, so the phase applies to the whole image and not to
    // single tiles. The move is needed because a conditional expression would otherwise try to
    // copy the pointer.
    return first.phase < 0 ? std::move(image) : SplitMosaic(*image, first.phase);
}

void TileDumper::Flush(const std::function<std::string(std::string)>& nameFunction,
                       const DumpManager& dumpManager)
{
    for (const auto& [key, tiles] : tiles_)
    {
        if (tiles.empty()) continue;
        const std::string name = nameFunction(key);
        // The selection is matched against the name from `nameFunction`, not against the key.
        if (!DumpManager::IsDumpAllowedFor(name)) continue;
        // Null if building failed. Both ways of delivery below accept that and log an invalid
        // pointer when they reach the dump.
        const std::unique_ptr<PixelData> image = BuildImage(key);
        const int flags = tiles.front().flags;
        switch (tiles.front().dumpMode)
        {
            case DumpMode::Image: dumpManager.DeliverImage(image.get(), name, flags); break;
            case DumpMode::Raw:
                DumpRaw(image.get(), DumpManager::FormatDumpFileName(name, "raw"), flags);
                break;
            default: LogErrorFmt("{}: unexpected dump mode", "Vyk::TileDumper::Flush");
        }
    }
    // Drops all tiles, also those whose names were not selected, so the next round starts empty.
    tiles_.clear();
}

}  // namespace Vyk
