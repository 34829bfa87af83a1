/*
 * Keeps a polynomial as a flat table of integer exponents, one row per term, beside a list of
 * coefficients, and evaluates it. New exponents enter through SetTerms, which also rebuilds the
 * row pointers, the degree and the flags that evaluation relies on. Sums and differences put the
 * terms of both sides in one list and then merge equal powers. Evaluation at one number uses
 * nested multiplication when the powers have no gap; otherwise terms share a table of low powers,
 * and pow_int supplies the rest. FillPowers and pow_int must keep the same order of
 * multiplication, since their results are mixed.
 */
#include <Vyk/Color/Math/Polynomial.h>
#include <Vyk/Foundation/FeatureToggles.h>

#include "Foundation/Log/FrameworkLog.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <map>
#include <numeric>

using Exception = CPolynome_nd::CPolynomeException;

namespace
{

/// From the power 0 on, in pairs: there must be room for an even number.
inline void FillPowers(double x, bool inSequence, double* powers, unsigned int count)
{
    // Both entries are written even for a count of 1, so the array needs room for two.
    powers[0] = 1;
    powers[1] = x;
    if (inSequence)
        for (unsigned int n = 2; n < count; ++n)
            powers[n] = powers[n - 1] * x;
    else
        for (unsigned int n = 2; n < count; n += 2)
        {
            // Halving n follows the squaring steps of pow_int: the powers 6 and 7 both come from
            // power 3, as r * r and r * (r * x). Another grouping could round differently.
            const double root = powers[n / 2];
            powers[n] = root * root;
            powers[n + 1] = root * (root * x);
        }
}

}  // namespace

std::string CPolynome_nd::CPolynomeException::GetMessage() const
{
    switch (code_)
    {
        case kDifferentNumbersOfVariables:
            return "Forbidden operation for polynomials with different number of variables.";
        case kZeroToNegativePower: return "Impossible to evaluate the polynomial in zero.";
        default: return "Unspecified polynomial error.";
    }
}

std::span<const int> CPolynome_nd::Terms::Exponents(std::size_t term) const
{
    return std::span(exponents).subspan(term * variables, variables);
}

// A row shorter than the number of variables is filled up with zeros by the resize. operator+
// needs this to add a constant, which has no exponents, to a polynomial with variables.
void CPolynome_nd::Terms::Add(std::span<const int> termExponents, double coefficient)
{
    coefficients.push_back(coefficient);
    exponents.insert(exponents.end(), termExponents.begin(), termExponents.end());
    exponents.resize(Count() * variables);
}

// Terms keep the order in which their powers first appear: 2xy + 3x + 4xy becomes 6xy + 3x. A sum
// of zero stays as a term.
void CPolynome_nd::Terms::AddUpEqualPowers()
{
    Terms sums{variables};
    std::map<std::vector<int>, std::size_t> places;
    for (std::size_t i = 0; i < Count(); ++i)
    {
        const std::span<const int> powers = Exponents(i);
        const auto [place, isNew] =
            places.try_emplace(std::vector<int>(powers.begin(), powers.end()), sums.Count());
        if (isNew) sums.Add(powers, 0);
        sums.coefficients[place->second] += coefficients[i];
    }
    *this = std::move(sums);
}

// For one variable only, since exponents are indexed by term. The range always includes power 0:
// exponents {3, 1, 3} with coefficients {2, 5, 4} become the powers 0 to 3 with {0, 5, 0, 6}. No
// terms at all become the constant 0.
void CPolynome_nd::Terms::InsertMissingPowers()
{
    // In 64 bits, the distance between two extreme int exponents cannot overflow.
    std::int64_t lowest = 0, highest = 0;
    for (const int exponent : exponents)
    {
        lowest = std::min<std::int64_t>(lowest, exponent);
        highest = std::max<std::int64_t>(highest, exponent);
    }
    std::vector<double> sums(highest - lowest + 1);
    for (std::size_t i = 0; i < Count(); ++i)
        sums[exponents[i] - lowest] += coefficients[i];

    coefficients = std::move(sums);
    exponents.resize(Count());
    std::iota(exponents.begin(), exponents.end(), static_cast<int>(lowest));
}

