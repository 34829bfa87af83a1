/*
 * Checks the arithmetic of sparse polynomials and the transforms that derive, reduce, substitute
 * and interpolate them. Results are compared as lists of terms, so the order of the terms and the
 * zeros kept among them are part of what is fixed here. Wrong calls are checked by the number of
 * the exception they throw. Evaluation also runs with a feature toggle on and off, since it
 * selects another way to compute powers.
 */
#include <Vyk/Color/Math/Polynomial.h>
#include <Vyk/Color/Math/PolynomialTransforms.h>
#include <Vyk/Foundation/FeatureToggles.h>

#include "Support/LogCapture.h"

#include <cmath>
#include <memory>

#include <gtest/gtest.h>

using Exponents = std::vector<std::vector<short>>;
using Coefficients = std::vector<double>;
using Terms = std::pair<Exponents, Coefficients>;

namespace
{

// The using declarations make members of the base class public, so the tests can call them
// directly.
struct Polynomial : CPolynome_nd
{
    using CPolynome_nd::CPolynome_nd;
    // Inherited constructors do not include one from a base object, so it is written out.
    Polynomial(const CPolynome_nd& other) : CPolynome_nd(other) {}

    using CPolynome_nd::Combinaison;
    using CPolynome_nd::DevelopperVariable;
    using CPolynome_nd::GetCoeffPolyUneVariable;
    using CPolynome_nd::pow_int;
};

// Two polynomials that are equal as functions can differ here, because order and zero coefficients
// count.
Terms TermsOf(const CPolynome_nd& polynomial)
{
    Terms terms;
    polynomial.ComputeTabExposantsVec(terms.first);
    polynomial.ComputeCoefficientsVec(terms.second);
    return terms;
}

template <class Action>
int ThrownCode(Action action)
{
    // Other exceptions pass through and fail the test. -1 stands for no exception and cannot be
    // mistaken for the codes 0 to 3 expected below.
    try
    {
        action();
    }
    catch (const CPolynome_nd::CPolynomeException& exception)
    {
        return static_cast<int>(exception.GetCode());
    }
    return -1;
}

const CPolynome_nd x2y({{2, 1}}, {3});                    // 3 x^2 y
const CPolynome_nd inverse({{-1}, {0}, {1}}, {1, 1, 1});  // 1/x + 1 + x

}  // namespace

TEST(Polynomial, HasNoTermsAtFirst)
{
    const CPolynome_nd empty;
    const double values[]{3};
    // The 7 must survive, since a polynomial without terms reports false and writes nothing.
    Coefficients coefficients{7};
    EXPECT_EQ(empty.GetValeur(3), 0);
    EXPECT_EQ(empty.GetValeur(values), 0);
    EXPECT_TRUE(empty.IsNull());
    EXPECT_FALSE(empty.ComputeCoefficientsVec(coefficients));
    EXPECT_EQ(coefficients, Coefficients{7});
    // With no terms the arrays may be null, and the given count of 3 variables does not spoil
    // equality.
    EXPECT_TRUE(empty == CPolynome_nd(0, 3, nullptr, nullptr));

    const CPolynome_nd constant(2.5);
    EXPECT_EQ(constant.GetValeur(7), 2.5);
    EXPECT_EQ(constant.GetNbVariables(), 0);
}

