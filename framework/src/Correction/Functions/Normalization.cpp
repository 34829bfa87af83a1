#include <Vyk/Correction/Functions/Normalization.h>

#include "Correction/Serialization/StoredLists.h"

#include <algorithm>
#include <limits>

bool NormalizeValue(float value, float targetMin, float targetMax, float sourceMin, float sourceMax,
                    float& result)
{
    return NormalizeValue(value, Interval(targetMin, targetMax, true, true),
                          Interval(sourceMin, sourceMax, true, true), result);
}

bool NormalizeValue(float value, const Interval& target, const std::vector<Interval>& sources, float& result)
{
    if (sources.empty()) return false;

    // Not lowest(): stored polynomials may have been fitted with this bound.
    float min = std::numeric_limits<float>::max(), max = std::numeric_limits<float>::min();
    for (const Interval& source : sources)
    {
        min = std::min(min, source.GetMinValue());
        max = std::max(max, source.GetMaxValue());
    }
    return NormalizeValue(value, target, Interval(min, max, true, true), result);
}

bool NormalizeValue(const GenericParamValue& value, const vykFoundation::Range& range, const Interval& target,
                    float& result)
{
    const auto& lists = range.GetGPID2IntervalList();
    const auto sources = lists.find(value);
    return sources != lists.end() && NormalizeValue(value.GetValue(), target, sources->second, result);
}

bool ParameterNormalizationInfo::operator==(const ParameterNormalizationInfo& other) const
{
    return sources_ == other.sources_ && target_ == other.target_;
}

void ParameterNormalizationInfo::Write(OutputStream& stream) const
{
    WriteList(stream, sources_);
    stream << target_;
}

void ParameterNormalizationInfo::Read(InputStream& stream)
{
    ReadList(stream, sources_);
    stream >> target_;
}
