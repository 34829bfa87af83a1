#include <Vyk/Cameras/ICameraBody.h>
#include <Vyk/Cameras/SensorSize.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Query/ExifQueries.h>

#include "Cameras/Bodies/SensorSizes.h"
#include "Cameras/FindCameraBody.h"
#include "Foundation/Log/FrameworkLog.h"

#include <algorithm>
#include <cmath>
#include <optional>

namespace
{

enum class Side
{
    Shorter,
    Longer,
};

template <class T>
T Choose(Side side, T a, T b)
{
    return side == Side::Longer ? std::max(a, b) : std::min(a, b);
}

float GetSizeOfKnownSensor(const VYKExif& exif, Side side)
{
    if (const ICameraBody* const body = Vyk::FindCameraBody(exif))
        return side == Side::Longer ? body->GetSensorWidthMM() : body->GetSensorHeightMM();
    const BodyType type = GetBodyType(&exif);
    return side == Side::Longer ? GetSensorWidthForBodyType(type) : GetSensorHeightForBodyType(type);
}

float GetResolutionUnitMM(std::uint16_t unit)
{
    switch (unit)
    {
        case 2: return 25.4F;
        case 3: return 10;
        case 5: return 0.001F;
        default: return 1;
    }
}

/// From what the image records.
std::optional<float> ComputeSensorSize(const VYKExif& exif, int width, int height, float focalMM, Side side)
{
    float xResolution = 0;
    float yResolution = 0;
    std::uint16_t unit = 0;
    if (GetFocalePlaneXResolution(exif, xResolution) && GetFocalePlaneYResolution(exif, yResolution) &&
        GetFocalPlaneResolutionUnit(exif, unit))
        return static_cast<float>(Choose(side, width, height)) * GetResolutionUnitMM(unit) /
               Choose(side, xResolution, yResolution);

    float focalIn35mmFormat = 0;
    if (!GetFocalLengthIn35mmFormat(exif, focalIn35mmFormat)) return std::nullopt;
    return focalMM * (side == Side::Longer ? 35.0F : 23.15F) / focalIn35mmFormat;
}

}  // namespace

bool GetHeightSensorMM(const VYKExif* exif, int width, int height, float focalMM, float& heightMM)
{
    if (!exif) return false;
    heightMM = GetSizeOfKnownSensor(*exif, Side::Shorter);
    if (heightMM != 0) return true;
    const auto computed = ComputeSensorSize(*exif, width, height, focalMM, Side::Shorter);
    heightMM = computed.value_or(10);
    if (!computed) Vyk::LogDebugFmt("{}: An arbitrary sensor height {:f} mm is used", __func__, heightMM);
    return computed.has_value();
}

bool GetWidthSensorMM(const VYKExif* exif, int width, int height, float focalMM, float& widthMM)
{
    if (!exif) return false;
    widthMM = GetSizeOfKnownSensor(*exif, Side::Longer);
    if (widthMM != 0) return true;
    const auto computed = ComputeSensorSize(*exif, width, height, focalMM, Side::Longer);
    widthMM = computed.value_or(15);
    if (!computed) Vyk::LogDebugFmt("{}: An arbitrary sensor width {:f} mm is used", __func__, widthMM);
    return computed.has_value();
}

bool GetFocalePixels(const VYKExif* exif, int width, int height, float& focalPixels)
{
    if (!exif) return false;
    const auto fail = [](const char* what) {
        return Vyk::FailFmt("{}:{} Failed to get {} from Exif", "GetFocalePixels", __LINE__, what);
    };
    float focalMM = 0;
    float sensorWidth = 0;
    if (!GetFocaleMM(*exif, focalMM)) return fail("focal length");
    if (!GetWidthSensorMM(exif, width, height, focalMM, sensorWidth)) return fail("sensor size");
    focalPixels = static_cast<float>(std::max(width, height)) * focalMM / sensorWidth;
    return true;
}

bool GetFocaleUC(const VYKExif* exif, int width, int height, float& focalUC)
{
    if (!exif) return false;
    float focalMM = 0;
    if (!GetFocaleMM(*exif, focalMM)) focalMM = 10;
    float sensorWidth = 0;
    GetWidthSensorMM(exif, width, height, focalMM, sensorWidth);
    focalUC = std::abs(sensorWidth) > 0 ? focalMM * 2 / sensorWidth : 0;
    return true;
}
