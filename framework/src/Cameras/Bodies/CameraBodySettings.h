#pragma once

#include <Vyk/Cameras/ICameraBody.h>
#include <Vyk/Foundation/Geometry/Point.h>
#include <Vyk/Foundation/Geometry/Rect.h>

#include "Cameras/Bodies/PresetLights.h"

#include <algorithm>
#include <cstdint>
#include <optional>
#include <span>

/// What a JPEG of the camera leaves out of the raw frame, in pixels.
struct CropMargins
{
    int left = 0;
    int top = 0;
    int right = 0;
    int bottom = 0;
};

struct IsoStep
{
    std::uint32_t iso = 0;
    float value = 0;
};

/// What a body writes for an image without an ISO speed while it says that it has no answer.
struct Guess
{
    float value = 0;
};

/// For an image without an ISO speed, a body is content with what its caller has set.
struct Unchanged
{
};

/// A value that changes with the ISO speed.
class IsoSteps
{
public:
    /// Has no value.
    constexpr IsoSteps() = default;

    constexpr IsoSteps(float value) : IsoSteps({}, value, value) {}

    /// Each step gives the value for the speeds up to its own. Without a value for images whose ISO speed is
    /// not known, there is none for them.
    constexpr IsoSteps(std::span<const IsoStep> steps, float above, std::optional<float> withoutIso)
        : steps_(steps), above_(above), withoutIso_(withoutIso), needsIso_(!withoutIso)
    {
    }

    constexpr IsoSteps(std::span<const IsoStep> steps, float above, Guess withoutIso)
        : steps_(steps), above_(above), withoutIso_(withoutIso.value), needsIso_(true)
    {
    }

    constexpr IsoSteps(std::span<const IsoStep> steps, float above, Unchanged) : steps_(steps), above_(above)
    {
    }

    constexpr bool IsEmpty() const { return !above_; }

    constexpr std::optional<float> At(std::optional<std::uint32_t> iso) const
    {
        if (!iso) return withoutIso_;
        const auto step = std::ranges::lower_bound(steps_, *iso, {}, &IsoStep::iso);
        return step != steps_.end() ? step->value : above_;
    }

    /// Leaves the result alone where there is no value; false when the ISO speed is needed and not known.
    template <class T>
    constexpr bool Get(std::optional<std::uint32_t> iso, T& result) const
    {
        if (const auto value = At(iso)) result = static_cast<T>(*value);
        return iso || !needsIso_;
    }

private:
    std::span<const IsoStep> steps_;
    std::optional<float> above_;
    std::optional<float> withoutIso_;
    bool needsIso_ = false;
};

/// The margins for a size that a camera can be set to.
struct SizeCrop
{
    int width = 0;
    int height = 0;
    CropMargins margins;
};

/// A white balance that the camera can be set to.
struct CameraPreset
{
    StringPresetID id = StringPresetID::None;
    float temperature = 0;  ///< kelvin
    float tint = 0;
};

inline constexpr CameraPreset kUsualPresets[] = {
    {StringPresetID::Daylight, 5200},       {StringPresetID::Cloudy, 6000}, {StringPresetID::Tungsten, 2850},
    {StringPresetID::Fluo, 4000},           {StringPresetID::Flash, 6100},  {StringPresetID::Shade, 7000},
    {StringPresetID::Underwater, 15000, 50}};

/// How colours change from those of tungsten to those of daylight.
struct ColorTransition
{
    float low = 3425;              ///< kelvin: tungsten up to here
    float high = 4600;             ///< daylight from here on
    int presetsWithOwnColors = 0;  ///< that many at the start of the list
    std::span<const PresetLight> lights = kLampsAsTungsten;
};

inline constexpr ColorTransition kAlwaysDaylight{0, 0, 0, {}};

/// In kelvin.
struct TemperatureRange
{
    float low = 0;
    float high = 0;
};

/// Reads the white-balance multipliers that the image was taken with.
using ScalesRule = bool (*)(const ICameraBody& body, const VYKExif& exif, float (&scales)[3]);

/// Corrects the black level of a channel; false when the image lacks what that takes.
using BlackLevelRule = bool (*)(const VYKExif& exif, unsigned channel, std::uint16_t& level);

/// Corrects the gain of the ISO speed by what else the image records; false when no gain results.
using CoefficientRule = bool (*)(const VYKExif& exif, float& coefficient);

/// For lack of a table. Always true.
bool UseNoGain(float& coefficient);

/// The temperature that an image gets the colours of; none without the tags that it takes.
using TemperatureRule = std::optional<float> (*)(const ICameraBody& body, const VYKExif& exif);

/// What a camera body is like, apart from its colours. The defaults are those of most bodies.
struct CameraBodySettings
{
    BodyType type = UnknownOrUndefined;
    const char* name = "";

    std::span<const CameraPreset> presets = kUsualPresets;
    std::span<const CameraPreset> fidelityPresets = presets;  ///< the same ones, perhaps for other light

    /// Without them, the presets alone decide; those of a built-in body then have one matrix.
    std::optional<ColorTransition> colors = ColorTransition{};
    ColorTransition fidelityColors = colors.value_or(ColorTransition{});
    bool hasOneColorMatrix = !colors;            ///< none follows the tone curve
    TemperatureRule colorTemperature = nullptr;  ///< in place of that of the white balance

    std::optional<TemperatureRange> daylightToShade{};  ///< for a body with a third pair of matrices
    std::optional<std::uint32_t> mildColorsFromIso{};   ///< they show less of the noise
    std::optional<TemperatureRange> twoToneCurves{};    ///< from that of tungsten to that of daylight

    CropMargins jpegCrop{};
    std::span<const SizeCrop> cropsBySize{};
    enum
    {
        BeforeSizes,
        AfterSizes,
        Ignored,
    } recordedCrop = BeforeSizes;  ///< when the crop that an image records counts

    std::optional<IsoSteps> blackLevel = std::nullopt;  ///< for bodies whose images do not record it
    BlackLevelRule blackLevelRule = nullptr;
    const char* blackLevelError = nullptr;  ///< logged when the rule gets no level to correct
    IsoSteps saturation = 32767;            ///< raw level, on the scale of 15 bits
    IsoSteps coefficient{};                 ///< gain that the camera leaves to whoever develops the image
    CoefficientRule coefficientRule = nullptr;
    ScalesRule scalesAsShot = nullptr;  ///< for bodies that record them in their own way
    float evBiasToFidelity = 0;
    std::uint32_t referenceNumber = 0;
    int variant = 0;
    bool mustBeProperlyLinearized = false;
    const void* specificData = nullptr;
    bool hasDngGainMapSupport = false;
    float scaleFactor = 1;
    int smallCrfSize = 3;
    bool hasBodyOptions = false;
    int bodyOptionValue = 0;
    std::span<const Vyk::Point2D_T<float>> bodyCurve{};  ///< in place of that of most bodies
    int crossTalkIntensity = 30;
    Vyk::Rect opticalBlack{};  ///< pixels that no light reaches
};

/// A body that differs from another one only in its name.
constexpr CameraBodySettings SameAs(CameraBodySettings settings, BodyType type, const char* name)
{
    settings.type = type;
    settings.name = name;
    return settings;
}

/// A body that differs only in the gain of its ISO speeds, or also in how an image corrects it.
constexpr CameraBodySettings WithGain(CameraBodySettings settings, const IsoSteps& gain,
                                      CoefficientRule rule = nullptr)
{
    settings.coefficient = gain;
    if (rule) settings.coefficientRule = rule;
    return settings;
}
