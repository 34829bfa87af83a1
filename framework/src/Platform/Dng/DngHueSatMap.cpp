/*
 * Holds a three-dimensional table of hue, saturation and value changes, built from a flat list of
 * floats, and blends two such tables by weight. The entries sit in a vector behind a shared
 * pointer, so that copies of a table share them until one is changed: SetDelta first gives its
 * table a vector of its own, and Interpolate writes into a new one. GetDelta and SetDelta find
 * their entry through IndexOf, which fixes the storage order and checks the range.
 */
#include <Vyk/Platform/DngHueSatMap.h>

#include <stdexcept>

inline namespace VykDng
{

dng_hue_sat_map::dng_hue_sat_map(std::uint32_t hueDivisions, std::uint32_t satDivisions,
                                 std::uint32_t valDivisions, std::span<const float> deltas)
    : hueDivisions_(hueDivisions), satDivisions_(satDivisions), valDivisions_(valDivisions)
{
    // Widened first, because the product of two 32-bit counts may need 64 bits. 90 hues, 30
    // saturations and 1 value need 90 * 30 * 1 * 3 = 8100 floats.
    const std::uint64_t slice = std::uint64_t{hueDivisions} * satDivisions;
    if (hueDivisions < 1 || satDivisions < 2 || valDivisions < 1 || slice > deltas.size() ||
        slice * valDivisions * 3 != deltas.size())
        throw std::invalid_argument("The colour table has other sizes than its data.");
    entries_ = std::make_shared<std::vector<HSBModify>>();
    entries_->reserve(deltas.size() / 3);
    for (std::size_t i = 0; i < deltas.size(); i += 3)
        entries_->push_back({deltas[i], deltas[i + 1], deltas[i + 2]});
}

// Saturation runs fastest, then hue, then value. With 90 hues and 30 saturations, hue 2,
// saturation 5 and value 1 give (1 * 90 + 2) * 30 + 5 = 2765.
std::size_t dng_hue_sat_map::IndexOf(std::uint32_t hue, std::uint32_t sat, std::uint32_t val) const
{
    if (hue < hueDivisions_ && sat < satDivisions_ && val < valDivisions_)
        return (std::size_t{val} * hueDivisions_ + hue) * satDivisions_ + sat;
    throw std::out_of_range("The colour table has no such entry.");
}

const dng_hue_sat_map::HSBModify& dng_hue_sat_map::GetDelta(std::uint32_t hue, std::uint32_t sat,
                                                            std::uint32_t val) const
{
    return (*entries_)[IndexOf(hue, sat, val)];
}

void dng_hue_sat_map::SetDelta(std::uint32_t hue, std::uint32_t sat, std::uint32_t val,
                               const HSBModify& modify)
{
    // Found before the vector is copied, so that a bad position throws without changing the table.
    const std::size_t index = IndexOf(hue, sat, val);
    if (entries_.use_count() > 1) entries_ = std::make_shared<std::vector<HSBModify>>(*entries_);
    (*entries_)[index] = modify;
}

dng_hue_sat_map dng_hue_sat_map::Interpolate(const dng_hue_sat_map& first, const dng_hue_sat_map& second,
                                             double weightOfFirst)
{
    // At or beyond either end one table is returned as it is, and the sizes are not compared.
    if (weightOfFirst >= 1) return first;
    if (weightOfFirst <= 0) return second;
    if (first.hueDivisions_ != second.hueDivisions_ || first.satDivisions_ != second.satDivisions_ ||
        first.valDivisions_ != second.valDivisions_ || !first.IsValid())
        throw std::invalid_argument("The colour tables have different sizes.");

    dng_hue_sat_map blend = first;
    blend.entries_ = std::make_shared<std::vector<HSBModify>>(*first.entries_);
    const auto weight = static_cast<float>(weightOfFirst);
    // With a weight of 0.25, scales of 1.2 and 1.0 give 0.25 * 1.2 + 0.75 * 1.0 = 1.05.
    const auto mix = [weight](float a, float b) { return weight * a + (1 - weight) * b; };
    for (std::size_t i = 0; i < blend.entries_->size(); ++i)
    {
        HSBModify& entry = (*blend.entries_)[i];
        const HSBModify& other = (*second.entries_)[i];
        entry = {mix(entry.fHueShift, other.fHueShift), mix(entry.fSatScale, other.fSatScale),
                 mix(entry.fValScale, other.fValScale)};
    }
    return blend;
}

bool operator==(const dng_hue_sat_map& left, const dng_hue_sat_map& right)
{
    // A shared vector settles equality without a look at the entries. IsValid is asked before the
    // pointers are followed.
    return left.hueDivisions_ == right.hueDivisions_ && left.satDivisions_ == right.satDivisions_ &&
           left.valDivisions_ == right.valDivisions_ &&
           (left.entries_ == right.entries_ ||
            (left.IsValid() && right.IsValid() && *left.entries_ == *right.entries_));
}

}  // namespace VykDng
