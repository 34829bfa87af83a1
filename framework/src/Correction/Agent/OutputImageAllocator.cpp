/*
 * Lends output images to an algorithm from a small set of slots, so that memory is reused between
 * runs. Allocate picks a slot that is neither being read nor the latest output, and creates the
 * image on first use. SetImageBeingRead names the input of the next step and frees the latest
 * output for reuse unless it is that input. The allocator keeps ownership throughout.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Correction/Agent/OutputImageAllocator.h>

#include "Foundation/Memory/TileMemory.h"

#include <algorithm>

namespace
{

VYKImageInfo DescriptionToAllocate(const VYKImageInfo& info)
{
    if (info.GetNbInterlacingChannels() > 1)
        return {info.GetSize(), info.GetSampleType(), info.GetSampleLayout()};
    return {info.GetSize(), Vyk::GetDefaultSampleType(info.GetChannelBitCount()),
            Vyk::GetDefaultSampleLayout(info.GetNbChannels())};
}

}  // namespace

CorAlgoOutputImageAllocator::CorAlgoOutputImageAllocator(std::shared_ptr<Vyk::TileMemory> pool)
    : pool_(std::move(pool))
{
}

CorAlgoOutputImageAllocator::~CorAlgoOutputImageAllocator() = default;

bool CorAlgoOutputImageAllocator::Allocate(const VYKImageInfo* info, VYKImage*& output)
{
    if (!info) return false;
    // The search must succeed, as its result is dereferenced. At most two images are excluded, so
    // three slots are enough.
    std::unique_ptr<VYKImage>& image = *std::ranges::find_if(images_, [this](const auto& candidate) {
        return !candidate || (candidate.get() != beingRead_ && candidate.get() != lastAllocated_);
    });
    if (!image) image = std::make_unique<VYKImage>();

    const Vyk::TileMemory::Use memory(pool_.get());
    const VYKImageInfo wanted = DescriptionToAllocate(*info);
    if (!VYKImage_Create(image.get(), &wanted, nullptr, "")) return false;  // keeps pixels that fit
    // Reached only on success; after a failure the previous output stays protected and the
    // caller's pointer is unchanged.
    lastAllocated_ = output = image.get();
    return true;
}

bool CorAlgoOutputImageAllocator::Owns(const VYKImage* image) const
{
    // Without the null check, an unused slot would match a null image.
    return image && std::ranges::any_of(images_, [image](const auto& own) { return own.get() == image; });
}

void CorAlgoOutputImageAllocator::SetImageBeingRead(const VYKImage* image)
{
    beingRead_ = image;
    lastAllocated_ = nullptr;
}
