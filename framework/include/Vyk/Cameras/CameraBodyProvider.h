#pragma once

#include <Vyk/Foundation/Export.h>

#include <string>

namespace Vyk
{

/// Finds the camera body that took an image.
class VYK_API CameraBodyProvider
{
public:
    /// The folder holds files that describe camera bodies; without one only the built-in bodies are known.
    explicit CameraBodyProvider(const std::string& dataFolder);
    ~CameraBodyProvider();
    CameraBodyProvider(const CameraBodyProvider&) = delete;
    CameraBodyProvider& operator=(const CameraBodyProvider&) = delete;

private:
    std::string dataFolder_;
};

}  // namespace Vyk
