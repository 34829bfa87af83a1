/*
 * Checks how JSON text becomes a Value, which texts are refused with a log line, and how Values
 * are written back. Numbers get most of the attention, because the kind of number read depends on
 * sign, size and notation.
 */
#include <Vyk/Foundation/Values/ByteArray.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/Foundation/Values/ValueArray.h>
#include <Vyk/Foundation/Values/ValueJson.h>

#include "Support/LogCapture.h"

#include <gtest/gtest.h>
#include <nlohmann/json.hpp>

using namespace Vyk;

TEST(ValueJson, ReadsEachKindOfNode)
{
    struct Case
    {
        const char* text;
        Value value;
    };
    // Whole numbers become unsigned, or signed if negative, and real once 32 bits are too few:
    // 4294967301 is 2^32 + 5 and must not wrap to 5. A fraction such as 0.1 goes through float
    // precision, but 1e300 exceeds a float and stays a double.
    const Case cases[] = {
        {"5", 5u},
        {"-5", -5},
        {"5.0", 5.0},
        {"0.1", static_cast<double>(0.1f)},
        {"1e300", 1e300},
        {"true", true},
        {"null", Value()},
        {"4294967295", 4294967295u},
        {"4294967301", 4294967301.0},
        {"-4294967297", -4294967297.0},
        {"{\"b\": [1, \"x\"], \"a\": {}}",
         Dictionary{{"a", Dictionary()}, {"b", ValueArray().Append(1u).Append("x")}}},
    };
    for (const Case& c : cases)
    {
        const Value value = ValueFromJson(c.text);
        EXPECT_EQ(value, c.value) << c.text;
        // Numbers of different kinds can compare equal, as 5 and 5u do, so the type needs its own
        // check.
        EXPECT_EQ(value.Type(), c.value.Type()) << c.text;
    }
}

TEST(ValueJson, RefusesTextThatIsNoJson)
{
    // The last text is well-formed, so its 5000 nested arrays are refused for their depth alone.
    for (const std::string& text :
         {std::string(), std::string("{\"a\": }"), std::string("/**/ 1"), std::string(2000000, '['),
          std::string(5000, '[') + std::string(5000, ']')})
    {
        const VykTest::LogCapture log;
        EXPECT_FALSE(ValueFromJson(text).IsValid());
        EXPECT_TRUE(log.Contains("DEBUG Failed parsing json data: ")) << text.substr(0, 10);
    }
}

TEST(ValueJson, WritesEachKindOfValue)
{
    const SharedPtr<Object> object(new Object);
    const unsigned char bytes[] = {1, 255};
    const Dictionary dictionary{
        {"bytes", ByteArray(bytes, 2)},
        {"half", Rational_T<int>(1, 2)},
        {"list",
         ValueArray().Append(Value()).Append(*object).Append(static_cast<const void*>(bytes)).Append(-1)},
    };
    // Kinds without a JSON counterpart become strings in angle brackets, and a rational becomes
    // its quotient.
    EXPECT_EQ(ValueToJson(dictionary).dump(),
              R"({"bytes":[1,255],"half":0.5,"list":["<InvalidValue>","<Object>","<Pointer>",-1]})");
    EXPECT_EQ(ValueToJson(Value(dictionary)), ValueToJson(dictionary));
    EXPECT_EQ(ValueToJsonString(Dictionary{{"b", 1.5}, {"a", true}}), "{\n  \"a\": true,\n  \"b\": 1.5\n}");
    EXPECT_EQ(ValueToJsonString(Dictionary()), "{}");
    EXPECT_EQ(ValueToJsonString(Value("\xC3\xA9")), "\"\xC3\xA9\"");
    // A lone E9 byte begins a UTF-8 sequence that never ends, so writing it throws instead of
    // giving broken text.
    EXPECT_THROW(ValueToJsonString(Value("\xE9")), nlohmann::json::type_error);
}
