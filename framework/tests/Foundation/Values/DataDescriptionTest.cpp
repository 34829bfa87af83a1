/*
 * Checks how data descriptions validate values, which defaults, types and constraints their keys
 * report, and how visitors are dispatched to them. Most descriptions are built directly or through
 * the key and dictionary builders, then compared by exact error text, so a change of wording or of
 * the order of messages breaks these tests. Refusals while validating come back as text, while a
 * badly built key throws.
 */
#include <Vyk/Foundation/Errors/Exceptions.h>
#include <Vyk/Foundation/Values/ByteArray.h>
#include <Vyk/Foundation/Values/DataDescriptionBuilders.h>
#include <Vyk/Foundation/Values/Dictionary.h>

#include "Support/LogCapture.h"

#include <stdexcept>

#include <gtest/gtest.h>

using namespace Vyk;
using namespace Vyk::ReadableDataDescription;

namespace
{

using Description = std::shared_ptr<const DataDescription>;

Description Plain(ValueType type) { return std::make_shared<PlainDataDescription>(type, ""); }

// Returns only what Validate added to the error text. The seed of 7 characters shows that Validate
// appends instead of overwriting, and the check inside ties the two results together: a value is
// accepted exactly when nothing was added.
std::string Explain(const Description& description, const Value& value)
{
    std::string error = "before\n";
    const bool accepted = description->Validate(value, "", error);
    EXPECT_EQ(accepted, error == "before\n");
    return error.substr(7);
}

}  // namespace

TEST(DataDescription, ExplainsWhatItRefuses)
{
    const Description integer = Plain(ValueType::Integer);
    const Description text = Plain(ValueType::String);
    const Description list =
        std::make_shared<ArrayDataDescription>("", integer, ValueConstraint::InRange(0, 3, true));
    const Description dictionary = std::make_shared<DictionaryDataDescription>(
        "",
        std::vector{OptionalKey("Mode", text), RequiredKey("Radius", integer), RequiredKey("Size", integer)});
    const Description choice = std::make_shared<SingleChoiceDictionaryDataDescription>(
        "", std::vector{OptionalKey("a", integer), RequiredKey("b", integer)});
    const Description variant = std::make_shared<VariantDataDescription>("", std::vector{integer, text});
    struct Case
    {
        Description description;
        Value value;
        std::string error;
    };
    // Integer takes an unsigned 3 and even 2.5, but neither a boolean nor a rational. An array of
    // 4 breaks the size range [0, 3] and gets that error alone, although "x" and true are wrong
    // too; with 3 elements, each wrong one is reported. A dictionary reports its present keys in
    // sorted order and then the missing required ones, so Size, present but invalid, appears
    // twice. A variant lists the refusal of each alternative.
    const Case cases[] = {
        {integer, 3u, ""},
        {integer, 2.5, ""},
        {integer, true, "expecting a integer but received a boolean\n"},
        {integer, Rational_T<int>(1, 1), "expecting a integer but received a rational\n"},
        {Plain(ValueType::ByteArray), ValueArray(), ""},
        {list, ByteArray(), "expecting a value array but received a byte array\n"},
        {list, ValueArray().Append(1).Append("x").Append(3).Append(true),
         "  the array size 4 is out of range [0, 3]\n(array) constraint error:\n"},
        {list, ValueArray().Append("x").Append(1).Append(true),
         "(array)[0] content error:\n  expecting a integer but received a string\n"
         "(array)[2] content error:\n  expecting a integer but received a boolean\n"},
        {dictionary, Dictionary{{"Radius", 1}, {"Size", 2}}, ""},
        {dictionary, Dictionary{{"Zoom", 1}, {"Mode", true}, {"Size", Value()}},
         "(dict)[Mode] error:\n  expecting a string but received a boolean\n"
         "(dict)[Size] error:\n  expecting a integer but received a invalid type\n"
         "(dict)[Zoom] is not declared\n"
         "(dict)[Radius] is required but was not found\n"
         "(dict)[Size] is required but was not found\n"},
        {choice, Dictionary{{"b", 1}}, ""},
        {choice, Dictionary(), "(dict)[b] is required but was not found\n"},
        {choice, Dictionary{{"a", 1}, {"b", 1}},
         "SingleChoiceDictionaryDataDescription has more than 1 key\n"},
        {variant, "x", ""},
        {variant, true,
         "(variant) none matched out of:\n  expecting a integer but received a boolean\n"
         "  expecting a string but received a boolean\n"},
        {std::make_shared<PartialPresetDataDescription>("", nullptr, Value()), Value(), ""},
    };
    for (const Case& c : cases)
        EXPECT_EQ(Explain(c.description, c.value), c.error);
}

