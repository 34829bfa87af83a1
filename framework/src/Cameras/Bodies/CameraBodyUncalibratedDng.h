/*
 * Declares a camera body with no calibration of its own: queries about an image read that image's
 * tags, and the others answer with constants or with tables shared by all such files. It adds no
 * data members, so one object can serve images from different cameras.
 */
#pragma once

#include "Cameras/Bodies/CameraBodyBase.h"

/// The body of raw DNG files from cameras that are not known: all follows from the tags of each image.
class CameraBodyUncalibratedDNG : public CameraBodyBase
{
public:
    CameraBodyUncalibratedDNG() : CameraBodyBase("UncalibratedDNG", UncalibratedDNG) {}

    bool GetOffsetLinLut(const VYKExif* exif, unsigned channel, std::uint16_t* offset) const override;
    bool MustBeProperlyLinearized() const override { return true; }
    bool GetJPEGCrop(int* left, int* top, int* right, int* bottom, int width, int height,
                     const VYKExif* exif) const override;
    bool GetSaturationCapteur(const VYKExif* exif, float* saturation) const override;
    bool GetCoeffScales(const VYKExif* exif, float* coefficient) const override;
    bool GetWBLambdaScales(const VYKExif* exif, float temperature, float tint,
                           float (&scales)[3]) const override;
    // Valid indexes for FindPreset run from 0 to this count less one.
    int GetWBPresetCount() const override;
    // With a single matrix, presetIndex has no influence on GetColorProfile2Matrix.
    int GetColorProfileMatrixCount() const override { return 1; }
    bool GetColorProfile2Matrix(float (&beforeToneCurve)[3][3], float (&afterToneCurve)[3][3],
                                bool* isFidelity, int presetIndex, float temperature, float tint,
                                const VYKExif* exif) const override;
    bool GetColorProfile2MatrixFidelity(float (&beforeToneCurve)[3][3], float (&afterToneCurve)[3][3],
                                        bool* isFidelity, int presetIndex, float temperature, float tint,
                                        const VYKExif* exif) const override;
    // GetLuminosityLut calls this for the body's part of its curve, so a change here shows there
    // too.
    bool GetToneCurve(std::uint16_t* values, float temperature) const override;
    bool GetLuminosityLut(const VYKExif* exif, float temperature, Vyk::Lut& lut) const override;
    bool UsesDNGColorSpec() const override { return true; }
    bool HasOPBRect() const override { return false; }
    // Agrees with HasOPBRect and leaves the rectangle untouched.
    bool GetOPBRect(Vyk::Rect&) const override { return false; }
    // The map isn't filled, so a caller must test the result before it looks for scales there.
    bool ApproximateTintScalesForTemperature(float, std::map<int, std::pair<float, float>>&) const override
    {
        return false;
    }

protected:
    const char* GetKindName() const override { return "CameraBodyUncalibratedDNG"; }
    const CameraPreset* FindPreset(int index, bool fromWBPresets) const override;
};
