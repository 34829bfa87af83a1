/*
 * Answers the questions that a kernel processor, on the CPU or through OpenCL, puts to its
 * creator: sizes, threads, device and program text. Host holds what both kinds of processor ask
 * for, and CpuHost and OpenClHost add their own part, mostly read straight from public fields. A
 * test changes those fields, hands the host to Make and gets tasks for the resulting processor
 * from MakeTask.
 */
#pragma once

#include <Vyk/Foundation/KernelProcessing/CPUKernelProcessor.h>
#include <Vyk/Foundation/KernelProcessing/OpenCLKernelProcessor.h>

#include "KernelProcessing/TestDriver.h"

#include <optional>

namespace VykTest
{

using namespace Vyk::Foundation::KernelProcessing;

/// The kernels that the host has both in C++ and in OpenCL C. They work on a region of floats, and begin with
/// the arguments source, destination and region.
enum KernelId
{
    // The values double as indices into OpenClHost::names, so a new kernel needs its name at the
    // same position there.
    kGain,    // and a gain and a bias
    kLookUp,  // and a LUT buffer and its size
    kBlur,    // (1 2 1) / 4 along the rows, with local memory
    kUnnamed,
    kGroupsOfFour,  // OpenCL only: writes the width of its work group, which must be 4
};

extern const char* const kKernelSource;

template <class Interface>
struct Host : Interface
{
    int GetImageSize() const override { return imageSize; }
    int GetLUTSize() const override { return lutSize; }

    // The first buffer-rect argument decides the size. The outputs are written before the kind is
    // tested, so after false they hold the region of the last argument, or are untouched if the
    // task has none.
    bool GetWorkSize(const KernelTask* task, int& width, int& height) const override
    {
        for (int i = 0; i < task->GetNArgs(); ++i)
        {
            const KernelTask::Argument& argument = task->GetArgs()[i];
            width = argument.region.rect.Width();
            height = argument.region.rect.Height();
            if (argument.kind == KernelTask::kBufferRectArg) return true;
        }
        return false;
    }

    int imageSize = 1024;
    int lutSize = 4096;
    // Copies of a host share this pointer, so its use count tells whether a copy is still held
    // somewhere.
    std::shared_ptr<int> alive;
};

struct CpuHost : Host<ICPUKernelProcessorCreationData>
{
    int GetThreadCount() const override { return threads; }
    bool IsSSEEnabled() const override { return true; }
    bool RunKernel(CPUKernelThread* thread, const ThreadBlock& block,
                   const CPUKernelTask& task) const override;

    int threads = 3;
    std::function<bool(CPUKernelThread*, const ThreadBlock&)> insteadOfKernels;
};

struct OpenClHost : Host<IOpenCLKernelProcessorCreationData>
{
    const VykCL::DeviceInfo& GetDeviceInfo() const override { return device; }
    bool GetProgramSource(std::string& text) const override { return Give(source, text); }
    bool GetBuildOptions(std::string& text) const override { return Give(options, text); }
    bool GetProgramBinary(std::vector<unsigned char>& bytes) const override { return Give(binary, bytes); }
    int GetNKernels() const override { return static_cast<int>(names.size()); }
    bool GetKernelName(int id, std::string& name) const override { return Give(names[id], name); }
    int GetNLocalArgs(int id) const override { return id == kBlur ? 1 : 0; }

    // A (1 2 1) blur reads one neighbour on either side, hence two more columns per row: 8 x 4
    // floats need 10 * 4 * 4 = 160 bytes. The spare bytes let a test ask for more.
    std::uint64_t GetLocalArgSize(int, int, std::uint64_t width, std::uint64_t height) const override
    {
        return (width + 2) * height * sizeof(float) + spareLocalMemory;
    }

    // An empty optional makes the getter fail and leaves the answer as it was, which differs from
    // succeeding with an empty string.
    template <class T>
    static bool Give(const std::optional<T>& value, T& answer)
    {
        if (value) answer = *value;
        return value.has_value();
    }

    VykCL::DeviceInfo device = Device();
    std::optional<std::string> source = kKernelSource;
    std::optional<std::string> options = "";
    std::optional<std::vector<unsigned char>> binary;
    std::vector<std::optional<std::string>> names = {"gain", "lookUp", "blur", "", "groupsOfFour"};
    std::uint64_t spareLocalMemory = 0;
};

std::unique_ptr<CPUKernelProcessor> Make(const CpuHost& host);
std::unique_ptr<OpenCLKernelProcessor> Make(const OpenClHost& host);
OpenClHost HostOn(const VykCL::DeviceInfo& device);

ResourceRef<KernelTask> MakeTask(KernelProcessor& processor, int id,
                                 const std::vector<KernelTask::Argument>& arguments);

}  // namespace VykTest
