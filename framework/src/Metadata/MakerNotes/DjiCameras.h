#pragma once

#include <cstdint>
#include <optional>

class VYKExif;

namespace Vyk
{
class XmpMeta;
}

/// The cameras of a drone.
enum class DJILensType : std::int32_t
{
    Wide = 0,
    Zoom = 1,
};

/// The camera that took the image; empty when neither its model nor its XMP packet tells.
std::optional<DJILensType> GetDjiLensType(const VYKExif& exif, const Vyk::XmpMeta& xmp);

/// Whether the image has the pixels of the wide camera, where a drone has two that differ so.
bool IsDjiWideLens(const VYKExif& exif);
