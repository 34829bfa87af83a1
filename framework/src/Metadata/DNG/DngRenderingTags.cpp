#include <Vyk/Metadata/DNG/DngPropertyId.h>
#include <Vyk/Metadata/DNG/DngRenderingTags.h>
#include <Vyk/Platform/DngToneCurve.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Metadata/Exif/TagValues.h"

namespace Vyk
{

namespace
{

template <class T>
bool Read(const DngPropertyID& dng, DngTag tag, T& value)
{
    return dng.GetExif().GetTagValueAs(dng.Get(tag), &value);
}

/// 0 also stands for a damaged tag.
bool ReadOrZero(const DngPropertyID& dng, DngTag tag, int& value)
{
    value = dng.GetExif().GetTagValueIfPresent<int>(dng.Get(tag)).value_or(0);
    return true;
}

}  // namespace

bool GetDNGAntiAliasStrength(const DngPropertyID& dng, float& strength)
{
    return Read(dng, DngTag::AntiAliasStrength, strength);
}

bool GetDNGBaselineNoise(const DngPropertyID& dng, float& noise)
{
    return Read(dng, DngTag::BaselineNoise, noise);
}

bool GetDNGBaselineSharpness(const DngPropertyID& dng, float& sharpness)
{
    return Read(dng, DngTag::BaselineSharpness, sharpness);
}

bool GetDNGDefaultScale(const DngPropertyID& dng, std::array<Rational_T<unsigned int>, 2>& scale)
{
    return dng.GetExif().GetTagValueAs(dng.Get(DngTag::DefaultScale), scale);
}

bool GetDNGBaselineExposure(const DngPropertyID& dng, float& exposure)
{
    exposure = 0;
    return !dng.HasTag(DngTag::BaselineExposure) || Read(dng, DngTag::BaselineExposure, exposure);
}

bool GetDNGDefaultBlackRender(const DngPropertyID& dng, int& blackRender)
{
    return ReadOrZero(dng, DngTag::DefaultBlackRender, blackRender);
}

bool GetDNGProfileHueSatMapEncoding(const DngPropertyID& dng, int& encoding)
{
    return ReadOrZero(dng, DngTag::ProfileHueSatMapEncoding, encoding);
}

bool GetDNGProfileLookTableEncoding(const DngPropertyID& dng, int& encoding)
{
    return ReadOrZero(dng, DngTag::ProfileLookTableEncoding, encoding);
}

bool GetDNGProfileToneCurve(const DngPropertyID& dng, dng_tone_curve& curve)
{
    if (!dng.HasTag(DngTag::ProfileToneCurve))
    {
        curve.fCoord.clear();
        return true;
    }
    const auto values = ReadTagValues<float>(dng.GetExif(), dng.Get(DngTag::ProfileToneCurve));
    if (values.empty() || values.size() % 2 != 0)
        return FailFmt(values.empty() ? "{}: Get DNG tag ProfileToneCurve fails"
                                      : "{} not consistent in the element number",
                       VYK_FUNCTION);
    curve.fCoord.clear();
    for (std::size_t i = 0; i < values.size(); i += 2)
        curve.fCoord.push_back({.v = values[i + 1], .h = values[i]});
    return true;
}

}  // namespace Vyk
