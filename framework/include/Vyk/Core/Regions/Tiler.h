#pragma once

#include <Vyk/Core/Regions/IndexSet.h>
#include <Vyk/Foundation/Geometry/Rect.h>

class VYKPatch;

namespace Vyk
{
class FxRect;
}

/// A tile along one axis. Min and Max, relative to its origin X, bound the part inside the image.
class VYKTile1D
{
public:
    constexpr VYKTile1D(int origin, int size, int min, int endMargin)
        : x_(origin), size_(size), min_(min), max_(size - endMargin)
    {
    }

    constexpr int X() const { return x_; }
    constexpr int Size() const { return size_; }
    constexpr int Min() const { return min_; }
    constexpr int Max() const { return max_; }

    /// 1 / Size.
    constexpr float Step() const { return 1.0f / static_cast<float>(size_); }

private:
    int x_;
    int size_;
    int min_;
    int max_;
};

class VYKTile2D
{
public:
    constexpr VYKTile2D(const VYKTile1D& horizontal, const VYKTile1D& vertical)
        : horizontal_(horizontal), vertical_(vertical)
    {
    }

    constexpr int X() const { return horizontal_.X(); }
    constexpr int Y() const { return vertical_.X(); }
    constexpr int Width() const { return horizontal_.Size(); }
    constexpr int Height() const { return vertical_.Size(); }
    constexpr int XMin() const { return horizontal_.Min(); }
    constexpr int XMax() const { return horizontal_.Max(); }
    constexpr int YMin() const { return vertical_.Min(); }
    constexpr int YMax() const { return vertical_.Max(); }
    constexpr float XStep() const { return horizontal_.Step(); }
    constexpr float YStep() const { return vertical_.Step(); }

    constexpr Vyk::Rect Frame() const { return {X(), Y(), Width(), Height()}; }

    /// The part inside the image, in image coordinates.
    constexpr Vyk::Rect Bounds() const
    {
        return {X() + XMin(), Y() + YMin(), XMax() - XMin(), YMax() - YMin()};
    }

private:
    VYKTile1D horizontal_;
    VYKTile1D vertical_;
};

/// Cuts one axis into tiles that touch; the last one may be shorter. The tile size is at least 1.
class VYK_API VYKTiler1D
{
public:
    VYKTiler1D(int imageSize, int tileSize);

    int ImageSize() const { return imageSize_; }
    int ContentSize() const { return imageSize_; }
    int TileSize() const { return tileSize_; }
    std::uint64_t Count() const { return count_; }

    VYKTile1D GetTile(std::uint32_t index) const;

    /// UINT32_MAX before the image, the number of tiles behind it.
    std::uint32_t GetTileIndex(int position) const;

    /// The tiles from the first to the last position.
    VYKRange GetTileRange(int first, int last) const;

private:
    int imageSize_;
    int tileSize_;
    std::uint64_t count_;
};

/// Cuts an image into tiles, numbered row by row.
class VYK_API VYKTiler2D
{
public:
    VYKTiler2D(const Vyk::Size& imageSize, int tileSize);
    VYKTiler2D(int width, int height, int tileSize);
    VYKTiler2D(int width, int height, int tileWidth, int tileHeight);

    int ImageWidth() const { return horizontal_.ImageSize(); }
    int ImageHeight() const { return vertical_.ImageSize(); }
    int ContentWidth() const { return horizontal_.ImageSize(); }
    int ContentHeight() const { return vertical_.ImageSize(); }
    Vyk::Size ImageSize() const { return {ImageWidth(), ImageHeight()}; }
    Vyk::Rect Bounds() const { return Vyk::Rect::FromSize(ImageSize()); }

    /// The width of a tile.
    int TileSize() const { return horizontal_.TileSize(); }
    std::uint32_t Count() const;

    VYKTile2D GetTile(std::uint64_t index) const;

    VYKIndexSet GetTileIndices(const Vyk::Rect& rect) const;
    VYKIndexSet GetTileIndices(const Vyk::FxRect& rect) const;
    VYKIndexSet GetTileIndices(const VYKPatch& patch) const;

    /// The bounds of each tile that the patch touches, in the order of their indices.
    std::vector<Vyk::Rect> GetImpactedTiles(const VYKPatch& patch) const;

private:
    VYKTiler1D horizontal_;
    VYKTiler1D vertical_;
};
