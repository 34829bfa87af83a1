/*
 * Fills a DNG file with the tags that depend on the camera body. Fixed parameters of the body are
 * combined with values from the metadata of the source image, which is only read, and the results
 * go through tag setters into the file. Nearly all of them land in the main directory, the filter
 * strengths in that of the saved image. Values that cannot be found mostly leave their tag out or
 * their text empty.
 */
#include "Metadata/DNG/DngBodyTags.h"

#include <Vyk/Cameras/Dng/BodyDngParameters.h>
#include <Vyk/Metadata/DNG/DngPropertyId.h>
#include <Vyk/Metadata/Exif/PhotoValues.h>
#include <Vyk/Metadata/Query/ExifQueries.h>

#include "Metadata/DNG/DngExifTags.h"
#include "Metadata/DNG/DngProfileBytes.h"
#include "Metadata/DNG/DngSampleGains.h"
#include "Metadata/DNG/DngTagSetter.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Exif/TagValues.h"
#include "Platform/Dng/DngProfileTags.h"

#include <algorithm>

namespace Vyk
{

namespace
{

enum Tag
{
    kAsShotWhiteXY = 50729,
    kLinearResponseLimit = 50734,
    kShadowScale = 50739,
    kColorimetricReference = 50879,
};

TagDNGParams GetParameters(const VYKExif& exif, BodyType body)
{
    TagDNGParams parameters = GetDNGParamsForBody(body);
    if (body != DJIMavicAir2) return parameters;
    // It exposes otherwise when it does not join its pixels.
    const auto width = exif.GetTagValueIfPresent<int>(Tags::kVykImageWidth);
    const auto height = exif.GetTagValueIfPresent<int>(Tags::kVykImageHeight);
    // Both sizes must be known to replace the table. An image of 4000 by 3000 keeps the usual one,
    // and so does one without these tags.
    if (width && height && (*width != 4000 || *height != 3000))
        parameters.BaselineExposureTable = {{100, -40},  {200, -40}, {400, -40}, {800, -40},
                                            {1600, -40}, {3200, 60}, {6400, -18}};
    return parameters;
}

LensType GetLensType(const VYKExif& exif)
{
    // Without exactly one value the type becomes -1. The unsigned cast keeps large bytes positive,
    // so that 200 does not turn into -56.
    const bool isKnown = exif.GetTagValuesCount(Tags::kVykLensType) == 1;
    return static_cast<LensType>(
        isKnown ? static_cast<std::uint8_t>(exif.GetRawTagValue(Tags::kVykLensType)[0]) : -1);
}

std::string GetLocalizedName(const VYKExif& exif, const std::string& name)
{
    // A name that parses as a tag key stands for the text of the model tag, whichever key it is;
    // any other name is taken literally. An empty name falls back on the tag in the source, if
    // that holds ASCII text.
    if (!name.empty()) return VYKPropertyID().FromString(name) ? ReadUtf8Tag(exif, Tags::kModel) : name;
    constexpr VYKPropertyID kPath = DngPropertyID::FromIFD0(DngTag::LocalizedCameraModel);
    return exif.GetTagType(kPath) == kPropertyTypeAscii ? ReadUtf8Tag(exif, kPath) : "";
}

std::string GetSerialNumber(const VYKExif& exif, const std::string& key)
{
    VYKPropertyID path;
    // The key comes from the body's parameters, and an empty or malformed one gives an empty
    // serial number.
    if (key.empty() || !path.FromString(key)) return {};
    if (exif.GetTagType(path) == kPropertyTypeAscii) return ReadUtf8Tag(exif, path);
    const auto numbers = ReadTagValues<std::uint32_t>(exif, path);
    // Some serial numbers are stored as a number and are turned into decimal text. Several values
    // are not joined but give an empty text.
    return numbers.size() == 1 ? std::to_string(numbers.front()) : "";
}

void SetBaselineValues(const VYKExif& exif, const TagDNGParams& parameters, const DngTagSetter& tags)
{
    // The tag of a file that we saved includes the gain already.
    const bool isAdjusted =
        parameters.BaseExpCalcType == BaseExpCalcType::kUsingExif && VYKExif_IsLinearDNG(exif);
    const double exposure =
        isAdjusted ? parameters.GetBaselineExposure(exif) : parameters.GetAdjustedBaselineExposure(exif);
    tags.SetReals(ToTagID(DngTag::BaselineExposure), kPropertyTypeSRational, {exposure}, 100);
    // The parameters hold hundredths as integers: a noise of 80 is written as 80/100, which is
    // 0.8.
    tags.SetRationals(ToTagID(DngTag::BaselineNoise), {{parameters.BaselineNoise, 100U}});
    tags.SetRationals(ToTagID(DngTag::BaselineSharpness), {{parameters.BaselineSharpness, 100U}});
    tags.SetRationals(kLinearResponseLimit, {{100U, 100U}});
    tags.SetRationals(kShadowScale, {{1U, 1U}});
    tags.SetShorts(kColorimetricReference, {0});
    const auto [red, green, blue] = ReadSampleGains(exif).values;
    tags.SetReals(ToTagID(DngTag::AnalogBalance), kPropertyTypeRational, {red, green, blue});
}

// Writes at most one of two tags: the neutral colour if the scales are usable, otherwise the white
// point computed from the temperature.
void SetWhiteBalance(const VYKExif& exif, const DngTagSetter& tags)
{
    // A rendered image tells the balance too, but has had it applied.
    if (exif.HasTag(Tags::kVykRawType) && !VYKExif_IsLinear(exif)) return;
    std::vector<double> neutral = ReadTagValues<double>(exif, Tags::kVykWhiteBalanceScales);
    // All three must be positive, which also keeps the division below from meeting a zero.
    if (neutral.size() == 3 && std::ranges::min(neutral) > 0)
    {
        const double largest = std::ranges::max(neutral);
        // Scales the largest value to 1, so 1, 2, 1.6 become 0.5, 1, 0.8.
        for (double& value : neutral)
            value /= largest;
        return tags.SetReals(ToTagID(DngTag::AsShotNeutral), kPropertyTypeRational, neutral);
    }
    const auto temperature = ReadTagValues<std::uint16_t>(exif, Tags::kVykWhiteBalanceTemperature);
    float x = 0;
    float y = 0;
    if (temperature.size() >= 2) Temperature_To_CIEXY(temperature.front(), &x, &y);
    // Both start at 0 and stay there without a temperature, in which case no tag is written.
    if (x > 0 && y > 0) tags.SetReals(kAsShotWhiteXY, kPropertyTypeRational, {x, y});
}

void SetMatrix(const DngTagSetter& tags, int tag, const std::optional<std::vector<IntMatrix3x3>>& matrices,
               std::size_t index)
{
    // A body may have no matrices or just one; the tag is then left out.
    if (!matrices || index >= matrices->size()) return;
    std::vector<std::int32_t> parts;
    // Each element becomes a numerator over 10000, so 7500 is written as 7500/10000, or 0.75.
    for (const std::int32_t element : (*matrices)[index])
        parts.insert(parts.end(), {element, 10000});
    tags.Set(tag, kPropertyTypeSRational, parts);
}

void SetColors(const TagDNGParams& parameters, const DngTagSetter& tags)
{
    // One index selects the light, its tags and its matrices, so the matrices of a body must come
    // in this order.
    constexpr std::uint16_t kLights[] = {17, 21};  // standard light A, D65
    for (int i = 0; i < 2; ++i)
    {
        tags.SetShorts(kIlluminantTags[i].lightSource, {kLights[i]});
        SetMatrix(tags, kIlluminantTags[i].colorMatrix, parameters.ColorMatrices, i);
        // Adding the index relies on the tags of the two calibrations having consecutive numbers.
        SetMatrix(tags, ToTagID(DngTag::CameraCalibration1) + i, parameters.CameraCalibration, i);
    }
}

/// What belongs to the directory of the image.
void SetFilterStrengths(const TagDNGParams& parameters, const DngTagSetter& tags)
{
    if (parameters.ChromaBlurRadius)
        tags.SetRationals(ToTagID(DngTag::ChromaBlurRadius), {*parameters.ChromaBlurRadius});
    tags.SetRationals(ToTagID(DngTag::AntiAliasStrength), {{parameters.AntiAliasStrength, 100U}});
}

}  // namespace

bool SetDNGTagsBodies(const VYKExif& exif, BodyType body, VYKExif& file)
{
    // Checked before anything is written, so false means that the file is untouched.
    if (!HasBodyDNGParams(body)) return false;
    const TagDNGParams parameters = GetParameters(exif, body);
    const DngTagSetter tags(file, kMainDirectory);
    tags.SetText(tcUniqueCameraModel, GetBodyUniqueName(body, GetLensType(exif)));
    tags.SetText(ToTagID(DngTag::LocalizedCameraModel), GetLocalizedName(exif, parameters.LocalizedName));
    tags.SetText(ToTagID(DngTag::CameraSerialNumber), GetSerialNumber(exif, parameters.SerialNumberID));
    SetBaselineValues(exif, parameters, tags);
    SetWhiteBalance(exif, tags);
    // A camera profile in the source takes the place of the body's own matrices and lights.
    if (const auto& profile = exif.GetCameraProfile())
        SetProfileTags(*profile, tags);
    else
        SetColors(parameters, tags);
    // A second setter is needed, because each one writes to the directory it was made for.
    SetFilterStrengths(parameters, DngTagSetter(file, kSavedDngImageDirectory));
    return true;
}

}  // namespace Vyk
