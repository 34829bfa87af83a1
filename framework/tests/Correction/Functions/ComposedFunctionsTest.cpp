/*
 * Checks how functions are built from stored data and evaluated, alone and nested inside each
 * other. Function data goes into a fake model under an id, and references, calls, switches and
 * interpolations then reach other functions through that id. Failures show as the status of a
 * thrown exception, and -1 means that none was thrown. The last group checks the work budget,
 * which ends circular, too deep or exploding constructions in an exception, both on creation and
 * on evaluation.
 */
#include <Vyk/Correction/Functions/GridFunction.h>
#include <Vyk/Correction/Functions/InterpolatedFunctions.h>
#include <Vyk/Correction/Functions/PolynomFunction.h>
#include <Vyk/Correction/Functions/SimpleFunctions.h>
#include <Vyk/Correction/Functions/SwitchFunction.h>

#include "FakeModel.h"
#include "Support/LogCapture.h"

#include <cmath>

#include <gtest/gtest.h>

using namespace VykTest;
using vykFoundation::Range;

namespace
{

/// factor * (10x + y), which shows the order of its parameters.
FunctionData* TwoDigits(float factor = 1)
{
    auto* data = new FunctionData_Polynom;
    data->SetGenericParamIdList({Free(0), Free(1)});
    // The exponents follow the order of the ids above, so {1, 0} stands for x and {0, 1} for y.
    data->AddMonom(10 * factor, {1, 0});
    data->AddMonom(factor, {0, 1});
    return data;
}

FunctionData* Between(FunctionData* first, FunctionData* second)
{
    auto* data = new FunctionData_InterpolationOfFunction;
    // The interpolation runs over the last parameter: 0 gives the first function, 1 the second.
    // The parameters before it go to the functions themselves.
    data->SetDatasDim1({0, 1}, {first, second}, new Interpolator_Linear);
    return data;
}

int CreationStatus(const FakeModel& model, const FunctionData& data)
{
    return ThrownStatus([&] { model.Create(data); });
}

bool ExhaustsBudget(const FakeModel& model, int id)
{
    // Status 3 of this exception type marks an exhausted budget. Any other exception type passes
    // through, and a function that does get created is deleted again.
    return ThrownStatus<FunctionEvaluationException>([&] { delete model.CreateFunction(id); }) == 3;
}

}  // namespace

TEST(SimpleFunctions, ConstantsCheckTheirParameters)
{
    const Function_Constant constant(2.5f);
    EXPECT_EQ(constant.Eval(Floats()), 2.5f);
    EXPECT_EQ(ThrownStatus([&] { constant.Eval(1); }), 3);

    const Function_ConstantList list({10, 20, 30});
    // Without an argument the list gives its length, whereas an empty parameter vector is an error
    // with status 2.
    EXPECT_EQ(list.Eval(), 3);
    // Indices are cut towards zero, so 2.9 reads entry 2 and -0.5 reads entry 0.
    EXPECT_EQ(list.Eval(2.9f), 30);
    EXPECT_EQ(list.Eval(-0.5f), 10);
    // 4294967296 is 2^32, which would wrap to entry 0 in 32 bits, so the range has to be checked
    // before converting. NAN has to fail that check as well.
    for (const float index : {3.f, -1.f, 4294967296.f, 1e30f, NAN})
        EXPECT_EQ(EvalStatus(list, {index}), 1) << index;
    EXPECT_EQ(EvalStatus(list, {}), 2);
    EXPECT_EQ(EvalStatus(list, {0, 0}), 3);
}

TEST(SimpleFunctions, OnlyOneMissingParameterHasADefault)
{
    FakeModel model;
    EXPECT_EQ(model.Create(FunctionData_VKParamId(202)), nullptr);
    // A missing parameter 203 counts as 1, whereas a missing 202 gives no function at all.
    EXPECT_EQ(model.Create(FunctionData_VKParamId(203))->Eval(), 1);
    model.numbers[203] = 7;
    EXPECT_EQ(model.Create(FunctionData_VKParamId(203))->Eval(), 7);
}

