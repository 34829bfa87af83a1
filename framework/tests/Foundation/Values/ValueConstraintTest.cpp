/*
 * Checks constraints on values by the exact text they produce, both the explanation appended for a
 * refused value and the log lines written when an unusable constraint is built. A helper runs one
 * validation against text that is already there and returns only what was added, so that the cases
 * can compare whole messages. The last test covers the constraint on a list of local adjustments,
 * whose items are dictionaries with keys of fixed types and whose nested messages quote the text
 * gathered so far.
 */
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/Foundation/Values/ValueConstraint.h>

#include "Support/LogCapture.h"

#include <limits>

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

/// The explanation of a refused Value; empty for an accepted one.
std::string Explain(const std::shared_ptr<const ValueConstraint>& constraint, const Value& value)
{
    const VykTest::LogCapture log;
    // Validate has to append, so the text starts out non-empty and must survive. The indentation
    // passed to Validate begins each appended line.
    std::string error = "before\n";
    const bool accepted = constraint->Validate(value, "  ", error);
    // Ties the two results together: accepted means the text is untouched, refused means that
    // something was added.
    EXPECT_EQ(accepted, error == "before\n");
    // Drops the seven characters of "before\n", which throws if the text has become shorter than
    // that.
    return error.substr(7);
}

}  // namespace

TEST(ValueConstraint, ExplainsWhatItRefuses)
{
    // For an array the range applies to the number of elements, so these 12 fail [0, 10] whatever
    // they hold.
    ValueArray twelve;
    for (int i = 0; i < 12; ++i)
        twelve.Append(i);
    // The set sorts its strings, which is why the message lists a, b, c although c is given first.
    const auto letters = ValueConstraint::Among(std::set<std::string>{"c", "a", "b"});
    const auto inclusive = ValueConstraint::InRange(0, 10, true);
    // The bounds may mix real and integer. An exclusive range refuses the bounds themselves and is
    // printed with its brackets turned outwards, as ]0, 1[.
    const auto exclusive = ValueConstraint::InRange(0.0, 1, false);
    // With a string as a bound, 0.5 is still accepted below, and "x" is refused with a message
    // about the types of the bounds instead of the value.
    const auto nonNumeric = ValueConstraint::InRange("0", 1, true);
    // An infinite end leaves only the lower bound to check: 1e9 passes and -1 does not.
    const auto withoutEnd = ValueConstraint::InRange(0, std::numeric_limits<double>::infinity(), true);
    struct Case
    {
        std::shared_ptr<const ValueConstraint> constraint;
        Value value;
        std::string error;
    };
    const Case cases[] = {
        {ValueConstraint::None(), Value(), ""},
        {letters, "b", ""},
        {letters, "d", "  \"d\" is not among the allowed values: \"a\", \"b\", \"c\",\n"},
        {ValueConstraint::Among(ValueArray()), 1, "  1 is not among the allowed values:\n"},
        {inclusive, 0, ""},
        {inclusive, 10.0, ""},
        {inclusive, 150, "  the value 150 is out of range [0, 10]\n"},
        {inclusive, std::numeric_limits<double>::infinity(), "  the value inf is out of range [0, 10]\n"},
        {inclusive, twelve, "  the array size 12 is out of range [0, 10]\n"},
        {inclusive, "abc",
         "  range constraint cannot be validated against a non-numeric or array value type: string\n"},
        {exclusive, 0.5, ""},
        {exclusive, 0, "  the value 0 is out of range ]0, 1[\n"},
        {exclusive, -1e-7, "  the value -1e-07 is out of range ]0, 1[\n"},
        {withoutEnd, 1e9, ""},
        {withoutEnd, -1, "  the value -1 is out of range [0, inf]\n"},
        {nonNumeric, 0.5, ""},
        {nonNumeric, "x",
         "  range constraint is defined by non-numeric values: [type(string), type(integer)]\n"},
    };
    for (const Case& c : cases)
        EXPECT_EQ(Explain(c.constraint, c.value), c.error);
}

TEST(ValueConstraint, WarnsOfConstraintsThatRefuseEverything)
{
    const VykTest::LogCapture log;
    ValueConstraint::Among(ValueArray());
    ValueConstraint::Among(ValueArray().Append(Dictionary()));
    ValueConstraint::InRange(2, 1, true);
    ValueConstraint::InRange(1, 1.0, false);
    // The one range here that logs nothing: [1, 1] still admits 1, whereas ]1, 1[ above admits no
    // number. Five constraints therefore give four lines.
    ValueConstraint::InRange(1, 1, true);
    const std::string never = "This constraint will never be validated.";
    EXPECT_EQ(
        log.Lines(),
        (std::vector<std::string>{
            "DEBUG Building a ValueConstraintAmong(values) where values is an empty array. " + never,
            "DEBUG Building a ValueConstraintAmong with a value type (dictionary) that is meaningless for "
            "this "
            "constraint.",
            "DEBUG Building a ValueConstraintInRange constraint for range [start;end] where start > end. " +
                never,
            "DEBUG Building a ValueConstraintInRange constraint for range ]start;end[ where start = end. " +
                never}));
}

TEST(ValueConstraint, ChecksLocalAdjustments)
{
    const auto constraint = ValueConstraint::LocalParameters("Masks");
    const Dictionary valid{{"Id", "m1"},
                           {"Geometry", Dictionary()},
                           {"Corrections", Dictionary{{"a", 1}}},
                           {"Options", Dictionary()}};
    // Puts the changed copy after a valid item, so an error shows that the check goes on past the
    // first item.
    const auto with = [&valid](const char* key, const Value& value) {
        Dictionary changed = valid;
        changed.SetValueForKey(key, value);
        return ValueArray().Append(valid).Append(changed);
    };
    EXPECT_EQ(Explain(constraint, ValueArray()), "");
    EXPECT_EQ(Explain(constraint, with("Options", Dictionary{{"Opacity", 100}, {"Disabled", true}})), "");
    EXPECT_EQ(Explain(constraint, 3), "  Masks not valid, an array was expected but got 3\n");
    EXPECT_EQ(Explain(constraint, ValueArray().Append(1)),
              "  At least one of Masks item is not valid, a dictionary was expected but got 1\n");
    EXPECT_EQ(Explain(constraint, with("Id", 7)),
              "  Masks not valid, the 'Id' key is expected to be a string but got 7\n");
    EXPECT_EQ(
        Explain(constraint, with("Corrections", Value())),
        "  Masks not valid, the 'Corrections' key is expected to be a dictionary but got <InvalidValue>\n");

    // The options are validated into the same text first, one indentation deeper. The message for
    // the mask then quotes the whole text so far, which is why the starting "before" and the two
    // lines about the opacity turn up a second time.
    const std::string options = "  (dict)[Opacity] error:\n    the value 150 is out of range [0, 100]\n";
    EXPECT_EQ(Explain(constraint, with("Options", Dictionary{{"Opacity", 150}})),
              options + "  Invalid options for the mask m1: before\n" + options + "\n");
}
