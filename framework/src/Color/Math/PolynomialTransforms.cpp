/*
 * Derives new polynomials from existing ones: derivatives, products, substitutions, permutations,
 * zooms and interpolations, plus a conversion of floats to scaled integers. Most methods build a
 * separate list of terms and hand it to SetTerms, so the result may be the polynomial being read.
 * MultiplicationExterne is the core of substitution and interpolation: it treats the variables of
 * its two factors as distinct and puts those of its argument first. Callers rely on that order.
 */
#include <Vyk/Color/Math/Polynomial.h>
#include <Vyk/Color/Math/PolynomialTransforms.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Math/FloatToInt.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <memory>
#include <set>

using Exception = CPolynome_nd::CPolynomeException;

namespace
{

/// Exact up to 53 bits.
double Binomial(int n, int k)
{
    // Outside 0 to n the coefficient is 0. C(n, k) equals C(n, n - k), so the shorter product is
    // taken.
    if (k < 0 || k > n) return 0;
    double result = 1;
    // Multiplying before dividing keeps each intermediate result a whole number: for C(5, 2) it
    // runs 5, then 5 * 4 / 2 = 10.
    for (int i = 1; i <= std::min(k, n - k); ++i)
        result = result * (n - i + 1) / i;
    return result;
}

// The weight is the argument of the product, so its variables come before those of the polynomial.
CPolynome_nd Weighted(const CPolynome_nd& polynomial, const CPolynome_nd& weight)
{
    CPolynome_nd product;
    polynomial.MultiplicationExterne(weight, product);
    return product;
}

/// The polynomial x in the variables x and y, or y when the axis is not 0.
CPolynome_nd Coordinate(int axis)
{
    const std::vector<short> powers = axis == 0 ? std::vector<short>{1, 0} : std::vector<short>{0, 1};
    return {std::vector(1, powers), {1}};
}

/// scale * (u - x) * (w - y) in the variables x and y.
CPolynome_nd BilinearWeight(float scale, float u, float w)
{
    return {{{0, 0}, {0, 1}, {1, 0}, {1, 1}}, {scale * u * w, -scale * u, -scale * w, scale}};
}

}  // namespace

bool CPolynome_nd::Derivate(int variable, CPolynome_nd& result) const
{
    // Without terms any variable index is accepted, even one that would throw below.
    if (terms_.Count() == 0)
    {
        result = CPolynome_nd();
        return true;
    }
    if (variable < 0 || variable >= terms_.variables)
    {
        Vyk::LogErrorFmt("{}: invalid variable index", "CPolynome_nd::Derivate");
        throw Exception(Exception::kInvalidVariable);
    }
    Terms derivative{terms_.variables};
    for (std::size_t i = 0; i < terms_.Count(); ++i)
    {
        const std::span<const int> powers = terms_.Exponents(i);
        // A term without the variable has derivative 0 and is left out. Negative powers follow the
        // same rule as positive ones: x^-2 becomes -2x^-3.
        if (powers[variable] == 0) continue;
        derivative.Add(powers, powers[variable] * terms_.coefficients[i]);
        // Counts back from the end into the row just added: with two variables, variable 0 is at
        // end()[-2]. Thus 3x^2 * y becomes 6xy.
        --derivative.exponents.end()[variable - terms_.variables];
    }
    result.SetSimplifiedTerms(std::move(derivative));
    return true;
}

// Puts a number in place of one variable and removes its column: 3x^2 * y + xy at x = 2 gives 12y
// + 2y, merged to 14y. The caller must delete the result. A value of 0 throws if the variable has
// a negative power.
CPolynome_nd* CPolynome_nd::GetPolynomeReduit(int variable, double value) const
{
    if (variable < 0 || variable >= terms_.variables) throw Exception(Exception::kInvalidVariable);
    if (terms_.variables == 1) return new CPolynome_nd(GetValeur(value));

    Terms reduced{terms_.variables - 1};
    for (std::size_t i = 0; i < terms_.Count(); ++i)
    {
        const std::span<const int> powers = terms_.Exponents(i);
        std::vector<int> remaining(powers.begin(), powers.end());
        remaining.erase(remaining.begin() + variable);
        reduced.Add(remaining, pow_int(value, powers[variable]) * terms_.coefficients[i]);
    }
    if (reduced.variables == 1)
        reduced.InsertMissingPowers();
    else
        reduced.AddUpEqualPowers();
    // The unique_ptr frees the object should SetTerms throw; ownership passes on only at the end.
    auto result = std::make_unique<CPolynome_nd>();
    result->SetTerms(std::move(reduced));
    return result.release();
}

