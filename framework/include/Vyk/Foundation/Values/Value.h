#pragma once

#include <Vyk/Foundation/Export.h>
#include <Vyk/Foundation/Math/Rational.h>
#include <Vyk/Foundation/Object.h>
#include <Vyk/Foundation/Values/ValueType.h>

#include <iosfwd>
#include <string>
#include <type_traits>
#include <utility>

namespace Vyk
{

class ByteArray;
class Dictionary;
class ISharedPointerValue;
class ValueArray;

/// One parameter or tag value of any kind, or none. Copies share what they hold.
///
/// Reading never throws: a value that does not convert gives 0, an empty text or an empty container,
/// logs why, and clears the success flag. The invalid value does so without a message.
class VYK_API Value
{
public:
    class Visitor;

    Value() = default;
    Value(bool value) : type_(ValueType::Boolean), content_{.boolean = value} {}
    Value(int value) : type_(ValueType::Integer), content_{.integer = value} {}
    Value(unsigned int value) : type_(ValueType::UnsignedInteger), content_{.unsignedInteger = value} {}
    Value(double value) : type_(ValueType::Real), content_{.real = value} {}
    Value(const Rational_T<int>& value) : type_(ValueType::Rational), content_{.rational = value} {}
    Value(const Rational_T<unsigned int>& value)
        : type_(ValueType::UnsignedRational), content_{.unsignedRational = value}
    {
    }
    /// The pointer is only stored, never followed.
    Value(const void* value) : type_(ValueType::Pointer), content_{.pointer = value} {}
    Value(const char* value);
    Value(const std::string& value);
    Value(const ValueArray& value);
    Value(const ByteArray& value);
    Value(const Dictionary& value);
    /// Keeps a reference to the object.
    Value(const Object& value);
    /// Keeps a shallow copy.
    Value(const ISharedPointerValue& value);

    Value(const Value& other) noexcept : type_(other.type_), content_(other.content_)
    {
        if (HoldsObject()) content_.object->Retain();
    }
    Value& operator=(const Value& other) noexcept
    {
        Value replaced = other;
        std::swap(type_, replaced.type_);
        std::swap(content_, replaced.content_);
        return *this;
    }
    ~Value()
    {
        if (HoldsObject()) content_.object->Release();
    }

    /// Stands for "no value", as in an absent key. Lives as long as the process.
    static const Value& InvalidValue();

    ValueType Type() const { return type_; }
    bool IsValid() const { return type_ != ValueType::Invalid; }
    /// An empty array also passes for a dictionary.
    bool IsTypeEqual(ValueType type) const;

    bool AsBool(bool* ok = nullptr) const;
    bool IsTrue() const { return AsBool(); }
    int AsInt(bool* ok = nullptr) const;
    unsigned int AsUnsignedInt(bool* ok = nullptr) const;
    double AsDouble(bool* ok = nullptr) const;

    // What these return by reference or pointer lives until the Value is assigned to or destroyed.
    const char* AsCStr(bool* ok = nullptr) const;
    std::string AsString(bool* ok = nullptr) const;
    const void* AsPointer(bool* ok = nullptr) const;
    const Rational_T<int>& AsRational(bool* ok = nullptr) const;
    const Rational_T<unsigned int>& AsUnsignedRational(bool* ok = nullptr) const;
    const ValueArray& AsValueArray(bool* ok = nullptr) const;
    const ByteArray& AsByteArray(bool* ok = nullptr) const;
    const Dictionary& AsDictionary(bool* ok = nullptr) const;
    const Object& AsObject(bool* ok = nullptr) const;
    const ISharedPointerValue& AsISharedPointerValue(bool& ok) const;

    /// The value as a T: a number, bool, std::string, Rational_T, ValueArray, ByteArray or Dictionary.
    template <class T>
    T As(bool* ok = nullptr) const
    {
        T result{};
        ComputeCast(result, ok);
        return result;
    }

    /// Numbers and booleans compare across their kinds, everything else only within its own.
    bool operator==(const Value& other) const;
    bool operator!=(const Value& other) const { return !(*this == other); }

    /// Hands the content to the operation of its kind and returns that operation's result.
    bool Accept(Visitor& visitor) const;

    std::string StringRepr(const std::string& indent) const;
    std::string StringRepr() const { return StringRepr(std::string()); }

private:
    union Content {
        const Object* object;  ///< of the kinds from ValueArray to SharedPointer
        bool boolean;
        int integer;
        unsigned int unsignedInteger;
        double real;
        const void* pointer;
        Rational_T<int> rational;
        Rational_T<unsigned int> unsignedRational;
    };

    bool HoldsObject() const { return type_ >= ValueType::ValueArray && type_ <= ValueType::SharedPointer; }
    void TakeOver(ValueType type, const Object* content);

    double Number() const;
    template <class T>
    T ConvertNumber(ValueType target, bool* ok) const;
    bool CheckType(ValueType target, bool* ok) const;

    template <class T>
    void ComputeCast(T& result, bool* ok) const
    {
        if constexpr (std::is_same_v<T, bool>)
            result = AsBool(ok);
        else if constexpr (std::is_floating_point_v<T>)
            result = static_cast<T>(AsDouble(ok));
        else if constexpr (std::is_integral_v<T>)
        {
            static_assert(sizeof(T) <= sizeof(int), "a Value holds no wider integers");
            if constexpr (std::is_signed_v<T>)
                result = static_cast<T>(AsInt(ok));
            else
                result = static_cast<T>(AsUnsignedInt(ok));
        }
        else if constexpr (std::is_same_v<T, std::string>)
            result = AsCStr(ok);
        else if constexpr (std::is_same_v<T, Rational_T<int>>)
            result = AsRational(ok);
        else if constexpr (std::is_same_v<T, Rational_T<unsigned int>>)
            result = AsUnsignedRational(ok);
        else if constexpr (std::is_same_v<T, ValueArray>)
            result = AsValueArray(ok);
        else if constexpr (std::is_same_v<T, ByteArray>)
            result = AsByteArray(ok);
        else
            result = AsDictionary(ok);
    }

    ValueType type_ = ValueType::Invalid;
    Content content_{.object = nullptr};
};

/// Receives the content of a Value, see Value::Accept. Rationals arrive as their quotient.
class VYK_API Value::Visitor
{
public:
    virtual ~Visitor() = default;
    virtual bool Visit(const ISharedPointerValue& value) = 0;
    virtual bool Visit(const Object& value) = 0;
    virtual bool Visit(const char* value) = 0;
    virtual bool Visit(const Dictionary& value) = 0;
    virtual bool Visit(const ByteArray& value) = 0;
    virtual bool Visit(const ValueArray& value) = 0;
    virtual bool Visit(const void* value) = 0;
    virtual bool Visit(double value) = 0;
    virtual bool Visit(unsigned int value) = 0;
    virtual bool Visit(int value) = 0;
    virtual bool Visit(bool value) = 0;
    /// The invalid value.
    virtual bool Visit() = 0;
};

VYK_API std::ostream& operator<<(std::ostream& stream, const Value& value);

}  // namespace Vyk
