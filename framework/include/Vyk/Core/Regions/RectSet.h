#pragma once

#include <Vyk/Foundation/Geometry/FxRect.h>
#include <Vyk/Foundation/Memory/SelfMovable.h>

#include <cstddef>
#include <vector>

/// An area as rectangles that don't overlap, in units of 1/256 pixel.
class VYK_API VYKPatch
{
public:
    VYKPatch() = default;
    VYKPatch(const Vyk::FxRect& rect) : rects_{rect} {}
    VYKPatch(const Vyk::Rect& rect) : rects_{Vyk::FxRect(rect)} {}

    void Add(const VYKPatch& other);
    void Add(const Vyk::FxRect& rect) { Add(VYKPatch(rect)); }
    void Add(const Vyk::Rect& rect) { Add(VYKPatch(rect)); }
    void Remove(const VYKPatch& other);
    void Remove(const Vyk::FxRect& rect);
    void Remove(const Vyk::Rect& rect) { Remove(Vyk::FxRect(rect)); }

    /// Cut to the common area; false when nothing is left.
    bool Clip(const VYKPatch& other);
    bool Clip(const Vyk::FxRect& rect);
    bool Clip(const Vyk::Rect& rect) { return Clip(Vyk::FxRect(rect)); }
    void Clear() { rects_.clear(); }

    bool Contains(const VYKPatch& other) const;
    bool TestIntersection(const VYKPatch& other) const;
    bool TestIntersection(const Vyk::Rect& rect) const;

    /// Margins, steps and offsets are in pixels.
    void Inflate(int margin);
    void Round(std::uint32_t stepX, std::uint32_t stepY);
    void Offset(int dx, int dy);
    void Offset(float dx, float dy);

    /// Scale by a power of two.
    VYKPatch& operator>>=(std::uint32_t bits);
    VYKPatch& operator<<=(std::uint32_t bits);

    Vyk::FxRect GetBounds() const;
    std::uint32_t Size() const { return static_cast<std::uint32_t>(rects_.size()); }
    bool IsEmpty() const { return rects_.empty(); }

    /// The smallest rectangle of whole pixels around the given one.
    Vyk::Rect GetRect(std::size_t index) const { return rects_[index].ToRect(); }
    const Vyk::FxRect& GetFxRect(std::size_t index) const { return rects_[index]; }

    static bool IsOverlapping(const std::vector<Vyk::FxRect>& rects);

private:
    void Merge(Vyk::FxRect rect, std::vector<Vyk::FxRect>& pending);

    Vyk::SelfMovable<std::vector<Vyk::FxRect>> rects_;
};

/// Whether both cover the same area.
VYK_API bool operator==(const VYKPatch& left, const VYKPatch& right);
VYK_API std::ostream& operator<<(std::ostream& stream, const VYKPatch& patch);
