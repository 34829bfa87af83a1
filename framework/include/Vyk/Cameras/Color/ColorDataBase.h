#pragma once

#include <Vyk/Cameras/ICameraBody.h>
#include <Vyk/Foundation/Math/Matrix33.h>

#include <memory>
#include <tuple>

/// What a host tells of the image that it corrects.
struct VykCorrectionMetaDataInfo
{
    const VYKExif* exif = nullptr;
};

/// Answers the colour questions of one image for a white balance: first that of the camera, then the one that
/// the user chooses. The metadata and the camera body must outlive it.
class VYK_API ColorDataBase
{
public:
    ColorDataBase() = default;
    ColorDataBase(const ColorDataBase&) = default;
    ColorDataBase& operator=(const ColorDataBase&) = default;
    virtual ~ColorDataBase() = default;

    /// Once for each object. Without a body, the framework looks for that of the image.
    bool Init(const VYKExif* exif, const ICameraBody* body);
    bool Init(std::shared_ptr<const VykCorrectionMetaDataInfo> info);

    bool SetWBUser(const VYKExif& exif, StringPresetID preset, float temperature, float tint);

    const VYKExif* GetExif() const { return exif_; }
    const ICameraBody* GetCameraBody() const { return body_; }
    float GetTemperature() const { return user_.temperature; }
    float GetTint() const { return user_.tint; }

    // All below are false without a camera body.

    /// None is smaller than 0.001.
    bool GetWBScales(float (&scales)[3]) const;

    /// The three scales as they are; also without a camera body.
    bool GetCustomWBScales(float* scales) const;

    /// The matrices before and after the tone curve. With isFidelity, the second one is the identity.
    bool GetColorMatrices(float (&beforeToneCurve)[3][3], float (&afterToneCurve)[3][3],
                          bool& isFidelity) const;
    bool GetColorMatrixInverse(float (&beforeToneCurve)[3][3], float (&afterToneCurve)[3][3],
                               bool& isFidelity) const;

    /// For the fidelity rendering, which is true to the colours of the scene.
    bool GetFidelityMatrix(float (&matrix)[3][3]) const;

    /// The exposure bias in stops and the matrix of the fidelity rendering.
    std::tuple<float, Matrix33<float>> GetEvBiasToFidelityAndFidelityMatrix_throws() const;

    /// What the camera did by computation instead of amplification.
    bool GetFakeIsoGain(float* gain) const;

    // Both fill a 16s table of 32768 entries.

    bool GetToneCurve(Vyk::Lut& lut) const;
    bool GetToneCurveInverseNoRegularization(Vyk::Lut& lut) const;

private:
    const VYKExif* exif_ = nullptr;
    const ICameraBody* body_ = nullptr;
    WhiteBalanceInfo asShot_;
    WhiteBalanceInfo user_;
    bool isInitialized_ = false;
};
