#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstdint>

namespace Vyk
{

class Image;
class Region;

/// How a host wants tiles to be drawn. The framework itself draws nothing.
class VYK_API GPUContext
{
public:
    enum class DrawingFilter : std::int32_t
    {
    };

    DrawingFilter GetTileDrawingFilter() const { return filter_; }
    void SetTileDrawingFilter(DrawingFilter& filter) { filter_ = filter; }

    void Draw(Image&) const {}
    void Draw(Image&, Region&) const {}

private:
    DrawingFilter filter_{1};
};

}  // namespace Vyk
