#include <Vyk/Diagnostics/Recording/RegionValues.h>

#include "Foundation/Log/FrameworkLog.h"

#include <cstdint>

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
    constexpr std::int64_t kLimit = 1 << 22;
    const auto fits = [](std::int64_t start, int length) {
        return start > -kLimit && start + length < kLimit;
    };
    return (fits(rect.GetX(), rect.GetWidth()) && fits(rect.GetY(), rect.GetHeight())) ||
           FailFmt("The rectangle lies outside the range of a Region.");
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
    const ValueArray* const elements = ArrayIn(value);
    if (!elements) return {};
    Region region;
    for (const Value& element : *elements)
    {
        const ValueArray* const numbers = ArrayIn(element);
        Rect rect;
        if (!numbers || !ReadRect(*numbers, rect) || !CheckFitsIntoRegion(rect)) return {};
        region.Add(rect);
    }
    return region;
}

}  // namespace Vyk
