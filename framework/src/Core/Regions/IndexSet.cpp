/*
 * Stores a set of indices as ranges in ascending order, where End is the first index after a
 * range. Add merges ranges that overlap or touch, and Remove cuts pieces out. Both find the stored
 * ranges concerned with two binary searches, which work only while the order holds. Contains needs
 * the merging too, as it looks for a single stored range around the whole request.
 */
#include <Vyk/Core/Regions/IndexSet.h>

#include <algorithm>

void VYKIndexSet::Add(const VYKRange& range)
{
    // Everything that overlaps or touches the new range becomes one with it.
    const auto first = std::ranges::partition_point(
        ranges_, [&](const VYKRange& stored) { return stored.End() < range.Location(); });
    // Adding [3, 5) to [0, 3) and [5, 8) selects both, since touching is enough, and leaves [0,
    // 8).
    const auto last = std::partition_point(
        first, ranges_.end(), [&](const VYKRange& stored) { return stored.Location() <= range.End(); });
    if (first == last)
    {
        ranges_.insert(first, range);
        return;
    }
    // Both ends are read before the first range is overwritten, since first and the one before
    // last can be the same element.
    const std::uint64_t start = std::min(first->Location(), range.Location());
    const std::uint64_t end = std::max(std::prev(last)->End(), range.End());
    *first = VYKRange(start, end - start);
    ranges_.erase(std::next(first), last);
}

void VYKIndexSet::Add(const VYKIndexSet& other)
{
    for (const VYKRange& range : other.ranges_)
        Add(range);
}

void VYKIndexSet::Remove(const VYKRange& range)
{
    // Unlike in Add, ranges that merely touch the removed one are left out, as they lose nothing.
    const auto first = std::ranges::partition_point(
        ranges_, [&](const VYKRange& stored) { return stored.End() <= range.Location(); });
    const auto last = std::partition_point(
        first, ranges_.end(), [&](const VYKRange& stored) { return stored.Location() < range.End(); });
    if (first == last) return;

    // Holds what sticks out on either side, at most two pieces: removing [3, 5) from [0, 8) leaves
    // [0, 3) and [5, 8). They are worked out before erase invalidates the iterators.
    std::vector<VYKRange> rest;
    if (first->Location() < range.Location())
        rest.emplace_back(first->Location(), range.Location() - first->Location());
    if (const std::uint64_t end = std::prev(last)->End(); end > range.End())
        rest.emplace_back(range.End(), end - range.End());
    ranges_.insert(ranges_.erase(first, last), rest.begin(), rest.end());
}

void VYKIndexSet::Remove(const VYKIndexSet& other)
{
    // Removing a set from itself would change ranges_ while the loop walks over it.
    if (&other == this) return RemoveAll();
    for (const VYKRange& range : other.ranges_)
        Remove(range);
}

// The set must not be empty, as front() needs an element. A range of one index is erased, so that
// no empty range stays behind.
void VYKIndexSet::RemoveFirst()
{
    VYKRange& first = ranges_.front();
    if (first.Length() > 1)
        first = VYKRange(first.Location() + 1, first.Length() - 1);
    else
        ranges_.erase(ranges_.begin());
}

// Needs a set that is not empty, like RemoveFirst.
void VYKIndexSet::RemoveLast()
{
    VYKRange& last = ranges_.back();
    if (last.Length() > 1)
        last = VYKRange(last.Location(), last.Length() - 1);
    else
        ranges_.pop_back();
}

bool VYKIndexSet::Contains(const VYKRange& range) const
{
    // Finds the first range that ends after the start of the request, the only one that can
    // contain that start.
    const auto found = std::ranges::partition_point(
        ranges_, [&](const VYKRange& stored) { return stored.End() <= range.Location(); });
    return found != ranges_.end() && found->Location() <= range.Location() && range.End() <= found->End();
}

bool VYKIndexSet::Contains(const VYKIndexSet& other) const
{
    return std::ranges::all_of(other.ranges_, [this](const VYKRange& range) { return Contains(range); });
}

std::uint64_t VYKIndexSet::Length() const
{
    std::uint64_t length = 0;
    for (const VYKRange& range : ranges_)
        length += range.Length();
    return length;
}

std::set<std::uint64_t> VYKIndexSet::ToSet() const
{
    std::set<std::uint64_t> indices;
    // Indices come in ascending order, so end() is the right hint and each insertion takes
    // constant time on average. The cost grows with Length(), not with the number of ranges.
    for (const VYKRange& range : ranges_)
        for (std::uint64_t index = range.Location(); index < range.End(); ++index)
            indices.insert(indices.end(), index);
    return indices;
}
