#pragma once

#include <Vyk/Foundation/KernelProcessing/BufferRect.h>
#include <Vyk/Foundation/KernelProcessing/OpenCL/Context.h>

namespace VykCL
{

class MemoryObject;
class Program;

/// Keeps its arguments between launches: one thread uses it from the first argument to the enqueueing.
class VYK_API Kernel
{
public:
    /// The program must have been built.
    static std::unique_ptr<Kernel> Create(const Program& program, const char* name);
    Kernel(const Kernel&) = delete;
    Kernel& operator=(const Kernel&) = delete;
    ~Kernel();

    bool SetArg(std::uint32_t index, std::size_t size, const void* value);
    bool SetArg(std::uint32_t index, const MemoryObject& memory);
    bool SetArg(int index, int value);
    bool SetArg(int index, float value);

    /// As an int4: width, height, row, and the index of the first element.
    bool SetArg(int index, const Vyk::Foundation::KernelProcessing::BufferRect& region);

    /// Local memory, as the argument after the one that was set last, or as the first after ClearArgs.
    bool PushLocalArg(std::size_t size);
    void ClearArgs() { nextIndex_ = 0; }

    bool GetFunctionName(std::string& name) const;
    bool GetKernelInfo(std::uint32_t property, std::size_t size, void* value,
                       std::size_t* sizeReturned) const;
    bool GetKernelWorkGroupInfo(std::uint32_t property, std::size_t size, void* value,
                                std::size_t* sizeReturned) const;

    /// The most items that a work group can have; 0 after a failure.
    std::size_t GetWorkGroupSize() const;

private:
    friend class Context;

    Kernel(std::shared_ptr<Context> context, cl_kernel kernel);

    cl_kernel kernel_;
    std::shared_ptr<Context> context_;
    std::uint32_t nextIndex_ = 0;
};

}  // namespace VykCL
