/*
 * Computes a natural cubic spline in two stages. The constructor solves once for the second
 * derivative at each point; a call then finds the piece around x and evaluates its cubic from the
 * derivatives at both ends.
 */
#include "Foundation/Math/NaturalSpline.h"

#include <algorithm>

namespace Vyk
{

NaturalSpline::NaturalSpline(std::vector<std::pair<float, float>> points)
    : points_(std::move(points)), secondDerivatives_(points_.size())
{
    const auto width = [&](std::size_t i) { return points_[i + 1].first - points_[i].first; };
    const auto slope = [&](std::size_t i) { return (points_[i + 1].second - points_[i].second) / width(i); };

    // They solve a tridiagonal system.
    const std::size_t last = points_.size() - 1;
    std::vector<float> diagonal(last);
    std::vector<float>& result = secondDerivatives_;
    // Elimination leaves each row with its own unknown and the next one; the two ends keep their
    // initial 0. For (0,0), (1,1), (2,0) the single row has diagonal 4 and right side -12, so the
    // middle gets -3. Two points give no row, and thus a straight line.
    for (std::size_t i = 1; i < last; ++i)
    {
        diagonal[i] = 2 * (width(i - 1) + width(i));
        result[i] = 6 * (slope(i) - slope(i - 1));
        if (i == 1) continue;
        const float factor = width(i - 1) / diagonal[i - 1];
        diagonal[i] -= factor * width(i - 1);
        result[i] -= factor * result[i - 1];
    }
    for (std::size_t i = last - 1; i > 0; --i)
        result[i] = (result[i] - width(i) * result[i + 1]) / diagonal[i];
}

float NaturalSpline::operator()(float x) const
{
    x = std::clamp(x, points_.front().first, points_.back().first);
    // The search leaves out the first and the last point, so its result lies between index 1 and
    // the last index, and point i - 1 exists even for x at either end.
    const auto end = std::ranges::lower_bound(points_.begin() + 1, points_.end() - 1, x, {},
                                              &std::pair<float, float>::first);
    const auto i = static_cast<std::size_t>(end - points_.begin());
    const auto [startX, startY] = points_[i - 1];
    const float startCurvature = secondDerivatives_[i - 1];
    const float endCurvature = secondDerivatives_[i];
    const float width = end->first - startX;
    const float linear = (end->second - startY) / width - (2 * startCurvature + endCurvature) * width / 6;
    const float cubic = (endCurvature - startCurvature) / (6 * width);
    const float s = x - startX;
    return ((cubic * s + startCurvature / 2) * s + linear) * s + startY;
}

}  // namespace Vyk
