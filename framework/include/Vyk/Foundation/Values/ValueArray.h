#pragma once

#include <Vyk/Foundation/Memory/CopyOnWrite.h>
#include <Vyk/Foundation/Values/Value.h>

#include <vector>

namespace Vyk
{

/// A list of Values. Copies share their elements until one of them is changed.
class VYK_API ValueArray
{
public:
    ValueArray& Append(const Value& value);
    ValueArray& Concatenate(const ValueArray& other);

    /// False when there is no such element.
    bool SetValueAtIndex(int index, const Value& value);
    void RemoveLastValue();
    void RemoveAllValues();

    int Count() const { return static_cast<int>(elements_.Read().size()); }
    bool Empty() const { return elements_.Read().empty(); }

    /// The invalid Value when there is no such element.
    const Value& GetValueAtIndex(int index) const;
    const Value& operator[](int index) const { return GetValueAtIndex(index); }

    const Value* begin() const { return elements_.Read().data(); }
    const Value* end() const { return begin() + elements_.Read().size(); }

    bool operator==(const ValueArray& other) const;
    bool operator!=(const ValueArray& other) const { return !(*this == other); }

    std::string StringRepr(const std::string& indent) const;
    std::string StringRepr() const { return StringRepr(std::string()); }
    /// The same with the keys of all dictionaries sorted.
    std::string OrderedStringRepr(const std::string& indent) const;

private:
    std::vector<Value>& ElementsWithRoomFor(std::size_t added);

    CopyOnWrite<std::vector<Value>> elements_;
};

VYK_API std::ostream& operator<<(std::ostream& stream, const ValueArray& array);

/// True for an array with at least one element, all of this kind.
VYK_API bool IsNonEmptyArrayOf(const Value& value, ValueType type);

}  // namespace Vyk
