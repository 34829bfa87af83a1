#pragma once

#include <Vyk/Foundation/Export.h>
#include <Vyk/PixelProcessing/Buffers/VYKPixelGeneric.h>

class ImageTools;
class VYKBuffer;

// Statistics of all samples in the first plane, which are integers of 8 or 16 bits unless told otherwise. No
// pointer may be null.

/// Bounds are inclusive.
VYK_API bool CountPixelsInRangeBuffer(const ImageTools* tools, const VYKBuffer* buffer, int low, int high,
                                      unsigned int* count);

/// Fills 256 bins, or leaves them as they were.
VYK_API bool HistogrammeBuffer8u(const ImageTools* tools, const VYKBuffer* buffer, unsigned int* histogram);

// 16-bit results keep to the levels from 0 to 32767.

VYK_API bool MaxPixelsBuffer(const ImageTools* tools, const VYKBuffer* buffer, VYKPixelGeneric* max);
VYK_API bool MinPixelsBuffer(const ImageTools* tools, const VYKBuffer* buffer, VYKPixelGeneric* min);

/// Reads bytes, whatever the sample type.
VYK_API bool MeanPixelsBuffer8u(const ImageTools* tools, const VYKBuffer* buffer, float* mean);

/// 16u and 16x samples are read as 16s, so they must stay below 32768.
VYK_API bool MeanPixelsBuffer(const ImageTools* tools, const VYKBuffer* buffer, float* mean);

/// For 8u, 16s and 32f.
VYK_API bool MeanVariancePixelsBuffer(const ImageTools* tools, const VYKBuffer* buffer, float* mean,
                                      float* variance);

/// For buffers of the same size and depth.
VYK_API bool CovarianceSquarePixelsBuffer(const ImageTools* tools, const VYKBuffer* a, const VYKBuffer* b,
                                          float* meanA, float* meanB, float* covariance);
