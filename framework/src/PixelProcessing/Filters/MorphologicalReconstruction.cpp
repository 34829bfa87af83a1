/*
 * Reconstructs 8-bit planes one by one, writing the result into the marker. PassDown and PassUp
 * sweep values across the plane, and PassUp also lists in pending_ the pixels that could still
 * raise a neighbour. Once sweeping stops paying off, Spread works through that list and adds the
 * pixels it raises. The sweeps have to come first, because they cap the marker at the mask while
 * Spread can merely raise it.
 */
#include "PixelProcessing/Filters/MorphologicalReconstruction.h"

#include <Vyk/PixelProcessing/Filters/StructuringElementShape.h>

#include "Foundation/System/Vectorized.h"
#include "PixelProcessing/PixelRows.h"

#include <algorithm>
#include <vector>

namespace Vyk
{

namespace
{

using Byte = std::uint8_t;

struct Place
{
    int x;
    int y;
};

/// A row with a 0 on both sides.
class PaddedRow
{
public:
    // The vector starts out as zeros, so a new row stands in for the missing row above or below
    // the plane: a 0 raises nothing.
    explicit PaddedRow(int width) : samples_(width + std::size_t{2}) {}

    Byte* Get() { return samples_.data() + 1; }
    void Read(std::span<const Byte> row) { std::ranges::copy(row, Get()); }

private:
    std::vector<Byte> samples_;
};

/// Raises the marker to the highest neighbour in the row beside it.
VYK_VECTORIZED void RaiseToRow(const Byte* beside, bool hasCorners, Byte* __restrict marker, int width)
{
    for (int x = 0; x < width; ++x)
        marker[x] = std::max(marker[x], beside[x]);
    // The corner loop reads beside[-1] and beside[width], so that row must come from a PaddedRow.
    if (!hasCorners) return;
    for (int x = 0; x < width; ++x)
        marker[x] = std::max(marker[x], std::max(beside[x - 1], beside[x + 1]));
}

/// Marks the pixels that could still raise the next one or one in the row below.
VYK_VECTORIZED void FindSpreading(const Byte* marker, const Byte* mask, const Byte* markerBelow,
                                  const Byte* maskBelow, bool hasCorners, Byte* __restrict spreads, int width)
{
    // A neighbour can be raised if it is below both this pixel and its own mask. For a marker of 9
    // beside a 4, a mask of 6 there marks the pixel and a mask of 4 does not. Padding is 0 in
    // marker and mask alike, so it marks nothing.
    for (int x = 0; x < width; ++x)
        spreads[x] = ((marker[x + 1] < marker[x]) & (marker[x + 1] < mask[x + 1])) |
                     ((markerBelow[x] < marker[x]) & (markerBelow[x] < maskBelow[x]));
    if (!hasCorners) return;
    for (int x = 0; x < width; ++x)
        spreads[x] |= ((markerBelow[x - 1] < marker[x]) & (markerBelow[x - 1] < maskBelow[x - 1])) |
                      ((markerBelow[x + 1] < marker[x]) & (markerBelow[x + 1] < maskBelow[x + 1]));
}

class PlaneReconstruction
{
public:
    PlaneReconstruction(const PixelData& mask, PixelData& marker, int plane, bool hasCorners)
        : width_(mask.Width()), height_(mask.Height()), hasCorners_(hasCorners)
    {
        for (int y = 0; y < height_; ++y)
        {
            mask_.push_back(RowOf<Byte>(mask, plane, y).data());
            marker_.push_back(RowOf<Byte>(marker, plane, y).data());
        }
    }

    /// Passes over the plane carry most values to their place, as long as each of them settles many pixels.
    /// What they leave spreads from pixel to pixel.
    void Run()
    {
        const std::size_t all = std::size_t{1} * width_ * height_;
        std::size_t left = all, before;
        do
        {
            before = left;
            pending_.clear();
            PassDown();
            PassUp();
            left = pending_.size();
        } while (left > all / 100 && left < before / 4 * 3);
        while (!pending_.empty())
        {
            std::vector<Place> spreading;
            // Spread appends to pending_, so the loop must walk a separate list. The rounds come
            // to an end because a pixel is added only when its marker rises, and the mask bounds
            // that.
            spreading.swap(pending_);
            for (const Place& place : spreading)
                Spread(place);
        }
    }

private:
    std::span<const Byte> GetRow(const auto& rows, int y) const
    {
        return {rows[y], static_cast<std::size_t>(width_)};
    }

