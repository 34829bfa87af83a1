/*
 * Tests table lookup on grids of any dimension, both by the nearest node and by multilinear
 * interpolation, and the description from which such evaluators are made. Outputs are laid out
 * with the last axis running fastest, and the helpers build their tables in that order. Known
 * parameter values take the first axes and the arguments of the call take the rest. The later
 * tests cover error statuses, log messages and the independence of evaluators and copies from
 * their description.
 */
#include <Vyk/Correction/Functions/GridFunction.h>

#include "FakeModel.h"
#include "Support/LogCapture.h"

#include <algorithm>
#include <cmath>
#include <random>

#include <gtest/gtest.h>

using namespace VykTest;

namespace
{

using Axes = std::vector<Floats>;
constexpr auto kNearest = Function_XMap::kNearestNeighbour, kLinear = Function_XMap::kMultilinear;

FunctionData_XMap Describe(const Axes& axes, const Floats& outputs)
{
    FunctionData_XMap data(axes.size(), 0, kLinear);
    for (std::size_t d = 0; d < axes.size(); ++d)
        for (const float node : axes[d])
            data.AddInput(node, d);
    for (const float output : outputs)
        data.AddOutput(output);
    return data;
}

/// Linear in each coordinate, so interpolation must give it back; and no two axes are alike.
float Multilinear(const Floats& place)
{
    // At (4, 8) this gives (1 + 4 / 1) * (1 + 8 / 2) = 25. For coordinates from 0 up the result is
    // at least 1, so it can serve as a divisor.
    float value = 1;
    for (std::size_t d = 0; d < place.size(); ++d)
        value *= 1 + place[d] / (d + 1);
    return value;
}

// Visits the nodes depth first, one axis for each level of recursion, so the last axis varies
// fastest. The place must be empty at the first call and is empty again afterwards.
void Sample(const Axes& axes, Floats& place, Floats& outputs)
{
    if (place.size() == axes.size()) return outputs.push_back(Multilinear(place));
    for (const float node : axes[place.size()])
    {
        place.push_back(node);
        Sample(axes, place, outputs);
        place.pop_back();
    }
}

}  // namespace

TEST(GridFunction, LooksUpAlongOneAxis)
{
    const Function_XMap linear(kLinear, {{0, 10, 20}}, {1, 2, 4}, {});
    const Function_XMap nearest(kNearest, {{0, 10, 20}}, {1, 2, 4}, {});
    // Values outside the axis take the output of the end node. At 7.5 interpolation gives 1 + 0.75
    // * (2 - 1) = 1.75. Half way between two nodes, at 5 and 15, the nearest node is the lower
    // one.
    const float cases[][3] = {{-3, 1, 1}, {5, 1.5f, 1}, {7.5f, 1.75f, 2}, {10, 2, 2},
                              {15, 3, 2}, {20, 4, 4},   {25, 4, 4}};
    for (const auto& [x, interpolated, ofNearestNode] : cases)
    {
        EXPECT_EQ(linear.Eval(x), interpolated) << x;
        EXPECT_EQ(nearest.Eval(x), ofNearestNode) << x;
    }
    EXPECT_TRUE(std::isnan(linear.Eval(NAN)));
    // The nearest nodes are 1 on the first axis and 0 on the second, which has three nodes: index
    // 1 * 3 + 0 = 3.
    EXPECT_EQ(Function_XMap(kNearest, {{0, 1}, {0, 1, 2}}, {0, 1, 2, 3, 4, 5}, {}).Eval(0.9f, 0.1f), 3);
    EXPECT_EQ(Function_XMap(kNearest, {{7}}, {5}, {}).Eval(0), 5);
    EXPECT_EQ(Function_XMap(kLinear, {}, {5}, {}).Eval(1.f, 2.f), 5);
}

