#pragma once

#include <cmath>

/// Row by row; the output may be the input. False, with the output untouched, for a determinant nearer to
/// zero than the tolerance.
template <class T>
bool InverseMatrix3x3WithTolerance(const T m[9], T out[9], T tolerance)
{
    const T c0 = m[4] * m[8] - m[5] * m[7];
    const T c1 = m[3] * m[8] - m[5] * m[6];
    const T c2 = m[3] * m[7] - m[4] * m[6];
    const T determinant = m[0] * c0 - m[1] * c1 + m[2] * c2;
    if (tolerance > std::abs(determinant)) return false;

    const T scale = 1 / determinant;
    const T inverse[9] = {
        c0,  -(m[1] * m[8] - m[2] * m[7]), m[1] * m[5] - m[2] * m[4],
        -c1, m[0] * m[8] - m[2] * m[6],    -(m[0] * m[5] - m[2] * m[3]),
        c2,  -(m[0] * m[7] - m[1] * m[6]), m[0] * m[4] - m[1] * m[3],
    };
    for (int i = 0; i < 9; ++i)
        out[i] = inverse[i] * scale;
    return true;
}
