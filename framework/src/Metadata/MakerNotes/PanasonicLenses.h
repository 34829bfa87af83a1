#pragma once

#include <Vyk/Metadata/Exif/PhotoValues.h>

#include <cstdint>
#include <optional>
#include <string_view>

enum BodyType : std::int32_t;

/// A lens whose name does not state its ranges, or not those that the cameras give it.
std::optional<LensInfo> FindPanasonicLens(std::string_view name);

/// The lens of a compact camera.
std::optional<LensInfo> FindPanasonicFixedLens(BodyType body);
