#pragma once

#include <Vyk/Foundation/Export.h>
#include <Vyk/Foundation/Math/Matrix33.h>

#include <iosfwd>

namespace Vyk
{

// Matrices are stored row by row.

/// The output must be another array than the vector.
VYK_API void ApplyMatrix3x3(const float (&matrix)[3][3], const float (&vector)[3], float (&out)[3]);

/// The weight is the share of a. False when it is not between 0 and 1.
VYK_API bool BlendMatrix3x3(const float (&a)[3][3], const float (&b)[3][3], float weight, float (&out)[3][3]);
VYK_API bool CheckIfMatrixIsIdentity(const float (&matrix)[3][3]);
VYK_API void CopyMatrix3x3(const float (&source)[3][3], float (&destination)[3][3]);

/// False, with the output untouched, for a singular matrix. The output may be the matrix itself.
VYK_API bool InverseMatrix3x3(const float (&matrix)[3][3], float (&out)[3][3]);

/// False when the output is one of the factors.
VYK_API bool MultiplyMatrix3x3(const float (&a)[3][3], const float (&b)[3][3], float (&out)[3][3]);
VYK_API void SetIdentityMatrix(float (&matrix)[3][3]);

}  // namespace Vyk

/// One line for each value. T is float or double.
template <class T>
VYK_API std::ostream& operator<<(std::ostream& stream, const Matrix33<T>& matrix);
template <class T>
VYK_API std::ostream& operator<<(std::ostream& stream, const Vector3<T>& vector);
