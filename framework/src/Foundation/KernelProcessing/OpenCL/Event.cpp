#include <Vyk/Foundation/KernelProcessing/OpenCL/Event.h>

#include "Foundation/KernelProcessing/OpenCL/Driver.h"

namespace VykCL
{

Event::Event(std::shared_ptr<Context> context, cl_event event) : event_(event), context_(std::move(context))
{
}

Event::Event(const Event& other) : event_(other.event_), context_(other.context_)
{
    if (event_) Check(OpenCl().clRetainEvent(event_));
}

Event& Event::operator=(const Event& other)
{
    if (event_ == other.event_) return *this;
    if (event_) Check(OpenCl().clReleaseEvent(event_));
    event_ = other.event_;
    context_ = other.context_;
    if (event_) Check(OpenCl().clRetainEvent(event_));
    return *this;
}

Event::~Event()
{
    if (event_) Check(OpenCl().clReleaseEvent(event_));
}

bool Event::Wait() const { return !event_ || Check(OpenCl().clWaitForEvents(1, &event_)); }

bool Event::GetProfilingInfo(std::uint32_t property, std::size_t size, void* value,
                             std::size_t* sizeReturned) const
{
    return event_ && Check(OpenCl().clGetEventProfilingInfo(event_, property, size, value, sizeReturned));
}

std::uint64_t Event::GetProfilingTime(std::uint32_t property) const
{
    return InfoOrZero<cl_ulong>(*this, &Event::GetProfilingInfo, property);
}

std::uint64_t Event::GetProfilingTime() const
{
    cl_ulong start = 0, end = 0;
    const bool read = GetProfilingInfo(CL_PROFILING_COMMAND_START, sizeof start, &start, nullptr) &&
                      GetProfilingInfo(CL_PROFILING_COMMAND_END, sizeof end, &end, nullptr);
    return read ? end - start : 0;
}

EventList::EventList(const Event& first, const Event& second, const Event& third, const Event& fourth)
    : EventList()
{
    for (const Event* event : {&first, &second, &third, &fourth})
        Insert(*event);
}

EventList::EventList(const EventList& other) : events_(other.events_), context_(other.context_)
{
    for (cl_event event : events_)
        Check(OpenCl().clRetainEvent(event));
}

EventList& EventList::operator=(const EventList& other)
{
    if (this == &other) return *this;
    Clear();
    context_ = other.context_;
    events_ = other.events_;
    for (cl_event event : events_)
        Check(OpenCl().clRetainEvent(event));
    return *this;
}

EventList::~EventList() { Clear(); }

void EventList::Insert(const Event& event)
{
    if (!event) return;
    context_ = event.context_;
    events_.push_back(event.event_);
    Check(OpenCl().clRetainEvent(event.event_));
}

void EventList::Clear()
{
    for (cl_event event : events_)
        Check(OpenCl().clReleaseEvent(event));
    events_.clear();
}

bool EventList::Wait() const
{
    const auto [count, events] = GetParams();
    return count == 0 || Check(OpenCl().clWaitForEvents(count, events));
}

EventList::Params EventList::GetParams() const
{
    return {static_cast<std::uint32_t>(events_.size()), events_.empty() ? nullptr : events_.data()};
}

}  // namespace VykCL
