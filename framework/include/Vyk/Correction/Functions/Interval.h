#pragma once

#include <Vyk/Correction/Serialization/Serializable.h>

/// The numbers between two bounds, each of which may belong to it.
class VYK_API Interval : public Serializable
{
public:
    Interval() = default;
    Interval(float value) : Interval(value, value, true, true) {}
    Interval(float min, float max, bool minIncluded, bool maxIncluded)
        : min_(min), max_(max), minIncluded_(minIncluded), maxIncluded_(maxIncluded)
    {
    }

    float GetMinValue() const { return min_; }
    float GetMaxValue() const { return max_; }
    bool GetMinIncluded() const { return minIncluded_; }
    bool GetMaxIncluded() const { return maxIncluded_; }
    void SetMinValue(float value) { min_ = value; }
    void SetMaxValue(float value) { max_ = value; }
    void SetMinIncluded(bool included) { minIncluded_ = included; }
    void SetMaxIncluded(bool included) { maxIncluded_ = included; }

    /// Bounds in the wrong order do not count as empty.
    bool IsEmpty() const { return min_ == max_ && !(minIncluded_ && maxIncluded_); }

    /// Whether the other one lies inside this one.
    bool IsIntervalIncluded(const Interval& other) const;

    bool operator==(const Interval& other) const;

protected:
    void Write(OutputStream& stream) const override;
    void Read(InputStream& stream) override;
    unsigned short GetSeVersion() const override { return MakeSeVersion(1, 0); }
    unsigned short GetSeBackwardCompatibleVersion() const override { return MakeSeVersion(1, 0); }

private:
    float min_ = 0;
    float max_ = 0;
    bool minIncluded_ = false;
    bool maxIncluded_ = false;
};
