/*
 * Divides an image into tiles that get memory when first locked, and records which region is
 * valid. LockImage finds or inserts the tile, counts the caller as a user and waits for the tile's
 * own lock; the first one in allocates the tile and fills it through OperationOnCreation.
 * UnlockImage, given the same mode and image, reverses this. tilesMutex_ guards both tile
 * containers and the user counts, the tile's lock guards its pixels, and validityLock_ guards the
 * region and its stamps.
 */
#include <Vyk/Core/CStyle/VYKTileImage.h>
#include <Vyk/Foundation/FeatureToggles.h>

#include "Core/CStyle/LockedTile.h"
#include "Foundation/Errors/Checks.h"
#include "Foundation/Errors/ExceptionBarrier.h"

#include <algorithm>

namespace
{

/// Stamps the updates of all images.
constinit std::atomic<std::uint32_t> updateCounter{0};

std::uint32_t DrawStamp()
{
    // Gives out 0 first. The warning comes with the last value, as the next call starts again at
    // 0.
    const std::uint32_t stamp = updateCounter++;
    if (stamp == UINT32_MAX)
        Vyk::LogWarningFmt(
            "{} - Region update counter will be reset to zero. The behavior after this reset is undefined, "
            "you may observe odd image display!",
            "Vyk::TileImageRegionUpdateIdentifier::AddRect");
    return stamp;
}

}  // namespace

constinit std::atomic<int> VYKTileImage::instancesCount{0};

VYKTileImage::VYKTileImage(const VYKTiler2D& tiler, Vyk::SampleType type, Vyk::SampleLayout layout)
    : tiler_(tiler), type_(type), layout_(layout)
{
    ++instancesCount;
}

VYKTileImage::~VYKTileImage() { --instancesCount; }

bool VYKTileImage::IsValidSampleFormats(Vyk::SampleType type, Vyk::SampleLayout layout)
{
    switch (type)
    {
        case Vyk::kSampleType8u:
        case Vyk::kSampleType16s:
        case Vyk::kSampleType16u:
        case Vyk::kSampleType32f: break;
        default: return false;
    }
    // An interleaved layout is judged by its planar counterpart, so only planar ones need to be
    // listed.
    switch (Vyk::GetPlanarSampleLayout(layout))
    {
        case Vyk::kSampleLayoutY:
        case Vyk::kSampleLayoutYA_Planar:
        case Vyk::kSampleLayoutRGB_Planar:
        case Vyk::kSampleLayoutRGBA_Planar:
        case Vyk::kSampleLayoutBGRA_Planar:
        case Vyk::kSampleLayoutCMYK_Planar: return true;
        default: return false;
    }
}

VYKIndexSet VYKTileImage::GetTiles(const Vyk::Rect& rect) const { return GetTiles(Vyk::FxRect(rect)); }

VYKIndexSet VYKTileImage::GetTiles(const Vyk::FxRect& rect) const { return GetTiles(VYKPatch(rect)); }

VYKIndexSet VYKTileImage::GetTiles(const VYKPatch& patch) const
{
    // Clipping keeps a patch that reaches past the image from yielding tiles that don't exist.
    VYKPatch inside = patch;
    inside.Clip(Bounds());
    return tiler_.GetTileIndices(inside);
}

bool VYKTileImage::LockImage(std::uint32_t tile, LockMode mode, VYKImage*& image) const
{
    return Vyk::FeatureToggles::IsEnabled(Vyk::FeatureToggles::Key::EnableMultiThreadFriendlyAllocation)
               ? AddTileIfNeededAndLock(tile, mode, image)
               : AddTileIfNeededAndLock_Legacy(tile, mode, image);
}

bool VYKTileImage::UnlockImage(std::uint32_t tile, LockMode mode, VYKImage* image) const
{
    std::shared_ptr<LockedTile> lockedTile;
    {
        const std::lock_guard guard(tilesMutex_);
        // Searches by image rather than by number: after a purge, tiles_ may hold a newer tile
        // with the same number, which somebody else has locked.
        const auto purged = std::ranges::find(
            purgedTiles_, image, [](const auto& held) -> const VYKImage* { return &held->image; });
        if (purged != purgedTiles_.end())
        {
            lockedTile = *purged;
            // The shared pointer taken above keeps the tile alive past the erase, so that it can
            // still be unlocked below.
            if (mode != NoLock && --lockedTile->users == 0) purgedTiles_.erase(purged);
        }
        else if (const auto found = tiles_.find(tile); found != tiles_.end())
        {
            lockedTile = found->second;
            // A NoLock caller was already taken off the count in LockOrCreateTile and mustn't be
            // subtracted twice.
            if (lockedTile->users > 0 && mode != NoLock) --lockedTile->users;
            // What could not be created goes with the last who waited for it.
            if (lockedTile->users == 0 && !lockedTile->isCreated) tiles_.erase(found);
        }
    }
    if (!lockedTile) return Vyk::FailFmt("{}: Can't find tile", VYK_FUNCTION);
    lockedTile->Unlock(mode);
    return true;
}

