/*
 * Checks what a Value prints, owns, converts to and equals for the kinds it can hold, along with
 * the rounding and ordering of rationals. A read returns the converted content or a null value,
 * reports success through an optional flag and logs why it refused. An invalid Value is the
 * exception: reading it fails without a log line. The tables of cases check the type of a result
 * besides its value, or compare in both directions, since equality reaches across kinds of
 * numbers.
 */
#include <Vyk/Foundation/Values/ByteArray.h>
#include <Vyk/Foundation/Values/CollectionObject.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/Foundation/Values/SharedPointerValue.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Foundation/Values/ValueArray.h>

#include "Support/CommaLocale.h"
#include "Support/LogCapture.h"

#include <limits>
#include <memory>
#include <sstream>

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

/// A payload as a host writes it.
class SharedText : public ISharedPointerValue
{
public:
    explicit SharedText(std::shared_ptr<const std::string> text) : text_(std::move(text)) {}
    // The copy shares the string and only adds an owner.
    std::unique_ptr<ISharedPointerValue> ShallowCopy() const override
    {
        return std::make_unique<SharedText>(text_);
    }
    // Compares the texts and not the pointers, so payloads with separate but identical strings are
    // equal.
    bool Equal(const ISharedPointerValue& other) const override { return other.ToString() == ToString(); }
    std::string ToString() const override { return *text_; }
    // Hands out the address of the shared_ptr member itself, not of the string. The caller must
    // cast it back to a pointer to std::shared_ptr<const std::string> and may use it only while
    // this payload lives.
    const void* AsTypeCheckedSharedPointer(const std::type_info& type, bool* ok) const override
    {
        const bool matches = type == typeid(std::string);
        // The flag is optional, so callers may pass null and go by the returned pointer.
        if (ok) *ok = matches;
        return matches ? &text_ : nullptr;
    }

private:
    std::shared_ptr<const std::string> text_;
};

}  // namespace

TEST(Value, PrintsEachKind)
{
    const VykTest::CommaLocale host;
    const unsigned char bytes[] = {0, 10, 200};
    struct Case
    {
        Value value;
        std::string text;
    };
    // Reals print without an exponent, with nine decimals at most and no trailing zeros: 1/3 stops
    // at 0.333333333, and -1e-12 rounds to 0 and loses its sign. Rationals are neither reduced nor
    // normalised, so 6/8 stays 6/8 and the minus stays in the denominator of 3/-4.
    const Case cases[] = {
        {Value(), "<InvalidValue>"},
        {true, "true"},
        {-7, "-7"},
        {4000000000u, "4000000000"},
        {2.5, "2.5"},
        {100.0, "100"},
        {1.0 / 3.0, "0.333333333"},
        {1e-12, "0"},
        {-1e-12, "0"},
        {1e20, "100000000000000000000"},
        {123456789.123456789, "123456789.12345679"},
        {std::numeric_limits<double>::infinity(), "inf"},
        {"abc", "\"abc\""},
        {reinterpret_cast<void*>(0x12345678), "<Pointer at 0x12345678>"},
        {Rational_T<int>(3, -4), "3/-4"},
        {Rational_T<unsigned int>(6, 8), "6/8"},
        {ByteArray(bytes, 3), "{ 0, 10, 200, }"},
        {SharedText(std::make_shared<std::string>("shared")), "shared"},
        {ValueArray().Append(1).Append(ValueArray().Append("a")), "{\n  1,\n  {\n    \"a\",\n  },\n}"},
    };
    for (const Case& c : cases)
        EXPECT_EQ(c.value.StringRepr(), c.text);

    std::ostringstream stream;
    // A number that names no type must still print as something.
    stream << ValueType::ValueArray << ' ' << static_cast<ValueType>(14);
    EXPECT_EQ(stream.str(), "value array Unknown");
}

