/*
 * Runs the CPU kernel processor and its threads with a callback of the host in place of real
 * kernels, so that the tests see which blocks arrive and choose how they end. The processor tests
 * cover how a work size is cut into blocks and dealt to the threads, what a failing block does to
 * the result, and the dump of a task. The thread tests hand over blocks one at a time, where a
 * failure is reported by a later call, and look at the alignment and reuse of memory.
 */
#include <Vyk/Foundation/Text/TextFormat.h>

#include "KernelProcessing/TestHost.h"
#include "Support/LogCapture.h"

#include <atomic>
#include <map>

#include <gmock/gmock.h>

namespace VykTest
{
namespace
{

using Blocks = std::vector<std::array<int, 4>>;

// The rectangle argument gives the task its work size; a task without one is refused. The result
// tells whether the blocks succeeded.
bool RunOver(KernelProcessor& processor, int width, int height)
{
    return processor.Enqueue(MakeTask(processor, 0, {BufferRect({0, 0, width, height}, width)}).Get(), {});
}

/// What each thread ran, in its order.
std::vector<Blocks> BlocksOfThreads(int threads, int width, int height)
{
    std::mutex mutex;
    // The key is an address, so the order of the threads differs between runs and callers must
    // compare without regard to it.
    std::map<CPUKernelThread*, Blocks> seen;
    CpuHost host;
    host.threads = threads;
    // The callback runs on several threads at once, hence the lock. It fails a block that runs on
    // another thread than the one it is given, which makes RunOver return false.
    host.insteadOfKernels = [&](CPUKernelThread* thread, const ThreadBlock& block) {
        const std::lock_guard guard(mutex);
        seen[thread].push_back({block.x, block.y, block.width, block.height});
        return thread->IsCurrentThread();
    };
    EXPECT_TRUE(RunOver(*Make(host), width, height));
    std::vector<Blocks> blocks;
    for (const auto& entry : seen)
        blocks.push_back(entry.second);
    return blocks;
}

TEST(CPUKernelProcessor, DealsTheBlocksOutInTurn)
{
    using testing::UnorderedElementsAre;
    // Blocks are at most 1024 by 64, so 2500 by 130 makes three columns and three rows. They are
    // numbered row by row and number n goes to thread n % 4, so the first thread gets 0, 4 and 8.
    EXPECT_THAT(BlocksOfThreads(4, 2500, 130),
                UnorderedElementsAre(Blocks{{0, 0, 1024, 64}, {1024, 64, 1024, 64}, {2048, 128, 452, 2}},
                                     Blocks{{1024, 0, 1024, 64}, {2048, 64, 452, 64}},
                                     Blocks{{2048, 0, 452, 64}, {0, 128, 1024, 2}},
                                     Blocks{{0, 64, 1024, 64}, {1024, 128, 1024, 2}}));
    // A negative number of threads still leaves one, which runs both blocks.
    EXPECT_THAT(BlocksOfThreads(-2, 1024, 65),
                UnorderedElementsAre(Blocks{{0, 0, 1024, 64}, {0, 64, 1024, 1}}));
    // An empty or negative size counts as success with nothing to run.
    EXPECT_THAT(BlocksOfThreads(3, 100, 0), testing::IsEmpty());
    EXPECT_THAT(BlocksOfThreads(3, -5000, -5000), testing::IsEmpty());
}

TEST(CPUKernelProcessor, ABlockThatFailsOrThrowsStopsNothingElse)
{
    const LogCapture log;
    std::function<bool()> secondBlock;
    std::atomic<int> blocks = 0;
    CpuHost host;
    host.insteadOfKernels = [&](CPUKernelThread*, const ThreadBlock& block) {
        ++blocks;
        // The block that starts at 64, the second of ten, ends as the current function says; the
        // others succeed.
        return block.y != 64 || secondBlock();
    };
    auto processor = Make(host);

    secondBlock = [] { return false; };
    EXPECT_FALSE(RunOver(*processor, 10, 640));
    secondBlock = []() -> bool { throw std::runtime_error("from the host"); };
    EXPECT_FALSE(RunOver(*processor, 10, 640));
    secondBlock = [] { return true; };
    EXPECT_TRUE(RunOver(*processor, 10, 640));
    EXPECT_FALSE(processor->Enqueue(processor->AcquireTask(0).Get(), {})) << "it has no work size";
    // A height of 640 makes ten blocks, and three runs make 30, so neither failure kept the
    // remaining blocks from running. The task without a work size added none.
    EXPECT_EQ(blocks, 30);
    processor.reset();
    // An exception is logged with its text, while a plain false leaves no line.
    EXPECT_THAT(log.Lines(), testing::ElementsAre(testing::HasSubstr("from the host")));
}

TEST(CPUKernelThread, TakesSingleBlocksAndRefusesTheOneAfterAFailure)
{
    std::vector<int> ran;
    CpuHost host;
    host.insteadOfKernels = [&](CPUKernelThread*, const ThreadBlock& block) {
        ran.push_back(block.x);
        return block.x != 1;
    };
    const auto anyTask = Make(host)->AcquireTask(0);
    // This is a plain pointer into the task, so anyTask has to stay alive while the thread may use
    // it.
    const auto* task = dynamic_cast<CPUKernelTask*>(anyTask.Get());
    std::unique_ptr<CPUKernelThread> thread(CPUKernelThread::Create(&host));

    EXPECT_TRUE(thread->Wait());
    EXPECT_FALSE(thread->Enqueue({0, 0, 1, 1}, nullptr));
    // Enqueue accepts the block that will fail. The failure comes out at the next call, which
    // refuses its own block, so 2 never runs; after that the thread takes blocks again.
    EXPECT_TRUE(thread->Enqueue({1, 0, 1, 1}, task));
    EXPECT_FALSE(thread->Enqueue({2, 0, 1, 1}, task));
    EXPECT_TRUE(thread->Enqueue({3, 0, 1, 1}, task));
    EXPECT_TRUE(thread->Wait());
    EXPECT_TRUE(thread->Enqueue({1, 0, 1, 1}, task));
    // Destroying the thread without waiting still finishes the block it has accepted, which is the
    // last 1 in the list.
    thread.reset();
    EXPECT_THAT(ran, testing::ElementsAre(1, 3, 1));
    EXPECT_EQ(CPUKernelThread::Create(nullptr), nullptr);
}

TEST(CPUKernelThread, MemoryIsAlignedAndScratchIsReused)
{
    const CpuHost host;
    const std::unique_ptr<CPUKernelThread> thread(CPUKernelThread::Create(&host));
    void *first = thread->AcquireLocalBuffer(), *second = thread->AcquireLocalBuffer();
    EXPECT_NE(first, second);
    thread->ReleaseLocalBuffer(second);
    thread->ReleaseLocalBuffer(first);
    thread->ReleaseLocalBuffer(nullptr);
    // The buffer released last is handed out first, and releasing null in between changes nothing.
    EXPECT_EQ(thread->AcquireLocalBuffer(), first);

    // Even a buffer of one byte has to begin at a multiple of 256.
    const auto buffer = Make(host)->AcquireBuffer(std::uint64_t{1});
    for (void* memory : {first, second, CPUKernelProcessor::GetBufferData(buffer)})
        EXPECT_EQ(reinterpret_cast<std::uintptr_t>(memory) % 256, 0u);
}

TEST(CPUKernelProcessor, DumpsATask)
{
    const auto processor = Make(CpuHost());
    const auto buffer = processor->AcquireSmallBuffer();
    const auto task = MakeTask(*processor, 7, {-3, 0.5f, buffer.Get(), BufferRect({1, 2, 3, 4}, 5), {}});
    testing::internal::CaptureStdout();
    // A null task prints nothing, as the expected output starts with the real one.
    CPUKernelProcessor::DumpTask(nullptr);
    CPUKernelProcessor::DumpTask(task.Get());
    EXPECT_EQ(
        testing::internal::GetCapturedStdout(),
        Vyk::Format("TASK %p: kernel=7\n> arg 0:  INT -3\n> arg 1:  FLOAT 0.500000\n> arg 2:  BUFFER %p\n"
                    "> arg 3:  BUFFER_RECT row=5 x=1 y=2 width=3 height=4\n> arg 4: ?\n",
                    static_cast<void*>(task.Get()), static_cast<void*>(buffer.Get())));
}

}  // namespace
}  // namespace VykTest
