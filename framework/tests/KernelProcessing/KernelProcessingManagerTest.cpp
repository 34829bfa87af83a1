#include <Vyk/Foundation/KernelProcessing/KernelProcessingManager.h>
#include <Vyk/Foundation/KernelProcessing/KernelProcessorThread.h>

#include "KernelProcessing/TestHost.h"
#include "Support/LogCapture.h"

#include <cmath>
#include <thread>

#include <gmock/gmock.h>

namespace VykTest
{
namespace
{

using testing::ElementsAre;

struct Correction : KernelCorrection
{
    bool Process(KernelProcessor* processor) override { return process(*processor); }
    double GetSize() const override { return size(); }

    std::function<bool(KernelProcessor&)> process = [](auto&) { return true; };
    std::function<double()> size = [] { return 1; };
    std::shared_ptr<int> alive;
};

struct Manager : testing::Test
{
    void InsertCpus(int count)
    {
        for (int i = 0; i < count; ++i)
            ASSERT_TRUE(manager->InsertThread(Make(CpuHost()).release(), {}));
    }

    /// The correction, which the manager has by now.
    Correction& Add(int group)
    {
        auto* correction = new Correction;
        correction->alive = alive;
        EXPECT_TRUE(manager->Enqueue(group, correction));
        return *correction;
    }

    long Corrections() const { return alive.use_count() - 1; }

