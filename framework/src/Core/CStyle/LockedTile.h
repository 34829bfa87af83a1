#pragma once

#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/CStyle/VYKTileImage.h>

#include <atomic>
#include <condition_variable>
#include <mutex>

/// A tile and the lock that its users share.
struct VYKTileImage::LockedTile
{
    LockedTile(const Vyk::Size& imageSize, Vyk::SampleType type, Vyk::SampleLayout layout)
        : image(imageSize, type, layout)
    {
    }

    /// Like NoLock, but a purged tile remains until its user unlocks it.
    static constexpr LockMode kUse{4};

    /// Waits until the tile is free for the mode. False when it has yet to be created: then the caller holds
    /// it alone, and has to do so.
    bool Lock(LockMode mode);
    void Unlock(LockMode mode);

    /// Turns the creator's lock into another one without letting go of the tile.
    void Downgrade(LockMode mode);

    VYKImageLocal image;                 ///< as large as the whole image, with memory for the tile's frame
    std::atomic<bool> isCreated{false};  ///< the image has its memory and its first content
    int users = 0;                       ///< who lock the tile or wait for it; changes under tilesMutex_

private:
    static constexpr int kWriter = -1;

    std::mutex mutex_;
    std::condition_variable changed_;
    int state_ = 0;  ///< the number of readers, or kWriter
};
