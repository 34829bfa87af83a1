/*
 * Answers the questions of the camera body interface from two values fixed at construction:
 * settings for single numbers and switches, and a calibration for matrices, presets, tone curves
 * and the grid of white-balance scales. Plain settings are returned directly, while answers that
 * depend on an image, a temperature or a preset index have methods of their own. Subclasses can
 * replace the kind name, the preset lookup and the logging of misses. The methods are const and
 * share both values without changing them.
 */
#pragma once

#include <Vyk/Foundation/Math/Matrix33.h>

#include "Cameras/Bodies/CameraBodyBase.h"
#include "Cameras/Bodies/CameraBodySettings.h"
#include "Cameras/Color/LambdaGrid.h"

#include <array>
#include <memory>
#include <vector>

using ColorMatrix = Matrix33<float>;
using BodyToneCurve = std::array<std::uint16_t, 32768>;

/// With the share of the second matrix.
ColorMatrix Blend(const ColorMatrix& low, const ColorMatrix& high, float share);

struct BodyToneCurves
{
    // Shared and const, so that copies of a calibration point to the same 32768 levels (65536
    // bytes) instead of duplicating them.
    std::shared_ptr<const BodyToneCurve> daylight;
    std::shared_ptr<const BodyToneCurve> tungsten;  ///< null when it is the same
};

/// What is applied to the white-balanced colours of a raw image before and after its tone curve.
struct ColorMatrices
{
    ColorMatrix before;
    ColorMatrix after;
};

// Pairs a white balance with the matrices to use for it. An empty before means that no matrix was
// found; after has no such mark and just keeps its default value.
struct CalibratedPreset
{
    CameraPreset preset;
    std::optional<ColorMatrix> before{};
    ColorMatrix after{};
};

/// The colours at both ends of their transition.
struct ColorEnds
{
    // ReadColorProfile does not touch these ends: FindColorEnds fills warm from the matrices named
    // for tungsten and cool from those for daylight.
    ColorMatrices warm;
    ColorMatrices cool;
};

/// The colours of a camera body.
struct CameraBodyCalibration
{
    LambdaGrid lambdaGrid;
    std::vector<CalibratedPreset> presets;
    std::vector<CalibratedPreset> fidelityPresets;  ///< the same presets in the same order
    std::optional<ColorEnds> colors;
    std::optional<ColorEnds> shadeColors;  ///< from daylight on
    std::optional<ColorEnds> fidelityColors;
    ColorMatrix defaultMatrix;
    BodyToneCurves toneCurves;
};

/// A camera body whose colours are known without asking its images.
class CameraBodyCalibrated : public CameraBodyBase
{
public:
    // Copies the settings, but their name and spans still refer to storage of the caller, which
    // has to outlive this body. The calibration is taken by value and moved into place.
    CameraBodyCalibrated(const CameraBodySettings& settings, CameraBodyCalibration calibration)
        : CameraBodyBase(settings.name, settings.type),
          settings_(settings),
          calibration_(std::move(calibration))
    {
    }

    bool GetOffsetLinLut(const VYKExif* exif, unsigned channel, std::uint16_t* offset) const override;
    float GetBodyScaleFactor() const override { return settings_.scaleFactor; }
    bool MustBeProperlyLinearized() const override { return settings_.mustBeProperlyLinearized; }
    const void* GetBodySpecificData() const override { return settings_.specificData; }
    bool HasDngGainMapSupport() const override { return settings_.hasDngGainMapSupport; }
    bool GetJPEGCrop(int* left, int* top, int* right, int* bottom, int width, int height,
                     const VYKExif* exif) const override;
    bool GetSaturationCapteur(const VYKExif* exif, float* saturation) const override;
    bool GetCoeffScales(const VYKExif* exif, float* coefficient) const override;
    bool GetEvbiasToFidelity(float* evBias) const override;
    bool GetBodyReferenceNumber(std::uint32_t* number) const override;
    int GetBodyVariant() const override { return settings_.variant; }
    bool GetWBLambdaScales(const VYKExif* exif, float temperature, float tint,
                           float (&scales)[3]) const override;
    bool GetWBLambdaScalesAsShot(const VYKExif* exif, float (&scales)[3]) const override;
    // Counts the calibrated list, not the presets in the settings, which ParseCameraBodyFile
    // leaves at the usual seven.
    int GetWBPresetCount() const override { return static_cast<int>(calibration_.presets.size()); }
    int GetColorProfileMatrixCount() const override { return settings_.twoToneCurves ? 2 : 1; }
    bool GetColorProfile2Matrix(float (&beforeToneCurve)[3][3], float (&afterToneCurve)[3][3],
                                bool* isFidelity, int presetIndex, float temperature, float tint,
                                const VYKExif* exif) const override;
    bool GetColorProfile2MatrixFidelity(float (&beforeToneCurve)[3][3], float (&afterToneCurve)[3][3],
                                        bool* isFidelity, int presetIndex, float temperature, float tint,
                                        const VYKExif* exif) const override;
    bool GetToneCurve(std::uint16_t* values, float temperature) const override;
    bool GetLuminosityLut(const VYKExif* exif, float temperature, Vyk::Lut& lut) const override;
    bool UsesDNGColorSpec() const override { return false; }
    int GetSmallCRFSize() const override { return settings_.smallCrfSize; }
    // One setting switches the options A, B and C together.
    bool HasBodyOptionA() const override { return settings_.hasBodyOptions; }
    // Ask this before relying on GetOPBRect, since a CameraBodyFromFile returns true there even
    // when it has no such area.
    bool HasOPBRect() const override { return settings_.opticalBlack.IsValid(); }
    bool HasBodyOptionB() const override { return settings_.hasBodyOptions; }
    bool HasBodyOptionC() const override { return settings_.hasBodyOptions; }
    int GetBodyOptionValue() const override { return settings_.bodyOptionValue; }
    bool GetOPBRect(Vyk::Rect& rect) const override;
    int GetCrossTalkIntensityAuto() const override { return settings_.crossTalkIntensity; }
    float EvaluateBodyCurve(float x) const override;
    bool ApproximateTintScalesForTemperature(float temperature,
                                             std::map<int, std::pair<float, float>>& scales) const override;

    /// The matrix of a preset, or the default one for an index outside the list.
    bool GetColorProfileMatrix(float (&matrix)[3][3], int presetIndex) const;

protected:
    // Log messages start with this name, so a subclass overrides it to show which kind of body
    // reports.
    const char* GetKindName() const override { return "CameraBodyCalibrated"; }
    const CameraPreset* FindPreset(int index, bool fromWBPresets) const override;
    // Virtual so that a kind of body can word the message itself; the miss carries the value asked
    // for, its axis and the size of the map.
    virtual void LogMiss(const char* operation, const LambdaGrid::Miss& miss) const;

private:
    std::optional<ColorMatrices> FindNormalColors(int presetIndex, float temperature) const;
    bool GetUncorrectedBlackLevel(const VYKExif& exif, unsigned channel, std::uint16_t& level) const;

    CameraBodySettings settings_;
    CameraBodyCalibration calibration_;
};
