#pragma once

#include <Vyk/Foundation/Export.h>
#include <Vyk/Foundation/KernelProcessing/OpenCL/Types.h>

#include <cstddef>
#include <cstdint>
#include <memory>
#include <vector>

namespace VykCL
{

class Context;

/// The end of an enqueued command; invalid by default and after a failure. Keeps its context alive.
class VYK_API Event
{
public:
    Event() = default;
    Event(const Event& other);
    Event& operator=(const Event& other);
    ~Event();

    explicit operator bool() const { return IsValid(); }
    bool operator!() const { return !IsValid(); }

    /// A command can wait only for the events of its own context.
    bool BelongsTo(const Context& context) const { return context_.get() == &context; }

    /// An invalid event gives true at once.
    bool Wait() const;

    /// These need a queue with profiling. Times are nanoseconds, and 0 after a failure.
    bool GetProfilingInfo(std::uint32_t property, std::size_t size, void* value,
                          std::size_t* sizeReturned) const;
    std::uint64_t GetProfilingTime(std::uint32_t property) const;

    /// From the start of the command to its end.
    std::uint64_t GetProfilingTime() const;

private:
    friend class Context;
    friend class EventList;

    /// Takes the reference over.
    Event(std::shared_ptr<Context> context, cl_event event);
    bool IsValid() const { return event_ != nullptr; }

    cl_event event_ = nullptr;
    std::shared_ptr<Context> context_;
};

/// What a command waits for. Invalid events are left out.
class VYK_API EventList
{
public:
    EventList() = default;
    explicit EventList(const Event& first, const Event& second = {}, const Event& third = {},
                       const Event& fourth = {});
    EventList(const EventList& other);
    EventList& operator=(const EventList& other);
    ~EventList();

    void Insert(const Event& event);
    void Clear();
    bool Wait() const;

private:
    friend class Context;

    struct Params
    {
        std::uint32_t count;
        const cl_event* events;  // null when there are none, as OpenCL demands
    };
    Params GetParams() const;

    std::vector<cl_event> events_;
    std::shared_ptr<Context> context_;
};

}  // namespace VykCL