TEST(SimpleFunctions, CallsGiveTheFirstParametersAndDefaultsTheLast)
{
    FakeModel model;
    model.Add(1, TwoDigits());
    const FunctionPointer call = model.Create(FunctionData_Call(1, {new FunctionData_Constant(4)}));
    // The call puts its own 4 first and the caller's 2 after it: 10 * 4 + 2 = 42.
    EXPECT_EQ(call->Eval(2), 42);
    EXPECT_EQ(EvalStatus(*call, {}), 0);

    const Function_DefaultParameters withDefault(*model.CreateFunction(1), {4});
    // The default goes last: 10 * 2 + 4 = 24.
    EXPECT_EQ(withDefault.Eval(2), 24);
    EXPECT_EQ(ThrownStatus([&] { withDefault.Eval(); }), 2);
}

TEST(SimpleFunctions, CallsNeedTheirFunctionAndEveryArgument)
{
    FakeModel model;
    model.Add(1, TwoDigits());
    // Parameter 9 has no value, so function 2 exists as data but cannot be created.
    model.Add(2, new FunctionData_VKParamId(9));
    EXPECT_EQ(CreationStatus(model, FunctionData_Call(2, {})), 9);
    // An argument must yield a value by itself. A null one, one that cannot be created and one
    // that needs parameters all fail alike.
    for (FunctionData* argument : std::vector<FunctionData*>{nullptr, new FunctionData_Ref(2), TwoDigits()})
        EXPECT_EQ(CreationStatus(model, FunctionData_Call(1, {argument})), 9);
    // The second argument, which looks up functions by id, is null here.
    EXPECT_EQ(ThrownStatus([&] { FunctionData_Call().CreateFunction(&model, nullptr, nullptr); }), 7);
    EXPECT_EQ(ThrownStatus([&] { FunctionData_Ref().CreateFunction(&model, nullptr, nullptr); }), 7);
}

TEST(SwitchFunction, TakesTheFirstCaseThatAppliesAndHandsItsRangeOn)
{
    Range first = RangeOf(Global(5), Closed(0, 10));
    first.AddInterval(Free(0), Closed(0, 10));
    first.AddInterval(Free(1), Closed(0, 10));
    // Parameters are stretched from 0..10 to 0..20 before they reach the chosen function.
    first.SetNormalizedInterval(Closed(0, 20));
    FunctionData_Switch data;
    data.AddCase(first, TwoDigits());
    data.AddCase(RangeOf(Global(5), Closed(0, 20)), TwoDigits());

    FakeModel model;
    model.numbers[5] = 5;
    // 1 and 2 become 2 and 4, hence 10 * 2 + 4 = 24.
    EXPECT_EQ(model.Create(data)->Eval(1.f, 2.f), 24);
    model.numbers[5] = 15;
    // The second case has no intervals for free variables, and the range passed in from outside
    // does not replace its own, so the result is the plain 12.
    EXPECT_EQ(model.Create(data, &first)->Eval(1.f, 2.f), 12);

    const LogCapture log;
    model.numbers[5] = 25;
    EXPECT_EQ(ThrownStatus<FunctionEvaluationException>([&] { model.Create(data); }), 2);
    EXPECT_TRUE(log.Contains(
        "Cannot find appropriate range: \ncase 1: { id: 5=25 in [0, 10] }\ncase 2: { id: 5=25 in [0, 20] }"));

    data.SetDefaultFunctionData(TwoDigits(-1));
    // The default function gets no stretching from the outer range either, otherwise this would be
    // -24.
    EXPECT_EQ(model.Create(data, &first)->Eval(1.f, 2.f), -12);
    // One case without a function makes the whole switch unusable, even though it does not apply
    // and a default exists.
    data.AddCase(first, nullptr);
    EXPECT_EQ(model.Create(data), nullptr);
}

