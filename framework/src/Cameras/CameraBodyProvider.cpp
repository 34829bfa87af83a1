#include <Vyk/Cameras/CameraBodyProvider.h>
#include <Vyk/Cameras/ICameraBody.h>
#include <Vyk/Cameras/IterableCameraBodyList.h>
#include <Vyk/Foundation/Value.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/MakerNotes/MakerNote.h>

#include "Foundation/FrameworkLog.h"

#include <optional>

namespace Vyk
{

namespace
{

std::optional<BodyType> ReadRecordedBody(const VYKExif& exif)
{
    const auto body = exif.GetTagValueIfPresent<unsigned int>(kPrivateDirectory + 24);
    if (!body) return std::nullopt;
    return static_cast<BodyType>(*body);
}

BodyType DeduceBuiltInBody(const VYKExif& exif)
{
    if (const auto recorded = ReadRecordedBody(exif)) return *recorded;
    const CameraBodyIdentifier camera(exif);
    const BodyType body = FindBodyTypeByMakeAndModel(camera.make, camera.model);
    return IsBodyDeclared(body) ? body : GetMakernoteModelTagValue(body, exif);
}

}  // namespace

CameraBodyIdentifier::CameraBodyIdentifier(const VYKExif& exif)
    : CameraBodyIdentifier(exif.GetTagValue(kMainDirectory + 271).AsCStr(),
                           exif.GetTagValue(kMainDirectory + 272).AsCStr())
{
}

std::tuple<BodyType, const ICameraBody*> CameraBodyFromCppFactory::GetCameraBody(const VYKExif& exif)
{
    const BodyType body = DeduceBuiltInBody(exif);
    return {body, body == UnknownOrUndefined ? nullptr : GetCameraBody(body)};
}

const ICameraBody* CameraBodyFromCppFactory::GetCameraBody(BodyType body) const
{
    for (const ICameraBody* candidate : IterableCameraBodyList())
        if (candidate->IsBodyType(body)) return candidate;
    return nullptr;
}

CameraBodyProvider::CameraBodyProvider(const std::string&)
    : builtInBodies_(std::make_shared<CameraBodyFromCppFactory>()), factories_{builtInBodies_}
{
}

CameraBodyProvider::~CameraBodyProvider() = default;

const ICameraBody* CameraBodyProvider::GetCameraBody(const VYKExif& exif)
{
    return std::get<const ICameraBody*>(ProvideCamera(exif));
}

int CameraBodyProvider::GetCameraBodyId(const VYKExif& exif)
{
    return std::get<BodyType>(ProvideCamera(exif));
}

const ICameraBody* CameraBodyProvider::GetCameraBody(BodyType body)
{
    const std::lock_guard lock(mutex_);
    const auto [found, isNew] = bodies_.try_emplace(body);
    if (isNew) found->second = builtInBodies_->GetCameraBody(body);
    return found->second;
}

std::tuple<BodyType, const ICameraBody*> CameraBodyProvider::ProvideCamera(const VYKExif& exif)
{
    const std::lock_guard lock(mutex_);
    const CameraBodyIdentifier camera(exif);
    if (const auto known = bodyTypes_.find(camera); known != bodyTypes_.end())
        return {known->second, bodies_.at(known->second)};
    if (const auto recorded = ReadRecordedBody(exif))
        if (const auto known = bodies_.find(*recorded); known != bodies_.end()) return *known;

    for (const auto& factory : factories_)
    {
        const auto answer = factory->GetCameraBody(exif);
        const auto [type, body] = answer;
        if (type == UnknownOrUndefined) continue;
        bodies_.try_emplace(type, body);
        bodyTypes_.try_emplace(camera, type);
        return answer;
    }
    if (camera.make.empty() && camera.model.empty())
        LogDebugFmt("No camera body with empty maker and model");
    else
        LogDebugFmt("No camera body found for {} {}", camera.make, camera.model);
    return {UnknownOrUndefined, nullptr};
}

}  // namespace Vyk
