#pragma once

#include <Vyk/Cameras/Color/ColorInfo.h>
#include <Vyk/Foundation/Geometry/Rect.h>
#include <Vyk/Foundation/Geometry/Size.h>
#include <Vyk/Foundation/Samples/ColorFilterArray.h>

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>

class IDenoiseRawCameraBody;

namespace Vyk
{
class Exif;
}

struct TempTintInfo
{
    float temperature = 0;  ///< kelvin
    float tint = 0;
};

/// All that the development of an image needs to know of the camera that took it.
class VYK_API CameraBodyInfo
{
public:
    enum ImageKind : std::int32_t
    {
        Raw = 0,
        LinearDNG = 1,
        NonRaw = 2,
    };

    struct JpegCropMargins
    {
        std::int32_t left = 0;
        std::int32_t top = 0;
        std::int32_t right = 0;
        std::int32_t bottom = 0;
    };

    /// Throws when something is missing that a raw image needs.
    static std::shared_ptr<CameraBodyInfo> Create(const std::shared_ptr<const Vyk::Exif>& exif);

    // What the camera's own JPEG leaves out of a raw image; 0 for other images.

    JpegCropMargins GetJpegCropMargins() const;
    std::array<int, 4> GetCropMarginsAsArray() const;

    /// The JPEG crop, moved to even positions and cut to an even size.
    Vyk::Rect GetJpegCropAdjustedToEvenValues() const;

    /// Its size after that many halvings.
    Vyk::Size GetJpegCropAtScale(int scale) const;

    // The next two are false and empty for an unknown camera.

    bool GetOutputImageSize(const Vyk::Size& rawSize, Vyk::Size& outputSize) const;
    std::optional<TempTintInfo> GetTempTintFromScales(const std::array<float, 3>& scales) const;

    /// Fills a 16s table of 32768 entries. Throws for an unknown camera and for another table.
    bool GetToneCurveForTemperature(float temperature, Vyk::Lut& lut) const;

    /// Throws for an unknown camera.
    BodyType GetBodyTypeForVignettingLegacy() const;

    std::shared_ptr<const Vyk::Exif> exif;
    const ICameraBody* cameraBody = nullptr;  ///< null for an unknown camera
    ImageKind imageKind = NonRaw;
    std::optional<Vyk::CFAType> cfaType;
    std::optional<Vyk::CFALayout> cfaLayout;
    std::string bodyName;
    bool isUncalibrated = true;
    Vyk::Size imageSize;
    Vyk::Rect jpegCrop;
    float fakeIsoExposureGain = 1;  ///< what the camera did by computation instead of amplification
    std::unique_ptr<ColorInfo> asShotColorInfo;
    std::optional<std::uint32_t> iso;
    std::array<std::uint16_t, 3> linearizationOffsets{};  ///< black levels of red, green and blue
    const IDenoiseRawCameraBody* denoiseRawCameraBody = nullptr;

    // Copied from the camera body.
    std::uint32_t bodyVariant = 0;
    float bodyFactor = 0;
    bool mustBeProperlyLinearized = false;
    bool hasDngGainMapSupport = false;
    const void* bodyTable = nullptr;
    float sensorSaturation = 32767;
    std::uint32_t bodySubtype = 0;

private:
    explicit CameraBodyInfo(const std::shared_ptr<const Vyk::Exif>& exif);
    void CopyFromBody(const ICameraBody& body, const VYKExif& tags);
};
