/*
 * Reads and writes EXIF tags as typed values. On the way in, FindItem fetches the stored item,
 * PropertyItemToValue turns its bytes into a Value, and Convert casts that to the C++ type asked
 * for, if IsConvertible allows the pair. On the way out, SetTagValue takes the TIFF type from
 * ExifMap, not from the value, and lets SerializeTagValue produce the bytes; SetRawTagValue takes
 * type and bytes from the caller instead. An absent tag and one of size 0 both read as an invalid
 * Value.
 */
#include <Vyk/Foundation/Math/Rational.h>
#include <Vyk/Foundation/Memory/ByteOrder.h>
#include <Vyk/Foundation/Values/ByteArray.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Foundation/Values/ValueArray.h>
#include <Vyk/Metadata/Exif/ExifMap.h>
#include <Vyk/Metadata/Exif/TypedValues.h>

#include "Foundation/Log/FileLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Exif/TagSerializer.h"

#include <climits>
#include <cstring>
#include <type_traits>

namespace
{

const VYKPropertyItem* FindItem(const VYKExif& exif, const VYKPropertyID& path)
{
    // Starts as null, and the result of the lookup is not looked at: callers tell an absent tag by
    // the null pointer.
    const VYKPropertyItem* item = nullptr;
    VYKExif_GetPropertyItemReference(&exif, path, &item);
    return item;
}

/// One value, or an array of any other number of them. Elements become Results, the kinds that a Value holds.
template <class Element, class Result = Element>
Vyk::Value ReadNumbers(const VYKPropertyItem& item)
{
    const auto read = [&](std::uint32_t index) {
        Element element;
        // Copied rather than read through a cast pointer, since the bytes of an item need not be
        // aligned for Element. The index is widened first so that the offset is not computed in 32
        // bits.
        std::memcpy(&element, item.value + std::size_t{index} * sizeof(Element), sizeof(Element));
        // Fractions turn into doubles only when Result is a plain number; with a fraction as
        // Result they keep numerator and denominator.
        if constexpr (std::is_class_v<Element> && !std::is_class_v<Result>)
            return Vyk::Value(element.ToDouble());
        else
            return Vyk::Value(static_cast<Result>(element));
    };
    const std::uint32_t count = VYKPropertyItem_GetCount(&item);
    // A single element is returned bare, not as an array of one. The range reader GetTagValueAs
    // depends on this when it is asked for one item.
    if (count == 1) return read(0);
    Vyk::ValueArray values;
    for (std::uint32_t i = 0; i < count; ++i)
        values.Append(read(i));
    return values;
}

/// Files give some tags another type, which is no error of the caller.
template <class T>
bool IsConvertible(Vyk::ValueType type)
{
    using enum Vyk::ValueType;
    // Text and fractions must match exactly, including the sign kind: an UnsignedRational is not
    // read as a Rational_T of int. Numbers are laxer and accept numeric values and both kinds of
    // fraction, so 1/2 can be read as a double. A bool is not taken from a fraction.
    if constexpr (std::is_same_v<T, std::string>) return type == String;
    if constexpr (std::is_same_v<T, Vyk::Rational_T<int>>) return type == Rational;
    if constexpr (std::is_same_v<T, Vyk::Rational_T<unsigned int>>) return type == UnsignedRational;
    const bool isRational = type == Rational || type == UnsignedRational;
    return Vyk::ValueTypeIsNumeric(type) || (isRational && !std::is_same_v<T, bool>);
}

// Writes to out only on success, so a default the caller put there survives a failure.
// GetRawFormatType relies on that.
template <class T>
bool Convert(const Vyk::Value& value, T& out)
{
    if (!IsConvertible<T>(value.Type())) return false;
    bool converted = false;
    T result = value.As<T>(&converted);
    if (converted) out = std::move(result);
    return converted;
}

/// What is known of the tag, or of the one with the same number in the main directory.
const Vyk::ExifMap::ExifAssociations* FindAssociations(const VYKPropertyID& path)
{
    const Vyk::ExifMap& map = Vyk::ExifMap::GetTheMap();
    if (const auto* entry = map.FindEntry(path)) return entry;
    // Accepts two-part paths whose first part is 1 to 8. A first part of 0 does not pass this test
    // and depends on the isChildOf test below. Paths that fail both get null, and SetTagValue then
    // refuses them.
    const bool isInDirectoryChain = path.GetDepth() == 2 && path[0] != 0 && path[0] < 9;
    const bool borrows = isInDirectoryChain || path.isChildOf(Vyk::kMainDirectory);
    return borrows ? map.FindEntry(Vyk::kMainDirectory + path.GetTag()) : nullptr;
}

/// The EXIF image dimensions are SHORT as long as the number fits.
bool NeedsLong(const VYKPropertyID& path, const Vyk::Value& value)
{
    // 65535 keeps the type from the map, while 65536 is written as LONG, because SerializeTagValue
    // would refuse it for a SHORT. An invalid or non-numeric value must not reach AsDouble, hence
    // the type test before it.
    return (path == Tags::kPixelWidth || path == Tags::kPixelHeight) &&
           Vyk::ValueTypeIsNumeric(value.Type()) && value.AsDouble() > UINT16_MAX;
}

constexpr const char* kReaderName = "VYKExif::GetTagValueAs";

}  // namespace