TEST(Value, KeepsAnObjectAliveWhileCopiesOfItExist)
{
    const SharedPtr<Object> object(new Object);
    {
        const Value value = *object;
        const Value copy = value;
        // One reference belongs to the SharedPtr and one to value and copy together, since copying
        // a Value takes no further reference to the object.
        EXPECT_EQ(object->GetRefCount(), 2);
        EXPECT_EQ(&copy.AsObject(), object.Get());

        const Value other = *object;
        EXPECT_EQ(other, value);
        // Two Values made separately from one object are equal but print differently, while a copy
        // prints the same as its source. The text is therefore no way to tell whether two Values
        // hold the same object.
        EXPECT_NE(other.StringRepr(), value.StringRepr());
        EXPECT_EQ(copy.StringRepr(), value.StringRepr());
    }
    EXPECT_EQ(object->GetRefCount(), 1);
}

TEST(Value, GivesSharedPointersBackByType)
{
    const auto text = std::make_shared<const std::string>("abc");
    Value value = SharedText(text);
    bool ok = false;
    // The reference points into value, so it ends with the assignment of an empty Value further
    // down.
    const ISharedPointerValue& payload = value.AsISharedPointerValue(ok);
    ASSERT_TRUE(ok);
    const void* found = payload.AsTypeCheckedSharedPointer(typeid(std::string), &ok);
    ASSERT_TRUE(ok);
    // The cast names the exact pointer type that SharedText stores, const included.
    EXPECT_EQ(*static_cast<const std::shared_ptr<const std::string>*>(found), text);
    EXPECT_EQ(payload.AsTypeCheckedSharedPointer(typeid(int), &ok), nullptr);
    // Equal although the strings are two objects, because SharedText compares their texts.
    EXPECT_EQ(value, Value(SharedText(std::make_shared<std::string>("abc"))));

    // Lets go of the payload. Neither payload nor found may be used after this, and text is left
    // as the only owner of the string.
    value = Value();
    EXPECT_EQ(text.use_count(), 1);

    const VykTest::LogCapture log;
    // A failed read still returns a payload that can be asked, which answers null here and accepts
    // a null flag.
    EXPECT_EQ(Value(1).AsISharedPointerValue(ok).AsTypeCheckedSharedPointer(typeid(int), nullptr), nullptr);
    EXPECT_FALSE(ok);
    EXPECT_EQ(log.Lines().at(0),
              "DEBUG Vyk::Value::AsISharedPointerValue::1025 Cannot convert type from 'integer' to "
              "'shared pointer'");
}

TEST(Value, SurvivesAssignmentFromItsOwnContent)
{
    Value value = ValueArray().Append(ValueArray().Append("inner"));
    // The right side is part of the content being replaced, so the assignment has to secure it
    // before it releases the old array.
    value = value.AsValueArray()[0];
    value = value.AsValueArray()[0];
    EXPECT_EQ(value, "inner");
    // Going through a reference makes the next line a plain self-assignment, which must keep the
    // content.
    const Value& same = value;
    value = same;
    EXPECT_EQ(value, "inner");
}

