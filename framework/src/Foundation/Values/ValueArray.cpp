/*
 * Keeps the elements of an array in a copy-on-write vector, which several arrays can share until
 * one of them changes. Reads go straight to the shared elements, while changes pass through Write
 * or ElementsWithRoomFor, which first detach the storage. Arguments that may refer to the array's
 * own elements are copied before that happens. The text forms walk the elements and leave the
 * layout to BracedText.
 */
#include <Vyk/Foundation/Values/ValueArray.h>

#include "Foundation/Values/ValueText.h"

#include <algorithm>
#include <ostream>

namespace Vyk
{

// Returns a vector that this array alone holds. With 10 shared elements and 1 to add, the copy has
// room for 20, so the next nine appends need no allocation either.
std::vector<Value>& ValueArray::ElementsWithRoomFor(std::size_t added)
{
    if (elements_.IsShared())  // detached here, since a plain copy would be copied again to grow
    {
        const std::vector<Value>& shared = elements_.Read();
        std::vector<Value> copy;
        copy.reserve(shared.size() + std::max(shared.size(), added));
        copy.assign(shared.begin(), shared.end());
        elements_ = CopyOnWrite(std::move(copy));
    }
    return elements_.Write();
}

ValueArray& ValueArray::Append(const Value& value)
{
    const Value added = value;  // the given one may lie in the storage that detaching drops
    ElementsWithRoomFor(1).push_back(added);
    return *this;
}

ValueArray& ValueArray::Concatenate(const ValueArray& other)
{
    // This copy keeps the source elements alive and unmoved even when an array is joined to
    // itself, since it makes the storage shared and the insertion then goes into a new vector.
    const ValueArray added = other;
    std::vector<Value>& elements = ElementsWithRoomFor(added.elements_.Read().size());
    elements.insert(elements.end(), added.begin(), added.end());
    return *this;
}

bool ValueArray::SetValueAtIndex(int index, const Value& value)
{
    if (index < 0 || index >= Count()) return false;
    // The value may be an element of this very array, so it is copied before the storage can be
    // detached.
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
    // Passing both ends makes arrays of different lengths unequal instead of reading past the
    // shorter one.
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
    // The check for emptiness is needed because all_of is true for an empty range.
    return !array.Empty() &&
           std::all_of(array.begin(), array.end(), [type](const Value& v) { return v.IsTypeEqual(type); });
}

}  // namespace Vyk
