/*
 * Ties one calibration profile to one image and lets the focal length and focus distance of the
 * shot be adjusted. The Exif data is copied, so changes stay inside this object. Init builds the
 * correction context from that copy and must succeed before the calls that go through GetContext.
 * SetFocal changes only the copy and reaches the context with the next Update, whereas SetFocus
 * writes straight into the context's extra data.
 */
#include <Vyk/Core/Calibration/CalibrationModuleContext.h>
#include <Vyk/Correction/ExtraData.h>
#include <Vyk/Foundation/Errors/Assertion.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Exif/Exif.h>

#include "Foundation/Log/FrameworkLog.h"

#include <algorithm>

namespace Vyk
{

using vykCorrection::ExtraData;

/// Not std::clamp: a module may give the ends in the wrong order.
float CalibrationModuleContext::Limits::Clamp(float value) const
{
    // With the ends swapped the result is max: for min 10, max 5 and value 7, the inner call gives
    // 10 and the outer one 5.
    return std::min(max, std::max(min, value));
}

CalibrationModuleContext::CalibrationModuleContext(const CalibrationModule& module, const Exif& exif)
    : m_profile(&module), m_exif(std::make_unique<Exif>(exif))
{
}

CalibrationModuleContext::~CalibrationModuleContext() = default;

bool CalibrationModuleContext::Init(vykCorrection::ModuleData* data, unsigned int width, unsigned int height,
                                    ImageOrientation orientation)
{
    // A failed creation leaves m_context null, so a context from an earlier Init is gone as well.
    m_context.reset(vykCorrection::CreateContext(data, *m_exif->GetInternalExif(), static_cast<int>(width),
                                                 static_cast<int>(height), orientation));
    return m_context || FailFmt("failed to create profile context ({}x{})", width, height);
}

vykCorrection::ModuleContext* CalibrationModuleContext::GetContext(const char* operation) const
{
    if (!m_context)
        AssertionHandler::CurrentAssertionHandler().Handle(
            Assertion(std::string("Vyk::CalibrationModuleContext::") + operation, __FILE__, __LINE__,
                      "m_context", "context not initalized"));
    return m_context.get();
}

CompositeModel* CalibrationModuleContext::GetModuleData(ProfileCorrection correction) const
{
    return vykCorrection::GetModuleData(GetContext(__func__), static_cast<int>(correction));
}

ExtraData* CalibrationModuleContext::GetExtraData() const
{
    return vykCorrection::GetExtraData(GetContext(__func__));
}

void CalibrationModuleContext::Update()
{
    vykCorrection::ModuleContext* const context = GetContext(__func__);
    if (m_focalWasSet) vykCorrection::SetFocalLength(context, GetFocal());
    vykCorrection::Recollect(context);
}

float CalibrationModuleContext::GetDefaultFocal() const
{
    Limits limits;
    return m_profile->GetFocalLength(*m_exif, limits.min, limits.max);
}

float CalibrationModuleContext::GetFocal() const
{
    return m_exif->GetValue(Exif::kMetaDataFocalLengthKey).As<float>();
}

// A limit of 0 is replaced by the focal length that the profile reports: 50 with limits 24 and 0
// gives 24 to 50, and 50 with two zeros pins SetFocal to 50.
CalibrationModuleContext::Limits CalibrationModuleContext::GetFocalLimits() const
{
    if (m_frozenFocalLimits) return *m_frozenFocalLimits;
    float min = 0, max = 0;
    const float focal = m_profile->GetFocalLength(*m_exif, min, max);
    return {min != 0 ? min : focal, max != 0 ? max : focal};
}

void CalibrationModuleContext::SetFocal(float focal)
{
    m_exif->SetValue(Exif::kMetaDataFocalLengthKey, GetFocalLimits().Clamp(focal));
    m_focalWasSet = true;
}

bool CalibrationModuleContext::IsFocalAmbiguous() const
{
    return m_frozenFocalLimits || m_profile->IsFocalAmbiguous(*m_exif);
}

void CalibrationModuleContext::SetPreviousFocalAmbiguity(bool frozen)
{
    // GetFocalLimits returns limits that are already frozen, so freezing twice keeps the first
    // pair, even if SetFocal has changed the Exif data in between.
    m_frozenFocalLimits = frozen ? std::optional(GetFocalLimits()) : std::nullopt;
}

float CalibrationModuleContext::GetFocus() const
{
    vykFoundation::Property focus;
    if (const ExtraData* const data = GetExtraData())
        data->GetProperty(std::to_string(ExtraData::kFocusDistance), focus);
    return focus.number;
}

CalibrationModuleContext::Limits CalibrationModuleContext::GetFocusLimits() const
{
    // GetFocusRange must supply at least one value when it returns true, as front and back need
    // one.
    if (std::vector<float> range; m_profile->GetFocusRange(*m_exif, range))
        return {range.front(), range.back()};
    const float focus = m_profile->GetFocus(*m_exif);
    return {focus, focus};
}

void CalibrationModuleContext::SetFocus(float focus)
{
    if (ExtraData* const data = GetExtraData())
        data->SetProperty(ExtraData::kFocusDistance, GetFocusLimits().Clamp(focus));
}

bool CalibrationModuleContext::IsFocusAmbiguous() const { return m_profile->IsFocusUnknown(*m_exif); }

}  // namespace Vyk
