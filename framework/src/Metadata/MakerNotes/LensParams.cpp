/*
 * Compares lenses with the focal length and f-number of a picture and picks the likely ones. The
 * focal length filters the candidates; the rest are ranked by how far the f-number is from the one
 * interpolated for the lens at that focal length, and those close to the best are returned.
 */
#include <Vyk/Metadata/MakerNotes/LensParams.h>

#include "Foundation/Log/FrameworkLog.h"

#include <algorithm>
#include <cfloat>
#include <cmath>
#include <map>

namespace
{

constexpr float kFocalTolerance = 0.5f;
constexpr float kApertureTolerance = 0.2f;

// Start and end must differ, which GetFNumberAt ensures by returning early.
float Interpolate(float from, float to, float start, float end, float position)
{
    return (position - start) * (to - from) / (end - start) + from;
}

float GetFNumberAt(const Vyk::LensParams& lens, float focalLength, bool reciprocal)
{
    // Covers primes and zooms of constant aperture, so the divisions below never meet a range of
    // zero.
    if (lens.fmin == lens.fmax || lens.amin == lens.amax || focalLength <= lens.fmin) return lens.amin;
    if (focalLength >= lens.fmax) return lens.amax;
    // Linear in the reciprocals: a 50-200mm f/4-8 at 100 mm gives f/6. The logarithmic way below
    // gives about f/5.66.
    if (reciprocal)
        return 1 / Interpolate(1 / lens.amin, 1 / lens.amax, 1 / lens.fmin, 1 / lens.fmax, 1 / focalLength);
    return std::exp(Interpolate(std::log(lens.amin), std::log(lens.amax), std::log(lens.fmin),
                                std::log(lens.fmax), std::log(focalLength)));
}

}  // namespace

namespace Vyk
{

void SLensInfo::SetParams(float fmin, float fmax, float amin, float amax)
{
    // Thousandths keep values such as f/0.95 exact, as 950/1000.
    constexpr unsigned int kDenominator = 1000;
    lensInfo = {Rational_T<unsigned int>(fmin, kDenominator), Rational_T<unsigned int>(fmax, kDenominator),
                Rational_T<unsigned int>(amin, kDenominator), Rational_T<unsigned int>(amax, kDenominator)};
}

std::string SLensInfo::ToString() const
{
    return "fmin: " + lensInfo[0].ToString() + ", fmax: " + lensInfo[1].ToString() +
           ", amin: " + lensInfo[2].ToString() + ", amax: " + lensInfo[3].ToString();
}

void LensParams::CalcLensParams(const LensInfo& info)
{
    *this = {info[0].ToFloat(), info[1].ToFloat(), info[2].ToFloat(), info[3].ToFloat()};
}

// Not symmetric: 35-70 mm fits into 24-105 mm, but not the other way round.
bool LensParams::CompareFocalLengthWithTolerance(const LensParams& other) const
{
    return IsFocalInLensRange(fmin, other) && IsFocalInLensRange(fmax, other);
}

// A single zero makes the lens invalid, since interpolation divides by these values and takes
// their logarithms.
bool LensParams::IsValid() const { return std::min({fmin, fmax, amin, amax}) >= FLT_EPSILON; }

bool IsFocalInLensRange(float focalLength, const LensParams& lens)
{
    return lens.fmin - kFocalTolerance <= focalLength && focalLength <= lens.fmax + kFocalTolerance;
}

bool IsApertureInLensRange(float fNumber, const LensParams& lens)
{
    return lens.amin - kApertureTolerance <= fNumber && fNumber <= lens.amax + kApertureTolerance;
}

float GetApertureDiffActualInterpolated(const LensParams& lens, float focalLength, float fNumber,
                                        bool reciprocal)
{
    // Invalid input gives the largest float instead of an error, which places such a lens behind
    // those that could be compared.
    if (lens.IsValid() && std::min(focalLength, fNumber) >= FLT_EPSILON)
        return std::abs(fNumber - GetFNumberAt(lens, focalLength, reciprocal));
    LogErrorFmt("{}:{} {}", "Vyk::GetApertureDiffActualInterpolated", __LINE__,
                lens.IsValid() ? "image parameters are invalid." : "lens parameters are invalid.");
    return FLT_MAX;
}

std::vector<SLensInfo> FindLensesMatchingParams(const std::vector<SLensInfo>& candidates, float focalLength,
                                                float fNumber, bool reciprocal)
{
    // Sorted by difference, with ties in the order of the candidates. It holds pointers into the
    // argument, so the matches are copied out before returning.
    std::multimap<float, const SLensInfo*> lenses;
    for (const SLensInfo& candidate : candidates)
    {
        LensParams lens;
        lens.CalcLensParams(candidate.lensInfo);
        if (IsFocalInLensRange(focalLength, lens))
            lenses.emplace(GetApertureDiffActualInterpolated(lens, focalLength, fNumber, reciprocal),
                           &candidate);
    }
    const float window = reciprocal ? 0.39f : 0.15f;
    std::vector<SLensInfo> matches;
    for (const auto& [difference, lens] : lenses)
    {
        // The window is measured from the best difference, not from zero: differences of 0.5, 0.6
        // and 0.7 keep the first two with a window of 0.15. If no lens could be compared, for
        // instance because the f-number is 0, the differences are equal and every lens that fits
        // the focal length is returned.
        if (difference - lenses.begin()->first >= window) break;
        matches.push_back(*lens);
    }
    return matches;
}

}  // namespace Vyk