TEST(GridFunction, InterpolatesInAnyNumberOfAxes)
{
    std::mt19937 random(1);
    Axes axes;
    for (const Floats& nodes : Axes{{0, 1, 3, 4, 8}, {0, 8}, {0, 5, 8}, {0, 1, 2, 8}, {0, 7, 8}})
    {
        axes.push_back(nodes);
        Floats place, outputs;
        Sample(axes, place, outputs);
        // Sampling leaves the place empty, so it needs its size back before it can be filled with
        // coordinates.
        place.resize(axes.size());
        for (int trial = 0; trial < 30; ++trial)
        {
            // Quarter steps from 0 to 8 are exact in a float and stay within the axes, which all
            // span 0 to 8. The generator has a fixed seed and no distribution object, so each run
            // tries the same places.
            std::ranges::generate(place, [&] { return random() % 33 / 4.f; });
            // The split moves with the trial, from no coordinate fixed in advance to all of them
            // fixed, and then starts again.
            const auto firstFree = place.begin() + trial % (axes.size() + 1);
            const Function_XMap function(kLinear, axes, outputs, {place.begin(), firstFree});
            // The quotient makes the tolerance relative, since with five axes the values range
            // from 1 to more than 1000.
            EXPECT_NEAR(function.Eval(Floats(firstFree, place.end())) / Multilinear(place), 1, 1e-5);
        }
    }
}

TEST(GridFunction, ReportsWhatCannotBeLookedUp)
{
    // Fixed values count as parameters: one fixed and two given make three for two axes.
    // Interpolation reads all corners even if their weight is 0, so three outputs for 2 x 2 nodes
    // fail at index 3 although the place is (0, 0). In the last case index 2^69 would wrap round
    // to 0 in 64 bits; it stays at the largest value instead and is reported.
    const struct
    {
        Function_XMap function;
        Floats parameters;
        int status;
        std::string message;
    } cases[] = {
        {{kLinear, {{0, 1}, {0, 1}}, Floats(4), {0}}, {0, 0}, 3, "Too many parameters (3) for Function_XMap"},
        {{kLinear, {{0, 1}}, Floats(2), {}},
         {},
         2,
         "Too few parameters (0) for Function_XMap with dimension 1"},
        {{kNearest, {{0, 1}, {0, 1, 2}}, Floats(4), {}},
         {1, 2},
         1,
         "index 5 of vector m_vfOutput with size 4"},
        {{kLinear, {{0, 1}, {0, 1}}, Floats(3), {}}, {0, 0}, 1, "index 3 of"},
        {{kLinear, {{7}}, {5}, {}}, {7}, 11, ""},
        {{kLinear, {{0, 1}, {0, 1}, {7}, {0, 1}}, Floats(8), {}}, Floats(4), 11, ""},
        {{Function_XMap::kReserved, {{0, 1}}, Floats(2), {}}, {0}, 10, ""},
        {{kLinear, {{}}, Floats(2), {}}, {0}, 0, ""},
        // No loop over 2^70 corners, and no index that wraps round to 0.
        {{kLinear, Axes(70, {7}), {5}, {}}, Floats(70), 11, ""},
        {{kLinear, Axes(70, {0, 1}), {5}, {}}, Floats(70), 1, "index 18446744073709551615 of"},
        {{kNearest, Axes(70, {0, 1}), {5}, {1}}, Floats(69), 1, "index 18446744073709551615 of"},
    };
    for (const auto& [function, parameters, status, message] : cases)
    {
        // A new capture for each case keeps the messages of earlier cases out of the check that
        // nothing was logged.
        const LogCapture log;
        EXPECT_EQ(EvalStatus(function, parameters), status);
        EXPECT_TRUE(message.empty() ? log.Lines().empty() : log.Contains(message)) << message;
    }
}