Vyk::Value PropertyItemToValue(const VYKPropertyItem* item, bool keepRationals)
{
    using Signed = Vyk::Rational_T<int>;
    using Unsigned = Vyk::Rational_T<unsigned int>;
    // Null bytes are accepted only with size 0. The upper limit keeps the cast to int for
    // ByteArray below from overflowing.
    if (!item || (!item->value && item->size > 0) || item->size > INT_MAX) return {};

    const char* text = reinterpret_cast<const char*>(item->value);
    switch (item->type)
    {
        case kPropertyTypeByte: return ReadNumbers<std::uint8_t, unsigned int>(*item);
        case kPropertyTypeAscii:
            // Stops at the first NUL or at the end of the item, whichever comes first, so text
            // stored without a terminator is not read past its end. The bytes of "ab", a NUL and
            // "cd" give "ab". Size 0 is handled apart because the pointer may be null then.
            return item->size == 0 ? std::string() : std::string(text, strnlen(text, item->size));
        case kPropertyTypeShort: return ReadNumbers<std::uint16_t, unsigned int>(*item);
        case kPropertyTypeLong: return ReadNumbers<unsigned int>(*item);
        case kPropertyTypeRational:
            return keepRationals ? ReadNumbers<Unsigned>(*item) : ReadNumbers<Unsigned, double>(*item);
        case kPropertyTypeSByte: return ReadNumbers<std::int8_t, int>(*item);
        case kPropertyTypeUndefined: return Vyk::ByteArray(item->value, static_cast<int>(item->size));
        case kPropertyTypeSShort: return ReadNumbers<std::int16_t, int>(*item);
        case kPropertyTypeSLong: return ReadNumbers<int>(*item);
        case kPropertyTypeSRational:
            return keepRationals ? ReadNumbers<Signed>(*item) : ReadNumbers<Signed, double>(*item);
        case kPropertyTypeFloat: return ReadNumbers<float, double>(*item);
        case kPropertyTypeDouble: return ReadNumbers<double>(*item);
        default: return {};
    }
}

Vyk::Value VYKExif::GetTagValue(const VYKPropertyID& path) const
{
    const VYKPropertyItem* item = FindItem(*this, path);
    // Fractions are kept as such, since IsConvertible lets a Rational_T be read only from a
    // fraction; a double can still be made from it later.
    return item && item->size > 0 ? PropertyItemToValue(item, true) : Vyk::Value();
}

std::vector<signed char> VYKExif::GetRawTagValue(const VYKPropertyID& path) const
{
    const VYKPropertyItem* item = FindItem(*this, path);
    if (!item || !item->value) return {};
    // The bytes are copied as stored, with no change of byte order. Each becomes a signed char, so
    // 200 shows up as -56.
    return {item->value, item->value + item->size};
}

