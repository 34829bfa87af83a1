#pragma once

#include <Vyk/Core/Calibration/CalibrationModule.h>

#include <cstdint>
#include <memory>
#include <optional>

namespace Vyk
{

enum class ProfileCorrection : std::int32_t
{
    Blur = 0,
    Vignetting = 1,
    DistortionAndChromaticAberration = 2,
};

/// The models of a module for one image, with the focal length and focus distance that the user may choose
/// where the metadata leaves them open. For one thread at a time.
class VYK_API CalibrationModuleContext
{
public:
    /// Hosts ask CalibrationModule::CreateContext, which also calls Init.
    CalibrationModuleContext(const CalibrationModule& module, const Exif& exif);
    ~CalibrationModuleContext();
    bool Init(vykCorrection::ModuleData* data, unsigned int width, unsigned int height,
              ImageOrientation orientation);

    const CalibrationModule& GetProfile() const { return *m_profile; }

    /// Belongs to the context; null when the module does not correct this.
    CompositeModel* GetModuleData(ProfileCorrection correction) const;

    /// Hands what SetFocal and SetFocus stored to the models, for the functions that are created from now on.
    void Update();

    // The setters keep the value within its range.

    float GetDefaultFocal() const;
    float GetFocal() const;
    float GetMinFocal() const { return GetFocalLimits().min; }
    float GetMaxFocal() const { return GetFocalLimits().max; }
    void SetFocal(float focal);
    bool IsFocalAmbiguous() const;

    float GetFocus() const;
    float GetMinFocus() const { return GetFocusLimits().min; }
    float GetMaxFocus() const { return GetFocusLimits().max; }
    void SetFocus(float focus);
    bool IsFocusAmbiguous() const;

    /// True keeps the range of focal lengths as it is now; otherwise it follows the chosen focal length.
    void SetPreviousFocalAmbiguity(bool frozen);
    bool GetPreviousFocalAmbiguity() const { return m_frozenFocalLimits.has_value(); }

private:
    struct Limits
    {
        float min = 0;
        float max = 0;

        float Clamp(float value) const;
    };

    Limits GetFocalLimits() const;
    Limits GetFocusLimits() const;

    /// Null, after a failed assertion, before Init.
    vykCorrection::ModuleContext* GetContext(const char* operation) const;
    vykCorrection::ExtraData* GetExtraData() const;

    Ref<const CalibrationModule> m_profile;
    std::unique_ptr<Exif> m_exif;
    vykCorrection::OwnedContext m_context;
    std::optional<Limits> m_frozenFocalLimits;
    bool m_focalWasSet = false;
};

}  // namespace Vyk
