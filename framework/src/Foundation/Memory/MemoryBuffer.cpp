/*
 * Creates aligned buffers by asking for more bytes than needed and moving the start up to the
 * alignment. Memory comes from the current TileMemory if it can give some, else from
 * TakeSharedMemory or the AllocationManager, as the feature toggles say. A failure is logged with
 * its call stack and thrown as std::runtime_error.
 */
#include <Vyk/Foundation/Crash/CallStack.h>
#include <Vyk/Foundation/FeatureToggles.h>
#include <Vyk/Foundation/Memory/MemoryBuffer.h>

#include "Foundation/Errors/Checks.h"
#include "Foundation/Log/FileLog.h"
#include "Foundation/Memory/AllocationManager.h"
#include "Foundation/Memory/LargeMemory.h"
#include "Foundation/Memory/TileMemory.h"

namespace Vyk
{

namespace
{

std::shared_ptr<unsigned char> Allocate(std::uint64_t size)
{
    TileMemory* const tiles = TileMemory::Current();
    std::shared_ptr<unsigned char> block = tiles ? tiles->Allocate(size) : nullptr;
    if (block) return block;  // else in the usual way, which asks for less room

    using enum FeatureToggles::Key;
    if (!FeatureToggles::IsEnabled(EnableMultiThreadFriendlyAllocation)) return TakeSharedMemory(size);
    return AllocationManager::Instance().Allocate(size, FeatureToggles::IsEnabled(EnableAllocationRecycling));
}

[[noreturn]] void ThrowAllocationFailure(std::uint64_t count)
{
    FileLogScope::MissMemory();
    const std::string message = fmt::format("{}: failed to allocate buffer of size {}",
                                            "Vyk::MemoryBuffer::AllocAligned_throws", count);
    LogErrorFmt("{}. Current callstack:\n{}", message, FormatStack(GetCurrentCallStack(), "  "));
    throw std::runtime_error(message);
}

}  // namespace

MemoryBuffer MemoryBuffer::AllocAligned_throws(std::uint64_t count, std::uint64_t bufferAlignment)
{
    // The mask for the misalignment below works only for powers of two.
    VYK_CONDITION(Vyk::IsPowerOf2(bufferAlignment));
    VYK_CONDITION(count > 0);

    const std::uint64_t size = count + bufferAlignment - 1;
    // Unsigned addition wraps around, so a sum below count shows that it didn't fit into 64 bits.
    const bool overflows = size < count;
    std::shared_ptr<unsigned char> owner = overflows ? nullptr : Allocate(size);
    if (!owner) ThrowAllocationFailure(count);

    const auto misalignment = reinterpret_cast<std::uintptr_t>(owner.get()) & (bufferAlignment - 1);
    // With count 100 and alignment 64, size is 163. If the block starts 16 past a multiple of 64,
    // the buffer begins 48 bytes in and ends at 148, within the block.
    unsigned char* buffer = owner.get() + (misalignment == 0 ? 0 : bufferAlignment - misalignment);
    return MemoryBuffer(std::move(owner), buffer, size);
}

}  // namespace Vyk
