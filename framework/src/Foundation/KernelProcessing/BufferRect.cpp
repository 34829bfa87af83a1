#include <Vyk/Foundation/KernelProcessing/BufferRect.h>

#include "Foundation/Geometry/Edges.h"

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

Rect ToEngineRect(const Vyk::Rect& rect)
{
    return {rect.GetX(), rect.GetY(), rect.GetWidth(), rect.GetHeight()};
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

void Rect::Translate(int dx, int dy)
{
    *this = ToEngineRect(Vyk::Rect(x_, y_, width_, height_).GetTranslatedRect({dx, dy}));
}

void Rect::Crop(const Rect& other)
{
    CropSpan(x_, width_, other.x_, other.width_);
    CropSpan(y_, height_, other.y_, other.height_);
}

void Rect::Dilate(int distance)
{
    const std::int64_t margin = distance;
    *this = ToEngineRect(
        RectBetween(x_ - margin, y_ - margin, End(x_, width_) + margin, End(y_, height_) + margin));
}

void Rect::Align(int alignment)
{
    if (alignment <= 1) return;
    Vyk::Rect aligned(x_, y_, width_, height_);
    aligned.Round(alignment);
    *this = ToEngineRect(aligned);
}

std::ostream& operator<<(std::ostream& stream, const Rect& rect)
{
    return stream << "Rect(X=" << rect.X() << ",Y=" << rect.Y() << ",W=" << rect.Width()
                  << ",H=" << rect.Height() << ')';
}

BufferRect::~BufferRect() = default;

}  // namespace Vyk::Foundation::KernelProcessing
