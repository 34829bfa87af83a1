/*
 * A readers-writer lock that also hands out a tile's creation: until isCreated is set, each mode
 * waits for state_ to be 0 and takes the writer's hold, so after a failed creation the next waiter
 * tries.
 */
#include "Core/CStyle/LockedTile.h"

bool VYKTileImage::LockedTile::Lock(LockMode mode)
{
    std::unique_lock lock(mutex_);
    const auto isFree = [&] {
        if (isCreated && mode >= NoLock) return true;
        return isCreated && mode == Read ? state_ != kWriter : state_ == 0;
    };
    changed_.wait(lock, isFree);
    if (!isCreated || mode == WriteFull || mode == WritePartial)
        state_ = kWriter;
    else if (mode == Read)
        ++state_;
    return isCreated;
}

void VYKTileImage::LockedTile::Unlock(LockMode mode)
{
    {
        const std::lock_guard guard(mutex_);
        // An unlock too many must not leave the tile with a writer who never comes back.
        if (mode == Read && state_ > 0) --state_;
        if (mode == WriteFull || mode == WritePartial) state_ = 0;
    }
    changed_.notify_all();
}

void VYKTileImage::LockedTile::Downgrade(LockMode mode)
{
    if (mode == WriteFull || mode == WritePartial) return;
    {
        const std::lock_guard guard(mutex_);
        // The creator held kWriter, so nobody else is counted: Read leaves 1, the others 0.
        state_ = mode == Read ? 1 : 0;
    }
    changed_.notify_all();
}
