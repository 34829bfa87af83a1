#pragma once

#include <Vyk/Color/Luts/Lut.h>

#include <algorithm>

namespace Vyk
{

/// Reads a table between its entries. Positions outside, and what is no number, take the nearest entry or the
/// first.
template <class T>
class LutInterpolation
{
public:
    explicit LutInterpolation(const Lut& lut)
        : entries_(lut.BufferAs<T>()), last_(static_cast<int>(std::min(lut.Size() - 1, kHighestIndex)))
    {
    }

    float operator()(float position) const
    {
        // Selections instead of branches, so that loops over samples vectorise.
        const auto highest = static_cast<float>(last_);
        const float raised = position > 0.0f ? position : 0.0f;
        const float limited = raised < highest ? raised : highest;
        const int index = std::min(static_cast<int>(limited), last_);
        const auto entry = static_cast<float>(entries_[index]);
        const auto next = static_cast<float>(entries_[std::min(index + 1, last_)]);
        return entry + (next - entry) * (limited - static_cast<float>(index));
    }

private:
    static constexpr unsigned kHighestIndex = 0x7FFFFF80;  ///< the largest float that fits into an int

    const T* entries_;
    int last_;
};

}  // namespace Vyk
