/*
 * Runs one small kernel, which multiplies each pixel by a factor and adds 1, through the
 * framework's kernel processors and through direct calls, and compares the times. The host classes
 * answer the questions of the processors about sizes, threads, devices and source. EnqueueGain
 * pushes buffer, region and factor in that order, and the kernel source, GetWorkSize and RunKernel
 * rely on it. BothWays sets up the processor and a second set of OpenCL objects on the same
 * device, which the launch and transfer benchmarks share.
 */
#include <Vyk/Foundation/KernelProcessing/CPUKernelProcessor.h>
#include <Vyk/Foundation/KernelProcessing/OpenCLKernelProcessor.h>

#include "Foundation/KernelProcessing/BlockGrid.h"
#include "Foundation/KernelProcessing/OpenCL/Driver.h"
#include "Support/Ratio.h"

#include <span>
#include <stdexcept>

#include <tbb/parallel_for.h>
#include <tbb/task_arena.h>

// What the engine costs: against the same calls made straight to the first OpenCL device, and against oneTBB.

namespace
{

using namespace Vyk::Foundation::KernelProcessing;
using Vyk::OpenCl;

constexpr int kImageSize = 2048;
// One float per pixel: 4 * 2048 * 2048 = 16777216 bytes.
constexpr std::size_t kImageBytes = 4 * kImageSize * kImageSize;

// The region holds width, height, row length and offset, of which the kernel uses the last two.
// With rows of 1920 and offset 0, work item (3, 2) changes pixel 2 * 1920 + 3 = 3843.
const char* kSource = R"(
kernel void gain(global float* pixels, int4 region, float factor)
{
    const int i = region.w + get_global_id(1) * region.z + get_global_id(0);
    pixels[i] = pixels[i] * factor + 1;
})";

void Require(bool succeeded)
{
    if (!succeeded) throw std::runtime_error("a call failed, or there is no OpenCL device");
}

/// Not inlined, so that both sides run the same code.
[[gnu::noipa]] void Gain(float* pixels, int row, const ThreadBlock& block, float factor)
{
    // The row length counts floats, not bytes. A block at x = 64, y = 2 in rows of 6000 starts at
    // float 12064.
    for (int y = block.y; y < block.y + block.height; ++y)
        for (float& pixel : std::span(pixels + y * row + block.x, block.width))
            pixel = pixel * factor + 1;
}

// Deriving from the template argument lets the CPU and the OpenCL host share these answers,
// although their interfaces differ.
template <class Interface>
struct Host : Interface
{
    int GetImageSize() const override { return kImageSize; }
    int GetLUTSize() const override { return 0; }

    bool GetWorkSize(const KernelTask* task, int& width, int& height) const override
    {
        // Argument 1 is the region that EnqueueGain pushes, so the work size is that of its
        // rectangle.
        width = task->GetArgs()[1].region.rect.Width();
        height = task->GetArgs()[1].region.rect.Height();
        return true;
    }
};

struct CpuHost : Host<ICPUKernelProcessorCreationData>
{
    // The same number of threads as a plain oneTBB loop may use in this arena.
    int GetThreadCount() const override { return tbb::this_task_arena::max_concurrency(); }
    bool IsSSEEnabled() const override { return true; }

    bool RunKernel(CPUKernelThread*, const ThreadBlock& block, const CPUKernelTask& task) const override
    {
        // The indices and the union members read here must match the order and types pushed in
        // EnqueueGain. The task is not asked which kernel it is for, as there is just one.
        const KernelTask::Argument* arguments = task.GetArgs();
        void* pixels = static_cast<CPUKernelBuffer*>(arguments[0].buffer)->GetData();
        Gain(static_cast<float*>(pixels), arguments[1].region.row, block, arguments[2].floatValue);
        return true;
    }
};

struct OpenClHost : Host<IOpenCLKernelProcessorCreationData>
{
    // Throws when no device is found, so devices[0] is valid in GetDeviceInfo.
    OpenClHost() { Require(VykCL::ListAvailableDevices(devices) && !devices.empty()); }
    const VykCL::DeviceInfo& GetDeviceInfo() const override { return devices[0]; }
    // Assigns first and then tests the assigned string, which is not empty, so the result is true.
    // GetKernelName works the same way.
    bool GetProgramSource(std::string& source) const override { return !(source = kSource).empty(); }
    bool GetBuildOptions(std::string&) const override { return true; }
    bool GetProgramBinary(std::vector<unsigned char>&) const override { return false; }
    int GetNKernels() const override { return 1; }
    bool GetKernelName(int, std::string& name) const override { return !(name = "gain").empty(); }
    int GetNLocalArgs(int) const override { return 0; }
    std::uint64_t GetLocalArgSize(int, int, std::uint64_t, std::uint64_t) const override { return 0; }

