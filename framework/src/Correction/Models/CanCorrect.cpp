/*
 * Asks a calibration whether it accepts an image, device, shooting mode or version. Each question
 * evaluates one fixed function of the common model; AnswerOf turns its number into a status, and
 * each public check then narrows that status to the answers it may give. A missing function or an
 * invalid number counts as a refusal. The overloads that take an image first read its parameters
 * through ImageParameters and then ask the same question.
 */
#include <Vyk/Correction/Models/CanCorrect.h>
#include <Vyk/Correction/Models/CommonModelQueries.h>

#include "Correction/Models/ImageParameters.h"
#include "Correction/ToInteger.h"
#include "Foundation/Log/FrameworkLog.h"

namespace
{

constexpr int kCanCorrect = -1001;
constexpr int kRightDevice = -1002;
constexpr int kCorrectMode = -1003;
constexpr int kRightVersion = -1004;

/// CCS_NO when the function fails or gives a value that is no status.
CanCorrectStatus AnswerOf(int functionId, const CalDataStore* store, const GlobalParamEvaluator* evaluator)
{
    float value = 0;
    if (!GetCommonModelConstant(functionId, store, evaluator, value))
    {
        Vyk::LogWarningFmt("The calibration refuses the image: its function {} is missing or has no value",
                           functionId);
        return CCS_NO;
    }
    const int whole = ToInteger(value);
    // The function's number is an offset from CCS_NO, so 0 means CCS_NO itself. Fractions such as
    // 0.5 and NaN differ from their integer form and are refused, as are offsets outside the
    // enum's range.
    if (static_cast<float>(whole) != value || whole < CCS_FB1_NOK - CCS_NO || whole > CCS_MAYBE - CCS_NO)
        return CCS_NO;
    return static_cast<CanCorrectStatus>(CCS_NO + whole);
}

bool IsConsent(CanCorrectStatus status) { return status == CCS_YES || status == CCS_MAYBE; }

// For the checks that give no reason: a specific refusal is reduced to CCS_NO.
CanCorrectStatus ConsentOrNo(CanCorrectStatus status) { return IsConsent(status) ? status : CCS_NO; }

}  // namespace

const char* GetCanCorrectStatusName(CanCorrectStatus status)
{
    switch (status)
    {
        case CCS_FB1_NOK: return "CCS_FB1_NOK";
        case CCS_FB1_NO_MAKERNOTE: return "CCS_FB1_NO_MAKERNOTE";
        case CCS_FB1_WRONG_OPTIC: return "CCS_FB1_WRONG_OPTIC";
        case CCS_FB1_WRONG_BODY: return "CCS_FB1_WRONG_BODY";
        case CCS_UNSUPPORTED_CONTRASTVALUE: return "CCS_UNSUPPORTED_CONTRASTVALUE";
        case CCS_UNSUPPORTED_SHARPENVALUE: return "CCS_UNSUPPORTED_SHARPENVALUE";
        case CCS_UNSUPPORTED_FOCUSVALUE: return "CCS_UNSUPPORTED_FOCUSVALUE";
        case CCS_UNSUPPORTED_ISOVALUE: return "CCS_UNSUPPORTED_ISOVALUE";
        case CCS_UNSUPPORTED_APERTUREVALUE: return "CCS_UNSUPPORTED_APERTUREVALUE";
        case CCS_UNSUPPORTED_FOCALVALUE: return "CCS_UNSUPPORTED_FOCALVALUE";
        case CCS_UNSUPPORTED_PARAMETERVALUE: return "CCS_UNSUPPORTED_PARAMETERVALUE";
        case CCS_UNSUPPORTED_COLORMODE: return "CCS_UNSUPPORTED_COLORMODE";
        case CCS_UNSUPPORTED_COLORSPACE: return "CCS_UNSUPPORTED_COLORSPACE";
        case CCS_MODIFIED_PHOTOSHOP: return "CCS_MODIFIED_PHOTOSHOP";
        case CCS_UNSUPPORTED_MODE: return "CCS_UNSUPPORTED_MODE";
        case CCS_UNSUPPORTED_ROTATION: return "CCS_UNSUPPORTED_ROTATION";
        case CCS_UNSUPPORTED_RESOLUTION: return "CCS_UNSUPPORTED_RESOLUTION";
        case CCS_NO_EXIF: return "CCS_NO_EXIF";
        case CCS_MODIFIED_OTHER: return "CCS_MODIFIED_OTHER";
        case CCS_IMAGE_ALREADY_CORRECTED: return "CCS_IMAGE_ALREADY_CORRECTED";
        case CCS_NO: return "CCS_NO";
        case CCS_YES: return "CCS_YES";
        case CCS_MAYBE: return "CCS_MAYBE";
    }
    // The switch has no default, so a number that is no enumerator ends up here.
    return "<unknown>";
}

CanCorrectStatus CanCorrect(const CalDataStore* store, const CorUserPref*,
                            const GlobalParamEvaluator* evaluator)
{
    return ConsentOrNo(AnswerOf(kCanCorrect, store, evaluator));
}

CanCorrectStatus IsItTheRightVersion(const CalDataStore* store, const GlobalParamEvaluator* evaluator)
{
    return ConsentOrNo(AnswerOf(kRightVersion, store, evaluator));
}

CanCorrectStatus IsItTheRightDevice(const CalDataStore* store, const GlobalParamEvaluator* evaluator)
{
    const CanCorrectStatus status = AnswerOf(kRightDevice, store, evaluator);
    // Relies on the order of the enum: statuses up to CCS_FB1_WRONG_BODY are device reasons and
    // pass unchanged. Other refusals become CCS_FB1_NOK.
    return IsConsent(status) || status <= CCS_FB1_WRONG_BODY ? status : CCS_FB1_NOK;
}

CanCorrectStatus IsTheImageInACorrectMode(const CalDataStore* store, const GlobalParamEvaluator* evaluator)
{
    const CanCorrectStatus status = AnswerOf(kCorrectMode, store, evaluator);
    // Also depends on the enum's order. The upper bound is CCS_YES, not the CCS_MAYBE that
    // AnswerOf accepts, so a maybe becomes CCS_NO here.
    return status >= CCS_UNSUPPORTED_CONTRASTVALUE && status <= CCS_YES ? status : CCS_NO;
}

CanCorrectStatus IsItTheRightDevice(const CalDataStore* store, const VYKImageBase* image)
{
    // The temporary parameters live until the full expression ends, so the plain pointer stays
    // valid throughout the call. Without a store or an image the pointer is null.
    return IsItTheRightDevice(store, ImageParameters(store, image).get());
}

CanCorrectStatus IsTheImageInACorrectMode(const CalDataStore* store, const VYKImageBase* image)
{
    return IsTheImageInACorrectMode(store, ImageParameters(store, image).get());
}
