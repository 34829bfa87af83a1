/*
 * Measures memory copy throughput in units of 1e9 bytes per second, with reading and writing both
 * counted. The CPU figure is the best round over growing numbers of threads, each copying inside
 * its own block; the OpenCL figure comes from the profiled time of a single buffer copy on the
 * device.
 */
#include <Vyk/Foundation/KernelProcessing/DevicePerformance.h>
#include <Vyk/Foundation/KernelProcessing/OpenCL/Library.h>
#include <Vyk/Foundation/KernelProcessing/OpenCL/MemoryObject.h>
#include <Vyk/Foundation/Memory/MemoryBuffer.h>
#include <Vyk/Foundation/Threads/Semaphore.h>
#include <Vyk/Foundation/Threads/Thread.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Platform/OpenClApi.h"

#include <algorithm>
#include <atomic>
#include <cstring>
#include <span>

namespace Vyk::Foundation::KernelProcessing
{

namespace
{

constexpr std::size_t kCopySize = 64 * 1024 * 1024;
constexpr int kCopiesPerRound = 10;

double Throughput(double secondsPerCopy)
{
    // A copy of 67108864 bytes in 0.01 s gives 2e-9 * 67108864 / 0.01, about 13.4. Times under a
    // nanosecond give 0 instead of a huge or infinite figure.
    return secondsPerCopy < 1e-9 ? 0.0 : 2e-9 * kCopySize / secondsPerCopy;
}

/// Written to, so that no page fault is timed.
MemoryBuffer ZeroedBlock(std::size_t size)
{
    MemoryBuffer block = MemoryBuffer::AllocAligned_throws(size, 32);
    std::memset(block.GetBuffer(), 0, size);
    return block;
}

// Copies one half of its block onto the other, kCopiesPerRound times per BeginRound. The thread
// may start in the constructor because the members are built by then and no class can derive from
// this one.
class CPUPerformanceThread final : public Thread
{
public:
    CPUPerformanceThread() { Start(); }

    ~CPUPerformanceThread() override
    {
        // Set before the post, so that the woken thread sees it and leaves its loop; WaitFor then
        // keeps the members alive until it has.
        stop_ = true;
        start_.Post(1);
        WaitFor();
    }

    void BeginRound() { start_.Post(1); }
    void WaitForRound() { done_.Wait(); }

private:
    void Run() override
    {
        while (start_.Wait() && !stop_)
        {
            for (int i = 0; i < kCopiesPerRound; ++i)
            {
                std::memmove(block_.GetBuffer() + kCopySize, block_.GetBuffer(), kCopySize - 1);
                std::atomic_signal_fence(std::memory_order_seq_cst);  // or one copy might do for all
            }
            done_.Post(1);
        }
    }

    MemoryBuffer block_ = ZeroedBlock(2 * kCopySize);
    VYKSemaphore start_;
    VYKSemaphore done_;
    bool stop_ = false;
};

double MeasureRound(std::span<CPUPerformanceThread> threads)
{
    const double start = VykCL::GetRealTime();
    // All threads are started before the first is waited for, so that their copies overlap. Four
    // threads make 40 copies; 0.4 s for them counts as 0.01 s each.
    for (CPUPerformanceThread& thread : threads)
        thread.BeginRound();
    for (CPUPerformanceThread& thread : threads)
        thread.WaitForRound();
    return Throughput((VykCL::GetRealTime() - start) / static_cast<double>(kCopiesPerRound * threads.size()));
}

double Unmeasured(const char* message) { return FailFmt<0.0>("{}", message); }

}  // namespace

double GetCPUPerformance(int maxThreads)
{
    std::vector<CPUPerformanceThread> threads(std::max(maxThreads, 0));
    double best = 0.0;
    for (std::size_t count = 1; count <= threads.size(); ++count)
        best = std::max(best, MeasureRound(std::span(threads).first(count)));
    return best;
}

double GetOpenCLDevicePerformance(const VykCL::DeviceInfo& device)
{
    using VykCL::Context;
    const MemoryBuffer zeros = ZeroedBlock(kCopySize);
    // Without this flag the queue records no times for GetProfilingTime.
    const std::shared_ptr<Context> context = Context::Create(device, CL_QUEUE_PROFILING_ENABLE);
    const auto source = VykCL::Buffer::Create(context, CL_MEM_READ_ONLY, kCopySize);
    const auto destination = VykCL::Buffer::Create(context, CL_MEM_WRITE_ONLY, kCopySize);
    if (!source || !destination) return 0.0;
    if (!Context::EnqueueWrite(context, *source, CL_TRUE, 0, kCopySize, zeros.GetBuffer(), {}))
        return Unmeasured("Fail to Enqueue CL context");

    // The first copy pays for the destination's pages.
    Context::EnqueueCopy(context, kCopySize, *source, *destination);
    const VykCL::Event copy = Context::EnqueueCopy(context, kCopySize, *source, *destination);
    if (!copy.Wait()) return Unmeasured("Error while waiting for the monitored event");
    const double seconds = static_cast<double>(copy.GetProfilingTime()) / 1e9;
    return context->Finish() ? Throughput(seconds) : Unmeasured("Fail to finish context");
}

}  // namespace Vyk::Foundation::KernelProcessing
