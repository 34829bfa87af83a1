#include <Vyk/Foundation/KernelProcessing/OpenCL/Library.h>

#include "KernelProcessing/TestHost.h"
#include "Support/LogCapture.h"

#include <future>
#include <numeric>

#include <gmock/gmock.h>

namespace VykTest
{
namespace
{

using Api = Vyk::OpenClApi;
using Bytes = std::vector<unsigned char>;
using testing::EndsWith;

constexpr const char* kNoProgram = "Init::94 Could not get create OpenCL program from source or binary.";

/// The last line that was logged.
std::string WhyCreationFails(OpenClHost host)
{
    const LogCapture log;
    host.alive = std::make_shared<int>();
    if (Make(host)) return "it does not";
    EXPECT_EQ(host.alive.use_count(), 1);
    return log.Lines().empty() ? "" : log.Lines().back();
}

TEST(OpenCLKernelProcessor, SaysWhichStepOfTheCreationFailed)
{
    const std::pair<void (*)(OpenClHost&), const char*> cases[] = {
        {[](auto& host) { host.device.deviceIndex = 2; },
         "ERROR Vyk::Foundation::KernelProcessing::OpenCLKernelProcessor::Init::66 Error creating OpenCL "
         "context"},
        {[](auto& host) { host.imageSize = 0x7FFFFFFF; }, "Init::74 OpenCL data buffer allocation error"},
        {[](auto& host) { host.source.reset(); }, kNoProgram},
        {[](auto& host) { host.binary = Bytes(100, 'x'); }, kNoProgram},
        {[](auto& host) { host.options.reset(); }, "Init::101 Could not get OpenCL program build options."},
        {[](auto& host) { host.options = "-no-such-option"; }, "Init::107 Build failed."},
        {[](auto& host) { host.names[1].reset(); }, "Init::117 Invalid kernel ID 1 break computation."},
        {[](auto& host) { host.names[4] = "none"; }, "Init::128 Missing kernel 4: break computation."},
    };
    for (const auto& [spoil, message] : cases)
    {
        OpenClHost host;
        spoil(host);
        EXPECT_THAT(WhyCreationFails(host), EndsWith(message));
    }
    const Replaced<&Api::clEnqueueWriteBuffer> failing([](auto...) { return CL_OUT_OF_RESOURCES; });
    EXPECT_THAT(WhyCreationFails({}), EndsWith("Init::163 Enqueue writing done."));
}

TEST(OpenCLKernelProcessor, ADamagedBinaryIsRejected)
{
    Bytes sound;
    ASSERT_TRUE(Make(OpenClHost())->GetBinary(sound));
    std::vector<std::size_t> places = {0, 3, 8, 20, 32};
    for (int tenth = 1; tenth < 10; ++tenth)
        places.push_back(sound.size() / 10 * tenth);

    OpenClHost host;
    for (const std::size_t place : places)
    {
        host.binary.emplace(sound.begin(), sound.begin() + place);
        EXPECT_THAT(WhyCreationFails(host), EndsWith(kNoProgram)) << "cut at " << place;
        host.binary = sound;
        std::fill_n(host.binary->begin() + place, 512, 0x5A);
        EXPECT_THAT(WhyCreationFails(host), EndsWith(kNoProgram)) << "overwritten at " << place;
    }
    host.source.reset();
    host.binary.emplace(sound.begin() + 32, sound.end());
    EXPECT_TRUE(Make(host)) << "the driver's own bytes";
}

TEST(OpenCLKernelProcessor, RefusesTasksThatDoNotFitTheirKernel)
{
    const auto processor = Make(OpenClHost());
    const auto image = processor->AcquireImageBuffer();
    KernelBuffer* b = image.Get();
    const BufferRect region({0, 0, 8, 1}, 8);
    const struct
    {
        int id;
        std::vector<KernelTask::Argument> arguments;
        const char* message;
    } cases[] = {
        {kGain, {b, b, region, 1.f}, "kernel 0 takes 5 arguments, not 4"},
        {kGain, {b, b, region, 1.f, 0.f, 0.5f}, "Failed to push KernelTask kFloatArg 0.5"},
        {kGain, {7, b, region, 1.f, 0.f}, "Failed to push KernelTask kIntArg 7"},
        {kGain, {region, b, region, 1.f, 0.f}, "Failed to PushArg"},
        {kBlur, {b, b, region, b}, "Failed to pushArg"},
        {kBlur, {b, b, BufferRect({0, 70000, 8, 1}, 70000)}, "Failed to PushArg"},
        {kBlur, {b, static_cast<KernelBuffer*>(nullptr), region}, "internal inconsistency: null pointer"},
        {kBlur, {b, b, BufferRect({0, 0, 7, 100}, 8)}, nullptr},
        {kBlur, {b, b, BufferRect({0, 0, 8, 0}, 8)}, nullptr},
        {kUnnamed, {region}, nullptr},
        {-1, {region}, nullptr},
        {5, {region}, nullptr},
    };
    ASSERT_TRUE(processor->Enqueue(MakeTask(*processor, kGain, {b, {}, b, region, 1.f, 0.f}).Get(), {}));
    for (const auto& [id, arguments, message] : cases)
    {
        const LogCapture log;
        EXPECT_FALSE(processor->Enqueue(MakeTask(*processor, id, arguments).Get(), {}));
        if (message)
            EXPECT_TRUE(log.Contains(message)) << message;
        else
            EXPECT_THAT(log.Lines(), testing::IsEmpty());
    }
    EXPECT_TRUE(processor->Finish());
}

TEST(OpenCLKernelProcessor, RefusesMoreLocalMemoryThanTheDeviceHas)
{
    const LogCapture log;
    OpenClHost host;
    host.spareLocalMemory = host.device.localMemSize;
    const auto processor = Make(host);
    const auto buffer = processor->AcquireSmallBuffer();
    const auto task = MakeTask(*processor, kBlur, {buffer.Get(), buffer.Get(), BufferRect({0, 0, 8, 1}, 8)});
    EXPECT_FALSE(processor->Enqueue(task.Get(), {}));
    EXPECT_TRUE(processor->Finish());
    EXPECT_TRUE(log.Contains("Failed to PushLocalArg"));
}

TEST(OpenCLKernelProcessor, CountsTheKernelsOwnLocalMemory)
{
    const LogCapture log;
    OpenClHost host;
    host.source = R"(
        kernel void both(global int* values, int4 region, local int* given)
        {
            local int own[1000];
            const int x = get_local_id(0);
            own[x] = given[x] = x;
            barrier(CLK_LOCAL_MEM_FENCE);
            values[x] = own[7 - x] + given[7 - x];
        })";
    host.names = {"", "", "both"};

