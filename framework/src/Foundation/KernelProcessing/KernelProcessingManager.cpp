/*
 * Spreads groups of corrections over processor threads. A host inserts processors, opens a group
 * with BeginGroup, fills it through Enqueue and runs it with EndGroup, which sorts by size, deals
 * the corrections to the threads and returns when they are done. The manager owns processors and
 * corrections alike, and a correction that has run is deleted once its status is collected. Beside
 * this it keeps device records, passes buffer calls to the processor of a given thread, and holds
 * the slot for one shared manager pointer.
 */
#include <Vyk/Foundation/KernelProcessing/KernelProcessingManager.h>
#include <Vyk/Foundation/KernelProcessing/KernelProcessorThread.h>
#include <Vyk/Foundation/KernelProcessing/OpenCLKernelProcessor.h>

#include "Foundation/Errors/ExceptionBarrier.h"
#include "Platform/OpenClApi.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <tuple>

namespace Vyk::Foundation::KernelProcessing
{

namespace
{

using Corrections = std::vector<std::unique_ptr<KernelCorrection>>;

constexpr int kDevicesOfAKind = 8;

enum ThreadKind : int
{
    kOpenCLOnGpu,
    kOpenCLElsewhere,
    kNotOpenCL,
};

// Members are destroyed in reverse order, so the thread has ended before a correction it may still
// be working on is deleted.
struct ThreadEntry
{
    /// Waits for the pending correction and deletes it: its status, or true when there is none.
    bool Collect()
    {
        const std::unique_ptr<KernelCorrection> correction = std::move(pending);
        if (correction) correction->WaitForCompletion();
        return !correction || correction->GetStatus();
    }

    std::unique_ptr<KernelCorrection> pending;
    ThreadKind kind;
    std::unique_ptr<KernelProcessorThread> thread;
};

ThreadKind KindOf(const KernelProcessor& processor)
{
    const auto* openCl = dynamic_cast<const OpenCLKernelProcessor*>(&processor);
    if (!openCl) return kNotOpenCL;
    return openCl->GetDeviceInfo().deviceType == CL_DEVICE_TYPE_GPU ? kOpenCLOnGpu : kOpenCLElsewhere;
}

// A size that can't be had counts as 0, and so does NaN, which has no place in the order of a
// multimap.
double SizeOf(const KernelCorrection& correction)
{
    const double size =
        CallAndLogExceptions("KernelCorrection::GetSize", [&] { return correction.GetSize(); }).value_or(0);
    return std::isnan(size) ? 0 : size;
}

Corrections LargestFirst(Corrections corrections)
{
    // Each size is asked for once and kept as the key. Equal sizes stay in the order they were
    // enqueued.
    std::multimap<double, std::unique_ptr<KernelCorrection>, std::greater<>> bySize;
    for (auto& correction : corrections)
        bySize.emplace(SizeOf(*correction), std::move(correction));
    corrections.clear();
    for (auto& [size, correction] : bySize)
        corrections.push_back(std::move(correction));
    return corrections;
}

bool FailAll(const Corrections& corrections)
{
    for (const auto& correction : corrections)
        correction->SetCompleted(false);
    return false;
}

// Deals the corrections out in turn: with 2 threads and 5 corrections the first thread gets 0, 2
// and 4. A thread's last correction is collected before it gets the next, so a slow one holds up
// the whole deal. Corrections need at least one thread, as the index is taken modulo the number of
// threads.
bool RunAll(Corrections corrections, std::vector<ThreadEntry>& threads)
{
    bool succeeded = true;
    for (std::size_t i = 0; i < corrections.size(); ++i)
    {
        ThreadEntry& entry = threads[i % threads.size()];
        succeeded &= entry.Collect();
        entry.thread->Enqueue(corrections[i].get());
        entry.pending = std::move(corrections[i]);
    }
    for (ThreadEntry& entry : threads)
        succeeded &= entry.Collect();
    return succeeded;
}

template <class Record>
auto MemorySizesOf(Record& record)
{
    // A tuple of references: assigning to it writes the record's fields.
    return std::tie(record.totalMemorySize, record.reservedMemorySize, record.usedMemorySize);
}

auto CurrentMemorySizes(const KernelProcessor& processor)
{
    return std::tuple{processor.GetTotalMemorySize(), processor.GetReservedMemorySize(),
                      processor.GetUsedMemorySize()};
}

template <class Details>
auto UpdatedFieldsOf(Details& details)
{
    // These are the fields an update may change; the rest of a record stays as inserted.
    return std::tuple_cat(std::tie(details.hostValue1, details.hostValue2, details.hostCode,
                                   details.hasThread, details.hostFlag, details.threadIndex),
                          MemorySizesOf(details));
}

struct InstanceSlot
{
    VYKCriticalSection lock;
    KernelProcessingManager* manager = nullptr;
};

/// Never destroyed: a host's static objects may empty the slot.
InstanceSlot& Slot()
{
    static InstanceSlot& slot = *new InstanceSlot;
    return slot;
}

}  // namespace

struct KernelProcessingManager::Impl
{
    /// Null when there is no such thread.
    KernelProcessor* Processor(int thread) const
    {
        return thread >= 0 && thread < std::ssize(threads) ? threads[thread].thread->GetProcessor() : nullptr;
    }

