/*
 * Works out from the metadata of an image which camera body took it, and hands out the matching
 * ICameraBody. The provider tries the body files first and then the built-in bodies, whose factory
 * goes from a recorded type through make and model to the tags of a DNG file. Results are kept
 * under one mutex in two maps, by camera name and by type. A camera can have a known type and
 * still no body.
 */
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
#include "Foundation/Threads/Forks.h"
#include "Metadata/Exif/TagPaths.h"

#include <algorithm>
#include <optional>

namespace Vyk
{

namespace
{

std::optional<BodyType> ReadRecordedBody(const VYKExif& exif)
{
    const auto body = exif.GetTagValueIfPresent<unsigned int>(Tags::kVykBody);
    if (!body) return std::nullopt;
    return static_cast<BodyType>(*body);
}

/// Whether the pixels of the DNG file are meant to be as wide as they are high.
bool HasSquarePixels(const DngPropertyID& dng)
{
    std::array<Rational_T<unsigned int>, 2> scale;
    // A file without the scale counts as square. With it, both fractions must equal one: 1/1 and
    // 1/1 pass, 2/1 and 1/1 do not, and 0/0 is turned down by the test of the numerator.
    return !GetDNGDefaultScale(dng, scale) || std::ranges::all_of(scale, [](const auto& direction) {
        return direction.numerator != 0 && direction.numerator == direction.denominator;
    });
}

/// Whether the colours of the image may come from its own tags.
bool MayDescribeItself(const DngPropertyID& dng)
{
    return FeatureToggles::IsEnabled(FeatureToggles::Key::SupportUncalibratedDNG) && IsCFADngImage(dng);
}

BodyType DeduceBuiltInBody(const VYKExif& exif)
{
    if (const auto recorded = ReadRecordedBody(exif)) return *recorded;
    const CameraBodyIdentifier camera(exif);
    BodyType body = FindBodyTypeByMakeAndModel(camera.make, camera.model);
    // The maker note is read only when make and model name no declared body, and the unique model
    // name of a DNG file only when this fails too.
    if (!IsBodyDeclared(body)) body = GetMakernoteModelTagValue(body, exif);
    const DngPropertyID dng(exif);
    if (IsBodyDeclared(body) || !IsDngImage(dng)) return body;

    const BodyType named =
        GetBodyTypeFromUniqueCameraModel(dng.GetTagValue(DngTag::UniqueCameraModel).AsString());
    if (IsBodyDeclared(named)) return named;
    if (!MayDescribeItself(dng)) return body;
    return HasSquarePixels(dng) ? UncalibratedDNG : UnknownOrUndefined;
}

}  // namespace

CameraBodyIdentifier::CameraBodyIdentifier(const VYKExif& exif)
    : CameraBodyIdentifier(exif.GetTagValue(Tags::kMake).AsCStr(), exif.GetTagValue(Tags::kModel).AsCStr())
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
{
    // Without a folder files_ stays null, and FindInFiles then finds nothing.
    if (!dataFolder.empty()) files_ = std::make_unique<CameraBodyFromFileFactory>(dataFolder);
    LockOnFork(mutex_);
}

CameraBodyProvider::~CameraBodyProvider() { ForgetOnFork(&mutex_); }

const ICameraBody* CameraBodyProvider::GetCameraBody(const VYKExif& exif)
{
    // ProvideCamera has released the lock when it returns, so the overload by type can take it
    // again below.
    if (const auto* const body = std::get<const ICameraBody*>(ProvideCamera(exif))) return body;
    // Of some cameras only the name is known.
    const DngPropertyID dng(exif);
    return MayDescribeItself(dng) && HasSquarePixels(dng) ? GetCameraBody(UncalibratedDNG) : nullptr;
}

int CameraBodyProvider::GetCameraBodyId(const VYKExif& exif)
{
    // This may be a declared type without a body; the fallback to UncalibratedDNG in GetCameraBody
    // does not show here.
    return std::get<BodyType>(ProvideCamera(exif));
}

const ICameraBody* CameraBodyProvider::GetCameraBody(BodyType body)
{
    const std::lock_guard lock(mutex_);
    // Presence counts, not the pointer: a type without a body is stored as null and not searched
    // for again.
    if (const auto known = bodies_.find(body); known != bodies_.end()) return known->second;
    return bodies_[body] = builtInBodies_.GetCameraBody(body);
}

// The caller holds mutex_. A body from a file replaces a missing or built-in entry in bodies_, but
// the first file body of a type stays there, while this image still gets its own.
CameraBodyProvider::Camera CameraBodyProvider::FindInFiles(const VYKExif& exif)
{
    const auto [type, body] = files_ ? files_->GetCameraBody(exif) : Camera();
    // The file also stands for its type, even when that was asked for earlier.
    if (body)
        if (const ICameraBody*& known = bodies_[type]; !known || known == builtInBodies_.GetCameraBody(type))
            known = body;
    return {type, body};
}

CameraBodyProvider::Camera CameraBodyProvider::ProvideCamera(const VYKExif& exif)
{
    const std::lock_guard lock(mutex_);
    const CameraBodyIdentifier camera(exif);
    if (const auto known = cameras_.find(camera); known != cameras_.end()) return known->second;

    auto [type, body] = FindInFiles(exif);
    if (!body)
    {
        // A recorded type may already map to a body from a file, which then wins over the built-in
        // one that the factory would return. This result is not stored under the name of the
        // camera.
        if (const auto recorded = ReadRecordedBody(exif))
            if (const auto known = bodies_.find(*recorded); known != bodies_.end()) return *known;
        std::tie(type, body) = builtInBodies_.GetCameraBody(exif);
        bodies_.try_emplace(type, body);
    }

    // Images without make and model would all share one empty key, so their result is not cached.
    const bool hasNames = !camera.make.empty() || !camera.model.empty();
    // An unidentified image, and a DNG file that describes itself, say nothing of others of that camera.
    if (hasNames && type != UncalibratedDNG && (body || IsBodyDeclared(type)))
        cameras_.try_emplace(camera, type, body);
    if (type == UnknownOrUndefined && hasNames)
        LogDebugFmt("No camera body found for {} {}", camera.make, camera.model);
    else if (type == UnknownOrUndefined)
        LogDebugFmt("No camera body with empty maker and model");
    return {type, body};
}

}  // namespace Vyk
