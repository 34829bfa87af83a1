#pragma once

#include <Vyk/Foundation/Export.h>

#include <array>

namespace Vyk
{

class PixelData;

namespace ip_ipp
{

// Images of one type, layout and size, with planes of gray or RGB. 16s results saturate.

VYK_API bool AddPixelData(const PixelData& src1, const PixelData& src2, PixelData& dst);
VYK_API bool AddPixelData(const PixelData& src, PixelData& srcdst);
VYK_API bool SubtractPixelData(const PixelData& src1, const PixelData& src2, PixelData& dst);
VYK_API bool MaxPixelData(const PixelData& src, PixelData& srcDst);
VYK_API bool MinPixelData(const PixelData& src, PixelData& srcDst);

/// Limits every sample of planar 8u, 16s or 32f pixels.
VYK_API bool ClampPixelData(PixelData& srcDst, float clampMin, float clampMax);

}  // namespace ip_ipp

namespace ip_cpp
{

VYK_API bool AddPixelData(const PixelData& src1, const PixelData& src2, PixelData& dst);
VYK_API bool AddPixelData(const PixelData& src, PixelData& srcdst);
VYK_API bool SubtractPixelData(const PixelData& src1, const PixelData& src2, PixelData& dst);
VYK_API bool MaxPixelData(const PixelData& src, PixelData& srcDst);
VYK_API bool MinPixelData(const PixelData& src, PixelData& srcDst);

/// Also takes infinite bounds for 32f.
VYK_API bool ClampPixelData(PixelData& srcDst, float clampMin, float clampMax);

}  // namespace ip_cpp

/// Replaces each sample of 8u or 16s planes by (sample - offset) * scale, rounded and saturated.
VYK_API void ApplyLinearTransformOnPixelData_throws(PixelData& pixelData, float offset, float scale);

/// Compresses 16s RGB planes by a curve from [0, maximum] to itself with the factor as its slope at 0.
VYK_API void ApplyNakaRushton_throws(const PixelData& inputPixelData, PixelData& outputPixelData,
                                     const std::array<float, 3>& factors, float maximum);
VYK_API void ApplyNakaRushton_throws(const PixelData& inputPixelData, PixelData& outputPixelData,
                                     float factor, float maximum);

/// Undoes the curve.
VYK_API void UnapplyNakaRushton_throws(const PixelData& inputPixelData, PixelData& outputPixelData,
                                       const std::array<float, 3>& factors, float maximum);

}  // namespace Vyk
