#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

inline namespace VykDng
{

/// A table over hue, saturation and value that tells how to change a colour. Copies share the entries until
/// one of them changes.
class VYK_API dng_hue_sat_map
{
public:
    struct HSBModify
    {
        float fHueShift = 0;  ///< in degrees
        float fSatScale = 1;
        float fValScale = 1;

        bool operator==(const HSBModify&) const = default;
    };

    /// Without entries.
    dng_hue_sat_map() = default;

    /// Takes the members of all entries: value after value, in each hue after hue, in each the saturations.
    /// Throws std::invalid_argument for another number of them, and for less than two saturations.
    dng_hue_sat_map(std::uint32_t hueDivisions, std::uint32_t satDivisions, std::uint32_t valDivisions,
                    std::span<const float> deltas);

    bool IsValid() const { return entries_ != nullptr; }
    std::uint32_t HueDivisions() const { return hueDivisions_; }
    std::uint32_t SatDivisions() const { return satDivisions_; }
    std::uint32_t ValDivisions() const { return valDivisions_; }

    // Throw std::out_of_range.
    const HSBModify& GetDelta(std::uint32_t hue, std::uint32_t sat, std::uint32_t val) const;
    void SetDelta(std::uint32_t hue, std::uint32_t sat, std::uint32_t val, const HSBModify& modify);

    /// In the order that the constructor takes.
    const std::vector<HSBModify>& GetDeltas() const { return *entries_; }

    /// Throws std::invalid_argument for tables of different sizes.
    static dng_hue_sat_map Interpolate(const dng_hue_sat_map& first, const dng_hue_sat_map& second,
                                       double weightOfFirst);

    VYK_API friend bool operator==(const dng_hue_sat_map& left, const dng_hue_sat_map& right);

private:
    std::size_t IndexOf(std::uint32_t hue, std::uint32_t sat, std::uint32_t val) const;

    std::uint32_t hueDivisions_ = 0;
    std::uint32_t satDivisions_ = 0;
    std::uint32_t valDivisions_ = 0;
    std::shared_ptr<std::vector<HSBModify>> entries_;
};

}  // namespace VykDng