    std::vector<VykCL::DeviceInfo> devices;
};

void EnqueueGain(KernelProcessor& processor, KernelBuffer* buffer, int width, int height)
{
    const auto task = processor.AcquireTask(0);
    task->PushArg(buffer);
    // The row length equals the width, so the rows are packed and nothing lies between them.
    task->PushArg(BufferRect({0, 0, width, height}, width));
    // With this factor a pixel goes from 0 to 1, 1.5, 1.75 and on towards 2, so repeated runs
    // cannot overflow.
    task->PushArg(0.5f);
    Require(processor.Enqueue(task.Get(), {}));
}

/// The engine, and beside it the same objects without it. Both images begin as zeros.
struct BothWays
{
    BothWays()
    {
        // The member initialisers have run by now, and processor is null if it could not be
        // created. The test comes first so that WriteBytes is not called on null.
        Require(processor && processor->WriteBytes(hostPixels.data(), image, 0, kImageBytes));
        std::vector<cl_platform_id> platforms;
        std::vector<cl_device_id> devices;
        // The device is looked up again by the processor's own indices, so both sides run on the
        // same hardware. An index out of range throws from at().
        VykCL::ListPlatformIds(platforms);
        VykCL::ListDeviceIds(platforms.at(processor->GetDeviceInfo().platformIndex), devices);
        cl_device_id device = devices.at(processor->GetDeviceInfo().deviceIndex);

        context = cl.clCreateContext(nullptr, 1, &device, nullptr, nullptr, nullptr);
        queue = cl.clCreateCommandQueue(context, device, 0, nullptr);
        program = cl.clCreateProgramWithSource(context, 1, &kSource, nullptr, nullptr);
        Require(cl.clBuildProgram(program, 1, &device, "", nullptr, nullptr) == CL_SUCCESS);
        kernel = cl.clCreateKernel(program, "gain", nullptr);
        memory = cl.clCreateBuffer(context, CL_MEM_READ_WRITE, kImageBytes, nullptr, nullptr);
        // The write is blocking, so the zeros have been copied from hostPixels when it returns.
        Require(cl.clEnqueueWriteBuffer(queue, memory, CL_TRUE, 0, kImageBytes, hostPixels.data(), 0, nullptr,
                                        nullptr) == CL_SUCCESS);
    }

    ~BothWays()
    {
        cl.clReleaseMemObject(memory);
        cl.clReleaseKernel(kernel);
        cl.clReleaseProgram(program);
        cl.clReleaseCommandQueue(queue);
        cl.clReleaseContext(context);
    }

    void EnqueuePlainGain(int width, int height, const std::size_t* local)
    {
        // The same layout as BufferRect in EnqueueGain gives: width, height, row length, offset.
        const cl_int4 region = {{width, height, width, 0}};
        const float factor = 0.5f;
        const std::size_t global[] = {static_cast<std::size_t>(width), static_cast<std::size_t>(height)};
        // The arguments are set again for each launch, as the engine's side pushes them for each
        // task. clSetKernelArg copies the values, so the locals may go out of scope.
        cl.clSetKernelArg(kernel, 0, sizeof memory, &memory);
        cl.clSetKernelArg(kernel, 1, sizeof region, &region);
        cl.clSetKernelArg(kernel, 2, sizeof factor, &factor);
        Require(cl.clEnqueueNDRangeKernel(queue, kernel, 2, nullptr, global, local, 0, nullptr, nullptr) ==
                CL_SUCCESS);
    }

    // std::byte does not convert from an integer, so the braces select the constructor with a
    // count: kImageBytes zeros, not one element.
    std::vector<std::byte> hostPixels{kImageBytes};
    std::unique_ptr<OpenCLKernelProcessor> processor{OpenCLKernelProcessor::Create(new OpenClHost)};
    // Uses processor in its initialiser and so must be declared after it. Being destroyed in
    // reverse order, the buffer is also released before the processor.
    ResourceRef<KernelBuffer> image =
        processor ? processor->AcquireImageBuffer() : ResourceRef<KernelBuffer>();

