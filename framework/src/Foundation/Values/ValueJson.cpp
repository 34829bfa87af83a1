/*
 * Converts between JSON text and values. Reading parses the whole text first and then builds
 * values from the nodes by recursion, with a limit on depth; malformed or too deep text yields an
 * invalid value and a debug message instead of an exception. Writing sends a visitor through the
 * value, with a new visitor for each nested one. Types that JSON cannot express are written as
 * fixed marker strings, so such values do not survive a round trip.
 */
#include <Vyk/Foundation/Values/ByteArray.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/Foundation/Values/ValueArray.h>
#include <Vyk/Foundation/Values/ValueJson.h>

#include "Foundation/Log/FrameworkLog.h"

#include <cmath>
#include <limits>
#include <stdexcept>

#include <nlohmann/json.hpp>

namespace Vyk
{

namespace
{

using nlohmann::json;

constexpr int kMaximumDepth = 1000;  // deeper text would exhaust the stack

// Keeps the integer type when the number fits and falls back to a double otherwise. The parser
// gives non-negative numbers as unsigned, so 5 becomes an unsigned int, while 5000000000 becomes a
// double.
template <class Held, class Integer>
Value IntegerValue(Integer number)
{
    const bool fits =
        number >= std::numeric_limits<Held>::min() && number <= std::numeric_limits<Held>::max();
    return fits ? Value(static_cast<Held>(number)) : Value(static_cast<double>(number));
}

/// Parameters have single precision; what lies beyond its range stays as it is.
Value RealValue(double number)
{
    // Converting a double beyond the range of float is undefined, hence the test. Within the range
    // 0.1 becomes about 0.1000000015, the nearest float.
    const bool fits = std::abs(number) <= std::numeric_limits<float>::max();
    return fits ? static_cast<double>(static_cast<float>(number)) : number;
}

Value ValueFromNode(const json& node, int depth)
{
    // The outermost node has depth 0, so a node at depth 1000 is still read and one at 1001 ends
    // the whole conversion.
    if (depth > kMaximumDepth) throw std::length_error("nested too deeply");
    switch (node.type())
    {
        case json::value_t::object: {
            Dictionary dictionary;
            for (const auto& [key, member] : node.items())
                dictionary.SetValueForKey(key, ValueFromNode(member, depth + 1));
            return dictionary;
        }
        case json::value_t::array: {
            ValueArray array;
            for (const json& element : node)
                array.Append(ValueFromNode(element, depth + 1));
            return array;
        }
        case json::value_t::string: return node.get_ref<const std::string&>();
        case json::value_t::boolean: return node.get<bool>();
        case json::value_t::number_integer: return IntegerValue<int>(node.get<std::int64_t>());
        case json::value_t::number_unsigned: return IntegerValue<unsigned int>(node.get<std::uint64_t>());
        case json::value_t::number_float: return RealValue(node.get<double>());
        // A JSON null ends up here and becomes an invalid value.
        default: return Value();
    }
}

// Each Visit replaces the document, so one visitor serves for one value only.
class ValueToJsonVisitor : public Value::Visitor
{
public:
    json document;

    bool Visit(const ISharedPointerValue&) override { return Put("<ISharedPointerValue>"); }
    bool Visit(const Object&) override { return Put("<Object>"); }
    bool Visit(const char* text) override { return Put(text); }
    bool Visit(const void*) override { return Put("<Pointer>"); }
    bool Visit(double number) override { return Put(number); }
    bool Visit(unsigned int number) override { return Put(number); }
    bool Visit(int number) override { return Put(number); }
    bool Visit(bool flag) override { return Put(flag); }
    bool Visit() override { return Put("<InvalidValue>"); }
    bool Visit(const Dictionary& dictionary) override
    {
        document = json::object();
        return dictionary.Apply(IReadableDictionary::TraversalOrder::Unordered,
                                [this](const std::string& key, const Value& value) {
                                    document[key] = ValueToJson(value);
                                    return true;
                                });
    }
    bool Visit(const ByteArray& bytes) override
    {
        // Widening the bytes to unsigned int makes them an array of numbers: the bytes 1 and 255
        // become [1, 255].
        return Put(json(std::vector<unsigned int>(bytes.begin(), bytes.end())));
    }
    bool Visit(const ValueArray& array) override
    {
        document = json::array();
        for (const Value& element : array)
            document.push_back(ValueToJson(element));
        return true;
    }

private:
    bool Put(json content)
    {
        document = std::move(content);
        return true;
    }
};

Value Refuse(const std::exception& reason)
{
    LogDebugFmt("Failed parsing json data: {}", reason.what());
    return Value();
}

}  // namespace

Value ValueFromJson(const std::string& text)
{
    // Syntax errors come from the parser and the length error from the depth check; both end as an
    // invalid value.
    try
    {
        return ValueFromNode(json::parse(text), 0);
    }
    catch (const json::exception& error)
    {
        return Refuse(error);
    }
    catch (const std::length_error& error)
    {
        return Refuse(error);
    }
}

json ValueToJson(const Value& value)
{
    ValueToJsonVisitor visitor;
    value.Accept(visitor);
    // The explicit move is needed because a member of a local object is not moved by a plain
    // return.
    return std::move(visitor.document);
}

json ValueToJson(const Dictionary& dictionary)
{
    ValueToJsonVisitor visitor;
    visitor.Visit(dictionary);
    return std::move(visitor.document);
}

// Nested levels are indented by two spaces. A string that is not valid UTF-8 makes dump throw, and
// the exception goes on to the caller.
std::string ValueToJsonString(const Value& value) { return ValueToJson(value).dump(2); }

std::string ValueToJsonString(const Dictionary& dictionary) { return ValueToJson(dictionary).dump(2); }

}  // namespace Vyk
