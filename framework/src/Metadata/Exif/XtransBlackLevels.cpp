/*
 * Moves X-Trans black levels between a private tag and memory. Reading shifts the stored levels by
 * an offset taken from the layout of the sensor pattern, and saving shifts them back by the
 * opposite offset, so both must use the same one.
 */
#include <Vyk/Foundation/Values/ValueArray.h>
#include <Vyk/Metadata/Exif/BlackLevels.h>
#include <Vyk/Metadata/Query/CfaLayouts.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Metadata/Exif/TagPaths.h"

#include <algorithm>

namespace Vyk
{

std::optional<XtransBlackLevels> XtransBlackLevels::FromPrivateTag(const VYKExif& exif)
{
    XtransBlackLevels result(0);
    if (!exif.GetTagValueAs(Tags::kVykXtransBlackLevels, result.levels))
        return FailFmt<std::nullopt>("{}::{} : XtransBlackLevels private tag is missing or incorrect.",
                                     VYK_FUNCTION, __LINE__);
    XtransLayout layout{};
    if (!GetXtransLayout(exif, layout))
        return FailFmt<std::nullopt>("{}::{} : failed to get XtransLayout from private tag.", VYK_FUNCTION,
                                     __LINE__);
    // The layout number counts cells row by row in a pattern six wide: 8 is column 2 of row 1 and
    // gives the offset {-2, -1}.
    const int start = static_cast<int>(layout);
    result.patternOffset = {-(start % 6), -(start / 6)};
    result.levels = ShiftXtransPattern(result.levels, result.patternOffset);
    return result;
}

// Works on a shifted copy, so the object keeps its levels and can be saved again.
bool XtransBlackLevels::SaveToPrivateTag(VYKExif& exif) const
{
    ValueArray values;
    for (const int level : ShiftXtransPattern(levels, {-patternOffset.x, -patternOffset.y}))
        values.Append(level);
    if (exif.SetTagValue(Tags::kVykXtransBlackLevels, values)) return true;
    return FailFmt("{}::{} : Failed to set private Xtrans black levels value.", VYK_FUNCTION, __LINE__);
}

// One number can stand for the whole pattern just when every level equals the first, which is also
// why the channel plays no part.
std::optional<int> XtransBlackLevels::GetBlackLevel(RGBChannel, unsigned int precision) const
{
    if (std::ranges::count(levels, levels[0]) == std::ssize(levels))
        return BlackLevels::ShiftTo15Bit(precision, levels[0]);
    return FailFmt<std::nullopt>("{}::{} : black level values are not uniform. Need a new implementation.",
                                 VYK_FUNCTION, __LINE__);
}

}  // namespace Vyk
