/*
 * Reads the noise profile of a DNG as pairs of slope and dark noise and appends them to the
 * caller's list, rescaled to this code's levels.
 */
#include <Vyk/Cameras/Noise/NoiseData.h>
#include <Vyk/Metadata/DNG/DngNoiseProfile.h>
#include <Vyk/Metadata/DNG/DngPropertyId.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Metadata/Exif/TagValues.h"

bool Vyk::GetDNGNoiseProfile(const DngPropertyID& dng, std::vector<NoiseData>& profile)
{
    const auto values = ReadTagValues<double>(dng.GetExif(), dng.Get(DngTag::NoiseProfile));
    if (values.empty() || values.size() % 2 != 0)
        return FailFmt(
            values.empty() ? "{}: cannot get noise profile" : "{} not consistent in the element number",
            VYK_FUNCTION);
    // The file counts from 0 to 1.
    constexpr float kWhite = 32767;
    // Variance grows with the square of the scale, and the slope is variance per level, so it
    // takes one factor and the constant part two.
    for (std::size_t i = 0; i < values.size(); i += 2)
        profile.push_back({.slope = static_cast<float>(values[i]) * kWhite,
                           .darkNoise = static_cast<float>(values[i + 1]) * kWhite * kWhite});
    return true;
}