// Works on the given tables alone, not on this polynomial's terms. The caller must release each
// exponent row, the table of rows and the coefficients with delete[]. A count of 0 still yields
// one term, the constant 0.
void CPolynome_nd::GetCoeffPolyUneVariable(int** exponents, double* coefficients, int count,
                                           int*** denseExponents, double** denseCoefficients,
                                           int* denseCount) const
{
    Terms terms{1};
    for (int i = 0; i < count; ++i)
        terms.Add({exponents[i], 1}, coefficients[i]);
    terms.InsertMissingPowers();

    *denseCount = static_cast<int>(terms.Count());
    *denseExponents = new int*[terms.Count()];
    for (std::size_t i = 0; i < terms.Count(); ++i)
        (*denseExponents)[i] = new int[1]{terms.exponents[i]};
    *denseCoefficients = new double[terms.Count()];
    std::ranges::copy(terms.coefficients, *denseCoefficients);
}

void CPolynome_nd::MultiplicationExterne(const CPolynome_nd& other, CPolynome_nd& result) const
{
    const Terms& first = other.terms_;
    // If either factor has no terms, the product is an empty polynomial without variables.
    Terms product{first.Count() * terms_.Count() == 0 ? 0 : first.variables + terms_.variables};
    for (std::size_t i = 0; i < first.Count(); ++i)
        for (std::size_t j = 0; j < terms_.Count(); ++j)
        {
            const std::span<const int> powers = first.Exponents(i), ownPowers = terms_.Exponents(j);
            // Every pair of terms gives one: 3a^2 multiplied by an argument 2b has the exponents
            // {1, 2} and the coefficient 6.
            product.coefficients.push_back(terms_.coefficients[j] * first.coefficients[i]);
            product.exponents.insert(product.exponents.end(), powers.begin(), powers.end());
            product.exponents.insert(product.exponents.end(), ownPowers.begin(), ownPowers.end());
        }
    result.SetTerms(std::move(product));
    result.EliminerDoublons();
}

int CPolynome_nd::Combinaison(int n, int k) const
{
    // The cap is needed from C(34, 17) = 2333606220 on, which no longer fits a 32-bit int.
    return static_cast<int>(std::min<double>(Binomial(n, k), std::numeric_limits<int>::max()));
}

bool CPolynome_nd::DevelopperVariable(double factor, double offset, int exponent, CPolynome_nd& result) const
{
    // Without an offset there is a single term, which is why negative exponents work here but not
    // below.
    if (offset == 0)
    {
        result.SetTerms({1, {exponent}, {pow_int(factor, exponent)}});
        return true;
    }
    if (exponent < 0)
    {
        Vyk::LogErrorFmt("{}: a sum has no expansion to the power {}", "CPolynome_nd::DevelopperVariable",
                         exponent);
        throw Exception(Exception::kUnspecified);
    }
    // Binomial expansion of (factor * x + offset)^exponent in rising powers: factor 2, offset 3
    // and exponent 2 give 9 + 12x + 4x^2.
    Terms expansion{1};
    for (int k = 0; k <= exponent; ++k)
        expansion.Add(std::array{k},
                      Binomial(exponent, k) * pow_int(factor, k) * pow_int(offset, exponent - k));
    result.SetTerms(std::move(expansion));
    return true;
}

bool CPolynome_nd::ChangementVariableLineaire(const std::vector<float>& factors,
                                              const std::vector<float>& offsets, CPolynome_nd& result) const
{
    const std::size_t variables = terms_.variables;
    // A mismatch in size returns false and leaves the result untouched.
    if (factors.size() != variables || offsets.size() != variables) return false;

    CPolynome_nd sum;
    // A zero term with the full set of variables keeps their number even when this polynomial has
    // no terms.
    sum.SetTerms({terms_.variables, std::vector<int>(variables), {0}});
    for (std::size_t i = 0; i < terms_.Count(); ++i)
    {
        // The constant 1 survives only when there are no variables; otherwise the first pass
        // replaces it.
        CPolynome_nd product(1), power;
        // Runs from the last variable to the first because each product puts the new variable in
        // front: z, then (y, z), then (x, y, z).
        for (std::size_t j = variables; j-- > 0;)
        {
            DevelopperVariable(factors[j], offsets[j], terms_.Exponents(i)[j], power);
            if (j + 1 == variables)
                product = power;
            else
                product.MultiplicationExterne(power, product);
        }
        sum += product * terms_.coefficients[i];
    }
    result = sum;
    return true;
}

bool CPolynome_nd::PermuterVariables(const std::vector<int>& order)
{
    const std::size_t variables = terms_.variables;
    if (order.size() != variables) return false;
    // Distinct entries here and the range check below together make the order a permutation. A
    // duplicate is reported through the return value, an unknown index by an exception.
    if (std::set(order.begin(), order.end()).size() != variables)
        return Vyk::FailFmt("{}: the specified vector does not encode a permutation",
                            "CPolynome_nd::PermuterVariables");
    const auto isUnknown = [this](int variable) { return variable < 0 || variable >= terms_.variables; };
    if (const auto unknown = std::ranges::find_if(order, isUnknown); unknown != order.end())
    {
        Vyk::LogErrorFmt("{}: the variable at index {} is unknown", "CPolynome_nd::PermuterVariables",
                         unknown - order.begin());
        throw Exception(Exception::kInvalidVariable);
    }

    Terms permuted = terms_;
    // i - i % variables is the start of the row. Place j receives the old exponent of variable
    // order[j], so order {2, 0, 1} turns {5, 6, 7} into {7, 5, 6}.
    for (std::size_t i = 0; i < permuted.exponents.size(); ++i)
        permuted.exponents[i] = terms_.exponents[i - i % variables + order[i % variables]];
    SetTerms(std::move(permuted));
    return true;
}

