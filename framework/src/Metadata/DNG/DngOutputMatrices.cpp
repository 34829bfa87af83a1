/*
 * Computes the matrix that takes linear camera RGB to Adobe RGB or ProPhoto RGB for a given
 * temperature and tint. Both public functions pass their output space to the same finder, which
 * derives the camera's response to the white and then takes one of two ways: through the forward
 * matrix if the specification has one, otherwise by inverting the path from the output space to
 * the camera. The caller's matrix is written only on success.
 */
#include <Vyk/Metadata/DNG/DngColorSpec.h>
#include <Vyk/Metadata/DNG/DngOutputMatrices.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Foundation/Math/MatrixInversion.h"

#include <algorithm>
#include <optional>

namespace Vyk
{

namespace
{

constexpr float kTolerance = 0.0001F;

// Inversion uses toXyz and the forward matrix uses fromXyz. They are inverses of each other, so a
// change to one needs the same change to the other.
struct OutputSpace
{
    Vector2D_T<float> white;
    Matrix33<float> toXyz;
    Matrix33<float> fromXyz;
    const char* whiteError;
    const char* inversionError;
};

constexpr OutputSpace kAdobeRgb{
    DngXY::kD65,
    {0.57667F, 0.18556F, 0.18823F, 0.29735F, 0.62736F, 0.07529F, 0.02703F, 0.07069F, 0.99133F},
    {2.04159F, -0.56501F, -0.34473F, -0.96924F, 1.87597F, 0.04156F, 0.01344F, -0.11836F, 1.01518F},
    "max element of wb in D65 is 0",
    "Cannot invert adobeRGBtoCamera matrix"};
constexpr OutputSpace kProPhotoRgb{
    DngXY::kD50,
    {0.7976749F, 0.1351917F, 0.0313534F, 0.2880402F, 0.7118741F, 0.0000857F, 0, 0, 0.82521F},
    {1.3459433F, -0.2556075F, -0.0511118F, -0.5445989F, 1.5081673F, 0.0205351F, 0, 0, 1.2118129F},
    "max element of wb in D50 is 0",
    "Cannot invert prophotoRGBToCamera matrix"};

std::optional<Matrix33<float>> Invert(const Matrix33<float>& matrix)
{
    Matrix33<float> inverse;
    if (!InverseMatrix3x3WithTolerance(matrix.values.data(), inverse.values.data(), kTolerance))
        return std::nullopt;
    return inverse;
}

/// Finds the matrix for one specification and one white.
class MatrixFinder
{
public:
    // The neutral is computed from the white and the camera matrix, so those fields must stay
    // declared before it. The specification is kept by reference and must outlive the finder.
    MatrixFinder(const DNGColorSpec& spec, float temperature, float tint, std::string function)
        : spec_(spec),
          temperature_(temperature),
          white_(DNGTemperature(temperature, tint).ComputeXYCoord()),
          xyzToCamera_(spec.ComputeXYZToCamera(temperature)),
          neutral_(ComputeInverseWhiteBalance(xyzToCamera_, white_)),
          function_(std::move(function))
    {
    }

    bool Find(const OutputSpace& space, float (&matrix)[3][3]) const
    {
        const auto found =
            spec_.IsForwardMatrixPresent() ? FindByForwardMatrix(space) : FindByInversion(space);
        if (!found) return false;
        for (int row = 0; row < 3; ++row)
            for (int column = 0; column < 3; ++column)
                matrix[row][column] = (*found)(row, column) * neutral_[column];
        return true;
    }

private:
    std::nullopt_t Fail(const char* problem) const
    {
        return FailFmt<std::nullopt>("{} {}", function_, problem);
    }

    std::optional<Matrix33<float>> FindByInversion(const OutputSpace& space) const
    {
        // Read from right to left: adapts from the white of the output space to the chosen one,
        // then goes to the camera.
        Matrix33<float> toCamera = xyzToCamera_ * ComputeAdaptationChromaticMatrix(space.white, white_);
        // After the division the brightest camera channel of the output white is 1. The zero check
        // has to come first.
        const float largest = std::ranges::max((toCamera * DngXY::XYtoXYZ(space.white)).values);
        if (largest == 0) return Fail(space.whiteError);
        for (float& value : toCamera.values)
            value /= largest;
        // The product leads from output RGB to the camera; its inverse is the direction wanted.
        const auto inverse = Invert(toCamera * space.toXyz);
        return inverse ? inverse : Fail(space.inversionError);
    }

    std::optional<Matrix33<float>> FindByForwardMatrix(const OutputSpace& space) const
    {
        const Matrix33<float> toReference = spec_.ComputeIndividualToReference(temperature_);
        const Vector3<float> reference = toReference * neutral_;
        // Dividing by the reference white turns the neutral into (1, 1, 1), which is what a
        // forward matrix expects. A zero channel makes the diagonal impossible to invert.
        const auto balance = Invert({reference[0], 0, 0, 0, reference[1], 0, 0, 0, reference[2]});
        if (!balance) return Fail("Cannot invert white balance matrix");
        const Matrix33<float> toXyz = spec_.ComputeForwardMatrix(temperature_) * *balance * toReference;
        // Forward matrices lead to XYZ under D50, so only a space with another white, such as
        // Adobe RGB with D65, needs adapting.
        return space.white == DngXY::kD50
                   ? space.fromXyz * toXyz
                   : space.fromXyz * ComputeAdaptationChromaticMatrix(DngXY::kD50, space.white) * toXyz;
    }

    const DNGColorSpec& spec_;
    float temperature_;
    Vector2D_T<float> white_;
    Matrix33<float> xyzToCamera_;
    Vector3<float> neutral_;  ///< what the camera makes of the white
    std::string function_;
};

bool ComputeMatrix(const OutputSpace& space, const std::string& function, const DNGColorSpec* spec,
                   float temperature, float tint, float (&matrix)[3][3])
{
    // The name of the public function is handed down so that log entries show it and not this
    // helper.
    if (spec) return MatrixFinder(*spec, temperature, tint, function).Find(space, matrix);
    return FailFmt("{} Cannot create DNG ColorSpec object", function);
}

}  // namespace

bool ComputeMatrixFromRGBLinearToAdobeRGB(const std::unique_ptr<DNGColorSpec>& spec, float temperature,
                                          float tint, float (&matrix)[3][3])
{
    return ComputeMatrix(kAdobeRgb, VYK_FUNCTION, spec.get(), temperature, tint, matrix);
}

bool ComputeMatrixFromRGBLinearToProPhotoRGB(const std::unique_ptr<DNGColorSpec>& spec, float temperature,
                                             float tint, float (&matrix)[3][3])
{
    return ComputeMatrix(kProPhotoRgb, VYK_FUNCTION, spec.get(), temperature, tint, matrix);
}

}  // namespace Vyk
