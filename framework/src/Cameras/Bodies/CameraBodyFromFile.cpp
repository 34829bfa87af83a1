/*
 * Builds a camera body from the JSON file that fits the make and model of an image and keeps it
 * until the process ends. GetCameraBody loads and parses the document, then hands the finished
 * body to Keep, which returns a plain pointer to it. A missing file, an undefined type and a
 * document that fails to parse all give the same empty result.
 */
#include "Cameras/Bodies/CameraBodyFromFile.h"

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Threads/Forks.h"
#include "Metadata/CameraDocument.h"

#include <mutex>

#include <nlohmann/json.hpp>

void CameraBodyFromFile::LogMiss(const char* operation, const LambdaGrid::Miss& miss) const
{
    const std::string subject = miss.axis == LambdaGrid::Miss::Temperatures
                                    ? " given temperature"
                                    : fmt::format("::{} given tint", __LINE__);
    Vyk::LogErrorFmt("{}::{}{}({}) cannot be interpolated with the current map of size {}", GetKindName(),
                     operation, subject, miss.value, miss.count);
}

namespace Vyk
{

namespace
{

/// Callers may use a body to the end of the process.
const ICameraBody* Keep(std::unique_ptr<const ICameraBody> body)
{
    static std::mutex& mutex = LockOnFork(*new std::mutex);
    // Never freed, so the bodies stay valid even while static objects are destroyed at exit. A
    // growing vector moves its pointers, not the bodies.
    static auto& bodies = *new std::vector<std::unique_ptr<const ICameraBody>>;
    const std::lock_guard lock(mutex);
    return bodies.emplace_back(std::move(body)).get();
}

}  // namespace

std::tuple<BodyType, const ICameraBody*> CameraBodyFromFileFactory::GetCameraBody(const VYKExif& exif)
{
    constexpr const char* kFunction = "Vyk::CameraBodyFromFileFactory::GetCameraBody";
    constexpr std::tuple<BodyType, const ICameraBody*> kNone{UnknownOrUndefined, nullptr};
    const CameraBodyIdentifier camera(exif);
    const auto file =
        ReadCameraDocument(dataFolder_ + "/CameraBody/CB_", camera.make, camera.model, kFunction);
    if (!file) return kNone;
    try
    {
        auto data = ParseCameraBodyFile(nlohmann::json::parse(file->text));
        // Read now, because data is moved away below.
        const BodyType type = data->settings.type;
        if (type == UnknownOrUndefined) return kNone;
        return {type, Keep(std::make_unique<CameraBodyFromFile>(std::move(data)))};
    }
    catch (const nlohmann::json::parse_error& error)
    {
        // This handler comes first because parse_error derives from std::exception, which the next
        // one catches.
        LogErrorFmt("{}::{} : Error reading json file {} : {}", kFunction, __LINE__, file->path,
                    error.what());
    }
    catch (const std::exception& error)
    {
        LogErrorFmt("{}::{} : Error parsing camera body json file {} : {}", kFunction, __LINE__, file->path,
                    error.what());
    }
    return kNone;
}

}  // namespace Vyk
