#include <Vyk/Foundation/KernelProcessing/CPUKernelProcessor.h>

#include "Foundation/KernelProcessing/BlockGrid.h"
#include "Foundation/KernelProcessing/TransferBounds.h"

#include <cstdio>
#include <cstring>

namespace Vyk::Foundation::KernelProcessing
{

namespace
{

constexpr std::uint64_t kTotalMemorySize = 512 * 1024 * 1024;

/// Calls copy(bytes of the buffer, offset in the host's memory, size) for each run, if the rows fit.
template <class Copy>
bool Transfer(const ResourceRef<KernelBuffer>& buffer, const BufferRows& rows, Copy copy)
{
    auto* data = static_cast<std::byte*>(CPUKernelProcessor::GetBufferData(buffer));
    return data && FitInto(rows, buffer->GetSize()) &&
           ForEachRun(rows, [&](std::uint64_t inBuffer, std::uint64_t inHost, std::uint64_t size) {
               copy(data + inBuffer, inHost, size);
               return true;
           });
}

void DumpArgument(const KernelTask::Argument& argument)
{
    const Rect& rect = argument.region.rect;
    switch (argument.kind)
    {
        case KernelTask::kIntArg: std::printf(" INT %d\n", argument.intValue); break;
        case KernelTask::kFloatArg: std::printf(" FLOAT %f\n", argument.floatValue); break;
        case KernelTask::kBufferArg: std::printf(" BUFFER %p\n", static_cast<void*>(argument.buffer)); break;
        case KernelTask::kBufferRectArg:
            std::printf(" BUFFER_RECT row=%d x=%d y=%d width=%d height=%d\n", argument.region.row, rect.X(),
                        rect.Y(), rect.Width(), rect.Height());
            break;
        default: std::printf("?\n");
    }
}

}  // namespace

CPUKernelBuffer* CPUKernelBuffer::Create(std::uint64_t size)
{
    if (size == 0) return nullptr;
    try
    {
        return new CPUKernelBuffer(MemoryBuffer::AllocAligned_throws(size, kAlignment), size);
    }
    catch (const std::exception&)
    {
        return nullptr;
    }
}

void CPUKernelBuffer::Clear() {}

CPUKernelTask* CPUKernelTask::Create() { return new CPUKernelTask; }

CPUKernelProcessor* CPUKernelProcessor::Create(const ICPUKernelProcessorCreationData* creationData)
{
    if (!creationData) return nullptr;
    std::unique_ptr<const ICPUKernelProcessorCreationData> owned(creationData);
    std::unique_ptr<CPUKernelProcessor> processor(new CPUKernelProcessor(owned.release()));
    const bool allStarted =
        std::ranges::all_of(processor->threads_, [](auto& thread) { return thread != nullptr; });
    return allStarted ? processor.release() : nullptr;
}

CPUKernelProcessor::CPUKernelProcessor(const ICPUKernelProcessorCreationData* creationData)
    : KernelProcessor(creationData), host_(*creationData), threads_(std::max(host_.GetThreadCount(), 1))
{
    for (auto& thread : threads_)
        thread.reset(CPUKernelThread::Create(creationData));
}

CPUKernelProcessor::~CPUKernelProcessor() = default;

bool CPUKernelProcessor::Enqueue(KernelTask* task, const KernelTaskList&)
{
    const auto* ownTask = dynamic_cast<const CPUKernelTask*>(task);
    int width = 0, height = 0;
    if (!ownTask || task->HasTooManyArgs() || !host_.GetWorkSize(task, width, height)) return false;

    // A thread gets all of its blocks at once: waking it for each costs more than many kernels take.
    const std::int64_t step = std::ssize(threads_);
    const std::int64_t needed = std::min(step, BlockGrid(width, height).Count());
    bool succeeded = true;
    for (std::int64_t i = 0; i < needed; ++i)
        succeeded &= threads_[i]->HandOver({ownTask, {0, 0, width, height}, i, step});
    for (std::int64_t i = 0; i < needed; ++i)
        succeeded &= threads_[i]->Wait();
    return succeeded;
}

std::uint64_t CPUKernelProcessor::GetTotalMemorySize() const { return kTotalMemorySize; }
KernelTask* CPUKernelProcessor::CreateTask() { return CPUKernelTask::Create(); }
KernelBuffer* CPUKernelProcessor::CreateBuffer(std::uint64_t size) { return CPUKernelBuffer::Create(size); }

bool CPUKernelProcessor::WriteBytes(const void* source, std::uint64_t sourcePitch,
                                    ResourceRef<KernelBuffer> buffer, std::uint64_t offset,
                                    std::uint64_t destinationPitch, std::uint64_t rowLength,
                                    std::uint64_t rowCount)
{
    const auto write = [source](std::byte* bytes, std::uint64_t inHost, std::uint64_t size) {
        std::memcpy(bytes, static_cast<const std::byte*>(source) + inHost, size);
    };
    return source && Transfer(buffer, {offset, destinationPitch, sourcePitch, rowLength, rowCount}, write);
}

bool CPUKernelProcessor::WriteBytes(const void* source, ResourceRef<KernelBuffer> buffer,
                                    std::uint64_t offset, std::uint64_t size)
{
    return CPUKernelProcessor::WriteBytes(source, size, std::move(buffer), offset, size, size, 1);
}

bool CPUKernelProcessor::ReadBytes(void* destination, std::uint64_t destinationPitch,
                                   ResourceRef<KernelBuffer> buffer, std::uint64_t offset,
                                   std::uint64_t sourcePitch, std::uint64_t rowLength, std::uint64_t rowCount)
{
    const auto read = [destination](const std::byte* bytes, std::uint64_t inHost, std::uint64_t size) {
        std::memcpy(static_cast<std::byte*>(destination) + inHost, bytes, size);
    };
    return destination &&
           Transfer(buffer, {offset, sourcePitch, destinationPitch, rowLength, rowCount}, read);
}

bool CPUKernelProcessor::ReadBytes(void* destination, ResourceRef<KernelBuffer> buffer, std::uint64_t offset,
                                   std::uint64_t size)
{
    return CPUKernelProcessor::ReadBytes(destination, size, std::move(buffer), offset, size, size, 1);
}

void* CPUKernelProcessor::GetBufferData(ResourceRef<KernelBuffer> buffer)
{
    const auto* own = dynamic_cast<const CPUKernelBuffer*>(buffer.Get());
    return own ? own->GetData() : nullptr;
}

void CPUKernelProcessor::DumpTask(const KernelTask* task)
{
    if (!task) return;
    std::printf("TASK %p: kernel=%d\n", static_cast<const void*>(task), task->GetKernelID());
    for (int i = 0; i < task->GetNArgs(); ++i)
    {
        std::printf("> arg %d: ", i);
        DumpArgument(task->GetArgs()[i]);
    }
}

}  // namespace Vyk::Foundation::KernelProcessing