bool VYKExif::SetTagValue(const VYKPropertyID& path, const Vyk::Value& value)
{
    const Vyk::ExifMap::ExifAssociations* entry = FindAssociations(path);
    if (!entry)
        return Vyk::FailFmt("{}: unknown property type for key: {} value: {}", VYK_FUNCTION, path.ToString(),
                            value.StringRepr());
    // The value does not influence the type except for the two pixel dimensions. The element count
    // of the entry is enforced by SerializeTagValue, where 0 allows any.
    const std::uint16_t type = NeedsLong(path, value) ? std::uint16_t{kPropertyTypeLong} : entry->type;
    std::optional<std::vector<std::uint8_t>> bytes = Vyk::SerializeTagValue(value, type, entry->count);
    if (!bytes)
        return Vyk::FailFmt("{}: Failed to serialize tag {} value {}", VYK_FUNCTION, path.ToString(),
                            value.StringRepr());
    VYKPropertyItem item;
    item.path = path;
    item.type = type;
    item.size = static_cast<std::uint32_t>(bytes->size());
    // The item only points into the local vector, so bytes must stay alive and unchanged until
    // VYKExif_SetPropertyItem has returned.
    item.value = bytes->data();
    item.holdsValue = true;
    item.isPrivate = Vyk::IsFrameworkTag(path);
    if (VYKExif_SetPropertyItem(this, &item)) return true;
    return Vyk::FailFmt("{}: Failed to set tag {}", VYK_FUNCTION, path.ToString());
}

// Unlike SetTagValue, this does not consult ExifMap: any type with a known element size is
// accepted, for tags without an entry too.
bool VYKExif::SetRawTagValue(const VYKPropertyID& path, std::uint16_t type,
                             const std::vector<signed char>& bytes)
{
    if (bytes.empty()) return Vyk::FailFmt("{}: Cannot set empty tag {}.", VYK_FUNCTION, path.ToString());
    const std::uint32_t valueSize = VYKPropertyType_GetSize(type);
    // Keeps a zero out of the remainder and the division below.
    if (valueSize == 0) return Vyk::FailFmt("{}: Element size is 0 for tag type {}", VYK_FUNCTION, type);
    if (bytes.size() % valueSize != 0)
        return Vyk::FailFmt("{}: Incorrect raw data size {} for tag type {}", VYK_FUNCTION, bytes.size(),
                            type);
    const VYKPropertyItem* item = nullptr;
    // The length is tested before the call so that the cast cannot cut the count short. The count
    // is in elements: 6 bytes of SHORT make 3.
    if (bytes.size() > UINT32_MAX ||
        !VYKExif_AddNewPropertyItem(this, path, type, static_cast<std::uint32_t>(bytes.size() / valueSize),
                                    &item))
        return Vyk::FailFmt("{}: Failed to add new property item {}", VYK_FUNCTION, path.ToString());
    // The item is added first and filled afterwards, so its bytes are set only from here on.
    std::memcpy(item->value, bytes.data(), bytes.size());
    return true;
}

// A null exif yields false here and in the raw variant below, without a log line.
bool VYKExif_SetTagValue(VYKExif* exif, const VYKPropertyID& path, const Vyk::Value& value)
{
    return exif && exif->SetTagValue(path, value);
}

bool VYKExif_SetRawTagValue(VYKExif* exif, const VYKPropertyID& path, std::uint16_t type,
                            const std::vector<signed char>& bytes)
{
    return exif && exif->SetRawTagValue(path, type, bytes);
}

std::uint32_t VYKExif::GetTagValuesCount(const VYKPropertyID& path) const
{
    return VYKPropertyItem_GetCount(FindItem(*this, path));
}

std::uint32_t VYKExif::GetTagBytesCount(const VYKPropertyID& path) const
{
    const VYKPropertyItem* item = FindItem(*this, path);
    // An absent tag and an empty one both give 0.
    return item ? item->size : 0;
}

std::uint16_t VYKExif::GetTagType(const VYKPropertyID& path) const
{
    const VYKPropertyItem* item = FindItem(*this, path);
    return item ? item->type : std::uint16_t{0};
}

template <Vyk::ReadableFromTag T>
bool VYKExif::GetTagValueAs(const VYKPropertyID& path, T* out) const
{
    const Vyk::Value value = GetTagValue(path);
    // An absent tag returns false silently; only a value of an unsuitable type is noted in the
    // log. In both cases *out keeps its content.
    if (!value.IsValid()) return false;
    if (Convert(value, *out)) return true;
    return Vyk::NoteFmt("{}::{}: Failed to cast tag {} value.", kReaderName, __LINE__, path.ToString());
}

