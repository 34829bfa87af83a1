/*
 * Processes corrections on a thread of its own, in the order they are enqueued. freeSlots_ counts
 * the room in the queue and queued_ wakes the thread, while lock_ guards the queue and accepting_.
 * A correction is completed by Run, by Stop or by an Enqueue that refuses it, but stays the
 * caller's to delete.
 */
#include <Vyk/Foundation/KernelProcessing/KernelProcessor.h>
#include <Vyk/Foundation/KernelProcessing/KernelProcessorThread.h>

#include "Foundation/Errors/ExceptionBarrier.h"

#include <algorithm>

namespace Vyk::Foundation::KernelProcessing
{

KernelProcessorThread::KernelProcessorThread(KernelProcessor* processor, int queueCapacity)
    : Thread("Kernel Processor Thread"), processor_(processor)
{
    freeSlots_.Post(std::max(queueCapacity, 1));
    started_ = Start();
    // Nobody would empty the queue, so Enqueue must refuse.
    if (!started_) accepting_ = false;
}

KernelProcessorThread::~KernelProcessorThread()
{
    Stop();
    if (started_) WaitFor();
}

void KernelProcessorThread::Enqueue(KernelCorrection* correction)
{
    if (!correction) return Stop();
    // Waited for without lock_, which Dequeue and Stop need to free a slot.
    freeSlots_.Wait();
    const ScopeLocker locker(lock_);
    if (accepting_)
    {
        queue_.push_back(correction);
        queued_.Post(1);
    }
    else
    {
        // Handed on, so that further callers blocked above wake as well.
        freeSlots_.Post(1);
        correction->SetCompleted(false);
    }
}

void KernelProcessorThread::Stop()
{
    const ScopeLocker locker(lock_);
    if (!std::exchange(accepting_, false)) return;
    for (KernelCorrection* correction : queue_)
    {
        freeSlots_.Post(1);
        correction->SetCompleted(false);
    }

    // The thread ends when it wakes to an empty queue.
    queue_.clear();
    queued_.Post(1);
}

KernelCorrection* KernelProcessorThread::Dequeue()
{
    queued_.Wait();
    const ScopeLocker locker(lock_);
    if (queue_.empty()) return nullptr;
    KernelCorrection* correction = queue_.front();
    queue_.pop_front();
    freeSlots_.Post(1);
    return correction;
}

void KernelProcessorThread::Run()
{
    while (KernelCorrection* correction = Dequeue())
    {
        const auto process = [&] { return correction->Process(processor_.get()); };
        // Nothing may touch the correction after this, as its owner may delete it.
        correction->SetCompleted(CallAndLogExceptions("KernelCorrection::Process", process).value_or(false));
    }
}

void KernelProcessorThread::ReleaseUnused()
{
    if (processor_) processor_->ReleaseUnused();
}

void KernelProcessorThread::Dump(std::string& text) const
{
    if (processor_) processor_->Dump(text);
}

}  // namespace Vyk::Foundation::KernelProcessing
