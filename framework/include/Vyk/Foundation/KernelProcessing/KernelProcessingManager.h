#pragma once

#include <Vyk/Foundation/KernelProcessing/KernelCorrection.h>
#include <Vyk/Foundation/KernelProcessing/KernelProcessor.h>
#include <Vyk/Foundation/KernelProcessing/OpenCL/DeviceInfo.h>

namespace Vyk::Foundation::KernelProcessing
{

/// What the host notes about a device. The fields that begin with "host" mean what it likes.
struct DeviceInitDetails
{
    std::uint64_t hostValue1 = 0;
    std::uint64_t hostValue2 = 0;
    std::int32_t hostCode = 0;
    bool hasThread = false;  ///< whether threadIndex means anything
    bool hostFlag = false;
    std::uint64_t totalMemorySize = 0;
    std::uint64_t reservedMemorySize = 0;
    std::uint64_t usedMemorySize = 0;
    std::int32_t threadIndex = 0;

    // An update leaves these as they were inserted.
    std::int32_t hostNumber = 0;
    bool hostMark = false;
    std::string hostText1;
    std::string hostText2;
    std::string hostText3;
    std::string hostText4;
};

/// The host's; the manager only keeps it.
struct alignas(4) MiniBenchmarkData
{
    unsigned char bytes[1004] = {};
};

/// Gives each processor a thread, and spreads groups of corrections over them.
///
/// InsertThread, Dump and the functions about groups take the manager's lock. The others take none:
/// corrections may call them, but nobody while a thread or a device is inserted.
class VYK_API KernelProcessingManager
{
public:
    struct ThreadInfo
    {
        int kind = 0;  ///< 0 OpenCL on a GPU, 1 OpenCL on another device, 2 not OpenCL
        std::uint64_t totalMemorySize = 0;
        std::uint64_t reservedMemorySize = 0;
        std::uint64_t usedMemorySize = 0;
    };

    KernelProcessingManager();

    /// Deletes the corrections of open groups without running them.
    ~KernelProcessingManager();

    /// Takes the processor over, also when it fails.
    bool InsertThread(KernelProcessor* processor, const MiniBenchmarkData& benchmark);
    int GetNThreads() const;
    bool IsAvailable() const { return GetNThreads() > 0; }
    bool GetThreadInfo(int thread, ThreadInfo& info) const;

    /// One for each thread, valid until the next is inserted; null without threads.
    const MiniBenchmarkData* GetMiniBenchmarkData() const;

    /// The smallest id that no open group has.
    int BeginGroup();

    /// Takes the correction over, also when there is no such group.
    bool Enqueue(int group, KernelCorrection* correction);
    std::uint64_t GetGroupTaskSize(int group) const;

    /// Deals the corrections out to the threads in turn, the largest first, waits for all and deletes them;
    /// then frees the pooled buffers without references. False when one failed, or when there is no thread.
    bool EndGroup(int group);

    /// Through the processor of that thread.
    ResourceRef<KernelBuffer> AllocBuffer(int thread, std::uint64_t size);
    void FreeBuffer(ResourceRef<KernelBuffer>& buffer);
    bool ReadBytes(int thread, void* destination, ResourceRef<KernelBuffer> buffer, std::uint64_t offset,
                   std::uint64_t size);
    bool WriteBytes(int thread, const void* source, ResourceRef<KernelBuffer> buffer, std::uint64_t offset,
                    std::uint64_t size);

    bool InsertDeviceInitDetails(const DeviceInitDetails& details);
    bool UpdateDeviceInitDetails(int index, const DeviceInitDetails& details);

    /// The memory sizes are the current ones of the record's thread; without one they are not written.
    bool GetDeviceInitDetails(int index, DeviceInitDetails& details) const;
    int GetNDevices() const;

    /// The GPUs of a list have the device numbers 0 to 7, its CPUs 8 to 15. This is the list's index of the
    /// first device whose number is a bit of the mask, or -1.
    static int GetDeviceIndex(const std::vector<VykCL::DeviceInfo>& devices, std::uint32_t mask);
    static bool IsOpenCLGPUDevice(int deviceNumber);
    static bool IsOpenCLCPUDevice(int deviceNumber);

    /// A switch for the host, off at first; the manager does not look at it.
    void EnableKernelCorrections(bool enable);
    bool AreKernelCorrectionsEnabled() const;

    /// Appends the state of every processor.
    void Dump(std::string& text) const;

private:
    void ReleaseUnused();

    struct Impl;
    std::unique_ptr<Impl> impl_;
};

/// The process has one slot where the host can keep its manager; the host also deletes it. This reads the
/// slot without its lock.
VYK_API KernelProcessingManager* GetKernelProcessingManagerInstance();

/// The slot, to read or write until it is unlocked.
VYK_API KernelProcessingManager** LockKernelProcessingManagerInstance();
VYK_API void UnlockKernelProcessingManagerInstance();

}  // namespace Vyk::Foundation::KernelProcessing
