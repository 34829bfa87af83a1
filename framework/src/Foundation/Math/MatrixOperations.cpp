/*
 * Does arithmetic on 3x3 float matrices that callers keep as plain arrays, and prints matrices and
 * vectors of float and double. Results go to an array of the caller; a function that refuses its
 * input returns false and leaves that array untouched. Copies, blends and comparisons run over the
 * nine values as one sequence, while products go by row and column.
 */
#include <Vyk/Foundation/Math/MatrixOperations.h>

#include "Foundation/Math/MatrixInversion.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <ostream>

namespace Vyk
{

namespace
{

using Limits = std::numeric_limits<float>;

/// The first element of a matrix whose nine values follow each other.
template <class T>
T* Values(T (&matrix)[3][3])
{
    return &matrix[0][0];
}

}  // namespace

// Each row's result is written before the next row reads the vector, so out must not be the vector
// itself.
void ApplyMatrix3x3(const float (&matrix)[3][3], const float (&vector)[3], float (&out)[3])
{
    for (int row = 0; row < 3; ++row)
        out[row] = matrix[row][0] * vector[0] + matrix[row][1] * vector[1] + matrix[row][2] * vector[2];
}

// The weight is the share of a: 0 gives b, 1 gives a. With 0.25, an element that is 8 in a and 4
// in b becomes 0.75 * 4 + 0.25 * 8 = 5. Each result needs only the two values at its own place, so
// out may be a or b.
bool BlendMatrix3x3(const float (&a)[3][3], const float (&b)[3][3], float weight, float (&out)[3][3])
{
    if (weight < 0 || weight > 1) return false;
    for (int i = 0; i < 9; ++i)
        Values(out)[i] = (1 - weight) * Values(b)[i] + weight * Values(a)[i];
    return true;
}

bool CheckIfMatrixIsIdentity(const float (&matrix)[3][3])
{
    const Matrix33<float> identity;
    // The tolerance is absolute, about 1.2e-7 for each element. A NaN fails the comparison, so a
    // matrix with one is no identity.
    return std::equal(Values(matrix), Values(matrix) + 9, identity.values.begin(),
                      [](float a, float b) { return std::abs(a - b) <= Limits::epsilon(); });
}

void CopyMatrix3x3(const float (&source)[3][3], float (&destination)[3][3])
{
    std::copy_n(Values(source), 9, Values(destination));
}

bool InverseMatrix3x3(const float (&matrix)[3][3], float (&out)[3][3])
{
    // A determinant below that is zero, or has no reciprocal.
    return InverseMatrix3x3WithTolerance(Values(matrix), Values(out), Limits::min());
}

bool MultiplyMatrix3x3(const float (&a)[3][3], const float (&b)[3][3], float (&out)[3][3])
{
    // Each input element is read for three results, so writing over an input would spoil those
    // still to come.
    if (&out == &a || &out == &b) return false;
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column)
            out[row][column] = a[row][0] * b[0][column] + a[row][1] * b[1][column] + a[row][2] * b[2][column];
    return true;
}

void SetIdentityMatrix(float (&matrix)[3][3]) { std::ranges::copy(Matrix33<float>().values, Values(matrix)); }

}  // namespace Vyk

template <class T>
std::ostream& operator<<(std::ostream& stream, const Matrix33<T>& matrix)
{
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column)
            stream << '[' << row << "][" << column << "] = " << matrix(row, column) << '\n';
    return stream;
}

template <class T>
std::ostream& operator<<(std::ostream& stream, const Vector3<T>& vector)
{
    for (int i = 0; i < 3; ++i)
        stream << '[' << i << "] = " << vector[i] << '\n';
    return stream;
}

// The bodies of these templates are in a source file, so other files can link only to the types
// instantiated here.
template VYK_API std::ostream& operator<<(std::ostream&, const Matrix33<float>&);
template VYK_API std::ostream& operator<<(std::ostream&, const Matrix33<double>&);
template VYK_API std::ostream& operator<<(std::ostream&, const Vector3<float>&);
template VYK_API std::ostream& operator<<(std::ostream&, const Vector3<double>&);
