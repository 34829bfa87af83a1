#pragma once

#include <Vyk/Foundation/Export.h>

class ImageTools;
class VYKBuffer;

// No pointer may be null.

/// Counts the samples of the first plane, which are 8u or 16s, in bins of equal width.
VYK_API bool Histogram(const ImageTools* tools, const VYKBuffer* buffer, int binCount,
                       unsigned int* histogram);

/// With 256 bins.
VYK_API bool HistogramBuffer(const ImageTools* tools, const VYKBuffer* buffer, unsigned int* histogram);

/// The share of the bins from start up to, but without, end. 0 for an empty histogram.
VYK_API bool HistogramProportionInRange(const int* histogram, int binCount, int start, int end,
                                        float& proportion);

/// How many percent of the samples lie in the bins up to low and from high on, of 256. The bounds keep to
/// 0 <= low < high <= 254.
VYK_API bool PercentOfPixelofGreyLevelOutOfBoundHistogram8u(const ImageTools* tools, const VYKBuffer* buffer,
                                                            int low, int high, int* percent);

// The rest takes histograms of 256 bins.

/// The first level, from the low or the high end, at which so many percent of the samples are reached.
VYK_API bool ComputeValueFromPercentThreshHistogram8u(const ImageTools* tools, const unsigned int* histogram,
                                                      unsigned char* value, int percent, bool fromLow);

// The lowest and the highest level that occur; 255 and 0 when none does.

VYK_API bool MinHistogram8u(const ImageTools* tools, const unsigned int* histogram, unsigned char* level);
VYK_API bool MaxHistogram8u(const ImageTools* tools, const unsigned int* histogram, unsigned char* level);
VYK_API bool MinMaxHistogram8u(const ImageTools* tools, const unsigned int* histogram, unsigned char* min,
                               unsigned char* max);

// Among the levels from low to high. Means lose their fraction, and are 0 without samples.

VYK_API bool MeanHistogram8u(const ImageTools* tools, const unsigned int* histogram, unsigned char low,
                             unsigned char high, unsigned char* result);

/// Weighs each level with the fourth power of its count.
VYK_API bool MeanSqrHistogram8u(const ImageTools* tools, const unsigned int* histogram, unsigned char low,
                                unsigned char high, unsigned char* result);

/// The lowest of the most frequent levels.
VYK_API bool PeakHistogram8u(const ImageTools* tools, const unsigned int* histogram, unsigned char low,
                             unsigned char high, unsigned char* result);