TEST(DataDescription, RefusesADefaultOutsideItsConstraint)
{
    const auto range = ValueConstraint::InRange(0, 10, true);
    EXPECT_EQ(RequiredKey("Radius", ValueType::Real, range, 2.5, "the radius").GetDefaultValue(), 2.5);
    try
    {
        // The key's construction itself has to throw, since 20 lies outside [0, 10]; reaching FAIL
        // means that the default was accepted. The message names the key by its documentation,
        // "the radius", not by "Radius".
        RequiredKey("Radius", ValueType::Real, range, 20, "the radius");
        FAIL();
    }
    catch (const std::runtime_error& error)
    {
        EXPECT_STREQ(error.what(),
                     "Default value is wrong for the radius error:   the value 20 is out of range [0, 10]\n");
    }
    EXPECT_THROW(OptionalKey("Mode", ValueConstraint::Among(std::set<std::string>{"a"}), "b", ""),
                 std::runtime_error);
}

TEST(DataDescription, KeysAnswerForTheirDescription)
{
    const auto range = ValueConstraint::InRange(0, 10, true);
    const Description dictionary = DictionaryWith({}, DictionaryWith::DictionaryType::Standard)
                                       .CreateDictionaryDataDescription("documentation");
    struct Case
    {
        KeyDescription key;
        ValueType type;
        Value defaultValue;
        bool hasRange;
    };
    // A key built from a constraint without a type counts as a string, here even with the default
    // 1. An array passes on its own range, while a variant has no single type and answers Invalid.
    const Case cases[] = {
        {OptionalKey("k", ValueType::Real, range, 1, ""), ValueType::Real, 1, true},
        {OptionalKey("k", range, 1, ""), ValueType::String, 1, true},
        {OptionalKey("k", std::make_shared<ArrayDataDescription>("", nullptr, range)),
         ValueType::ValueArray,
         {},
         true},
        {OptionalKey("k", dictionary), ValueType::Dictionary, {}, false},
        {OptionalKey("k", std::make_shared<VariantDataDescription>("", std::vector<Description>())),
         ValueType::Invalid,
         {},
         false},
    };
    for (const Case& c : cases)
    {
        EXPECT_EQ(c.key.GetType(), c.type);
        EXPECT_EQ(c.key.GetDefaultValue(), c.defaultValue);
        // A key without a constraint still hands out an object, so callers need no null check.
        // Comparing pointers then tells whether it is the very range that was given.
        ASSERT_NE(c.key.GetConstraint(), nullptr);
        EXPECT_EQ(c.key.GetConstraint() == range, c.hasRange);
    }
    EXPECT_EQ(OptionalKey("k", dictionary).GetDocumentation(), "documentation");
}

TEST(DataDescription, AKeyNeedsADescription)
{
    const VykTest::LogCapture log;
    // The cast makes a kind for which no description is built, so the array's element description
    // is null and OptionalKey has to refuse it.
    const DictionaryWith unknown({}, static_cast<DictionaryWith::DictionaryType>(2));
    try
    {
        OptionalKey("k", ArrayOf("", unknown).GetElementDescription());
        FAIL();
    }
    catch (const InternalInconsistencyException& error)
    {
        EXPECT_EQ(error.Function(), "Vyk::KeyDataDescription::KeyDataDescription");
        // Pinned to the line of the check in the KeyDataDescription constructor; moving that check
        // within its source changes this number.
        EXPECT_EQ(error.Line(), 22u);
        EXPECT_EQ(error.Description(),
                  "Invalid parameter not satisfying condition: 'dataDescription != nullptr'");
    }
}

TEST(DataDescription, VisitorsMeetTheirKind)
{
    std::string met;
    // Only the first handler, for plain descriptions, and the fourth, for single-choice
    // dictionaries, are set. The others are empty functions, so a variant that reaches one throws
    // bad_function_call. Both lambdas hold met by reference, which lets the copied visitor write
    // to the same string.
    const LambdaDataDescriptionVisitor visitor([&met](const auto&) { met += "plain "; }, nullptr, nullptr,
                                               [&met](const auto&) { met += "choice "; }, nullptr, nullptr);
    LambdaDataDescriptionVisitor copy = visitor;
    Plain(ValueType::Real)->Accept(copy);
    DictionaryWith({}, DictionaryWith::DictionaryType::SingleChoice)
        .CreateDictionaryDataDescription("")
        ->Accept(copy);
    EXPECT_EQ(met, "plain choice ");
    EXPECT_THROW(VariantDataDescription("", {}).Accept(copy), std::bad_function_call);
}
