/*
 * Multiplies tiles of floats by 1.5 on a CPU processor and on one OpenCL processor per device
 * found, and checks that all tiles come out the same. CpuKernels and OpenClKernels describe the
 * one kernel to their processors, the first as a C++ loop, the second as source text. Host inserts
 * the processors into a manager and enqueues Brighten jobs as a group; each job copies its tile
 * into a buffer, runs the kernel and copies the result back. Host reads the tiles only after
 * EndGroup.
 */
#include <Vyk/Foundation/KernelProcessing/CPUKernelProcessor.h>
#include <Vyk/Foundation/KernelProcessing/KernelProcessingManager.h>
#include <Vyk/Foundation/KernelProcessing/OpenCLKernelProcessor.h>

#include "Example.h"

#include <numeric>
#include <vector>

namespace
{

using namespace Vyk::Foundation::KernelProcessing;

constexpr int kSide = 128;  ///< of a tile
constexpr int kGainKernel = 0;

using Tile = std::vector<float>;

/// What both kinds of processors ask.
template <class CreationData>
class Kernels : public CreationData
{
    int GetImageSize() const override { return kSide; }
    int GetLUTSize() const override { return 256; }
    bool GetWorkSize(const KernelTask*, int& width, int& height) const override
    {
        width = height = kSide;
        return true;
    }
};

class CpuKernels : public Kernels<ICPUKernelProcessorCreationData>
{
    int GetThreadCount() const override { return 2; }
    bool IsSSEEnabled() const override { return false; }
    bool RunKernel(CPUKernelThread*, const ThreadBlock& block, const CPUKernelTask& task) const override
    {
        // Has to come before the casts below: "bf" stands for a buffer and then a float, the order
        // in which Brighten pushes its arguments.
        if (task.GetKernelID() != kGainKernel || !task.CheckSignature("bf")) return false;
        const KernelTask::Argument* const arguments = task.GetArgs();
        auto* const tile = static_cast<float*>(static_cast<CPUKernelBuffer*>(arguments[0].buffer)->GetData());
        // Covers only the given block, in rows of kSide samples: x = 3, y = 2 is sample 2 * 128 +
        // 3 = 259.
        for (int y = block.y; y < block.y + block.height; ++y)
            for (int x = block.x; x < block.x + block.width; ++x)
                tile[y * kSide + x] *= arguments[1].floatValue;
        return true;
    }
};

class OpenClKernels : public Kernels<IOpenCLKernelProcessorCreationData>
{
public:
    explicit OpenClKernels(const VykCL::DeviceInfo& device) : device_(device) {}

private:
    const VykCL::DeviceInfo& GetDeviceInfo() const override { return device_; }
    bool GetProgramSource(std::string& source) const override
    {
        source = R"(kernel void Gain(global float* tile, float gain)
                    {
                        tile[get_global_id(1) * SIDE + get_global_id(0)] *= gain;
                    })";
        return true;
    }
    bool GetBuildOptions(std::string& options) const override
    {
        // Gives "-DSIDE=128", without which SIDE in the source above would be undefined.
        options = "-DSIDE=" + std::to_string(kSide);
        return true;
    }
    bool GetProgramBinary(std::vector<unsigned char>&) const override { return false; }
    int GetNKernels() const override { return 1; }
    bool GetKernelName(int, std::string& name) const override
    {
        // Has to match the function's name in the source, by which OpenCL finds a kernel.
        name = "Gain";
        return true;
    }
    int GetNLocalArgs(int) const override { return 0; }
    std::uint64_t GetLocalArgSize(int, int, std::uint64_t, std::uint64_t) const override { return 0; }

    // A copy, so that GetDeviceInfo can return a reference that does not depend on the list in
    // Host.
    VykCL::DeviceInfo device_;
};

/// The same code drives either kind of processor.
class Brighten : public KernelCorrection
{
public:
    explicit Brighten(Tile& tile) : tile_(tile) {}

    bool Process(KernelProcessor* processor) override
    {
        const std::uint64_t size = tile_.size() * sizeof(float);
        const ResourceRef<KernelBuffer> buffer = processor->AcquireImageBuffer();
        const ResourceRef<KernelTask> task = processor->AcquireTask(kGainKernel);
        if (!buffer || !task) return false;
        task->PushArg(buffer.Get());
        task->PushArg(1.5f);
        // Stops at the first step that fails, so a tile whose kernel could not be enqueued is not
        // read back.
        return processor->WriteBytes(tile_.data(), buffer, 0, size) && processor->Enqueue(task.Get(), {}) &&
               processor->ReadBytes(tile_.data(), buffer, 0, size);
    }

private:
    Tile& tile_;
};

void Host()
{
    KernelProcessingManager manager;
    REQUIRE(manager.InsertThread(CPUKernelProcessor::Create(new CpuKernels), {}));
    std::vector<VykCL::DeviceInfo> devices;
    REQUIRE(VykCL::ListAvailableDevices(devices));
    for (const VykCL::DeviceInfo& device : devices)
        REQUIRE(manager.InsertThread(OpenCLKernelProcessor::Create(new OpenClKernels(device)), {}));
    std::cout << "The CPU and " << devices.size() << " OpenCL devices\n";

    // They are dealt out in turn, so each processor gets two.
    Tile ramp(kSide * kSide);
    std::iota(ramp.begin(), ramp.end(), 0.f);
    // Brighten keeps a reference to its tile, so this vector must not grow or go away before the
    // jobs are done.
    std::vector<Tile> tiles(2 * manager.GetNThreads(), ramp);
    const int group = manager.BeginGroup();
    for (Tile& tile : tiles)
        REQUIRE(manager.Enqueue(group, new Brighten(tile)));
    REQUIRE(manager.EndGroup(group));

    for (float& sample : ramp)
        sample *= 1.5f;
    // An exact comparison works, as even the largest sample, 16383 * 1.5 = 24574.5, fits a float
    // without rounding.
    for (const Tile& tile : tiles)
        REQUIRE(tile == ramp);
}

}  // namespace

int main() { return Run(Host); }