// The toggle is read once per object. A copy reads it anew, and an assignment leaves the target's
// setting alone.
CPolynome_nd::CPolynome_nd()
    : multipliesInSequence_(
          Vyk::FeatureToggles::IsEnabled(Vyk::FeatureToggles::Key::OptimizeDistortionForPolynomeProjection))
{
}

CPolynome_nd::CPolynome_nd(const double& constant) : CPolynome_nd() { SetTerms({0, {}, {constant}}); }

CPolynome_nd::CPolynome_nd(const std::vector<double>& coefficients) : CPolynome_nd()
{
    // Coefficient i belongs to power i; an empty list leaves the polynomial without terms.
    if (coefficients.empty()) return;
    std::vector<int> powers(coefficients.size());
    std::iota(powers.begin(), powers.end(), 0);
    SetTerms({1, std::move(powers), coefficients});
}

CPolynome_nd::CPolynome_nd(const std::vector<std::vector<short>>& exponents,
                           const std::vector<double>& coefficients)
    : CPolynome_nd()
{
    const std::size_t variables = exponents.empty() ? 0 : exponents.front().size();
    // The flat table does not record row lengths, so uneven rows have to be refused before they
    // are joined.
    const auto fits = [variables](const std::vector<short>& row) { return row.size() == variables; };
    if (exponents.size() != coefficients.size() || !std::ranges::all_of(exponents, fits))
    {
        Vyk::LogErrorFmt("{}: exponents table is not of homogeneous dimension",
                         "CPolynome_nd::CopierTableaux");
        throw Exception(Exception::kUnspecified);
    }
    Terms terms{static_cast<int>(variables), {}, coefficients};
    for (const std::vector<short>& row : exponents)
        terms.exponents.insert(terms.exponents.end(), row.begin(), row.end());
    SetSimplifiedTerms(std::move(terms));
}

CPolynome_nd::CPolynome_nd(int termCount, int variableCount, const int* const* exponents,
                           const double* coefficients)
    : CPolynome_nd()
{
    Terms terms{variableCount};
    for (int i = 0; i < termCount; ++i)
        terms.Add({exponents[i], static_cast<std::size_t>(variableCount)}, coefficients[i]);
    SetSimplifiedTerms(std::move(terms));
}

// A memberwise copy would leave rows_ pointing into the other object's exponents; SetTerms aims
// them at this object's own table.
CPolynome_nd::CPolynome_nd(const CPolynome_nd& other) : CPolynome_nd() { SetTerms(other.terms_); }

CPolynome_nd& CPolynome_nd::operator=(const CPolynome_nd& other)
{
    if (this != &other) SetTerms(other.terms_);
    return *this;
}

CPolynome_nd::~CPolynome_nd() = default;

// Every change of exponents must end here, because rows_, degree_ and both flags are derived from
// them. Pointers handed out earlier by the table getters are invalid afterwards. Negative
// exponents count as 0 in the degree, so x^3 * y^-2 has degree 3.
void CPolynome_nd::SetTerms(Terms terms)
{
    terms_ = std::move(terms);
    rows_.clear();
    degree_ = 0;
    for (std::size_t i = 0; i < terms_.Count(); ++i)
    {
        rows_.push_back(terms_.exponents.data() + i * terms_.variables);
        int degree = 0;
        for (const int exponent : terms_.Exponents(i))
            degree += std::max(exponent, 0);
        degree_ = std::max(degree_, degree);
    }

    const std::vector<int>& exponents = terms_.exponents;
    hasNegativeExponents_ = std::ranges::any_of(exponents, [](int exponent) { return exponent < 0; });
    // Powers {2, 3, 4} or a single power pass; {0, 2} and {1, 0} do not. At least one term is
    // required, so GetValeur may read the first and last without a check.
    const auto isGap = [](int exponent, int next) { return next != exponent + 1; };
    hasConsecutivePowers_ = terms_.variables == 1 && !exponents.empty() &&
                            std::ranges::adjacent_find(exponents, isGap) == exponents.end();
}

