#pragma once

#include <Vyk/Foundation/KernelProcessing/KernelCorrection.h>
#include <Vyk/Foundation/Threads/Semaphore.h>
#include <Vyk/Foundation/Threads/Thread.h>

#include <deque>

namespace Vyk::Foundation::KernelProcessing
{

/// Runs corrections on one processor, one after the other. It owns the processor, but not the corrections.
class VYK_API KernelProcessorThread final : public Thread
{
public:
    /// Starts the thread. A capacity below 1 is 1.
    KernelProcessorThread(KernelProcessor* processor, int queueCapacity);

    /// Stops, and waits for the correction that is running.
    ~KernelProcessorThread() override;

    /// Waits while the queue is full. Null stops the thread: corrections that have not begun, and all that
    /// come later, are completed with false.
    void Enqueue(KernelCorrection* correction);

    KernelProcessor* GetProcessor() { return processor_.get(); }
    const KernelProcessor* GetProcessor() const { return processor_.get(); }
    void ReleaseUnused();
    void Dump(std::string& text) const;

private:
    void Run() override;
    void Stop();

    /// Waits for a correction; null when the thread is to end.
    KernelCorrection* Dequeue();

    std::unique_ptr<KernelProcessor> processor_;
    VYKSemaphore freeSlots_;
    VYKSemaphore queued_;
    bool started_ = false;

    VYKCriticalSection lock_;
    std::deque<KernelCorrection*> queue_;
    bool accepting_ = true;
};

}  // namespace Vyk::Foundation::KernelProcessing
