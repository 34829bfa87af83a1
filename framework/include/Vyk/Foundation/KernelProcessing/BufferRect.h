#pragma once

#include <Vyk/Foundation/Export.h>

#include <iosfwd>

namespace Vyk::Foundation::KernelProcessing
{

/// The engine's own rectangle; it has nothing to do with Vyk::Rect.
class VYK_API Rect
{
public:
    Rect() = default;
    Rect(int x, int y, int width, int height) : x_(x), y_(y), width_(width), height_(height) {}
    Rect(const Rect&) = default;
    Rect& operator=(const Rect&) = default;
    virtual ~Rect();

    int X() const { return x_; }
    int Y() const { return y_; }
    int Width() const { return width_; }
    int Height() const { return height_; }
    bool IsEmpty() const { return width_ < 1 || height_ < 1; }
    bool Contains(int x, int y) const;

    void Set(int x, int y, int width, int height);
    void SetOrigin(int x, int y);
    void SetSize(int width, int height);
    void Translate(int dx, int dy);

    /// Keeps what also lies in the other one.
    void Crop(const Rect& other);

    /// Moves each side outwards, or inwards for a negative distance.
    void Dilate(int distance);

    /// Moves each side outwards to a multiple of the alignment.
    void Align(int alignment);

private:
    int x_ = 0;
    int y_ = 0;
    int width_ = 0;
    int height_ = 0;
};

VYK_API std::ostream& operator<<(std::ostream& stream, const Rect& rect);

/// A region of a buffer that holds a two-dimensional array, in elements.
struct VYK_API BufferRect
{
    BufferRect() = default;
    BufferRect(const Rect& rect, int row) : rect(rect), row(row) {}
    BufferRect(const BufferRect&) = default;
    BufferRect& operator=(const BufferRect&) = default;
    virtual ~BufferRect();

    Rect rect;
    int row = 0;  ///< from one row of the array to the next
};

}  // namespace Vyk::Foundation::KernelProcessing
