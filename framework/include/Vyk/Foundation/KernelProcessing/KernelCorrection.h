#pragma once

#include <Vyk/Foundation/Threads/Locks.h>

namespace Vyk::Foundation::KernelProcessing
{

class KernelProcessor;

/// The host's unit of work: it drives whichever processor it is given, on that processor's thread.
class VYK_API KernelCorrection
{
public:
    KernelCorrection() = default;
    virtual ~KernelCorrection();

    /// An exception counts as false. The manager is locked meanwhile: calling its InsertThread, Dump or
    /// anything about groups from here never returns.
    virtual bool Process(KernelProcessor* processor) = 0;

    /// The cost, relative to the others of its group. An exception or NaN counts as 0.
    virtual double GetSize() const;

    bool GetStatus() const { return status_; }
    void SetCompleted(bool status);
    void WaitForCompletion() const;

private:
    bool status_ = false;
    FlagWaiter completion_;
};

}  // namespace Vyk::Foundation::KernelProcessing
