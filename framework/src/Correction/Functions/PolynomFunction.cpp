/*
 * Turns stored monoms into a polynomial evaluator for the current parameters and computes its
 * values. CreateFunction builds the full polynomial, then puts in the bound values one after
 * another, so that the evaluator keeps just the variables still free. Where the range asks for
 * normalisation, bound values are normalised before they go in, and the evaluator carries the
 * source intervals to do the same with what Eval receives. Creation gives null for data that do
 * not fit together, while Eval and CreateReduced report through Fail.
 */
#include <Vyk/Correction/Functions/PolynomFunction.h>

#include "Correction/Functions/Fail.h"
#include "Correction/Functions/WorkBudget.h"
#include "Correction/Serialization/StoredLists.h"

#include <cstdlib>

#include <boost/container/small_vector.hpp>

using vykFoundation::Range;
using enum FunctionException::Status;

namespace
{

// Serves both forms of GetValeur: a double for one variable, or a pointer to one double per
// variable. The caller checks the count first, since a pointer carries no length.
template <class Place>
float ValueAt(const CPolynome_nd& polynomial, Place place)
{
    try
    {
        return static_cast<float>(polynomial.GetValeur(place));
    }
    catch (const CPolynome_nd::CPolynomeException&)
    {
        Fail(DivideByZero);
    }
}

/// Null for 0 to a negative power, and for a variable that it does not have.
std::unique_ptr<CPolynome_nd> Reduce(const CPolynome_nd& polynomial, int variable, float value)
{
    try
    {
        return std::unique_ptr<CPolynome_nd>(polynomial.GetPolynomeReduit(variable, value));
    }
    catch (const CPolynome_nd::CPolynomeException&)
    {
        return nullptr;
    }
}

/// An exponent costs its size: in one variable, every power up to it gets a term.
std::uint64_t WorkOfTerms(const std::vector<FunctionData_Polynom::Monom>& monoms)
{
    // Two monoms with exponents (0, 3) and (-2, 1) cost 2 + (1 + 3) + (2 + 1) = 9: a zero exponent
    // still counts as 1, and a negative one by its size.
    std::uint64_t work = monoms.size();
    for (const FunctionData_Polynom::Monom& monom : monoms)
        for (const short exponent : monom.GetExponents())
            work += std::max(std::abs(exponent), 1);
    return work;
}

/// Each free variable is normalised from the first of its intervals.
std::unique_ptr<ParameterNormalizationInfo> NormalizationOfFreeVariables(
    const std::vector<GenericParamId>& ids, const Range& range)
{
    std::vector<Interval> sources;
    for (const GenericParamId& id : ids)
    {
        const auto found = range.GetGPID2IntervalList().find(id);
        if (id.GetType() == GenericParamId::kFreeVariable && found != range.GetGPID2IntervalList().end() &&
            !found->second.empty())
            sources.push_back(found->second.front());
    }
    return std::make_unique<ParameterNormalizationInfo>(std::move(sources), range.GetNormalizedInterval());
}

}  // namespace

Function_Polynom::Function_Polynom(CPolynome_nd* polynomial, const ParameterNormalizationInfo* normalization)
    : polynomial_(polynomial), normalization_(normalization)
{
}

const ParameterNormalizationInfo* Function_Polynom::GetParameterNormalizationInfo() const
{
    return normalization_.get();
}

inline void Function_Polynom::CheckParameterCount(std::size_t count) const
{
    if (!polynomial_) Fail(CreationFailed);
    const std::size_t variables = polynomial_->GetNbVariables();
    if (count != variables) Fail(count > variables ? TooManyParameters : NotEnoughParameters);
}

inline float Function_Polynom::Normalized(std::size_t index, float value) const
{
    if (!normalization_) return value;
    const std::vector<Interval>& sources = normalization_->GetLocalParameterIntervalList();
    // The value is both input and output of NormalizeValue. The index test must stay in front, as
    // it keeps sources[index] within the list.
    if (index >= sources.size() ||
        !NormalizeValue(value, normalization_->GetNormalizedInterval(), sources[index], value))
        Fail(CannotNormalize);
    return value;
}

float Function_Polynom::Eval(float x) const
{
    CheckParameterCount(1);
    return ValueAt<double>(*polynomial_, Normalized(0, x));
}

float Function_Polynom::Eval(float first, float second) const
{
    CheckParameterCount(2);
    const double place[] = {Normalized(0, first), Normalized(1, second)};
    return ValueAt(*polynomial_, place);
}

float Function_Polynom::Eval(const std::vector<float>& parameters) const
{
    // One value takes the route with a plain double instead of an array. The class name in front
    // of Eval bypasses virtual dispatch, so an override in a derived class is not called from
    // here.
    if (parameters.size() == 1) return Function_Polynom::Eval(parameters[0]);
    CheckParameterCount(parameters.size());
    boost::container::small_vector<double, 8> place(parameters.size());
    for (std::size_t i = 0; i < place.size(); ++i)
        place[i] = Normalized(i, parameters[i]);
    return ValueAt(*polynomial_, place.data());
}

