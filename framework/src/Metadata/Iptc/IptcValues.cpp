/*
 * Reads, writes and removes single IPTC values inside the EXIF store. Each public function first
 * turns the tag into its table row, then builds one path for each entry of IptcLocations and works
 * through them in order. Reading stops at the first location with a value, writing changes only
 * locations that already hold data, and removal goes through them until one fails. Repeatable
 * datasets keep their texts as numbered children below the dataset path. Subject codes are
 * converted on the way in and out, because the store holds them as longer references.
 */
#include <Vyk/Foundation/Text/TextEncoding.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Foundation/Values/ValueArray.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Iptc/IptcValues.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Metadata/Exif/PropertyTree.h"
#include "Metadata/Iptc/UnreadIptc.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace
{

constexpr std::size_t kSubjectCodeSize = 8;
constexpr std::size_t kTooLong = 65536;

// Keywords, with record 2 and dataset 25, lie at the location followed by 2 and 25. Texts of a
// list get one more number behind that.
VYKPropertyID GetPath(const VYKPropertyID& location, const IPTCTagInfo_Exif& info)
{
    return location + info.record + info.dataset;
}

const IPTCTagInfo_Exif* FindOrLog(IPTCTag tag, const std::string& function)
{
    const IPTCTagInfo_Exif* info = FindIptcTag(tag);
    if (!info) Vyk::LogErrorFmt("{}: Missing tag id {}", function, static_cast<int>(tag));
    return info;
}

// A colon inside the code would shift the fields of the reference that WriteSubjectReference
// builds, and ReadSubjectReference could not get the same code back.
bool IsSubjectCode(std::string_view text)
{
    return text.size() == kSubjectCodeSize && text.find_first_of(":*?") == std::string_view::npos;
}

/// The second field of "IPTC:04000000:subject:matter:detail".
std::optional<std::string> ReadSubjectReference(const std::string& text)
{
    // Without a colon, find returns npos and the added 1 wraps to 0, which the last line takes as
    // failure. In "IPTC:04000000:subject:matter:detail" start is 5 and the next colon stands at
    // 13, so the code is the 8 characters between them.
    const std::size_t start = text.find(':') + 1;
    const std::string code = text.substr(start, text.find(':', start) - start);
    return start > 0 && IsSubjectCode(code) ? std::optional(code) : std::nullopt;
}

std::optional<std::string> WriteSubjectReference(const std::string& code)
{
    return IsSubjectCode(code) ? std::optional("IPTC:" + code + ":::") : std::nullopt;
}

/// Invalid when one text does not convert.
Vyk::Value ConvertTexts(const Vyk::Value& value, std::optional<std::string> (*convert)(const std::string&))
{
    if (!value.IsValid()) return {};
    Vyk::ValueArray converted;
    for (const Vyk::Value& element : value.AsValueArray())
    {
        const std::optional<std::string> text = convert(element.AsString());
        if (!text) return {};
        converted.Append(*text);
    }
    return converted;
}

Vyk::Value GetTagValue(const VYKExif& exif, const VYKPropertyID& path, bool repeatable)
{
    if (!repeatable) return exif.GetTagValue(path);
    Vyk::ValueArray values;
    // Counting stops at the first missing index, so the children must be numbered without gaps. If
    // only the path itself holds a text, that text becomes the first element and the loop goes on
    // with index 1.
    Vyk::Value value = exif.GetTagValue(path + 0);
    // A single text is written without an index.
    if (!value.IsValid()) value = exif.GetTagValue(path);
    for (int i = 1; value.IsValid(); ++i)
    {
        values.Append(value);
        value = exif.GetTagValue(path + i);
    }
    // An empty list becomes an invalid value, which makes GetIptcTagValue go on to the next
    // location.
    return values.Empty() ? Vyk::Value() : values;
}

/// Leaves no half character at the end.
std::string Truncate(const std::string& text, std::uint64_t maxSize)
{
    std::size_t size = maxSize;
    // In UTF-8 the bytes that continue a character look like 10xxxxxx. While the first byte to be
    // dropped is one of them, the cut would split a character, so it moves back. With a limit of 3
    // and the bytes 61 61 C3 A9, the byte at 3 is A9, size falls to 2, and "aa" is left. The
    // caller must pass a limit below the size of the text, so that the index stays inside it.
    const auto isInsideCharacter = [&] { return (text[size] & 0xC0) == 0x80; };
    if (Vyk::IsUTF8(text))
        while (size > 0 && isInsideCharacter())
            --size;
    return text.substr(0, size);
}

bool SetTagItem(VYKExif& exif, const VYKPropertyID& path, const Vyk::Value& value, std::uint64_t maxSize)
{
    bool isText = false;
    std::string text = value.AsString(&isText);
    if (!isText)
        return Vyk::FailFmt("{}: Failed to set IPTC tag because its value cannot be converted to string.",
                            VYK_FUNCTION);
    // This comes before the shortening, so a text of this size fails even for a dataset with a
    // small limit.
    if (text.size() >= kTooLong)
        return Vyk::FailFmt("{}: Failed to set IPTC tag because its size is too big.", VYK_FUNCTION);
    if (text.size() > maxSize)
    {
        text = Truncate(text, maxSize);
        Vyk::LogDebugFmt("{}: Binary IPTC tag {} was truncated.", VYK_FUNCTION, path.ToString());
    }
    // The terminating null is stored as well. A text of 64 bytes with a limit of 64 therefore
    // passes uncut and takes 65 bytes.
    const char* bytes = text.c_str();
    if (exif.SetRawTagValue(path, kPropertyTypeAscii, {bytes, bytes + text.size() + 1})) return true;
    return Vyk::FailFmt("{}: Failed to set raw value for IPTC tag {}.", VYK_FUNCTION, path.ToString());
}

/// Also removes what is left of the old value.
bool SetTagValue(VYKExif& exif, const VYKPropertyID& path, const Vyk::Value& value, std::uint64_t maxSize)
{
    const auto setItem = [&](const VYKPropertyID& item, const Vyk::Value& text) {
        if (SetTagItem(exif, item, text, maxSize)) return true;
        return Vyk::FailFmt("{}: Failed to set tag item for IPTC tag {}.", VYK_FUNCTION, item.ToString());
    };
    // Old children have to go after a single value is written, since GetTagValue asks for index 0
    // before it looks at the path itself.
    if (value.Type() != Vyk::ValueType::ValueArray)
        return setItem(path, value) && VYKExif_RemovePropertyItemChildren(&exif, path);

    // Two texts written over five replace the children 0 and 1, then 2 to 4 are erased. An empty
    // array leaves count at 0, so all children from 0 on go.
    int count = 0;
    for (const Vyk::Value& text : value.AsValueArray())
        if (!setItem(path + count++, text)) return false;
    VYKExif::Node* node = exif.GetProperties().FindNode(path.GetPath());
    if (node && node->GetChildren())
        std::erase_if(*node->GetChildren(), [&](const auto& child) { return child.first >= count; });
    return VYKExif_RemovePropertyItem(&exif, path, false);
}

}  // namespace

