#pragma once

#include <Vyk/Foundation/Export.h>

#include <functional>
#include <iosfwd>
#include <memory>
#include <string>

namespace Vyk
{

class Progress;

/// Named tasks that wait for each other, run once on a pool of threads. Running it empties it.
class VYK_API ThreadGraph
{
public:
    /// The progress it receives runs from 0.0 to 1.0 for this task alone.
    using Task = std::function<void(Progress&)>;

    /// Makes the tasks of each graph run one at a time, except where parallelExecution is set.
    static bool sequentialExecutionByDefault;
    bool parallelExecution = false;

    ThreadGraph();
    ThreadGraph(const ThreadGraph&) = delete;
    ThreadGraph& operator=(const ThreadGraph&) = delete;
    ~ThreadGraph();

    /// False when the task exists already; it then only takes the higher of the two priorities.
    /// The weight is the task's share of the progress, relative to the others.
    bool AddTaskIfNotExist(const std::string& id, const Task& task, int priority, double weight);
    bool AddTaskIfNotExist(const std::string& id, const Task& task);

    /// Makes the task current wait for the task previous. An empty previous means no dependency.
    bool SetDependency(const std::string& previous, const std::string& current);
    bool HasTask(const std::string& id) const;
    bool IsEmpty() const;

    /// Runs all tasks and returns when they are done; false when cancelled or when tasks wait for each other.
    /// Needs a fresh progress. Unless the name is empty, the graph is written to "name_ThreadGraph.dot".
    /// Its own tasks must not change it or ask it for tasks.
    bool Run(Progress& progress, const std::string& name);

    /// Whether the last run was cancelled.
    bool HasBeenCancelled() const;

    /// Whether the caller is one of the threads on which graphs run.
    static bool IsRunningCurrentThread();

private:
    friend VYK_API std::ostream& operator<<(std::ostream& stream, const ThreadGraph& graph);

    struct Impl;
    std::unique_ptr<Impl> impl_;
};

/// Writes the graph as Graphviz text.
VYK_API std::ostream& operator<<(std::ostream& stream, const ThreadGraph& graph);

}  // namespace Vyk
