#pragma once

#include <Vyk/Foundation/Geometry/Rect.h>

namespace Vyk
{

/// A rectangle between pixels, kept as given: a negative extent is possible.
class VYK_API RectFloat
{
public:
    constexpr RectFloat() = default;
    constexpr RectFloat(float x, float y, float width, float height)
        : x_(x), y_(y), width_(width), height_(height)
    {
    }

    static RectFloat FromSize(const Size& size);

    /// The area between two corners.
    static RectFloat From(Point2D_T<float> a, Point2D_T<float> b);

    constexpr float GetX() const { return x_; }
    constexpr float GetY() const { return y_; }
    constexpr float GetWidth() const { return width_; }
    constexpr float GetHeight() const { return height_; }
    void SetX(float x) { x_ = x; }
    void SetY(float y) { y_ = y; }
    void SetWidth(float width) { width_ = width; }
    void SetHeight(float height) { height_ = height; }

    /// Cuts to the common part, which may have no extent where the two only touch. Without one, returns false
    /// and becomes (0, 0, 0, 0).
    bool Clip(const RectFloat& other);

    /// The same area after its image, of the given size before, was turned.
    void Rotate(float imageWidth, float imageHeight, QuarterTurnClockWise turns);

    /// Each value may differ by 1e-6.
    bool operator==(const RectFloat& other) const;

private:
    float x_ = 0;
    float y_ = 0;
    float width_ = 0;
    float height_ = 0;
};

VYK_API std::ostream& operator<<(std::ostream& stream, const RectFloat& rect);

}  // namespace Vyk