/// The caller holds the mutex. Null when memory runs out.
std::shared_ptr<VYKTileImage::LockedTile> VYKTileImage::FindOrInsertTile(std::uint32_t tile) const
{
    const auto found = tiles_.find(tile);
    if (found != tiles_.end()) return found->second;
    // Both the tile and its map entry need memory; an exception from either becomes null.
    const auto insert = [&] {
        return tiles_.emplace(tile, std::make_shared<LockedTile>(Size(), type_, layout_)).first->second;
    };
    return Vyk::CallAndLogExceptions("VYKTileImage::FindOrInsertTile", insert).value_or(nullptr);
}

bool VYKTileImage::CreateTile(std::uint32_t tile, const std::shared_ptr<LockedTile>& lockedTile,
                              const std::string& caller) const
{
    const auto allocate = [&] {
        // Only the tile's frame gets memory, though the image is described in full size. A number
        // past the last tile counts as a failure.
        const Vyk::Rect frame = GetTile(tile).Frame();
        return tile < TileCount() && lockedTile->image.Create(&frame, "");
    };
    if (!Vyk::CallAndLogExceptions("VYKImage::Create", allocate).value_or(false))
        return Vyk::FailFmt("{}: Failed creating image", caller);
    const auto fill = [&] { return OperationOnCreation(tile, lockedTile); };
    if (!Vyk::CallAndLogExceptions("OperationOnCreation", fill).value_or(false))
        return Vyk::FailFmt("{}: Failed operation on creation", caller);
    // Has to come last: from here on, Lock lets NoLock and kUse through even while the creator
    // still holds the tile.
    lockedTile->isCreated = true;
    return true;
}

/// Creates tiles outside of the mutex, each by the first thread that asks for it.
bool VYKTileImage::AddTileIfNeededAndLock(std::uint32_t tile, LockMode mode, VYKImage*& image) const
{
    std::shared_ptr<LockedTile> lockedTile;
    {
        const std::lock_guard guard(tilesMutex_);
        lockedTile = FindOrInsertTile(tile);
        if (!lockedTile) return Vyk::FailFmt("{}: Failed inserting new LockedImage", VYK_FUNCTION);
        // Counted before waiting, so that a purge in the meantime keeps the tile where UnlockImage
        // can find it.
        ++lockedTile->users;
    }
    return LockOrCreateTile(tile, mode, lockedTile, image);
}

/// Creates tiles one after the other.
bool VYKTileImage::AddTileIfNeededAndLock_Legacy(std::uint32_t tile, LockMode mode, VYKImage*& image) const
{
    std::shared_ptr<LockedTile> lockedTile;
    {
        const std::lock_guard guard(tilesMutex_);
        const bool isNew = !tiles_.contains(tile);
        lockedTile = FindOrInsertTile(tile);
        if (!lockedTile) return Vyk::FailFmt("{}: Failed inserting new LockedImage", VYK_FUNCTION);
        // Runs under tilesMutex_, so other callers that lock tiles of this image wait until it is
        // done. A tile that fails here has no users yet and can be erased at once.
        if (isNew && !CreateTile(tile, lockedTile, VYK_FUNCTION))
        {
            tiles_.erase(tile);
            return false;
        }
        ++lockedTile->users;
    }
    // Another thread may still be creating the tile, when the switch has changed meanwhile.
    return LockOrCreateTile(tile, mode, lockedTile, image);
}

/// The caller counts as a user of the tile.
bool VYKTileImage::LockOrCreateTile(std::uint32_t tile, LockMode mode,
                                    const std::shared_ptr<LockedTile>& lockedTile, VYKImage*& image) const
{
    // False makes this thread the creator, with a writer's hold whatever the mode.
    if (!lockedTile->Lock(mode))
    {
        if (!CreateTile(tile, lockedTile, "VYKTileImage::AddTileIfNeededAndLock"))
        {
            // WriteFull matches the creator's hold, not the mode asked for. Threads still waiting
            // keep the tile from being dropped, and the next of them tries to create it again.
            VYKTileImage::UnlockImage(tile, WriteFull, &lockedTile->image);
            return false;
        }
        lockedTile->Downgrade(mode);
    }
    // Once off the count, the tile can be dropped by a purge, so a NoLock caller may use the image
    // only while no purge can happen.
    if (mode == NoLock)
    {
        // Nobody has to unlock it, so that it would never be purged.
        const std::lock_guard guard(tilesMutex_);
        --lockedTile->users;
    }
    image = &lockedTile->image;
    return true;
}

bool VYKTileImage::LockRect(std::uint32_t tile, const Vyk::Rect& rect, LockMode mode, VYKImage*& image) const
{
    return LockImage(tile, GetModeForRect(tile, rect, mode), image);
}

