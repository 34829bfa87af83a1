#pragma once

#include <Vyk/Color/Luts/Lut.h>

class VYKExif;

/// How the camera body of an image renders its colours with the white balance of the camera: a matrix, the
/// tone curve, another matrix; and how to undo that. The matrices mean something once it is initialised.
class VYK_API ColorRenderingData
{
public:
    /// Replaces what the object holds; the metadata may go afterwards.
    bool Init(const VYKExif& exif);

    /// Empties both curves.
    void Clear();
    bool IsInitialized() const { return isInitialized_; }

    const float (&BeforeTCMatrix() const)[3][3] { return beforeToneCurve_; }
    const float (&BeforeTCMatrixInverse() const)[3][3] { return beforeToneCurveInverse_; }
    const float (&AfterTCMatrix() const)[3][3] { return afterToneCurve_; }
    const float (&AfterTCMatrixInverse() const)[3][3] { return afterToneCurveInverse_; }

    // Tables of 16s with 32768 entries.

    const Vyk::Lut& ToneCurve() const { return toneCurve_; }
    const Vyk::Lut& ToneCurveInverse() const { return toneCurveInverse_; }
    int ToneCurveSize() const { return static_cast<int>(toneCurve_.Size()); }
    int ToneCurveInverseSize() const { return static_cast<int>(toneCurveInverse_.Size()); }

private:
    bool isInitialized_ = false;
    float beforeToneCurve_[3][3]{};
    float afterToneCurve_[3][3]{};
    float beforeToneCurveInverse_[3][3]{};
    float afterToneCurveInverse_[3][3]{};
    Vyk::Lut toneCurve_;
    Vyk::Lut toneCurveInverse_;
};