template <Vyk::ReadableFromTag T>
bool VYKExif::GetTagValueAs(const VYKPropertyID& path, T* first, T* last) const
{
    const auto size = last - first;
    if (size == 0)
        return Vyk::FailFmt("{}::{}: Unexpected number of items in container: {}.", kReaderName, __LINE__,
                            size);
    const Vyk::Value value = GetTagValue(path);
    if (!value.IsValid()) return false;

    const bool isArray = value.Type() == Vyk::ValueType::ValueArray;
    if (size > 1 && !isArray)
        return Vyk::NoteFmt("{}::{}: Tag {} is not an array.", kReaderName, __LINE__, path.ToString());
    // One item is converted from the bare value; more need an array of exactly that many elements.
    // Asking for 3 of a tag with 2 fails before anything is written.
    bool converted = size == 1 ? Convert(value, *first) : value.AsValueArray().Count() == size;
    // Stops at the first element that does not convert. Those before it have been written by then,
    // so the range must not be used after false; ReadTagValues clears its vector for that reason.
    for (int i = 0; converted && size > 1 && i < size; ++i)
        converted = Convert(value.AsValueArray()[i], first[i]);
    if (!converted) Vyk::LogInfoFmt("{}::{}: Failed to cast tag {}.", kReaderName, __LINE__, path.ToString());
    return converted;
}

template <Vyk::ReadableFromTag T>
std::optional<T> VYKExif::GetTagValueIfPresent(const VYKPropertyID& path) const
{
    const Vyk::Value value = GetTagValue(path);
    T result{};
    if (!value.IsValid()) return std::nullopt;
    if (Convert(value, result)) return result;
    return Vyk::NoteFmt<std::nullopt>("{}::{}: Failed to cast tag {} value.", "VYKExif::GetTagValueIfPresent",
                                      120, path.ToString());
}

bool VYKExif::HasValuesCount(const VYKPropertyID& path, std::size_t count) const
{
    const std::uint32_t actual = GetTagValuesCount(path);
    if (actual == count) return true;
    // A count of 0 is passed over in silence, so probing for an optional tag does not fill the
    // log.
    if (actual != 0)
        Vyk::LogInfoFmt("{}::{}: Tag {} size is {}. {} items were required.", kReaderName, __LINE__,
                        path.ToString(), actual, count);
    return false;
}

// The bodies of these templates are visible only in this source, so other sources can link just
// the types instantiated below. A further type needs its own line there, and IsConvertible must
// treat it properly.
#define VYK_INSTANTIATE_READERS(T)                                                    \
    template VYK_API bool VYKExif::GetTagValueAs(const VYKPropertyID&, T*) const;     \
    template VYK_API bool VYKExif::GetTagValueAs(const VYKPropertyID&, T*, T*) const; \
    template VYK_API std::optional<T> VYKExif::GetTagValueIfPresent(const VYKPropertyID&) const;

VYK_INSTANTIATE_READERS(bool)
VYK_INSTANTIATE_READERS(char)
VYK_INSTANTIATE_READERS(signed char)
VYK_INSTANTIATE_READERS(unsigned char)
VYK_INSTANTIATE_READERS(short)
VYK_INSTANTIATE_READERS(unsigned short)
VYK_INSTANTIATE_READERS(int)
VYK_INSTANTIATE_READERS(unsigned int)
VYK_INSTANTIATE_READERS(float)
VYK_INSTANTIATE_READERS(double)
VYK_INSTANTIATE_READERS(std::string)
VYK_INSTANTIATE_READERS(Vyk::Rational_T<int>)
VYK_INSTANTIATE_READERS(Vyk::Rational_T<unsigned int>)

RawType GetRawFormatType(const VYKExif& exif)
{
    // Stays 0 when the tag is absent or does not convert, as GetTagValueAs leaves it untouched
    // then.
    unsigned int type = 0;
    exif.GetTagValueAs(Tags::kVykRawType, &type);
    return static_cast<RawType>(type);
}

std::uint32_t ReadUInt32WithByteOrder(const void* bytes, bool machineByteOrder)
{
    return ReadWithByteOrder<std::uint32_t>(bytes, machineByteOrder);
}

void CopyUInt32ArrayWithByteOrder(void* destination, std::uint64_t count, const void* source,
                                  bool machineByteOrder)
{
    CopyWithByteOrder<std::uint32_t>(destination, count, source, machineByteOrder);
}
