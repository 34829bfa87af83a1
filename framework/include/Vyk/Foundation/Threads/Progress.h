#pragma once

#include <Vyk/Foundation/Threads/Cancellation.h>
#include <Vyk/Foundation/Threads/Locks.h>

#include <atomic>
#include <functional>
#include <string>

namespace Vyk
{

/// What a long operation reports to, from 0.0 to 1.0, and asks whether to stop. Any thread may use it. Loads,
/// saves and exports do so only on the thread that called them, the tasks of a graph on their own.
class VYK_API Progress
{
public:
    /// Can be cancelled with Cancel.
    Progress();

    /// Asks the caller's test, which may be null.
    explicit Progress(Testable* test);
    Progress(const Progress&) = delete;
    Progress& operator=(const Progress&) = delete;
    virtual ~Progress();

    virtual void Cancel();
    virtual const Testable* GetCancellationTest() const;
    virtual bool TestCancel() const;
    virtual void AddCurrentProgress(double delta);
    virtual void SetCurrentStep(const std::string& step);
    virtual void EndCurrentStep(const std::string& step);

    std::string CurrentStep() const;
    bool IsCompleted() const { return completed_; }
    double ProgressValue() const { return value_; }

    /// Adds what is missing to 1.0.
    void Complete();

protected:
    VYKCriticalSection lock_;

private:
    std::atomic<bool> completed_{false};
    std::atomic<bool> stepIsComing_{false};
    std::atomic<double> value_{0.0};
    VYKCriticalSection stepLock_;  ///< the other one is held while a host is told
    std::string currentStep_;
    CancellableTestable ownTest_;
    Testable* test_;
};

/// Calls a function with each increment and the new total, one call at a time. Meanwhile other threads may
/// ask and cancel it.
class VYK_API ProgressWithCallback : public Progress
{
public:
    using Callback = std::function<void(double delta, double total)>;

    explicit ProgressWithCallback(const Callback& callback);
    ~ProgressWithCallback() override;
    void AddCurrentProgress(double delta) override;

private:
    Callback callback_;
};

}  // namespace Vyk
