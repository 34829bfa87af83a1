#include "Cameras/Bodies/BuiltInBodies.h"

namespace
{

constexpr SizeCrop kFZ70Crops[] = {{3472, 3472, {8, 8, 8, 8}}, {1736, 1736, {8, 8, 8, 8}}};

constexpr CameraBodySettings kBodies[] = {
    {.type = PanasonicFZ70,
     .name = "DMC-FZ72",
     .jpegCrop = {8, 8, 200, 8},
     .cropsBySize = kFZ70Crops,
     .saturation = 32752,
     .evBiasToFidelity = 0.05F},
};

}  // namespace

std::span<const CameraBodySettings> GetPanasonicBodies() { return kBodies; }
