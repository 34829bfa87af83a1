#pragma once

#include <Vyk/Foundation/Export.h>

class ImageTools;
class VYKImage;

namespace Vyk
{

class Rect;

// The guided filter smooths a rectangle of the input but keeps the edges of the guide, which may be the input
// itself. Contrasts well below epsilon are smoothed, where 1 stands for 255 or 32767. It reads twice the
// radius around the rectangle, and mirrors where an image has no pixels.
//
// The images are gray and of one size, with 8u, 16s or 32f samples; 16u and 16x count as signed. The output
// has the depth of the input and may be the input. Without tools the shared ones do the work.

VYK_API bool GuidedFilter(const VYKImage& input, const VYKImage& guide, VYKImage& output, const Rect& roi,
                          int radius, float epsilon, const ImageTools* tools);
VYK_API bool GuidedFilterExecuteFull(const VYKImage& input, const VYKImage& guide, const Rect& roi,
                                     int radius, float epsilon, VYKImage& output, const ImageTools* tools);

// The filter in two halves: the result is meanA * guide + meanB, for any guide. The means are 32f images.

VYK_API bool GuidedFilterExecuteOnlyMeans(const VYKImage& input, const VYKImage& guide, const Rect& roi,
                                          int radius, float epsilon, VYKImage& meanA, VYKImage& meanB,
                                          const ImageTools* tools);
VYK_API bool GuidedFilterApplyMeansAndGuide(const VYKImage& meanA, const VYKImage& meanB,
                                            const VYKImage& guide, const Rect& roi, VYKImage& output,
                                            const ImageTools* tools);

/// For comparisons: with the portable tools, and with windows that end where the pixels do. It reads 16u and
/// 16x as unsigned, and keeps integer results between 0 and what stands for 1.
VYK_API bool GuidedFilterRef(const VYKImage& input, const VYKImage& guide, VYKImage& output, const Rect& roi,
                             int radius, float epsilon);

// The checks that the filter begins with.

VYK_API bool GuidedFilterCheckParameters(const VYKImage& input, const VYKImage& guide, const Rect& roi,
                                         int radius, float epsilon, VYKImage& output);
VYK_API bool GuidedFilterCheckParameters(const VYKImage& input, const VYKImage& guide, const Rect& roi,
                                         int radius, float epsilon, VYKImage& meanA, VYKImage& meanB);

}  // namespace Vyk
