#pragma once

#include <Vyk/Platform/DngFwd.h>

#include <vector>

inline namespace VykDng
{

struct dng_point_real64
{
    double v = 0;
    double h = 0;
};

/// A curve through points: h is the input, v the output.
class dng_tone_curve
{
public:
    std::vector<dng_point_real64> fCoord;
};

}  // namespace VykDng
