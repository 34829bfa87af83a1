#include <Vyk/Foundation/ValueArray.h>

#include "Foundation/ValueText.h"

#include <algorithm>
#include <ostream>

namespace Vyk
{

ValueArray& ValueArray::Append(const Value& value)
{
    const Value added = value;  // the given one may lie in the storage that detaching drops
    elements_.Write().push_back(added);
    return *this;
}

ValueArray& ValueArray::Concatenate(const ValueArray& other)
{
    const ValueArray added = other;
    std::vector<Value>& elements = elements_.Write();
    elements.insert(elements.end(), added.begin(), added.end());
    return *this;
}

bool ValueArray::SetValueAtIndex(int index, const Value& value)
{
    if (index < 0 || index >= Count()) return false;
    const Value stored = value;
    elements_.Write()[static_cast<std::size_t>(index)] = stored;
    return true;
}

void ValueArray::RemoveLastValue()
{
    if (!Empty()) elements_.Write().pop_back();
}

void ValueArray::RemoveAllValues() { elements_ = {}; }

const Value& ValueArray::GetValueAtIndex(int index) const
{
    return index < 0 || index >= Count() ? Value::InvalidValue() : begin()[index];
}

bool ValueArray::operator==(const ValueArray& other) const
{
    return std::equal(begin(), end(), other.begin(), other.end());
}

std::string ValueArray::StringRepr(const std::string& indent) const
{
    BracedText text(indent);
    for (const Value& element : *this)
        text.Add(element.StringRepr(text.EntryIndent()));
    return text.Close();
}

std::string ValueArray::OrderedStringRepr(const std::string& indent) const
{
    BracedText text(indent);
    for (const Value& element : *this)
        text.Add(Vyk::OrderedStringRepr(element, text.EntryIndent()));
    return text.Close();
}

std::ostream& operator<<(std::ostream& stream, const ValueArray& array)
{
    return stream << array.StringRepr();
}

bool IsNonEmptyArrayOf(const Value& value, ValueType type)
{
    if (value.Type() != ValueType::ValueArray) return false;
    const ValueArray& array = value.AsValueArray();
    return !array.Empty() &&
           std::all_of(array.begin(), array.end(), [type](const Value& v) { return v.IsTypeEqual(type); });
}

}  // namespace Vyk
