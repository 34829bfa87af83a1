/*
 * Turns a curve given by points into a lookup table with one entry for each whole number from 0,
 * joining the points by straight lines. The sample type of the table picks the integer type, 8u or
 * 16s; others fail.
 */
#include <Vyk/Color/Luts/Lut.h>
#include <Vyk/Diagnostics/Dumps/CurveSampling.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Math/SaturateRound.h"

#include <algorithm>

namespace Vyk
{

namespace
{

template <class T>
bool SampleCurve(const std::vector<float>& x, const std::vector<float>& y, Lut& lut)
{
    const unsigned size = lut.Size();
    if (x.size() < 2 || x.size() != y.size() || size < 2)
        return FailFmt("{} : invalid curves\n", "Vyk::`anonymous-namespace'::ConvertCurveIntoTonecurve");
    T* const entries = lut.BufferAs<T>();
    unsigned i = 0;
    const auto isBefore = [&](float position) { return i < size && position > static_cast<float>(i); };
    // Entries before the first point take its value.
    while (isBefore(x.front()))
        entries[i++] = SaturateRoundNonNegative_T<T>(y.front());
    for (std::size_t k = 1; k < x.size(); ++k)
    {
        // Skips segments that reach no new entry. A repeated x ends here too, which keeps the
        // slope from dividing by zero.
        if (!isBefore(x[k])) continue;
        const float slope = (y[k] - y[k - 1]) / (x[k] - x[k - 1]);
        // Points (0,0) and (4,8) give slope 2 and the entries 0, 2, 4, 6; entry 4 is left to the
        // fill below.
        float value = (static_cast<float>(i) - x[k - 1]) * slope + y[k - 1];
        for (; isBefore(x[k]); value += slope)
            entries[i++] = SaturateRoundNonNegative_T<T>(value);
    }
    std::fill(entries + i, entries + size, SaturateRoundNonNegative_T<T>(y.back()));
    // Makes the table non-decreasing: 0, 5, 3 becomes 0, 5, 5.
    for (i = 1; i < size; ++i)
        entries[i] = std::max(entries[i], entries[i - 1]);
    return true;
}

}  // namespace

bool ConvertCurveIntoTonecurve(const std::vector<float>& x, const std::vector<float>& y, Lut& lut)
{
    switch (lut.Type())
    {
        case kSampleType8u: return SampleCurve<std::uint8_t>(x, y, lut);
        case kSampleType16s: return SampleCurve<std::int16_t>(x, y, lut);
        default: break;
    }
    return FailFmt("{}: Unsupported format : {}", "Vyk::ConvertCurveIntoTonecurve", lut.Type());
}

}  // namespace Vyk
