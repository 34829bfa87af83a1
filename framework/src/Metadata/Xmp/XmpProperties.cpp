/*
 * Reads and writes the properties of an XMP packet as typed values: texts, numbers, dates,
 * rationals, arrays, structures and qualifiers. Most methods pass a lambda to Guarded, which holds
 * the toolkit lock while the lambda works on private_ and turns a toolkit error into a log line
 * and an empty result. The path helpers, GetDatetime_throws and Visit let XMP_Error reach the
 * caller instead. Some guarded methods call others and so lock twice on one thread, which XmpLock
 * has to allow. GetProperty and SetProperty choose the toolkit call by value type and hand arrays
 * to the two helpers ending in _unlocked, which lock as well.
 */
#include <Vyk/Foundation/Values/ValueArray.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>
#include <Vyk/Metadata/Xmp/XmpSchema.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Metadata/Xmp/SchemaMapping.h"
#include "Metadata/Xmp/XmpInternals.h"

#include <algorithm>
#include <charconv>
#include <string_view>
#include <vector>

namespace Vyk
{

namespace
{

constexpr const char* kNoDate = "Failure to get date";

/// Calls with the lock of the toolkit, whose errors are logged for the function of this signature. Then the
/// result is empty.
template <class Call>
auto Guarded(const char* signature, const Call& call, const char* message = "{}::SXMPMeta: {}")
    -> decltype(call())
try
{
    // The lock covers the whole call and is released before the handler below logs. GetProperty
    // comes through here a second time when it calls GetArrayProperty_unlocked, so the lock must
    // be re-entrant.
    const XmpLock lock;
    return call();
}
catch (const XMP_Error& error)
{
    // The message needs two placeholders, first the function name, then the error text. Only
    // XMP_Error ends here; other exceptions, such as std::bad_alloc, go on to the caller.
    LogErrorFmt(message, FunctionNameFromSignature(signature), error.GetErrMsg());
    // Depending on the call this is false, zero, an empty optional or a null pointer, so only the
    // log tells an error from an ordinary negative answer.
    return {};
}

/// Ends with a zero byte.
const char* Text(const URI& ns) { return ns.Text().data(); }

/// Reads with one of the toolkit's typed readers.
template <class T>
bool ReadAs(const SXMPMeta& packet, bool (SXMPMeta::*read)(const char*, const std::string&, T*) const,
            const URI& ns, const std::string& path, Value& value)
{
    // The toolkit fills a local first, so the caller's value changes only after a successful read.
    T result{};
    if (!(packet.*read)(Text(ns), path, &result)) return false;
    value = Value(result);
    return true;
}

bool ReadText(const SXMPMeta& packet, const URI& ns, const std::string& path, Value& value)
{
    std::string text;
    if (!packet.GetProperty(Text(ns), path, &text)) return false;
    value = Value(text);
    return true;
}

/// Takes the next integer of the text, whatever stands before it.
template <class T>
bool TakeInteger(std::string_view& text, T& number)
{
    // Signs and separators are skipped by looking for the first digit. From "-12/5" the first call
    // takes -12 and leaves "/5", from which the second takes 5.
    const std::size_t digit = text.find_first_of("0123456789");
    if (digit == std::string_view::npos) return false;
    const bool negative = digit > 0 && text[digit - 1] == '-';
    // An unsigned target refuses a negative number here, because starting at the digit would
    // silently drop the sign.
    if (negative && std::is_unsigned_v<T>) return false;
    text.remove_prefix(negative ? digit - 1 : digit);
    // A number too large for T gives an error and leaves the target as it was, yet the text still
    // moves past its digits.
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    text.remove_prefix(static_cast<std::size_t>(end - text.data()));
    return error == std::errc();
}

// The view is taken by value, so a second attempt with another T starts again from the whole text.
// The value is set only when both numbers were read.
template <class T>
bool ReadRational(std::string_view text, Value& value)
{
    Rational_T<T> rational;
    if (!TakeInteger(text, rational.numerator) || !TakeInteger(text, rational.denominator)) return false;
    value = Value(rational);
    return true;
}

// Nanoseconds are cut to whole milliseconds, so 1'999'999 becomes 1. The zone's sign turns from
// the toolkit's -1 into 1 for zones behind UTC and is 0 otherwise: five hours behind gives sign 1
// and 5 hours. Without a zone the optional stays empty.
Metadata::DateTime FromToolkit(const XMP_DateTime& date)
{
    Metadata::DateTime value;
    value.year = static_cast<std::uint32_t>(date.year);
    value.month = static_cast<std::uint32_t>(date.month);
    value.day = static_cast<std::uint32_t>(date.day);
    value.hour = static_cast<std::uint32_t>(date.hour);
    value.minute = static_cast<std::uint32_t>(date.minute);
    value.second = static_cast<std::uint32_t>(date.second);
    value.milliseconds = static_cast<std::uint32_t>(date.nanoSecond / 1'000'000);
    if (date.hasTimeZone)
        value.timeZone = {date.tzSign < 0, static_cast<std::uint32_t>(date.tzHour),
                          static_cast<std::uint32_t>(date.tzMinute)};
    return value;
}

// The reverse of FromToolkit. Milliseconds up to 999 give at most 999'000'000 nanoseconds, which
// fits the signed 32-bit field. Sign 0 becomes 1 and sign 1 becomes -1; other signs become 0.
XMP_DateTime ToToolkit(const Metadata::DateTime& value)
{
    XMP_DateTime date;
    date.year = static_cast<std::int32_t>(value.year);
    date.month = static_cast<std::int32_t>(value.month);
    date.day = static_cast<std::int32_t>(value.day);
    date.hour = static_cast<std::int32_t>(value.hour);
    date.minute = static_cast<std::int32_t>(value.minute);
    date.second = static_cast<std::int32_t>(value.second);
    date.nanoSecond = static_cast<std::int32_t>(value.milliseconds * 1'000'000);
    if (!value.timeZone) return date;
    date.hasTimeZone = true;
    date.tzSign = value.timeZone->sign == 0 ? 1 : value.timeZone->sign == 1 ? -1 : 0;
    date.tzHour = static_cast<std::int32_t>(value.timeZone->hours);
    date.tzMinute = static_cast<std::int32_t>(value.timeZone->minutes);
    return date;
}

}  // namespace

// Thrown within Guarded, this ends as a log line and an empty result; thrown outside, it reaches
// the caller.
void ThrowXmpError(const std::string& message) { throw XMP_Error(0, message); }

// Runs without Guarded, so a namespace that is not registered throws XMP_Error to the caller.
// Indexes count from 1: index 2 of "dc:subject" gives "dc:subject[2]".
std::string ComposeXmpArrayItemPath(const URI& ns, const std::string& arrayPath, int index)
{
    return SXMPUtils::ComposeArrayItemPath(Text(ns), arrayPath, index);
}

// Both namespaces must be registered, or XMP_Error reaches the caller. The field gets the prefix
// registered for its own namespace, which may differ from that of the structure.
std::string ComposeXmpStructFieldPath(const URI& ns, const std::string& structurePath, const URI& fieldNs,
                                      const std::string& field)
{
    return SXMPUtils::ComposeStructFieldPath(Text(ns), structurePath, Text(fieldNs), field);
}

// The type that the value has on entry chooses the reader, so callers prepare the value with the
// type they want.
bool XmpMeta::GetProperty(const URI& ns, const std::string& path, Value& value) const
{
    return GetProperty(ns, path, value.Type(), value);
}

bool XmpMeta::GetProperty(const URI& ns, const std::string& path, const ValueType& type, Value& value) const
{
    return Guarded(__PRETTY_FUNCTION__, [&] {
        // Clearing first keeps an earlier content from passing for the result when the read fails.
        value = Value();
        switch (type)
        {
            case ValueType::Boolean: return ReadAs(*private_, &SXMPMeta::GetProperty_Bool, ns, path, value);
            case ValueType::Integer:
            case ValueType::UnsignedInteger:
                return ReadAs(*private_, &SXMPMeta::GetProperty_Int, ns, path, value);
            case ValueType::Real: return ReadAs(*private_, &SXMPMeta::GetProperty_Float, ns, path, value);
            case ValueType::ValueArray: {
                ValueArray items;
                // Errors in the helper are caught there, so the items read before a failure are
                // still handed out, together with false.
                const bool complete = GetArrayProperty_unlocked(ns, path, items);
                value = Value(items);
                return complete;
            }
            // Types without a reader of their own, an unset value among them, are read as plain
            // text.
            default: return ReadText(*private_, ns, path, value);
        }
    });
}

// Items are added to what the caller passes in. An absent property counts zero items and gives
// true, while a property that is no array makes the toolkit throw, which ends as false.
bool XmpMeta::GetArrayProperty_unlocked(const URI& ns, const std::string& path, ValueArray& items) const
{
    return Guarded(__PRETTY_FUNCTION__, [&] {
        const int count = private_->CountArrayItems(Text(ns), path);
        for (int i = 0; i < count; ++i)
        {
            std::string text;
            // The toolkit counts items from 1, the loop from 0.
            if (!private_->GetArrayItem(Text(ns), path, i + 1, &text))
            {
                LogDebugFmt("{}: could not get item #{} of property {}", VYK_FUNCTION, i, ns);
                return false;
            }
            items.Append(text);
        }
        return true;
    });
}

bool XmpMeta::SetProperty(const URI& ns, const std::string& path, const Value& value)
{
    return Guarded(__PRETTY_FUNCTION__, [&] {
        bool converted = true;
        switch (value.Type())
        {
            case ValueType::Boolean: private_->SetProperty_Bool(Text(ns), path, value.AsBool()); break;
            case ValueType::Integer:
            case ValueType::UnsignedInteger: {
                // The toolkit's integer setter takes a signed number, so unsigned values go
                // through AsInt too. One that does not convert leaves the property as it was and
                // gives false.
                const int number = value.AsInt(&converted);
                if (converted) private_->SetProperty_Int(Text(ns), path, number);
                break;
            }
            case ValueType::Real: private_->SetProperty_Float(Text(ns), path, value.AsDouble()); break;
            case ValueType::ValueArray:
                converted = SetArrayProperty_unlocked(ns, path, value.AsValueArray());
                if (!converted) LogErrorFmt("{} - failed setting array property", VYK_FUNCTION);
                break;
            default: {
                const std::string text = value.AsString(&converted);
                if (converted) private_->SetProperty(Text(ns), path, text);
            }
        }
        return converted;
    });
}

bool XmpMeta::SetArrayProperty_unlocked(const URI& ns, const std::string& path, const ValueArray& items)
{
    return Guarded(__PRETTY_FUNCTION__, [&] {
        // All items are checked before the old property is deleted, so a refused array leaves the
        // packet unchanged.
        if (!std::all_of(items.begin(), items.end(),
                         [](const Value& item) { return item.Type() == ValueType::String; }))
            return FailFmt("{} - only arrays of strings are supported", VYK_FUNCTION);
        // Without this the new items would be added after the old ones. It also means that writing
        // an empty array just removes the property.
        private_->DeleteProperty(Text(ns), path);
        for (const Value& item : items)
            private_->AppendArrayItem(Text(ns), path, kXMP_PropValueIsArray, item.AsString());
        return true;
    });
}

bool XmpMeta::DoesPropertyExist(const URI& ns, const std::string& path) const
{
    return Guarded(__PRETTY_FUNCTION__, [&] { return private_->DoesPropertyExist(Text(ns), path); });
}

bool XmpMeta::IsArray(const URI& ns, const std::string& path) const
{
    return Guarded(__PRETTY_FUNCTION__, [&] {
        std::string text;
        XMP_OptionBits options = 0;
        // The options are filled in by the read, so they count only after it has found the
        // property.
        return private_->GetProperty(Text(ns), path, &text, &options) && (options & kXMP_PropValueIsArray);
    });
}

// True means that the toolkit raised no error, not that the property was there.
bool XmpMeta::DeleteProperty(const URI& ns, const std::string& path)
{
    return Guarded(__PRETTY_FUNCTION__, [&] {
        private_->DeleteProperty(Text(ns), path);
        return true;
    });
}

// Zero stands for an empty array, an absent property and a property that is no array; the last is
// also logged.
std::size_t XmpMeta::CountArrayItems(const URI& ns, const std::string& path) const
{
    return Guarded(__PRETTY_FUNCTION__,
                   [&] { return static_cast<std::size_t>(private_->CountArrayItems(Text(ns), path)); });
}

bool XmpMeta::CreateEmptyArray(const URI& ns, const std::string& path, AggregateType type)
{
    return Guarded(__PRETTY_FUNCTION__, [&] {
        // One bit is enough here, since SXMPMeta::SetProperty adds those it implies: an
        // alternative array also gets the ordered and the plain array bit.
        const XMP_OptionBits form = type == AggregateType::Ordered       ? kXMP_PropArrayIsOrdered
                                    : type == AggregateType::Alternative ? kXMP_PropArrayIsAlternate
                                                                         : kXMP_PropValueIsArray;
        private_->SetProperty(Text(ns), path, "", form);
        return true;
    });
}

bool XmpMeta::AppendArrayItem(const URI& ns, const std::string& arrayPath)
{
    return Guarded(__PRETTY_FUNCTION__, [&] {
        // Adds an item with empty text. The array form matters when the array is absent and has to
        // be created, which then gives an unordered one.
        private_->AppendArrayItem(Text(ns), arrayPath, kXMP_PropValueIsArray, "");
        return true;
    });
}

bool XmpMeta::CreateEmptyStructure(const URI& ns, const std::string& path)
{
    return Guarded(__PRETTY_FUNCTION__, [&] {
        // The delete bit lets the structure replace whatever stands at the path, fields of an
        // earlier structure included.
        private_->SetProperty(Text(ns), path, "", kXMP_PropValueIsStruct | kXMP_DeleteExisting);
        return true;
    });
}

bool XmpMeta::SetQualifier(const URI& ns, const std::string& path, const URI& qualifierNs,
                           const std::string& qualifierName, const std::string& value)
{
    return Guarded(__PRETTY_FUNCTION__, [&] {
        private_->SetQualifier(Text(ns), path, Text(qualifierNs), qualifierName, value);
        return true;
    });
}

std::optional<std::string> XmpMeta::GetQualifier(const URI& ns, const std::string& path,
                                                 const URI& qualifierNs,
                                                 const std::string& qualifierName) const
{
    // The return type is spelled out because the two returns differ. An absent qualifier and a
    // toolkit error both give an empty optional, while a qualifier with empty text gives an empty
    // string.
    return Guarded(__PRETTY_FUNCTION__, [&]() -> std::optional<std::string> {
        std::string value;
        if (private_->GetQualifier(Text(ns), path, Text(qualifierNs), qualifierName, &value)) return value;
        return {};
    });
}

bool XmpMeta::CorrectlyGetRationalProperty(const URI& ns, const std::string& path, Value& value) const
{
    return Guarded(__PRETTY_FUNCTION__, [&] {
        value = Value();
        std::string text;
        if (!private_->GetProperty(Text(ns), path, &text)) return false;
        // Signed comes first, so "10/3" and "-1/3" end here. "4294967295/1" does not fit an int
        // and succeeds only in the unsigned attempt below.
        if (ReadRational<int>(text, value)) return true;
        LogDebugFmt("{}: could not get rational property {} : {} as a signed rational.", VYK_FUNCTION, ns,
                    path);
        if (ReadRational<unsigned int>(text, value)) return true;
        return FailFmt("{}: could not get rational property {} : {} as a signed or an unsigned rational.",
                       VYK_FUNCTION, ns, path);
    });
}

bool XmpMeta::GetRationalProperty(const URI& ns, const std::string& path, Value& value) const
{
    // The type is checked before anything is read, so a value of another type is refused and stays
    // unchanged.
    if (value.Type() != ValueType::Invalid && value.Type() != ValueType::Real)
        return FailFmt("{}: cannot read signed/unsigned rational into type {}, expect {}.", VYK_FUNCTION,
                       GetNameForValueType(value.Type()), GetNameForValueType(ValueType::Real));
    if (!CorrectlyGetRationalProperty(ns, path, value)) return false;
    bool converted = false;
    // The rational is replaced by its quotient, so "1/4" ends as 0.25.
    value = Value(value.AsDouble(&converted));
    return converted;
}

Metadata::DateTime XmpMeta::GetDatetime_throws(const URI& ns, const std::string& path) const
{
    // Guarded catches and logs what is thrown inside, including the error for a missing date, and
    // gives an empty optional. The throw after it is the one that callers see, with the same text
    // whatever went wrong.
    const auto date = Guarded(__PRETTY_FUNCTION__, [&]() -> std::optional<Metadata::DateTime> {
        XMP_DateTime date;
        if (!private_->GetProperty_Date(Text(ns), path, &date))
        {
            LogDebugFmt("{}: could not get date property {} : {} as string.", VYK_FUNCTION, ns, path);
            ThrowXmpError(kNoDate);
        }
        Metadata::DateTime value = FromToolkit(date);
        if (value.timeZone && !Metadata::IsTimeZoneValid(*value.timeZone))
        {
            LogInfoFmt("{}: Incorrect time zone value.", VYK_FUNCTION);
            // Only the zone is dropped; date and time are still returned.
            value.timeZone.reset();
        }
        return value;
    });
    if (!date) ThrowXmpError(kNoDate);
    return *date;
}

bool XmpMeta::SetDatetime(const URI& ns, const std::string& path, const Metadata::DateTime& dateTime)
{
    return Guarded(__PRETTY_FUNCTION__, [&] {
        private_->SetProperty_Date(Text(ns), path, ToToolkit(dateTime));
        return true;
    });
}

bool XmpMeta::UsesNameSpace(const URI& ns) const
{
    return Guarded(__PRETTY_FUNCTION__, [&] {
        SXMPIterator::Node node;
        // One step is enough: any node under the namespace means that it is in use.
        return SXMPIterator(*private_, Text(ns)).Next(&node);
    });
}

// Not guarded, so toolkit errors and exceptions of the visitor reach the caller. The visitor runs
// under the lock, and GetProperty below takes it again.
void XmpMeta::Visit(Visitor& visitor)
{
    const XmpLock lock;
    // All nodes first, since the visitor may change the packet.
    std::vector<SXMPIterator::Node> nodes;
    SXMPIterator iterator(*private_);
    for (SXMPIterator::Node node; iterator.Next(&node);)
        if (!(node.options & (kXMP_SchemaNode | kXMP_PropIsQualifier))) nodes.push_back(node);

    for (const SXMPIterator::Node& node : nodes)
    {
        // The nodes live until the loop ends, and with them the text that this URI is made from.
        const URI ns = URI::FromUnownedString(node.ns);
        Value value;
        if (node.options & kXMP_PropValueIsArray)
            visitor.VisitCompositeProperty(ns, node.path, 0);
        else if (node.options & kXMP_PropValueIsStruct)
            visitor.VisitCompositeProperty(ns, node.path, 1);
        else if (GetProperty(ns, node.path, ValueType::String, value))
            visitor.VisitSimpleProperty(ns, node.path, value);
    }
}

// Null after a toolkit error. The lock is held across the whole read, so the schema comes from one
// state of the packet.
std::unique_ptr<XMP::FullSchema> XmpMeta::GetXMPSchema() const
{
    return Guarded(
        __PRETTY_FUNCTION__, [&] { return std::make_unique<XMP::FullSchema>(XMP::ReadFullSchema(*this)); },
        "{}: {}");
}

bool XmpMeta::SetXMPSchema(const XMP::FullSchema& schema)
{
    return Guarded(
        __PRETTY_FUNCTION__,
        [&] {
            XMP::WriteFullSchema(*this, schema);
            return true;
        },
        "{}: {}");
}

}  // namespace Vyk