TEST(GridFunction, EvaluatorsAndCopiesDoNotSeeTheDescriptionChange)
{
    FakeModel model;
    model.numbers[3] = 0.5f;
    // The second 1 on the last axis is dropped as a duplicate, which leaves 2 x 2 nodes for the
    // four outputs.
    auto data = std::make_unique<FunctionData_XMap>(Describe({{0, 1}, {0, 1, 1}}, {0, 1, 2, 3}));
    data->SetGenericParamIdList({Global(3), Free(0)});
    const FunctionPointer function = model.Create(*data);
    const FunctionData_XMap copy = *data;
    data->AddInput(2, 1);
    data->SetDimensions(3);
    EXPECT_EQ(data->GetInput(), (Axes{{0, 1}, {0, 1, 2}, {}}));
    // The description is destroyed before the evaluator is used, so the evaluator must hold its
    // own nodes and outputs.
    data.reset();
    // Parameter 3 fixes the first axis at 0.5, so the result is 0.5 * 2 + 0.25 = 1.25.
    EXPECT_EQ(function->Eval(0.25f), 1.25f);
    EXPECT_EQ(copy.GetInput(), (Axes{{0, 1}, {0, 1}}));
}

TEST(GridFunction, ValidatesItsDescription)
{
    const auto exact = FunctionData_XMap::kExactOutputCount,
               lenient = FunctionData_XMap::kWarnOfMissingOutputs;
    const Axes twelve{{1, 2, 3}, {1, 2, 3, 4}};
    // The lenient check accepts surplus outputs silently and missing ones with a message, but not
    // an axis without nodes. In the last case 64 axes of two nodes make 2^64, which would wrap
    // round to 0 and match the 0 outputs; the product stops at the largest value instead.
    const std::tuple<Axes, int, FunctionData_XMap::CheckType, bool, std::string> cases[] = {
        {twelve, 12, exact, true, ""},
        {twelve, 13, lenient, true, ""},
        {twelve, 13, exact, false, "size (13) != Mul_i(m_vvInput[i].size()) (12)"},
        {twelve, 10, lenient, true,
         "(10) < Mul_i(m_vvInput[i].size()) (12) for created FunctionData_XMap in range: { id: 5 in [1, 1] "
         "}"},
        {{{1}, {}}, 1, lenient, false, "Empty input line 1"},
        {Axes(64, {0, 1}), 0, exact, false, "(18446744073709551615)"},
    };
    // The range does not affect the verdict in these cases; it supplies the text that ends the
    // message about missing outputs.
    const vykFoundation::Range range = RangeOf(Global(5), Interval(1));
    for (const auto& [axes, outputCount, check, isValid, message] : cases)
    {
        const LogCapture log;
        EXPECT_EQ(Describe(axes, Floats(outputCount)).Validate(nullptr, check, &range), isValid);
        EXPECT_TRUE(message.empty() ? log.Lines().empty() : log.Contains(message)) << message;
    }
}

TEST(GridFunction, RefusesWhatIsInconsistent)
{
    const LogCapture log;
    const FakeModel model;
    EXPECT_EQ(ThrownStatus([] { FunctionData_XMap(1, 0, Function_XMap::eInterpolationType{5}); }), 1);
    EXPECT_EQ(ThrownStatus([] { FunctionData_XMap(-1, 0, kLinear); }), 1);

    FunctionData_XMap data = Describe({{0, 1}}, {0, 1});
    // The bytes are taken before the parameter is set, because the offset patched below counts on
    // an empty parameter list.
    MemoryDataObject bytes = Stored(data);
    data.SetGenericParamIdList({Global(3)});
    EXPECT_EQ(ThrownStatus([&] { model.Create(data); }), 9);
    EXPECT_TRUE(log.Contains("Failed to get parameters value list"));

    // The dimensions follow the frame and the empty list of parameters.
    bytes.GetData()[14] = 2;
    Restore(bytes, data);
    EXPECT_EQ(ThrownStatus([&] { model.Create(data); }), 9);
    EXPECT_TRUE(log.Contains("m_vvfInput.size() = 1, m_ulDimensions = 2"));
    // Axis 1 lies within the two dimensions stated, but there is only one axis to add to, so the
    // node is refused.
    EXPECT_FALSE(data.AddInput(0, 1));
}
