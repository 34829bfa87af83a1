/*
 * Writes a graph in the DOT language of Graphviz, first the nodes and then the links between them.
 * Nodes are numbered in the order in which they are stored, and the parts of an id make up the
 * label. No lock is taken, so the graph must not change meanwhile.
 */
#include "Foundation/Threads/ThreadGraphImpl.h"

#include <fstream>
#include <map>

namespace Vyk
{

namespace
{

/// Colour and shape by the last part of a task's name.
std::string_view AttributesOf(std::string_view lastPart)
{
    constexpr std::string_view kStep = ",color=lightcoral,style=filled,shape=hexagon";
    // Allocated once and never destroyed, so it stays usable while the process ends.
    static const auto& attributes = *new std::map<std::string_view, std::string_view>{
        {"Prepare", ",color=lightskyblue1,style=filled"},
        {"Allocate", ",color=navajowhite1,style=filled"},
        {"ComputeROI", ",color=lemonchiffon2,style=filled"},
        {"Execute", ",color=limegreen,style=filled"},
        {"FinishedAllPrepare", kStep},
        {"FinishedAllComputeROI", kStep},
        {"FinishedAllExecute", kStep},
        {"DidPrepare", kStep},
        {"DidProcessROI", kStep},
    };
    const auto found = attributes.find(lastPart);
    // Other names add no attributes and get the default look.
    return found == attributes.end() ? std::string_view() : found->second;
}

// Splits at "@" and "." and drops empty parts: "a.b@@c" gives a, b and c. The parts point into the
// id, which must outlive them.
std::vector<std::string_view> PartsOf(std::string_view id)
{
    std::vector<std::string_view> parts;
    while (!id.empty())
    {
        const std::string_view part = id.substr(0, id.find_first_of("@."));
        if (!part.empty()) parts.push_back(part);
        // The last part has no separator behind it, so without the limit this would remove one
        // character too many.
        id.remove_prefix(std::min(id.size(), part.size() + 1));
    }
    return parts;
}

void WriteNode(std::ostream& stream, std::size_t number, const ThreadGraphNode& node)
{
    stream << "  " << number << "[label=\"";
    const std::vector<std::string_view> parts = PartsOf(node.id);
    for (std::size_t i = 0; i < parts.size(); ++i)
        stream << (i > 0 ? "\n" : "") << parts[i];
    // An id made only of separators has no parts, and back() must not be called on an empty
    // vector.
    stream << "\nPriority " << node.priority << '"' << AttributesOf(parts.empty() ? "" : parts.back())
           << "]\n";
}

}  // namespace

std::ostream& operator<<(std::ostream& stream, const ThreadGraph& graph)
{
    const auto& nodes = graph.impl_->table->nodes;
    std::unordered_map<const ThreadGraphNode*, std::size_t> numbers;
    // The size is read before the insertion, so the first node gets 1.
    for (const ThreadGraphNode& node : nodes)
        numbers.emplace(&node, numbers.size() + 1);

    stream << "digraph G {\n";
    for (const ThreadGraphNode& node : nodes)
        WriteNode(stream, numbers[&node], node);
    // Links are followed from the predecessor's side only, so that each is drawn once although
    // both ends store it.
    for (const ThreadGraphNode& node : nodes)
        for (const ThreadGraphNode* successor : node.successors)
            stream << "  " << numbers[&node] << " -> " << numbers[successor] << ";\n";
    return stream << "}\n";
}

}  // namespace Vyk
