#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <new>
#include <vector>

namespace Vyk
{

// Memory for pixels and all else that grows with a photograph. All but small blocks come from the system
// itself, in large pages, and leave the host's heap alone.

constexpr std::uint64_t kLargePageSize = 2 * 1024 * 1024;

/// Memory of any content; null when there is none.
void* TakeMemory(std::uint64_t size) noexcept;

/// Any thread may do so, also after the framework has ended. A part is kept for the next images.
void ReturnMemory(void* memory, std::uint64_t size) noexcept;

/// The same, returned with its last owner.
std::shared_ptr<unsigned char> TakeSharedMemory(std::uint64_t size);

/// Fills it with zeros, which take no memory where whole large pages are cleared.
void ClearMemory(void* memory, std::uint64_t size) noexcept;

/// Whether returned memory is kept for the next images. If not, what was kept goes back to the system.
void KeepReturnedMemory(bool keeps);

template <class T>
struct LargeAllocator
{
    using value_type = T;

    T* allocate(std::size_t count)
    {
        void* const memory = count <= PTRDIFF_MAX / sizeof(T) ? TakeMemory(count * sizeof(T)) : nullptr;
        return memory ? static_cast<T*>(memory) : throw std::bad_alloc();
    }
    void deallocate(T* memory, std::size_t count) { ReturnMemory(memory, count * sizeof(T)); }

    template <class U>
    void construct(U* element)
    {
        ::new (element) U;
    }

    bool operator==(const LargeAllocator&) const = default;
};

/// Its new elements have any value, unless one is given.
template <class T>
using LargeVector = std::vector<T, LargeAllocator<T>>;

}  // namespace Vyk
