#include <Vyk/Correction/Functions/Interpolator.h>

Interpolator::PointEvaluator::~PointEvaluator() = default;

Interpolator::Status Interpolator_Linear::Eval(const std::vector<float>& point,
                                               const std::vector<std::vector<float>>& nodes,
                                               const PointEvaluator* values, float& result) const
{
    if (point.empty() || nodes.empty() || nodes.front().empty() || nodes.back().empty() || !values)
        return kFailed;

    const float x = point[0];
    if (x == nodes.front()[0])
    {
        result = values->GetPointValue(0);
        return kSuccess;
    }
    if (!(x > nodes.front()[0] && x <= nodes.back()[0]))
    {
        result = 0;
        return kSuccess;
    }

    // The last node ends the search at the latest.
    unsigned int next = 1;
    while (!nodes[next].empty() && !(nodes[next][0] >= x))
        ++next;
    if (nodes[next].empty()) return kFailed;

    const float xa = nodes[next - 1][0], xb = nodes[next][0];
    const float ya = values->GetPointValue(next - 1), yb = values->GetPointValue(next);
    result = ya + (yb - ya) * (x - xa) / (xb - xa);
    return kSuccess;
}
