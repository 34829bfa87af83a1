/*
 * Checks the bookkeeping around kernel tasks without a device: resource lists and pools, task
 * signatures, task lists, rectangles and random numbers. The list and pool tests read the state
 * from Dump(), which prints reference counts, so a node is recognised by its count. The other
 * tests concentrate on limits, such as full lists, empty input and integer overflow.
 */
#include <Vyk/Foundation/KernelProcessing/KernelTask.h>
#include <Vyk/Foundation/KernelProcessing/ResourcePool.h>
#include <Vyk/Foundation/KernelProcessing/UniformDistribution.h>

#include <sstream>

#include <gmock/gmock.h>

namespace VykTest
{
namespace
{

using namespace Vyk::Foundation::KernelProcessing;

// Counts its Clear() calls, so that a test can tell when the pool resets an object.
struct Node : IResourceNode
{
    void Clear() override { ++cleared; }
    int cleared = 0;
};

template <class Dumpable>
std::string DumpOf(const Dumpable& object)
{
    std::string text;
    object.Dump(text);
    return text;
}

TEST(ResourceList, NodesLeaveFromAnyPlace)
{
    Node nodes[5];
    ResourceList list;
    for (Node& node : nodes)
    {
        // Gives the nodes the counts 0 to 4, which tell them apart in the dump.
        node.IncRefCount(list.GetSize());
        list.Push(&node);
    }
    // A null node must be ignored. Then a middle node and the oldest go, and the dump lists the
    // rest newest first. After Pop() takes the newest, the oldest and the sole remaining node are
    // removed.
    list.Push(nullptr);
    list.Remove(&nodes[2]);
    list.Remove(&nodes[0]);
    EXPECT_EQ(DumpOf(list), "[4,3,1]");
    EXPECT_EQ(list.Pop(), &nodes[4]);
    list.Remove(&nodes[1]);
    list.Remove(&nodes[3]);
    EXPECT_EQ(list.Pop(), nullptr);
    EXPECT_TRUE(list.IsEmpty() && list.GetSize() == 0);
}

TEST(ResourcePool, AnObjectComesBackWithItsLastReference)
{
    ResourcePool<Node> pool;
    EXPECT_FALSE(pool.Acquire());
    pool.Add(new Node);
    pool.Add(new Node);
    // Moving passes the reference on without adding one, so first and moved hold two. Assigning
    // first to itself must not change that.
    ResourceRef<Node> first = pool.Acquire(), copy = first, moved = std::move(copy);
    const Node* node = first.Get();
    first = std::as_const(first);
    EXPECT_EQ(DumpOf(pool), "Used:      [2]\nAvailable: [0]\nDisposed:  []");
    first = {};
    EXPECT_EQ(node->cleared, 0);
    // Assigning an empty reference gives back the last one, and the node goes to the disposed
    // list.
    moved = first;
    EXPECT_EQ(DumpOf(pool), "Used:      []\nAvailable: [0]\nDisposed:  [0]");

    first = pool.Acquire();
    // The disposed node is handed out again although another is available. Clear() runs twice
    // between the last release and the end of this Acquire().
    EXPECT_EQ(first.Get(), node);
    EXPECT_EQ(node->cleared, 2);
}

TEST(KernelTask, MatchesOnlyItsOwnSignature)
{
    KernelTask task;
    task.PushArg(1);
    task.PushArg(1.f);
    // A null buffer still counts as "b", since the signature describes types and not values.
    task.PushArg(static_cast<KernelBuffer*>(nullptr));
    EXPECT_TRUE(task.CheckSignature("ifb"));
    for (const char* other : {"if", "ifbr", "ifr", "", static_cast<const char*>(nullptr)})
        EXPECT_FALSE(task.CheckSignature(other));

    // Set() drops the earlier arguments along with the old ID. The empty argument pushed next
    // still counts as one, so "" no longer matches.
    task.Set(7);
    EXPECT_TRUE(task.GetKernelID() == 7 && task.CheckSignature(""));
    task.PushArg({});
    EXPECT_FALSE(task.CheckSignature("i") || task.CheckSignature(""));
}

TEST(KernelTaskList, HoldsFive)
{
    KernelTask tasks[7];
    KernelTaskList list(&tasks[0], &tasks[1], &tasks[2], &tasks[3]);
    // Four tasks and three more make seven; the last two are dropped without an error.
    list.Append({&tasks[4], &tasks[5], &tasks[6]});
    ASSERT_EQ(list.GetNTasks(), 5);
    EXPECT_EQ(list.GetTask(4), &tasks[4]);

    list = {&tasks[0], &tasks[1]};
    // Appending a list to itself must double its two entries and stop, not chase its own growing
    // end up to five.
    list.Append(list);
    EXPECT_EQ(list.GetNTasks(), 4);
}

TEST(EngineRect, Operations)
{
    const struct
    {
        Rect rect;
        void (*change)(Rect&);
        const char* expected;
    } cases[] = {
        {{0, 0, 10, 10},
         [](Rect& r) {
             // The left edge becomes 20 and the right edge 10; the width of -10 is raised to 0.
             r.Crop({20, 20, 5, 5});
         },
         "Rect(X=20,Y=20,W=0,H=0)"},
        {{0, 2, 10, 10},
         [](Rect& r) {
             // The right edge, 4 + 0x7FFFFFFF, does not fit an int and must not wrap. The result
             // runs from 4 to 10 and from 2 to 5.
             r.Crop({4, -3, 0x7FFFFFFF, 8});
         },
         "Rect(X=4,Y=2,W=6,H=3)"},
        {{0, 0, 10, 14}, [](Rect& r) { r.Dilate(-6); }, "Rect(X=6,Y=6,W=0,H=2)"},
        {{5, -3, 6, 2}, [](Rect& r) { r.Align(4); }, "Rect(X=4,Y=-4,W=8,H=4)"},
        {{-8, 0, 4, 0}, [](Rect& r) { r.Align(4); }, "Rect(X=-8,Y=0,W=4,H=0)"},
        {{5, -3, 6, 2}, [](Rect& r) { r.Align(0); }, "Rect(X=5,Y=-3,W=6,H=2)"},
        {{5, -3, 6, 2}, [](Rect& r) { r.Translate(1, 2); }, "Rect(X=6,Y=-1,W=6,H=2)"},
        {{9, 5, 0x7FFFFFFF, 4}, [](Rect& r) { r.Dilate(2); }, "Rect(X=7,Y=3,W=2147483647,H=8)"},
        {{9, 5, 0x7FFFFFFE, 4}, [](Rect& r) { r.Align(4); }, "Rect(X=8,Y=4,W=2147483647,H=8)"},
    };
    // Copies the case, because change needs a Rect it may modify and the table is const. Align
    // moves edges outwards: 5 to 11 becomes 4 to 12, and -3 to -1 becomes -4 to 0. Widths beyond
    // an int stop at 2147483647.
    for (auto [rect, change, expected] : cases)
    {
        change(rect);
        EXPECT_EQ((std::ostringstream() << rect).str(), expected);
    }
    EXPECT_TRUE(Rect(0, 0, 10, 10).Contains(0, 9));
    // The right edge is exclusive: x = 10 lies outside a width of 10.
    EXPECT_FALSE(Rect(0, 0, 10, 10).Contains(10, 5));
}

TEST(UniformDistribution, EndsOfItsRange)
{
    EXPECT_EQ(UniformDistribution(1).Next(), 0.0f);
    // The range includes 1.0, so a product with a size can reach that size.
    EXPECT_EQ(UniformDistribution(0xFFFFFF80).Next(), 1.0f);
}

}  // namespace
}  // namespace VykTest
