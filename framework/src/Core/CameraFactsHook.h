#pragma once

#include <Vyk/Foundation/Geometry/Rect.h>

#include <array>
#include <memory>
#include <optional>

namespace Vyk
{

class Exif;

/// What an image needs to know of the camera that took it.
struct CameraFacts
{
    Rect jpegCrop;
    std::array<short, 3> linearizationOffsets;  ///< black levels of red, green and blue
};

/// Empty for an unknown camera.
using CameraFactsHook = std::optional<CameraFacts> (*)(const std::shared_ptr<const Exif>& exif);

/// Set by the camera descriptions while the library loads; unset, no camera is known.
inline constinit CameraFactsHook cameraFactsHook = nullptr;

}  // namespace Vyk
