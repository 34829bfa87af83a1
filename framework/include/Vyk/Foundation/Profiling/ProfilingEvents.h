#pragma once

#include <Vyk/Foundation/Geometry/Size.h>
#include <Vyk/Foundation/Samples/SampleFormat.h>

#include <cstdint>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

namespace Vyk
{

enum class ProfilingEventType : int
{
    StartScope = 0,
    EndScope = 1,
    ImageAllocation = 2,
    ImageDeallocation = 3,
};

/// How a scope was given its parent.
enum class LinkKind : int
{
    ExplicitParent = 0,
    CurrentTask = 1,
};

/// One record of the profiler. Each new one takes the next id of the process; copies keep it.
class VYK_API ProfilingEvent
{
public:
    virtual ~ProfilingEvent();
    virtual ProfilingEventType Type() const = 0;

    int Id() const { return id_; }

    /// Nanoseconds since the profiler was first used.
    std::uint64_t ClockTime() const { return clockTime_; }

    /// The scope it belongs to; for a start the parent, for an end the scope that ends.
    int TaskId() const { return taskId_; }

protected:
    ProfilingEvent(std::uint64_t clockTime, int taskId);
    ProfilingEvent(const ProfilingEvent&) = default;
    ProfilingEvent& operator=(const ProfilingEvent&) = default;

private:
    int id_;
    std::uint64_t clockTime_;
    int taskId_;
};

class VYK_API StartScopeEvent : public ProfilingEvent
{
public:
    StartScopeEvent(std::uint64_t clockTime, int parentId, LinkKind link, std::vector<std::string>&& labels);
    ProfilingEventType Type() const override { return ProfilingEventType::StartScope; }

    LinkKind Link() const { return link_; }
    const std::vector<std::string>& Labels() const { return labels_; }

private:
    LinkKind link_;
    std::vector<std::string> labels_;
};

class VYK_API EndScopeEvent : public ProfilingEvent
{
public:
    EndScopeEvent(std::uint64_t clockTime, int scopeId) : ProfilingEvent(clockTime, scopeId) {}
    ProfilingEventType Type() const override { return ProfilingEventType::EndScope; }
};

class VYK_API ImageAllocationEvent : public ProfilingEvent
{
public:
    ImageAllocationEvent(std::uint64_t clockTime, int taskId, const Size& size, SampleType type,
                         SampleLayout layout, std::uint64_t bytes, const std::vector<std::string>& labels);
    ProfilingEventType Type() const override { return ProfilingEventType::ImageAllocation; }

    const Size& ImageSize() const { return size_; }
    SampleType ImageSampleType() const { return type_; }
    SampleLayout ImageSampleLayout() const { return layout_; }
    std::uint64_t Bytes() const { return bytes_; }
    const std::vector<std::string>& Labels() const { return labels_; }

private:
    Size size_;
    SampleType type_;
    SampleLayout layout_;
    std::uint64_t bytes_;
    std::vector<std::string> labels_;
};

class VYK_API ImageDeallocationEvent : public ProfilingEvent
{
public:
    ImageDeallocationEvent(std::uint64_t clockTime, int taskId, int allocationId)
        : ProfilingEvent(clockTime, taskId), allocationId_(allocationId)
    {
    }
    ProfilingEventType Type() const override { return ProfilingEventType::ImageDeallocation; }

    int AllocationId() const { return allocationId_; }

private:
    int allocationId_;
};

/// The events of each thread in the order of recording; the key numbers the threads.
using ProfilingEvents = std::unordered_map<int, std::vector<std::shared_ptr<const ProfilingEvent>>>;

/// What was recorded and not cleared.
VYK_API ProfilingEvents GetProfilingEvents();

}  // namespace Vyk
