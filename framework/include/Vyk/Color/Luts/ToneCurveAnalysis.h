#pragma once

#include <Vyk/Foundation/Export.h>

namespace Vyk
{

class DumpManager;
class Lut;

// Functions that return bool log why they fail.

/// The slope between stepLeft entries before and stepRight entries behind each entry, as 32f.
VYK_API bool ComputeDerivativeLUT(const Lut& input, Lut& output, int stepLeft, int stepRight);

/// The difference in stops between the levels at which two 16s curves reach the middle.
VYK_API bool ComputeExposureBias(const Lut& inLut1, const Lut& inLut2, float& bias);

/// Equal neighbours count as increasing.
VYK_API bool IsLUTIncreasing(const Lut& lut, bool& isLUTIncreasing);

/// Raises each entry to the largest before it. The output may be the input.
VYK_API bool MakeLUTIncreasing(const Lut& input, Lut& output);

/// The index that comes nearest to each level of an increasing table.
VYK_API bool InverseGrowingLUT(const Lut& input, Lut& output);

/// The inverse of an increasing 16s curve of full size, as 32f with one more entry.
VYK_API Lut InverseLutAndExtend_throws(const Lut& lut);

/// Replaces the highlights of a 16s curve, from the threshold level on, by a smooth end.
VYK_API bool RegularizeBodyToneCurve(Lut& toneCurve, short threshold);

/// Replaces the highlights of a 16s curve by a straight line that starts at thresholdX or before.
VYK_API bool RegularizeBodyToneCurveByLinearExtrapolation(Lut& toneCurve, int thresholdX);

/// Looks for the level at which the highlights of a 16s curve stop bending down.
VYK_API bool LookForInflectionPointInHighlight(const Lut& toneCurve, int& inflectionPoint, bool& found,
                                               DumpManager& dumpManager);

}  // namespace Vyk
