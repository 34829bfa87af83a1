/*
 * Runs kernel work on a thread of its own, one piece at a time. HandOver stores the work and posts
 * start_; Run does it, stores result_ and posts done_, and Wait takes the result. These two
 * semaphores alone order the access to work_ and result_, so the caller must leave both alone
 * between the posts.
 */
#include <Vyk/Foundation/KernelProcessing/CPUKernelProcessor.h>
#include <Vyk/Foundation/KernelProcessing/CPUKernelThread.h>

#include "Foundation/Errors/ExceptionBarrier.h"
#include "Foundation/KernelProcessing/BlockGrid.h"
#include "Foundation/Log/FrameworkLog.h"

namespace Vyk::Foundation::KernelProcessing
{

namespace
{

constexpr std::uint64_t kLocalBufferSize = 4096;

}  // namespace

CPUKernelThread* CPUKernelThread::Create(const ICPUKernelProcessorCreationData* creationData)
{
    if (!creationData) return nullptr;
    std::unique_ptr<CPUKernelThread> thread(new CPUKernelThread(creationData));
    return thread->started_ ? thread.release() : nullptr;
}

CPUKernelThread::CPUKernelThread(const ICPUKernelProcessorCreationData* creationData)
    : creationData_(creationData)
{
    started_ = Start();
}

CPUKernelThread::~CPUKernelThread()
{
    if (!started_) return;
    Wait();
    // Empty work has a null task, which ends the loop in Run. The Wait above takes a failed last
    // result, which would otherwise make HandOver refuse to send it.
    if (!HandOver({})) LogErrorFmt("Failed to wait end of CPUKernelThread");
    WaitFor();
}

bool CPUKernelThread::Enqueue(const ThreadBlock& block, const CPUKernelTask* task)
{
    return task && HandOver({task, block});
}

bool CPUKernelThread::HandOver(const Work& work)
{
    // A failure of earlier work surfaces here and the new work is not started; busy_ is then
    // clear, so a second try goes through.
    if (!Wait()) return false;
    work_ = work;
    busy_ = start_.Post(1);
    return busy_;
}

bool CPUKernelThread::Wait() { return !std::exchange(busy_, false) || (done_.Wait() && result_); }

void CPUKernelThread::Run()
{
    while (start_.Wait() && work_.task)
    {
        result_ = RunWork();
        done_.Post(1);
    }
}

bool CPUKernelThread::RunWork()
{
    // Step 0 runs the area as one block. Otherwise the thread takes every step-th block of the
    // grid: first 1 and step 4 give 1, 5, 9.
    if (work_.step == 0) return RunBlock(work_.area);
    const BlockGrid grid(work_.area.width, work_.area.height);
    bool succeeded = true;
    for (std::int64_t index = work_.first; index < grid.Count(); index += work_.step)
        succeeded &= RunBlock(grid[index]);
    return succeeded;
}

bool CPUKernelThread::RunBlock(const ThreadBlock& block)
{
    return CallAndLogExceptions("RunKernel",
                                [&] { return creationData_->RunKernel(this, block, *work_.task); })
        .value_or(false);
}

void* CPUKernelThread::AcquireLocalBuffer()
{
    if (freeLocalBuffers_.empty())
        return localBuffers_
            .emplace_back(MemoryBuffer::AllocAligned_throws(kLocalBufferSize, CPUKernelBuffer::kAlignment))
            .GetBuffer();
    // localBuffers_ owns the memory; the free list only lends its pointers out again.
    void* buffer = freeLocalBuffers_.back();
    freeLocalBuffers_.pop_back();
    return buffer;
}

void CPUKernelThread::ReleaseLocalBuffer(void* buffer)
{
    if (buffer) freeLocalBuffers_.push_back(buffer);
}

bool CPUKernelThread::IsSSEEnabled() const { return creationData_->IsSSEEnabled(); }

}  // namespace Vyk::Foundation::KernelProcessing
