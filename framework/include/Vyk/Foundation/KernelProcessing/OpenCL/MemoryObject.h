/*
 * Wraps an OpenCL memory handle, with one derived class for buffers and one for 2D images. Outside
 * code gets an object from the static Create functions, as the constructors are not public. Each
 * object holds its handle together with a shared pointer to the context, which therefore lives at
 * least as long. Context and Kernel are friends, so they can reach the raw handle.
 */
#pragma once

#include <Vyk/Foundation/KernelProcessing/OpenCL/Context.h>

namespace VykCL
{

class VYK_API MemoryObject
{
public:
    // One object stands for one reference, and a copy would share the handle without having its
    // own.
    MemoryObject(const MemoryObject&) = delete;
    MemoryObject& operator=(const MemoryObject&) = delete;
    virtual ~MemoryObject();

    bool GetMemObjectInfo(std::uint32_t property, std::size_t size, void* value,
                          std::size_t* sizeReturned) const;

    /// In bytes; 0 after a failure.
    std::size_t GetSize() const;

protected:
    /// Takes the reference over.
    MemoryObject(std::shared_ptr<Context> context, cl_mem memory);

    cl_mem memory_;

private:
    friend class Context;
    friend class Kernel;

    // Destroyed after the destructor's body, so the context still exists there.
    std::shared_ptr<Context> context_;
};

class VYK_API Buffer : public MemoryObject
{
public:
    static std::unique_ptr<Buffer> Create(const std::shared_ptr<Context>& context, std::uint64_t flags,
                                          std::size_t size, void* hostMemory = nullptr);
    ~Buffer() override;

private:
    // Private, so std::make_unique cannot call it.
    Buffer(std::shared_ptr<Context> context, cl_mem memory) : MemoryObject(std::move(context), memory) {}
};

class VYK_API Image2D : public MemoryObject
{
public:
    static std::unique_ptr<Image2D> Create(const std::shared_ptr<Context>& context, std::uint64_t flags,
                                           const cl_image_format* format, std::size_t width,
                                           std::size_t height, std::size_t hostPitch,
                                           void* hostMemory = nullptr);
    ~Image2D() override;

    bool GetImageInfo(std::uint32_t property, std::size_t size, void* value, std::size_t* sizeReturned) const;

    /// 0 after a failure.
    std::size_t GetWidth() const;
    std::size_t GetHeight() const;

private:
    Image2D(std::shared_ptr<Context> context, cl_mem memory) : MemoryObject(std::move(context), memory) {}
};

}  // namespace VykCL