// Replaces x by x / zoom and y by y / zoom, then adds the other polynomial. It must not be the
// same object as the result, which is overwritten first.
void CPolynome_nd::AddToZoomed(float zoom, const CPolynome_nd& addition, CPolynome_nd& result) const
{
    result = *this;
    // With any other number of variables the result is a plain copy, without the addition.
    if (result.terms_.variables != 2) return;
    for (std::size_t i = 0; i < result.terms_.Count(); ++i)
    {
        const std::span<const int> powers = result.terms_.Exponents(i);
        // Both variables are scaled alike, so only the sum of the powers counts: with zoom 2, 8xy
        // becomes 2xy. Exponents do not change, so SetTerms is not needed.
        result.terms_.coefficients[i] *= pow_int(1 / zoom, powers[0] + powers[1]);
    }
    result += addition;
}

void CPolynome_nd::IncorporeZoomDansPoly(const float& zoom, const int& axis, const float& centre,
                                         const float& offset, CPolynome_nd& result) const
{
    // The constant has no variables and is widened by operator+. With zoom 2, centre 100 and axis
    // 0, the addition is offset + 50x; zoom 1 adds the offset alone.
    AddToZoomed(zoom, CPolynome_nd(offset) + Coordinate(axis) * ((1 - 1 / zoom) * centre), result);
}

void CPolynome_nd::IncorporeZoomDansPoly(const float& zoom, const int& axis, const float& ratio,
                                         CPolynome_nd& result) const
{
    const float factor = 1 - 1 / zoom;
    AddToZoomed(zoom, Coordinate(axis) * (axis == 0 ? factor : factor / ratio), result);
}

bool Interpolation1DPolynomes(const CPolynome_nd& p1, const float& t1, const CPolynome_nd& p2,
                              const float& t2, CPolynome_nd& result)
{
    if (t1 == t2)
    {
        result = CPolynome_nd();
        return false;
    }
    const float span = t2 - t1;
    // The weights (t2 - t) / span and (t - t1) / span in rising powers of t. For t1 = 1 and t2 = 3
    // they are 1.5 - 0.5t and -0.5 + 0.5t, which give 1 and 0 at t = 1. The result has t as its
    // first variable, followed by those of p1 and p2.
    const std::vector<double> weight1{t2 / span, -1 / span}, weight2{-t1 / span, 1 / span};
    result = Weighted(p1, weight1) + Weighted(p2, weight2);
    return true;
}

bool Interpolation2DPolynomes(const CPolynome_nd& p1, const CPolynome_nd& p2, const CPolynome_nd& p3,
                              const CPolynome_nd& p4, const float& u1, const float& u2, const float& w1,
                              const float& w2, CPolynome_nd& result)
{
    if (u1 == u2 || w1 == w2)
    {
        result = CPolynome_nd();
        return false;
    }
    const float scale = 1 / ((w2 - w1) * (u2 - u1));
    // Each weight is 1 at its own corner and 0 at the other three. The corners go around the
    // rectangle: p1 at (u1, w1), p2 at (u2, w1), p3 at (u2, w2), p4 at (u1, w2). The negative
    // scale makes up for the one reversed factor in the weights of p2 and p4.
    result = Weighted(p1, BilinearWeight(scale, u2, w2)) + Weighted(p2, BilinearWeight(-scale, u1, w2)) +
             Weighted(p3, BilinearWeight(scale, u1, w1)) + Weighted(p4, BilinearWeight(-scale, u2, w1));
    return true;
}

// Finds one power of two for the whole array, so that output / 2^shift approximates input. For
// {0.5, -3} and 4 bits the limit is 16: shift 2 gives 2 and -12, while shift 3 would reach -24.
void Vyk::TransformFloatArrayToFixedArray(int count, const float* input, int* output, int* shift, int bits)
{
    *shift = 0;
    if (count < 1) return;
    // Scaling keeps the order of values, so checking the two extremes covers the rest.
    const auto [lowest, highest] = std::minmax_element(input, input + count);
    const float limit = std::ldexp(1.0f, bits & 31);
    // The next shift is tested before it is taken. It never goes below 0, so values already beyond
    // the limit are not scaled down, and an array of zeros stops at 30.
    while (*shift < 30 && std::ldexp(*lowest, *shift + 1) >= -limit &&
           std::ldexp(*highest, *shift + 1) <= limit)
        ++*shift;
    std::transform(input, input + count, output,
                   [shift](float value) { return TruncateToInt(std::ldexp(value, *shift)); });
}
