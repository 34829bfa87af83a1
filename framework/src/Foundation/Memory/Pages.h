#pragma once

#include <cstdint>
#include <memory>
#include <vector>

// Advice for the system about the pages of a large block.

namespace Vyk
{

/// Memory of any content, which std::free takes back; null when there is none. Large blocks get large pages.
void* AllocateBlock(std::uint64_t size);

/// The same, freed with its last owner.
std::shared_ptr<unsigned char> AllocateSharedBlock(std::uint64_t size);

/// The heap gives freed memory back to the system at once until a large block was freed, such as a plane of a
/// photograph. Images of a megapixel then cost hundreds of times as much. So this frees such a block.
void KeepFreedMemory();

/// Large pages spare most of the faults that filling a block costs.
void AskForLargePages(void* block, std::uint64_t size);

template <class T>
void ResizeInLargePages(std::vector<T>& buffer, std::size_t size)
{
    buffer.reserve(size);
    AskForLargePages(buffer.data(), size * sizeof(T));
    buffer.resize(size);
}

/// For a block whose content is no longer needed. The heap may keep the pages of a freed one.
void ReleasePages(void* block, std::uint64_t size);

}  // namespace Vyk