    LogCapture log;
    std::shared_ptr<int> alive = std::make_shared<int>();
    std::optional<KernelProcessingManager> manager{std::in_place};
};

TEST_F(Manager, ReusesTheIdsOfEndedGroups)
{
    InsertCpus(1);
    const auto begin = [&] { return manager->BeginGroup(); };
    EXPECT_THAT((std::array{begin(), begin(), begin()}), ElementsAre(0, 1, 2));
    EXPECT_TRUE(manager->EndGroup(1));
    EXPECT_FALSE(manager->EndGroup(1));
    EXPECT_THAT((std::array{begin(), begin()}), ElementsAre(1, 3));
}

TEST_F(Manager, DeletesTheCorrectionsThatItCannotRun)
{
    EXPECT_FALSE(manager->InsertThread(nullptr, {}) || manager->IsAvailable());
    auto* stray = new Correction;
    stray->alive = alive;
    EXPECT_FALSE(manager->Enqueue(0, stray));
    EXPECT_EQ(manager->GetGroupTaskSize(0), 0u);

    const int ended = manager->BeginGroup(), open = manager->BeginGroup();
    EXPECT_FALSE(manager->Enqueue(ended, nullptr));
    Add(ended);
    Add(ended);
    EXPECT_EQ(manager->GetGroupTaskSize(ended), 2u);
    EXPECT_FALSE(manager->EndGroup(ended));
    EXPECT_EQ(Corrections(), 0);

    InsertCpus(1);
    Add(open).process = [](auto&) { return ADD_FAILURE(), true; };
    manager.reset();
    EXPECT_EQ(Corrections(), 0);
}

TEST_F(Manager, DealsTheLargestOutFirst)
{
    InsertCpus(2);
    const std::function<double()> sizes[] = {
        [] { return 1; }, [] { return NAN; },          [] { return 5; }, [] { return -1; },
        [] { return 3; }, []() -> double { throw 1; }, [] { return 4; }};
    std::vector<int> ran[2];
    const int group = manager->BeginGroup();
    for (int i = 0; i < std::ssize(sizes); ++i)
    {
        Correction& correction = Add(group);
        correction.size = sizes[i];
        correction.process = [&ran, i](KernelProcessor& processor) {
            ran[processor.GetDeviceID()].push_back(i);
            return true;
        };
    }
    EXPECT_TRUE(manager->EndGroup(group));
    EXPECT_THAT(ran, ElementsAre(ElementsAre(2, 4, 1, 3), ElementsAre(6, 0, 5)));
}

TEST_F(Manager, ProcessorsWorkAtTheSameTime)
{
    InsertCpus(2);
    VYKSemaphore arrived[2];
    const int group = manager->BeginGroup();
    for (const int i : {0, 1})
        Add(group).process = [&arrived, i](auto&) {
            return arrived[i].Post(1) && arrived[1 - i].TimedWait(std::chrono::seconds(30));
        };
    EXPECT_TRUE(manager->EndGroup(group));
}

TEST_F(Manager, ACorrectionThatFailsOrThrowsStopsNothingElse)
{
    InsertCpus(2);
    for (const int odd : {0, 4})
        for (const bool throws : {false, true})
        {
            std::atomic<int> ran = 0;
            const int group = manager->BeginGroup();
            for (int i = 0; i < 5; ++i)
                Add(group).process = [&, i](auto&) {
                    ++ran;
                    if (i == odd && throws) throw std::runtime_error("from the host");
                    return i != odd;
                };
            EXPECT_FALSE(manager->EndGroup(group));
            EXPECT_EQ(ran, 5);
            EXPECT_EQ(Corrections(), 0);
        }
    EXPECT_TRUE(log.Contains("from the host"));
}

TEST_F(Manager, KeepsTheHostsBuffersAndFreesTheRestAfterAGroup)
{
    InsertCpus(2);
    auto buffer = manager->AllocBuffer(1, 100);
    char text[5] = {};
    EXPECT_TRUE(manager->WriteBytes(1, "text", buffer, 95, 5));
    const int group = manager->BeginGroup();
    for (int i = 0; i < 2; ++i)
        Add(group).process = [](KernelProcessor& processor) { return bool(processor.AcquireImageBuffer()); };
    EXPECT_TRUE(manager->EndGroup(group));
    EXPECT_TRUE(manager->ReadBytes(1, text, buffer, 95, 5));
    EXPECT_STREQ(text, "text");

    std::string dump;
    manager->Dump(dump);
    EXPECT_THAT(dump,
                testing::MatchesRegex("KernelProcessingThread\\(0\\):\n.*Allocated memory size:0\n.*"
                                      "KernelProcessingThread\\(1\\):\n.*Allocated memory size:100\n.*"));
    KernelProcessingManager::ThreadInfo info;
    for (const int none : {-1, 2})
        EXPECT_FALSE(manager->AllocBuffer(none, 1) || manager->ReadBytes(none, text, buffer, 0, 1) ||
                     manager->WriteBytes(none, text, buffer, 0, 1) || manager->GetThreadInfo(none, info));
    manager->FreeBuffer(buffer);
    EXPECT_TRUE(!buffer && manager->GetThreadInfo(1, info));
    EXPECT_EQ(info.reservedMemorySize, 0u);
}

TEST_F(Manager, KnowsTheKindsOfItsProcessors)
{
    static_assert(sizeof(MiniBenchmarkData) == 1004 && alignof(MiniBenchmarkData) == 4);
    EXPECT_EQ(manager->GetMiniBenchmarkData(), nullptr);
    OpenClHost gpu;
    gpu.device.deviceType = 4;
    EXPECT_TRUE(manager->InsertThread(Make(gpu).release(), {{10}}));
    EXPECT_TRUE(manager->InsertThread(Make(OpenClHost()).release(), {{11}}));
    EXPECT_TRUE(manager->InsertThread(Make(CpuHost()).release(), {{12}}));
    ASSERT_EQ(manager->GetNThreads(), 3);
    for (int i = 0; i < 3; ++i)
    {
        KernelProcessingManager::ThreadInfo info;
        EXPECT_TRUE(manager->GetThreadInfo(i, info));
        EXPECT_EQ(info.kind, i);
        EXPECT_EQ(info.totalMemorySize, i < 2 ? Device().globalMemSize : 1u << 29);
        EXPECT_EQ(manager->GetMiniBenchmarkData()[i].bytes[0], 10 + i);
    }
}

TEST_F(Manager, DeviceRecordsHaveTheMemorySizesOfTheirThread)
{
    InsertCpus(1);
    const auto buffer = manager->AllocBuffer(0, 100);
    DeviceInitDetails record, read;
    record.usedMemorySize = 1;
    record.hostNumber = 2;
    record.hostText4 = "first";
    EXPECT_TRUE(manager->InsertDeviceInitDetails(record));
    read.usedMemorySize = 77;
    EXPECT_TRUE(manager->GetDeviceInitDetails(0, read));
    EXPECT_EQ(read.usedMemorySize, 77u);

    DeviceInitDetails update;
    update.hasThread = true;
    update.hostValue2 = 9;
    EXPECT_TRUE(manager->UpdateDeviceInitDetails(0, update) && manager->GetDeviceInitDetails(0, read));
    EXPECT_EQ(std::tie(read.usedMemorySize, read.hostValue2, read.hostNumber, read.hostText4),
              std::tuple(100u, 9u, 2, "first"));
    for (const int none : {-1, 1})
        EXPECT_FALSE(manager->UpdateDeviceInitDetails(none, update) ||
                     manager->GetDeviceInitDetails(none, read));
}

TEST(DeviceNumbers, CountGpusAndCpusApart)
{
    const struct
    {
        std::vector<std::uint64_t> types;
        std::uint32_t mask;
        int index;
    } cases[] = {{{2, 4, 4}, 2, 2},
                 {{2, 4, 4}, 256, 0},
                 {{2, 4, 4}, 0, -1},
                 {{8, 6, 2}, ~0u, 2},
                 {{4, 4, 4, 4, 4, 4, 4, 4, 4}, 256, -1},
                 {{2, 2, 2, 2, 2, 2, 2, 2, 2}, 65536, -1},
                 {{}, ~0u, -1}};
    for (const auto& [types, mask, index] : cases)
    {
        std::vector<VykCL::DeviceInfo> devices;
        for (const std::uint64_t type : types)
            devices.emplace_back().deviceType = type;
        EXPECT_EQ(KernelProcessingManager::GetDeviceIndex(devices, mask), index) << mask;
    }
    EXPECT_FALSE(KernelProcessingManager::IsOpenCLGPUDevice(-1) ||
                 KernelProcessingManager::IsOpenCLCPUDevice(7));
}

TEST(ManagerInstance, IsCreatedOnceUnderItsLock)
{
    KernelProcessingManager candidates[4];
    int stored = 0;
    {
        std::vector<std::jthread> threads;
        for (KernelProcessingManager& candidate : candidates)
            threads.emplace_back([&] {
                KernelProcessingManager** slot = LockKernelProcessingManagerInstance();
                if (!*slot)
                {
                    std::this_thread::sleep_for(std::chrono::milliseconds(5));
                    *slot = &candidate;
                    ++stored;
                }
                UnlockKernelProcessingManagerInstance();
            });
    }
    EXPECT_EQ(stored, 1);
    EXPECT_NE(GetKernelProcessingManagerInstance(), nullptr);
    *LockKernelProcessingManagerInstance() = nullptr;
    UnlockKernelProcessingManagerInstance();
}

TEST(KernelProcessorThread, AStopFailsWhatHasNotBegunAndAllThatFollows)
{
    Vyk::FlagWaiter began, mayEnd;
    Correction running, queued, late[3];
    running.process = [&](auto&) { return began.Set() && mayEnd.Wait(); };
    {
        KernelProcessorThread thread(Make(CpuHost()).release(), 0);
        thread.Enqueue(&running);
        began.Wait();
        thread.Enqueue(&queued);
        thread.Enqueue(nullptr);
        queued.WaitForCompletion();
        for (Correction& correction : late)
        {
            thread.Enqueue(&correction);
            correction.WaitForCompletion();
        }
        mayEnd.Set();
    }
    EXPECT_TRUE(running.GetStatus());
    EXPECT_FALSE(queued.GetStatus() || late[2].GetStatus());
}

}  // namespace
}  // namespace VykTest
