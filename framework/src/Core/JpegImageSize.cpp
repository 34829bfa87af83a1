/*
 * Finds the size an image has as a JPEG. For files that are not raw this is the size given; for
 * raw files the camera body works it out from that size and the Exif data. The public functions
 * add a fallback to the given size and a warning.
 */
#include "Core/JpegImageSize.h"

#include <Vyk/Cameras/ICameraBody.h>
#include <Vyk/Core/Image.h>
#include <Vyk/Foundation/Geometry/Size.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Query/ExifQueries.h>

#include "Cameras/FindCameraBody.h"
#include "Foundation/Log/FrameworkLog.h"

namespace Vyk
{

std::optional<Size> FindJpegImageSize(const VYKExif& exif, const Size& size)
{
    if (!VYKExif_IsRaw(exif)) return size;
    const ICameraBody* const body = FindCameraBody(exif);
    if (!body) LogInfoFmt("*** unknown camera body");
    Size developed;
    // An unknown body and a body that cannot tell the size both end in the empty result.
    if (body && body->GetRGBImageSize(size, developed, &exif)) return developed;
    return std::nullopt;
}

bool GetJpegImageSize(const VYKExif& exif, std::uint32_t width, std::uint32_t height,
                      std::uint32_t* jpegWidth, std::uint32_t* jpegHeight)
{
    if (!jpegWidth || !jpegHeight) return FailFmt("jpegWidth and jpegHeight cannot be NULL.");
    // On failure the outputs still get the given width and height, so only the returned false
    // tells that they are not a JPEG size.
    const auto size = FindJpegImageSize(exif, {static_cast<int>(width), static_cast<int>(height)});
    *jpegWidth = size ? static_cast<std::uint32_t>(size->GetWidth()) : width;
    *jpegHeight = size ? static_cast<std::uint32_t>(size->GetHeight()) : height;
    if (!size) LogWarningFmt("Failed to get JPEG size");
    return size.has_value();
}

bool GetJpegImageSize(const Exif& exif, std::uint32_t width, std::uint32_t height, std::uint32_t* jpegWidth,
                      std::uint32_t* jpegHeight)
{
    return GetJpegImageSize(*exif.GetInternalExif(), width, height, jpegWidth, jpegHeight);
}

}  // namespace Vyk
