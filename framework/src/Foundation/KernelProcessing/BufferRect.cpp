#include <Vyk/Foundation/KernelProcessing/BufferRect.h>

#include <algorithm>
#include <cstdint>
#include <ostream>

namespace Vyk::Foundation::KernelProcessing
{

namespace
{

std::int64_t End(int start, int size) { return std::int64_t{start} + size; }

void CropSpan(int& start, int& size, int otherStart, int otherSize)
{
    const std::int64_t end = std::min(End(start, size), End(otherStart, otherSize));
    start = std::max(start, otherStart);
    size = static_cast<int>(std::max<std::int64_t>(end - start, 0));
}

void AlignSpan(int& start, int& size, int alignment)
{
    const int remainder = start % alignment;
    const int shift = remainder < 0 ? remainder + alignment : remainder;
    start -= shift;
    size += shift;
    if (const int excess = size % alignment; excess > 0) size += alignment - excess;
}

}  // namespace

Rect::~Rect() = default;

bool Rect::Contains(int x, int y) const
{
    return x >= x_ && x < End(x_, width_) && y >= y_ && y < End(y_, height_);
}

void Rect::Set(int x, int y, int width, int height) { *this = {x, y, width, height}; }
void Rect::SetOrigin(int x, int y) { Set(x, y, width_, height_); }
void Rect::SetSize(int width, int height) { Set(x_, y_, width, height); }
void Rect::Translate(int dx, int dy) { SetOrigin(x_ + dx, y_ + dy); }

void Rect::Crop(const Rect& other)
{
    CropSpan(x_, width_, other.x_, other.width_);
    CropSpan(y_, height_, other.y_, other.height_);
}

void Rect::Dilate(int distance)
{
    Set(x_ - distance, y_ - distance, std::max(width_ + 2 * distance, 0),
        std::max(height_ + 2 * distance, 0));
}

void Rect::Align(int alignment)
{
    if (alignment <= 1) return;
    AlignSpan(x_, width_, alignment);
    AlignSpan(y_, height_, alignment);
}

std::ostream& operator<<(std::ostream& stream, const Rect& rect)
{
    return stream << "Rect(X=" << rect.X() << ",Y=" << rect.Y() << ",W=" << rect.Width()
                  << ",H=" << rect.Height() << ')';
}

BufferRect::~BufferRect() = default;

}  // namespace Vyk::Foundation::KernelProcessing
