#pragma once

#include <Vyk/Foundation/Geometry/Point.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Query/WhiteBalanceMode.h>

#include <array>
#include <cstdint>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <utility>

class IDenoiseRawCameraBody;
struct TagDNGParams;

namespace Vyk
{
class Lut;
class Rect;
class Size;
}  // namespace Vyk

/// The white-balance presets that a camera body can offer.
enum class StringPresetID : std::int32_t
{
    AsShot = -2,
    None = -1,
    Daylight = 0,
    Cloudy = 1,
    Tungsten = 2,
    Fluo = 3,
    Flash = 4,
    Shade = 5,
    ManualTemp = 6,
    DaylightFluo = 7,
    DayWhiteFluo = 8,
    WhiteFluo = 9,
    CoolWhiteFluo = 10,
    MercuryLampFluo = 11,
    SodiumLampFluo = 12,
    WarmWhiteFluo = 13,
    Underwater = 14,
    ColorTemperatureEnhancement = 15,
};

struct WhiteBalanceInfo
{
    StringPresetID stringPresetId = StringPresetID::None;
    std::int32_t presetIndex = -1;  ///< among the presets of the body; -1 when it has none of that kind
    float temperature = 0;          ///< kelvin
    float tint = 0;
    std::array<float, 3> lambdaScales{};
};

/// What is known of a camera body, for the raw images that it takes. Bodies never change and live as long as
/// the framework object; any thread may ask them.
///
/// Hosts call the virtual functions by position: never move, insert or remove one.
///
/// Lambda scales are the white-balance multipliers of red, green and blue. A preset index is the position in
/// one of the two preset lists of a body and means nothing to another body. Functions that answer false leave
/// their results unspecified.
class VYK_API ICameraBody
{
public:
    static constexpr float kDefaultThresholdForGreenSmooth = 32.0F;

    virtual ~ICameraBody() = default;

    virtual const char* GetCameraBodyName() const = 0;
    virtual BodyType GetBodyType() const = 0;

    /// The name of the body in calibration modules, when it has no number there.
    virtual std::string GetCafBodyIdentifier() const = 0;
    virtual bool IsBodyType(BodyType body) const = 0;

    /// Whether the body took the image.
    virtual bool IsBodyType(const VYKExif* exif) const = 0;

    /// Black level to subtract before linearisation. Channels: red, green, blue, second green.
    virtual bool GetOffsetLinLut(const VYKExif* exif, unsigned channel, std::uint16_t* offset) const = 0;
    virtual float GetBodyScaleFactor() const = 0;
    virtual bool MustBeProperlyLinearized() const = 0;

    /// A record that only the host knows how to read; null for most bodies.
    virtual const void* GetBodySpecificData() const = 0;
    virtual bool HasBodySpecificData() const = 0;
    virtual bool HasDngGainMapSupport() const = 0;
    virtual bool GetISO(const VYKExif* exif, std::uint32_t* iso) const = 0;

    /// Margins between the raw frame and the camera's own JPEG, for the whole or the halved raw size.
    virtual bool GetJPEGCrop(int* left, int* top, int* right, int* bottom, int width, int height,
                             const VYKExif* exif) const = 0;

    /// Size of the camera's own JPEG.
    virtual bool GetRGBImageSize(const Vyk::Size& rawSize, Vyk::Size& size, const VYKExif* exif) const = 0;

    /// Raw level at which the sensor saturates.
    virtual bool GetSaturationCapteur(const VYKExif* exif, float* saturation) const = 0;

    /// Gain of the image, which depends on its ISO. Set it to 1 first: without an ISO, it may be left alone.
    virtual bool GetCoeffScales(const VYKExif* exif, float* coefficient) const = 0;

    /// Exposure bias that goes with the fidelity rendering.
    virtual bool GetEvbiasToFidelity(float* evBias) const = 0;
    virtual bool GetBodyReferenceNumber(std::uint32_t* number) const = 0;
    virtual int GetBodyVariant() const = 0;

    /// False outside the temperatures and tints that the body knows.
    virtual bool GetWBLambdaScales(const VYKExif* exif, float temperature, float tint,
                                   float (&scales)[3]) const = 0;

    // Every body has two preset lists: the white-balance presets and, with another colour rendering, the
    // fidelity presets.

    virtual int GetWBPresetCount() const = 0;
    virtual std::optional<WhiteBalanceInfo> GetWhiteBalanceInfo(const VYKExif* exif,
                                                                StringPresetID preset) const = 0;
    virtual bool GetWBPresetStringID(int index, StringPresetID* preset, bool fromWBPresets) const = 0;

