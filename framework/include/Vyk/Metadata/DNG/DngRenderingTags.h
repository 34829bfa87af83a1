#pragma once

#include <Vyk/Foundation/Export.h>
#include <Vyk/Foundation/Math/Rational.h>
#include <Vyk/Platform/DngFwd.h>

#include <array>

namespace Vyk
{

class DngPropertyID;

// How a DNG file wants to be rendered. False for a tag that is absent or damaged.

VYK_API bool GetDNGAntiAliasStrength(const DngPropertyID& dng, float& strength);
VYK_API bool GetDNGBaselineNoise(const DngPropertyID& dng, float& noise);
VYK_API bool GetDNGBaselineSharpness(const DngPropertyID& dng, float& sharpness);

/// By how much the pixels want to be wider and higher.
VYK_API bool GetDNGDefaultScale(const DngPropertyID& dng, std::array<Rational_T<unsigned int>, 2>& scale);

// True for an absent tag too, which stands for the value 0 or an empty curve.

/// In stops.
VYK_API bool GetDNGBaselineExposure(const DngPropertyID& dng, float& exposure);
VYK_API bool GetDNGDefaultBlackRender(const DngPropertyID& dng, int& blackRender);
VYK_API bool GetDNGProfileHueSatMapEncoding(const DngPropertyID& dng, int& encoding);
VYK_API bool GetDNGProfileLookTableEncoding(const DngPropertyID& dng, int& encoding);
VYK_API bool GetDNGProfileToneCurve(const DngPropertyID& dng, dng_tone_curve& curve);

}  // namespace Vyk
