/*
 * Looks up camera bodies through the framework's provider, by type or by EXIF data, and wraps the
 * result in CameraBody, which answers questions from it. Both lookups give null while there is no
 * framework instance. The constructors do the lookup once, so a CameraBody made before the
 * framework keeps its null body, and the methods that use the body check for that.
 */
#include <Vyk/Cameras/CameraBody.h>
#include <Vyk/Cameras/CameraBodyProvider.h>
#include <Vyk/Cameras/IterableCameraBodyList.h>
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Foundation/Geometry/Size.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Model/Metadata.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>

#include "Cameras/FindCameraBody.h"

const ICameraBody* CameraBodyInstance(BodyType body)
{
    Vyk::ScopedFramework* const framework = Vyk::ScopedFramework::GetInstance();
    return framework ? framework->GetCameraBodyProvider().GetCameraBody(body) : nullptr;
}

namespace Vyk
{

const ICameraBody* FindCameraBody(const VYKExif& exif)
{
    ScopedFramework* const framework = ScopedFramework::GetInstance();
    return framework ? framework->GetCameraBodyProvider().GetCameraBody(exif) : nullptr;
}

// The type and the body are found separately, so the type can be known while the body is null.
CameraBody::CameraBody(const Exif& exif)
    : bodyType_(::GetBodyType(exif.GetInternalExif())),
      isFromRaw_(exif.GetValue(Exif::kMetaDataVykIsRawKey).AsBool())
{
    body_ = FindCameraBody(*exif.GetInternalExif());
}

CameraBody::CameraBody(BodyType type, bool isFromRaw)
    : body_(CameraBodyInstance(type)), bodyType_(type), isFromRaw_(isFromRaw)
{
}

// A non-raw image of a known type is valid even without a body; a raw one needs the body too.
bool CameraBody::IsValid() const { return bodyType_ != UnknownOrUndefined && (body_ || !isFromRaw_); }

bool CameraBody::GetRGBImageSize(int width, int height, int& rgbWidth, int& rgbHeight, const Exif& exif) const
{
    Size size;
    // On failure rgbWidth and rgbHeight keep the caller's values.
    if (!body_ || !body_->GetRGBImageSize({width, height}, size, exif.GetInternalExif())) return false;
    rgbWidth = size.GetWidth();
    rgbHeight = size.GetHeight();
    return true;
}

std::vector<StringPresetID> CameraBody::GetAllSupportedWhiteBalancePresetID() const
{
    std::vector<StringPresetID> presets;
    // Without a body the list is empty. Presets for which the body gives no ID are skipped, so
    // positions in the result can differ from the body's own indices.
    for (int i = 0; body_ && i < body_->GetWBPresetCount(); ++i)
        if (StringPresetID preset{}; body_->GetWBPresetStringID(i, &preset, true)) presets.push_back(preset);
    return presets;
}

std::string CameraBody::StringPresetIDToString(StringPresetID preset)
{
    return ICameraBody::StringPresetIDToString(preset);
}

bool CameraBody::IsFieldOfViewWellEstimated(const Exif& exif)
{
    // Uses the EXIF data alone, with empty XMP. False can also mean that no metadata could be
    // created.
    const auto metadata = Metadata::Metadata::CreateMetadata_Legacy(exif, XmpMeta());
    return metadata && metadata->IsFieldOfViewWellEstimated();
}

bool CameraBody::IsOriginalFromCamera(const Exif& exif)
{
    const auto metadata = Metadata::Metadata::CreateMetadata_Legacy(exif, XmpMeta());
    return metadata && metadata->IsOriginalFromCamera();
}

}  // namespace Vyk
