#pragma once

#include <Vyk/Foundation/Export.h>

#include <vector>

class ImageTools;
class VYKImage;

namespace Vyk
{

class Rect;

// The steps of GuidedFilter.h, on buffers of floats whose rows follow each other without gaps. Of a buffer's
// rectangle only the size counts, and a buffer too short for it is refused. Results are resized.

/// The rectangle with a margin of twice the radius. The guide's buffer is left alone when the guide is the
/// input.
VYK_API bool GuidedFilterPrepareInput(const VYKImage& input, const VYKImage& guide, const Rect& roi,
                                      int radius, std::vector<float>& inputBuffer,
                                      std::vector<float>& guideBuffer, Rect& bufferRect);

// An empty guide stands for the input. With another guide the input becomes working storage.

VYK_API bool GuidedFilterComputeOutput(const Rect& rect, int radius, float epsilon, std::vector<float>& input,
                                       std::vector<float>& guide, std::vector<float>& output,
                                       const ImageTools* tools);
VYK_API bool GuidedFilterComputeMeans(const Rect& rect, int radius, float epsilon, std::vector<float>& input,
                                      std::vector<float>& guide, std::vector<float>& meanA,
                                      std::vector<float>& meanB, const ImageTools* tools);

/// Leaves a band as wide as the radius along the edges of the output as it is.
VYK_API void GuidedFilterApplyMeans(const Rect& rect, int radius, const std::vector<float>& guide,
                                    const std::vector<float>& meanA, const std::vector<float>& meanB,
                                    std::vector<float>& output, const ImageTools* tools);

/// Writes the rectangle of the output from a buffer with the margin.
VYK_API bool GuidedFilterRetrieveOutput(const Rect& roi, int radius, const std::vector<float>& buffer,
                                        const Rect& bufferRect, VYKImage& output);

/// The same from a buffer that holds just the rectangle.
VYK_API bool GuidedFilterRetrieveOutput(const Rect& roi, const std::vector<float>& buffer, VYKImage& output);

}  // namespace Vyk
