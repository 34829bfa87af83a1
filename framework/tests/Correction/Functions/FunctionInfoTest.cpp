/*
 * Checks that function descriptions keep their content when stored and read back, and that the
 * list holding them finds, lists and replaces its records by id. A helper fills a fake model with
 * descriptions that refer to one another by id, starting from function 1. The first two tests use
 * that model to compare bytes, evaluated values and the ids named; the others look at replacing
 * records and at reading an older form of a parameter id.
 */
#include <Vyk/Correction/Functions/GridFunction.h>
#include <Vyk/Correction/Functions/InterpolatedFunctions.h>
#include <Vyk/Correction/Functions/PolynomFunction.h>
#include <Vyk/Correction/Functions/SimpleFunctions.h>
#include <Vyk/Correction/Functions/SwitchFunction.h>

#include "FakeModel.h"

#include <gtest/gtest.h>

using namespace VykTest;

namespace
{

// The size is passed along because stored bytes contain zeros, at which a plain C string would
// end.
std::string Text(const MemoryDataObject& bytes) { return {bytes.GetData(), bytes.GetSize()}; }

/// Function 1 needs a description of every kind.
void AddEveryKind(FakeModel& model)
{
    auto* list = new FunctionData_ConstantList;
    list->AddConstant(0.5f);
    list->AddConstant(-2);
    model.Add(-5, list, "list");

    auto* grid = new FunctionData_XMap(1, 2, Function_XMap::kMultilinear);
    grid->SetGenericParamIdList({Global(7)});
    for (const float node : {0.f, 4.f})
    {
        grid->AddInput(node, 0);
        grid->AddOutput(2 * node);
    }
    model.Add(4, grid);

    auto* polynomial = new FunctionData_Polynom;
    polynomial->SetGenericParamIdList({Reference(4), Free(0)});
    polynomial->AddMonom(3, {1, -1});
    polynomial->SetFittingError({{1, 2}, {}});
    auto* values = new FunctionData_InterpolationOfValue;
    values->SetDatas({{0}, {4}}, {0, 40}, new Interpolator_Linear);
    auto* functions = new FunctionData_InterpolationOfFunction;
    functions->SetDatasDim1({0, 1}, {polynomial, values}, new Interpolator_Linear);
    model.Add(3, functions);

    // The case applies only when four conditions hold together: entry 1 of list -5 is -2, text 8
    // fits the pattern, parameter 9 has no value, and function 4 lies in [0, 8].
    vykFoundation::Range range =
        RangeOf({GenericParamId::kFunctionCall, 0, new FunctionData_Call(-5, {new FunctionData_Constant(1)})},
                Interval(-2));
    range.AddString(Global(8), "lens*");
    range.SetEvaluationError(Global(9));
    range.AddInterval(Reference(4), Closed(0, 8));
    auto* choice = new FunctionData_Switch;
    choice->AddCase(range, new FunctionData_Call(3, {new FunctionData_VKParamId(7)}));
    choice->SetDefaultFunctionData(new FunctionData_Constant(-1));
    model.Add(2, choice);
    model.Add(1, new FunctionData_Ref(2));
}

}  // namespace

TEST(FunctionInfoList, EveryKindSurvivesBeingStored)
{
    FakeModel written, read;
    AddEveryKind(written);
    const MemoryDataObject bytes = Stored(written.functions);
    Restore(bytes, read.functions);
    // Comparing the bytes of a second storing covers the nested descriptions too, without an
    // equality operator for each class.
    EXPECT_EQ(Text(Stored(read.functions)), Text(bytes));

    read.numbers[7] = 2;
    read.texts[8] = "Lens 50";
    // Parameter 7 is 2, so the grid gives 4, the polynomial 3 * 4 / 2 = 6 and the interpolated
    // values 20. The argument 0.5 lies half way between these two functions: 13.
    EXPECT_EQ(FunctionPointer(read.CreateFunction(1))->Eval(0.5f), (3 * 4 / 2 + 20) / 2);
    // Once parameter 9 has a value, the condition that it cannot be evaluated fails and the switch
    // falls back to its default.
    read.numbers[9] = 0;
    EXPECT_EQ(read.GetConstantFunctionValue(1), -1);

    // Under the sanitizers this shows that what was read in part has one owner.
    for (std::size_t size = 0; size < bytes.GetSize(); ++size)
    {
        FunctionInfoList list;
        const MemoryDataObject start(Text(bytes).substr(0, size));
        ASSERT_EQ(ThrownStatus<StreamException>([&] { Restore(start, list); }), 1) << size;
    }
}

TEST(FunctionInfoList, ListsWhatItsTopLevelDescriptionsName)
{
    FakeModel model;
    AddEveryKind(model);
    auto* parameter = new FunctionData_VKParamId(6);
    parameter->SetGenericParamIdList({Global(6), Reference(1)});
    model.Add(5, parameter);
    model.Add(6, nullptr);
    EXPECT_EQ(model.functions.GetFunctionIds(), (std::vector{-5, 1, 2, 3, 4, 5, 6}));
    // Duplicates stay: 6 comes once from the description itself and once from its parameter list.
    // Yet 7 appears once although two descriptions name it, because nested ones are not searched.
    EXPECT_EQ(model.functions.GetVKParamIds(), (std::vector{8, 9, 7, 6, 6}));
    EXPECT_EQ(model.functions.GetFunctionRefIds(), (std::vector{2, 4, 1}));
    EXPECT_EQ(ThrownStatus([&] { model.CreateFunction(6); }), 9);
    EXPECT_EQ(ThrownStatus<FunctionEvaluationException>([&] { model.CreateFunction(7); }), 0);
}

TEST(FunctionInfoList, AddingReplacesARecordButReadingDoesNot)
{
    FakeModel model, other;
    const FunctionInfo withoutId;
    EXPECT_FALSE(model.functions.Add(&withoutId));
    model.Add(5, new FunctionData_Constant(1));
    model.Add(5, new FunctionData_Constant(2));
    // The record is replaced by itself here, so adding must not destroy the old one before it is
    // done with the new one.
    EXPECT_TRUE(model.functions.Add(model.functions.Find(5)));

    other.Add(5, new FunctionData_Constant(3));
    other.Add(6, new FunctionData_Constant(4));
    // Reading into a filled list merges: id 5 keeps the value 2 it had, and the unknown id 6 comes
    // in.
    Restore(Stored(other.functions), model.functions);
    EXPECT_EQ(model.GetConstantFunctionValue(5), 2);
    EXPECT_EQ(model.GetConstantFunctionValue(6), 4);
}

TEST(GenericParamId, FirstVersionHasNoCall)
{
    GenericParamId id(GenericParamId::kFunctionCall, 1, new FunctionData_Constant);
    // The explicit length keeps the zero bytes in the string. The id starts out with a call, which
    // reading has to clear.
    Restore(MemoryDataObject(std::string("\2\0\0\1\0\1\6\0\0\0\3\0\xfe\xff\xff\xff", 16)), id);
    EXPECT_EQ(id, Reference(-2));
    EXPECT_EQ(id.GetFunctionCall(), nullptr);
    EXPECT_FALSE(Reference(-2) < id);
}
