/*
 * Tests ranges, which map parameter ids to intervals, text patterns or an expected evaluation
 * error, and the normalization of values by intervals. A range holds if the current values of its
 * keys, asked from a model, meet their entries; keys that stand for free variables are left out of
 * that check. The tests also cover inclusion of one range in another, the printed form, and the
 * order of keys through storing and reading.
 */
#include <Vyk/Correction/Functions/Normalization.h>
#include <Vyk/Correction/Functions/SimpleFunctions.h>

#include "FakeModel.h"

#include <cmath>

#include <gtest/gtest.h>

using namespace VykTest;
using vykFoundation::Range;

TEST(Range, MeetsOnlyIncludedBoundsWithinATolerance)
{
    const Interval halfOpen(24, 70, true, false);
    // An included bound is met 0.00005 outside it but not 0.0002 outside. An excluded bound has no
    // tolerance in either direction: 69.99995 is inside and 70 is not. NaN lies in no interval.
    const std::tuple<Interval, float, bool> cases[] = {
        {halfOpen, 23.99995f, true},   {halfOpen, 23.9998f, false}, {halfOpen, 69.99995f, true},
        {halfOpen, 70, false},         {halfOpen, NAN, false},      {Interval(2.5f), 2.50005f, true},
        {Interval(2.5f), 2.6f, false}, {Interval(), 0, false},
    };
    FakeModel model;
    for (const auto& [interval, value, isInside] : cases)
    {
        model.numbers[5] = value;
        EXPECT_EQ(RangeOf(Global(5), interval).ContainsCurrentValues(&model), isInside) << value;
    }
}

TEST(Range, MatchesPatternsWithoutTheCharacterBeforeTheStar)
{
    // The star drops the character before it, so "abc*" asks for texts starting with "ab" and "a*"
    // accepts any text. What follows the star is ignored, and a star in first place matches
    // nothing. Without a star the whole text must agree. Case does not matter.
    const std::tuple<std::string, std::string, bool> cases[] = {
        {"*", "*", false},     {"*a", "a", false},    {"abc*", "AB", true}, {"abc*z", "aBxyy", true},
        {"abc*", "ax", false}, {"a*", "other", true}, {"abc", "ABC", true}, {"abc", "abcd", false},
    };
    FakeModel model;
    for (const auto& [pattern, text, matches] : cases)
    {
        Range range;
        // The pattern comes second, which shows that one fitting entry of the list is enough.
        range.AddStringList(Global(5), {"none", pattern});
        model.texts[5] = text;
        EXPECT_EQ(range.ContainsCurrentValues(&model), matches) << pattern << ' ' << text;
    }
}

TEST(Range, TestsEveryKeyThatHasAValueByItsFirstEntry)
{
    FakeModel model;
    model.numbers[1] = 5;
    Range range = RangeOf(Free(9), Closed(1, 2));
    // No model is needed as long as the only key is a free variable.
    EXPECT_TRUE(range.ContainsCurrentValues(nullptr));

    range.AddInterval(Global(1), Closed(0, 1));
    EXPECT_FALSE(range.ContainsCurrentValues(&model));
    // Intervals of one key are alternatives: 5 fails [0, 1] but lies in [4, 6].
    range.AddInterval(Global(1), Closed(4, 6));
    // The model has no text for parameter 1, but the intervals of that key come first and settle
    // the matter.
    range.AddString(Global(1), "never asked for");
    range.SetEvaluationError(Global(2));
    EXPECT_TRUE(range.ContainsCurrentValues(&model));
    EXPECT_EQ(range.GetVKParamIds(), (std::vector{1, 1, 2}));
    model.numbers[2] = 0;
    EXPECT_FALSE(range.ContainsCurrentValues(&model));

    model.numbers.erase(1);
    // A key with intervals whose value cannot be obtained is an error, not a mismatch; the same
    // goes for having no model.
    EXPECT_EQ(ThrownStatus<RangeException>([&] { range.ContainsCurrentValues(&model); }), 0);
    EXPECT_EQ(ThrownStatus<RangeException>([&] { range.ContainsCurrentValues(nullptr); }), 0);
}

