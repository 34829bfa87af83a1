#pragma once

#include <Vyk/Metadata/Query/BodyTypes.h>

#include <array>
#include <vector>

inline constexpr float kDaylight = 5200;  ///< kelvin

inline constexpr std::array<float, 5> kGridTints = {-200, -100, 0, 100, 200};

/// What each of those tints multiplies the gains by.
struct TintFactors
{
    std::array<float, kGridTints.size()> red;
    std::array<float, kGridTints.size()> blue;
};

inline constexpr TintFactors kUsualTints = {{0.597596F, 0.746995F, 1, 1.286118F, 1.671953F},
                                            {0.423149F, 0.705249F, 1, 1.362161F, 2.724322F}};

/// The white-balance multipliers for a temperature without a tint, relative to green.
struct WhiteGains
{
    float temperature = 0;
    float red = 0;
    float blue = 0;
    const TintFactors* tints = &kUsualTints;
};

/// By ascending temperature; none for most bodies.
std::vector<WhiteGains> GetMeasuredGains(BodyType body);
