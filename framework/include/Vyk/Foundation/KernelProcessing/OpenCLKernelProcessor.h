#pragma once

#include <Vyk/Foundation/KernelProcessing/KernelProcessor.h>
#include <Vyk/Foundation/KernelProcessing/OpenCL/MemoryObject.h>

namespace Vyk::Foundation::KernelProcessing
{

class VYK_API IOpenCLKernelProcessorCreationData : public IKernelProcessorCreationData
{
public:
    virtual const VykCL::DeviceInfo& GetDeviceInfo() const = 0;
    virtual bool GetProgramSource(std::string& source) const = 0;
    virtual bool GetBuildOptions(std::string& options) const = 0;

    /// What OpenCLKernelProcessor::GetBinary gave for this device; false when there is none. A binary that is
    /// rejected makes the creation fail: delete it and try again, which builds the source.
    virtual bool GetProgramBinary(std::vector<unsigned char>& binary) const = 0;

    /// Ids count from 0. An empty name means that the id has no kernel here.
    virtual int GetNKernels() const = 0;
    virtual bool GetKernelName(int kernelId, std::string& name) const = 0;

    /// The arguments in local memory, which follow those of the task, and their sizes in bytes.
    virtual int GetNLocalArgs(int kernelId) const = 0;
    virtual std::uint64_t GetLocalArgSize(int kernelId, int index, std::uint64_t localWidth,
                                          std::uint64_t localHeight) const = 0;
};

class VYK_API OpenCLKernelBuffer final : public KernelBuffer
{
public:
    void Clear() override;
    std::uint64_t GetSize() const override { return size_; }
    std::shared_ptr<VykCL::Buffer> GetCLBuffer() const { return buffer_; }

private:
    friend class OpenCLKernelProcessor;

    static OpenCLKernelBuffer* Create(const std::shared_ptr<VykCL::Context>& context, std::uint64_t size);
    OpenCLKernelBuffer(std::shared_ptr<VykCL::Buffer> buffer, std::uint64_t size)
        : buffer_(std::move(buffer)), size_(size)
    {
    }

    std::shared_ptr<VykCL::Buffer> buffer_;
    std::uint64_t size_;
};

class VYK_API OpenCLKernelTask final : public KernelTask
{
public:
    void Clear() override;

    /// Of its last launch; invalid before the first.
    VykCL::Event GetCLEvent() const { return event_; }
    void SetCLEvent(const VykCL::Event& event) const { event_ = event; }

private:
    friend class OpenCLKernelProcessor;

    static OpenCLKernelTask* Create();
    OpenCLKernelTask() = default;

    mutable VykCL::Event event_;
};

/// Runs the tasks on one OpenCL device, in the order in which they were enqueued. Its random sample buffer
/// holds 8192 Gaussian floats, the same on every device.
class VYK_API OpenCLKernelProcessor final : public KernelProcessor
{
public:
    /// Builds the host's program. Takes the creation data over, also when it fails. The caller owns the
    /// processor.
    static OpenCLKernelProcessor* Create(const IOpenCLKernelProcessorCreationData* creationData);

    /// Waits for the tasks that are still running.
    ~OpenCLKernelProcessor() override;

    /// The work size must be at least 8 x 1; VykCL::Context::ComputeLocalWorkSize says which sizes run well.
    /// The task's and the local arguments together must be those of the kernel, and the buffers this
    /// processor's. For a dependency on another OpenCL processor the calling thread waits.
    bool Enqueue(KernelTask* task, const KernelTaskList& dependencies) override;
    bool Finish() override;
    bool EnqueueBarrier() override;
    std::uint64_t GetTotalMemorySize() const override;

    bool WriteBytes(const void* source, std::uint64_t sourcePitch, ResourceRef<KernelBuffer> buffer,
                    std::uint64_t offset, std::uint64_t destinationPitch, std::uint64_t rowLength,
                    std::uint64_t rowCount) override;
    bool WriteBytes(const void* source, ResourceRef<KernelBuffer> buffer, std::uint64_t offset,
                    std::uint64_t size) override;
    bool ReadBytes(void* destination, std::uint64_t destinationPitch, ResourceRef<KernelBuffer> buffer,
                   std::uint64_t offset, std::uint64_t sourcePitch, std::uint64_t rowLength,
                   std::uint64_t rowCount) override;
    bool ReadBytes(void* destination, ResourceRef<KernelBuffer> buffer, std::uint64_t offset,
                   std::uint64_t size) override;

    const VykCL::DeviceInfo& GetDeviceInfo() const;

    /// The built program, for the host's cache, behind a checksum that finds damage but not forgery. It holds
    /// native code: keep it where only the user can write.
    bool GetBinary(std::vector<unsigned char>& binary) const;

    /// Host memory of 8 bytes for each element of an image buffer, the caller's until it unlocks it. Null,
    /// and not locked, when there is none.
    void* LockIOBuffer();
    void UnlockIOBuffer();

private:
    explicit OpenCLKernelProcessor(const IOpenCLKernelProcessorCreationData* creationData);
    bool Init();
    bool UploadRandomSamples();
    KernelTask* CreateTask() override;
    KernelBuffer* CreateBuffer(std::uint64_t size) override;

    struct State;
    std::unique_ptr<State> state_;
};

}  // namespace Vyk::Foundation::KernelProcessing
