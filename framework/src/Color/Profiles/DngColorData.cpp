/*
 * Runs a colour through the stages of a DNG camera profile and can fade these stages towards doing
 * nothing. The input is in Adobe RGB, the stages work in ProPhoto, and the result is converted
 * back. A stage that is missing is skipped in both operations.
 */
#include <Vyk/Color/Luts/ToneCurve.h>
#include <Vyk/Color/Profiles/DngColorData.h>
#include <Vyk/Foundation/Math/Matrix33.h>

#include "Foundation/Log/FrameworkLog.h"

#include <algorithm>

namespace Vyk
{

namespace
{

// The rows sum to about 1, so a neutral colour keeps its level: 0.7402 + 0.1132 + 0.1466 = 1.
constexpr Matrix33<float> kAdobeRgbToProPhoto(0.7401755F, 0.1132069F, 0.1466176F, 0.1375551F, 0.8330709F,
                                              0.0293740F, 0.0236074F, 0.0737875F, 0.9026050F);
constexpr Matrix33<float> kProPhotoToAdobeRgb(1.3894930F, -0.1694640F, -0.2202130F, -0.2287989F, 1.2318090F,
                                              -0.0029210F, -0.0176258F, -0.0962610F, 1.1140300F);

Vector3<float> Convert(const Matrix33<float>& matrix, const Vector3<float>& color)
{
    Vector3<float> converted = matrix * color;
    // Keeps the levels within the range from 0 to kMaxDynamic16s after the matrix, whose negative
    // terms can lead below zero.
    for (float& level : converted.values)
        level = std::clamp(level, 0.0F, static_cast<float>(kMaxDynamic16s));
    return converted;
}

/// A missing curve stays missing.
bool BlendWithIdentity(Lut& lut, float amount)
{
    // The identity has the type and size of lut, and the result replaces lut.
    return !lut.IsInitialized() ||
           BlendLUTs(lut, Lut(lut.Type(), lut.Size(), Lut::kLutInitIdentity), amount, lut);
}

bool BlendWithIdentity(const std::unique_ptr<DNGHSV3DLut>& table, float amount)
{
    return !table || table->BlendWithIdentity(amount);
}

}  // namespace

bool DNGColorData::ApplyColorPipelineOnRGB(const float* input, float* output) const
{
    Vector3<float> color = Convert(kAdobeRgbToProPhoto, {input[0], input[1], input[2]});
    float* const levels = color.values.data();
    if (hueSatMap) hueSatMap->Execute(levels, levels);
    if (exposureRamp.IsInitialized())
        for (float& level : color.values)
            level = ApplyToneCurveToFloat(exposureRamp, level);
    if (lookTable) lookTable->Execute(levels, levels);
    if (toneCurve.IsInitialized() && !ApplyToneCurvePreserveHue(toneCurve, levels, levels))
        return FailFmt("{} ApplyToneCurvePreserveHue fails", "Vyk::DNGColorData::ApplyColorPipelineOnRGB");
    // Written only at the end, so input and output may be the same array, and a failure leaves
    // output untouched.
    std::ranges::copy(Convert(kProPhotoToAdobeRgb, color).values, output);
    return true;
}

bool DNGColorData::BlendWithIdentity(float amount)
{
    // Stops at the first failure; the stages before it stay blended.
    const char* const problem =
        !Vyk::BlendWithIdentity(hueSatMap, amount)      ? "Cannot blend with Identity for the HSV3DLut"
        : !Vyk::BlendWithIdentity(exposureRamp, amount) ? "Blend ExposureRamp fails"
        : !Vyk::BlendWithIdentity(lookTable, amount)    ? "Cannot blend with Identity for the LookTable"
        : !Vyk::BlendWithIdentity(toneCurve, amount)    ? "Blend ToneCurve fails"
                                                        : nullptr;
    if (problem) LogErrorFmt("{} {}", "Vyk::DNGColorData::BlendWithIdentity", problem);
    return !problem;
}

}  // namespace Vyk
