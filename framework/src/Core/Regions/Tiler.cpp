/*
 * Divides an image into tiles and finds the tiles that a rectangle or patch touches. VYKTiler1D
 * does the arithmetic along one axis; VYKTiler2D combines two of them and numbers the tiles row by
 * row. Lookups by area collect index ranges, which GetImpactedTiles turns back into rectangles
 * through GetTile.
 */
#include <Vyk/Core/Regions/RectSet.h>
#include <Vyk/Core/Regions/Tiler.h>

#include "Foundation/Errors/Checks.h"
#include "Foundation/Math/DivideUp.h"

#include <algorithm>

namespace
{

// Called from the initializer list, because the constructor's body would run only after DivideUp
// has divided by the tile size.
int Positive(int tileSize)
{
    VYK_PRECONDITION(tileSize > 0);
    return tileSize;
}

}  // namespace

// There is at least one tile, even for an empty image. A size of 1000 with tiles of 256 gives 4.
VYKTiler1D::VYKTiler1D(int imageSize, int tileSize)
    : imageSize_(imageSize),
      tileSize_(Positive(tileSize)),
      count_(std::max<std::int64_t>(Vyk::DivideUp(std::int64_t{imageSize}, tileSize), 1))
{
}

VYKTile1D VYKTiler1D::GetTile(std::uint32_t index) const
{
    if (count_ < 2) return {0, imageSize_, 0, 0};
    const int origin = tileSize_ * static_cast<int>(index);
    // The last tile takes what remains: with 1000 and 256, tile 3 starts at 768 and is 232 long.
    const int size = index + 1 == count_ ? imageSize_ - origin : tileSize_;
    return {origin, size, std::max(-origin, 0), std::max(origin + size - imageSize_, 0)};
}

std::uint32_t VYKTiler1D::GetTileIndex(int position) const
{
    // Positions outside the image give values that are no tile index: UINT32_MAX before it, the
    // tile count after it.
    if (position < 0) return UINT32_MAX;
    if (position >= imageSize_) return static_cast<std::uint32_t>(count_);
    return position / tileSize_;
}

VYKRange VYKTiler1D::GetTileRange(int first, int last) const
{
    const std::uint32_t start = GetTileIndex(std::max(first, 0));
    // Here last is inclusive. Without the first test, a last of -1 would become UINT32_MAX and
    // then be cut down to the final tile.
    if (last < std::max(first, 0) || start >= count_) return {};
    // A last position beyond the image ends at the final tile. With 1000 and 256, positions 200 to
    // 2000 give tiles 0 to 3.
    const std::uint64_t end = std::min<std::uint64_t>(GetTileIndex(last), count_ - 1);
    return {start, end - start + 1};
}

VYKTiler2D::VYKTiler2D(const Vyk::Size& imageSize, int tileSize)
    : VYKTiler2D(imageSize.GetWidth(), imageSize.GetHeight(), tileSize)
{
}

VYKTiler2D::VYKTiler2D(int width, int height, int tileSize) : VYKTiler2D(width, height, tileSize, tileSize) {}

VYKTiler2D::VYKTiler2D(int width, int height, int tileWidth, int tileHeight)
    : horizontal_(width, tileWidth), vertical_(height, tileHeight)
{
}

std::uint32_t VYKTiler2D::Count() const
{
    return static_cast<std::uint32_t>(horizontal_.Count() * vertical_.Count());
}

VYKTile2D VYKTiler2D::GetTile(std::uint64_t index) const
{
    // With 4 columns, index 6 is column 2 of row 1.
    return {horizontal_.GetTile(static_cast<std::uint32_t>(index % horizontal_.Count())),
            vertical_.GetTile(static_cast<std::uint32_t>(index / horizontal_.Count()))};
}

VYKIndexSet VYKTiler2D::GetTileIndices(const Vyk::Rect& rect) const
{
    VYKIndexSet indices;
    const VYKRange columns = horizontal_.GetTileRange(rect.GetLeft(), rect.GetRight());
    const VYKRange rows = vertical_.GetTileRange(rect.GetTop(), rect.GetBottom());
    if (columns.IsEmpty()) return indices;
    // The touched tiles of one row have consecutive numbers, so each row adds a single range.
    for (std::uint64_t row = 0; row < rows.Length(); ++row)
        indices.Add(
            VYKRange((rows.Location() + row) * horizontal_.Count() + columns.Location(), columns.Length()));
    return indices;
}

VYKIndexSet VYKTiler2D::GetTileIndices(const Vyk::FxRect& rect) const
{
    return GetTileIndices(rect.ToRect());
}

VYKIndexSet VYKTiler2D::GetTileIndices(const VYKPatch& patch) const
{
    VYKIndexSet indices;
    for (std::uint32_t i = 0; i < patch.Size(); ++i)
        indices.Add(GetTileIndices(patch.GetRect(i)));
    return indices;
}

std::vector<Vyk::Rect> VYKTiler2D::GetImpactedTiles(const VYKPatch& patch) const
{
    std::vector<Vyk::Rect> tiles;
    // The indices of all rectangles are united first, so a tile that two of them touch is returned
    // once.
    for (const std::uint64_t index : GetTileIndices(patch).ToSet())
        tiles.push_back(GetTile(index).Bounds());
    return tiles;
}
