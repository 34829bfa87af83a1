#pragma once

#include <Vyk/Foundation/Export.h>

#include <functional>

/// A piece of work for a thread, a pool or the task scheduler.
class VYK_API Runnable
{
public:
    virtual ~Runnable();
    virtual void Run() = 0;

    Runnable(const Runnable&) = default;
    Runnable& operator=(const Runnable&) = default;

protected:
    Runnable() = default;
};

class VYK_API RunnableFunction : public Runnable
{
public:
    explicit RunnableFunction(const std::function<void()>& function) : function_(function) {}
    ~RunnableFunction() override;
    void Run() override { function_(); }

private:
    std::function<void()> function_;
};
