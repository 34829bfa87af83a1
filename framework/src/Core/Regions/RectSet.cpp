/*
 * Holds an area as a list of rectangles that don't overlap and does the set operations on it. Add
 * first cuts away what the patch already covers, then passes the new pieces to Merge, which joins
 * them with neighbours and may put leftovers back on the same queue. Remove and Contains rest on
 * the same cutting step. Code that changes rects_ directly must keep the rectangles apart, because
 * Merge requires that its piece meets none of them.
 */
#include <Vyk/Core/Regions/RectSet.h>

#include "Foundation/Errors/Checks.h"
#include "Foundation/Geometry/Edges.h"

#include <algorithm>
#include <optional>
#include <ostream>

using Vyk::FxRect;
using Vyk::GetEndX;
using Vyk::GetEndY;
using Vyk::Require;

namespace
{

// Takes 64-bit exclusive ends, because a start plus a width can exceed an int. The edges 2, 3, 6,
// 8 give x 2, y 3, width 4, height 5.
FxRect UnitsBetween(std::int64_t left, std::int64_t top, std::int64_t endX, std::int64_t endY)
{
    const Vyk::Rect units = Vyk::RectBetween(left, top, endX, endY);
    return {units.GetX(), units.GetY(), units.GetWidth(), units.GetHeight()};
}

std::int64_t Area(const FxRect& rect) { return std::int64_t{rect.GetWidth()} * rect.GetHeight(); }

void DropEmpty(std::vector<FxRect>& rects)
{
    std::erase_if(rects, [](const FxRect& rect) { return rect.IsEmpty(); });
}

/// Replaces each rectangle that meets the hole by the up to four pieces around it.
void CutOut(std::vector<FxRect>& rects, FxRect hole)
{
    // Taken before any piece is appended, so the loop visits the old rectangles only. The pieces
    // lie outside the hole and need no second look.
    const std::size_t count = rects.size();
    for (std::size_t i = 0; i < count; ++i)
    {
        // A copy, because appending below can reallocate the vector while this rectangle is still
        // being read.
        const FxRect rect = rects[i];
        if (!rect.Intersects(hole)) continue;
        FxRect common = rect;
        common.Intersect(hole);
        // The pieces above and below take the full width, those left and right only the common
        // rows, so the four don't overlap. Cutting 4 by 5 at (2, 3) out of a 10 by 10 square at
        // the origin leaves 10 by 3, 2 by 5, 10 by 2 and 4 by 5: 80 of 100 units.
        rects.emplace_back(rect.GetX(), rect.GetY(), rect.GetWidth(), common.GetY() - rect.GetY());
        rects.emplace_back(rect.GetX(), common.GetY(), common.GetX() - rect.GetX(), common.GetHeight());
        rects.push_back(UnitsBetween(rect.GetX(), GetEndY(common), GetEndX(rect), GetEndY(rect)));
        rects.push_back(UnitsBetween(GetEndX(common), common.GetY(), GetEndX(rect), GetEndY(common)));
        rects[i].Reset();
    }
    DropEmpty(rects);
}

FxRect Transposed(const FxRect& rect)
{
    return {rect.GetY(), rect.GetX(), rect.GetHeight(), rect.GetWidth()};
}

struct Join
{
    FxRect joined;
    std::vector<FxRect> rest;  // what the two had above and below
};

/// Joins two rectangles that touch side by side along the rows that both have. Only when that gives a larger
/// one that can be held.
std::optional<Join> JoinSideBySide(const FxRect& a, const FxRect& b)
{
    const int top = std::max(a.GetY(), b.GetY());
    const std::int64_t end = std::min(GetEndY(a), GetEndY(b));
    const std::int64_t width = std::int64_t{a.GetWidth()} + b.GetWidth();
    if (top >= end || (b.GetX() != GetEndX(a) && a.GetX() != GetEndX(b)) || width > INT32_MAX) return {};

    const int left = std::min(a.GetX(), b.GetX());
    Join join{UnitsBetween(left, top, left + width, end), {}};
    // Strict growth keeps Merge from trading pieces forever. A 2 by 10 column beside a 5 by 1
    // strip would give 7 by 1, which is less than 20, so they stay apart.
    if (Area(join.joined) <= std::max(Area(a), Area(b))) return {};
    for (const FxRect& rect : {a, b})
    {
        join.rest.emplace_back(rect.GetX(), rect.GetY(), rect.GetWidth(), top - rect.GetY());
        join.rest.push_back(UnitsBetween(rect.GetX(), end, GetEndX(rect), GetEndY(rect)));
    }
    DropEmpty(join.rest);
    return join;
}

std::optional<Join> JoinNeighbours(const FxRect& a, const FxRect& b)
{
    if (auto join = JoinSideBySide(a, b)) return join;
    // Rectangles stacked one above the other lie side by side once x and y are swapped, and a
    // second swap brings the result back.
    auto join = JoinSideBySide(Transposed(a), Transposed(b));
    if (join)
    {
        join->joined = Transposed(join->joined);
        std::ranges::transform(join->rest, join->rest.begin(), Transposed);
    }
    return join;
}

}  // namespace

