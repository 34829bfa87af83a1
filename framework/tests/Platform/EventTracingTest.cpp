/*
 * Sends trace events and checks that the listener gets them only while a TraceProvider lives, and
 * only up to the level it was set for.
 */
#include "Platform/EventTracing.h"

#include <vector>

#include <gtest/gtest.h>

using namespace Vyk;

TEST(EventTracing, EventsReachTheListenerWhileAProviderLives)
{
    std::vector<std::string> names;
    const auto write = [](const char* name, int level) {
        WriteTraceEvent({name, TraceOpcode::Start, NewTraceActivityId(), {}, level});
    };

    SetTraceListener([&names](const TraceEvent& event) { names.push_back(event.name); }, 3);
    write("without provider", 1);
    {
        const TraceProvider provider;
        EXPECT_TRUE(IsTraceEnabled(3));
        EXPECT_FALSE(IsTraceEnabled());
        write("heard", 3);
        write("too verbose", 4);
        // An empty listener ends delivery although the provider still lives, so "heard" stays the
        // only name.
        SetTraceListener({});
        write("without listener", 1);
    }
    EXPECT_EQ(names, std::vector<std::string>{"heard"});
    EXPECT_NE(NewTraceActivityId(), NewTraceActivityId());
}
