/*
 * Writes recorded events as CSV or as JSON. CSV lists them line by line in the order of each
 * thread. JSON first joins start and end events to scopes, hangs scopes and image events below
 * their parents, and prints the tree from its root. The tree points into the events it was built
 * from, so these must outlive it.
 */
#include <Vyk/Foundation/Files/PathStrings.h>
#include <Vyk/Foundation/Profiling/ProfilingReport.h>
#include <Vyk/Foundation/Text/TextTools.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"

#include <algorithm>
#include <ctime>
#include <deque>
#include <ostream>

#include <fmt/core.h>
#include <nlohmann/json.hpp>

namespace Vyk
{

namespace
{

struct Scope
{
    const StartScopeEvent* start = nullptr;  ///< null for the root
    const EndScopeEvent* end = nullptr;      ///< null when it was not recorded
    std::vector<const Scope*> children;
    std::vector<const ProfilingEvent*> images;  ///< allocated and released
};

// Scopes sit in a deque because adding to its end does not move the others, and byId, children and
// the map of open scopes all hold pointers to them.
struct ScopeTree
{
    /// The scope with that id, else the root.
    Scope& Find(int id)
    {
        const auto found = byId.find(id);
        return found == byId.end() ? root : *found->second;
    }

    // Stands for no recorded scope; collects whatever has no known parent.
    Scope root;
    std::deque<Scope> scopes;
    std::unordered_map<int, Scope*> byId;
};

// Joins each end event to its start. Scopes without an end stay in the tree with a null end.
bool BuildScopes(const ProfilingEvents& events, ScopeTree& tree)
{
    for (const auto& [thread, threadEvents] : events)
    {
        // One map for each thread, so an end is matched only with a start from the same list.
        std::unordered_map<int, Scope*> open;
        for (const auto& event : threadEvents)
        {
            if (const auto* start = dynamic_cast<const StartScopeEvent*>(event.get()))
            {
                Scope* scope = &tree.scopes.emplace_back();
                scope->start = start;
                open.emplace(start->Id(), scope);
                tree.byId.emplace(start->Id(), scope);
            }
            else if (const auto* end = dynamic_cast<const EndScopeEvent*>(event.get()))
            {
                const auto ended = open.find(end->TaskId());
                // The start is absent, for instance because the events were cleared while the
                // scope was open.
                if (ended == open.end()) continue;
                // Equal times are accepted, as a scope may be shorter than a tick of the clock. A
                // reversed pair makes the whole report fail.
                if (ended->second->start->ClockTime() > end->ClockTime())
                    return FailFmt("{}: Start even after end event", VYK_FUNCTION);
                ended->second->end = end;
                open.erase(ended);
            }
        }
    }
    return true;
}

// Links are made only after the scopes of all threads are known, because a parent may belong to a
// thread that comes later in the map.
bool BuildTree(const ProfilingEvents& events, ScopeTree& tree)
{
    if (!BuildScopes(events, tree)) return FailFmt("{}: Failed building scopes", VYK_FUNCTION);
    for (const auto& [thread, threadEvents] : events)
        for (const auto& event : threadEvents)
            if (event->Type() == ProfilingEventType::ImageAllocation ||
                event->Type() == ProfilingEventType::ImageDeallocation)
                tree.Find(event->TaskId()).images.push_back(event.get());
    // A scope with parent 0 goes below the root, as does one whose parent 12, say, has no start
    // event here.
    for (const Scope& scope : tree.scopes)
        tree.Find(scope.start->TaskId()).children.push_back(&scope);
    return true;
}

// Only the two image events get more than their id.
nlohmann::json ToJson(const ProfilingEvent& event)
{
    nlohmann::json json{{"id", event.Id()}};
    if (const auto* allocation = dynamic_cast<const ImageAllocationEvent*>(&event))
    {
        json["type"] = "alloc";
        json["width"] = allocation->ImageSize().GetWidth();
        json["height"] = allocation->ImageSize().GetHeight();
        json["sampleType"] = ToString(allocation->ImageSampleType());
        json["sampleLayout"] = ToString(allocation->ImageSampleLayout());
        json["bytes"] = allocation->Bytes();
        json["label"] = allocation->Labels();
    }
    else if (const auto* release = dynamic_cast<const ImageDeallocationEvent*>(&event))
    {
        json["type"] = "dealloc";
        json["allocId"] = release->AllocationId();
    }
    return json;
}

// Calls itself for each child. The root has no id, label or start time, and an unfinished scope no
// endTime. The keys "children" and "events" come into being with their first entry, so empty lists
// are left out; a tree without anything prints as null.
nlohmann::json ToJson(const Scope& scope)
{
    nlohmann::json json;
    if (scope.start)
    {
        json["id"] = scope.start->Id();
        json["label"] = scope.start->Labels();
        json["startTime"] = scope.start->ClockTime();
    }
    if (scope.end) json["endTime"] = scope.end->ClockTime();
    for (const Scope* child : scope.children)
        json["children"].push_back(ToJson(*child));
    for (const ProfilingEvent* event : scope.images)
        json["events"].push_back(ToJson(*event));
    return json;
}

bool SaveProfilingDataAsJSON(const ProfilingEvents& events, std::ostream& stream)
{
    ScopeTree tree;
    if (!BuildTree(events, tree)) return FailFmt("{}: Failed building Scopes' tree", VYK_FUNCTION);
    // The flush of std::endl comes before the state is asked, so a failure to write out the buffer
    // is noticed too.
    stream << ToJson(tree.root).dump(2) << std::endl;
    return stream.good();
}

/// Without the characters that would end a field or a line.
std::string FieldOf(const std::vector<std::string>& labels)
{
    // The labels "Node" and "a,b" become "Node;a b", which stays one field.
    std::string field = JoinStrings(labels.begin(), labels.end(), std::string(";"));
    std::ranges::replace_if(
        field, [](char c) { return c == '\r' || c == '\n' || c == ','; }, ' ');
    return field;
}

// Start event 7 of thread 0 at time 1500 gives "0,7,1500,S,0,0,Node;blur", and its end, as event 9
// at 1800, gives "0,9,1800,E,7,0". A parent id is written only when it was given explicitly; else
// it is 0, and the order of the thread's lines shows the nesting. Image events get just the three
// leading fields.
bool SaveProfilingDataAsCSV(const ProfilingEvents& events, std::ostream& stream)
{
    PrintCSVHeader("CE Profiling Result", stream);
    stream << "EventThreadId,EventId,EventClockTime,EventType,<event data fields>\n";
    for (const auto& [thread, threadEvents] : events)
        for (const auto& event : threadEvents)
        {
            // Formatted first, as the locale of the stream may put commas into numbers.
            stream << fmt::format("{},{},{},", thread, event->Id(), event->ClockTime());
            if (const auto* start = dynamic_cast<const StartScopeEvent*>(event.get()))
                stream << fmt::format("S,{},0,{}",
                                      start->Link() == LinkKind::ExplicitParent ? start->TaskId() : 0,
                                      FieldOf(start->Labels()));
            else if (event->Type() == ProfilingEventType::EndScope)
                stream << fmt::format("E,{},0", event->TaskId());
            stream << '\n';
        }
    return stream.good();
}

}  // namespace

// Ignores case; any other text, an empty one included, gives the default.
ProfilingFormat FromString(const std::string& text, ProfilingFormat defaultFormat)
{
    if (CompareStringNoCase(text, "csv") == 0) return ProfilingFormat::CSV;
    if (CompareStringNoCase(text, "json") == 0) return ProfilingFormat::JSON;
    return defaultFormat;
}

void PrintCSVHeader(const std::string& title, std::ostream& stream)
{
    const std::time_t now = std::time(nullptr);
    std::tm local{};
    // Fills the caller's own struct, where localtime would use one shared by all threads.
    localtime_r(&now, &local);
    char time[80];
    // Takes 19 characters and the closing null for a year of four digits.
    std::strftime(time, sizeof(time), "%Y-%m-%dT%T", &local);
    stream << title << ",version,1.0,generation time," << time << '\n';
}

bool SaveProfilingData(ProfilingFormat format, const ProfilingEvents& events, std::ostream& stream)
{
    // Also catches a file stream whose file could not be opened.
    if (stream.fail())
        return FailFmt("{} - cannot save profiling data because the output stream is not ready for writing",
                       VYK_FUNCTION);
    switch (format)
    {
        case ProfilingFormat::CSV: return SaveProfilingDataAsCSV(events, stream);
        case ProfilingFormat::JSON: return SaveProfilingDataAsJSON(events, stream);
    }
    // Reached only with a value that has no case above.
    return false;
}

}  // namespace Vyk
