#pragma once

#include <Vyk/Metadata/Exif/PhotoValues.h>

#include <cstdint>
#include <optional>
#include <string>

namespace Vyk
{

/// How the name of a lens states its ranges.
enum class LensNameFormat : std::int32_t
{
    FocalThenAperture = 0,  ///< "28-85mm F3.5-4.5", "50mm f/1.8", "18-150mm 1:3.5-6.3"
    ApertureThenFocal = 1,  ///< "1:3.5-6.4/18-46"
};

/// Reads the ranges of a lens from its name.
class VYK_API LensNameParser
{
public:
    /// The ranges, with the teleconverter that the name mentions behind them.
    std::optional<LensInfo> Parse(LensNameFormat format, const std::string& name);

    /// The factor of the teleconverter in the last name.
    std::optional<float> GetTeleconverterMultiplier() const { return multiplier_; }

private:
    static std::optional<float> ParseTeleconverterParams(const std::string& text);

    std::optional<float> multiplier_;
};

}  // namespace Vyk
