#include <Vyk/Foundation/Geometry/Quadrangle.h>
#include <Vyk/Foundation/Values/Dictionary.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"

#include <algorithm>

namespace Vyk
{

namespace
{

constexpr const char* pointKeys[] = {"P1", "P2", "P3", "P4"};

template <class T>
std::pair<Point2D_T<T>, Point2D_T<T>> GetExtremes(const std::array<Point2D_T<T>, 4>& points)
{
    Point2D_T<T> lowest = points[0];
    Point2D_T<T> highest = points[0];
    for (const Point2D_T<T>& point : points)
    {
        lowest = {std::min(lowest.x, point.x), std::min(lowest.y, point.y)};
        highest = {std::max(highest.x, point.x), std::max(highest.y, point.y)};
    }
    return {lowest, highest};
}

}  // namespace

Quadrangle::Quadrangle(const Rect& rect)
    : QuadranglePoints(rect.GetTopLeftPoint(), rect.GetBottomLeftPoint(), rect.GetTopRightPoint(),
                       rect.GetBottomRightPoint())
{
}

Rect Quadrangle::GetBoundingRect() const
{
    const auto [lowest, highest] = GetExtremes(Points());
    return Rect::FromPoints(lowest, highest);
}

NormalizedQuadrangle::NormalizedQuadrangle(const Quadrangle& quadrangle, Size imageSize)
{
    if (imageSize.Min() <= 1) return;
    const auto width = static_cast<float>(imageSize.GetWidth());
    const auto height = static_cast<float>(imageSize.GetHeight());
    std::ranges::transform(quadrangle.Points(), Points().begin(), [&](const Point2D_T<int>& point) {
        return Point{static_cast<float>(point.x) / width, static_cast<float>(point.y) / height};
    });
}

void NormalizedQuadrangle::GetBoundingBox(float& minX, float& minY, float& maxX, float& maxY) const
{
    const auto [lowest, highest] = GetExtremes(Points());
    minX = lowest.x;
    minY = lowest.y;
    maxX = highest.x;
    maxY = highest.y;
}

bool NormalizedQuadrangle::FromDictionary(const Dictionary& dictionary)
{
    for (int i = 0; i < 4; ++i)
    {
        const Value& value = dictionary[pointKeys[i]];
        if (!value.IsTypeEqual(ValueType::Dictionary))
            return FailFmt("{}: missing or invalid value for key {}", VYK_FUNCTION, pointKeys[i]);
        const Dictionary& point = value.AsDictionary();
        bool isNumber = false;
        (*this)[i].x = static_cast<float>(point["x"].AsDouble(&isNumber));
        if (!isNumber)
            return FailFmt("{}: missing or invalid x coordinate for the point {}", VYK_FUNCTION, i);
        (*this)[i].y = static_cast<float>(point["y"].AsDouble(&isNumber));
        if (!isNumber)
            return FailFmt("{}: missing or invalid y coordinate for the point {}", VYK_FUNCTION, i);
    }
    return true;
}

Dictionary NormalizedQuadrangle::ToDictionary() const
{
    Dictionary dictionary;
    for (int i = 0; i < 4; ++i)
        dictionary.SetValueForKey(pointKeys[i],
                                  Dictionary{{"x", double{(*this)[i].x}}, {"y", double{(*this)[i].y}}});
    return dictionary;
}

}  // namespace Vyk
