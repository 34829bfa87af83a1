/*
 * Checks that profiling scopes report their start and end, once to a trace listener and once to
 * the profiler. The first test turns each event into a line of text with Describe and also notes
 * its activity. The second records between StartProfiling and StopProfiling and reads the events
 * back. In both, the scopes stand in an inner block, so that their ends are reported before the
 * results are examined.
 */
#include <Vyk/Foundation/Profiling/ActivityScopes.h>
#include <Vyk/Foundation/Profiling/ProfilingEvents.h>

#include "Platform/EventTracing.h"

#include <sstream>

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

std::string Describe(const TraceEvent& event)
{
    std::ostringstream text;
    // The setting for words instead of digits affects bool fields only. So isCaching shows as
    // true, while sequential, printed as 1, is not carried as a bool.
    text << event.name << (event.opcode == TraceOpcode::Start ? " start" : " stop") << std::boolalpha;
    for (const TraceField& field : event.fields)
        std::visit([&](const auto& value) { text << ' ' << field.name << '=' << value; }, field.value);
    return text.str();
}

}  // namespace

TEST(ActivityScopes, TraceTheirArgumentsAndTheirEnd)
{
    const TraceProvider provider;
    std::vector<std::string> events;
    std::vector<TraceActivityId> activities;
    // The listener refers to the two local vectors, so it must be removed before they go away.
    SetTraceListener([&](const TraceEvent& event) {
        events.push_back(Describe(event));
        activities.push_back(event.activity);
    });
    {
        const ThreadGraphProfilingScope graph("Run", true);
        // Destroyed before graph, so its stop event comes first.
        const TileRequestService tiles(Size(6000, 4000), 3, true, 24);
    }
    SetTraceListener({});
    EXPECT_EQ(events,
              (std::vector<std::string>{
                  "ThreadGraph start step=Run sequential=1",
                  "TileRequestService start imageWidth=6000 imageHeight=4000 isCaching=true imageVersion=3 "
                  "numberOfTile=24",
                  "TileRequestService stop",
                  "ThreadGraph stop",
              }));
    // A start and its stop belong to one activity, here the first and the last event. The nested
    // scope has an activity of its own.
    EXPECT_EQ(activities.at(0), activities.at(3));
    EXPECT_NE(activities.at(0), activities.at(1));
}

TEST(ActivityScopes, AreScopesOfTheProfiler)
{
    // Events that earlier tests recorded would otherwise be counted among these.
    ClearProfilingEvents();
    StartProfiling();
    {
        const NodeProfilingScope node("Execute", "Sharpen", 4, 2, Size(8, 6), Size(4, 3));
        const ImageAllocationScope buffer(Size(8, 6), kSampleType8u, kSampleLayoutY, 48, "buffer");
    }
    StopProfiling();
    std::vector<std::string> labels;
    std::vector<ProfilingEventType> types;
    for (const auto& [thread, events] : GetProfilingEvents())
        for (const auto& event : events)
        {
            types.push_back(event->Type());
            // There is one start event, so the labels are those of the node. The image allocation
            // has event types of its own and leaves them alone.
            if (const auto* start = dynamic_cast<const StartScopeEvent*>(event.get()))
                labels = start->Labels();
        }
    ClearProfilingEvents();
    // The name of the scope's kind comes first, and numbers appear as text. The two sizes are not
    // among the labels.
    EXPECT_EQ(labels, (std::vector<std::string>{"Node", "Execute", "Sharpen", "4", "2"}));
    using enum ProfilingEventType;
    EXPECT_EQ(types, (std::vector{StartScope, ImageAllocation, ImageDeallocation, EndScope}));
}
