#pragma once

#include <Vyk/Metadata/Exif/PhotoValues.h>

#include <string>
#include <vector>

namespace Vyk
{

/// A lens that an image may have been taken with.
struct VYK_API SLensInfo
{
    std::string name;
    LensInfo lensInfo;

    /// Focal lengths in millimetres, then the f-numbers, all kept as thousandths.
    void SetParams(float fmin, float fmax, float amin, float amax);

    /// The numbers without the name.
    std::string ToString() const;
};

/// The ranges of a lens. The first f-number belongs to the shortest focal length.
struct VYK_API LensParams
{
    float fmin = 0;
    float fmax = 0;
    float amin = 0;
    float amax = 0;

    void CalcLensParams(const LensInfo& lensInfo);
    bool CompareFocalLengthWithTolerance(const LensParams& other) const;
    bool IsValid() const;
    bool operator==(const LensParams&) const = default;
};

// With the tolerance of what cameras record.
VYK_API bool IsFocalInLensRange(float focalLength, const LensParams& lens);
VYK_API bool IsApertureInLensRange(float fNumber, const LensParams& lens);

/// Distance between the f-number and the one that the lens has at the focal length. Between its ends, either
/// reciprocals are interpolated or logarithms. The largest float for invalid numbers.
VYK_API float GetApertureDiffActualInterpolated(const LensParams& lens, float focalLength, float fNumber,
                                                bool reciprocal);

/// The lenses that fit the focal length and come nearest to the f-number, the best first.
VYK_API std::vector<SLensInfo> FindLensesMatchingParams(const std::vector<SLensInfo>& candidates,
                                                        float focalLength, float fNumber, bool reciprocal);

}  // namespace Vyk
