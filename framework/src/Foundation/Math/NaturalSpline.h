#pragma once

#include <utility>
#include <vector>

namespace Vyk
{

/// The smoothest curve through points: pieces of cubic curves whose curvature ends at zero.
class NaturalSpline
{
public:
    /// Takes two points or more, with growing x.
    explicit NaturalSpline(std::vector<std::pair<float, float>> points);

    /// Beyond the ends the curve stays level.
    float operator()(float x) const;

private:
    std::vector<std::pair<float, float>> points_;
    std::vector<float> secondDerivatives_;
};

}  // namespace Vyk
