#pragma once

#include <cstdint>
#include <optional>

class VYKExif;
enum BodyType : std::int32_t;

/// How much the camera was asked to sharpen; empty when its maker note does not tell.
std::optional<int> ReadNikonSharpening(BodyType body, const VYKExif& exif);