TEST(InterpolatedFunctions, AreLinearBetweenTheNodesAndZeroOutside)
{
    FunctionData_InterpolationOfValue data;
    data.SetDatas({{1}, {2}, {4}}, {10, 30, 40}, new Interpolator_Linear);
    FakeModel model;
    const FunctionPointer function = model.Create(data);
    // Between nodes 1 and 2, 1.25 gives 10 + 0.25 * 20 = 15. Both end nodes still belong to the
    // table, while NAN counts as outside.
    const float cases[][2] = {{0.5f, 0}, {1, 10}, {1.25f, 15}, {2, 30}, {3, 35}, {4, 40}, {5, 0}, {NAN, 0}};
    for (const auto& [x, value] : cases)
        EXPECT_EQ(function->Eval(x), value) << x;
    EXPECT_EQ(EvalStatus(*function, {}), 0);

    model.Add(1, Between(TwoDigits(), TwoDigits(5)));
    const FunctionPointer ofFunctions(model.CreateFunction(1));
    // The functions give 12 and 60 for 1 and 2, and a quarter of the way between them is 24.
    EXPECT_EQ(ofFunctions->Eval({1, 2, 0.25f}), 24);
    EXPECT_EQ(EvalStatus(*ofFunctions, {}), 2);
    EXPECT_EQ(EvalStatus(*ofFunctions, {1, 2, 3, 0.25f}), 3);
}

TEST(InterpolatedFunctions, RefuseIncompleteData)
{
    FakeModel model;
    const Interpolator_Linear linear;
    // In turn: no interpolator, no points, a point without coordinates, and fewer values than
    // points.
    const std::tuple<std::vector<Floats>, Floats, bool> cases[] = {{{{1}, {2}}, {1, 2}, false},
                                                                   {{}, {}, true},
                                                                   {{{1}, {}, {2}}, {1, 2, 3}, true},
                                                                   {{{1}, {2}}, {1}, true}};
    for (const auto& [points, values, hasInterpolator] : cases)
    {
        FunctionData_InterpolationOfValue data;
        data.SetDatas(points, values, hasInterpolator ? new Interpolator_Linear : nullptr);
        EXPECT_EQ(CreationStatus(model, data), 9);
        // Constructing the function directly bypasses the check on creation, so the evaluation has
        // to refuse the same data itself.
        const Function_InterpolationOfValue function(points, values, hasInterpolator ? &linear : nullptr);
        EXPECT_EQ(EvalStatus(function, {1.5f}), 0);
    }

    model.Add(1, Between(new FunctionData_Constant(3), nullptr));
    EXPECT_EQ(CreationStatus(model, FunctionData_Ref(1)), 9);

    // A function that has no evaluator for this image matters only where it is needed.
    model.Add(1, Between(new FunctionData_Constant(3), new FunctionData_VKParamId(9)));
    const FunctionPointer function(model.CreateFunction(1));
    // At 0 only the first node is needed. At 0.5 the missing second one takes part and the
    // evaluation fails.
    EXPECT_EQ(function->Eval(0), 3);
    EXPECT_EQ(EvalStatus(*function, {0.5f}), 0);
}

TEST(WorkBudget, EndsEveryKindOfCircle)
{
    // The polynomial takes the value of function 1 as its parameter, and the switches need that
    // value to choose a case. As each is stored as function 1, creating it requires itself.
    auto* polynomial = new FunctionData_Polynom;
    polynomial->SetGenericParamIdList({Reference(1)});
    auto* byReference = new FunctionData_Switch;
    byReference->AddCase(RangeOf(Reference(1), Interval(0)), TwoDigits());
    auto* byCall = new FunctionData_Switch;
    byCall->AddCase(RangeOf({GenericParamId::kFunctionCall, 0, new FunctionData_Ref(1)}, Interval(0)),
                    TwoDigits());

    FakeModel model;
    for (FunctionData* circle : std::vector<FunctionData*>{
             new FunctionData_Ref(1), new FunctionData_Call(1, {}), polynomial, byReference, byCall})
    {
        model.Add(1, circle);
        EXPECT_TRUE(ExhaustsBudget(model, 1));
    }
}

TEST(WorkBudget, AllowsTwoHundredLevels)
{
    FakeModel model;
    model.Add(1, new FunctionData_Constant(7));
    // Function n is a chain of n levels. 200 still works, and 201 is one too many.
    for (int id = 2; id <= 201; ++id)
        model.Add(id, new FunctionData_Ref(id - 1));
    EXPECT_TRUE(ExhaustsBudget(model, 201));
    EXPECT_EQ(model.GetConstantFunctionValue(200), 7);
}

