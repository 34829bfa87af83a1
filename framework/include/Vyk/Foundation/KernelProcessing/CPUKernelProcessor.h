#pragma once

#include <Vyk/Foundation/KernelProcessing/CPUKernelThread.h>
#include <Vyk/Foundation/KernelProcessing/KernelProcessor.h>

namespace Vyk::Foundation::KernelProcessing
{

class VYK_API ICPUKernelProcessorCreationData : public IKernelProcessorCreationData
{
public:
    /// Less than 1 means 1.
    virtual int GetThreadCount() const = 0;
    virtual bool IsSSEEnabled() const = 0;

    /// Runs the task's kernel over one block. All threads call it at once; an exception counts as false.
    virtual bool RunKernel(CPUKernelThread* thread, const ThreadBlock& block,
                           const CPUKernelTask& task) const = 0;
};

class VYK_API CPUKernelBuffer final : public KernelBuffer
{
public:
    static constexpr std::uint64_t kAlignment = 256;

    void Clear() override;
    std::uint64_t GetSize() const override { return size_; }

    /// For kernels, which find their buffers in the task's arguments.
    void* GetData() const { return data_.GetBuffer(); }

private:
    friend class CPUKernelProcessor;

    static CPUKernelBuffer* Create(std::uint64_t size);
    CPUKernelBuffer(MemoryBuffer data, std::uint64_t size) : data_(std::move(data)), size_(size) {}

    MemoryBuffer data_;
    std::uint64_t size_;
};

class VYK_API CPUKernelTask final : public KernelTask
{
private:
    friend class CPUKernelProcessor;

    static CPUKernelTask* Create();
    CPUKernelTask() = default;
};

/// Cuts each task into blocks and deals them out to its threads in turn.
class VYK_API CPUKernelProcessor : public KernelProcessor
{
public:
    /// Takes the creation data over, also when it fails. The caller owns the processor.
    static CPUKernelProcessor* Create(const ICPUKernelProcessorCreationData* creationData);
    ~CPUKernelProcessor() override;

    /// Returns when all blocks have run, also those after one that failed. It ignores the dependencies.
    bool Enqueue(KernelTask* task, const KernelTaskList& dependencies) override;

    /// Always 512 MiB; it limits nothing.
    std::uint64_t GetTotalMemorySize() const override;

    KernelTask* CreateTask() override;
    KernelBuffer* CreateBuffer(std::uint64_t size) override;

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

    bool IsSSEEnabled() const { return host_.IsSSEEnabled(); }

    /// Null for anything but a CPUKernelBuffer.
    static void* GetBufferData(ResourceRef<KernelBuffer> buffer);

    /// Prints the task and its arguments.
    static void DumpTask(const KernelTask* task);

protected:
    explicit CPUKernelProcessor(const ICPUKernelProcessorCreationData* creationData);

private:
    const ICPUKernelProcessorCreationData& host_;
    std::vector<std::unique_ptr<CPUKernelThread>> threads_;
};

}  // namespace Vyk::Foundation::KernelProcessing
