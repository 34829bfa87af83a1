#include <Vyk/Metadata/Exif/TypedValues.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Query/ExifQueries.h>

#include "Foundation/Log/FileLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Metadata/Exif/CalibratedTags.h"
#include "Metadata/Exif/TagValues.h"

#include <algorithm>

namespace
{

bool ReadPositive(const VYKExif& exif, const VYKPropertyID& path, float& value)
{
    value = 0;
    return exif.GetTagValueAs(path, &value) && value > 0;
}

std::optional<int> ReadOrientation(const VYKExif* exif)
{
    std::uint16_t value = 0;
    if (!exif || !exif->GetTagValueAs(Tags::kOrientation, &value)) return std::nullopt;
    return value;
}

}  // namespace

bool VYKExif_IsRaw(const VYKExif& exif) { return VYKExif_IsLinear(exif) && !VYKExif_IsLinearDNG(exif); }

bool VYKExif_IsRaw(const VYKExif* exif)
{
    if (exif) return VYKExif_IsRaw(*exif);
    return Vyk::FailFmt("{}: the Exif is nullptr.", "VYKExif_IsRaw");
}

bool VYKExif_IsRawBayer(const VYKExif& exif) { return VYKExif_IsRaw(exif) && !VYKExif_IsRawXtrans(exif); }

bool VYKExif_IsRawXtrans(const VYKExif& exif)
{
    const RawType type = GetRawFormatType(exif);
    return type == kRawFujiXTrans || type == kRawDNGXtrans;
}

bool VYKExif_IsLinear(const VYKExif& exif) { return GetRawFormatType(exif) != kRGB; }

bool VYKExif_IsLinearDNG(const VYKExif& exif) { return GetRawFormatType(exif) == kLinearDNG; }

bool VYKExif_IsSRaw(const VYKExif* exif) { return exif && GetRawFormatType(*exif) == kRawCanonSRaw; }

bool VYKExif_IsCRaw(const VYKExif* exif) { return exif && GetRawFormatType(*exif) == kRawSonyCRaw; }

bool IsRawSupportedForBody(BodyType body) { return body < FujiS2 || body > FujiS100FS; }

std::optional<std::string> GetDateTimeOriginal(const VYKExif& exif)
{
    std::string text;
    const bool found = exif.GetTagValueAs(Tags::kDateTimeOriginal, &text) ||
                       exif.GetTagValueAs(Tags::kDateTimeOriginalInMain, &text);
    if (!found || text.empty()) return std::nullopt;
    return text;
}

std::optional<float> GetExposureTime(const VYKExif& exif)
{
    float time = 0;
    if (!exif.GetTagValueAs(Tags::kExposureTime, &time))
        return Vyk::FailFmt<std::nullopt>("{}: Failed to get ExposureTime value.", VYK_FUNCTION);
    if (!(time > 0))
        return Vyk::FailFmt<std::nullopt>("{}: Unexpected ExposureTime tag value {}.", VYK_FUNCTION, time);
    return time;
}

bool GetFNumber(const VYKExif* exif, float& fNumber)
{
    if (!exif) return false;
    if (exif->GetTagValueAs(Tags::kFNumber, &fNumber) || exif->GetTagValueAs(Tags::kFNumberInMain, &fNumber))
        return true;
    return Vyk::FailFmt("Error when getting fnumber tag value");
}

FlashInfo GetFlashInfo(const VYKExif& exif)
{
    std::uint16_t flash = 0;
    if (!exif.GetTagValueAs(Tags::kFlash, &flash))
    {
        Vyk::LogDebugFmt("{} Couldn't extract Flash tag from exif", VYK_FUNCTION);
        return FlashInfo::Unknown;
    }
    return (flash & 1) != 0 ? FlashInfo::Fired : FlashInfo::NotFired;
}

bool GetFocaleMM(const VYKExif& exif, float& focalLength)
{
    return ReadPositive(exif, Vyk::FindCalibratedTag(exif, Tags::kFocalLength), focalLength);
}

bool GetFocalLengthIn35mmFormat(const VYKExif& exif, float& focalLength)
{
    return ReadPositive(exif, Tags::kFocalLengthIn35mmFilm, focalLength);
}

