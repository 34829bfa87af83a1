#pragma once

#include <Vyk/Correction/Functions/Range.h>

#include <vector>

// NormalizeValue maps a value linearly from the source's bounds onto the target's, without clamping. The
// forms with a result fail, and leave it alone, when the source's bounds are equal.

inline float NormalizeValue(float value, const Interval& target, const Interval& source)
{
    const float scale =
        (target.GetMaxValue() - target.GetMinValue()) / (source.GetMaxValue() - source.GetMinValue());
    return scale * (value - source.GetMinValue()) + target.GetMinValue();
}

inline bool NormalizeValue(float value, const Interval& target, const Interval& source, float& result)
{
    if (source.GetMinValue() == source.GetMaxValue()) return false;
    result = NormalizeValue(value, target, source);
    return true;
}

VYK_API bool NormalizeValue(float value, float targetMin, float targetMax, float sourceMin, float sourceMax,
                            float& result);

/// From the outermost bounds of the sources, with an upper bound that is never below 0. Fails without
/// sources.
VYK_API bool NormalizeValue(float value, const Interval& target, const std::vector<Interval>& sources,
                            float& result);

/// From the intervals that the range has for the parameter.
VYK_API bool NormalizeValue(const GenericParamValue& value, const vykFoundation::Range& range,
                            const Interval& target, float& result);

/// How a polynomial's evaluator maps its parameters: each from its own interval onto a common one.
class VYK_API ParameterNormalizationInfo : public Serializable
{
public:
    ParameterNormalizationInfo() = default;
    ParameterNormalizationInfo(std::vector<Interval> sources, const Interval& target)
        : sources_(std::move(sources)), target_(target)
    {
    }
    ParameterNormalizationInfo(const ParameterNormalizationInfo& other)
        : ParameterNormalizationInfo(other.sources_, other.target_)
    {
    }
    ParameterNormalizationInfo& operator=(const ParameterNormalizationInfo&) = default;

    const std::vector<Interval>& GetLocalParameterIntervalList() const { return sources_; }
    void SetLocalParameterIntervalList(const std::vector<Interval>& sources) { sources_ = sources; }
    const Interval& GetNormalizedInterval() const { return target_; }

    bool operator==(const ParameterNormalizationInfo& other) const;

protected:
    void Write(OutputStream& stream) const override;
    void Read(InputStream& stream) override;
    unsigned short GetSeVersion() const override { return MakeSeVersion(1, 0); }
    unsigned short GetSeBackwardCompatibleVersion() const override { return MakeSeVersion(1, 0); }

private:
    std::vector<Interval> sources_;
    Interval target_;
};
