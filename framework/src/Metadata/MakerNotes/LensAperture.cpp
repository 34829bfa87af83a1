/*
 * Adjusts the f-numbers of lenses: one function snaps a computed value to the standard scale, the
 * other fits the range of a lens to a known largest aperture.
 */
#include <Vyk/Metadata/MakerNotes/LensAperture.h>

#include <cmath>

namespace Vyk
{

Rational_T<unsigned int> GetCorrectedApertureForTC(const Rational_T<unsigned int>& fNumber)
{
    static constexpr float kStandardFNumbers[] = {
        1.0f, 1.1f, 1.2f, 1.4f, 1.6f, 1.8f, 2.0f, 2.2f, 2.5f, 2.8f, 3.2f, 3.5f, 4.0f, 4.5f, 5.0f, 5.6f,
        6.3f, 7.1f, 8.0f, 9.0f, 10,   11,   13,   14,   16,   18,   20,   22,   25,   29,   32};
    const float value = fNumber.ToFloat();
    float nearest = kStandardFNumbers[0];
    // Values beyond the scale end at 1 or 32. A product such as 2.8 * 1.4 = 3.92 becomes 4.
    for (const float candidate : kStandardFNumbers)
        if (std::abs(candidate - value) < std::abs(nearest - value)) nearest = candidate;
    return {nearest, fNumber.denominator};
}

LensInfo ApplyMaxApertureToLensInfo(const LensInfo& lensInfo, float fNumber)
{
    constexpr float kTolerance = 0.2f;
    const Rational_T<unsigned int> largest(fNumber, 10);
    LensInfo corrected = lensInfo;
    // With an fNumber of 2.8, a stated 3.5 becomes 2.8, while a stated 2 stays, being 0.8 wider.
    for (Rational_T<unsigned int>* aperture : {&corrected[2], &corrected[3]})
        if (largest < *aperture || fNumber - aperture->ToFloat() < kTolerance) *aperture = largest;
    return corrected;
}

}  // namespace Vyk
