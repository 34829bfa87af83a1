#include "KernelProcessing/TestHost.h"
#include "Support/LogCapture.h"

#include <atomic>
#include <limits>
#include <numeric>
#include <thread>

#include <gmock/gmock.h>

namespace VykTest
{
namespace
{

using Bytes = std::vector<unsigned char>;
constexpr std::uint64_t kMost = std::numeric_limits<std::uint64_t>::max();

template <class HostType>
struct AnyProcessor : testing::Test
{
    HostType host;
    LogCapture log;
};

using HostTypes = testing::Types<CpuHost, OpenClHost>;
TYPED_TEST_SUITE(AnyProcessor, HostTypes);

TYPED_TEST(AnyProcessor, TransfersMoveTheRowsAndNothingElse)
{
    const struct
    {
        const char* name;
        BufferRows rows;
        bool fits;
    } cases[] = {
        {"all", {0, 32, 32, 32, 32}, true},
        {"bytes beside the rectangle", {35, 32, 11, 5, 7}, true},
        {"last corner", {1024 - 2 * 32 - 5, 32, 5, 5, 3}, true},
        {"gaps only at the host", {9, 5, 40, 5, 20}, true},
        {"rows that cross multiples of the pitch", {30, 32, 9, 8, 4}, true},
        {"one row with any pitch", {1000, kMost, kMost, 24, 1}, true},
        {"one row of the host for all", {3, 16, 0, 10, 5}, true},
        {"rows that overlap in the buffer", {3, 4, 12, 10, 5}, true},
        {"one row of the buffer for all", {3, 0, 12, 10, 5}, true},
        {"no rows", {5000, 32, 32, 8, 0}, true},
        {"no bytes", {0, 32, 32, 0, 8}, true},
        {"one byte too far", {1024 - 2 * 32 - 4, 32, 5, 5, 3}, false},
        {"one row too many", {0, 32, 32, 32, 33}, false},
        {"offset that wraps", {kMost - 3, 8, 8, 8, 1}, false},
        {"rows that wrap", {0, 1ull << 63, 8, 8, 3}, false},
    };
    const auto processor = Make(this->host);
    const auto buffer = processor->AcquireSmallBuffer();
    Bytes source(1100), background(1024);
    std::iota(source.begin(), source.end(), 1);
    std::iota(background.rbegin(), background.rend(), 77);

    for (const auto& [name, rows, fits] : cases)
    {
        SCOPED_TRACE(name);
        Bytes expectedInBuffer = background, expectedAtHost = source;
        for (std::uint64_t y = 0; fits && y < rows.count; ++y)
            for (std::uint64_t x = 0; x < rows.length; ++x)
            {
                const std::uint64_t inBuffer = rows.offset + y * rows.bufferPitch + x,
                                    inHost = y * rows.hostPitch + x;
                expectedInBuffer[inBuffer] = source[inHost];
                expectedAtHost[inHost] = background[inBuffer];
            }

        Bytes atHost = source, inBuffer(1024);
        ASSERT_TRUE(processor->WriteBytes(background.data(), buffer, 0, 1024));
        EXPECT_EQ(processor->ReadBytes(atHost.data(), rows.hostPitch, buffer, rows.offset, rows.bufferPitch,
                                       rows.length, rows.count),
                  fits);
        EXPECT_EQ(processor->WriteBytes(source.data(), rows.hostPitch, buffer, rows.offset, rows.bufferPitch,
                                        rows.length, rows.count),
                  fits);
        ASSERT_TRUE(processor->ReadBytes(inBuffer.data(), buffer, 0, 1024));
        EXPECT_EQ(atHost, expectedAtHost);
        EXPECT_EQ(inBuffer, expectedInBuffer);
    }
    EXPECT_FALSE(processor->WriteBytes(source.data(), buffer, 1, 1024));
    EXPECT_FALSE(processor->ReadBytes(source.data(), buffer, 1, 1024));
    EXPECT_FALSE(processor->WriteBytes(nullptr, buffer, 0, 1));
    EXPECT_FALSE(processor->ReadBytes(nullptr, buffer, 0, 1));
    EXPECT_FALSE(processor->ReadBytes(source.data(), {}, 0, 1));
    EXPECT_THAT(this->log.Lines(), testing::IsEmpty());
}

TYPED_TEST(AnyProcessor, ReferencesMayOutliveIt)
{
    this->host.alive = std::make_shared<int>();
    auto processor = Make(this->host);
    const auto pooled = processor->AcquireSmallBuffer(), loose = processor->AcquireBuffer(std::uint64_t{100});
    const auto task =
        MakeTask(*processor, kGain, {pooled.Get(), pooled.Get(), BufferRect({0, 0, 8, 1}, 8), 1.f, 0.f});
    ASSERT_TRUE(processor->Enqueue(task.Get(), {}) && processor->Finish());
    processor.reset();

    EXPECT_EQ(this->host.alive.use_count(), 1);
    const auto copy = loose;
    EXPECT_EQ(copy->GetRefCount(), 2);
    EXPECT_EQ(copy->GetSize(), 100u);
}

TYPED_TEST(AnyProcessor, RefusesATaskWithTooManyArgumentsUntilItIsCleared)
{
    if constexpr (std::is_same_v<TypeParam, CpuHost>)
        this->host.insteadOfKernels = [](auto&&...) { return true; };
    const auto processor = Make(this->host);
    const auto buffer = processor->AcquireSmallBuffer();
    std::vector<KernelTask::Argument> arguments = {buffer.Get(), buffer.Get(), BufferRect({0, 0, 8, 1}, 8),
                                                   1.f, 0.f};
    arguments.resize(21);  // empty ones, which are not passed on
    auto task = MakeTask(*processor, kGain, arguments);
    EXPECT_EQ(task->GetNArgs(), 20);
    EXPECT_FALSE(processor->Enqueue(task.Get(), {}));

    const KernelTask* refused = task.Get();
    task = {};
    arguments.resize(20);
    task = MakeTask(*processor, kGain, arguments);
    EXPECT_EQ(task.Get(), refused);
    EXPECT_TRUE(processor->Enqueue(task.Get(), {}) && processor->Finish());
}

TYPED_TEST(AnyProcessor, ImpossibleSizesGiveNoBuffer)
{
    this->host.imageSize = -512;
    this->host.lutSize = -1;
    const auto processor = Make(this->host);
    EXPECT_FALSE(processor->AcquireImageBuffer());
    EXPECT_FALSE(processor->AcquireLUTBuffer());
    for (const std::uint64_t size : {std::uint64_t{0}, kMost / 2, kMost})
        EXPECT_FALSE(processor->AcquireBuffer(size)) << size;
    EXPECT_EQ(processor->GetReservedMemorySize(), 0u);
}

TEST(KernelProcessor, RefusesWhatBelongsToTheOtherKind)
{
    const LogCapture log;
    const std::unique_ptr<KernelProcessor> processors[] = {Make(CpuHost()), Make(OpenClHost())};
    for (const int i : {0, 1})
    {
        KernelProcessor &own = *processors[i], &other = *processors[1 - i];
        const auto buffer = other.AcquireSmallBuffer();
        const std::vector<KernelTask::Argument> arguments = {buffer.Get(), buffer.Get(),
                                                             BufferRect({0, 0, 8, 1}, 8)};
        char byte = 0;
        EXPECT_FALSE(own.ReadBytes(&byte, buffer, 0, 1));
        EXPECT_FALSE(own.WriteBytes(&byte, buffer, 0, 1));
        EXPECT_FALSE(own.Enqueue(MakeTask(other, kBlur, arguments).Get(), {}));
        EXPECT_FALSE(own.Enqueue(MakeTask(own, kBlur, arguments).Get(), {}));
        EXPECT_FALSE(own.Enqueue(nullptr, {}));
    }
    EXPECT_TRUE(log.Contains("OpenCLKernelProcessor::Enqueue - internal inconsistency: null pointer"));
}

TEST(KernelProcessor, AccountsForItsBuffersAndReusesThem)
{
    CpuHost host;
    host.imageSize = 512;
    const auto processor = Make(host);
    auto first = processor->AcquireImageBuffer(), second = processor->AcquireImageBuffer();
    const KernelBuffer* releasedLast = first.Get();
    second = {};
    first = {};
    const auto image = processor->AcquireImageBuffer(), copy = image;
    EXPECT_EQ(image.Get(), releasedLast);

    const auto lut = processor->AcquireLUTBuffer();
    auto loose = processor->AcquireBuffer(std::uint64_t{100});
    processor->AcquireSmallBuffer();
    processor->AcquireTask(0);
    std::string text = ">";
    processor->Dump(text);
    EXPECT_EQ(text,
              ">** Kernel Processor **\n"
              "Image buffers:\nUsed:      [2]\nAvailable: []\nDisposed:  [0]\n"
              "LUT buffers:\nUsed:      [1]\nAvailable: []\nDisposed:  []\n"
              "Matrix buffers:\nUsed:      []\nAvailable: []\nDisposed:  [0]\n"
              "Tasks:\nUsed:      []\nAvailable: []\nDisposed:  [0]\n"
              "Allocated memory size:2114660\nUsed memory size:1065060\n");

    loose = {};
    processor->ReleaseUnused();
    EXPECT_EQ(processor->GetReservedMemorySize(), 1048576u + 16384);
    EXPECT_EQ(processor->GetUsedMemorySize(), 1048576u + 16384);
}

TEST(KernelProcessor, SizesBeyond32BitsAndUnknownKinds)
{
    struct Probe : CPUKernelProcessor
    {
        explicit Probe(CpuHost* host) : CPUKernelProcessor(host) {}
        using KernelProcessor::AcquireBuffer;
        KernelBuffer* CreateBuffer(std::uint64_t size) override
        {
            sizes.push_back(size);
            return nullptr;
        }
        std::vector<std::uint64_t> sizes;
    };
    auto* host = new CpuHost;
    host->imageSize = 65537;
    host->lutSize = 1 << 30;
    Probe probe(host);
    testing::internal::CaptureStdout();
    for (int kind = -1; kind <= 3; ++kind)
        EXPECT_FALSE(probe.AcquireBuffer(kind));
    EXPECT_EQ(testing::internal::GetCapturedStdout(),
              "returning an invalid buffer\nreturning an invalid buffer\n");
    EXPECT_THAT(probe.sizes, testing::ElementsAre(4ull * 65537 * 65537, 1ull << 32, 1024));
}

TEST(KernelProcessor, ThreadsAcquireWhileThePoolsAreEmptied)
{
    const auto processor = Make(CpuHost());
    std::atomic<int> failures = 0;
    {
        const std::jthread emptier([&](std::stop_token stop) {
            while (!stop.stop_requested())
                processor->ReleaseUnused();
        });
        std::vector<std::jthread> users;
        for (int id = 0; id < 4; ++id)
            users.emplace_back([&, id] {
                for (int i = 0; i < 5000; ++i)
                {
                    const auto task = processor->AcquireTask(id);
                    const auto buffer =
                        i % 4 ? processor->AcquireSmallBuffer() : processor->AcquireBuffer(sizeof id);
                    int back = -1;
                    failures += !task || !processor->WriteBytes(&id, buffer, 0, sizeof id) ||
                                !processor->ReadBytes(&back, buffer, 0, sizeof id) || back != id ||
                                task->GetKernelID() != id;
                }
            });
    }
    EXPECT_EQ(failures, 0);
    EXPECT_EQ(processor->GetUsedMemorySize(), 0u);
}

}  // namespace
}  // namespace VykTest
