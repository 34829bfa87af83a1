#pragma once

#include <Vyk/Foundation/KernelProcessing/KernelTask.h>
#include <Vyk/Foundation/KernelProcessing/ResourcePool.h>

#include <memory>

namespace Vyk::Foundation::KernelProcessing
{

/// What the host tells a processor about its kernels. The answers must not change while the processor lives.
class VYK_API IKernelProcessorCreationData
{
public:
    IKernelProcessorCreationData() = default;
    IKernelProcessorCreationData(const IKernelProcessorCreationData&) = default;
    IKernelProcessorCreationData& operator=(const IKernelProcessorCreationData&) = default;
    virtual ~IKernelProcessorCreationData();

    /// An image buffer holds the square of this many elements of 4 bytes.
    virtual int GetImageSize() const = 0;

    /// A LUT buffer holds this many elements of 4 bytes.
    virtual int GetLUTSize() const = 0;

    /// Never called.
    virtual void Reserved() const {}

    /// False when the task cannot be run.
    virtual bool GetWorkSize(const KernelTask* task, int& width, int& height) const = 0;
};

/// Runs the host's numbered kernels, and owns the buffers and tasks for it. One thread at a time enqueues;
/// any thread may acquire, release and transfer.
class VYK_API KernelProcessor : public IResourceOwner
{
public:
    /// Takes the creation data over.
    explicit KernelProcessor(const IKernelProcessorCreationData* creationData);
    ~KernelProcessor() override;

    void IncResourceRefCount(IResourceNode* node, int delta) override;

    /// Runs the task once the dependencies are done. It may still be running when this returns.
    virtual bool Enqueue(KernelTask* task, const KernelTaskList& dependencies) = 0;

    /// Waits for all that was enqueued.
    virtual bool Finish();

    /// Later tasks start after the earlier ones have ended.
    virtual bool EnqueueBarrier();

    /// In bytes: of the device, of all buffers, and of the buffers that have references.
    virtual std::uint64_t GetTotalMemorySize() const = 0;
    virtual std::uint64_t GetReservedMemorySize() const;
    virtual std::uint64_t GetUsedMemorySize() const;

    /// What the Acquire functions fill their pools with; the caller owns it. A buffer may be null.
    virtual KernelTask* CreateTask() = 0;
    virtual KernelBuffer* CreateBuffer(std::uint64_t size) = 0;

    // Transfers count in bytes, are complete when they return, and touch nothing between the rows. They give
    // false for a null pointer, a buffer of another kind of processor, and bytes beyond the buffer's end.

    virtual bool WriteBytes(const void* source, std::uint64_t sourcePitch, ResourceRef<KernelBuffer> buffer,
                            std::uint64_t offset, std::uint64_t destinationPitch, std::uint64_t rowLength,
                            std::uint64_t rowCount) = 0;
    virtual bool WriteBytes(const void* source, ResourceRef<KernelBuffer> buffer, std::uint64_t offset,
                            std::uint64_t size) = 0;
    virtual bool ReadBytes(void* destination, std::uint64_t destinationPitch,
                           ResourceRef<KernelBuffer> buffer, std::uint64_t offset, std::uint64_t sourcePitch,
                           std::uint64_t rowLength, std::uint64_t rowCount) = 0;
    virtual bool ReadBytes(void* destination, ResourceRef<KernelBuffer> buffer, std::uint64_t offset,
                           std::uint64_t size) = 0;

    /// From pools that grow as needed; empty when there is no memory. A small buffer has 1024 bytes.
    ResourceRef<KernelBuffer> AcquireImageBuffer();
    ResourceRef<KernelBuffer> AcquireLUTBuffer();
    ResourceRef<KernelBuffer> AcquireSmallBuffer();
    ResourceRef<KernelTask> AcquireTask(int kernelId);

    /// Belongs to no pool and is freed with its last reference. An int would name the protected overload.
    ResourceRef<KernelBuffer> AcquireBuffer(std::uint64_t size);

    /// Frees what the pools hold that has no reference.
    void ReleaseUnused();

    /// Null where the processor has none. The processor keeps it.
    KernelBuffer* GetRandomSampleBuffer() const;

    int GetImageSize() const { return creationData_->GetImageSize(); }
    int GetLUTSize() const { return creationData_->GetLUTSize(); }

    /// The index of its thread in the manager; -1 before it is inserted.
    int GetDeviceID() const;
    void SetDeviceID(int id);

    /// Appends the state of the pools.
    void Dump(std::string& text) const;

protected:
    /// The kinds are 0 image, 1 LUT and 2 small.
    ResourceRef<KernelBuffer> AcquireBuffer(int kind);
    ResourceRef<KernelBuffer> AcquireBuffer(ResourcePool<KernelBuffer>& pool, std::uint64_t size);

    /// Takes the buffer over.
    void SetRandomSampleBuffer(KernelBuffer* buffer);

    /// Clears what the pools hold that has no reference.
    void Recycle();

private:
    struct Impl;
    std::unique_ptr<const IKernelProcessorCreationData> creationData_;
    std::unique_ptr<Impl> impl_;
};

}  // namespace Vyk::Foundation::KernelProcessing
