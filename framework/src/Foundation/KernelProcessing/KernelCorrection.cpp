/*
 * Lets one thread report a correction's outcome and others wait for it.
 */
#include <Vyk/Foundation/KernelProcessing/KernelCorrection.h>

namespace Vyk::Foundation::KernelProcessing
{

KernelCorrection::~KernelCorrection() = default;

double KernelCorrection::GetSize() const { return 1.0; }

void KernelCorrection::SetCompleted(bool status)
{
    // Stored before the event is set, so a woken waiter reads it.
    status_ = status;
    completion_.Set();
}

void KernelCorrection::WaitForCompletion() const { completion_.Wait(); }

}  // namespace Vyk::Foundation::KernelProcessing
