#include <Vyk/Foundation/KernelProcessing/OpenCL/Kernel.h>
#include <Vyk/Foundation/KernelProcessing/OpenCL/MemoryObject.h>
#include <Vyk/Foundation/KernelProcessing/OpenCL/Program.h>

#include "Foundation/KernelProcessing/OpenCL/Driver.h"

namespace VykCL
{

std::unique_ptr<Kernel> Kernel::Create(const Program& program, const char* name)
{
    if (!name) return nullptr;
    cl_int status = CL_SUCCESS;
    cl_kernel kernel = OpenCl().clCreateKernel(program.program_, name, &status);
    if (!Check(status) || !kernel) return nullptr;
    return std::unique_ptr<Kernel>(new Kernel(program.context_, kernel));
}

Kernel::Kernel(std::shared_ptr<Context> context, cl_kernel kernel)
    : kernel_(kernel), context_(std::move(context))
{
}

Kernel::~Kernel() { Check(OpenCl().clReleaseKernel(kernel_)); }

bool Kernel::SetArg(std::uint32_t index, std::size_t size, const void* value)
{
    nextIndex_ = index + 1;
    return Check(OpenCl().clSetKernelArg(kernel_, index, size, value));
}

bool Kernel::SetArg(std::uint32_t index, const MemoryObject& memory)
{
    if (memory.context_ == context_) return SetArg(index, sizeof(cl_mem), &memory.memory_);

    // A driver may accept the memory of another context, and abort at the launch.
    nextIndex_ = index + 1;
    return Check(CL_INVALID_MEM_OBJECT);
}

bool Kernel::SetArg(int index, int value) { return SetArg(index, sizeof value, &value); }
bool Kernel::SetArg(int index, float value) { return SetArg(index, sizeof value, &value); }

bool Kernel::SetArg(int index, const Vyk::Foundation::KernelProcessing::BufferRect& region)
{
    const auto& rect = region.rect;
    const std::int64_t first = std::int64_t{region.row} * rect.Y() + rect.X();
    const cl_int4 value = {{rect.Width(), rect.Height(), region.row, static_cast<cl_int>(first)}};
    if (value.s[3] == first) return SetArg(index, sizeof value, &value);

    // Kernels count elements in 32 bits.
    nextIndex_ = index + 1;
    return Check(CL_INVALID_ARG_VALUE);
}

bool Kernel::PushLocalArg(std::size_t size) { return SetArg(nextIndex_, size, nullptr); }

bool Kernel::GetFunctionName(std::string& name) const
{
    name.clear();
    std::size_t size = 0;
    if (!GetKernelInfo(CL_KERNEL_FUNCTION_NAME, 0, nullptr, &size)) return false;
    std::string text(size, '\0');
    if (!GetKernelInfo(CL_KERNEL_FUNCTION_NAME, size, text.data(), nullptr)) return false;
    name = text.c_str();
    return true;
}

bool Kernel::GetKernelInfo(std::uint32_t property, std::size_t size, void* value,
                           std::size_t* sizeReturned) const
{
    return Check(OpenCl().clGetKernelInfo(kernel_, property, size, value, sizeReturned));
}

bool Kernel::GetKernelWorkGroupInfo(std::uint32_t property, std::size_t size, void* value,
                                    std::size_t* sizeReturned) const
{
    return Check(
        OpenCl().clGetKernelWorkGroupInfo(kernel_, context_->device_, property, size, value, sizeReturned));
}

std::size_t Kernel::GetWorkGroupSize() const
{
    return InfoOrZero<std::size_t>(*this, &Kernel::GetKernelWorkGroupInfo, CL_KERNEL_WORK_GROUP_SIZE);
}

}  // namespace VykCL