void CPolynome_nd::SetSimplifiedTerms(Terms terms)
{
    // The terms are stored first because HasDenseForm is asked about this object. When it says no,
    // they stay as given, duplicates included.
    SetTerms(std::move(terms));
    if (HasDenseForm()) CPolynome_nd::EliminerDoublons();
}

bool CPolynome_nd::EliminerDoublons()
{
    // The work is done on a copy, so terms_ stays intact until SetTerms takes the finished list.
    Terms terms = terms_;
    if (HasDenseForm())
        terms.InsertMissingPowers();
    else
        terms.AddUpEqualPowers();
    SetTerms(std::move(terms));
    return true;
}

CPolynome_nd CPolynome_nd::EliminerDoublons(const CPolynome_nd& polynomial) const
{
    CPolynome_nd result = polynomial;
    result.EliminerDoublons();
    return result;
}

int CPolynome_nd::GetDegrePolynome() const { return degree_; }
int CPolynome_nd::GetNbTermesPolynome() const { return static_cast<int>(terms_.Count()); }
int CPolynome_nd::GetNbVariables() const { return terms_.variables; }

// Callers may write into the tables, even into those of a polynomial that they may not assign to.

int** CPolynome_nd::GetTabExposants() const { return const_cast<int**>(rows_.data()); }
double* CPolynome_nd::GetCoefficientsPolynome() const
{
    return const_cast<double*>(terms_.coefficients.data());
}

bool CPolynome_nd::ComputeTabExposantsVec(std::vector<std::vector<short>>& exponents) const
{
    exponents.clear();
    for (std::size_t i = 0; i < terms_.Count(); ++i)
    {
        const std::span<const int> powers = terms_.Exponents(i);
        exponents.emplace_back(powers.begin(), powers.end());
    }
    return true;
}

bool CPolynome_nd::ComputeCoefficientsVec(std::vector<double>& coefficients) const
{
    // Without terms the output keeps its old content, whereas ComputeTabExposantsVec clears its
    // output and still returns true.
    if (terms_.Count() == 0) return false;
    coefficients = terms_.coefficients;
    return true;
}

CPolynome_nd CPolynome_nd::operator+(const CPolynome_nd& other) const
{
    const int variables = terms_.variables, otherVariables = other.terms_.variables;
    // A polynomial without variables is a constant and fits any other; two different counts above
    // zero do not mix.
    if (variables != otherVariables && variables != 0 && otherVariables != 0)
        throw Exception(Exception::kDifferentNumbersOfVariables);

    Terms terms{std::max(variables, otherVariables)};
    for (const Terms* summand : {&terms_, &other.terms_})
        for (std::size_t i = 0; i < summand->Count(); ++i)
            terms.Add(summand->Exponents(i), summand->coefficients[i]);
    CPolynome_nd sum;
    sum.SetTerms(std::move(terms));
    sum.EliminerDoublons();
    return sum;
}

CPolynome_nd CPolynome_nd::operator-(const CPolynome_nd& other) const { return *this + other * -1; }
// The sum is complete before it is assigned, so adding a polynomial to itself works.
CPolynome_nd& CPolynome_nd::operator+=(const CPolynome_nd& other) { return *this = *this + other; }
CPolynome_nd& CPolynome_nd::operator-=(const CPolynome_nd& other) { return *this = *this - other; }

CPolynome_nd& CPolynome_nd::operator*=(double factor)
{
    // Nothing that SetTerms derives depends on coefficients, so they can be scaled in place. A
    // factor of 0 keeps the terms.
    for (double& coefficient : terms_.coefficients)
        coefficient *= factor;
    return *this;
}

CPolynome_nd CPolynome_nd::operator*(double factor) const
{
    CPolynome_nd product = *this;
    product *= factor;
    return product;
}

bool CPolynome_nd::MultiplierPolynomeParScalaire(float factor, CPolynome_nd& result) const
{
    result = *this;
    result *= factor;
    return true;
}

bool CPolynome_nd::operator==(const CPolynome_nd& other) const
{
    if (terms_.variables != other.terms_.variables) return IsNull() && other.IsNull();
    // Cancelled terms stay in the difference with coefficient 0, so 2x equals 0 + 2x + 0x^2. The
    // comparison has no tolerance, and a NaN coefficient makes a polynomial unequal even to
    // itself.
    const CPolynome_nd difference = *this - other;
    return std::ranges::all_of(difference.terms_.coefficients, [](double c) { return c == 0; });
}

