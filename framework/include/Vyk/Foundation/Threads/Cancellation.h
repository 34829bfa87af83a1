#pragma once

#include <Vyk/Foundation/Export.h>

#include <atomic>

/// Asked by long operations whether they shall stop.
class VYK_API Testable
{
public:
    /// True means stop.
    virtual bool Test() const = 0;
    virtual ~Testable();

    bool operator()() const { return Test(); }
};

/// A flag that any thread may set while others test it.
class VYK_API CancellableTestable : public Testable
{
public:
    bool Test() const override { return cancelled_; }
    ~CancellableTestable() override;

    void Cancel() { cancelled_ = true; }
    void Uncancel() { cancelled_ = false; }

private:
    std::atomic<bool> cancelled_{false};
};
