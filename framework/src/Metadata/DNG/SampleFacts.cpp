#include "Metadata/DNG/SampleFacts.h"

#include <Vyk/Cameras/Dng/BodyDngParameters.h>
#include <Vyk/Cameras/ICameraBody.h>
#include <Vyk/Metadata/DNG/DngPropertyId.h>
#include <Vyk/Metadata/Exif/TagSetters.h>
#include <Vyk/Metadata/Query/ExifQueries.h>

#include "Cameras/FindCameraBody.h"
#include "Cameras/IsoSpeed.h"

namespace Vyk
{

namespace
{

std::optional<std::uint32_t> FindForeignWhite(const VYKExif& exif)
{
    const ICameraBody* const body = VYKExif_IsLinearDNG(exif) ? FindCameraBody(exif) : nullptr;
    float white = 0;
    if (!body || !body->GetSaturationCapteur(&exif, &white)) return std::nullopt;
    return static_cast<std::uint32_t>(white);
}

}  // namespace

std::optional<std::int16_t> FindWhiteForDng(const VYKExif& exif)
{
    if (const auto kept = exif.GetTagValueIfPresent<int>(Tags::kVykWhiteForDng))
        return static_cast<std::int16_t>(*kept);
    // The samples of linear images no longer have the camera's levels. Our own files tell what white is.
    if (VYKExif_IsLinearDNG(exif))
    {
        const auto earlier = ReadAdobeWhiteLevel(exif);
        return earlier > 0 ? earlier : std::nullopt;
    }
    std::int16_t level = 0;
    const bool isKnown = GetAdobeWhiteLevelFromCalibration(exif, GetBodyType(&exif), level) && level > 0;
    return isKnown ? std::optional(level) : std::nullopt;
}

bool KeepSampleFacts(const VYKExif& source, VYKExif& target)
{
    if (!HasBodyDNGParams(GetBodyType(&source))) return true;
    for (const VYKPropertyID& path :
         {Tags::kVykRawType, Tags::kVykWhiteBalanceScales, Tags::kVykWhiteBalanceTemperature,
          Tags::kVykFujiDynamicRange, Tags::kVykIspGain, Tags::kVykImageWidth, Tags::kVykImageHeight,
          Tags::kDngBaselineExposure, DngPropertyID::FromIFD0(DngTag::AnalogBalance)})
        if (source.HasTag(path) && !target.HasTag(path) && !VYKExif_CopyPropertyItem(source, target, path))
            return false;
    const auto set = [&](const VYKPropertyID& path, std::optional<std::uint32_t> value) {
        return !value || SetExifTag(target, path, sizeof(*value), &*value, kPropertyTypeLong, kPrivateTag);
    };
    // The levels belong to the samples, whatever metadata they get.
    const auto white = FindWhiteForDng(source);
    return (target.HasTag(Tags::kVykIso) || set(Tags::kVykIso, ReadRecordedIsoSpeed(source))) &&
           set(Tags::kVykWhiteForDng, white) &&
           set(Tags::kVykForeignWhite, white ? std::nullopt : FindForeignWhite(source));
}

}  // namespace Vyk
