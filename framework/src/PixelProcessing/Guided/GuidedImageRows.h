#pragma once

#include <functional>

class VYKBuffer;
class VYKImage;

namespace Vyk
{

class Rect;

// The guided filter of images without buffers as large as they are. False when it has to be done with them,
// and for what they are to refuse.

bool GuidedFilterByRows(const VYKImage& input, const VYKImage& guide, const Rect& roi, int radius,
                        float epsilon, VYKImage& output);

/// Gives the means of the coefficients instead.
bool AverageCoefficientsByRows(const VYKImage& input, const VYKImage& guide, const Rect& roi, int radius,
                               float epsilon, VYKImage& meanA, VYKImage& meanB);

/// Gives the address of a row, from the first pixel that the image has.
using GetImageRow = std::function<const void*(int y)>;

/// The filter for an input with integer samples that comes row by row: first what the lower margin mirrors,
/// then all in turn.
bool GuidedFilterByRows(const VYKBuffer& input, const GetImageRow& getInputRow, const VYKImage& guide,
                        const Rect& roi, int radius, float epsilon, VYKImage& output);

}  // namespace Vyk
