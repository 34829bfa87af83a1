#include <Vyk/Cameras/CameraBodyProvider.h>
#include <Vyk/Cameras/ICameraBody.h>
#include <Vyk/Core/Image.h>
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Foundation/Geometry/Size.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Query/ExifQueries.h>

#include "Foundation/Log/FrameworkLog.h"

namespace Vyk
{

bool GetJpegImageSize(const VYKExif& exif, std::uint32_t width, std::uint32_t height,
                      std::uint32_t* jpegWidth, std::uint32_t* jpegHeight)
{
    if (!jpegWidth || !jpegHeight) return FailFmt("jpegWidth and jpegHeight cannot be NULL.");
    *jpegWidth = width;
    *jpegHeight = height;
    if (!VYKExif_IsRaw(exif)) return true;

    ScopedFramework* const framework = ScopedFramework::GetInstance();
    const ICameraBody* const body =
        framework ? framework->GetCameraBodyProvider().GetCameraBody(exif) : nullptr;
    if (!body) LogInfoFmt("*** unknown camera body");
    Vyk::Size size;
    if (!body || !body->GetRGBImageSize({static_cast<int>(width), static_cast<int>(height)}, size, &exif))
    {
        LogWarningFmt("Failed to get JPEG size");
        return false;
    }
    *jpegWidth = static_cast<std::uint32_t>(size.GetWidth());
    *jpegHeight = static_cast<std::uint32_t>(size.GetHeight());
    return true;
}

bool GetJpegImageSize(const Exif& exif, std::uint32_t width, std::uint32_t height, std::uint32_t* jpegWidth,
                      std::uint32_t* jpegHeight)
{
    return GetJpegImageSize(*exif.GetInternalExif(), width, height, jpegWidth, jpegHeight);
}

}  // namespace Vyk