    /// Index among the fidelity presets.
    virtual bool GetStringID(const StringPresetID& preset, int* index) const = 0;
    virtual bool GetWBLambdaScalesAsShot(const VYKExif* exif, float (&scales)[3]) const = 0;

    virtual int GetColorProfileMatrixCount() const = 0;

    /// The colour matrices before and after the tone curve that render like the camera. With isFidelity, the
    /// second one is the identity.
    virtual bool GetColorProfile2Matrix(float (&beforeToneCurve)[3][3], float (&afterToneCurve)[3][3],
                                        bool* isFidelity, int presetIndex, float temperature, float tint,
                                        const VYKExif* exif) const = 0;

    /// The same for the fidelity rendering, which is true to the colours of the scene.
    virtual bool GetColorProfile2MatrixFidelity(float (&beforeToneCurve)[3][3], float (&afterToneCurve)[3][3],
                                                bool* isFidelity, int presetIndex, float temperature,
                                                float tint, const VYKExif* exif) const = 0;

    /// The matrices before the tone curve at both ends of the body's temperatures.
    virtual bool GetFidelityMatrixBounds(float (&low)[3][3], float (&high)[3][3], int presetIndex, float tint,
                                         const VYKExif* exif) const = 0;

    /// Fills 32,768 values.
    virtual bool GetToneCurve(std::uint16_t* values, float temperature) const = 0;
    virtual bool GetLuminosityLut(const VYKExif* exif, float temperature, Vyk::Lut& lut) const = 0;

    /// Whether colours come from the DNG tags of each image.
    virtual bool UsesDNGColorSpec() const = 0;
    virtual int GetSmallCRFSize() const = 0;

    // Between a preset and its index among the fidelity presets; -1 and None when there is none.

    virtual int PresetIndexFromStringPresetID(const StringPresetID& preset) const = 0;
    virtual StringPresetID StringPresetIDFromPresetIndex(const int& index) const = 0;

    /// The index that the preset has in another body.
    virtual bool WBPresetIdBodyToBody(const ICameraBody* other, const int* index, int* otherIndex) const = 0;

    virtual bool HasBodyOptionA() const = 0;
    virtual bool HasOPBRect() const = 0;
    virtual bool HasBodyOptionB() const = 0;
    virtual bool HasBodyOptionC() const = 0;
    virtual int GetBodyOptionValue() const = 0;

    /// The pixels of the raw frame that no light reaches.
    virtual bool GetOPBRect(Vyk::Rect& rect) const = 0;
    virtual int GetCrossTalkIntensityAuto() const = 0;
    virtual float EvaluateBodyCurve(float x) const = 0;

    /// Adds for each tint that the body knows the ratios red to green and blue to green of its lambda scales.
    virtual bool ApproximateTintScalesForTemperature(
        float temperature, std::map<int, std::pair<float, float>>& scales) const = 0;
    virtual float GetSensorHeightMM() const = 0;
    virtual float GetSensorWidthMM() const = 0;

    /// The body's own noise model; null when it has none.
    virtual const IDenoiseRawCameraBody* GetDenoiseRawCameraBody() const = 0;
    virtual TagDNGParams GetDNGParams(BodyType body) const = 0;

    /// The white balance that the camera used.
    std::optional<WhiteBalanceInfo> GetWBAsShot(const VYKExif& exif) const;

    /// From the raw frame to the camera's own JPEG.
    bool GetProjectionToJPG(Vyk::Point2D_T<float> point, Vyk::Size rawSize, const VYKExif& exif,
                            Vyk::Point2D_T<float>& projected) const;

    /// The temperature and tint that need the lambda scales.
    bool FindTempTintFromScales(const VYKExif& exif, const std::array<float, 3>& scales, float& temperature,
                                float& tint) const;

    /// The temperature and tint that make a raw colour neutral; 1 is half of the 16-bit range.
    bool FindTempTintFromGreyColorNorm(const VYKExif& exif, const float (&grey)[3], float& temperature,
                                       float& tint) const;

    /// The factor that brings the body's lambda scales to the level of the camera's.
    std::optional<float> FindExposureCompensationScaleAsShot(const VYKExif& exif,
                                                             const std::array<float, 3>& scales,
                                                             float temperature, float tint) const;

    // Names of modes and presets; a number without a name gives an empty text.

    static std::string StringPresetIDToString(StringPresetID preset);
    static StringPresetID StringToStringPresetID(const std::string& name);
    static std::string WBModeToString(WBMode mode);
    static std::optional<WBMode> StringToWBMode(const std::string& name);

    /// The preset that renders a mode: ManualTemp for those without one of their own.
    static StringPresetID WBMode_to_StringPresetID(const WBMode& mode);

    /// The names of all modes and presets.
    static std::set<std::string> GetWhiteBalancePresetIdentifiers();
};
