#pragma once

#include <Vyk/Foundation/Export.h>
#include <Vyk/Foundation/Math/Matrix33.h>
#include <Vyk/Foundation/Samples/SampleFormat.h>

#include <initializer_list>

class VYKImageInfo;

namespace Vyk
{

class PixelData;

// With log set, a check that fails says why.

VYK_API bool CheckPixelDataValidAndSameSizes(const PixelData& input, const PixelData& output, bool log);

/// Also compares sample types and layouts.
VYK_API bool CheckPixelDataValidAndSameSpecs(const PixelData& input, const PixelData& output, bool log);

/// Logs a difference even without log; log only adds a line of its own.
VYK_API bool CheckPixelDataSameSizesNumChannels(const PixelData& input, const PixelData& output, bool log);

/// An empty list allows everything.
VYK_API bool CheckPixelDataTypesLayouts(const PixelData& pixelData, std::initializer_list<SampleType> types,
                                        std::initializer_list<SampleLayout> layouts, bool log = true);
VYK_API bool CheckPixelDataTypesLayouts(const VYKImageInfo& info, std::initializer_list<SampleType> types,
                                        std::initializer_list<SampleLayout> layouts, bool log = true);

/// Whether the matrix leaves gray as it is, within 1/128.
VYK_API bool CheckMatrixPreservesGray(const Matrix33<float>& matrix);

}  // namespace Vyk
