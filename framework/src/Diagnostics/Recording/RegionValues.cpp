/*
 * Converts rectangles and regions to arrays of numbers and back. A rectangle becomes x, y, width
 * and height, and a region an array of such arrays. ToRegion and ToRegionWithin share one reading
 * path, which checks a rectangle before it is added, and one bad rectangle gives an empty region
 * instead of a partial one. The estimated work for each rectangle is taken off an allowance that a
 * caller can carry from one region to the next.
 */
#include <Vyk/Diagnostics/Recording/RegionValues.h>

#include "Diagnostics/Recording/RegionWork.h"
#include "Foundation/Log/FrameworkLog.h"

#include <cstdint>
#include <limits>

namespace Vyk
{

namespace
{

bool ReadRect(const ValueArray& array, Rect& rect)
{
    if (array.Count() != 4) return FailFmt("The ValueArray does not contain four elements.");
    int numbers[4];
    for (int i = 0; i < 4; ++i)
    {
        bool ok = false;
        numbers[i] = array[i].AsInt(&ok);
        if (!ok) return FailFmt("The ValueArray does not contain four integers.");
    }
    rect = Rect(numbers[0], numbers[1], numbers[2], numbers[3]);
    return true;
}

const ValueArray* ArrayIn(const Value& value)
{
    bool ok = false;
    const ValueArray& array = value.AsValueArray(&ok);
    if (!ok) LogErrorFmt("Cannot cast the Value as a ValueArray.");
    return ok ? &array : nullptr;
}

/// A region counts 256ths of a pixel in an int, also for the distance between its outermost edges.
bool CheckFitsIntoRegion(const Rect& rect)
{
    // With edges within 4,194,303 pixels of zero, the widest distance is 8,388,606 pixels or
    // 2,147,483,136 units of a 256th, just below the largest 32-bit int.
    constexpr std::int64_t kLimit = 1 << 22;
    const auto fits = [](std::int64_t start, int length) {
        return start > -kLimit && start + length < kLimit;
    };
    return (fits(rect.GetX(), rect.GetWidth()) && fits(rect.GetY(), rect.GetHeight())) ||
           FailFmt("The rectangle lies outside the range of a Region.");
}

/// Each rectangle that the new one meets or touches makes pieces, and each piece is compared with all.
std::uint64_t EstimateComparisons(const Region& region, const Rect& rect)
{
    const FxRect added(rect);
    // One unit wider on each side, so that rectangles that merely touch count as well.
    const FxRect reach(added.GetX() - 1, added.GetY() - 1, added.GetWidth() + 2, added.GetHeight() + 2);
    std::uint64_t pieces = 1;
    for (unsigned int i = 0; i < region.Size(); ++i)
        pieces += region.GetFxRect(i).Intersects(reach);
    // For n rectangles that don't touch this adds up to 0 + 1 + ... + (n - 1), so 8,000 of them
    // cost 31,996,000.
    return pieces * region.Size();
}

}  // namespace

ValueArray ToValueArray(const Rect& rect)
{
    ValueArray array;
    array.Append(rect.GetX()).Append(rect.GetY()).Append(rect.GetWidth()).Append(rect.GetHeight());
    return array;
}

ValueArray ToValueArray(const Region& region)
{
    ValueArray array;
    for (unsigned int i = 0; i < region.Size(); ++i)
        array.Append(ToValueArray(region.GetRect(i)));
    return array;
}

Rect ValueArrayToRect(const ValueArray& array, bool* ok)
{
    Rect rect;
    const bool read = ReadRect(array, rect);
    if (ok) *ok = read;
    return rect;
}

Region ToRegion(const Value& value)
{
    std::uint64_t unlimited = std::numeric_limits<std::uint64_t>::max();
    return ToRegionWithin(value, unlimited).value();
}

std::optional<Region> ToRegionWithin(const Value& value, std::uint64_t& comparisonsLeft)
{
    const ValueArray* const elements = ArrayIn(value);
    if (!elements) return Region();
    Region region;
    for (const Value& element : *elements)
    {
        const ValueArray* const numbers = ArrayIn(element);
        Rect rect;
        if (!numbers || !ReadRect(*numbers, rect) || !CheckFitsIntoRegion(rect)) return Region();
        const std::uint64_t comparisons = EstimateComparisons(region, rect);
        // Compared before subtracting, since the unsigned allowance would wrap around. What
        // earlier rectangles cost stays deducted.
        if (comparisons > comparisonsLeft) return std::nullopt;
        comparisonsLeft -= comparisons;
        region.Add(rect);
    }
    return region;
}

}  // namespace Vyk
