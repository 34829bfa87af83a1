#include <Vyk/Correction/Functions/Interval.h>
#include <Vyk/Correction/Serialization/Streams.h>

bool Interval::IsIntervalIncluded(const Interval& other) const
{
    const bool holdsMin = min_ == other.min_ ? minIncluded_ || !other.minIncluded_ : min_ < other.min_;
    const bool holdsMax = max_ == other.max_ ? maxIncluded_ || !other.maxIncluded_ : max_ > other.max_;
    return holdsMin && holdsMax;
}

bool Interval::operator==(const Interval& other) const
{
    return min_ == other.min_ && max_ == other.max_ && minIncluded_ == other.minIncluded_ &&
           maxIncluded_ == other.maxIncluded_;
}

void Interval::Write(OutputStream& stream) const { stream << min_ << max_ << minIncluded_ << maxIncluded_; }
void Interval::Read(InputStream& stream) { stream >> min_ >> max_ >> minIncluded_ >> maxIncluded_; }