TEST(WorkBudget, BoundsWorkThatDoublesWithEachLevel)
{
    FakeModel model;
    // Each function refers to the one below twice, so function n has 2^(n-1) leaves. 60 levels are
    // within the allowed depth, but 2^59 leaves are not affordable.
    for (int id = 2; id <= 60; ++id)
        model.Add(id, Between(new FunctionData_Ref(id - 1), new FunctionData_Ref(id - 1)));
    model.Add(1, new FunctionData_Constant(7));
    EXPECT_TRUE(ExhaustsBudget(model, 60));

    // 256 leaves are few, unless each is large. The account starts afresh each time.
    EXPECT_FALSE(ExhaustsBudget(model, 9));
    auto* polynomial = new FunctionData_Polynom;
    polynomial->SetGenericParamIdList({Free(0)});
    // The high exponent makes a single leaf costly although its data is tiny.
    polynomial->AddMonom(1, {32767});
    auto* list = new FunctionData_ConstantList;
    for (int i = 0; i < 32768; ++i)
        list->AddConstant(0);
    for (FunctionData* leaf : std::vector<FunctionData*>{polynomial, list})
    {
        model.Add(1, leaf);
        EXPECT_TRUE(ExhaustsBudget(model, 9));
        // One such leaf is affordable. 256 of them are not: for the list that would be 256 * 32768
        // = 8388608 constants.
        EXPECT_FALSE(ExhaustsBudget(model, 1));
    }
}

TEST(WorkBudget, BoundsTheCopiesOfNestedCalls)
{
    // Stays below the 200 levels allowed, so that the amount of copying decides and not the depth.
    constexpr int kLevels = 190;
    FakeModel model;
    auto* anyArguments = new FunctionData_InterpolationOfValue;
    // This function accepts the long parameter lists that pile up below without raising an error.
    anyArguments->SetDatas({{0}, {1}}, {7, 7}, new Interpolator_Linear);
    const auto evaluate = [&](int argumentCount) {
        for (int id = 2; id <= kLevels; ++id)
        {
            std::vector<FunctionData*> arguments;
            for (int i = 0; i < argumentCount; ++i)
                arguments.push_back(new FunctionData_Constant(0));
            // Each call puts its arguments before those it received, so the list grows on the way
            // down. With 10 per level, function 1 gets 189 * 10 = 1890 parameters, and with 300 it
            // gets 56700.
            model.Add(id, new FunctionData_Call(id - 1, arguments));
        }
        const FunctionPointer nested(model.CreateFunction(kLevels));
        // The creation above lies outside the guarded part, so the status can only come from the
        // evaluation.
        return ThrownStatus([&] { nested->Eval(); });
    };
    model.Add(1, anyArguments);
    EXPECT_EQ(evaluate(10), -1);
    EXPECT_EQ(evaluate(300), FunctionException::EvaluationFailed);

    // The same work in an argument ends the creation.
    model.Add(kLevels + 1, new FunctionData_Call(1, {new FunctionData_Ref(kLevels)}));
    EXPECT_EQ(ThrownStatus([&] { delete model.CreateFunction(kLevels + 1); }),
              FunctionException::CreationFailed);
}

TEST(WorkBudget, BoundsWhatASmallFileCanLog)
{
    const LogCapture log;
    FakeModel model;
    model.Add(100, new FunctionData_Constant(1), std::string(100000, 'c'));
    auto* nothingApplies = new FunctionData_Switch;
    // None of the cases applies, as function 100 gives 1 and not 2. A message that repeated the
    // long comment for each case would hold 10 million characters.
    for (int i = 0; i < 100; ++i)
        nothingApplies->AddCase(RangeOf(Reference(100), Interval(2)), TwoDigits());
    model.Add(1, nothingApplies);
    EXPECT_TRUE(ExhaustsBudget(model, 1));

    // Each of the leaves warns of its missing outputs.
    auto* grid = new FunctionData_XMap(1, 0, Function_XMap::kNearestNeighbour);
    grid->AddInput(0, 0);
    model.Add(1, grid);
    for (int id = 2; id <= 60; ++id)
        model.Add(id, Between(new FunctionData_Ref(id - 1), new FunctionData_Ref(id - 1)));
    EXPECT_TRUE(ExhaustsBudget(model, 60));
    // The budget has to stop the 2^59 leaves before their warnings fill the log.
    EXPECT_LT(log.Lines().size(), 20000u);
}
