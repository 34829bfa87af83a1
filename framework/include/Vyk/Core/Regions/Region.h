#pragma once

#include <Vyk/Core/Regions/RectSet.h>

#include <iosfwd>
#include <string>
#include <vector>

namespace Vyk
{

/// An area of an image: rectangles that don't overlap.
class VYK_API Region
{
public:
    Region() = default;
    Region(const Region& other);
    Region(Region&&) = default;
    explicit Region(const std::vector<Rect>& rects);
    explicit Region(const VYKPatch& patch);
    Region(const FxRect& rect);
    Region(const Rect& rect);
    Region(int x, int y, int width, int height);
    virtual ~Region() = default;

    Region& operator=(const Region& other);
    Region& operator=(Region&&) = default;

    /// Stands for the whole image, whatever its size.
    static Region FullImageROISize();

    void Add(const Region& other) { patch_.Add(other.patch_); }
    void Add(const Rect& rect) { patch_.Add(rect); }
    void Remove(const Region& other) { patch_.Remove(other.patch_); }
    void Clip(const Region& other) { patch_.Clip(other.patch_); }
    void Clip(const Rect& rect) { patch_.Clip(rect); }
    void Clear() { patch_.Clear(); }

    /// Offsets, margins and steps are in pixels.
    void Offset(int dx, int dy) { patch_.Offset(dx, dy); }
    void Inflate(int margin) { patch_.Inflate(margin); }
    void Round(unsigned int stepX, unsigned int stepY) { patch_.Round(stepX, stepY); }

    /// Scale by a power of two.
    Region& operator>>=(unsigned int bits);
    Region& operator<<=(unsigned int bits);

    /// The number of rectangles.
    unsigned int Size() const { return patch_.Size(); }
    bool IsEmpty() const { return patch_.IsEmpty(); }

    /// The smallest rectangle of whole pixels around the given one.
    Rect GetRect(int index) const { return patch_.GetRect(index); }
    const FxRect& GetFxRect(int index) const { return patch_.GetFxRect(index); }
    VYKPatch* GetVYKPatch() { return &patch_; }
    const VYKPatch* GetVYKPatch() const { return &patch_; }
    operator VYKPatch&() { return patch_; }
    operator const VYKPatch&() const { return patch_; }
    operator const VYKPatch*() const { return &patch_; }

    bool Contains(const Point2D_T<int>& point) const;
    Rect GetBoundingBox() const;
    bool IntersectsWith(const Region& other) const;
    bool IntersectsWith(const Rect& rect) const;

    /// Whether both hold the same rectangles in the same order.
    bool operator==(const Region& other) const;

    void Print(std::ostream& stream) const;
    std::string StringRepr() const;

    /// Writes the region to the standard error stream.
    void Log() const;

    /// "[full image]" for null and for the region that stands for the whole image.
    static std::string PrettyROI(const Region* region);

private:
    VYKPatch patch_;
};

VYK_API std::ostream& operator<<(std::ostream& stream, const Region& region);

}  // namespace Vyk
