#pragma once

#include <Vyk/Foundation/Export.h>

class CPolynome_nd;

/// A polynomial with one more variable, the first, that equals p1 at t1 and p2 at t2. False when both places
/// are the same.
VYK_API bool Interpolation1DPolynomes(const CPolynome_nd& p1, const float& t1, const CPolynome_nd& p2,
                                      const float& t2, CPolynome_nd& result);

/// The same with two more variables: p1 at (u1, w1), p2 at (u2, w1), p3 at (u2, w2) and p4 at (u1, w2).
VYK_API bool Interpolation2DPolynomes(const CPolynome_nd& p1, const CPolynome_nd& p2, const CPolynome_nd& p3,
                                      const CPolynome_nd& p4, const float& u1, const float& u2,
                                      const float& w1, const float& w2, CPolynome_nd& result);

namespace Vyk
{

/// Multiplies by 2^shift, with the largest shift up to 30 that keeps all values between -2^bits and 2^bits.
VYK_API void TransformFloatArrayToFixedArray(int count, const float* input, int* output, int* shift,
                                             int bits);

}  // namespace Vyk