TEST(Polynomial, AddsUpTerms)
{
    const CPolynome_nd x({{1}}, {1}), xy({{1, 1}}, {1});
    // Sums in one variable list every power from 0 up, so x - x keeps two zero terms. With several
    // variables, like terms are merged in place, new ones go to the end, and a cancelled one stays
    // with coefficient 0.
    EXPECT_EQ(TermsOf(CPolynome_nd({{0}, {2}}, {1, 2}) + x * 3), Terms({{0}, {1}, {2}}, {1, 3, 2}));
    EXPECT_EQ(TermsOf(x - x), Terms({{0}, {1}}, {0, 0}));
    EXPECT_EQ(TermsOf(xy + x2y + xy * 2), Terms({{1, 1}, {2, 1}}, {3, 3}));
    EXPECT_EQ(TermsOf(xy - xy), Terms({{1, 1}}, {0}));
    EXPECT_EQ(TermsOf(xy + 5), Terms({{1, 1}, {0, 0}}, {1, 5}));
    EXPECT_EQ((xy + x2y).GetDegrePolynome(), 3);
    // Two and three variables cannot be added, which is code 1.
    EXPECT_EQ(ThrownCode([&] { xy + CPolynome_nd({{1, 1, 1}}, {1}); }), 1);

    // A list of coefficients stands for the powers 0, 1 and so on. The explicit zero for power 0
    // does not prevent equality with the single term x.
    EXPECT_TRUE(x == Coefficients({0, 1}));
    // Equality has no tolerance, while IsNull below is loose: coefficients of 0.4 and -0.9 count
    // as null, and -1 does not.
    EXPECT_TRUE(x != x + 1e-12);
    EXPECT_TRUE(inverse == inverse);
    EXPECT_TRUE(CPolynome_nd(Coefficients{0.4, -0.9}).IsNull());
    EXPECT_FALSE(CPolynome_nd(-1).IsNull());
}

TEST(Polynomial, IsEvaluated)
{
    const double values[]{2, -3};
    // 3 * 4 * -3 + 1 = -35.
    EXPECT_EQ((x2y + 1).GetValeur(values), -35);
    EXPECT_EQ(CPolynome_nd({{3}, {0}}, {2, 1}).GetValeur(2), 17);
    EXPECT_EQ(inverse.GetValeur(2), 3.5);
    EXPECT_EQ((inverse + inverse).GetValeur(2), 7);
    // Infinity to the power 0 has to count as 1, otherwise the constant term could turn the sum
    // into NaN.
    EXPECT_TRUE(std::isinf(CPolynome_nd(Coefficients{1, 2}).GetValeur(INFINITY)));
    // 1/x at 0 is code 2. The literal is 0.0 because a plain 0 could also mean a null pointer for
    // the other overload.
    EXPECT_EQ(ThrownCode([] { inverse.GetValeur(0.0); }), 2);

    const VykTest::LogCapture log;
    // Code 0 covers three wrong calls: one value for two variables, terms of unequal length, and
    // two terms with one coefficient.
    EXPECT_EQ(ThrownCode([] { x2y.GetValeur(1); }), 0);
    EXPECT_EQ(ThrownCode([] { CPolynome_nd({{1}, {1, 2}}, {1, 1}); }), 0);
    EXPECT_EQ(ThrownCode([] { CPolynome_nd({{1}, {2}}, {1}); }), 0);
    EXPECT_EQ(log.Lines()[0],
              "ERROR CPolynome_nd::GetValeur: incorrect call. This function is dedicated to polynomials of "
              "variables <= 1 (current variables 2)");
}

TEST(Polynomial, RaisesToPowersInTwoWays)
{
    const auto key = Vyk::FeatureToggles::Key::OptimizeDistortionForPolynomeProjection;
    const Polynomial squares;
    // The toggle is on only while the second object is built, and the powers are computed after it
    // is off again. The objects can therefore differ only in what they took from it at
    // construction.
    Vyk::FeatureToggles::Enable(key);
    const Polynomial sequence;
    Vyk::FeatureToggles::Disable(key);
    for (const Polynomial* polynomial : {&squares, &sequence})
    {
        EXPECT_EQ(polynomial->pow_int(3, 0), 1);
        EXPECT_EQ(polynomial->pow_int(3, 5), 243);
        EXPECT_EQ(polynomial->pow_int(3, 17), 129140163);
        EXPECT_EQ(polynomial->pow_int(2, -3), 0.125);
        EXPECT_EQ(ThrownCode([&] { polynomial->pow_int(0, -1); }), 2);
    }
}

