/*
 * Checks what scopes and image functions record while profiling is switched on. The events go to a
 * store shared by the whole process and grouped by thread, which is why the fixture stops and
 * clears it around each test. The tests flatten the store into one list and follow the ids from
 * event to event.
 */
#include <Vyk/Foundation/Profiling/Profiling.h>
#include <Vyk/Foundation/Profiling/ProfilingEvents.h>

#include <atomic>
#include <thread>

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

/// Clean at both ends, so that no other test finds the events.
class Profiling : public testing::Test
{
protected:
    void SetUp() override { ClearProfilingEvents(); }
    void TearDown() override
    {
        StopProfiling();
        ClearProfilingEvents();
    }

    // Keeps the order within a thread and puts one thread after the other, so fixed indexes make
    // sense only where a single thread has recorded. The copied pointers keep the events alive
    // after a clear.
    static std::vector<std::shared_ptr<const ProfilingEvent>> AllEvents()
    {
        std::vector<std::shared_ptr<const ProfilingEvent>> all;
        for (const auto& [thread, events] : GetProfilingEvents())
            all.insert(all.end(), events.begin(), events.end());
        return all;
    }
};

}  // namespace

TEST_F(Profiling, ScopesNestOnAThreadAndRecordTheirEndAfterTheStop)
{
    // Made before the start, so it has id 0 and leaves no event, although it outlives the other
    // scopes.
    const ProfilingScope inert({"off"});
    StartProfiling();
    {
        const ProfilingScope outer({"outer", std::string("label")});
        {
            const ProfilingScope inner(std::vector<std::string>{"inner"});
            EXPECT_EQ(GetCurrentProfiledTaskId(), inner.GetId());
        }
        EXPECT_EQ(GetCurrentProfiledTaskId(), outer.GetId());
        // The outer scope is still open here. Its end must be recorded all the same, which makes
        // four events: two starts, the inner end and the outer end.
        StopProfiling();
    }
    EXPECT_EQ(inert.GetId(), 0);
    EXPECT_EQ(GetCurrentProfiledTaskId(), 0);

    const auto events = AllEvents();
    ASSERT_EQ(events.size(), 4u);
    const auto& outer = dynamic_cast<const StartScopeEvent&>(*events[0]);
    EXPECT_EQ(outer.Labels(), (std::vector<std::string>{"outer", "label"}));
    EXPECT_EQ(events[1]->TaskId(), outer.Id());
    EXPECT_EQ(events[2]->TaskId(), events[1]->Id());
    EXPECT_EQ(events[3]->Type(), ProfilingEventType::EndScope);
    EXPECT_EQ(events[3]->TaskId(), outer.Id());
}

TEST_F(Profiling, ImageBuffersBelongToTheirScope)
{
    EXPECT_EQ(RecordImageAllocation(Size(1, 1), kSampleType8u, kSampleLayoutY, 1, {}), 0);
    StartProfiling();
    const ProfilingScope scope(0, {"load"});
    const int id = RecordImageAllocation(Size(3, 2), kSampleType16u, kSampleLayoutY, 12, {"buffer"});
    RecordImageDeallocation(id);
    // Zero is the id given while profiling is off. Releasing it adds nothing, and the scope is
    // still open, so three events remain.
    RecordImageDeallocation(0);

    const auto events = AllEvents();
    ASSERT_EQ(events.size(), 3u);
    EXPECT_EQ(dynamic_cast<const StartScopeEvent&>(*events[0]).Link(), LinkKind::ExplicitParent);
    const auto& allocation = dynamic_cast<const ImageAllocationEvent&>(*events[1]);
    EXPECT_EQ(allocation.TaskId(), scope.GetId());
    EXPECT_EQ(allocation.ImageSize().GetHeight(), 2);
    EXPECT_EQ(allocation.Bytes(), 12u);
    EXPECT_EQ(dynamic_cast<const ImageDeallocationEvent&>(*events[2]).AllocationId(), id);
}

TEST_F(Profiling, MayBeClearedAndReadWhileOthersRecord)
{
    StartProfiling();
    std::atomic<bool> stop{false};
    // Declared after the flag, so it is joined before the flag is destroyed. The loop watches just
    // that flag: without setting it at the end, the join would wait forever. Each round makes a
    // temporary scope that starts and ends at once.
    std::jthread recorder([&] {
        while (!stop)
            ProfilingScope({"work"});
    });
    for (int i = 0; i < 200; ++i)
    {
        for (const auto& event : AllEvents())
            EXPECT_GT(event->Id(), 0);
        ClearProfilingEvents();
    }
    stop = true;
}
