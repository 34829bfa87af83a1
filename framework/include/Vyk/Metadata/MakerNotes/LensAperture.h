#pragma once

#include <Vyk/Metadata/Exif/PhotoValues.h>

namespace Vyk
{

/// The nearest standard f-number, with the same denominator.
VYK_API Rational_T<unsigned int> GetCorrectedApertureForTC(const Rational_T<unsigned int>& fNumber);

/// The lens with the largest aperture in place of f-numbers that are above it or just below.
VYK_API LensInfo ApplyMaxApertureToLensInfo(const LensInfo& lensInfo, float fNumber);

}  // namespace Vyk
