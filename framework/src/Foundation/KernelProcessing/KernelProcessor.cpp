/*
 * Keeps the tasks and buffers of one processor for reuse. Images, LUTs and small buffers come from
 * three pools, each with one buffer size; a buffer asked for by size is loose, counted through
 * IncResourceRefCount and deleted with its last reference. Recycle returns disposed items to their
 * pools, and ReleaseUnused also deletes those that are available. CreateBuffer and CreateTask
 * supply the objects.
 */
#include <Vyk/Foundation/KernelProcessing/KernelProcessor.h>

#include <algorithm>
#include <cstdio>
#include <set>

namespace Vyk::Foundation::KernelProcessing
{

namespace
{

// The values index Impl::pools, so their order must match the list in its constructor.
enum BufferKind : int
{
    kImage,
    kLut,
    kSmall,
};

constexpr std::uint64_t kElementSize = 4;
constexpr std::uint64_t kSmallBufferSize = 1024;

struct BufferPool
{
    const char* heading;
    std::uint64_t bufferSize;
    ResourcePool<KernelBuffer> buffers = {};
};

// Without this a negative size would wrap to a huge unsigned one.
std::uint64_t NotNegative(int size) { return std::max(size, 0); }

}  // namespace

struct KernelProcessor::Impl
{
    // An image size of 256 makes buffers of 256 * 256 * 4 = 262144 bytes; a LUT size of 256 makes
    // 1024.
    Impl(std::uint64_t imageSize, std::uint64_t lutSize)
        : pools{{"Image buffers:\n", imageSize * imageSize * kElementSize},
                {"LUT buffers:\n", lutSize * kElementSize},
                {"Matrix buffers:\n", kSmallBufferSize}}
    {
    }

    /// The loose buffers, and as many of each pool as the count says.
    std::uint64_t MemorySize(int ResourcePool<KernelBuffer>::Counts::*count) const
    {
        std::uint64_t size = 0;
        for (const BufferPool& pool : pools)
            size += pool.buffers.GetCounts().*count * pool.bufferSize;
        // Loose buffers count in full whichever count is asked for, so they add to reserved and
        // used memory alike.
        const ScopeLocker locker(looseLock);
        for (const KernelBuffer* buffer : looseBuffers)
            size += buffer->GetSize();
        return size;
    }

