#include <Vyk/Cameras/CameraBodyProvider.h>
#include <Vyk/Cameras/ICameraBody.h>
#include <Vyk/Cameras/IterableCameraBodyList.h>
#include <Vyk/Foundation/FeatureToggles.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/DNG/DngImageKind.h>
#include <Vyk/Metadata/DNG/DngPropertyId.h>
#include <Vyk/Metadata/DNG/DngRenderingTags.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/MakerNotes/MakerNote.h>

#include "Cameras/Bodies/CameraBodyFromFile.h"
#include "Cameras/Dng/DngParameterDatabase.h"
#include "Foundation/Log/FrameworkLog.h"

#include <algorithm>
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

/// Whether the pixels of the DNG file are meant to be as wide as they are high.
bool HasSquarePixels(const DngPropertyID& dng)
{
    std::array<Rational_T<unsigned int>, 2> scale;
    return !GetDNGDefaultScale(dng, scale) || std::ranges::all_of(scale, [](const auto& direction) {
        return direction.numerator != 0 && direction.numerator == direction.denominator;
    });
}

BodyType DeduceBuiltInBody(const VYKExif& exif)
{
    if (const auto recorded = ReadRecordedBody(exif)) return *recorded;
    const CameraBodyIdentifier camera(exif);
    BodyType body = FindBodyTypeByMakeAndModel(camera.make, camera.model);
    if (!IsBodyDeclared(body)) body = GetMakernoteModelTagValue(body, exif);
    const DngPropertyID dng(exif);
    if (IsBodyDeclared(body) || !IsDngImage(dng)) return body;

    const BodyType named =
        GetBodyTypeFromUniqueCameraModel(dng.GetTagValue(DngTag::UniqueCameraModel).AsString());
    if (IsBodyDeclared(named)) return named;
    if (!FeatureToggles::IsEnabled(FeatureToggles::Key::SupportUncalibratedDNG) || !IsCFADngImage(dng))
        return body;
    return HasSquarePixels(dng) ? UncalibratedDNG : UnknownOrUndefined;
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

CameraBodyProvider::CameraBodyProvider(const std::string& dataFolder)
    : builtInBodies_(std::make_shared<CameraBodyFromCppFactory>())
{
    if (!dataFolder.empty()) factories_.push_back(std::make_shared<CameraBodyFromFileFactory>(dataFolder));
    factories_.push_back(builtInBodies_);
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
        // An image without names, and a DNG file that describes itself, say nothing of others like them.
        if (type != UncalibratedDNG && !(camera.make.empty() && camera.model.empty()))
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
