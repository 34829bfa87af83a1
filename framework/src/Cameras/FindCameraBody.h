#pragma once

class ICameraBody;
class VYKExif;

namespace Vyk
{

/// The body that took the image; null for an unknown one, and without a framework.
const ICameraBody* FindCameraBody(const VYKExif& exif);

}  // namespace Vyk