TEST(Value, NumbersConvertWithinTheirRange)
{
    const std::string tooLarge = "ERROR Out of range conversion when converting ";
    const std::string negative = "ERROR Out of range conversion (data is negative) when converting ";
    const std::string end = ", returning a null value.";
    const double infinity = std::numeric_limits<double>::infinity();
    // These lambdas capture nothing, so they convert to the function pointer in Case. Wrapping the
    // result in a Value lets the test compare its type as well.
    const auto toInt = [](const Value& v, bool* ok) { return Value(v.AsInt(ok)); };
    const auto toUnsigned = [](const Value& v, bool* ok) { return Value(v.AsUnsignedInt(ok)); };
    const auto toDouble = [](const Value& v, bool* ok) { return Value(v.AsDouble(ok)); };
    const auto toBool = [](const Value& v, bool* ok) { return Value(v.AsBool(ok)); };
    struct Case
    {
        Value (*read)(const Value&, bool*);
        Value value;
        Value result;
        std::string message = {};  ///< of a refused conversion
    };
    // Reals and rationals are cut towards zero, so -2.9 gives -2 and -7/2 gives -3. The range is
    // checked before the cut: 2147483647.5 is refused as an integer although 2147483647 would fit,
    // and -0.5 is refused as unsigned although it would give 0. The lowest integer is written as
    // -2147483647 - 1 because 2147483648 is no int literal. A rational with a zero denominator
    // reads as 0.0 without complaint, infinity is refused even as a real, and NaN counts as true.
    const Case cases[] = {
        {toInt, 2147483647u, 2147483647},
        {toInt, 2147483648u, 0, tooLarge + "unsigned integer to integer" + end},
        {toInt, -2.9, -2},
        {toInt, 2147483647.0, 2147483647},
        {toInt, 2147483647.5, 0, tooLarge + "real to integer" + end},
        {toInt, -2147483648.0, -2147483647 - 1},
        {toInt, Rational_T<int>(-7, 2), -3},
        {toInt, "5", 0, "ERROR Invalid conversion from 'string' to 'integer'"},
        {toUnsigned, -1, 0u, negative + "integer to unsigned integer" + end},
        {toUnsigned, -0.5, 0u, negative + "real to unsigned integer" + end},
        {toUnsigned, 4294967295.0, 4294967295u},
        {toUnsigned, Rational_T<unsigned int>(9, 2), 4u},
        {toUnsigned, Rational_T<int>(-1, 2), 0u, negative + "rational to unsigned integer" + end},
        {toDouble, true, 1.0},
        {toDouble, Rational_T<int>(5, 0), 0.0},
        {toDouble, Rational_T<int>(1, 4), 0.25},
        {toDouble, infinity, 0.0, tooLarge + "real to real" + end},
        {toBool, std::numeric_limits<double>::quiet_NaN(), true},
        {toBool, -0.0, false},
        {toBool, Rational_T<int>(1, 1), false, "ERROR Invalid conversion from 'rational' to 'bool'"},
        {toBool, "true", false, "ERROR Invalid conversion from 'string' to 'bool'"},
    };
    for (const Case& c : cases)
    {
        const VykTest::LogCapture log;
        // Starts as the opposite of the expected outcome, so a read that never sets the flag is
        // noticed.
        bool ok = c.message.empty() ? false : true;
        const Value result = c.read(c.value, &ok);
        SCOPED_TRACE(c.value.StringRepr());
        EXPECT_EQ(ok, c.message.empty());
        EXPECT_EQ(result.Type(), c.result.Type());
        EXPECT_EQ(result, c.result);
        // A refusal logs exactly one line and a successful read none.
        EXPECT_EQ(log.Lines(), c.message.empty() ? std::vector<std::string>() : std::vector{c.message});
    }
    // The narrower type gets no range check of its own: 300 wraps to 300 - 256 = 44.
    EXPECT_EQ(Value(300).As<signed char>(), 44);
}

TEST(Value, AFailedReadGivesNothingAndSaysWhy)
{
    const VykTest::LogCapture log;
    const Value invalid;
    bool ok = true;
    EXPECT_STREQ(invalid.AsCStr(&ok), "");
    EXPECT_FALSE(ok);
    EXPECT_EQ(invalid.AsInt(), 0);
    EXPECT_TRUE(invalid.AsDictionary().Empty());
    EXPECT_FALSE(invalid.AsBool());
    // An invalid Value has nothing to convert, so the failed reads above are silent and show only
    // in the flag and the null results.
    EXPECT_TRUE(log.Lines().empty());

    const Value number = 1;
    EXPECT_STREQ(number.AsCStr(&ok), "");
    EXPECT_TRUE(number.AsRational().IsZero());
    EXPECT_TRUE(number.AsValueArray().Empty());
    // The byte array returned by a failed read is empty and has no buffer, so its pointer is null.
    EXPECT_EQ(number.As<ByteArray>().Bytes(), nullptr);
    EXPECT_EQ(log.Lines(),
              (std::vector<std::string>{"ERROR Invalid conversion from 'integer' to 'string'",
                                        "ERROR Invalid conversion from 'integer' to 'rational'",
                                        "ERROR Invalid conversion from 'integer' to 'value array'",
                                        "ERROR Invalid conversion from 'integer' to 'byte array'"}));
}

