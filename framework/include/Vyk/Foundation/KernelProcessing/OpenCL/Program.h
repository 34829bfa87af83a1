#pragma once

#include <Vyk/Foundation/KernelProcessing/OpenCL/Context.h>

namespace VykCL
{

class VYK_API Program
{
public:
    /// These log nothing. Without lengths the texts end at their NUL. An empty file is a failure.
    static std::unique_ptr<Program> CreateWithSource(const std::shared_ptr<Context>& context,
                                                     std::uint32_t count, const char* const* texts,
                                                     const std::size_t* lengths);
    static std::unique_ptr<Program> CreateWithFile(const std::shared_ptr<Context>& context, const char* path);
    static std::unique_ptr<Program> CreateWithFiles(const std::shared_ptr<Context>& context,
                                                    std::uint32_t count, const char* const* paths);

    /// The bytes reach the driver unchecked, and a damaged binary can crash it. It too has to be built.
    static std::unique_ptr<Program> CreateWithBinary(const std::shared_ptr<Context>& context,
                                                     std::size_t size, const unsigned char* binary);

    Program(const Program&) = delete;
    Program& operator=(const Program&) = delete;
    ~Program();

    /// A failure logs what the compiler said. The options may be null.
    bool Build(const char* options);
    bool GetBinary(std::vector<unsigned char>& binary) const;

private:
    friend class Kernel;

    Program(std::shared_ptr<Context> context, cl_program program);

    cl_program program_;
    std::shared_ptr<Context> context_;
};

}  // namespace VykCL
