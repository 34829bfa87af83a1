#pragma once

#include <Vyk/Cameras/ICameraBody.h>

#include <string>
#include <vector>

namespace Vyk
{

class Exif;

/// Names the camera body of an image. Use it only while the framework object lives.
class VYK_API CameraBody
{
public:
    CameraBody() = default;
    explicit CameraBody(const Exif& exif);
    CameraBody(BodyType type, bool isFromRaw);

    BodyType GetBodyType() const { return bodyType_; }

    /// Whether the camera is known; for a raw image, also how it renders.
    bool IsValid() const;

    /// Size of the camera's own JPEG.
    bool GetRGBImageSize(int width, int height, int& rgbWidth, int& rgbHeight, const Exif& exif) const;
    std::vector<StringPresetID> GetAllSupportedWhiteBalancePresetID() const;

    static std::string StringPresetIDToString(StringPresetID preset);
    static bool IsFieldOfViewWellEstimated(const Exif& exif);

    /// Whether no program has changed the image.
    static bool IsOriginalFromCamera(const Exif& exif);

private:
    const ICameraBody* body_ = nullptr;
    BodyType bodyType_ = UnknownOrUndefined;
    bool isFromRaw_ = false;
};

}  // namespace Vyk
