#pragma once

#include <Vyk/Metadata/DNG/DngHsvLut.h>
#include <Vyk/Metadata/DNG/DngWhitePoint.h>

#include <array>
#include <memory>

namespace Vyk
{

/// How a camera sees colours, under one light or between two. Temperatures are in kelvin.
class VYK_API DNGColorSpec
{
public:
    // Null, with a logged error, when the description is not complete.

    static std::unique_ptr<DNGColorSpec> Create(const DngPropertyID& dng);
    static std::unique_ptr<DNGColorSpec> Create(const dng_camera_profile& profile);

    Matrix33<float> ComputeXYZToCamera(float temperature) const;

    /// From white-balanced colours of the camera's model to XYZ under D50. For a description that has it.
    Matrix33<float> ComputeForwardMatrix(float temperature) const;
    bool IsForwardMatrixPresent() const { return forwardMatrixPresent_; }

    /// From colours of this camera to those of its model.
    Matrix33<float> ComputeIndividualToReference(float temperature) const;

    /// Null for a description without such a table.
    std::unique_ptr<DNGHSV3DLut> ComputeHSV3DLut(float temperature) const;

    /// The white that the camera sees as the given colour.
    Vector2D_T<float> InvWhiteBalanceToXY(const Vector3<float>& neutral) const;

    /// The same by the gains, all positive, that make it gray.
    DNGTemperature ComputeDNGTemperatureFromWBScales(const std::array<float, 3>& scales) const;

private:
    struct Illuminant
    {
        float temperature = 0;
        Matrix33<float> colorMatrix;
        Matrix33<float> forwardMatrix;
        Matrix33<float> cameraCalibration;
        Matrix33<float> xyzToCamera;
        std::shared_ptr<const DNGHSV3DLut> hueSatMap;
    };

    DNGColorSpec() = default;

    bool Read(const DngPropertyID& dng);
    bool Read(const dng_camera_profile& profile);
    void FinishIlluminants();
    float GetShareOfFirst(float temperature) const;
    Matrix33<float> Blend(Matrix33<float> Illuminant::*matrix, float temperature) const;

    std::array<Illuminant, 2> illuminants_;  ///< the warmer one first
    Matrix33<float> analogBalance_;
    bool forwardMatrixPresent_ = false;
    bool hasTwoIlluminants_ = false;
};

}  // namespace Vyk
