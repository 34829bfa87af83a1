/*
 * Tests polynomials in several variables, some of which are known when the evaluator is made while
 * the others are passed at evaluation. A description holds parameter ids and monomials; creating
 * an evaluator puts the known values in and, if the range asks for it, normalizes the variables.
 * Descriptions that do not fit mostly yield no evaluator, whereas failures during evaluation are
 * reported as a status.
 */
#include <Vyk/Correction/Functions/PolynomFunction.h>
#include <Vyk/Correction/Functions/SimpleFunctions.h>

#include "FakeModel.h"

#include <gtest/gtest.h>

using namespace VykTest;
using vykFoundation::Range;

namespace
{

FunctionData_Polynom Describe(const std::vector<GenericParamId>& ids,
                              const std::vector<FunctionData_Polynom::Monom>& monoms)
{
    FunctionData_Polynom data;
    data.SetGenericParamIdList(ids);
    for (const auto& monom : monoms)
        data.AddMonom(monom);
    return data;
}

/// x + 2y, onto [-1, 1].
Function_Polynom Plane(std::vector<Interval> sources)
{
    return {new CPolynome_nd({{1, 0}, {0, 1}}, {1, 2}),
            new ParameterNormalizationInfo(std::move(sources), Closed(-1, 1))};
}

}  // namespace

TEST(PolynomFunction, PutsKnownValuesInForTheFirstVariables)
{
    FakeModel model;
    model.numbers[10] = 4;
    model.Add(7, new FunctionData_Constant(0.5f));
    const FunctionPointer function =
        model.Create(Describe({Global(10), Reference(7), Free(0)}, {{2, {1, 0, 1}}, {3, {0, -1, 2}}}));
    // 2 * 4 * 10 = 80 and 3 * 0.5^-1 * 10^2 = 600 add up to 680.
    EXPECT_EQ(function->Eval(10), 680);
    EXPECT_EQ(function->Eval(Floats{10}), 680);
    EXPECT_EQ(EvalStatus(*function, {}), 2);
    EXPECT_EQ(ThrownStatus([&] { function->Eval(1.f, 2.f); }), 3);

    EXPECT_EQ(model.Create(Describe({Global(10)}, {{1, {2}}}))->Eval(), 16);
    // The known value takes the first variable although its id is listed second: 4^2 * 3 = 48, not
    // 3^2 * 4 = 36.
    EXPECT_EQ(model.Create(Describe({Free(0), Global(10)}, {{1, {2, 1}}}))->Eval(3), 48);
    const auto ofThree = model.Create(Describe({Free(0), Free(1), Free(2)}, {{1, {1, 2, 3}}}));
    EXPECT_EQ(ofThree->Eval({5, 3, 2}), 360);
}

TEST(PolynomFunction, NormalizesKnownAndFreeVariablesByTheRange)
{
    FakeModel model;
    model.numbers[10] = 30;
    const auto data = Describe({Global(10), Free(0)}, {{1, {1, 0}}, {100, {0, 1}}});
    Range range;
    range.AddIntervalList(Global(10), {Closed(0, 10), Closed(20, 40)});
    range.AddIntervalList(Free(0), {Closed(0, 4), Closed(4, 1000)});
    EXPECT_EQ(model.Create(data, &range)->Eval(8), 830);
    range.SetNormalizedInterval(Interval(-1, 1, false, false));
    // The known 30 is scaled by the outermost bounds of its intervals, 0 to 40, and becomes 0.5.
    // The free 8 is scaled by its first interval alone, 0 to 4, and becomes 3: 0.5 + 100 * 3 =
    // 300.5.
    EXPECT_EQ(model.Create(data, &range)->Eval(8), 300.5f);

    // Both variables need an interval of some width. Each of these ranges leaves one variable out,
    // and the first also gives the other a width of 0.
    for (Range unusable : {RangeOf(Global(10), Interval(30)), RangeOf(Free(0), Closed(0, 4))})
    {
        unusable.SetNormalizedInterval(Closed(-1, 1));
        EXPECT_EQ(model.Create(data, &unusable), nullptr);
    }
}

TEST(PolynomFunction, HasNoEvaluatorWhenTheDescriptionDoesNotFit)
{
    FakeModel model;
    model.numbers[10] = 0;
    // In turn: a parameter without a value, two exponents for three parameters, monomials of
    // unequal length, and a known 0 raised to -1.
    for (const auto& data : {
             Describe({Global(11)}, {{1, {1}}}),
             Describe({Free(0), Free(1), Free(2)}, {{1, {1, 1}}}),
             Describe({Free(0), Free(1)}, {{1, {1, 1}}, {1, {1}}}),
             Describe({Global(10), Free(0)}, {{1, {-1, 1}}}),
         })
        EXPECT_EQ(model.Create(data), nullptr);
    EXPECT_EQ(ThrownStatus([] { FunctionData_Polynom().CreateFunction(nullptr, nullptr, nullptr); }), 9);
}

TEST(PolynomFunction, ReportsWhatCannotBeEvaluated)
{
    const FakeModel model;
    EXPECT_EQ(EvalStatus(*model.Create(Describe({Free(0)}, {{1, {-1}}})), {0}), 11);
    EXPECT_EQ(EvalStatus(*model.Create(Describe({Free(0), Free(1)}, {{1, {1, -1}}})), {1, 0}), 11);
    // Normalization fails if a variable's interval has no width or, as in the next line, if there
    // is no interval for it.
    EXPECT_EQ(EvalStatus(Plane({Closed(0, 10), Interval(4)}), {1, 4}), 8);
    EXPECT_EQ(EvalStatus(Plane({Closed(0, 10)}), {1, 4}), 8);
    EXPECT_EQ(EvalStatus(Function_Polynom(nullptr, nullptr), {1}), 9);
}

TEST(PolynomFunction, FixesOneParameter)
{
    const Function_Polynom plane = Plane({Closed(0, 10), Closed(0, 100)});
    // 10 becomes 1, and 200 becomes 3 because values beyond the source interval are not clamped: 1
    // + 2 * 3 = 7.
    EXPECT_EQ(plane.Eval(10.f, 200.f), 7);
    // The value to fix is given before normalization, and the variable left over keeps its own
    // source interval.
    EXPECT_EQ(FunctionPointer(plane.CreateReduced(0, 10))->Eval(200), 7);
    EXPECT_EQ(FunctionPointer(plane.CreateReduced(1, 200))->Eval(10), 7);
    for (const int index : {-1, 2})
        EXPECT_EQ(ThrownStatus([&] { plane.CreateReduced(index, 0); }), 6);
    // A constant polynomial has no variable to fix, so even index 0 is out of range.
    EXPECT_EQ(ThrownStatus([] { Function_Polynom(new CPolynome_nd(1.0), nullptr).CreateReduced(0, 0); }), 6);
}
