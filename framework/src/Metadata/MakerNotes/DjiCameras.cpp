#include "Metadata/MakerNotes/DjiCameras.h"

#include <Vyk/Foundation/Value.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>

#include "Foundation/FrameworkLog.h"

#include <string>

std::optional<DJILensType> GetDjiLensType(const VYKExif& exif, const Vyk::XmpMeta& xmp)
{
    constexpr Vyk::URI kDrone = "http://www.dji.com/drone-dji/1.0/";
    std::string make;
    std::string model;
    if (!exif.GetTagValueAs({0, 271}, &make) || !exif.GetTagValueAs({0, 272}, &model)) return std::nullopt;
    if (make == "Hasselblad" && model == "L2D-20c") return DJILensType::Wide;
    if (make == "DJI" && model == "FC4170") return DJILensType::Zoom;

    Vyk::Value source;
    if (!xmp.GetProperty(kDrone, "ImageSource", Vyk::ValueType::String, source)) return std::nullopt;
    const std::string name = source.AsCStr();
    if (name == "WideCamera") return DJILensType::Wide;
    if (name == "ZoomCamera") return DJILensType::Zoom;
    Vyk::LogWarningFmt("{}: Unexpected ImageSource value {}.", __func__, name);
    return std::nullopt;
}
