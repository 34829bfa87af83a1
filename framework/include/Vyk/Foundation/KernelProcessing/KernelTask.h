#pragma once

#include <Vyk/Foundation/KernelProcessing/BufferRect.h>
#include <Vyk/Foundation/KernelProcessing/KernelBuffer.h>

#include <array>

namespace Vyk::Foundation::KernelProcessing
{

/// One call of one of the host's kernels. It does not keep its buffers alive: hold them until it is enqueued.
class VYK_API KernelTask : public IResourceNode
{
public:
    static constexpr int kMaxArgs = 20;

    enum ArgumentKind : std::int32_t
    {
        kEmptyArg = -1,
        kIntArg,
        kFloatArg,
        kBufferArg,
        kBufferRectArg,
    };

    struct Argument
    {
        Argument() {}
        Argument(int value) : kind(kIntArg), intValue(value) {}
        Argument(float value) : kind(kFloatArg), floatValue(value) {}
        Argument(KernelBuffer* value) : kind(kBufferArg), buffer(value) {}
        Argument(const BufferRect& value) : kind(kBufferRectArg), region(value) {}

        ArgumentKind kind = kEmptyArg;
        int intValue = 0;
        float floatValue = 0;
        KernelBuffer* buffer = nullptr;
        BufferRect region;
    };

    KernelTask();
    ~KernelTask() override;

    /// Drops the arguments; the kernel id stays.
    void Clear() override;

    /// Clears the task and names its kernel.
    void Set(int kernelId);

    /// An argument beyond kMaxArgs is dropped, and processors refuse the task until it is cleared.
    void PushArg(const Argument& argument);
    bool HasTooManyArgs() const { return tooManyArgs_; }

    int GetKernelID() const { return kernelId_; }
    int GetNArgs() const { return count_; }
    const Argument* GetArgs() const { return arguments_.data(); }

    /// The signature has a letter for each argument: i, f, b for a buffer, or r for a BufferRect.
    bool CheckSignature(const char* signature) const;

private:
    int kernelId_ = -1;
    int count_ = 0;
    bool tooManyArgs_ = false;
    std::array<Argument, kMaxArgs> arguments_;
};

/// The tasks that another one waits for; it does not keep them alive. A sixth is dropped, which does no harm
/// among the tasks of one processor: they run in order anyway.
class VYK_API KernelTaskList
{
public:
    KernelTaskList() = default;
    KernelTaskList(KernelTask* a) : count_(1), tasks_{a} {}
    KernelTaskList(KernelTask* a, KernelTask* b) : count_(2), tasks_{a, b} {}
    KernelTaskList(KernelTask* a, KernelTask* b, KernelTask* c) : count_(3), tasks_{a, b, c} {}
    KernelTaskList(KernelTask* a, KernelTask* b, KernelTask* c, KernelTask* d) : count_(4), tasks_{a, b, c, d}
    {
    }
    KernelTaskList(const ResourceRef<KernelTask>& task) : KernelTaskList(task.Get()) {}

    void Append(KernelTask* task);
    void Append(const ResourceRef<KernelTask>& task) { Append(task.Get()); }
    void Append(const KernelTaskList& other);
    void Clear() { count_ = 0; }

    int GetNTasks() const { return count_; }

    /// The index is not checked. An entry may be null.
    KernelTask* GetTask(int index) const { return tasks_[index]; }

private:
    int count_ = 0;
    std::array<KernelTask*, 5> tasks_ = {};
};

}  // namespace Vyk::Foundation::KernelProcessing
