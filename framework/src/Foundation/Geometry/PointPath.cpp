#include <Vyk/Foundation/Geometry/PointPath.h>

#include <ostream>
#include <set>

namespace Vyk
{

namespace
{

using Path = std::vector<Point2D_T<float>>;

float SquaredDistance(const Point2D_T<float>& a, const Point2D_T<float>& b)
{
    const float dx = a.x - b.x, dy = a.y - b.y;
    return dx * dx + dy * dy;
}

float SquaredDistanceToSegment(const Point2D_T<float>& point, const Point2D_T<float>& from,
                               const Point2D_T<float>& to)
{
    const float dx = to.x - from.x, dy = to.y - from.y;
    const float squaredLength = dx * dx + dy * dy;
    const float t = dx * (point.x - from.x) + dy * (point.y - from.y);
    if (squaredLength < 0.001f || t < 0) return SquaredDistance(point, from);
    if (t > squaredLength) return SquaredDistance(point, to);
    const float share = t / squaredLength;
    return SquaredDistance(point, {from.x + share * dx, from.y + share * dy});
}

/// Splits the path at the point that is farthest from the line between its ends, and each half likewise.
class Reduction
{
public:
    Reduction(const Path& path, float tolerance)
        : path_(path), squaredTolerance_(tolerance * tolerance), isKept_(path.size(), true)
    {
        Add(0, path.size() - 1);
        while (!open_.empty())
        {
            const auto [first, last] = open_.back();
            open_.pop_back();
            Reduce(first, last);
        }
    }

    bool HasReduced() const { return hasReduced_; }

    Path Kept() const
    {
        Path kept;
        for (std::size_t i = 0; i < path_.size(); ++i)
            if (isKept_[i]) kept.push_back(path_[i]);
        return kept;
    }

private:
    /// Loops in loops would otherwise come up again and again.
    void Add(std::size_t first, std::size_t last)
    {
        if (last > first + 1 && seen_.emplace(first, last).second) open_.emplace_back(first, last);
    }

    void Reduce(std::size_t first, std::size_t last)
    {
        if (path_[first] == path_[last])
        {
            if (last <= first + 2) return;
            if (path_[last - 1] == path_[last]) isKept_[last] = false;
            Add(first, last - 1);
        }

        std::size_t farthest = first + 1;
        float greatest = SquaredDistanceToSegment(path_[farthest], path_[first], path_[last]);
        for (std::size_t i = farthest + 1; i < last; ++i)
        {
            const float distance = SquaredDistanceToSegment(path_[i], path_[first], path_[last]);
            if (distance <= greatest) continue;
            farthest = i;
            greatest = distance;
        }

        if (squaredTolerance_ > greatest)
        {
            hasReduced_ = true;
            std::fill(isKept_.begin() + first + 1, isKept_.begin() + last, false);
            return;
        }
        Add(first, farthest);
        Add(farthest, last);
    }

    const Path& path_;
    const float squaredTolerance_;
    std::vector<bool> isKept_;
    std::vector<std::pair<std::size_t, std::size_t>> open_;
    std::set<std::pair<std::size_t, std::size_t>> seen_;
    bool hasReduced_ = false;
};

}  // namespace

bool PathReduction(const Path& input, float tolerance, Path& output)
{
    if (input.size() < 3)
    {
        output = input;
        return false;
    }
    const Reduction reduction(input, tolerance);
    if (reduction.HasReduced() || &output != &input) output = reduction.Kept();
    return reduction.HasReduced();
}

template <class T>
std::vector<Point2D_T<T>> GetPathUnnormalized(const std::vector<Point2D_T<T>>& path, const Size& size)
{
    std::vector<Point2D_T<T>> pixels = path;
    for (Point2D_T<T>& point : pixels)
        point = {point.x * static_cast<T>(size.GetWidth()), point.y * static_cast<T>(size.GetHeight())};
    return pixels;
}

template VYK_API Path GetPathUnnormalized(const Path&, const Size&);

std::ostream& operator<<(std::ostream& stream, const Path& path)
{
    stream << '[';
    for (const auto& point : path)
        stream << point << ' ';
    return stream << ']';
}

}  // namespace Vyk
