#pragma once

#include <Vyk/Foundation/Geometry/Point.h>

#include <array>
#include <cstdint>
#include <iosfwd>
#include <variant>
#include <vector>

namespace Vyk
{

/// The colours of the 2x2 cell, row by row. Gr is the green beside red, Gb the green beside blue.
enum class BayerLayout : std::int32_t
{
    GbBRGr = 0,
    BGbGrR = 1,
    RGrGbB = 2,
    GrRBGb = 3,
};

enum class BayerPhase : std::int32_t
{
    R = 0,
    Gr = 1,
    B = 2,
    Gb = 3,
};

enum class RGBChannel : std::int32_t
{
    R = 0,
    G = 1,
    B = 2,
};

enum class CFAType : std::int32_t
{
    Bayer = 0,
    XTrans = 1,
};

/// Where the 6x6 cell starts in the reference pattern: column + 6 * row, 0 to 35.
enum class XtransLayout : std::int32_t
{
};

using CFALayout = std::variant<BayerLayout, XtransLayout>;

VYK_API std::ostream& operator<<(std::ostream& stream, BayerLayout layout);
VYK_API std::ostream& operator<<(std::ostream& stream, XtransLayout layout);
VYK_API std::ostream& operator<<(std::ostream& stream, const CFALayout& layout);
VYK_API std::ostream& operator<<(std::ostream& stream, CFAType type);

namespace BayerHelper
{

VYK_API BayerPhase GetBayerPhaseAtXY(BayerLayout layout, int x, int y);

/// The position within the cell: 0 and 1 in its first row, 2 and 3 in its second.
VYK_API BayerPhase GetBayerPhaseAtPosition(BayerLayout layout, int position);
VYK_API RGBChannel GetRGBChannelAtXY(BayerLayout layout, int x, int y);

/// Where in the cell the phase lies.
VYK_API Point2D_T<int> GetBayerOffsets(BayerLayout layout, BayerPhase phase);

/// The channel of each position of the cell, and the positions of each channel.
VYK_API void GetBayerRGBIndexes(BayerLayout layout, std::vector<int>& channelOfPosition,
                                std::array<std::vector<int>, 3>& positionsOfChannel);

VYK_API const char* ToString(BayerLayout layout);
VYK_API const char* ToString(BayerPhase phase);

}  // namespace BayerHelper

namespace XtransHelpers
{
VYK_API RGBChannel GetRGBChannelAtXY_throws(XtransLayout layout, int x, int y);
}

namespace LayoutHelpers
{
VYK_API RGBChannel GetRGBChannelAtXY_throws(const CFALayout& layout, int x, int y);
}

VYK_API CFAType GetCFAType(const CFALayout& layout);

/// Between a phase and the code that files store for the grid that starts with it. False, with a logged
/// error, for an unknown one.
VYK_API bool BayerGridToBayerPhase(std::uint32_t grid, BayerPhase& phase);
VYK_API bool BayerPhaseToBayerGrid(BayerPhase phase, std::uint32_t& grid);

/// The plane whose black level serves the given plane.
VYK_API int BayerBlackLevelChannel(int plane);
VYK_API int XtransBlackLevelChannel(int plane);

}  // namespace Vyk
