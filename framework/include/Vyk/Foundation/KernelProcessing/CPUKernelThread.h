#pragma once

#include <Vyk/Foundation/Memory/MemoryBuffer.h>
#include <Vyk/Foundation/Threads/Semaphore.h>
#include <Vyk/Foundation/Threads/Thread.h>

#include <vector>

namespace Vyk::Foundation::KernelProcessing
{

class CPUKernelTask;
class ICPUKernelProcessorCreationData;

/// A piece of a task's work area: at most 1024 columns and 64 rows.
struct ThreadBlock
{
    int x;
    int y;
    int width;
    int height;
};

/// Runs blocks for a CPUKernelProcessor. One thread at a time enqueues and waits.
class VYK_API CPUKernelThread final : public Thread
{
public:
    /// The caller owns the thread, and keeps the creation data alive for it.
    static CPUKernelThread* Create(const ICPUKernelProcessorCreationData* creationData);
    ~CPUKernelThread() override;

    /// Waits for the block before; when that one failed, this one is not run and the result is false.
    bool Enqueue(const ThreadBlock& block, const CPUKernelTask* task);

    /// The result of the pending block; true when there is none.
    bool Wait();

    /// Scratch memory for the kernel that runs on this thread: 4096 bytes, aligned to 256.
    void* AcquireLocalBuffer();
    void ReleaseLocalBuffer(void* buffer);

    bool IsSSEEnabled() const;

private:
    friend class CPUKernelProcessor;

    /// The area's blocks first, first + step and so on; without a step, the area as one block.
    struct Work
    {
        const CPUKernelTask* task = nullptr;  // null stops the thread
        ThreadBlock area = {};
        std::int64_t first = 0;
        std::int64_t step = 0;
    };

    explicit CPUKernelThread(const ICPUKernelProcessorCreationData* creationData);
    bool HandOver(const Work& work);
    void Run() override;
    bool RunWork();
    bool RunBlock(const ThreadBlock& block);

    const ICPUKernelProcessorCreationData* creationData_;
    std::vector<MemoryBuffer> localBuffers_;
    std::vector<void*> freeLocalBuffers_;

    // The semaphores pass the work to the thread and the result back.
    Work work_;
    bool result_ = false;
    VYKSemaphore start_;
    VYKSemaphore done_;
    bool busy_ = false;
    bool started_ = false;
};

}  // namespace Vyk::Foundation::KernelProcessing
