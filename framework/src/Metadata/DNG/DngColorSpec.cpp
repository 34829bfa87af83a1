/*
 * Models how a camera sees colour under any light, from the tags of a DNG file or from a camera
 * profile. Each Create fills a new object through the matching Read and then calls
 * FinishIlluminants, which derives the XYZ to camera matrices and puts the cooler-numbered light
 * first. The Compute methods rely on both steps: they mix the data of the two illuminants by the
 * share from GetShareOfFirst. InvWhiteBalanceToXY goes the other way and searches for the white
 * that belongs to a camera neutral.
 */
#include <Vyk/Metadata/DNG/DngColorSpec.h>
#include <Vyk/Metadata/DNG/DngColorTags.h>
#include <Vyk/Metadata/DNG/DngPropertyId.h>
#include <Vyk/Platform/DngCameraProfile.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Math/MatrixInversion.h"
#include "Metadata/DNG/LightSource.h"

#include <cmath>

namespace Vyk
{

namespace
{

bool Fail(const char* problem) { return FailFmt("{} {}", "Vyk::DNGColorSpec::Create", problem); }

/// The identity for a matrix that is nearly singular.
Matrix33<float> Invert(const Matrix33<float>& matrix, float tolerance)
{
    Matrix33<float> inverse;
    InverseMatrix3x3WithTolerance(matrix.values.data(), inverse.values.data(), tolerance);
    return inverse;
}

// Asking for the tag first keeps an absent optional matrix from being logged as an error. On false
// the matrix keeps the value it had.
bool ReadMatrix(const DngPropertyID& dng, DngTag tag, Matrix33<float>& matrix)
{
    return dng.HasTag(tag) && GetColorMatrix(dng, tag, matrix);
}

// The two tables have their own data tags but share one tag for the dimensions and one for the
// encoding.
std::unique_ptr<DNGHSV3DLut> ReadHueSatMap(const DngPropertyID& dng, DngTag data)
{
    return dng.HasTag(data)
               ? GetDNGHSV3LUT(dng, data, DngTag::ProfileHueSatMapDims, DngTag::ProfileHueSatMapEncoding)
               : nullptr;
}

// Matrix33 has a fixed size, so other shapes are refused: a 4 x 3 matrix passes the row test in
// Read and fails here.
bool CopyMatrix(const dng_matrix& source, Matrix33<float>& matrix)
{
    if (source.Rows() != 3 || source.Cols() != 3)
        return FailFmt("{} dng matrix must have size = 3 x 3",
                       "`anonymous-namespace'::WrapDNGMatrixToVykMatrix");
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column)
            matrix(row, column) = static_cast<float>(source[static_cast<std::size_t>(row)][column]);
    return true;
}

}  // namespace

std::unique_ptr<DNGColorSpec> DNGColorSpec::Create(const DngPropertyID& dng)
{
    std::unique_ptr<DNGColorSpec> spec(new DNGColorSpec);
    // A failed Read may leave the object half filled; it is destroyed here and not handed out.
    if (!spec->Read(dng)) return nullptr;
    spec->FinishIlluminants();
    return spec;
}

std::unique_ptr<DNGColorSpec> DNGColorSpec::Create(const dng_camera_profile& profile)
{
    std::unique_ptr<DNGColorSpec> spec(new DNGColorSpec);
    if (!spec->Read(profile)) return nullptr;
    spec->FinishIlluminants();
    return spec;
}

