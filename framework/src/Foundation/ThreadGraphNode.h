#pragma once

#include <Vyk/Foundation/ThreadGraph.h>

#include <cstddef>
#include <string>
#include <vector>

namespace Vyk
{

struct ThreadGraphNode
{
    std::string id;
    ThreadGraph::Task task;
    int priority;
    double weight;
    std::vector<ThreadGraphNode*> successors;
    std::vector<ThreadGraphNode*> predecessors;
    std::size_t pendingPredecessors = 0;  // while the graph runs
};

/// Makes the node, and all that it waits for, at least so urgent.
void RaisePriority(ThreadGraphNode& node, int priority);

}  // namespace Vyk