    ResourcePool<KernelTask> tasks;
    BufferPool pools[3];
    VYKCriticalSection looseLock;
    // Not owned: a buffer lives by its references and leaves the set just before it is deleted.
    std::set<KernelBuffer*> looseBuffers;
    ResourceRef<KernelBuffer> randomSamples;
    int deviceId = -1;
};

IKernelProcessorCreationData::~IKernelProcessorCreationData() = default;

KernelProcessor::KernelProcessor(const IKernelProcessorCreationData* creationData)
    : creationData_(creationData)
{
    const int imageSize = GetImageSize();
    const int lutSize = GetLUTSize();
    impl_ = std::make_unique<Impl>(NotNegative(imageSize), NotNegative(lutSize));
}

KernelProcessor::~KernelProcessor()
{
    // What is still in the set has references that may outlive the processor, which is its owner.
    for (KernelBuffer* buffer : impl_->looseBuffers)
        Abandon(*buffer);
}

void KernelProcessor::IncResourceRefCount(IResourceNode* node, int delta)
{
    auto* buffer = dynamic_cast<KernelBuffer*>(node);
    if (!buffer || buffer->IncRefCount(delta) != 0) return;
    buffer->Clear();
    {
        // Out of the set before the delete, or MemorySize could read a deleted buffer. The lock
        // ends first, so the destructor runs without it.
        const ScopeLocker locker(impl_->looseLock);
        impl_->looseBuffers.erase(buffer);
    }
    delete buffer;
}

bool KernelProcessor::Finish() { return true; }
bool KernelProcessor::EnqueueBarrier() { return true; }

std::uint64_t KernelProcessor::GetReservedMemorySize() const
{
    return impl_->MemorySize(&ResourcePool<KernelBuffer>::Counts::all);
}

std::uint64_t KernelProcessor::GetUsedMemorySize() const
{
    return impl_->MemorySize(&ResourcePool<KernelBuffer>::Counts::used);
}

ResourceRef<KernelBuffer> KernelProcessor::AcquireImageBuffer() { return AcquireBuffer(int{kImage}); }
ResourceRef<KernelBuffer> KernelProcessor::AcquireLUTBuffer() { return AcquireBuffer(int{kLut}); }
ResourceRef<KernelBuffer> KernelProcessor::AcquireSmallBuffer() { return AcquireBuffer(int{kSmall}); }

ResourceRef<KernelBuffer> KernelProcessor::AcquireBuffer(int kind)
{
    // Kinds outside the enum get an empty reference, as the array has no pool for them.
    if (kind >= kImage && kind <= kSmall)
        return AcquireBuffer(impl_->pools[kind].buffers, impl_->pools[kind].bufferSize);
    std::puts("returning an invalid buffer");
    std::fflush(stdout);
    return {};
}

ResourceRef<KernelBuffer> KernelProcessor::AcquireBuffer(ResourcePool<KernelBuffer>& pool, std::uint64_t size)
{
    // A new buffer is made only when the pool has none to hand out.
    if (ResourceRef<KernelBuffer> buffer = pool.Acquire()) return buffer;
    return pool.AddAndAcquire(CreateBuffer(size));
}

ResourceRef<KernelBuffer> KernelProcessor::AcquireBuffer(std::uint64_t size)
{
    std::unique_ptr<KernelBuffer> buffer(CreateBuffer(size));
    if (!buffer) return {};
    buffer->SetOwner(this);
    {
        const ScopeLocker locker(impl_->looseLock);
        // The unique_ptr still holds the buffer here, so nothing leaks if the insertion throws.
        impl_->looseBuffers.insert(buffer.get());
    }
    return ResourceRef<KernelBuffer>(buffer.release());
}

ResourceRef<KernelTask> KernelProcessor::AcquireTask(int kernelId)
{
    ResourceRef<KernelTask> task = impl_->tasks.Acquire();
    if (!task) task = impl_->tasks.AddAndAcquire(CreateTask());
    // Reused and new tasks alike get their kernel here.
    if (task) task->Set(kernelId);
    return task;
}

void KernelProcessor::Recycle()
{
    impl_->tasks.RecycleDisposed();
    for (BufferPool& pool : impl_->pools)
        pool.buffers.RecycleDisposed();
}

void KernelProcessor::ReleaseUnused()
{
    // Disposed items become available first, so the deletion below reaches them too.
    Recycle();
    impl_->tasks.DeleteAvailable();
    for (BufferPool& pool : impl_->pools)
        pool.buffers.DeleteAvailable();
}

KernelBuffer* KernelProcessor::GetRandomSampleBuffer() const { return impl_->randomSamples.Get(); }

void KernelProcessor::SetRandomSampleBuffer(KernelBuffer* buffer)
{
    // Counted, because a host needs a reference to read it, and that may outlive ours.
    if (buffer) Abandon(*buffer);
    impl_->randomSamples = ResourceRef<KernelBuffer>(buffer);
}

int KernelProcessor::GetDeviceID() const { return impl_->deviceId; }
void KernelProcessor::SetDeviceID(int id) { impl_->deviceId = id; }

void KernelProcessor::Dump(std::string& text) const
{
    text += "** Kernel Processor **\n";
    for (const BufferPool& pool : impl_->pools)
    {
        pool.buffers.Dump(text += pool.heading);
        text += '\n';
    }
    impl_->tasks.Dump(text += "Tasks:\n");
    text += "\nAllocated memory size:" + std::to_string(GetReservedMemorySize());
    text += "\nUsed memory size:" + std::to_string(GetUsedMemorySize()) + "\n";
}

}  // namespace Vyk::Foundation::KernelProcessing
