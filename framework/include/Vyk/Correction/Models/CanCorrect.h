#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstdint>

class CalDataStore;
class CorUserPref;
class GlobalParamEvaluator;
class VYKImageBase;

/// The answer of a store's function, less 100000.
enum CanCorrectStatus : std::int32_t
{
    CCS_FB1_NOK = -100023,
    CCS_FB1_NO_MAKERNOTE = -100022,
    CCS_FB1_WRONG_OPTIC = -100021,
    CCS_FB1_WRONG_BODY = -100020,
    CCS_UNSUPPORTED_CONTRASTVALUE = -100016,
    CCS_UNSUPPORTED_SHARPENVALUE = -100015,
    CCS_UNSUPPORTED_FOCUSVALUE = -100014,
    CCS_UNSUPPORTED_ISOVALUE = -100013,
    CCS_UNSUPPORTED_APERTUREVALUE = -100012,
    CCS_UNSUPPORTED_FOCALVALUE = -100011,
    CCS_UNSUPPORTED_PARAMETERVALUE = -100010,
    CCS_UNSUPPORTED_COLORMODE = -100009,
    CCS_UNSUPPORTED_COLORSPACE = -100008,
    CCS_MODIFIED_PHOTOSHOP = -100007,
    CCS_UNSUPPORTED_MODE = -100006,
    CCS_UNSUPPORTED_ROTATION = -100005,
    CCS_UNSUPPORTED_RESOLUTION = -100004,
    CCS_NO_EXIF = -100003,
    CCS_MODIFIED_OTHER = -100002,
    CCS_IMAGE_ALREADY_CORRECTED = -100001,
    CCS_NO = -100000,
    CCS_YES = -99999,
    CCS_MAYBE = -99998,
};

/// "<unknown>" for a value without a name.
VYK_API const char* GetCanCorrectStatusName(CanCorrectStatus status);

// A store decides itself whether it applies to an image. A function that is missing, fails or gives a value
// that its test does not know is a refusal. Nothing here changes the store or throws.

/// Yes, maybe or no. The preferences do not count.
VYK_API CanCorrectStatus CanCorrect(const CalDataStore* store, const CorUserPref* preferences,
                                    const GlobalParamEvaluator* evaluator);

/// Yes, maybe or no.
VYK_API CanCorrectStatus IsItTheRightVersion(const CalDataStore* store,
                                             const GlobalParamEvaluator* evaluator);

/// Whether body and lens are the calibrated ones: yes, maybe or one of the FB1 values.
VYK_API CanCorrectStatus IsItTheRightDevice(const CalDataStore* store, const GlobalParamEvaluator* evaluator);
VYK_API CanCorrectStatus IsItTheRightDevice(const CalDataStore* store, const VYKImageBase* image);

/// Yes, no, or what is wrong with the image.
VYK_API CanCorrectStatus IsTheImageInACorrectMode(const CalDataStore* store,
                                                  const GlobalParamEvaluator* evaluator);
VYK_API CanCorrectStatus IsTheImageInACorrectMode(const CalDataStore* store, const VYKImageBase* image);