// Passes the count check only when no variable is left, as after CreateFunction has put in a value
// for each.
float Function_Polynom::Eval() const { return Eval(std::vector<float>()); }

const Function* Function_Polynom::CreateReduced(int index, float value) const
{
    if (!polynomial_) Fail(CreationFailed);
    std::unique_ptr<ParameterNormalizationInfo> remaining;
    if (normalization_)
    {
        std::vector<Interval> sources = normalization_->GetLocalParameterIntervalList();
        // Without normalisation this check is skipped, and Reduce answers a wrong index with null,
        // which ends in the same ReductionError.
        if (index < 0 || index >= std::ssize(sources)) Fail(ReductionError);
        value = Normalized(index, value);
        // The later variables move down by one, so their sources must too: after variable 1 of
        // three is fixed, the old source 2 stands at index 1. The list is a copy, and this
        // evaluator stays usable.
        sources.erase(sources.begin() + index);
        remaining = std::make_unique<ParameterNormalizationInfo>(std::move(sources),
                                                                 normalization_->GetNormalizedInterval());
    }
    std::unique_ptr<CPolynome_nd> reduced = Reduce(*polynomial_, index, value);
    if (!reduced) Fail(ReductionError);
    return new Function_Polynom(reduced.release(), remaining.release());
}

void FunctionData_Polynom::Monom::Write(OutputStream& stream) const
{
    stream << coefficient_;
    WriteList(stream, exponents_);
}

void FunctionData_Polynom::Monom::Read(InputStream& stream)
{
    stream >> coefficient_;
    ReadList(stream, exponents_);
}

void FunctionData_Polynom::AddMonom(float coefficient, const std::vector<short>& exponents)
{
    monoms_.emplace_back(coefficient, exponents);
}

void FunctionData_Polynom::AddMonom(Monom monom) { monoms_.push_back(std::move(monom)); }

CPolynome_nd* FunctionData_Polynom::CreatePolynom() const
{
    std::vector<std::vector<short>> exponents;
    std::vector<double> coefficients;
    for (const Monom& monom : monoms_)
    {
        // The monoms have to agree on the number of variables, and the first one sets it. With no
        // monoms the loop does not run, so monoms_[0] is not touched.
        if (monom.GetExponents().size() != monoms_[0].GetExponents().size()) return nullptr;
        exponents.push_back(monom.GetExponents());
        coefficients.push_back(monom.GetCoefficient());
    }
    return new CPolynome_nd(exponents, coefficients);
}

Function* FunctionData_Polynom::CreateFunction(const InternalEvaluatorP* params, const EvaluatorF*,
                                               const Range* range) const
{
    WorkBudget budget;
    if (!params) Fail(CreationFailed);
    const std::vector<GenericParamId>& ids = GetGenericParamIdList();
    // Paid before the polynomial is built, so that a huge exponent is refused before it takes
    // memory.
    budget.Spend(ids.size() + WorkOfTerms(monoms_));

    std::vector<GenericParamValue> values;
    if (!params->GetGenericParamValueList(ids, values)) return nullptr;
    std::unique_ptr<CPolynome_nd> polynomial(CreatePolynom());
    // The loop below reduces once per bound value, so there must be one value per variable before
    // it starts.
    if (!polynomial || std::ssize(values) != polynomial->GetNbVariables()) return nullptr;

    const bool normalizes = range && range->MustNormalize();
    for (const GenericParamValue& value : values)
    {
        // Unbound values belong to free variables and are left for Eval. With values that are
        // bound, unbound and bound, two reductions leave one variable.
        if (!value.IsBound()) continue;
        float x = value.GetValue();
        if (normalizes && !NormalizeValue(value, *range, range->GetNormalizedInterval(), x)) return nullptr;

        // The first variable even when a free one stands there: stored models may rely on it.
        budget.Spend(std::uint64_t{1} * polynomial->GetNbTermesPolynome() * polynomial->GetNbVariables());
        polynomial = Reduce(*polynomial, 0, x);
        if (!polynomial) return nullptr;
    }
    auto normalization = normalizes ? NormalizationOfFreeVariables(ids, *range) : nullptr;
    return new Function_Polynom(polynomial.release(), normalization.release());
}

void FunctionData_Polynom::Write(OutputStream& stream) const
{
    // The base part goes first, then the monoms and the fitting error; Read must take them in the
    // same order.
    FunctionData::Write(stream);
    WriteList(stream, monoms_);
    WriteList(stream, fittingError_);
}

void FunctionData_Polynom::Read(InputStream& stream)
{
    FunctionData::Read(stream);
    ReadList(stream, monoms_);
    ReadList(stream, fittingError_);
}