TEST(Range, IncludesNarrowerRanges)
{
    Range wide = RangeOf(Global(1), Interval(0, 10, true, false));
    wide.AddString(Global(2), "Lens");
    EXPECT_TRUE(wide.IsRangeIncluded(wide));
    EXPECT_TRUE(wide.IsRangeIncluded(RangeOf(Global(1), Interval(0, 10, false, false))));
    EXPECT_FALSE(wide.IsRangeIncluded(RangeOf(Global(1), Closed(0, 10))));
    EXPECT_FALSE(wide.IsRangeIncluded(RangeOf(Global(1), Closed(-1, 5))));
    // The other range sets no limit on parameter 1, so it is not narrower than the wide one.
    EXPECT_FALSE(wide.IsRangeIncluded(RangeOf(Global(3), Closed(1, 2))));
    // Inclusion compares texts exactly, unlike matching, which ignores case.
    EXPECT_FALSE(wide.IsStringListIncluded(Global(2), {"Lens", "lens"}));

    std::vector<Interval> intervals;
    wide.AddIntervalList(Global(3), {});
    // An empty list leaves no entry behind, so the key stays unknown.
    EXPECT_FALSE(wide.GetIntervalList(Global(3), intervals));
}

TEST(Range, DescribesItself)
{
    FakeModel model;
    model.Add(7, new FunctionData_Constant(1.25f), "zoom");
    model.texts[6] = "b";
    Range range = RangeOf(Global(5), Interval(24, 70, true, false));
    range.AddInterval(Free(0), Closed(0, 1));
    range.AddIntervalList(Reference(7), {Interval(1, 2, false, true), Interval(3)});
    range.AddStringList(Global(6), {"a", "b*"});
    range.SetEvaluationError(Global(8));
    // The free variable is left out unless the second argument is true. A key shows its value if
    // the model has one, and its name if it is a named function. The expected evaluation error of
    // parameter 8 is not printed.
    EXPECT_EQ(range.GetInfo(&model, false),
              "{ id: 5 in [24, 70) } and { id: 7 (zoom)=1.25 in ]1, 2], [3, 3] } and { id: 6=b == a, b* }");
    EXPECT_EQ(RangeOf(Free(0), Closed(0, 1)).GetInfo(nullptr, true), "{ id: 0 in [0, 1] }");
}

TEST(Range, KeepsKeysThatDifferOnlyInTheirCallsInOrder)
{
    // Freed first, so that later calls tend to get lower addresses.
    std::vector<std::unique_ptr<FunctionData>> calls;
    for (int i = 0; i < 8; ++i)
        calls.push_back(std::make_unique<FunctionData_Constant>(0));
    for (auto& call : calls)
        call.reset();

    Range range, restored;
    for (int i = 1; i <= 8; ++i)
        range.AddInterval({GenericParamId::kFunctionCall, 0, new FunctionData_Constant(i)}, Interval(i));
    // The key without a call is added last but must come first, so that the loop below meets the
    // values 0 to 8 in order.
    range.AddInterval({GenericParamId::kFunctionCall, 0}, Interval(0));
    Restore(Stored(range), restored);

    EXPECT_EQ(restored, range);
    ASSERT_EQ(restored.GetGPID2IntervalList().size(), 9u);
    for (int i = 0; const auto& [id, intervals] : restored.GetGPID2IntervalList())
    {
        EXPECT_EQ(id.GetFunctionCall() ? FakeModel().Create(*id.GetFunctionCall())->Eval() : 0, i);
        // The increment here drives the loop; the macro evaluates its arguments once.
        EXPECT_EQ(intervals[0], Interval(i++));
    }
}

TEST(Normalization, MapsFromTheOutermostBounds)
{
    const Interval target = Closed(-1, 1);
    float result = 0;
    EXPECT_TRUE(NormalizeValue(35, target, std::vector{Closed(50, 70), Closed(24, 30)}, result));
    // The bounds are 24 and 70, taken across both intervals regardless of their order: 2 * (35 -
    // 24) / 46 - 1.
    EXPECT_FLOAT_EQ(result, -0.5217391f);

    // The upper bound is searched from just above 0.
    EXPECT_TRUE(NormalizeValue(-2, target, std::vector{Closed(-4, -2)}, result));
    // With all bounds negative the upper one stays close to 0, so the source is about [-4, 0] and
    // -2 lies in its middle.
    EXPECT_EQ(result, 0);

    EXPECT_TRUE(NormalizeValue(20, 0, 1, 0, 10, result));
    EXPECT_FALSE(NormalizeValue(24, target, Interval(24), result));
    EXPECT_FALSE(NormalizeValue(24, target, std::vector<Interval>(), result));
    // The 2 comes from mapping 20 from [0, 10] onto [0, 1] without clamping. The failed calls
    // after it leave the result untouched.
    EXPECT_EQ(result, 2);
}