    // The variable takes 4000 bytes and the argument 40. PoCL 6 tells neither, others both after a launch.
    cl_ulong told = 0;
    const Replaced<&Api::clGetKernelWorkGroupInfo> telling(
        [&](auto kernel, auto device, cl_uint property, auto size, void* value, auto... rest) {
            if (property != CL_KERNEL_LOCAL_MEM_SIZE)
                return RealOpenCl().clGetKernelWorkGroupInfo(kernel, device, property, size, value, rest...);
            *static_cast<cl_ulong*>(value) = std::exchange(told, 4040);
            return CL_SUCCESS;
        });
    for (const auto& [localMemory, fits] : {std::pair{3999, false}, {4039, false}, {4040, true}})
    {
        told = 4000;
        host.device.localMemSize = localMemory;
        const auto processor = Make(host);
        const auto buffer = processor->AcquireSmallBuffer();
        const auto task = MakeTask(*processor, kBlur, {buffer.Get(), BufferRect({0, 0, 8, 1}, 8)});
        for (int launch = 0; launch < 2; ++launch)
            EXPECT_EQ(processor->Enqueue(task.Get(), {}), fits) << localMemory;
    }
}

TEST(OpenCLKernelProcessor, LeavesNoTaskRunningWhenItGoes)
{
    auto processor = Make(OpenClHost());
    const auto image = processor->AcquireImageBuffer();
    const auto task =
        MakeTask(*processor, kGain, {image.Get(), image.Get(), BufferRect({0, 0, 8, 1}, 8), 1.f, 0.f});
    ASSERT_TRUE(processor->Enqueue(task.Get(), {}));
    int waits = 0;
    const Replaced<&Api::clFinish> counted([&](cl_command_queue queue) {
        ++waits;
        return RealOpenCl().clFinish(queue);
    });
    processor.reset();
    EXPECT_EQ(waits, 1);
}

TEST(OpenCLKernelProcessor, OtherThreadsTransferWhileOneEnqueues)
{
    const auto processor = Make(HostOn(Device(1)));
    const auto transfer = [&] {
        const auto buffer = processor->AcquireSmallBuffer();
        for (int i = 0, back = -1; i < 2000; ++i)
            if (!processor->WriteBytes(&i, buffer, 0, sizeof i) ||
                !processor->ReadBytes(&back, buffer, 0, sizeof back) || back != i)
                return false;
        return processor->Finish();
    };
    auto first = std::async(std::launch::async, transfer), second = std::async(std::launch::async, transfer);
    const auto image = processor->AcquireImageBuffer();
    const auto task =
        MakeTask(*processor, kGain, {image.Get(), image.Get(), BufferRect({0, 0, 64, 16}, 64), 0.f, 1.f});
    for (int i = 0; i < 2000; ++i)
        ASSERT_TRUE(processor->Enqueue(task.Get(), {}) && processor->EnqueueBarrier());
    EXPECT_TRUE(first.get() && second.get());
}

TEST(OpenCLKernelProcessor, HalvesTheWorkGroupUntilTheKernelTakesIt)
{
    const auto processor = Make(OpenClHost());
    const auto buffer = processor->AcquireSmallBuffer();
    const auto task =
        MakeTask(*processor, kGroupsOfFour, {buffer.Get(), buffer.Get(), BufferRect({0, 0, 16, 1}, 16)});
    const LogCapture log;
    ASSERT_TRUE(processor->Enqueue(task.Get(), {}));
    std::vector<float> widths(16);
    ASSERT_TRUE(processor->ReadBytes(widths.data(), buffer, 0, 64));
    EXPECT_THAT(widths, testing::Each(4));
    EXPECT_THAT(log.Lines(),
                testing::ElementsAre(EndsWith("size down to: 8x1"), EndsWith("size down to: 4x1")));
    EXPECT_FALSE(VykCL::Library::OpenclHasError());
}

TEST(OpenCLKernelProcessor, PassesItsOwnEventsOnAndWaitsForThoseOfAnotherDevice)
{
    const auto first = Make(HostOn(Device(0))), second = Make(HostOn(Device(1)));
    const auto makeTask = [](KernelProcessor& processor, const ResourceRef<KernelBuffer>& buffer) {
        return MakeTask(processor, kGain,
                        {buffer.Get(), buffer.Get(), BufferRect({0, 0, 16, 16}, 16), 1.f, 0.f});
    };
    const auto there = first->AcquireSmallBuffer(), here = second->AcquireSmallBuffer();
    const auto foreign = makeTask(*first, there), own = makeTask(*second, here);
    const auto neverLaunched = makeTask(*second, here), last = makeTask(*second, here);
    ASSERT_TRUE(first->Enqueue(foreign.Get(), {}) && second->Enqueue(own.Get(), {}));

    int waits = 0;
    const Replaced<&Api::clWaitForEvents> counted([&](auto... arguments) {
        ++waits;
        return RealOpenCl().clWaitForEvents(arguments...);
    });
    const Replaced<&Api::clEnqueueNDRangeKernel> checked(
        [launch = Vyk::OpenCl().clEnqueueNDRangeKernel](auto... all) {
            EXPECT_EQ(std::get<6>(std::tuple(all...)), 1u) << "events to wait for";
            return launch(all...);
        });
    EXPECT_TRUE(second->Enqueue(last.Get(), {foreign.Get(), own.Get(), neverLaunched.Get()}) &&
                second->Finish());
    EXPECT_EQ(waits, 1);

    const auto& launched = dynamic_cast<OpenCLKernelTask&>(*last.Get());
    EXPECT_TRUE(launched.GetCLEvent());
    last->Set(kBlur);
    EXPECT_FALSE(launched.GetCLEvent());
}

TEST(OpenCLKernelProcessor, RefusesABufferOfAnotherDevice)
{
    const LogCapture log;
    const auto first = Make(HostOn(Device(0))), second = Make(HostOn(Device(1)));
    const auto buffer = first->AcquireSmallBuffer();
    const auto task =
        MakeTask(*second, kGain, {buffer.Get(), buffer.Get(), BufferRect({0, 0, 8, 1}, 8), 1.f, 0.f});
    char byte = 0;
    EXPECT_FALSE(second->WriteBytes(&byte, buffer, 0, 1));
    EXPECT_FALSE(second->Enqueue(task.Get(), {}));
    EXPECT_TRUE(second->Finish());
}

TEST(OpenCLKernelProcessor, HasTheGaussianTableOnTheDevice)
{
    auto processor = Make(OpenClHost());
    const ResourceRef<KernelBuffer> buffer(processor->GetRandomSampleBuffer());
    std::vector<float> samples(8192);
    ASSERT_TRUE(processor->ReadBytes(samples.data(), buffer, 0, 32768));
    processor.reset();
    EXPECT_EQ(buffer->GetSize(), 32768u) << "the reference keeps it";
    EXPECT_THAT(std::vector(samples.begin(), samples.begin() + 4),
                testing::ElementsAre(-0.400187135f, 0.785026491f, -0.88254267f, 0.618431449f));
    EXPECT_EQ(samples.back(), 0.643954933f);
    EXPECT_NEAR(std::accumulate(samples.begin(), samples.end(), 0.0) / 8192, 0.084, 0.001);
}

TEST(OpenCLKernelProcessor, TheIOBufferHasOneUserAtATime)
{
    OpenClHost host;
    host.imageSize = 16;
    const auto processor = Make(host);
    auto* bytes = static_cast<char*>(processor->LockIOBuffer());
    auto other = std::async(std::launch::async, [&] {
        const char last = static_cast<char*>(processor->LockIOBuffer())[16 * 16 * 8 - 1];
        processor->UnlockIOBuffer();
        return last;
    });
    EXPECT_EQ(other.wait_for(std::chrono::milliseconds(20)), std::future_status::timeout);
    bytes[16 * 16 * 8 - 1] = 42;
    processor->UnlockIOBuffer();
    EXPECT_EQ(other.get(), 42);

    host.imageSize = -16;
    EXPECT_EQ(Make(host)->LockIOBuffer(), nullptr);
}

}  // namespace
}  // namespace VykTest
