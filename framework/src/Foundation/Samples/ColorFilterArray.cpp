/*
 * Tells which colour a pixel of a sensor with a colour filter array records. Bayer layouts are
 * looked up in a table of 2x2 cells, and X-Trans layouts are shifts of one 6x6 pattern;
 * LayoutHelpers picks between the two by what the variant holds. The rest converts phases to and
 * from grid numbers and layouts to text. Bayer lookups check the layout value first and have a
 * fallback for an unknown one.
 */
#include <Vyk/Foundation/Samples/ColorFilterArray.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"

#include <algorithm>
#include <ostream>

namespace Vyk
{

namespace
{

// A cell is indexed by column plus twice the row, so entry 2 is the left pixel of the second row.
struct BayerLayoutInfo
{
    const char* name;
    BayerPhase cell[4];  // row by row
};

/// In the order of BayerLayout.
constexpr BayerLayoutInfo bayerLayouts[] = {
    {"GbBRGr", {BayerPhase::Gb, BayerPhase::B, BayerPhase::R, BayerPhase::Gr}},
    {"BGbGrR", {BayerPhase::B, BayerPhase::Gb, BayerPhase::Gr, BayerPhase::R}},
    {"RGrGbB", {BayerPhase::R, BayerPhase::Gr, BayerPhase::Gb, BayerPhase::B}},
    {"GrRBGb", {BayerPhase::Gr, BayerPhase::R, BayerPhase::B, BayerPhase::Gb}},
};

const BayerLayoutInfo* FindBayerLayout(BayerLayout layout)
{
    // A negative value turns into a huge one, so a single comparison covers both ends of the
    // table.
    const auto index = static_cast<std::size_t>(layout);
    return index < std::size(bayerLayouts) ? &bayerLayouts[index] : nullptr;
}

RGBChannel ChannelOf(BayerPhase phase)
{
    switch (phase)
    {
        case BayerPhase::R: return RGBChannel::R;
        case BayerPhase::B: return RGBChannel::B;
        default: return RGBChannel::G;
    }
}

struct BayerGrid
{
    std::uint32_t grid;
    BayerPhase phase;
};

/// The first grid of each phase is the one that is written.
constexpr BayerGrid bayerGrids[] = {
    {0x4B4B4B4B, BayerPhase::R},  {0xC9C9C9C9, BayerPhase::R}, {0x1E1E1E1E, BayerPhase::Gr},
    {0x36363636, BayerPhase::Gr}, {0xB4B4B4B4, BayerPhase::B}, {0xE1E1E1E1, BayerPhase::Gb},
};

constexpr int xtransSize = 6;
// One char more than the six letters, for the null that ends each string.
constexpr char xtransPattern[xtransSize][xtransSize + 1] = {"GRBGBR", "BGGRGG", "RGGBGG",
                                                            "GBRGRB", "RGGBGG", "BGGRGG"};

// The remainder takes the sign of the dividend in C++: -1 gives -1, which is moved to 5.
int InXtransCell(int position)
{
    const int remainder = position % xtransSize;
    return remainder < 0 ? remainder + xtransSize : remainder;
}

}  // namespace

namespace BayerHelper
{

// The lowest bit also works for negative coordinates, as -1 & 1 is 1. For RGrGbB, x 3 and y 2 give
// entry 1, which is Gr. An unknown layout answers R.
BayerPhase GetBayerPhaseAtXY(BayerLayout layout, int x, int y)
{
    const BayerLayoutInfo* info = FindBayerLayout(layout);
    return info ? info->cell[(x & 1) + 2 * (y & 1)] : BayerPhase::R;
}

// Position 3 becomes x 3 and y 1, hence entry 3. An unknown layout is treated as GrRBGb here,
// unlike in GetBayerPhaseAtXY.
BayerPhase GetBayerPhaseAtPosition(BayerLayout layout, int position)
{
    const BayerLayout known = FindBayerLayout(layout) ? layout : BayerLayout::GrRBGb;
    return GetBayerPhaseAtXY(known, position, position / 2);
}

RGBChannel GetRGBChannelAtXY(BayerLayout layout, int x, int y)
{
    return ChannelOf(GetBayerPhaseAtXY(layout, x, y));
}

// Answers column and row: B in GrRBGb is at position 2, hence {0, 1}. Each layout holds each phase
// once.
Point2D_T<int> GetBayerOffsets(BayerLayout layout, BayerPhase phase)
{
    if (const BayerLayoutInfo* info = FindBayerLayout(layout))
        for (int position = 0; position < 4; ++position)
            if (info->cell[position] == phase) return {position % 2, position / 2};
    return {};
}

// RGrGbB gives R the position 0, G the positions 1 and 2, and B the position 3. The channel serves
// as an index, so the values of R, G and B must be 0 to 2.
void GetBayerRGBIndexes(BayerLayout layout, std::vector<int>& channelOfPosition,
                        std::array<std::vector<int>, 3>& positionsOfChannel)
{
    const BayerLayoutInfo* info = FindBayerLayout(layout);
    // Returns before clearing, so the caller's lists keep their content for an unknown layout.
    if (!info) return;
    channelOfPosition.clear();
    positionsOfChannel = {};
    for (int position = 0; position < 4; ++position)
    {
        const int channel = static_cast<int>(ChannelOf(info->cell[position]));
        channelOfPosition.push_back(channel);
        positionsOfChannel[channel].push_back(position);
    }
}

const char* ToString(BayerLayout layout)
{
    const BayerLayoutInfo* info = FindBayerLayout(layout);
    return info ? info->name : "Unknown";
}

const char* ToString(BayerPhase phase)
{
    // Indexed by the value of the phase, so the order must follow that of BayerPhase.
    static constexpr const char* names[] = {"R", "Gr", "B", "Gb"};
    const auto index = static_cast<std::size_t>(phase);
    return index < std::size(names) ? names[index] : "error";
}

}  // namespace BayerHelper

// The layout value is the place in the pattern where pixel (0, 0) lies, counted row by row. Layout
// 8 starts at row 1, column 2; x 5 and y -1 then lead to column 7, which wraps to 1, and row 0,
// which is R. Coordinates are reduced before the addition, so large ones cannot overflow.
RGBChannel XtransHelpers::GetRGBChannelAtXY_throws(XtransLayout layout, int x, int y)
{
    const int start = static_cast<int>(layout);
    const int column = InXtransCell(start % xtransSize + x % xtransSize);
    const int row = InXtransCell(start / xtransSize + y % xtransSize);
    switch (xtransPattern[row][column])
    {
        case 'R': return RGBChannel::R;
        case 'G': return RGBChannel::G;
        default: return RGBChannel::B;
    }
}

RGBChannel LayoutHelpers::GetRGBChannelAtXY_throws(const CFALayout& layout, int x, int y)
{
    if (const auto* xtrans = std::get_if<XtransLayout>(&layout))
        return XtransHelpers::GetRGBChannelAtXY_throws(*xtrans, x, y);
    // Throws std::bad_variant_access when the variant holds no Bayer layout either.
    return BayerHelper::GetRGBChannelAtXY(std::get<BayerLayout>(layout), x, y);
}

CFAType GetCFAType(const CFALayout& layout)
{
    return std::holds_alternative<XtransLayout>(layout) ? CFAType::XTrans : CFAType::Bayer;
}

// For an unknown grid this logs, answers false and leaves phase as it was.
bool BayerGridToBayerPhase(std::uint32_t grid, BayerPhase& phase)
{
    const auto* found = std::ranges::find(bayerGrids, grid, &BayerGrid::grid);
    if (found == std::end(bayerGrids)) return FailFmt("{}: Unexpected bayer grid: {}", VYK_FUNCTION, grid);
    phase = found->phase;
    return true;
}

bool BayerPhaseToBayerGrid(BayerPhase phase, std::uint32_t& grid)
{
    // Finds the first match, so R gives 0x4B4B4B4B. A grid of 0xC9C9C9C9 therefore does not
    // survive the way to a phase and back.
    const auto* found = std::ranges::find(bayerGrids, phase, &BayerGrid::phase);
    if (found == std::end(bayerGrids))
        return FailFmt("{}: Unexpected bayer phase: {}", VYK_FUNCTION, static_cast<std::uint32_t>(phase));
    grid = found->grid;
    return true;
}

// Planes 0, 1, 2, 3 become 0, 1, 2, 1: the fourth shares the channel of the second. The range is
// not checked.
int BayerBlackLevelChannel(int plane) { return plane == 3 ? 1 : plane; }

int XtransBlackLevelChannel(int plane) { return plane; }

// Writes nothing for an unknown layout, where ToString answers "Unknown".
std::ostream& operator<<(std::ostream& stream, BayerLayout layout)
{
    const BayerLayoutInfo* info = FindBayerLayout(layout);
    return info ? stream << info->name : stream;
}

std::ostream& operator<<(std::ostream& stream, XtransLayout layout)
{
    return stream << "Single green followed by red at position " << static_cast<int>(layout);
}

std::ostream& operator<<(std::ostream& stream, const CFALayout& layout)
{
    // The held type picks its own operator above, an exact match that wins over converting back to
    // CFALayout and so prevents endless recursion.
    return std::visit([&](auto known) -> std::ostream& { return stream << known; }, layout);
}

std::ostream& operator<<(std::ostream& stream, CFAType type)
{
    switch (type)
    {
        case CFAType::Bayer: return stream << "Bayer";
        case CFAType::XTrans: return stream << "XTrans";
    }
    return stream;
}

}  // namespace Vyk
