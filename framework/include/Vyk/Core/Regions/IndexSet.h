#pragma once

#include <Vyk/Foundation/Export.h>
#include <Vyk/Foundation/Memory/SelfMovable.h>

#include <cstddef>
#include <cstdint>
#include <set>
#include <vector>

/// Consecutive indices.
class VYKRange
{
public:
    constexpr VYKRange() = default;
    constexpr VYKRange(std::uint64_t index) : location_(index), length_(1) {}
    constexpr VYKRange(std::uint64_t location, std::uint64_t length) : location_(location), length_(length) {}

    constexpr std::uint64_t Location() const { return location_; }
    constexpr std::uint64_t Length() const { return length_; }

    /// One past the last index.
    constexpr std::uint64_t End() const { return location_ + length_; }
    constexpr bool IsEmpty() const { return length_ == 0; }
    constexpr bool Contains(std::uint64_t index) const { return location_ <= index && index < End(); }

    friend constexpr bool operator==(const VYKRange&, const VYKRange&) = default;

private:
    std::uint64_t location_ = UINT64_MAX;
    std::uint64_t length_ = 0;
};

/// A set of indices, kept as ascending ranges that neither overlap nor touch.
class VYK_API VYKIndexSet
{
public:
    VYKIndexSet() = default;
    VYKIndexSet(const VYKRange& range) : ranges_{range} {}
    VYKIndexSet(std::uint64_t index) : ranges_{VYKRange(index)} {}

    void Add(std::uint64_t index) { Add(VYKRange(index)); }
    void Add(const VYKRange& range);
    void Add(const VYKIndexSet& other);
    void Remove(std::uint64_t index) { Remove(VYKRange(index)); }
    void Remove(const VYKRange& range);
    void Remove(const VYKIndexSet& other);
    void RemoveAll() { ranges_.clear(); }

    /// Remove one index. The set must not be empty.
    void RemoveFirst();
    void RemoveLast();

    bool Contains(std::uint64_t index) const { return Contains(VYKRange(index)); }
    bool Contains(const VYKRange& range) const;
    bool Contains(const VYKIndexSet& other) const;

    /// The number of ranges.
    std::size_t Count() const { return ranges_.size(); }

    /// The number of indices.
    std::uint64_t Length() const;
    bool IsEmpty() const { return ranges_.empty(); }

    /// The set must not be empty.
    std::uint64_t First() const { return ranges_.front().Location(); }
    std::uint64_t Last() const { return ranges_.back().End() - 1; }

    /// One past the last index; 0 for an empty set.
    std::uint64_t End() const { return ranges_.empty() ? 0 : ranges_.back().End(); }
    const VYKRange& operator[](std::size_t index) const { return ranges_[index]; }

    std::set<std::uint64_t> ToSet() const;

    friend bool operator==(const VYKIndexSet&, const VYKIndexSet&) = default;

private:
    Vyk::SelfMovable<std::vector<VYKRange>> ranges_;
};