bool VYKTileImage::UnlockRect(std::uint32_t tile, const Vyk::Rect& rect, LockMode mode, VYKImage* image) const
{
    // Needs the rectangle and mode that were given to LockRect, to arrive at the same lock mode.
    return UnlockImage(tile, GetModeForRect(tile, rect, mode), image);
}

VYKTileImage::LockMode VYKTileImage::GetModeForRect(std::uint32_t tile, const Vyk::Rect& rect,
                                                    LockMode mode) const
{
    // A write that doesn't cover the whole frame is only partial: for a frame of 256 x 256, a
    // rectangle of 100 x 256 turns WriteFull into WritePartial.
    return mode == WriteFull && rect != GetTile(tile).Frame() ? WritePartial : mode;
}

void VYKTileImage::LockingImage_throws(std::uint32_t tile, LockMode mode,
                                       const std::function<void(VYKImage&)>& function) const
{
    // kUse counts as a user, so that a purge can't delete the image while the function runs.
    if (mode == NoLock) mode = LockedTile::kUse;
    VYKImage* image = nullptr;
    VYK_CONDITION(LockImage(tile, mode, image));
    const auto unlock = [&](const VYKTileImage*) {
        if (!UnlockImage(tile, mode, image))
            Vyk::LogErrorFmt("{} - Failed unlocking image",
                             "VYKTileImage::LockingImage_throws::<lambda_1>::operator ()");
    };
    // A scope guard, not an owner: the deleter only unlocks, also when the function throws. It's
    // set up after the lock has succeeded, as there's nothing to unlock before.
    const std::unique_ptr<const VYKTileImage, decltype(unlock)> lock(this, unlock);
    VYK_CONDITION(image != nullptr);
    function(*image);
}

void VYKTileImage::Purge()
{
    const std::lock_guard guard(tilesMutex_);
    // Left by a NoLock during the last purge.
    std::erase_if(purgedTiles_, [](const auto& lockedTile) { return lockedTile->users == 0; });
    // Tiles in use move aside until their last user unlocks them; the next LockImage of the same
    // number creates a new tile.
    for (const auto& [tile, lockedTile] : tiles_)
        if (lockedTile->users > 0) purgedTiles_.push_back(lockedTile);
    tiles_.clear();
}

void VYKTileImage::Validate(const Vyk::Rect& rect)
{
    const ScopeLocker lock(validityLock_);
    if (rect.IsValid()) updates_.push_back({rect, DrawStamp()});
    validRegion_.Add(rect);
}

void VYKTileImage::Validate(const Vyk::Region& region)
{
    const ScopeLocker lock(validityLock_);
    for (unsigned i = 0; i < region.Size(); ++i)
        updates_.push_back({region.GetRect(i), DrawStamp()});
    validRegion_.Add(region);
}

void VYKTileImage::Validate() { Validate(Bounds()); }

void VYKTileImage::Invalidate(const Vyk::Region& region)
{
    const ScopeLocker lock(validityLock_);
    // The stamps of earlier updates stay; the overload without a region clears them too.
    validRegion_.Remove(region);
}

void VYKTileImage::Invalidate()
{
    const ScopeLocker lock(validityLock_);
    updates_.clear();
    validRegion_.Clear();
}

void VYKTileImage::GetValidPatch(Vyk::Region& out) const
{
    const ScopeLocker lock(validityLock_);
    out = validRegion_;
}

void VYKTileImage::GetValidPatch(Vyk::Region& out, const Vyk::Region& within) const
{
    // Clipped in a local region, so that out and within may be the same object.
    Vyk::Region valid;
    GetValidPatch(valid);
    valid.Clip(within);
    out = std::move(valid);
}

void VYKTileImage::GetInvalidPatch(Vyk::Region& out) const
{
    Vyk::Region invalid(Bounds());
    const ScopeLocker lock(validityLock_);
    invalid.Remove(validRegion_);
    out = std::move(invalid);
}

void VYKTileImage::GetInvalidPatch(Vyk::Region& out, const Vyk::Region& within) const
{
    Vyk::Region invalid;
    GetInvalidPatch(invalid);
    invalid.Clip(within);
    out = std::move(invalid);
}

template <class Meets>
int VYKTileImage::GetLatestUpdate(Meets&& meets) const
{
    const ScopeLocker lock(validityLock_);
    // Returned when no recorded update meets the region; the first stamp, 0, is already greater.
    int latest = -1;
    for (const Update& update : updates_)
    {
        const int stamp = static_cast<int>(update.stamp);
        if (stamp > latest && meets(update.rect)) latest = stamp;
    }
    return latest;
}

int VYKTileImage::GetLatestUpdateForRegion(const Vyk::Rect& rect) const
{
    return GetLatestUpdate([&](const Vyk::Rect& updated) { return updated.TestIntersection(rect); });
}

int VYKTileImage::GetLatestUpdateForRegion(const Vyk::Region& region) const
{
    return GetLatestUpdate([&](const Vyk::Rect& updated) { return region.IntersectsWith(updated); });
}
