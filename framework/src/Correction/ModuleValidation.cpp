/*
 * Decides whether a module may be applied to an image. Validate evaluates the module's parameters
 * for the image, asks the model for a status, and lets IsAcceptable overrule some refusals by
 * looking at the image's tags.
 */
#include <Vyk/Correction/Models/CanCorrect.h>
#include <Vyk/Metadata/DNG/DngImageKind.h>
#include <Vyk/Metadata/DNG/DngPropertyId.h>
#include <Vyk/Metadata/Exif/ExifStore.h>

#include "Correction/ModuleData.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Exif/TagPaths.h"

namespace vykCorrection
{

namespace
{

/// Some objections of a module do not hold for raw files.
bool IsAcceptable(CanCorrectStatus status, const VYKExif& exif)
{
    // The Photoshop and already corrected objections are dropped only for the matching kind of
    // DNG, the resolution one only if the crop margins tag is present. A status not listed here
    // refuses the image.
    switch (status)
    {
        case CCS_YES:
        case CCS_MODIFIED_OTHER: return true;
        case CCS_MODIFIED_PHOTOSHOP: return IsDngImage(Vyk::DngPropertyID(exif));
        case CCS_IMAGE_ALREADY_CORRECTED: return IsLinearDngImage(Vyk::DngPropertyID(exif));
        case CCS_UNSUPPORTED_RESOLUTION: return exif.HasTag(Tags::kVykCropMargins);
        default: return false;
    }
}

}  // namespace

bool Validate(const ModuleData* module, const VYKExif& exif, int width, int height)
{
    if (!module) return false;
    // The constructor collects all parameter values, so the evaluator is ready for the check
    // below.
    const GlobalParamEvaluator evaluator(DescribeImage(exif, width, height), module->Naming());
    const CanCorrectStatus status = IsTheImageInACorrectMode(module->store.get(), &evaluator);
    // The failure branch runs only for a status that was not accepted.
    return IsAcceptable(status, exif) ||
           Vyk::FailFmt("FB2 check failed: {}", GetCanCorrectStatusName(status));
}

}  // namespace vykCorrection
