#include <Vyk/Foundation/Text/TextEncoding.h>
#include <Vyk/Foundation/Values/ValueArray.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Iptc/IptcRecords.h>
#include <Vyk/Metadata/Iptc/IptcValues.h>
#include <Vyk/Metadata/Model/KeyTexts.h>
#include <Vyk/Metadata/Model/TagAccess.h>

#include "Foundation/Log/FileLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Iptc/IptcDates.h"
#include "Metadata/Iptc/UnreadIptc.h"
#include "Metadata/Model/DateTimeTags.h"
#include "Metadata/Model/UnknownValue.h"

#include <algorithm>

namespace Vyk::Metadata
{

namespace
{

bool IsNumber(const Value& value)
{
    return ValueTypeIsNumeric(value.Type()) || value.Type() == ValueType::Rational ||
           value.Type() == ValueType::UnsignedRational;
}

// They log why a value does not fit.

std::optional<TagValue> MakeText(TagId tag, const Value& value, const std::string& function)
{
    if (value.Type() == ValueType::String) return ConvertToUTF8IfNeeded(value.AsString());
    return NoteFmt<std::nullopt>("{}: Tag {} type should be string.", function, tag);
}

std::optional<TagValue> MakeInteger(TagId tag, const Value& value, const std::string& function)
{
    bool ok = IsNumber(value);
    const int number = ok ? value.AsInt(&ok) : 0;
    if (ok) return number;
    return NoteFmt<std::nullopt>("{}: Tag {} type should be either integer or convertible to integer {}.",
                                 function, tag, number);
}

std::optional<TagValue> MakeKeyText(TagId tag, const Value& value, const std::string& function)
{
    bool ok = IsNumber(value);
    const int code = ok ? value.AsInt(&ok) : 0;
    if (!ok)
        return NoteFmt<std::nullopt>("{}: Tag {} type should be either integer or convertible to integer.",
                                     function, tag);
    if (std::optional<std::string> name = ConvertKeyTagValueToString(tag, code)) return *std::move(name);
    return NoteFmt<std::nullopt>("{}: Tag {} type should be valid int, got {}.", function, tag, code);
}

std::optional<TagValue> MakeReal(TagId tag, const Value& value, const std::string& function)
{
    // Some phones write more than the number.
    const Value first = value.Type() == ValueType::ValueArray ? value.AsValueArray()[0] : value;
    bool ok = IsNumber(first);
    const double number = ok ? first.AsDouble(&ok) : 0;
    if (ok) return number;
    return NoteFmt<std::nullopt>("{}: Tag {} type should be either double or convertible to double {}.",
                                 function, tag, number);
}

std::optional<TagValue> MakeTexts(TagId tag, const Value& value, const std::string& function)
{
    bool ok = false;
    const ValueArray& array = value.AsValueArray(&ok);
    if (!ok)
        return NoteFmt<std::nullopt>("{}: Tag {} type should be either array or convertible to array.",
                                     function, tag);
    std::vector<std::string> texts;
    for (const Value& element : array)
    {
        texts.push_back(element.AsString(&ok));
        if (ok) continue;
        return NoteFmt<std::nullopt>("{}: Tag {} could not convert to vector of strings got size {}.",
                                     function, tag, 0);
    }
    return texts;
}

/// Cameras write the same name as that of their owner.
void RemoveOwner(VYKExif& exif)
{
    constexpr VYKPropertyID kOwner = kExifDirectory + 42032;
    constexpr std::size_t kFieldSize = 32;  // in the maker notes of Canon
    constexpr std::size_t kShortest = 4;    // to be no chance
    std::vector<signed char> name = exif.GetRawTagValue(Tags::kArtist);
    if (exif.GetRawTagValue(kOwner) == name) exif.RemoveTag(kOwner);
    while (!name.empty() && name.back() == 0)
        name.pop_back();
    if (name.size() < kShortest || name.size() >= kFieldSize) return;
    name.resize(kFieldSize);
    ClearInMakerNote({{name, kFieldSize}}, exif);
}

bool IsIptcDate(TagId tag) { return tag == TagId::ShotDateTime || tag == TagId::CreateDateTime; }

}  // namespace

std::optional<TagValue> MakeTagValue(TagId tag, const InternalTagInfo& info, const Value& value)
{
    if (!value.IsValid() || IsUnknown(value)) return {};
    switch (info.tagType)
    {
        case TagType::String: return MakeText(tag, value, VYK_FUNCTION);
        case TagType::Int: return MakeInteger(tag, value, VYK_FUNCTION);
        case TagType::Key: return MakeKeyText(tag, value, VYK_FUNCTION);
        case TagType::Double: return MakeReal(tag, value, VYK_FUNCTION);
        case TagType::ArrayOfStrings: return MakeTexts(tag, value, VYK_FUNCTION);
        default: return {};
    }
}

bool ConvertTagValueToValue(const TagValue& value, Value& out)
{
    return std::visit(
        [&out](const auto& content) {
            using Content = std::decay_t<decltype(content)>;
            if constexpr (std::is_same_v<Content, std::vector<std::string>>)
            {
                ValueArray texts;
                for (const std::string& text : content)
                    texts.Append(text);
                out = texts;
                return true;
            }
            else if constexpr (std::is_arithmetic_v<Content> || std::is_same_v<Content, std::string>)
            {
                out = content;
                return true;
            }
            else
                return false;
        },
        value);
}

std::optional<TagValue> ReadTagFromExif(const VYKExif& exif, const InternalTagInfo& info, TagId tag)
{
    const auto accessor = info.GetExifComplexPropertyAccessor();
    return accessor ? accessor->get(exif, info, tag) : DefaultExifGetter(exif, info, tag);
}

std::optional<TagValue> ReadTagFromIptc(const VYKExif& exif, const InternalTagInfo& info, TagId tag)
{
    const std::optional<IPTCTag> dataset = info.GetIptcAddress();
    if (!dataset) return {};
    if (IsIptcDate(tag)) return LoadDateTimeFromIptc(exif, *dataset);
    if (tag == TagId::ContactCreator) return ReadContactCreatorFromIptc(exif, *dataset);
    if (tag != TagId::Keywords) return MakeTagValue(tag, info, GetIptcTagValue(exif, *dataset));
    const std::optional<HierarchicalKeywords> keywords = LoadKeywordsFromIptc(exif, *dataset);
    if (!keywords || keywords->empty()) return {};
    return keywords;
}

std::optional<TagValue> ReadTagFromXmp(const XMP::FullSchema& schema, const InternalTagInfo& info,
                                       Location location)
{
    const auto accessor = info.GetXMPComplexPropertyAccessor(location);
    return accessor ? accessor->get(schema) : std::nullopt;
}

bool IsBlank(const TagValue& value)
{
    const auto isBlank = [](const std::string& text) {
        return std::ranges::all_of(text, [](char c) { return c == ' ' || c == '\0'; });
    };
    if (const auto* text = std::get_if<std::string>(&value)) return isBlank(*text);
    const auto* texts = std::get_if<std::vector<std::string>>(&value);
    return texts && std::ranges::all_of(*texts, isBlank);
}

std::optional<TagValue> ReadTagFromLocation(const VYKExif& exif, const XMP::FullSchema* schema, TagId tag,
                                            const InternalTagInfo& info, Location location)
{
    std::optional<TagValue> value;
    if (location == Location::Exif)
        value = ReadTagFromExif(exif, info, tag);
    else if (location == Location::BinaryIPTC)
        value = ReadTagFromIptc(exif, info, tag);
    else if (schema)
        value = ReadTagFromXmp(*schema, info, location);
    // In XMP, a host may have cleared the text that the others hold.
    if (value && !IsXmpLocation(location) && IsBlank(*value)) return {};
    // Some files have zeros for an unknown date, or only its year.
    const auto* date = value ? std::get_if<DateTime>(&*value) : nullptr;
    return date && !IsDateTimeValid(*date) ? std::nullopt : value;
}

bool WriteExifTag(TagId tag, const TagValue& value, const InternalTagInfo& info, VYKExif& exif)
{
    const auto accessor = info.GetExifComplexPropertyAccessor();
    return accessor ? accessor->set(tag, value, info, exif) : DefaultExifSetter(value, info, exif);
}

bool RemoveExifTag(TagId tag, const InternalTagInfo& info, VYKExif& exif)
{
    const auto remove = [&exif](const VYKPropertyID& directory, std::initializer_list<int> tags) {
        for (const int number : tags)
            exif.RemoveTag(directory + number);
        return true;
    };
    switch (tag)
    {
        case TagId::ShotDateTime:
        case TagId::CreateDateTime:
        case TagId::ModifyDateTime: return RemoveDateTimeTagFromExif(exif, tag);
        case TagId::Rating: return remove(kMainDirectory, {18246});
        // Also the place that the image shows, and its name.
        case TagId::GPSDegrees:
            return remove(kGpsDirectory, {1, 2, 3, 4, 19, 20, 21, 22, 23, 24, 25, 26, 28});
        case TagId::GPSAltitude: return remove(kGpsDirectory, {5, 6});
        case TagId::UserComment: return remove(kExifDirectory, {37510});
        default: break;
    }
    if (tag == TagId::ContactCreator) RemoveOwner(exif);
    const std::optional<VYKPropertyID> path = info.GetExifAddress();
    if (!path) return false;
    // Some programs write it into the directory of the thumbnail too, which may be another page.
    const VYKPropertyID ofThumbnail = kThumbnailDirectory + path->GetTag();
    if (path->isChildOf(kMainDirectory, true) &&
        exif.GetRawTagValue(ofThumbnail) == exif.GetRawTagValue(*path))
        exif.RemoveTag(ofThumbnail);
    return exif.RemoveTag(*path);
}

bool WriteIptcTag(TagId tag, const TagValue& value, const InternalTagInfo& info, VYKExif& exif)
{
    const std::optional<IPTCTag> dataset = info.GetIptcAddress();
    if (!dataset) return false;
    if (IsIptcDate(tag))
    {
        const auto* date = std::get_if<DateTime>(&value);
        return date && WriteDateTimeToIptc(*dataset, *date, exif);
    }
    if (tag == TagId::ContactCreator)
    {
        const auto* names = std::get_if<std::vector<std::string>>(&value);
        return names && WriteContactCreatorToIptc(*names, exif, *dataset);
    }
    if (tag == TagId::Keywords)
    {
        const auto* keywords = std::get_if<HierarchicalKeywords>(&value);
        return keywords && WriteKeywordsToIptc(*keywords, exif, *dataset);
    }
    Value converted;
    return ConvertTagValueToValue(value, converted) && SetIptcTagValue(exif, *dataset, converted);
}

bool RemoveIptcTag(TagId tag, const InternalTagInfo& info, VYKExif& exif)
{
    const std::optional<IPTCTag> dataset = info.GetIptcAddress();
    if (!dataset) return false;
    return IsIptcDate(tag) ? RemoveDateTimeFromIptc(*dataset, exif) : RemoveIptcTagValue(exif, *dataset);
}

void RemoveWindowsCopy(TagId tag, VYKExif& exif)
{
    for (const auto& [copied, path] : kWindowsCopies)
        if (copied == tag) exif.RemoveTag(path);
}

bool RemoveImageTag(Location location, TagId tag, const InternalTagInfo& info, VYKExif& exif)
{
    RemoveWindowsCopy(tag, exif);
    return location == Location::Exif ? RemoveExifTag(tag, info, exif) : RemoveIptcTag(tag, info, exif);
}

bool CreateBinaryIptcBlocksIfMissing(const std::set<VYKPropertyID>& locations, VYKExif& exif)
{
    return std::ranges::all_of(locations, [&exif](const VYKPropertyID& location) {
        return CreateBinaryIptcIfMissing(location, exif);
    });
}

bool WriteXmpTag(const std::optional<TagValue>& value, const InternalTagInfo& info, Location location,
                 XMP::FullSchema& schema)
{
    const auto accessor = info.GetXMPComplexPropertyAccessor(location);
    return accessor && accessor->set(schema, value);
}

std::optional<TagValue> DefaultExifGetter(const VYKExif& exif, const InternalTagInfo& info, TagId tag)
{
    const std::optional<VYKPropertyID> path = info.GetExifAddress();
    return path && exif.HasTag(*path) ? MakeTagValue(tag, info, exif.GetTagValue(*path)) : std::nullopt;
}

bool DefaultExifSetter(const TagValue& value, const InternalTagInfo& info, VYKExif& exif)
{
    const std::optional<VYKPropertyID> path = info.GetExifAddress();
    Value converted;
    return path && ConvertTagValueToValue(value, converted) && exif.SetTagValue(*path, converted);
}

}  // namespace Vyk::Metadata