TEST(Polynomial, TableOfPowersChangesNoBit)
{
    const auto key = Vyk::FeatureToggles::Key::OptimizeDistortionForPolynomeProjection;
    const std::vector<double> values{1.1, -0.7, 1.3, 0.9, 1.7, 0.3, 2.1, 1.9, 0.6};
    // The order leaves the toggle off at the end, as later tests expect it.
    for (const bool inSequence : {true, false})
    {
        inSequence ? Vyk::FeatureToggles::Enable(key) : Vyk::FeatureToggles::Disable(key);
        // The counts of variables run up to 9, the number of values available, and the exponents
        // cover negative ones, 0 and values up to 19.
        for (const std::size_t variables : {2, 3, 8, 9})
            for (short exponent = -2; exponent < 20; ++exponent)
            {
                std::vector<short> exponents(variables, 1);
                exponents.back() = exponent;
                const Polynomial polynomial(Exponents{exponents}, Coefficients{0.3});
                // The product starts at the coefficient and takes the variables in order. Rounding
                // depends on that order and the comparison is exact, so evaluation has to multiply
                // in the same order.
                double expected = 0.3;
                for (std::size_t i = 0; i < variables; ++i)
                    expected *= polynomial.pow_int(values[i], exponents[i]);
                EXPECT_EQ(polynomial.GetValeur(values.data()), expected) << variables << ' ' << exponent;
            }
    }
}

TEST(PolynomialTransforms, DerivesAndReduces)
{
    CPolynome_nd result;
    EXPECT_TRUE(x2y.Derivate(0, result));
    // The derivative of 3 x^2 y by x is 6 x y. Below, a lone constant leaves one zero term, while
    // the constant beside other terms is dropped.
    EXPECT_EQ(TermsOf(result), Terms({{1, 1}}, {6}));
    EXPECT_TRUE(CPolynome_nd(Coefficients{5}).Derivate(0, result));
    EXPECT_EQ(TermsOf(result), Terms({{0}}, {0}));
    EXPECT_TRUE(inverse.Derivate(0, result));
    EXPECT_EQ(TermsOf(result), Terms({{-2}, {0}}, {-1, 1}));
    EXPECT_EQ(result.GetValeur(2), 0.75);

    // With x = 2, 3 x^2 y + y becomes 12 y + y = 13 y. The caller owns the returned object.
    const std::unique_ptr<CPolynome_nd> ofY((x2y + CPolynome_nd({{0, 1}}, {1})).GetPolynomeReduit(0, 2));
    EXPECT_EQ(TermsOf(*ofY), Terms({{0}, {1}}, {0, 13}));
    const std::unique_ptr<CPolynome_nd> constant(ofY->GetPolynomeReduit(0, 2));
    EXPECT_EQ(constant->GetNbVariables(), 0);
    EXPECT_EQ(constant->GetValeur(0.0), 26);
    const CPolynome_nd quotient({{1, -2}, {2, 1}}, {4, 1});
    const std::unique_ptr<CPolynome_nd> powers(quotient.GetPolynomeReduit(0, 3));
    // 4 x y^-2 + x^2 y at x = 3 is 12 y^-2 + 9 y. The powers in between are filled with zeros,
    // starting at the lowest one, even if it is negative.
    EXPECT_EQ(TermsOf(*powers), Terms({{-2}, {-1}, {0}, {1}}, {12, 0, 0, 9}));

    const VykTest::LogCapture log;
    // The valid indexes are 0 and 1 here. Both calls throw code 3, but just the first one writes a
    // log line.
    EXPECT_EQ(ThrownCode([&] { x2y.Derivate(2, result); }), 3);
    EXPECT_EQ(ThrownCode([] { x2y.GetPolynomeReduit(-1, 0); }), 3);
    EXPECT_EQ(log.Lines(), std::vector<std::string>{"ERROR CPolynome_nd::Derivate: invalid variable index"});
}

