#pragma once

#include <cstdint>

class VYKExif;
enum BodyType : std::int32_t;

namespace Vyk
{
class XmpMeta;
}

/// Records which camera of a phone or a drone took the image.
bool SetLensTypeTag(BodyType body, const Vyk::XmpMeta& xmp, VYKExif& exif);

/// Gives the images of a phone the fixed values of the camera that took them. Other images stay as they are.
bool UpdateQuilletExif(BodyType body, VYKExif& exif);
