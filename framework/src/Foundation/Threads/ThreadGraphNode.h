#pragma once

#include <Vyk/Foundation/Threads/ThreadGraph.h>

#include <cstddef>
#include <deque>
#include <memory_resource>
#include <string>

#include <boost/container/small_vector.hpp>

namespace Vyk
{

struct ThreadGraphNode;

/// Most tasks have few neighbours; these need no allocation.
using ThreadGraphLinks = boost::container::small_vector<ThreadGraphNode*, 4>;

struct ThreadGraphNode
{
    std::string id;
    ThreadGraph::Task task;
    int priority;
    double weight;
    ThreadGraphLinks successors;
    ThreadGraphLinks predecessors;
    std::size_t pendingPredecessors = 0;  // while the graph runs; counted down by several threads
};

using ThreadGraphNodes = std::pmr::deque<ThreadGraphNode>;

/// Makes the node, and all that it waits for, at least so urgent.
void RaisePriority(ThreadGraphNode& node, int priority);

}  // namespace Vyk