bool DNGColorSpec::Read(const DngPropertyID& dng)
{
    auto& [first, second] = illuminants_;
    first.hueSatMap = ReadHueSatMap(dng, DngTag::ProfileHueSatMapData1);
    second.hueSatMap = ReadHueSatMap(dng, DngTag::ProfileHueSatMapData2);
    Vector3<float> balance;
    if (!GetDNGAnalogBalance(dng, balance)) return false;
    // The three balance values become a diagonal matrix, so that multiplying by it from the left
    // scales each camera channel on its own.
    analogBalance_ = {balance[0], 0, 0, 0, balance[1], 0, 0, 0, balance[2]};

    if (!ReadMatrix(dng, DngTag::ColorMatrix1, first.colorMatrix)) return Fail("Missing color matrix 1");
    // The result is ignored on purpose: calibration is optional, and without it the matrix keeps
    // its initial value.
    ReadMatrix(dng, DngTag::CameraCalibration1, first.cameraCalibration);
    // A matrix that serves every light need not tell its own.
    if ((dng.HasTag(DngTag::ColorMatrix2) || dng.HasTag(DngTag::CalibrationIlluminant1)) &&
        !GetDNGCalibrationIlluminantsAsTemperature(dng, DngTag::CalibrationIlluminant1, first.temperature))
        return Fail("Cannot retrieve temperature of illuminant 1");
    // The first forward matrix decides for both illuminants; if it is there, the second light must
    // bring one as well.
    forwardMatrixPresent_ = ReadMatrix(dng, DngTag::ForwardMatrix1, first.forwardMatrix);

    // A second colour matrix that is absent or unreadable makes this a model with one illuminant,
    // and the remaining tags of the second are not asked for.
    hasTwoIlluminants_ = ReadMatrix(dng, DngTag::ColorMatrix2, second.colorMatrix);
    if (!hasTwoIlluminants_) return true;
    ReadMatrix(dng, DngTag::CameraCalibration2, second.cameraCalibration);
    if (!GetDNGCalibrationIlluminantsAsTemperature(dng, DngTag::CalibrationIlluminant2, second.temperature))
        return Fail("Cannot retrieve temperature of illuminant 2");
    return !forwardMatrixPresent_ || ReadMatrix(dng, DngTag::ForwardMatrix2, second.forwardMatrix) ||
           Fail(
               "There are 2 Illuminant source and the ForwardMatrix1 is present but the ForwardMatrix2 is "
               "absent");
}

bool DNGColorSpec::Read(const dng_camera_profile& profile)
{
    const auto& [first, second] = profile.illuminants;
    // This only rules out a missing matrix; CopyMatrix below insists on the full 3 x 3. Analog
    // balance and camera calibration are not read from a profile and keep their initial values.
    if (first.colorMatrix.Rows() < 2) return Fail("Missing color matrix 1");
    forwardMatrixPresent_ = !first.forwardMatrix.IsEmpty();
    // The second illuminant counts only if its matrix has as many rows as the first, so an empty
    // one leaves a single light.
    hasTwoIlluminants_ = second.colorMatrix.Rows() == first.colorMatrix.Rows();
    if (hasTwoIlluminants_ && forwardMatrixPresent_ && second.forwardMatrix.IsEmpty())
        return Fail("There are 2 illuminants and ForwardMatrix1 present but ForwardMatrix2 is not");
    illuminants_[0].hueSatMap = DNGHSV3DLut::Create(profile, DngTag::ProfileHueSatMapData1);
    illuminants_[1].hueSatMap = DNGHSV3DLut::Create(profile, DngTag::ProfileHueSatMapData2);
    for (std::size_t i = 0; i < (hasTwoIlluminants_ ? 2 : 1); ++i)
    {
        const dng_camera_profile::Illuminant& source = profile.illuminants[i];
        Illuminant& illuminant = illuminants_[i];
        // A light source code without a known temperature gives 0 here, not a failure.
        illuminant.temperature = GetLightSourceTemperature(static_cast<int>(source.lightSource));
        if (!CopyMatrix(source.colorMatrix, illuminant.colorMatrix))
            return Fail(i == 0 ? "Cannot copy color matrix 1" : "Cannot copy color matrix 2");
        if (forwardMatrixPresent_ && !CopyMatrix(source.forwardMatrix, illuminant.forwardMatrix))
            return Fail(i == 0 ? "Cannot copy forward matrix" : "Cannot copy forward matrix 2");
    }
    return true;
}

// Must run once after a successful Read, because Blend and GetShareOfFirst depend on its results.
void DNGColorSpec::FinishIlluminants()
{
    // Read from right to left: XYZ goes to the reference camera, then to the individual camera,
    // then through the analog balance.
    for (Illuminant& illuminant : illuminants_)
        illuminant.xyzToCamera = analogBalance_ * illuminant.cameraCalibration * illuminant.colorMatrix;
    // Whole illuminants are swapped, so matrices and hue maps stay with their temperature: 6500
    // and 2850 become 2850 and 6500. A single illuminant must stay in slot 0, where Blend looks
    // for it.
    if (hasTwoIlluminants_ && illuminants_[1].temperature < illuminants_[0].temperature)
        std::swap(illuminants_[0], illuminants_[1]);
}

