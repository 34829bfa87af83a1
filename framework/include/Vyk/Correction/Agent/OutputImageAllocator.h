#pragma once

#include <Vyk/Foundation/Export.h>

#include <array>
#include <memory>

class VYKImage;
class VYKImageInfo;

namespace Vyk
{
class TileMemory;
}

/// Lends the algorithms of a chain two images in turn, so that each reads what the one before it wrote.
class VYK_API CorAlgoOutputImageAllocator
{
public:
    /// Takes the pixels from the pool, if there is one.
    explicit CorAlgoOutputImageAllocator(std::shared_ptr<Vyk::TileMemory> pool = nullptr);
    CorAlgoOutputImageAllocator(const CorAlgoOutputImageAllocator&) = delete;
    CorAlgoOutputImageAllocator& operator=(const CorAlgoOutputImageAllocator&) = delete;
    virtual ~CorAlgoOutputImageAllocator();

    /// A whole frame, whose pixels are not cleared. A planar one has the default sample type of its depth and
    /// the default layout of its number of planes: ask the image, not the description.
    bool Allocate(const VYKImageInfo* info, VYKImage*& output);
    bool Owns(const VYKImage* image) const;

    /// Begins the turn of an algorithm that reads this image, which is then never handed out.
    void SetImageBeingRead(const VYKImage* image);

private:
    std::shared_ptr<Vyk::TileMemory> pool_;

    /// The third exists only for an algorithm that asks for two while it reads one.
    std::array<std::unique_ptr<VYKImage>, 3> images_;
    const VYKImage* beingRead_ = nullptr;
    const VYKImage* lastAllocated_ = nullptr;
};