    const Vyk::OpenClApi& cl = OpenCl();
    cl_context context;
    cl_command_queue queue;
    cl_program program;
    cl_kernel kernel;
    cl_mem memory;
};

/// The local size is the one that the engine chooses.
void Launches(benchmark::State& state, int count, int width, int height, std::array<std::size_t, 2> local)
{
    BothWays both;
    CompareTimes(
        state,
        [&] {
            for (int i = 0; i < count; ++i)
                EnqueueGain(*both.processor, both.image.Get(), width, height);
            // Launches are asynchronous, so each side waits for its queue inside the timed part.
            // Otherwise just the enqueueing would be measured.
            Require(both.processor->Finish());
        },
        [&] {
            for (int i = 0; i < count; ++i)
                both.EnqueuePlainGain(width, height, local.data());
            both.cl.clFinish(both.queue);
        });
}

void PitchedWriteAndRead(benchmark::State& state)
{
    constexpr std::size_t kPitch = 4 * kImageSize, kHostPitch = 6000;
    constexpr std::size_t kOrigin[] = {64, 8, 0}, kHostOrigin[3] = {}, kRegion[] = {4096, 1024, 1};
    // The first byte of the rectangle in the buffer: 8 rows of 8192 bytes plus 64 gives 65600.
    // WriteBytes takes this single offset where the plain calls take an origin.
    constexpr std::size_t kOffset = kOrigin[1] * kPitch + kOrigin[0];
    BothWays both;
    void* pixels = both.hostPixels.data();
    // Writing and reading a rectangle take the same list of arguments, so one generic lambda
    // serves both. CL_TRUE makes each call wait for its transfer.
    const auto plain = [&](auto transfer) {
        return transfer(both.queue, both.memory, CL_TRUE, kOrigin, kHostOrigin, kRegion, kPitch, 0,
                        kHostPitch, 0, pixels, 0, nullptr, nullptr) == CL_SUCCESS;
    };
    CompareTimes(
        state,
        [&] {
            Require(both.processor->WriteBytes(pixels, kHostPitch, both.image, kOffset, kPitch, kRegion[0],
                                               kRegion[1]) &&
                    both.processor->ReadBytes(pixels, kHostPitch, both.image, kOffset, kPitch, kRegion[0],
                                              kRegion[1]));
        },
        [&] { Require(plain(both.cl.clEnqueueWriteBufferRect) && plain(both.cl.clEnqueueReadBufferRect)); });
}

void Cpu24Megapixels(benchmark::State& state)
{
    constexpr int kWidth = 6000, kHeight = 4000;
    const std::unique_ptr<CPUKernelProcessor> processor(CPUKernelProcessor::Create(new CpuHost));
    const auto buffer = processor->AcquireBuffer(sizeof(float) * kWidth * kHeight);
    auto* pixels = static_cast<float*>(CPUKernelProcessor::GetBufferData(buffer));
    // Writing the 24000000 floats beforehand touches their memory, so the first timed run does not
    // pay for that.
    std::fill_n(pixels, kWidth * kHeight, 0.f);
    const BlockGrid grid(kWidth, kHeight);
    CompareTimes(
        state, [&] { EnqueueGain(*processor, buffer.Get(), kWidth, kHeight); },
        [&] {
            // One index stands for one block of the grid, and the blocks call the same Gain as the
            // engine's side.
            tbb::parallel_for(std::int64_t{0}, grid.Count(),
                              [&](std::int64_t index) { Gain(pixels, kWidth, grid[index], 0.5f); });
        });
}

// The local size must divide the global one: 1920 / 128 = 15 and 1080 / 2 = 540 groups.
BENCHMARK_CAPTURE(Launches, One1920x1080, 1, 1920, 1080, {128, 2})
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);
// Each launch is a single group of 64 by 4, so the cost of launching outweighs the arithmetic.
BENCHMARK_CAPTURE(Launches, Thousand64x4, 1000, 64, 4, {64, 4})
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);
BENCHMARK(PitchedWriteAndRead)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK(Cpu24Megapixels)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
