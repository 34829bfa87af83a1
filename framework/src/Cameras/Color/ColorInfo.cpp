/*
 * Derives from the stored tone curve a regularized version and the inverse of that; both methods
 * throw a runtime_error when the table operation fails.
 */
#include <Vyk/Cameras/Color/ColorInfo.h>
#include <Vyk/Color/Luts/ToneCurveAnalysis.h>

#include "Foundation/Log/FunctionName.h"

#include <stdexcept>

#include <fmt/format.h>

Vyk::Lut ColorInfo::GetRegularizedToneCurve() const
{
    constexpr short kThreshold = 32384;
    // Regularization changes its argument, so it gets a copy and not the member itself.
    Vyk::Lut curve = toneCurve;
    if (!Vyk::RegularizeBodyToneCurve(curve, kThreshold))
        throw std::runtime_error(fmt::format("{}::{} Cannot regularize tone curve", VYK_FUNCTION, __LINE__));
    return curve;
}

Vyk::Lut ColorInfo::GetInversedRegularizedToneCurve() const
{
    Vyk::Lut inverse(Vyk::kSampleType16s, Vyk::kLutSize16s, Vyk::Lut::kLutInitNone);
    if (!Vyk::InverseGrowingLUT(GetRegularizedToneCurve(), inverse))
        throw std::runtime_error(
            fmt::format("{}::{} Cannot inverse regularized tone curve", VYK_FUNCTION, __LINE__));
    return inverse;
}