    void PassDown()
    {
        PaddedRow marker(width_), above(width_);
        for (int y = 0; y < height_; ++y)
        {
            marker.Read(GetRow(marker_, y));
            RaiseToRow(above.Get(), hasCorners_, marker.Get(), width_);
            const Byte* const mask = mask_[y];  // may be the marker
            Byte last = 0;
            // The value carried along is capped by the mask at each pixel. Marker 7 0 0 0 under
            // mask 9 9 3 9 becomes 7 7 3 3.
            for (int x = 0, width = width_; x < width; ++x)
                marker.Get()[x] = last = std::min(std::max(marker.Get()[x], last), mask[x]);
            // Written back after the whole row is done, so the mask values stay intact until then
            // if both are the same memory.
            std::copy_n(marker.Get(), width_, marker_[y]);
            std::swap(marker, above);
        }
    }

    void PassUp()
    {
        PaddedRow marker(width_), mask(width_), markerBelow(width_), maskBelow(width_), spreads(width_);
        for (int y = height_ - 1; y >= 0; --y)
        {
            // The mask is copied too, because FindSpreading reads it one pixel past either end.
            mask.Read(GetRow(mask_, y));
            marker.Read(GetRow(marker_, y));
            RaiseToRow(markerBelow.Get(), hasCorners_, marker.Get(), width_);
            Byte last = 0;
            for (int x = width_ - 1; x >= 0; --x)
                marker.Get()[x] = last = std::min(std::max(marker.Get()[x], last), mask.Get()[x]);
            std::copy_n(marker.Get(), width_, marker_[y]);
            // Pixels to the left and in the row above are settled later in this same pass and take
            // the value then, so checking the right and lower neighbours is enough.
            FindSpreading(marker.Get(), mask.Get(), markerBelow.Get(), maskBelow.Get(), hasCorners_,
                          spreads.Get(), width_);
            for (int x = 0; x < width_; ++x)
                if (spreads.Get()[x]) pending_.push_back({x, y});
            std::swap(marker, markerBelow);
            std::swap(mask, maskBelow);
        }
    }

    void Spread(const Place& place)
    {
        // Read now and not when the pixel was listed: if it rose twice and is listed twice, the
        // first visit spreads the final value and the second finds nothing to raise.
        const Byte value = marker_[place.y][place.x];
        const int left = std::max(place.x - 1, 0), right = std::min(place.x + 1, width_ - 1);
        for (int y = std::max(place.y - 1, 0); y <= std::min(place.y + 1, height_ - 1); ++y)
        {
            // Without corners, the rows above and below contribute just the pixel in the same
            // column.
            const bool isWhole = hasCorners_ || y == place.y;
            Byte* const marker = marker_[y];
            const Byte* const mask = mask_[y];
            for (int x = isWhole ? left : place.x; x <= (isWhole ? right : place.x); ++x)
            {
                const Byte raised = std::min(value, mask[x]);
                if (marker[x] >= raised) continue;
                marker[x] = raised;
                pending_.push_back({x, y});
            }
        }
    }

    int width_;
    int height_;
    bool hasCorners_;
    // Row pointers into the images, which must outlive this object. Mask rows are read, marker
    // rows are changed in place.
    std::vector<const Byte*> mask_;
    std::vector<Byte*> marker_;
    std::vector<Place> pending_;
};

}  // namespace

void ReconstructByDilation(const PixelData& mask, PixelData& marker, StructuringElementShape shape)
{
    for (int plane = 0; plane < mask.NumBuffers(); ++plane)
        PlaneReconstruction(mask, marker, plane, shape != StructuringElementShape::Cross3x3).Run();
}

}  // namespace Vyk