Vyk::Value GetIptcTagValue(const VYKExif& exif, IPTCTag tag)
{
    const IPTCTagInfo_Exif* info = FindOrLog(tag, VYK_FUNCTION);
    if (!info) return {};
    for (const VYKPropertyID& location : IptcLocations)
    {
        const Vyk::Value value = GetTagValue(exif, GetPath(location, *info), info->repeatable);
        if (!value.IsValid()) continue;
        return tag == IPTCTag::SubjectCode ? ConvertTexts(value, ReadSubjectReference) : value;
    }
    return {};
}

bool SetIptcTagValue(VYKExif& exif, IPTCTag tag, const Vyk::Value& value)
{
    const IPTCTagInfo_Exif* info = FindOrLog(tag, VYK_FUNCTION);
    if (!info) return false;
    const bool isSubjectCode = tag == IPTCTag::SubjectCode;
    const Vyk::Value stored = isSubjectCode ? ConvertTexts(value, WriteSubjectReference) : value;
    // An invalid value writes nothing and counts as success. To take a value out, callers need
    // RemoveIptcTagValue.
    if (!stored.IsValid()) return true;
    for (const VYKPropertyID& location : IptcLocations)
    {
        // A location without bytes is passed over, so no IPTC block comes into being here. If no
        // location has any, the result is still true.
        const bool exists = exif.GetTagBytesCount(location) > 0;
        if (!exists || SetTagValue(exif, GetPath(location, *info), stored, info->maxSize)) continue;
        if (isSubjectCode) Vyk::LogErrorFmt("{}: Failed to set IPTC SubjectCode.", VYK_FUNCTION);
        return false;
    }
    return true;
}

bool RemoveIptcTagValue(VYKExif& exif, IPTCTag tag)
{
    const IPTCTagInfo_Exif* info = FindOrLog(tag, VYK_FUNCTION);
    if (!info) return false;
    // Goes first, because the loop below reaches only the parsed tags and the same text may also
    // stand in copies outside them.
    RemoveUnreadIptc(exif, info);
    for (const VYKPropertyID& location : IptcLocations)
    {
        if (exif.RemoveTag(GetPath(location, *info))) continue;
        return Vyk::FailFmt("{}: Failed to set IPTC tag {}.", VYK_FUNCTION, static_cast<int>(tag));
    }
    return true;
}