    VYKCriticalSection lock;
    std::vector<ThreadEntry> threads;
    std::vector<MiniBenchmarkData> benchmarks;
    std::map<int, Corrections> groups;
    std::vector<DeviceInitDetails> devices;
    std::atomic<bool> correctionsEnabled = false;
};

KernelProcessingManager::KernelProcessingManager() : impl_(std::make_unique<Impl>()) {}

KernelProcessingManager::~KernelProcessingManager()
{
    const ScopeLocker locker(impl_->lock);

    // First the corrections, whose destructors may still use the manager and its processors.
    std::exchange(impl_->groups, {}).clear();
    impl_->threads.clear();
}

// Takes over the processor in any case, so one that is refused is deleted here.
bool KernelProcessingManager::InsertThread(KernelProcessor* processor, const MiniBenchmarkData& benchmark)
{
    std::unique_ptr<KernelProcessor> owned(processor);
    if (!owned) return false;
    const ScopeLocker locker(impl_->lock);
    std::unique_ptr<KernelProcessorThread> thread(new (std::nothrow)
                                                      KernelProcessorThread(owned.release(), 1));
    if (!thread) return false;
    const ThreadKind kind = KindOf(*processor);
    // The ID equals the index that the thread is about to get in the list.
    processor->SetDeviceID(GetNThreads());

    // Both lists grow, or neither.
    impl_->threads.reserve(impl_->threads.size() + 1);
    impl_->benchmarks.push_back(benchmark);
    impl_->threads.push_back({nullptr, kind, std::move(thread)});
    return true;
}

int KernelProcessingManager::GetNThreads() const { return static_cast<int>(impl_->threads.size()); }

bool KernelProcessingManager::GetThreadInfo(int thread, ThreadInfo& info) const
{
    const KernelProcessor* processor = impl_->Processor(thread);
    if (!processor) return false;
    info.kind = impl_->threads[thread].kind;
    MemorySizesOf(info) = CurrentMemorySizes(*processor);
    return true;
}

const MiniBenchmarkData* KernelProcessingManager::GetMiniBenchmarkData() const
{
    // Entry i belongs to thread i. The pointer holds only until InsertThread lets the vector grow.
    return impl_->benchmarks.empty() ? nullptr : impl_->benchmarks.data();
}

int KernelProcessingManager::BeginGroup()
{
    const ScopeLocker locker(impl_->lock);
    // The lowest free number: with 0 and 2 open the new group is 1. A number is free again once
    // EndGroup has taken its group out.
    int id = 0;
    while (!impl_->groups.try_emplace(id).second)
        ++id;
    return id;
}

bool KernelProcessingManager::Enqueue(int group, KernelCorrection* correction)
{
    // Declared before the lock, so that a refused correction is deleted after the lock is
    // released.
    std::unique_ptr<KernelCorrection> owned(correction);
    const ScopeLocker locker(impl_->lock);
    const auto found = impl_->groups.find(group);
    if (!owned || found == impl_->groups.end()) return false;
    found->second.push_back(std::move(owned));
    return true;
}

std::uint64_t KernelProcessingManager::GetGroupTaskSize(int group) const
{
    const ScopeLocker locker(impl_->lock);
    const auto found = impl_->groups.find(group);
    // This is the number of corrections, not the sum of their GetSize.
    return found == impl_->groups.end() ? 0 : found->second.size();
}

bool KernelProcessingManager::EndGroup(int group)
{
    // Held until the last correction is done. A Process that called BeginGroup, Enqueue or another
    // locking method from its thread would wait for ever; the buffer calls take no lock here.
    const ScopeLocker locker(impl_->lock);
    const auto ended = impl_->groups.extract(group);
    if (!ended) return false;
    // The corrections are still marked as completed, so that nobody waits for them in vain, and
    // are deleted on return.
    if (!IsAvailable()) return FailAll(ended.mapped());
    const bool succeeded = RunAll(LargestFirst(std::move(ended.mapped())), impl_->threads);
    ReleaseUnused();
    return succeeded;
}

void KernelProcessingManager::ReleaseUnused()
{
    for (ThreadEntry& entry : impl_->threads)
        entry.thread->ReleaseUnused();
}

ResourceRef<KernelBuffer> KernelProcessingManager::AllocBuffer(int thread, std::uint64_t size)
{
    KernelProcessor* processor = impl_->Processor(thread);
    // The 64-bit size selects a buffer outside the pools; an int would be taken as a pool kind.
    return processor ? processor->AcquireBuffer(size) : ResourceRef<KernelBuffer>();
}

// Drops only the caller's reference; others may keep the buffer.
void KernelProcessingManager::FreeBuffer(ResourceRef<KernelBuffer>& buffer) { buffer = {}; }

bool KernelProcessingManager::ReadBytes(int thread, void* destination, ResourceRef<KernelBuffer> buffer,
                                        std::uint64_t offset, std::uint64_t size)
{
    KernelProcessor* processor = impl_->Processor(thread);
    return processor && processor->ReadBytes(destination, std::move(buffer), offset, size);
}

bool KernelProcessingManager::WriteBytes(int thread, const void* source, ResourceRef<KernelBuffer> buffer,
                                         std::uint64_t offset, std::uint64_t size)
{
    KernelProcessor* processor = impl_->Processor(thread);
    return processor && processor->WriteBytes(source, std::move(buffer), offset, size);
}

bool KernelProcessingManager::InsertDeviceInitDetails(const DeviceInitDetails& details)
{
    impl_->devices.push_back(details);
    return true;
}

bool KernelProcessingManager::UpdateDeviceInitDetails(int index, const DeviceInitDetails& details)
{
    if (index < 0 || index >= GetNDevices()) return false;
    UpdatedFieldsOf(impl_->devices[index]) = UpdatedFieldsOf(details);
    return true;
}

bool KernelProcessingManager::GetDeviceInitDetails(int index, DeviceInitDetails& details) const
{
    if (index < 0 || index >= GetNDevices()) return false;
    DeviceInitDetails record = impl_->devices[index];
    // Sizes are live where the device has a thread. Elsewhere the caller's own values survive,
    // copied into the record before it replaces details.
    if (const KernelProcessor* processor = record.hasThread ? impl_->Processor(record.threadIndex) : nullptr)
        MemorySizesOf(record) = CurrentMemorySizes(*processor);
    else
        MemorySizesOf(record) = MemorySizesOf(details);
    details = std::move(record);
    return true;
}

int KernelProcessingManager::GetNDevices() const { return static_cast<int>(impl_->devices.size()); }

// Returns the first device in list order whose mask bit is set, or -1. GPUs take bits 0 to 7 and
// CPUs bits 8 to 15, each in order of appearance. For a CPU followed by two GPUs, mask 0x2 gives 2
// and mask 0x102 gives 0.
int KernelProcessingManager::GetDeviceIndex(const std::vector<VykCL::DeviceInfo>& devices, std::uint32_t mask)
{
    int nextGpu = 0, nextCpu = kDevicesOfAKind;
    for (int index = 0; index < std::ssize(devices); ++index)
    {
        const std::uint64_t type = devices[index].deviceType;
        // A number goes up only while in range, so a ninth GPU is passed over and never tests a
        // CPU bit.
        if (type == CL_DEVICE_TYPE_GPU && IsOpenCLGPUDevice(nextGpu) && (mask >> nextGpu++ & 1)) return index;
        if (type == CL_DEVICE_TYPE_CPU && IsOpenCLCPUDevice(nextCpu) && (mask >> nextCpu++ & 1)) return index;
    }
    return -1;
}

bool KernelProcessingManager::IsOpenCLGPUDevice(int deviceNumber)
{
    return deviceNumber >= 0 && deviceNumber < kDevicesOfAKind;
}

bool KernelProcessingManager::IsOpenCLCPUDevice(int deviceNumber)
{
    return deviceNumber >= kDevicesOfAKind && deviceNumber < 2 * kDevicesOfAKind;
}

void KernelProcessingManager::EnableKernelCorrections(bool enable) { impl_->correctionsEnabled = enable; }
bool KernelProcessingManager::AreKernelCorrectionsEnabled() const { return impl_->correctionsEnabled; }

void KernelProcessingManager::Dump(std::string& text) const
{
    const ScopeLocker locker(impl_->lock);
    for (int i = 0; i < GetNThreads(); ++i)
        impl_->threads[i].thread->Dump(text += "KernelProcessingThread(" + std::to_string(i) + "):\n");
}

KernelProcessingManager* GetKernelProcessingManagerInstance() { return Slot().manager; }

KernelProcessingManager** LockKernelProcessingManagerInstance()
{
    // A pointer to the slot itself, through which a host sets or clears the manager. After a
    // non-null result the caller must unlock.
    return Slot().lock.Lock() ? &Slot().manager : nullptr;
}

void UnlockKernelProcessingManagerInstance() { Slot().lock.Unlock(); }

}  // namespace Vyk::Foundation::KernelProcessing
