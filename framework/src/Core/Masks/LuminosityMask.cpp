/*
 * Weights mask pixels by the luminance of an estimate image: 1 between the two inner fade values,
 * falling linearly to 0 at the two outer ones. The factories check the type, read the fades where
 * needed and fetch the image, and return null if one of these steps fails. Mask and picker share
 * one way of reading the luminance, as an integer limited to the sample range, so both see the
 * same value at a position. The picker returns that luminance, scaled to 1, as its weight.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Masks/ConvertedImageData.h>
#include <Vyk/Core/Masks/LuminosityMask.h>

#include "Core/Masks/EstimateInput.h"
#include "Core/Masks/LumaXStrength.h"
#include "Core/Masks/MaskFades.h"
#include "Core/Masks/MaskType.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Foundation/Math/FloatToInt.h"

#include <algorithm>

namespace Vyk
{

namespace
{

// The largest value of a 16-bit sample, which counts as luminance 1.
constexpr float kFullLuminance = 32767;

/// Samples can be negative, and mixing at the edge of the image overshoots. The fades end at 0 and 1.
int ReadLuminance(const IQbQrEstimate& estimate, const Point2D_T<float>& position)
{
    return TruncateToInt(std::clamp(estimate.InterpolateLuminance(position), 0.0f, kFullLuminance));
}

}  // namespace

// Takes the fades as they are. ComputeWeight relies on them not falling from first to last, which
// ExtractLuminosityMaskFromDictionnary checks for the factory.
LuminosityMask::LuminosityMask(float fadeInStart, float fadeInEnd, float fadeOutStart, float fadeOutEnd,
                               std::shared_ptr<const VYKImage> image, const Size& size)
    : fadeInStart_(fadeInStart),
      fadeInEnd_(fadeInEnd),
      fadeOutStart_(fadeOutStart),
      fadeOutEnd_(fadeOutEnd),
      estimate_(std::move(image), size),
      size_(size)
{
}

float LuminosityMask::ComputeWeight(const Point2D_T<int>& position) const
{
    const int sample = ComputeInterpolatedLuminanceAtPos(estimate_.GetPosition(position));
    const float luminance = static_cast<float>(sample) / kFullLuminance;
    // The plateau includes both its ends and comes first, so a hard edge, where two fades are
    // equal, belongs to it. The strict comparisons below then keep such a fade from dividing by 0.
    if (fadeInEnd_ <= luminance && luminance <= fadeOutStart_) return 1;
    if (fadeInStart_ < luminance && luminance < fadeInEnd_)
        return (luminance - fadeInStart_) / (fadeInEnd_ - fadeInStart_);
    if (fadeOutStart_ < luminance && luminance < fadeOutEnd_)
        return (fadeOutEnd_ - luminance) / (fadeOutEnd_ - fadeOutStart_);
    return 0;
}

// Computes the weight anew. Only weights very close to 1 give a noticeable strength: 0.5 leaves
// about a millionth of the reference luminance.
float LuminosityMask::ComputeLumaXStrength(const Point2D_T<int>& position) const
{
    return DeriveLumaXStrength(ComputeWeight(position), GetReferenceLuminance());
}

int LuminosityMask::ComputeInterpolatedLuminanceAtPos(const Point2D_T<float>& position) const
{
    return ReadLuminance(estimate_, position);
}

LuminosityMaskPicker::LuminosityMaskPicker(std::shared_ptr<const VYKImage> image, const Size& size)
    : estimate_(std::move(image), size), size_(size)
{
}

// Black gives 0 and the largest sample exactly 1, without any fades.
float LuminosityMaskPicker::ComputeWeight(const Point2D_T<int>& position) const
{
    const int sample = ComputeInterpolatedLuminanceAtPos(estimate_.GetPosition(position));
    return static_cast<float>(sample) / kFullLuminance;
}

int LuminosityMaskPicker::ComputeInterpolatedLuminanceAtPos(const Point2D_T<float>& position) const
{
    return ReadLuminance(estimate_, position);
}

// Writes straight into the caller's variables, so after a failure they can hold refused values.
// Equal neighbours are allowed and make a hard edge.
bool ExtractLuminosityMaskFromDictionnary(const Dictionary& dictionary, float& fadeInStart, float& fadeInEnd,
                                          float& fadeOutStart, float& fadeOutEnd)
{
    if (!ReadFades(dictionary, 1, "Vyk::ExtractLuminosityMaskFromDictionnary",
                   {&fadeInStart, &fadeInEnd, &fadeOutStart, &fadeOutEnd}))
        return false;
    return (fadeInStart <= fadeInEnd && fadeInEnd <= fadeOutStart && fadeOutStart <= fadeOutEnd) ||
           FailFmt(
               "{}: Expected FadeInStart <= FadeInEnd <= FadeOutStart <= FadeOutEnd but found {}, {}, {} and "
               "{}.",
               VYK_FUNCTION, fadeInStart, fadeInEnd, fadeOutStart, fadeOutEnd);
}

// Does not check range or order; wrong fades are only refused when they are read back.
bool FormatLuminosityMaskToDictionnary(float fadeInStart, float fadeInEnd, float fadeOutStart,
                                       float fadeOutEnd, Dictionary& dictionary)
{
    WriteFades({fadeInStart, fadeInEnd, fadeOutStart, fadeOutEnd}, LuminosityMask::GetTypeName(), dictionary);
    return true;
}

std::string LuminosityMaskSerializationHelpString() { return DescribeFades(1, " ") + "\n"; }

std::shared_ptr<MaskInterface> MaskLuminosityFactory::Create(const Dictionary& dictionary, const Size& size,
                                                             unsigned int) const
{
    // Null for another type lets MaskUniversalFactory go on to its next factory.
    if (!IsMaskOfType(dictionary, GetTypeName())) return nullptr;
    float inStart = 0, inEnd = 0, outStart = 0, outEnd = 0;
    if (!ExtractLuminosityMaskFromDictionnary(dictionary, inStart, inEnd, outStart, outEnd))
        return FailFmt<nullptr>("{} failed to extract Luminosity range list", VYK_FUNCTION);
    // Read after the fades, so a dictionary with bad fades fails before its image is looked up.
    const auto data = ReadEstimate(dictionary, {"Vyk::MaskLuminosityFactory::Create", "IQbQr"});
    return data ? std::make_shared<LuminosityMask>(inStart, inEnd, outStart, outEnd, data->image, size)
                : nullptr;
}

std::string MaskLuminosityFactory::GetTypeName() const { return LuminosityMask::GetTypeName(); }

std::string MaskLuminosityFactory::GetSerializationHelpString() const
{
    return "{ Type = \"" + GetTypeName() + "\", \n\t" + DescribeFades(1, "\n\t") + " }\n";
}

std::shared_ptr<MaskInterface> MaskLuminosityPickerFactory::Create(const Dictionary& dictionary,
                                                                   const Size& size, unsigned int) const
{
    if (!IsMaskOfType(dictionary, GetTypeName())) return nullptr;
    const auto data = ReadEstimate(dictionary, {"Vyk::MaskLuminosityPickerFactory::Create", "IQbQr", true});
    return data ? std::make_shared<LuminosityMaskPicker>(data->image, size) : nullptr;
}

std::string MaskLuminosityPickerFactory::GetTypeName() const { return LuminosityMaskPicker::GetTypeName(); }

std::string MaskLuminosityPickerFactory::GetSerializationHelpString() const
{
    return "{ Type = " + GetTypeName() + ". For internal use only. See the use of LuminosityMapActive. }";
}

}  // namespace Vyk