TEST(PolynomialTransforms, ReplacesVariables)
{
    Polynomial result;
    // Expands (2 x + 3)^2 into 9 + 12 x + 4 x^2. With an offset of 0 the result is the single term
    // 8 x^3, without zeros for lower powers. The object is its own output.
    EXPECT_TRUE(result.DevelopperVariable(2, 3, 2, result));
    EXPECT_EQ(TermsOf(result), Terms({{0}, {1}, {2}}, {9, 12, 4}));
    EXPECT_TRUE(result.DevelopperVariable(2, 0, 3, result));
    EXPECT_EQ(TermsOf(result), Terms({{3}}, {8}));
    EXPECT_EQ(result.Combinaison(5, 2), 10);
    EXPECT_EQ(result.Combinaison(2, 5), 0);
    // 30! does not fit in 64 bits, so this value cannot come from dividing whole factorials held
    // in such integers.
    EXPECT_EQ(result.Combinaison(30, 15), 155117520);

    // x becomes 2 x + 1 and y becomes 3 y, so 3 x^2 y turns into 9 y (4 x^2 + 4 x + 1). A zero
    // constant term comes first.
    EXPECT_TRUE(x2y.ChangementVariableLineaire({2, 3}, {1, 0}, result));
    EXPECT_EQ(TermsOf(result), Terms({{0, 0}, {0, 1}, {1, 1}, {2, 1}}, {0, 9, 36, 36}));
    EXPECT_FALSE(x2y.ChangementVariableLineaire({2}, {1}, result));
    EXPECT_TRUE(CPolynome_nd(4).ChangementVariableLineaire({}, {}, result));
    EXPECT_EQ(result.GetValeur(0.0), 4);

    const VykTest::LogCapture log;
    // A negative power has no finite expansion, so this is a wrong call with code 0.
    EXPECT_EQ(ThrownCode([&] { inverse.ChangementVariableLineaire({1}, {1}, result); }), 0);

    CPolynome_nd permuted = x2y;
    EXPECT_TRUE(permuted.PermuterVariables({1, 0}));
    EXPECT_EQ(TermsOf(permuted), Terms({{1, 2}}, {3}));
    // A list that is too short or names a variable twice gives false, while an unknown variable
    // throws. None of them may change the polynomial, which the last line checks.
    EXPECT_FALSE(permuted.PermuterVariables({0}));
    EXPECT_FALSE(permuted.PermuterVariables({0, 0}));
    EXPECT_EQ(ThrownCode([&] { permuted.PermuterVariables({0, 5}); }), 3);
    EXPECT_EQ(log.Lines().back(),
              "ERROR CPolynome_nd::PermuterVariables: the variable at index 1 is unknown");
    EXPECT_EQ(TermsOf(permuted), Terms({{1, 2}}, {3}));
}

TEST(PolynomialTransforms, GivesEachPowerATerm)
{
    int first[]{2}, second[]{-1};
    int* rows[]{first, second};
    double values[]{5, 6};
    int** exponents;
    double* coefficients;
    int count;
    // The powers -1 to 2 each get a term, so two terms become four. The arrays are allocated by
    // the call and belong to the caller, rows first and then the table of rows.
    Polynomial().GetCoeffPolyUneVariable(rows, values, 2, &exponents, &coefficients, &count);
    EXPECT_EQ(TermsOf(CPolynome_nd(count, 1, exponents, coefficients)),
              Terms({{-1}, {0}, {1}, {2}}, {6, 0, 0, 5}));
    for (int i = 0; i < count; ++i)
        delete[] exponents[i];
    delete[] exponents;
    delete[] coefficients;
}

