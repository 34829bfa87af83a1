/*
 * Reduces an RGB profile to a 3x3 matrix and one tone curve for all three colours, in either
 * direction. Both methods first check that the tags exist, then read the colorants and the common
 * curve from the open profile. The curve they return is a copy or an inverse with its own
 * lifetime, so it outlives the handle. The result is empty when a tag is missing or unreadable, or
 * when no common curve is found.
 */
#include "Color/Profiles/LcmsProfile.h"
#include "Foundation/Math/MatrixInversion.h"

#include <algorithm>
#include <array>
#include <stdexcept>

#include <lcms2.h>

namespace
{

using Curve = std::function<float(float)>;

// The order is red, green, blue, and the index is also the column in the matrix.
constexpr std::array kColorantTags{cmsSigRedColorantTag, cmsSigGreenColorantTag, cmsSigBlueColorantTag};
constexpr std::array kCurveTags{cmsSigRedTRCTag, cmsSigGreenTRCTag, cmsSigBlueTRCTag};

bool HasMatrixAndCurves(cmsHPROFILE profile)
{
    const auto hasTag = [profile](cmsTagSignature tag) { return cmsIsTag(profile, tag); };
    return std::ranges::all_of(kColorantTags, hasTag) && std::ranges::all_of(kCurveTags, hasTag);
}

// Each colorant fills a column, with X, Y and Z as rows. The matrix therefore takes linear RGB to
// XYZ: (1, 0, 0) gives the red colorant itself.
std::optional<Matrix33<float>> ReadColorants(cmsHPROFILE profile)
{
    Matrix33<float> matrix;
    for (int column = 0; column < 3; ++column)
    {
        const auto* color = static_cast<const cmsCIEXYZ*>(cmsReadTag(profile, kColorantTags[column]));
        // A tag can be present and still fail to parse, so HasMatrixAndCurves doesn't make this
        // check needless.
        if (!color) return {};
        matrix(0, column) = static_cast<float>(color->X);
        matrix(1, column) = static_cast<float>(color->Y);
        matrix(2, column) = static_cast<float>(color->Z);
    }
    return matrix;
}

const cmsToneCurve* ReadCurve(cmsHPROFILE profile, cmsTagSignature tag)
{
    return static_cast<const cmsToneCurve*>(cmsReadTag(profile, tag));
}

bool HaveSameFormula(const cmsToneCurve* a, const cmsToneCurve* b)
{
    // Type 0 stands for a curve without a single formula, such as a table, and negative types for
    // inverted formulas; both count as different here. All 10 parameters that Little CMS stores
    // are compared, without tolerance.
    return a && b && cmsGetToneCurveParametricType(a) >= 1 &&
           cmsGetToneCurveParametricType(a) == cmsGetToneCurveParametricType(b) &&
           std::equal(cmsGetToneCurveParams(a), cmsGetToneCurveParams(a) + 10, cmsGetToneCurveParams(b));
}

/// The curve of all three colours, or null where they have different ones.
const cmsToneCurve* ReadCommonCurve(cmsHPROFILE profile)
{
    // Tags that share their data in the file are linked to the one that holds it. If green and
    // blue link to red, two are links and red is the one to read. This also finds a common table,
    // which HaveSameFormula would refuse.
    const auto isLink = [profile](cmsTagSignature tag) { return cmsTagLinkedTo(profile, tag) != 0; };
    if (std::ranges::count_if(kCurveTags, isLink) == 2)
        return ReadCurve(profile, *std::ranges::find_if_not(kCurveTags, isLink));

    const cmsToneCurve* red = ReadCurve(profile, kCurveTags[0]);
    const bool allEqual = HaveSameFormula(red, ReadCurve(profile, kCurveTags[1])) &&
                          HaveSameFormula(red, ReadCurve(profile, kCurveTags[2]));
    // The curve still belongs to the profile, so callers must copy it before they hand it to
    // MakeFunction.
    return allEqual ? red : nullptr;
}

/// Takes over the curve.
std::optional<Curve> MakeFunction(cmsToneCurve* curve)
{
    if (!curve) return {};
    // A std::function must be copyable, so its copies share the curve and the last one frees it.
    const std::shared_ptr<cmsToneCurve> shared(curve, cmsFreeToneCurve);
    return [shared](float x) { return cmsEvalToneCurveFloat(shared.get(), x); };
}

}  // namespace

std::optional<VYKColorManagementProfile::MatrixAndToneCurve>
VYKColorManagementProfileLCMS::GetMatrixAndToneCurveXYZ2RGB() const
{
    if (!HasMatrixAndCurves(handle_)) return {};
    std::optional<Matrix33<float>> matrix = ReadColorants(handle_);
    if (!matrix) return {};
    // Inverts in place. This happens before the curves are compared, so colorants that can't be
    // inverted throw even where different curves would have given an empty result.
    if (!InverseMatrix3x3WithTolerance(matrix->values.data(), matrix->values.data(), 0.001f))
        throw std::runtime_error("Ill conditionned matrix");

    const cmsToneCurve* curve = ReadCommonCurve(handle_);
    // The curve of the profile leads from encoded to linear values, and this direction needs the
    // way back. The reversed curve is a new one, which MakeFunction may own.
    const std::optional<Curve> function = curve ? MakeFunction(cmsReverseToneCurve(curve)) : std::nullopt;
    if (!function) return {};
    return MatrixAndToneCurve(*matrix, *function);
}

std::optional<VYKColorManagementProfile::MatrixAndToneCurve>
VYKColorManagementProfileLCMS::GetMatrixAndToneCurveRGB2XYZ() const
{
    if (!HasMatrixAndCurves(handle_)) return {};
    const std::optional<Matrix33<float>> matrix = ReadColorants(handle_);
    const cmsToneCurve* curve = ReadCommonCurve(handle_);
    // Duplicated because MakeFunction frees what it gets, while this curve is the profile's.
    const std::optional<Curve> function = curve ? MakeFunction(cmsDupToneCurve(curve)) : std::nullopt;
    if (!matrix || !function) return {};
    return MatrixAndToneCurve(*matrix, *function);
}
