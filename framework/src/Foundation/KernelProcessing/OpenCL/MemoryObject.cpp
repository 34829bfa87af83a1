#include <Vyk/Foundation/KernelProcessing/OpenCL/MemoryObject.h>

#include "Foundation/KernelProcessing/OpenCL/Driver.h"

namespace VykCL
{

MemoryObject::MemoryObject(std::shared_ptr<Context> context, cl_mem memory)
    : memory_(memory), context_(std::move(context))
{
}

MemoryObject::~MemoryObject() { Check(OpenCl().clReleaseMemObject(memory_)); }

bool MemoryObject::GetMemObjectInfo(std::uint32_t property, std::size_t size, void* value,
                                    std::size_t* sizeReturned) const
{
    return Check(OpenCl().clGetMemObjectInfo(memory_, property, size, value, sizeReturned));
}

std::size_t MemoryObject::GetSize() const
{
    return InfoOrZero<std::size_t>(*this, &MemoryObject::GetMemObjectInfo, CL_MEM_SIZE);
}

std::unique_ptr<Buffer> Buffer::Create(const std::shared_ptr<Context>& context, std::uint64_t flags,
                                       std::size_t size, void* hostMemory)
{
    if (!context) return nullptr;
    cl_int status = CL_SUCCESS;
    cl_mem memory = OpenCl().clCreateBuffer(context->context_, flags, size, hostMemory, &status);
    if (!Check(status) || !memory) return nullptr;
    return std::unique_ptr<Buffer>(new Buffer(context, memory));
}

Buffer::~Buffer() = default;

std::unique_ptr<Image2D> Image2D::Create(const std::shared_ptr<Context>& context, std::uint64_t flags,
                                         const cl_image_format* format, std::size_t width, std::size_t height,
                                         std::size_t hostPitch, void* hostMemory)
{
    if (!context) return nullptr;
    cl_int status = CL_SUCCESS;
    cl_mem memory = OpenCl().clCreateImage2D(context->context_, flags, format, width, height, hostPitch,
                                             hostMemory, &status);
    if (!Check(status) || !memory) return nullptr;
    return std::unique_ptr<Image2D>(new Image2D(context, memory));
}

Image2D::~Image2D() = default;

bool Image2D::GetImageInfo(std::uint32_t property, std::size_t size, void* value,
                           std::size_t* sizeReturned) const
{
    return Check(OpenCl().clGetImageInfo(memory_, property, size, value, sizeReturned));
}

std::size_t Image2D::GetWidth() const
{
    return InfoOrZero<std::size_t>(*this, &Image2D::GetImageInfo, CL_IMAGE_WIDTH);
}

std::size_t Image2D::GetHeight() const
{
    return InfoOrZero<std::size_t>(*this, &Image2D::GetImageInfo, CL_IMAGE_HEIGHT);
}

}  // namespace VykCL
