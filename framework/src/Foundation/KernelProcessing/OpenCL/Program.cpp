#include <Vyk/Foundation/Files/FileSystem.h>
#include <Vyk/Foundation/KernelProcessing/OpenCL/Program.h>

#include "Foundation/KernelProcessing/OpenCL/Driver.h"
#include "Foundation/Log/FrameworkLog.h"

namespace VykCL
{

namespace
{

constexpr const char* kBuild = "VykCL::Program::Build";

/// Empty when the file cannot be read.
std::string ReadSource(const char* path)
{
    try
    {
        return path ? Vyk::ReadFileIntoString_throws(path) : "";
    }
    catch (const std::exception&)
    {
        return {};
    }
}

bool LogBuildLog(cl_program program, cl_device_id device, std::size_t index,
                 const std::source_location& caller = std::source_location::current())
{
    const auto query = OpenCl().clGetProgramBuildInfo;
    std::size_t size = 0;
    cl_int status = query(program, device, CL_PROGRAM_BUILD_LOG, 0, nullptr, &size);
    if (!Check(status, caller) || size == 0)
        return Vyk::FailFmt("{}::{} clGetProgramBuildInfo querying size failed on device #{} (status: {}).",
                            kBuild, __LINE__, index, status);

    std::string log(size, '\0');
    status = query(program, device, CL_PROGRAM_BUILD_LOG, size, log.data(), nullptr);
    if (!Check(status, caller))
        return Vyk::FailFmt("{}::{} clGetProgramBuildInfo failed on device #{} (status: {}).", kBuild,
                            __LINE__, index, status);

    while (!log.empty() && (log.back() < ' ' || log.back() > '~'))
        log.pop_back();
    Vyk::LogErrorFmt("{}::{} cl build log for device#{}:\n{}.", kBuild, __LINE__, index, log);
    return true;
}

}  // namespace

std::unique_ptr<Program> Program::CreateWithSource(const std::shared_ptr<Context>& context,
                                                   std::uint32_t count, const char* const* texts,
                                                   const std::size_t* lengths)
{
    if (!context) return nullptr;
    cl_int status = CL_SUCCESS;
    cl_program program = OpenCl().clCreateProgramWithSource(
        context->context_, count, const_cast<const char**>(texts), lengths, &status);
    if (status != CL_SUCCESS || !program) return nullptr;
    return std::unique_ptr<Program>(new Program(context, program));
}

std::unique_ptr<Program> Program::CreateWithFile(const std::shared_ptr<Context>& context, const char* path)
{
    return CreateWithFiles(context, 1, &path);
}

std::unique_ptr<Program> Program::CreateWithFiles(const std::shared_ptr<Context>& context,
                                                  std::uint32_t count, const char* const* paths)
{
    if (count == 0 || !paths) return nullptr;
    std::vector<std::string> sources(count);
    std::vector<const char*> texts;
    std::vector<std::size_t> lengths;
    for (std::uint32_t i = 0; i < count; ++i)
    {
        sources[i] = ReadSource(paths[i]);
        if (sources[i].empty()) return nullptr;
        texts.push_back(sources[i].data());
        lengths.push_back(sources[i].size());
    }
    return CreateWithSource(context, count, texts.data(), lengths.data());
}

std::unique_ptr<Program> Program::CreateWithBinary(const std::shared_ptr<Context>& context, std::size_t size,
                                                   const unsigned char* binary)
{
    if (!context) return nullptr;
    cl_int status = CL_SUCCESS, loadStatus = CL_SUCCESS;
    cl_program program = OpenCl().clCreateProgramWithBinary(context->context_, 1, &context->device_, &size,
                                                            &binary, &loadStatus, &status);
    std::unique_ptr<Program> made(program ? new Program(context, program) : nullptr);
    if (!Check(status) || !Check(loadStatus)) return nullptr;
    return made;
}

Program::Program(std::shared_ptr<Context> context, cl_program program)
    : program_(program), context_(std::move(context))
{
}

Program::~Program() { Check(OpenCl().clReleaseProgram(program_)); }

bool Program::Build(const char* options)
{
    cl_uint count = 0;
    cl_int status =
        OpenCl().clGetProgramInfo(program_, CL_PROGRAM_NUM_DEVICES, sizeof count, &count, nullptr);
    if (!Check(status) || count == 0)
        return Vyk::FailFmt("{}::{} clGetProgramInfo NUM_DEVICES failed (status: {})", kBuild, __LINE__,
                            status);

    std::vector<cl_device_id> devices(count);
    status = OpenCl().clGetProgramInfo(program_, CL_PROGRAM_DEVICES, count * sizeof(cl_device_id),
                                       devices.data(), nullptr);
    if (!Check(status))
        return Vyk::FailFmt("{}::{} clGetProgramInfo DEVICES failed (status: {})", kBuild, __LINE__, status);

    status = OpenCl().clBuildProgram(program_, count, devices.data(), options, nullptr, nullptr);
    if (Check(status)) return true;
    Vyk::LogErrorFmt("{}::{} clBuildProgram failed with status (status: {}).", kBuild, __LINE__, status);
    for (std::size_t i = 0; i < devices.size(); ++i)
        LogBuildLog(program_, devices[i], i);
    return false;
}

bool Program::GetBinary(std::vector<unsigned char>& binary) const
{
    binary.clear();
    std::size_t size = 0;
    if (!Check(OpenCl().clGetProgramInfo(program_, CL_PROGRAM_BINARY_SIZES, sizeof size, &size, nullptr)) ||
        size == 0)
        return false;
    binary.resize(size);
    unsigned char* bytes = binary.data();
    return Check(OpenCl().clGetProgramInfo(program_, CL_PROGRAM_BINARIES, sizeof bytes, &bytes, nullptr));
}

}  // namespace VykCL
