#pragma once

#include <Vyk/Foundation/Geometry/Size.h>

namespace Vyk
{

/// A number of clockwise quarter turns; only its value modulo 4 counts.
struct QuarterTurnClockWise
{
    constexpr QuarterTurnClockWise(std::uint32_t turns) : count(turns) {}

    std::uint32_t count;
};

VYK_API std::ostream& operator<<(std::ostream& stream, QuarterTurnClockWise turns);

/// Whole pixels: columns x to x + width - 1 and rows y to y + height - 1. Width and height are never
/// negative. Edges beyond the integers are allowed; what an operation cannot hold is cut off.
class VYK_API Rect
{
public:
    constexpr Rect() = default;
    constexpr Rect(int x, int y, int width, int height) : origin_{x, y}, size_(width, height) {}
    constexpr Rect(const Point2D_T<int>& origin, const Size& size) : origin_(origin), size_(size) {}

    static constexpr Rect FromSize(const Size& size) { return {Point2D_T<int>{}, size}; }

    /// The smallest rectangle with both points in it.
    static Rect FromPoints(const Point2D_T<int>& a, const Point2D_T<int>& b);

    constexpr int GetX() const { return origin_.x; }
    constexpr int GetY() const { return origin_.y; }
    constexpr int GetWidth() const { return size_.GetWidth(); }
    constexpr int GetHeight() const { return size_.GetHeight(); }

    /// Edges are the first and last pixel, limited to the integers.
    constexpr int GetLeft() const { return origin_.x; }
    constexpr int GetTop() const { return origin_.y; }
    constexpr int GetRight() const { return GetLast(GetX(), GetWidth()); }
    constexpr int GetBottom() const { return GetLast(GetY(), GetHeight()); }

    constexpr const Point2D_T<int>& GetTopLeftPoint() const { return origin_; }
    constexpr Point2D_T<int> GetTopRightPoint() const { return {GetRight(), GetTop()}; }
    constexpr Point2D_T<int> GetBottomLeftPoint() const { return {GetLeft(), GetBottom()}; }
    constexpr Point2D_T<int> GetBottomRightPoint() const { return {GetRight(), GetBottom()}; }
    constexpr const Size& GetSize() const { return size_; }

    /// Width times height, at most 2^32 - 1.
    constexpr std::uint32_t GetSurface() const { return size_.GetSurface(); }
    constexpr bool IsEmpty() const { return GetWidth() < 1 || GetHeight() < 1; }
    constexpr bool IsValid() const { return !IsEmpty(); }

    /// Move the rectangle or change its extent; the other values stay.
    void SetX(int x) { origin_.x = x; }
    void SetY(int y) { origin_.y = y; }
    void SetWidth(int width) { size_.SetWidth(width); }
    void SetHeight(int height) { size_.SetHeight(height); }

    /// Move one edge; the opposite edge stays.
    void SetLeft(int left);
    void SetTop(int top);
    void SetRight(int right);
    void SetBottom(int bottom);

    void Translate(int dx, int dy);
    void Translate(const Point2D_T<int>& offset) { Translate(offset.x, offset.y); }
    Rect GetTranslatedRect(const Point2D_T<int>& offset) const;

    /// Cuts to the common part. Without one, returns false and becomes (0, 0, 0, 0).
    bool Clip(const Rect& other);

    /// Cuts to the common part. Without one, keeps the larger left and top with an empty size.
    void Intersect(const Rect& other);
    Rect GetIntersection(const Rect& other) const;
    bool TestIntersection(const Rect& other) const { return GetIntersection(other).IsValid(); }

    /// The smallest rectangle around both; an empty one counts as a point.
    Rect GetBoundingRectWith(const Rect& other) const;
    bool Includes(const Rect& other) const;

    constexpr bool Contains(const Point2D_T<int>& point) const
    {
        return point.x >= GetX() && point.y >= GetY() && std::int64_t{point.x} - GetX() < GetWidth() &&
               std::int64_t{point.y} - GetY() < GetHeight();
    }
    constexpr bool Contains(const Point2D_T<float>& point) const
    {
        const float x = static_cast<float>(GetX());
        const float y = static_cast<float>(GetY());
        return point.x >= x && point.y >= y && point.x - x < static_cast<float>(GetWidth()) &&
               point.y - y < static_cast<float>(GetHeight());
    }

    /// Whether the columns (rows) from a position on meet this rectangle's.
    bool HitTestX(int position, std::uint32_t length) const;
    bool HitTestY(int position, std::uint32_t length) const;

    /// Moves a point outside to the nearest pixel inside.
    void ProjectOutsidePointToBorder(Point2D_T<int>& point) const;

    /// Move the edges outwards or inwards. Where nothing remains, the rectangle becomes (0, 0, 0, 0).
    void Inflate(int margin) { Inflate(margin, margin, margin, margin); }
    void Inflate(int dx, int dy) { Inflate(dx, dy, dx, dy); }
    void Inflate(int left, int top, int right, int bottom);
    void Deflate(int margin) { Deflate(margin, margin, margin, margin); }
    void Deflate(int dx, int dy) { Deflate(dx, dy, dx, dy); }
    void Deflate(int left, int top, int right, int bottom);
    Rect GetInflatedRect(int margin) const;
    Rect GetInflatedRect(const Point2D_T<int>& margins) const;

    /// Scales position and extent, each rounded to the nearest integer.
    void Rescale(float factor) { Rescale(factor, factor); }
    void Rescale(float factorX, float factorY);

    /// Scales so that neighbours still touch without overlap after a reduction.
    void RescaleStableRounding(float factor) { RescaleStableRounding(factor, factor); }
    void RescaleStableRounding(float factorX, float factorY);

    /// Widens to multiples of the steps.
    void Round(std::uint32_t step) { Round(step, step); }
    void Round(std::uint32_t stepX, std::uint32_t stepY);

    /// Shrinks until the first and last pixel lie on multiples of the steps. False, unchanged, where it
    /// cannot.
    bool RoundDeflate(int stepX, int stepY);

    /// The same area after its image, of the given size before, was turned.
    void Rotate(int imageWidth, int imageHeight, QuarterTurnClockWise turns);

    friend constexpr bool operator==(const Rect&, const Rect&) = default;

private:
    static constexpr int GetLast(int first, int count)
    {
        return Details::LimitToInt(std::int64_t{first} + count - 1);
    }

    Point2D_T<int> origin_;
    Size size_;
};

VYK_API std::ostream& operator<<(std::ostream& stream, const Rect& rect);

}  // namespace Vyk