void VYKPatch::Add(const VYKPatch& other)
{
    // A copy, since it gets cut up here and other may be this very patch.
    std::vector<FxRect> pending = other.rects_;
    DropEmpty(pending);
    for (const FxRect& rect : rects_)
        CutOut(pending, rect);
    while (!pending.empty())
    {
        const FxRect rect = pending.back();
        pending.pop_back();
        Merge(rect, pending);
    }
}

// Expects a rectangle that meets none in rects_. Each join takes the neighbour out of the list,
// and its leftovers wait in pending for their own turn in Add.
void VYKPatch::Merge(FxRect rect, std::vector<FxRect>& pending)
{
    for (std::size_t i = rects_.size(); i-- > 0;)
    {
        const auto join = JoinNeighbours(rect, rects_[i]);
        if (!join) continue;
        rect = join->joined;
        pending.insert(pending.end(), join->rest.begin(), join->rest.end());
        rects_.erase(rects_.begin() + static_cast<std::ptrdiff_t>(i));
        // Starts again from the end, as the larger rectangle may now join one that was refused
        // before.
        i = rects_.size();
    }
    Require(!TestIntersection(VYKPatch(rect)), "!IsOverlapping(m_vRects)");
    rects_.push_back(rect);
}

void VYKPatch::Remove(const VYKPatch& other)
{
    // The loop below would otherwise run over the list that CutOut is changing.
    if (&other == this) return Clear();
    for (const FxRect& rect : other.rects_)
        Remove(rect);
}

void VYKPatch::Remove(const FxRect& rect) { CutOut(rects_, rect); }

bool VYKPatch::Clip(const VYKPatch& other)
{
    // Neither list overlaps itself, so the pairwise intersections don't overlap either and need no
    // merging.
    std::vector<FxRect> common;
    for (const FxRect& bounds : other.rects_)
        for (FxRect rect : rects_)
            if (rect.Clip(bounds)) common.push_back(rect);
    rects_ = std::move(common);
    return !IsEmpty();
}

bool VYKPatch::Clip(const FxRect& rect) { return Clip(VYKPatch(rect)); }

bool VYKPatch::Contains(const VYKPatch& other) const
{
    // What is left after cutting out all own rectangles isn't covered. A patch without rectangles
    // is therefore contained in any other.
    std::vector<FxRect> outside = other.rects_;
    for (const FxRect& rect : rects_)
        CutOut(outside, rect);
    return outside.empty();
}

bool VYKPatch::TestIntersection(const VYKPatch& other) const
{
    return std::ranges::any_of(rects_, [&](const FxRect& rect) {
        return std::ranges::any_of(other.rects_,
                                   [&](const FxRect& otherRect) { return rect.Intersects(otherRect); });
    });
}

bool VYKPatch::TestIntersection(const Vyk::Rect& rect) const
{
    return std::ranges::any_of(rects_,
                               [&](const FxRect& own) { return own.ToRect().TestIntersection(rect); });
}

void VYKPatch::Inflate(int margin)
{
    // Grown rectangles can run into each other, so the patch is rebuilt through Add instead of
    // being changed in place.
    VYKPatch inflated;
    for (FxRect rect : rects_)
    {
        rect.Inflate(margin, margin);
        inflated.Add(rect);
    }
    *this = std::move(inflated);
}

void VYKPatch::Round(std::uint32_t stepX, std::uint32_t stepY)
{
    VYKPatch rounded;
    for (FxRect rect : rects_)
    {
        rect.Round(stepX, stepY);
        rounded.Add(rect);
    }
    *this = std::move(rounded);
}

void VYKPatch::Offset(int dx, int dy)
{
    for (FxRect& rect : rects_)
        rect.Offset(dx, dy);
}

void VYKPatch::Offset(float dx, float dy)
{
    for (FxRect& rect : rects_)
        rect.Offset(dx, dy);
}

VYKPatch& VYKPatch::operator>>=(std::uint32_t bits)
{
    for (FxRect& rect : rects_)
        rect >>= bits;
    return *this;
}

VYKPatch& VYKPatch::operator<<=(std::uint32_t bits)
{
    for (FxRect& rect : rects_)
        rect <<= bits;
    return *this;
}

FxRect VYKPatch::GetBounds() const
{
    if (IsEmpty()) return {};
    FxRect bounds = rects_.front();
    for (const FxRect& rect : rects_)
        bounds += rect;
    return bounds;
}

bool VYKPatch::IsOverlapping(const std::vector<FxRect>& rects)
{
    for (std::size_t i = 0; i < rects.size(); ++i)
        for (std::size_t j = i + 1; j < rects.size(); ++j)
            if (rects[i].Intersects(rects[j])) return true;
    return false;
}

// Compares the area covered, not the way it is split: one 4 by 2 rectangle equals two 2 by 2 ones
// side by side.
bool operator==(const VYKPatch& left, const VYKPatch& right)
{
    return left.Contains(right) && right.Contains(left);
}

std::ostream& operator<<(std::ostream& stream, const VYKPatch& patch)
{
    stream << '[';
    for (std::uint32_t i = 0; i < patch.Size(); ++i)
        stream << (i == 0 ? "" : ", ") << patch.GetRect(i);
    return stream << ']';
}
