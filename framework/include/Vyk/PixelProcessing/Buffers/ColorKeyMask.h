#pragma once

#include <Vyk/Foundation/Export.h>

class VYKImage;

/// Writes a plane of 8 bits: 255 where the colour of a pixel lies in all four windows, falling to 0 within
/// the transition outside them. The source has three planes of 8 or 16 bits.
///
/// The windows are those of the first, the third and the second plane, in percent of the luminance, and that
/// of the luminance itself. None may be empty, nor the transition. Weights have as many bits as the precision
/// says, at most 7.
VYK_API bool ComputeMask(const VYKImage* src, VYKImage* mask, int transition, int precision,
                         const int lows[4], const int highs[4]);
