/*
 * Answers colour questions about one image, such as its white-balance scales, colour matrices and
 * tone curve, with the help of its camera body. Init has to succeed first; it finds the body and
 * stores the white balance as shot. SetWBUser can then replace the user white balance, which
 * steers the later queries for matrices and curves. Failure is reported by returning false, except
 * in GetEvBiasToFidelityAndFidelityMatrix_throws.
 */
#include <Vyk/Cameras/Color/ColorDataBase.h>
#include <Vyk/Cameras/CorrectionException.h>
#include <Vyk/Color/Luts/Lut.h>
#include <Vyk/Color/Luts/ToneCurveAnalysis.h>
#include <Vyk/Core/Pixels/PixelDataChecks.h>
#include <Vyk/Foundation/Math/MatrixOperations.h>

#include "Cameras/FindCameraBody.h"
#include "Foundation/Errors/Checks.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"

#include <algorithm>

namespace Vyk
{

CorrectionException::~CorrectionException() = default;

}  // namespace Vyk

bool ColorDataBase::Init(const VYKExif* exif, const ICameraBody* body)
{
    if (isInitialized_ || !exif) return false;
    // Only the pointer is kept, also when the call comes through the overload with a shared info,
    // so the Exif data must outlive this object.
    exif_ = exif;
    body_ = body ? body : Vyk::FindCameraBody(*exif);
    if (!body_) return false;

    const auto whiteBalance = body_->GetWBAsShot(*exif);
    if (!whiteBalance)
        return Vyk::FailFmt("{}::{} Error getting whiteBalance AsShot", VYK_FUNCTION, __LINE__);
    asShot_ = *whiteBalance;
    user_ = asShot_;
    // Set last, so Init can be called again after a failure, whereas after a success another call
    // returns false.
    isInitialized_ = true;
    return true;
}

bool ColorDataBase::Init(std::shared_ptr<const VykCorrectionMetaDataInfo> info)
{
    return info && Init(info->exif, nullptr);
}

bool ColorDataBase::SetWBUser(const VYKExif& exif, StringPresetID preset, float temperature, float tint)
{
    if (!body_) return Vyk::FailFmt("{} called with NULL camera body.", VYK_FUNCTION);
    // Keeps the exposure that the scales of the camera give.
    const auto level = body_->FindExposureCompensationScaleAsShot(*exif_, asShot_.lambdaScales,
                                                                  asShot_.temperature, asShot_.tint);
    if (!level) return Vyk::FailFmt("{}::{} Error getting exposureCompensationScale", VYK_FUNCTION, __LINE__);
    float scales[3];
    if (!body_->GetWBLambdaScales(&exif, temperature, tint, scales))
        return Vyk::FailFmt("{}:{}: Could not get WB scales for temp/tint {}/{}", VYK_FUNCTION, __LINE__,
                            temperature, tint);
    // Reached only when both lookups have succeeded, so a failed call leaves the earlier user
    // white balance in place. With a level of 0.5, scales of 2, 1 and 1.5 become 1, 0.5 and 0.75.
    user_ = {preset, body_->PresetIndexFromStringPresetID(preset), temperature, tint, {}};
    std::ranges::transform(scales, user_.lambdaScales.begin(), [&](float scale) { return scale * *level; });
    return true;
}

bool ColorDataBase::GetWBScales(float (&scales)[3]) const
{
    if (!body_) return false;
    // The floor keeps zero and negative scales from callers: 0 becomes 0.001. GetCustomWBScales
    // returns the scales without it.
    std::ranges::transform(user_.lambdaScales, scales, [](float scale) { return std::max(scale, 0.001F); });
    return true;
}

bool ColorDataBase::GetCustomWBScales(float* scales) const
{
    if (scales)
        std::ranges::copy(user_.lambdaScales, scales);
    else
        Vyk::LogErrorFmt("{}: Bad input pointer", VYK_FUNCTION);
    return scales != nullptr;
}

bool ColorDataBase::GetColorMatrices(float (&beforeToneCurve)[3][3], float (&afterToneCurve)[3][3],
                                     bool& isFidelity) const
{
    return body_ && body_->GetColorProfile2Matrix(beforeToneCurve, afterToneCurve, &isFidelity,
                                                  user_.presetIndex, user_.temperature, user_.tint, exif_);
}

bool ColorDataBase::GetColorMatrixInverse(float (&beforeToneCurve)[3][3], float (&afterToneCurve)[3][3],
                                          bool& isFidelity) const
{
    // Both matrices are inverted in place. In a fidelity rendering the second one stays as the
    // body returned it, and after a failure the arrays may hold a mix of inverted and plain
    // values.
    return GetColorMatrices(beforeToneCurve, afterToneCurve, isFidelity) &&
           Vyk::InverseMatrix3x3(beforeToneCurve, beforeToneCurve) &&
           (isFidelity || Vyk::InverseMatrix3x3(afterToneCurve, afterToneCurve));
}

bool ColorDataBase::GetFidelityMatrix(float (&matrix)[3][3]) const
{
    float afterToneCurve[3][3];
    bool isFidelity = false;
    return body_ &&
           body_->GetColorProfile2MatrixFidelity(matrix, afterToneCurve, &isFidelity, user_.presetIndex,
                                                 user_.temperature, user_.tint, exif_);
}

std::tuple<float, Matrix33<float>> ColorDataBase::GetEvBiasToFidelityAndFidelityMatrix_throws() const
{
    float evBiasToFidelity = 0;
    float fidelityMatrix[3][3];
    VYK_CONDITION(GetCameraBody() && "raw file should know its camera body");
    VYK_CONDITION(GetCameraBody()->GetEvbiasToFidelity(&evBiasToFidelity));
    VYK_CONDITION(GetFidelityMatrix(fidelityMatrix));
    Matrix33<float> matrix;
    std::copy_n(&fidelityMatrix[0][0], matrix.values.size(), matrix.values.begin());
    // A fidelity matrix must keep grey neutral; one that does not is refused here and never
    // reaches the caller.
    if (!Vyk::CheckMatrixPreservesGray(matrix)) throw Vyk::CorrectionException("Malformed fidelity matrix");
    return {evBiasToFidelity, matrix};
}

bool ColorDataBase::GetFakeIsoGain(float* gain) const
{
    if (!body_ || !gain) return false;
    *gain = 1;
    // The gain already holds the neutral 1 at this point, which stands unless the body writes
    // another value.
    return body_->GetCoeffScales(exif_, gain);
}

bool ColorDataBase::GetToneCurve(Vyk::Lut& lut) const
{
    // Type and size are checked before the cast, because the body gets a bare pointer without a
    // length. Signed and unsigned 16-bit samples take the same room.
    return body_ && lut.Type() == Vyk::kSampleType16s && lut.Size() == Vyk::kLutSize16s &&
           body_->GetToneCurve(static_cast<std::uint16_t*>(lut.Buffer()), user_.temperature);
}

bool ColorDataBase::GetToneCurveInverseNoRegularization(Vyk::Lut& lut) const
{
    if (!body_) return Vyk::FailFmt("{}:: No camera body, cannot get inverse tone curve", VYK_FUNCTION);
    Vyk::Lut curve(Vyk::kSampleType16s, Vyk::kLutSize16s, Vyk::Lut::kLutInitNone);
    if (!GetToneCurve(curve)) return Vyk::FailFmt("{}:: Error while getting color profile lut", VYK_FUNCTION);
    // The inversion works on a growing curve, and lut must be as long as the forward table.
    return lut.Size() == curve.Size() && Vyk::InverseGrowingLUT(curve, lut);
}