TEST(Value, EmptyArraysAndDictionariesStandForEachOther)
{
    const Value emptyArray = ValueArray();
    const Value emptyDictionary = Dictionary();
    bool ok = false;
    EXPECT_TRUE(emptyArray.AsDictionary(&ok).Empty());
    EXPECT_TRUE(ok);
    EXPECT_TRUE(emptyDictionary.AsValueArray(&ok).Empty());
    EXPECT_TRUE(ok);
    // The type check goes one way only: an empty array passes for a dictionary, but an empty
    // dictionary does not pass for an array, even though both can be read as the other.
    EXPECT_TRUE(emptyArray.IsTypeEqual(ValueType::Dictionary));
    EXPECT_FALSE(emptyDictionary.IsTypeEqual(ValueType::ValueArray));

    const VykTest::LogCapture log;
    // A single element is enough to end the exchange.
    Value(ValueArray().Append(1)).AsDictionary(&ok);
    EXPECT_FALSE(ok);
    EXPECT_EQ(log.Lines().at(0), "ERROR Invalid conversion from 'value array' to 'dictionary'");
}

TEST(Value, ComparesNumbersAcrossTheirKinds)
{
    const double nan = std::numeric_limits<double>::quiet_NaN();
    struct Case
    {
        Value left;
        Value right;
        bool equal;
    };
    // Mixed signs compare by value, so -1 differs from 4294967295u although their bits match.
    // Against a bool only the truth of the other number counts, which makes true equal to 2.
    // Rationals compare as fractions, with 1/2 equal to 2/4, and a zero denominator makes them
    // zero, so 0/7 equals 3/0. They never equal a plain number or a rational of the other
    // signedness here. Strings compare past an embedded zero byte. NaN and the invalid shared
    // pointer differ even from their own kind.
    const Case cases[] = {
        {5, 5u, true},
        {5u, 5.0, true},
        {-1, 4294967295u, false},
        {true, 2, true},
        {0.0, false, true},
        {nan, nan, false},
        {Value(), Value(), true},
        {Value(), 0, false},
        {1, "1", false},
        {Rational_T<int>(1, 2), Rational_T<int>(2, 4), true},
        {Rational_T<int>(0, 7), Rational_T<int>(3, 0), true},
        {Rational_T<int>(2, 1), 2, false},
        {Rational_T<int>(1, 2), Rational_T<unsigned int>(1, 2), false},
        {Rational_T<unsigned int>(4294967295u, 1), Rational_T<unsigned int>(4294967295u, 2), false},
        {std::string("a\0b", 3), std::string("a\0c", 3), false},
        {ValueArray().Append(1), ValueArray().Append(1.0), true},
        {ValueArray().Append(1), ValueArray().Append(1).Append(2), false},
        {Dictionary{{"a", 1}}, Dictionary{{"a", 1u}}, true},
        {InvalidSharedPointerValue(), InvalidSharedPointerValue(), false},
    };
    for (const Case& c : cases)
    {
        EXPECT_EQ(c.left == c.right, c.equal) << c.left << ", " << c.right;
        // Equality has to hold in both orders, whichever side decides how to compare.
        EXPECT_EQ(c.right == c.left, c.equal) << c.right << ", " << c.left;
    }
}

TEST(Rational, RoundsARealToItsDenominator)
{
    using Rational = Rational_T<unsigned int>;
    // The real is multiplied by the denominator, rounded and clamped to the unsigned range: 0.05 *
    // 10 = 0.5 becomes 1, -10 becomes 0, and 5e9 becomes 4294967295.
    EXPECT_EQ(Rational(2.8, 10).ToString(), "28/10");
    EXPECT_EQ(Rational(0.05f, 10).ToString(), "1/10");
    EXPECT_EQ(Rational(-1.0, 10).ToString(), "0/10");
    EXPECT_EQ(Rational(5e8, 10).ToString(), "4294967295/10");
    // A zero denominator counts as zero here too, so 5/0 sorts below 1/1000.
    EXPECT_LT(Rational(5, 0), Rational(1, 1000));
    // The two differ by about one part in four billion, which is finer than a float can hold.
    EXPECT_LT(Rational(1, 4294967295u), Rational(1, 4294967294u));
}
