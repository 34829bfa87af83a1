#pragma once

#include <cstddef>
#include <functional>

inline namespace VykDng
{

/// What the DNG layer asks of the program that it works for.
class dng_host
{
public:
    virtual ~dng_host() = default;

    /// Calls the task for each number below the count, in any order and on any threads. Throws what a task
    /// throws.
    virtual void PerformTasks(std::size_t count, const std::function<void(std::size_t)>& task)
    {
        for (std::size_t i = 0; i < count; ++i)
            task(i);
    }

    /// Throws dng_exception when the work shall stop.
    virtual void SniffForAbort() {}
};

}  // namespace VykDng