float DNGColorSpec::GetShareOfFirst(float temperature) const
{
    return hasTwoIlluminants_
               ? ComputeBlendFactor(illuminants_[0].temperature, illuminants_[1].temperature, temperature)
               : 1;
}

// The member pointer chooses which matrix of the two illuminants is mixed. Share 1 gives the first
// and share 0 the second; with values 2 and 1 and a share of 0.25 the result is 1 + 0.25 * (2 - 1)
// = 1.25.
Matrix33<float> DNGColorSpec::Blend(Matrix33<float> Illuminant::*matrix, float temperature) const
{
    if (!hasTwoIlluminants_) return illuminants_[0].*matrix;
    const float share = GetShareOfFirst(temperature);
    const auto& first = (illuminants_[0].*matrix).values;
    Matrix33<float> blend = illuminants_[1].*matrix;
    for (std::size_t i = 0; i < first.size(); ++i)
        blend.values[i] += share * (first[i] - blend.values[i]);
    return blend;
}

Matrix33<float> DNGColorSpec::ComputeXYZToCamera(float temperature) const
{
    return Blend(&Illuminant::xyzToCamera, temperature);
}

// Useful only if a forward matrix was read; otherwise the result comes from the initial values of
// the matrices.
Matrix33<float> DNGColorSpec::ComputeForwardMatrix(float temperature) const
{
    return Blend(&Illuminant::forwardMatrix, temperature);
}

// Inverts the part of xyzToCamera that belongs to the single camera, which leads from its values
// back to those of the reference camera.
Matrix33<float> DNGColorSpec::ComputeIndividualToReference(float temperature) const
{
    return Invert(analogBalance_ * Blend(&Illuminant::cameraCalibration, temperature), 0.0001F);
}

// Two maps are mixed with the same share as the matrices. A lone map is copied whatever the
// temperature, since the caller owns the result; without maps the result is null.
std::unique_ptr<DNGHSV3DLut> DNGColorSpec::ComputeHSV3DLut(float temperature) const
{
    const auto& first = illuminants_[0].hueSatMap;
    const auto& second = illuminants_[1].hueSatMap;
    if (first && second) return DNGHSV3DLut::Interpolate(*first, *second, GetShareOfFirst(temperature));
    const auto& only = first ? first : second;
    return only ? std::make_unique<DNGHSV3DLut>(*only) : nullptr;
}

// The matrix depends on the temperature of the white, and the white depends on the matrix, so the
// answer is found by repetition from D50. With one illuminant the matrix stays the same, and the
// second pass ends the search at the latest.
Vector2D_T<float> DNGColorSpec::InvWhiteBalanceToXY(const Vector3<float>& neutral) const
{
    constexpr int kMostPasses = 30;
    constexpr float kNearEnough = 0.0000001F;
    Vector2D_T<float> last = DngXY::kD50;
    for (int pass = 0; pass < kMostPasses; ++pass)
    {
        const Matrix33<float> cameraToXyz =
            Invert(ComputeXYZToCamera(DNGTemperature(last).Temperature()), 0.001F);
        const Vector2D_T<float> next = DngXY::XYZtoXY(cameraToXyz * neutral);
        if (std::abs(next.x - last.x) + std::abs(next.y - last.y) < kNearEnough) return next;

        // The search may go to and fro between two whites.
        if (pass == kMostPasses - 1) return {(next.x + last.x) / 2, (next.y + last.y) / 2};
        last = next;
    }
    // The final pass returns inside the loop in either case, so this is not reached while
    // kMostPasses is positive.
    return last;
}

DNGTemperature DNGColorSpec::ComputeDNGTemperatureFromWBScales(const std::array<float, 3>& scales) const
{
    // The scales bring a neutral to equal channels, so the neutral itself is their reciprocal:
    // scales 2, 1, 1.6 mean 0.5, 1, 0.625. No scale may be zero.
    return DNGTemperature(InvWhiteBalanceToXY({1 / scales[0], 1 / scales[1], 1 / scales[2]}));
}

}  // namespace Vyk
