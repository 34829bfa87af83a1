/*
 * Checks the 3x3 matrix functions on small matrices whose results can be worked out by hand, and
 * the text form of vectors and matrices. The functions report failure through their return value,
 * so the tests also look at what a refused call leaves in its output.
 */
#include <Vyk/Foundation/Math/MatrixOperations.h>

#include <cmath>

#include <gtest/gtest.h>

using namespace Vyk;
using testing::PrintToString;

TEST(Matrix3x3, InvertsMultipliesAndBlends)
{
    const float matrix[3][3]{{2, 0, 1}, {0, 4, 0}, {1, 0, 1}};
    float inverse[3][3], product[3][3];
    ASSERT_TRUE(InverseMatrix3x3(matrix, inverse));
    ASSERT_TRUE(MultiplyMatrix3x3(matrix, inverse, product));
    EXPECT_TRUE(CheckIfMatrixIsIdentity(product));
    EXPECT_FALSE(CheckIfMatrixIsIdentity(matrix));
    // The output may not be one of the factors. The call is refused and product stays the
    // identity, which the blend below relies on.
    EXPECT_FALSE(MultiplyMatrix3x3(product, matrix, product));
    EXPECT_TRUE(CheckIfMatrixIsIdentity(product));

    const float vector[3]{1, 2, 3};
    float out[3];
    ApplyMatrix3x3(matrix, vector, out);
    EXPECT_EQ(std::vector<float>(out, out + 3), (std::vector<float>{5, 8, 4}));

    // The weight belongs to the first matrix: 0.25 * 2 + 0.75 * 1 = 1.25, and 0.25 * 4 + 0.75 * 1
    // = 1.75.
    ASSERT_TRUE(BlendMatrix3x3(matrix, product, 0.25f, inverse));
    EXPECT_EQ(inverse[0][0], 1.25f);
    EXPECT_EQ(inverse[1][1], 1.75f);
    EXPECT_FALSE(BlendMatrix3x3(matrix, product, 1.5f, inverse));

    // The determinant is -3 + 12 - 9 = 0. The output must keep the 1.25 from the blend.
    const float singular[3][3]{{1, 2, 3}, {4, 5, 6}, {7, 8, 9}};
    EXPECT_FALSE(InverseMatrix3x3(singular, inverse));
    EXPECT_EQ(inverse[0][0], 1.25f);
    // The determinant is only about 1e-30, yet the matrix has an inverse, so a small determinant
    // must not count as zero. Input and output may be the same array here.
    float tiny[3][3]{{1e-10f, 0, 0}, {0, 1e-10f, 0}, {0, 0, 1e-10f}};
    EXPECT_TRUE(InverseMatrix3x3(tiny, tiny));
    EXPECT_FLOAT_EQ(tiny[2][2], 1e10f);
}

TEST(Matrix3x3, PrintsItsValues)
{
    EXPECT_EQ(PrintToString(Vector3<float>(1, 2, 3)), "[0] = 1\n[1] = 2\n[2] = 3\n");
    EXPECT_EQ(PrintToString(Matrix33<double>(1, 2, 3, 4, 5, 6, 7, 8, 9)),
              "[0][0] = 1\n[0][1] = 2\n[0][2] = 3\n[1][0] = 4\n[1][1] = 5\n[1][2] = 6\n"
              "[2][0] = 7\n[2][1] = 8\n[2][2] = 9\n");
}
