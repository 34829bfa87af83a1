#include <Vyk/Foundation/KernelProcessing/KernelTask.h>

#include <algorithm>
#include <string_view>

namespace Vyk::Foundation::KernelProcessing
{

KernelTask::KernelTask() = default;
KernelTask::~KernelTask() = default;

void KernelTask::Clear()
{
    std::fill_n(arguments_.begin(), count_, Argument());
    count_ = 0;
    tooManyArgs_ = false;
}

void KernelTask::Set(int kernelId)
{
    Clear();
    kernelId_ = kernelId;
}

void KernelTask::PushArg(const Argument& argument)
{
    if (count_ < kMaxArgs)
        arguments_[count_++] = argument;
    else
        tooManyArgs_ = true;
}

bool KernelTask::CheckSignature(const char* signature) const
{
    if (!signature) return false;
    const std::string_view letters = signature;
    return std::equal(letters.begin(), letters.end(), GetArgs(), GetArgs() + count_,
                      [](char letter, const Argument& argument) {
                          return argument.kind >= kIntArg && argument.kind <= kBufferRectArg &&
                                 letter == "ifbr"[argument.kind];
                      });
}

void KernelTaskList::Append(KernelTask* task)
{
    if (count_ < std::ssize(tasks_)) tasks_[count_++] = task;
}

void KernelTaskList::Append(const KernelTaskList& other)
{
    const int count = other.count_;  // the other list may be this one
    for (int i = 0; i < count; ++i)
        Append(other.tasks_[i]);
}

}  // namespace Vyk::Foundation::KernelProcessing