bool GetFocalePlaneXResolution(const VYKExif& exif, float& resolution)
{
    return ReadPositive(exif, Tags::kFocalPlaneXResolution, resolution);
}

bool GetFocalePlaneYResolution(const VYKExif& exif, float& resolution)
{
    return ReadPositive(exif, Tags::kFocalPlaneYResolution, resolution);
}

bool GetFocalPlaneResolutionUnit(const VYKExif& exif, std::uint16_t& unit)
{
    unit = 0;
    return exif.GetTagValueAs(Tags::kFocalPlaneResolutionUnit, &unit);
}

std::optional<Vyk::OrientationType> GetOrientation(const VYKExif* exif)
{
    if (const auto value = ReadOrientation(exif)) return Vyk::ExifOrientationValueToOrientationType(*value);
    return Vyk::NoteFmt<std::nullopt>("{}: Failed to get orientation tag value", VYK_FUNCTION);
}

std::optional<Vyk::RotationCounterClockWise> GetRotationCCW(const VYKExif* exif)
{
    if (const auto value = ReadOrientation(exif)) return Vyk::ExifRotationValueToRotationType(*value);
    return Vyk::NoteFmt<std::nullopt>("{}: Failed to get rotation tag value", VYK_FUNCTION);
}

bool GetOriginalImageWidth(const VYKExif* exif, std::uint32_t& width)
{
    if (exif && exif->GetTagValueAs(Tags::kVykImageWidth, &width)) return true;
    return Vyk::FailFmt("{} Failed to get image width.", VYK_FUNCTION);
}

bool GetOriginalImageHeight(const VYKExif* exif, std::uint32_t& height)
{
    if (exif && exif->GetTagValueAs(Tags::kVykImageHeight, &height)) return true;
    return Vyk::FailFmt("{} Failed to get image height.", VYK_FUNCTION);
}

bool GetRawAccelerometerValues(const VYKExif* exif, std::array<float, 3>& values)
{
    std::array<std::int16_t, 3> gravity{};
    if (!exif || !exif->GetTagValueAs(Tags::Ravlen::kGravity, gravity))
        return Vyk::FailFmt("{} Couldn't extract MakerNoteVYK_GravityVector tag from exif", VYK_FUNCTION);
    constexpr float kScale = -1.0F / 16384;
    values = {gravity[1] * kScale, gravity[2] * kScale, gravity[0] * kScale};
    return true;
}

bool GetDetectedFaceNumber(const VYKExif* exif, std::uint16_t& count)
{
    if (exif && exif->GetTagValueAs(Tags::Ravlen::kFaceCount, &count)) return true;
    return Vyk::FailFmt("{} Couldn't extract MakerNoteVYK_DetectedFaces tag from exif", VYK_FUNCTION);
}

bool GetFacesPosition(const VYKExif* exif, std::vector<Vyk::RectFloat>& faces)
{
    faces.clear();
    std::uint16_t count = 0;
    if (!GetDetectedFaceNumber(exif, count))
        return Vyk::FailFmt("{} Error while extracting number of faces from exif", VYK_FUNCTION);
    if (count == 0) return true;

    const auto edges = Vyk::ReadTagValues<std::uint16_t>(*exif, Tags::Ravlen::kFaces);
    if (edges.empty()) return Vyk::FailFmt("Error when accessing MakerNoteVYK_DetectedFacesROI exif tag ");
    if (edges.size() != std::size_t{4} * count)
        Vyk::LogWarningFmt(
            "EXIF inconsistency: specified detected face count different from actually stored faces ROI");
    if (edges.size() % 4 != 0) return Vyk::FailFmt("EXIF error: corrupted faces ROIs");
    for (std::size_t i = 0; i < std::min<std::size_t>(count, edges.size() / 4); ++i)
    {
        const std::uint16_t* face = &edges[4 * i];  // left, top, right, bottom; the last pixels belong to it
        faces.emplace_back(face[0], face[1], face[2] - face[0] + 1, face[3] - face[1] + 1);
    }
    return true;
}
