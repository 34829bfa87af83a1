/*
 * Answers two questions about a shot from its metadata: which white balance it was taken with, and
 * where a point of the raw image lies in the JPEG. Both give up at the first value that cannot be
 * read, log the step that failed and tell the caller through the return value.
 */
#include <Vyk/Cameras/ICameraBody.h>
#include <Vyk/Foundation/Geometry/Size.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Query/ExifQueries.h>

#include "Foundation/Log/FileLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Metadata/Exif/TagPaths.h"

std::optional<WhiteBalanceInfo> ICameraBody::GetWBAsShot(const VYKExif& exif) const
{
    const Vyk::FileLogScope log;
    const auto fail = [](const char* what) {
        return Vyk::FailFmt<std::nullopt>("{}::{} Error getting {}", VYK_FUNCTION, __LINE__, what);
    };
    const auto mode = exif.GetTagValueIfPresent<unsigned int>(Tags::kVykWhiteBalanceMode);
    if (!mode) return fail("WhiteBalance mode");

    WhiteBalanceInfo info;
    info.stringPresetId = WBMode_to_StringPresetID(static_cast<WBMode>(*mode));
    info.presetIndex = PresetIndexFromStringPresetID(info.stringPresetId);
    // Scales of 1 change no channel, so these images skip the lookup below. The tint keeps the
    // value that WhiteBalanceInfo starts with.
    if (!VYKExif_IsLinear(exif))
    {
        info.temperature = 5500;
        info.lambdaScales = {1, 1, 1};
        return info;
    }
    float scales[3];
    if (!GetWBLambdaScalesAsShot(&exif, scales)) return fail("lambda scales AsShot");
    info.lambdaScales = std::to_array(scales);
    // Temperature and tint are derived from the scales, which must therefore be filled in first.
    if (!FindTempTintFromScales(exif, info.lambdaScales, info.temperature, info.tint))
        return fail("temp/tint for AsShot");
    return info;
}

bool ICameraBody::GetProjectionToJPG(Vyk::Point2D_T<float> point, Vyk::Size rawSize, const VYKExif& exif,
                                     Vyk::Point2D_T<float>& projected) const
{
    int left = 0;
    int top = 0;
    int right = 0;
    int bottom = 0;
    if (VYKExif_IsRaw(exif) &&
        !GetJPEGCrop(&left, &top, &right, &bottom, rawSize.GetWidth(), rawSize.GetHeight(), &exif))
    {
        Vyk::LogDebugFmt("{}::{} : cannot get jpeg crop for this body", VYK_FUNCTION, __LINE__);
        return false;
    }
    // For images that are not raw the offsets are still 0 and the point stays as it is. With a
    // crop that starts at (12, 8), the point (100, 50) becomes (88, 42). Nothing is clipped, so a
    // point left of the crop gets a negative x.
    projected = {point.x - static_cast<float>(left), point.y - static_cast<float>(top)};
    return true;
}
