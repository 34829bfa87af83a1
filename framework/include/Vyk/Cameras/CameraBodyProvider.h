#pragma once

#include <Vyk/Metadata/Query/BodyTypes.h>

#include <compare>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <tuple>
#include <vector>

class ICameraBody;

namespace Vyk
{

/// A camera as its images name it.
struct VYK_API CameraBodyIdentifier
{
    explicit CameraBodyIdentifier(const VYKExif& exif);
    CameraBodyIdentifier(std::string make, std::string model) : make(std::move(make)), model(std::move(model))
    {
    }

    std::string make;
    std::string model;

    auto operator<=>(const CameraBodyIdentifier&) const = default;
};

class VYK_API ICameraBodyFactory
{
public:
    virtual ~ICameraBodyFactory() = default;

    /// The body that took the image. UnknownOrUndefined means that the factory doesn't know; a known body may
    /// still have no description. What is returned lives to the end of the process.
    virtual std::tuple<BodyType, const ICameraBody*> GetCameraBody(const VYKExif& exif) = 0;
};

/// The built-in bodies.
class VYK_API CameraBodyFromCppFactory : public ICameraBodyFactory
{
public:
    std::tuple<BodyType, const ICameraBody*> GetCameraBody(const VYKExif& exif) override;

    /// Null for a body that is not built in.
    const ICameraBody* GetCameraBody(BodyType body) const;
};

/// Finds the camera body that took an image. Any thread may ask it; bodies live to the end of the process.
class VYK_API CameraBodyProvider
{
public:
    /// The folder holds files that describe camera bodies; without one only the built-in bodies are known.
    explicit CameraBodyProvider(const std::string& dataFolder);
    ~CameraBodyProvider();
    CameraBodyProvider(const CameraBodyProvider&) = delete;
    CameraBodyProvider& operator=(const CameraBodyProvider&) = delete;

    // Null and UnknownOrUndefined for an unknown camera.

    const ICameraBody* GetCameraBody(const VYKExif& exif);
    const ICameraBody* GetCameraBody(BodyType body);
    int GetCameraBodyId(const VYKExif& exif);

private:
    using Camera = std::tuple<BodyType, const ICameraBody*>;

    Camera ProvideCamera(const VYKExif& exif);
    Camera FindInFiles(const VYKExif& exif);

    std::unique_ptr<ICameraBodyFactory> files_;  ///< null without a data folder
    CameraBodyFromCppFactory builtInBodies_;
    std::map<CameraBodyIdentifier, Camera> cameras_;
    std::map<BodyType, const ICameraBody*> bodies_;
    std::mutex mutex_;
};

}  // namespace Vyk
