/*
 * Tells which plane takes each site of a Bayer cell, with the row alone separating the two greens.
 */
#include "ImageIO/RawLoaders/SplitMosaic.h"

namespace Vyk
{

namespace
{

int GetSplitPlane(RGBChannel channel, int y)
{
    if (channel == RGBChannel::G) return y == 0 ? 1 : 3;
    return channel == RGBChannel::R ? 0 : 2;
}

}  // namespace

// RGGB gives {{0, 1}, {3, 2}}, GBRG gives {{1, 2}, {0, 3}}.
std::array<std::array<int, 2>, 2> GetSplitPlanes(BayerLayout layout)
{
    std::array<std::array<int, 2>, 2> planes{};
    for (int y = 0; y < 2; ++y)
        for (int x = 0; x < 2; ++x)
            planes[y][x] = GetSplitPlane(BayerHelper::GetRGBChannelAtXY(layout, x, y), y);
    return planes;
}

}  // namespace Vyk
