/*
 * Adds up progress, keeps the name of the current step and answers whether to cancel by asking a
 * test, which may be null. The variant with a callback also reports each addition.
 */
#include <Vyk/Foundation/Threads/Progress.h>

#include <algorithm>

namespace Vyk
{

Progress::Progress() : test_(&ownTest_) {}
Progress::Progress(Testable* test) : test_(test) {}
Progress::~Progress() = default;

void Progress::Cancel()
{
    // A null test, or one that cannot be cancelled, gives null here, and the call does nothing.
    if (auto* test = dynamic_cast<CancellableTestable*>(test_)) test->Cancel();
}

const Testable* Progress::GetCancellationTest() const { return test_; }

bool Progress::TestCancel() const { return test_ && test_->Test(); }

void Progress::AddCurrentProgress(double delta) { value_ += delta; }

void Progress::SetCurrentStep(const std::string& step)
{
    // Another thread is about to replace the step, so hardly anybody would see this one.
    if (stepIsComing_.load() || stepIsComing_.exchange(true)) return;
    const ScopeLocker locker(stepLock_);
    // Reset before the assignment, so that a later caller queues for the lock instead of dropping
    // its newer step.
    stepIsComing_ = false;
    currentStep_ = step;
}

void Progress::EndCurrentStep(const std::string&) {}

std::string Progress::CurrentStep() const
{
    const ScopeLocker locker(stepLock_);
    return currentStep_;
}

void Progress::Complete()
{
    const ScopeLocker locker(lock_);
    // At 0.7 this adds 0.3; beyond 1 it adds nothing.
    AddCurrentProgress(std::max(0.0, 1.0 - value_));
    completed_ = true;
}

ProgressWithCallback::ProgressWithCallback(const Callback& callback) : callback_(callback) {}
ProgressWithCallback::~ProgressWithCallback() = default;

void ProgressWithCallback::AddCurrentProgress(double delta)
{
    const ScopeLocker locker(lock_);
    Progress::AddCurrentProgress(delta);
    // Runs under the lock, so reports come one at a time.
    callback_(delta, ProgressValue());
}

}  // namespace Vyk
