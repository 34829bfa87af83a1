/*
 * Supplies the test kernels twice, as OpenCL source and as CPU code, with helpers that make
 * processors and tasks for them. A task's arguments are the source buffer, the destination buffer
 * and the region, then whatever the kernel adds. On the CPU, RunKernel() picks a pixel function by
 * ID and signature, and RunRows() applies it to one block of the region. The two versions must
 * keep the same order of operations, because SameResultTest compares their results bit by bit.
 */
#include "KernelProcessing/TestHost.h"

#include <algorithm>

namespace VykTest
{

// Contraction is off because a fused multiply-add rounds once where the CPU code rounds twice. In
// region, x is the width, z the row length and w the index of the first pixel. blur needs (local
// width + 2) * local height floats of local memory, 80 for an 8 x 8 group: one spare cell at
// either end of a row holds the neighbour from outside the group. Its barrier is needed because
// own[-1] and own[1] are mostly written by other work items.
const char* const kKernelSource = R"(
#pragma OPENCL FP_CONTRACT OFF

int Index(int4 region, int x) { return region.w + get_global_id(1) * region.z + x; }

kernel void gain(global const float* from, global float* to, int4 region, float factor, float bias)
{
    const int i = Index(region, get_global_id(0));
    to[i] = from[i] * factor + bias;
}

kernel void lookUp(global const float* from, global float* to, int4 region, global const float* lut, int size)
{
    const int i = Index(region, get_global_id(0));
    to[i] = lut[clamp((int)(from[i] * size), 0, size - 1)];
}

kernel void blur(global const float* from, global float* to, int4 region, local float* tile)
{
    const int x = get_global_id(0);
    local float* own = tile + get_local_id(1) * (get_local_size(0) + 2) + get_local_id(0) + 1;
    own[0] = from[Index(region, x)];
    if (get_local_id(0) == 0) own[-1] = from[Index(region, max(x - 1, 0))];
    if (get_local_id(0) == get_local_size(0) - 1) own[1] = from[Index(region, min(x + 1, region.x - 1))];
    barrier(CLK_LOCAL_MEM_FENCE);
    to[Index(region, x)] = own[-1] * 0.25f + own[0] * 0.5f + own[1] * 0.25f;
}

kernel __attribute__((reqd_work_group_size(4, 1, 1)))
void groupsOfFour(global const float* from, global float* to, int4 region)
{
    to[Index(region, get_global_id(0))] = get_local_size(0);
}
)";

namespace
{

float* Floats(const KernelTask::Argument& argument)
{
    // The argument must carry a buffer; the cast throws if it is of another kind than the CPU's.
    return static_cast<float*>(dynamic_cast<CPUKernelBuffer&>(*argument.buffer).GetData());
}

/// The destination gets pixel(row of the source, x), by way of the thread's scratch memory.
template <class Pixel>
bool RunRows(CPUKernelThread& thread, const ThreadBlock& block, const KernelTask::Argument* arguments,
             Pixel pixel)
{
    const BufferRect& region = arguments[2].region;
    // Must hold at least block.width floats, as a row is finished here before it is copied to the
    // destination.
    auto* scratch = static_cast<float*>(thread.AcquireLocalBuffer());
    for (int y = block.y; y < block.y + block.height; ++y)
    {
        // Counted in floats. With the rectangle at (3, 2) and rows of 13, the first row starts at
        // 2 * 13 + 3 = 29.
        const int start = (region.rect.Y() + y) * region.row + region.rect.X();
        const float* row = Floats(arguments[0]) + start;
        for (int x = 0; x < block.width; ++x)
            scratch[x] = pixel(row, block.x + x);
        std::copy_n(scratch, block.width, Floats(arguments[1]) + start + block.x);
    }
    thread.ReleaseLocalBuffer(scratch);
    return true;
}

}  // namespace

bool CpuHost::RunKernel(CPUKernelThread* thread, const ThreadBlock& block, const CPUKernelTask& task) const
{
    // Lets a test take over the whole call, before the ID or the arguments are looked at.
    if (insteadOfKernels) return insteadOfKernels(thread, block);
    const KernelTask::Argument* arguments = task.GetArgs();
    const auto run = [&](auto pixel) { return RunRows(*thread, block, arguments, pixel); };
    // The signature is checked before the arguments are read, which guarantees that index 3 and 4
    // exist and hold floats.
    if (task.GetKernelID() == kGain && task.CheckSignature("bbrff"))
        return run([&](const float* row, int x) {
            return row[x] * arguments[3].floatValue + arguments[4].floatValue;
        });
    if (task.GetKernelID() == kLookUp && task.CheckSignature("bbrbi"))
        return run([lut = Floats(arguments[3]), size = arguments[4].intValue](const float* row, int x) {
            // Converts first and clamps afterwards, as lookUp does in the OpenCL source.
            return lut[std::clamp(static_cast<int>(row[x] * size), 0, size - 1)];
        });
    // Three arguments suffice here, while the OpenCL kernel has a fourth for its local memory. The
    // last column is the region's, not the block's, so inner block borders leave no seam.
    if (task.GetKernelID() == kBlur && task.CheckSignature("bbr"))
        return run([last = arguments[2].region.rect.Width() - 1](const float* row, int x) {
            return row[std::max(x - 1, 0)] * 0.25f + row[x] * 0.5f + row[std::min(x + 1, last)] * 0.25f;
        });
    // An unknown ID or a signature that does not match is reported as a failure.
    return false;
}

std::unique_ptr<CPUKernelProcessor> Make(const CpuHost& host)
{
    // The processor gets a heap copy, so the caller's host may be a temporary.
    return std::unique_ptr<CPUKernelProcessor>(CPUKernelProcessor::Create(new CpuHost(host)));
}

std::unique_ptr<OpenCLKernelProcessor> Make(const OpenClHost& host)
{
    return std::unique_ptr<OpenCLKernelProcessor>(OpenCLKernelProcessor::Create(new OpenClHost(host)));
}

OpenClHost HostOn(const VykCL::DeviceInfo& device)
{
    OpenClHost host;
    host.device = device;
    return host;
}

ResourceRef<KernelTask> MakeTask(KernelProcessor& processor, int id,
                                 const std::vector<KernelTask::Argument>& arguments)
{
    // Arguments are pushed in the given order, which decides both the signature and the kernel's
    // argument indices.
    ResourceRef<KernelTask> task = processor.AcquireTask(id);
    for (const KernelTask::Argument& argument : arguments)
        task->PushArg(argument);
    return task;
}

}  // namespace VykTest
