/*
 * Collects the matrices and the tone curve of an image, with their inverses, from a temporary
 * ColorDataBase. Init clears first and sets isInitialized_ last, so a failure at any step leaves
 * the object marked as not initialized.
 */
#include <Vyk/Cameras/Color/ColorDataBase.h>
#include <Vyk/Cameras/Color/ColorRenderingData.h>
#include <Vyk/Foundation/Math/MatrixOperations.h>

#include "Foundation/Log/FrameworkLog.h"

bool ColorRenderingData::Init(const VYKExif& exif)
{
    const auto fail = [](const char* why) { return Vyk::FailFmt("{}: {}", "ColorRenderingData::Init", why); };
    Clear();
    ColorDataBase colors;
    if (!colors.Init(&exif, nullptr)) return fail("failed to initialize color data.");
    bool isFidelity = false;
    if (!colors.GetColorMatrices(beforeToneCurve_, afterToneCurve_, isFidelity))
        return fail("can't get M1 and M2 color matrix.");
    // Both matrices must be invertible, even in a fidelity rendering, unlike in
    // ColorDataBase::GetColorMatrixInverse.
    if (!Vyk::InverseMatrix3x3(beforeToneCurve_, beforeToneCurveInverse_) ||
        !Vyk::InverseMatrix3x3(afterToneCurve_, afterToneCurveInverse_))
        return fail("can't get inverse M1 and inverse M2 color matrix.");

    const Vyk::Lut empty(Vyk::kSampleType16s, Vyk::kLutSize16s, Vyk::Lut::kLutInitNone);
    Vyk::Lut curve = empty;
    if (!colors.GetToneCurve(curve)) return fail("can't get tone curve.");
    toneCurve_ = std::move(curve);
    // The table was moved away, so it needs its type and size back before it can be filled again.
    curve = empty;
    if (!colors.GetToneCurveInverseNoRegularization(curve)) return fail("can't get inverse tone curve.");
    toneCurveInverse_ = std::move(curve);
    isInitialized_ = true;
    return true;
}

void ColorRenderingData::Clear()
{
    isInitialized_ = false;
    toneCurve_ = {};
    toneCurveInverse_ = {};
}
