#include "PixelProcessing/Filters/MorphologicalReconstruction.h"

#include <Vyk/PixelProcessing/Filters/StructuringElementShape.h>

#include "PixelProcessing/PixelRows.h"

#include <algorithm>
#include <array>
#include <vector>

namespace Vyk
{

namespace
{

struct Place
{
    int x;
    int y;
};

/// First the neighbours that come before a pixel in reading order, then those after it.
constexpr std::array<Place, 4> kEdges{{{0, -1}, {-1, 0}, {1, 0}, {0, 1}}};
constexpr std::array<Place, 8> kEdgesAndCorners{
    {{-1, -1}, {0, -1}, {1, -1}, {-1, 0}, {1, 0}, {-1, 1}, {0, 1}, {1, 1}}};

class PlaneReconstruction
{
public:
    PlaneReconstruction(const PixelData& mask, PixelData& marker, int plane,
                        std::span<const Place> neighbours)
        : width_(mask.Width()), height_(mask.Height()), neighbours_(neighbours)
    {
        for (int y = 0; y < height_; ++y)
        {
            mask_.push_back(RowOf<std::uint8_t>(mask, plane, y).data());
            marker_.push_back(RowOf<std::uint8_t>(marker, plane, y).data());
        }
    }

    /// Two passes carry most values to their place; what they leave spreads from pixel to pixel.
    void Run()
    {
        const auto before = neighbours_.first(neighbours_.size() / 2);
        const auto after = neighbours_.last(neighbours_.size() / 2);
        for (int y = 0; y < height_; ++y)
            for (int x = 0; x < width_; ++x)
                Raise({x, y}, before);
        for (int y = height_ - 1; y >= 0; --y)
            for (int x = width_ - 1; x >= 0; --x)
            {
                Raise({x, y}, after);
                if (CanSpread({x, y}, after)) pending_.push_back({x, y});
            }
        while (!pending_.empty())
        {
            std::vector<Place> spreading;
            spreading.swap(pending_);
            for (const Place& place : spreading)
                Spread(place);
        }
    }

private:
    template <class Visit>
    void ForEachNeighbour(const Place& place, std::span<const Place> neighbours, const Visit& visit) const
    {
        for (const Place& offset : neighbours)
        {
            const int x = place.x + offset.x, y = place.y + offset.y;
            if (x >= 0 && x < width_ && y >= 0 && y < height_) visit(x, y);
        }
    }

    void Raise(const Place& place, std::span<const Place> neighbours)
    {
        std::uint8_t highest = marker_[place.y][place.x];
        ForEachNeighbour(place, neighbours,
                         [&](int x, int y) { highest = std::max(highest, marker_[y][x]); });
        marker_[place.y][place.x] = std::min(highest, mask_[place.y][place.x]);
    }

    bool CanSpread(const Place& place, std::span<const Place> neighbours) const
    {
        const std::uint8_t value = marker_[place.y][place.x];
        bool canSpread = false;
        ForEachNeighbour(place, neighbours, [&](int x, int y) {
            canSpread |= marker_[y][x] < value && marker_[y][x] < mask_[y][x];
        });
        return canSpread;
    }

    void Spread(const Place& place)
    {
        const std::uint8_t value = marker_[place.y][place.x];
        ForEachNeighbour(place, neighbours_, [&](int x, int y) {
            if (marker_[y][x] >= std::min(value, mask_[y][x])) return;
            marker_[y][x] = std::min(value, mask_[y][x]);
            pending_.push_back({x, y});
        });
    }

    int width_;
    int height_;
    std::span<const Place> neighbours_;
    std::vector<const std::uint8_t*> mask_;
    std::vector<std::uint8_t*> marker_;
    std::vector<Place> pending_;
};

}  // namespace

void ReconstructByDilation(const PixelData& mask, PixelData& marker, StructuringElementShape shape)
{
    const std::span<const Place> neighbours =
        shape == StructuringElementShape::Cross3x3 ? std::span<const Place>(kEdges) : kEdgesAndCorners;
    for (int plane = 0; plane < mask.NumBuffers(); ++plane)
        PlaneReconstruction(mask, marker, plane, neighbours).Run();
}

}  // namespace Vyk