bool CPolynome_nd::IsNull() const
{
    return std::ranges::all_of(terms_.coefficients, [](double c) { return std::abs(c) < 1; });
}

double CPolynome_nd::pow_int(double x, int exponent) const
{
    if (exponent < 0)
    {
        if (x == 0) throw Exception(Exception::kZeroToNegativePower);
        x = 1 / x;
    }
    // Negating as unsigned also gives the right magnitude for the lowest int, where -exponent
    // would overflow.
    const unsigned int count = exponent < 0 ? 0u - exponent : exponent;
    double power = 1;
    // The second way goes from the highest bit down, squaring at each and multiplying by x where
    // it is set: for 5, binary 101, power runs x, x^2, x^5. An exponent of 0 gives 1, even for x =
    // 0.
    if (multipliesInSequence_)
        for (unsigned int i = 0; i < count; ++i)
            power *= x;
    else
        for (unsigned int bit = std::bit_floor(count); bit != 0; bit >>= 1)
            power *= count & bit ? power * x : power;
    return power;
}

double CPolynome_nd::GetValeur(const double* values) const
{
    // Terms share their powers, so the low ones are computed once, to the same bits as by pow_int.
    constexpr int kMaxVariables = 8, kMaxPowers = 16;
    double powers[kMaxVariables][kMaxPowers];
    const int variables = terms_.variables;
    // Degree 20 still fills just 16 powers. With more than 8 variables the count is 0, which sends
    // every exponent to pow_int.
    const unsigned int powerCount =
        variables <= kMaxVariables ? std::clamp(degree_, 0, kMaxPowers - 1) + 1 : 0;
    for (int i = 0; i < variables && powerCount > 0; ++i)
        FillPowers(values[i], multipliesInSequence_, powers[i], powerCount);

    // Passing an integral_constant makes the count a compile-time constant in that instance, so
    // the inner loop has a fixed length.
    const auto sumOfTerms = [&](auto variableCount) {
        const int count = variableCount;
        double sum = 0;
        const int* exponent = terms_.exponents.data();
        // One pointer walks the whole exponent table, row after row. As unsigned, a negative
        // exponent is huge, fails the range test and reaches pow_int, which inverts the value or
        // throws for zero.
        for (double term : terms_.coefficients)
        {
#pragma GCC unroll 2
            for (int i = 0; i < count; ++i, ++exponent)
                if (static_cast<unsigned int>(*exponent) < powerCount) [[likely]]
                    term *= powers[i][*exponent];
                else
                    term *= pow_int(values[i], *exponent);
            sum += term;
        }
        return sum;
    };
    // Two variables are a place in an image, and asked for each pixel.
    return variables == 2 ? sumOfTerms(std::integral_constant<int, 2>()) : sumOfTerms(variables);
}

double CPolynome_nd::GetValeur(double x) const
{
    if (hasNegativeExponents_ && x == 0) throw Exception(Exception::kZeroToNegativePower);
    if (terms_.variables > 1)
    {
        Vyk::LogErrorFmt(
            "{}: incorrect call. This function is dedicated to polynomials of variables <= 1 (current "
            "variables {})",
            "CPolynome_nd::GetValeur", terms_.variables);
        throw Exception(Exception::kUnspecified);
    }
    // A constant also goes this way, and x is then not read.
    if (!hasConsecutivePowers_) return GetValeur(&x);

    // With coefficients {3, 0, 2} and x = 2, value runs 2, 4, 11.
    double value = terms_.coefficients.back();
    for (std::size_t i = terms_.Count() - 1; i-- > 0;)
        value = value * x + terms_.coefficients[i];
    // The loop treats the first power as 0, so x^lowest is multiplied in afterwards: powers 2 to 4
    // are evaluated as x^2 times a quadratic.
    const int lowest = terms_.exponents.front();
    return lowest == 0 ? value : pow_int(x, lowest) * value;
}