TEST(PolynomialTransforms, TakesInAZoom)
{
    CPolynome_nd result;
    x2y.IncorporeZoomDansPoly(2, 1, 4, 7, result);
    // The term of degree 3 is divided by the zoom cubed: 3 / 8 = 0.375. The added terms are the
    // constant 7 and 4 / 2 = 2 for y.
    EXPECT_EQ(TermsOf(result), Terms({{2, 1}, {0, 0}, {0, 1}}, {0.375, 7, 2}));
    x2y.IncorporeZoomDansPoly(2, 1, 4, result);
    EXPECT_EQ(TermsOf(result), Terms({{2, 1}, {0, 1}}, {0.375, 0.125}));
    x2y.IncorporeZoomDansPoly(2, 0, 4, result);
    // In the shorter form the second argument picks the variable of the added term: y gets 1 / (2
    // * 4) = 0.125 and x gets 1 / 2. A polynomial in one variable, as below, comes back unchanged.
    EXPECT_EQ(TermsOf(result), Terms({{2, 1}, {1, 0}}, {0.375, 0.5}));
    CPolynome_nd(Coefficients{1, 2}).IncorporeZoomDansPoly(2, 0, 4, result);
    EXPECT_EQ(TermsOf(result), Terms({{0}, {1}}, {1, 2}));
}

TEST(PolynomialTransforms, Interpolates)
{
    // At x = 3 the first three are worth 7, 12 and 15, the numbers used below. The fourth is a
    // constant and has no variable.
    const CPolynome_nd polynomials[]{Coefficients{1, 2}, Coefficients{3, 0, 1}, Coefficients{0, 5}, -4.0};
    const auto& [p1, p2, p3, p4] = polynomials;
    CPolynome_nd result;
    ASSERT_TRUE(Interpolation1DPolynomes(p1, 2, p2, 4, result));
    // The position becomes a new first variable, ahead of x. Halfway between 2 and 4 the value is
    // (7 + 12) / 2 = 9.5.
    for (const auto& [t, expected] : {std::pair(2.0, 7.0), {4.0, 12.0}, {3.0, 9.5}})
        EXPECT_DOUBLE_EQ(result.GetValeur(std::vector{t, 3.0}.data()), expected);

    // The polynomials go around the rectangle: (0, 1), (2, 1), (2, 5), (0, 5). In its centre the
    // value is (7 + 12 + 15 + 7) / 4 = 10.25.
    ASSERT_TRUE(Interpolation2DPolynomes(p1, p2, p3, p1, 0, 2, 1, 5, result));
    const double places[][3]{{0, 1, 7}, {2, 1, 12}, {2, 5, 15}, {0, 5, 7}, {1, 3, 10.25}};
    for (const auto& [u, w, expected] : places)
        EXPECT_DOUBLE_EQ(result.GetValeur(std::vector{u, w, 3.0}.data()), expected);

    // Equal positions leave no distance to divide by. The result is emptied and does not keep the
    // earlier polynomial.
    EXPECT_FALSE(Interpolation1DPolynomes(p1, 2, p2, 2, result));
    EXPECT_EQ(result.GetNbTermesPolynome(), 0);
    EXPECT_EQ(ThrownCode([&] { Interpolation1DPolynomes(p1, 0, p4, 1, result); }), 1);
}

TEST(PolynomialTransforms, BringsFloatsToACommonScale)
{
    // One shift serves the whole array: 0.5 * 2^16 is 2^15, which fits the 15 given. Large inputs
    // take shift 0, not a negative one, and 0 takes 30, as does 1 with 31 bits, since 2^31 would
    // not fit an int. 1e30 is cut to the largest int.
    const struct
    {
        std::vector<float> input;
        int bits, shift;
        std::vector<int> output;
    } cases[]{
        {{0.5f, -0.25f}, 15, 16, {32768, -16384}},
        {{3, 1e6f}, 15, 0, {3, 1000000}},
        {{0}, 15, 30, {0}},
        {{1}, 31, 30, {1 << 30}},
        {{1e30f}, 31, 0, {2147483647}},
    };
    for (const auto& [input, bits, shift, output] : cases)
    {
        std::vector<int> fixed(input.size());
        // -1 is none of the expected shifts, so a call that does not write it is noticed.
        int chosen = -1;
        Vyk::TransformFloatArrayToFixedArray(static_cast<int>(input.size()), input.data(), fixed.data(),
                                             &chosen, bits);
        EXPECT_EQ(chosen, shift);
        EXPECT_EQ(fixed, output);
    }
}
