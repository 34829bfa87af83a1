#include "PixelProcessing/Operations/SourceIndex.h"

#include "Foundation/Math/DivideUp.h"

#include <algorithm>

namespace Vyk
{

namespace
{

/// Position in a mirrored walk of the given period that goes up to its half and back.
int Reflect(int distance, int period, int backFrom)
{
    const int remainder = distance % period;
    const int position = remainder < 0 ? remainder + period : remainder;
    return position < period / 2 ? position : backFrom - position;
}

}  // namespace

int SourceIndex(int index, const Inside& inside, BordersManagementMode mode)
{
    using enum BordersManagementMode;
    const int count = inside.last - inside.first + 1;
    if (mode == mirrorBorder) return inside.first + Reflect(index - inside.first, 2 * count, 2 * count - 1);
    if (mode == mirrorAroundEdge && count > 1)
        return inside.first + Reflect(index - inside.first, 2 * (count - 1), 2 * (count - 1));
    if (mode == mirrorXTrans)
    {
        const int first = DivideUp(inside.first, 3) * 3;
        const int span = inside.last / 3 * 3 - first;
        if (span > 0) return first + Reflect(index - first, 2 * span, 2 * span);
    }
    // Also for an inside too small to be mirrored.
    return std::clamp(index, inside.first, inside.last);
}

}  // namespace Vyk
