/*
 * Finds the denoising settings for an image. Settings that the camera body brings itself come
 * first; otherwise the type of the body selects built-in ones, which are made once for each type
 * and then shared.
 */
#include <Vyk/Cameras/ICameraBody.h>

#include "Cameras/Dng/DngParameterDatabase.h"
#include "Cameras/FindCameraBody.h"
#include "Cameras/Noise/DenoiseRawCameraBodyBuiltIn.h"
#include "Foundation/Threads/Forks.h"

#include <map>
#include <mutex>

namespace
{

bool HasDenoiseBody(BodyType type)
{
    return BodyTypeHasDNGParams(type) || type == UncalibratedDNG || type == VykartaTest;
}

/// Built when it is first needed.
const IDenoiseRawCameraBody& GetBuiltInBody(BodyType type)
{
    static std::mutex& mutex = Vyk::LockOnFork(*new std::mutex);
    static auto& bodies = *new std::map<BodyType, std::unique_ptr<const IDenoiseRawCameraBody>>;
    // The lock covers both lookup and creation, so two threads cannot build the same type twice.
    // The result may be used after unlocking, because map entries do not move and a filled one is
    // not replaced.
    const std::lock_guard lock(mutex);
    auto& body = bodies[type];
    if (!body) body = CreateBuiltInDenoiseBody(type);
    return *body;
}

}  // namespace

const IDenoiseRawCameraBody* DenoiseRawCameraBodyCreate(const VYKExif* exif)
{
    if (!exif) return nullptr;

    const ICameraBody* const body = Vyk::FindCameraBody(*exif);
    if (const IDenoiseRawCameraBody* const own = body ? body->GetDenoiseRawCameraBody() : nullptr) return own;

    // An image without a matching body can still get settings by the type in its metadata.
    const BodyType type = body ? body->GetBodyType() : GetBodyType(exif);
    return HasDenoiseBody(type) ? &GetBuiltInBody(type) : nullptr;
}

const IDenoiseRawCameraBody* DenoiseRawCameraBodyCreateDefault()
{
    static const auto* const body = new DenoiseRawCameraBodyBase;
    return body;
}
