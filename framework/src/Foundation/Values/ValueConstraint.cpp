/*
 * Builds the constraints that a value can be checked against: no limit, a list of allowed values,
 * or a numeric range. The static functions of ValueConstraint hand them out as shared pointers to
 * constant objects. Constructors only log settings that make no sense and still build the
 * constraint. Validate returns true without touching the error text, or appends one line to it and
 * returns false. Accept passes the concrete type to a visitor.
 */
#include <Vyk/Foundation/Values/ValueConstraint.h>

#include "Foundation/Log/FrameworkLog.h"

#include <algorithm>
#include <cmath>

#include <fmt/ostream.h>

namespace Vyk
{

class ValueConstraintNone : public ValueConstraint
{
public:
    bool Validate(const Value&, const std::string&, std::string&) const override { return true; }
    void Accept(ValueConstraintVisitor& visitor) const override { visitor.Visit(*this); }
};

namespace
{

bool CanBeCompared(ValueType type)
{
    return ValueTypeIsNumeric(type) || type == ValueType::Boolean || type == ValueType::String;
}

/// Ranges without an end are given an infinite one, which AsDouble refuses.
double GetBound(const Value& bound)
{
    // The comparison treats both sides as doubles, so a Real that holds an infinity is found here
    // before AsDouble could turn it into 0.
    for (const double infinity : {HUGE_VAL, -HUGE_VAL})
        if (bound == infinity) return infinity;
    return bound.AsDouble();
}

}  // namespace

std::shared_ptr<const ValueConstraint> ValueConstraint::None()
{
    return std::make_shared<ValueConstraintNone>();
}

std::shared_ptr<const ValueConstraint> ValueConstraint::Among(const ValueArray& values)
{
    return std::make_shared<ValueConstraintAmong>(values);
}

// The values are listed in the sorted order of the set. An empty set gives a constraint that
// refuses everything.
std::shared_ptr<const ValueConstraint> ValueConstraint::Among(const std::set<std::string>& values)
{
    ValueArray array;
    for (const std::string& value : values)
        array.Append(value);
    return Among(array);
}

std::shared_ptr<const ValueConstraint> ValueConstraint::InRange(const Value& start, const Value& end,
                                                                bool inclusive)
{
    return std::make_shared<ValueConstraintInRange>(start, end, inclusive);
}

std::shared_ptr<const ValueConstraint> ValueConstraint::LocalParameters(const std::string& key)
{
    return std::make_shared<ValueConstraintLocalParameters>(key);
}

// Only the first value's type is looked at, and only for the log; Validate compares with all
// values whatever their types.
ValueConstraintAmong::ValueConstraintAmong(const ValueArray& values) : values_(values)
{
    if (values.Empty())
        LogDebugFmt(
            "Building a ValueConstraintAmong(values) where values is an empty array. "
            "This constraint will never be validated.");
    else if (!CanBeCompared(values[0].Type()))
        LogDebugFmt(
            "Building a ValueConstraintAmong with a value type ({}) that is meaningless for this constraint.",
            values[0].Type());
}

bool ValueConstraintAmong::Validate(const Value& value, const std::string& indent, std::string& error) const
{
    // Equality is that of Value, so an allowed integer 2 also admits a real 2.0.
    if (std::any_of(values_.begin(), values_.end(),
                    [&value](const Value& allowed) { return value == allowed; }))
        return true;
    error += indent + value.StringRepr() + " is not among the allowed values:";
    for (const Value& allowed : values_)
        error += ' ' + allowed.StringRepr() + ',';
    error += '\n';
    return false;
}

void ValueConstraintAmong::Accept(ValueConstraintVisitor& visitor) const { visitor.Visit(*this); }

ValueConstraintInRange::ValueConstraintInRange(const Value& start, const Value& end, bool inclusive)
    : start_(start), end_(end), inclusive_(inclusive)
{
    const bool startIsNumeric = ValueTypeIsNumeric(start.Type());
    const bool endIsNumeric = ValueTypeIsNumeric(end.Type());
    if (!startIsNumeric)
        LogDebugFmt(
            "Building a ValueConstraintInRange constraint with a start value that cannot be ordered "
            "(not a numeric type). This constraint will never be validated.");
    if (!endIsNumeric)
        LogDebugFmt(
            "Building a ValueConstraintInRange constraint with an end value that cannot be ordered "
            "(not a numeric type). This constraint will never be validated.");
    // The bounds are compared below only when both are numeric, since GetBound would otherwise
    // report a failed conversion.
    if (!startIsNumeric || !endIsNumeric) return;

    // Equal bounds still admit one number when they are inclusive: [3;3] accepts 3, while ]3;3[
    // accepts nothing.
    if (GetBound(start) > GetBound(end))
        LogDebugFmt(
            "Building a ValueConstraintInRange constraint for range [start;end] where start > end. "
            "This constraint will never be validated.");
    else if (GetBound(start) == GetBound(end) && !inclusive)
        LogDebugFmt(
            "Building a ValueConstraintInRange constraint for range ]start;end[ where start = end. "
            "This constraint will never be validated.");
}

// An array is judged by its number of elements, not by their values: three strings satisfy an
// inclusive range from 1 to 3.
bool ValueConstraintInRange::Validate(const Value& value, const std::string& indent, std::string& error) const
{
    const bool isArray = value.Type() == ValueType::ValueArray;
    const bool hasNumber = isArray || ValueTypeIsNumeric(value.Type());
    std::string reason = indent;
    if (!ValueTypeIsNumeric(start_.Type()) || !ValueTypeIsNumeric(end_.Type()))
        reason += fmt::format("range constraint is defined by non-numeric values: [type({}), type({})]",
                              fmt::streamed(start_.Type()), fmt::streamed(end_.Type()));
    else if (!hasNumber)
        reason +=
            fmt::format("range constraint cannot be validated against a non-numeric or array value type: {}",
                        fmt::streamed(value.Type()));
    if (hasNumber)
    {
        bool isFinite = true;
        // AsDouble clears the flag for an infinite value and returns 0. Without the flag, infinity
        // would pass for 0 and be accepted by a range around it. A NaN keeps the flag but fails
        // each comparison below.
        const double number = isArray ? value.AsValueArray().Count() : value.AsDouble(&isFinite);
        const double start = GetBound(start_);
        const double end = GetBound(end_);
        const bool isInside = inclusive_ ? number >= start && number <= end : number > start && number < end;
        if (isFinite && isInside) return true;
        // Outward brackets mark excluded bounds, so 5 gives "the value 5 is out of range [0, 3]"
        // when inclusive and "]0, 3[" otherwise. A value that AsDouble refused is printed by its
        // own StringRepr, as the number is then 0.
        reason +=
            fmt::format("{}{} is out of range {}{:g}, {:g}{}", isArray ? "the array size " : "the value ",
                        isFinite ? fmt::format("{:g}", number) : value.StringRepr(), inclusive_ ? '[' : ']',
                        start, end, inclusive_ ? ']' : '[');
    }
    error += reason + '\n';
    return false;
}

void ValueConstraintInRange::Accept(ValueConstraintVisitor& visitor) const { visitor.Visit(*this); }

}  // namespace Vyk
