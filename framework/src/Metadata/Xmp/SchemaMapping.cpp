/*
 * Copies properties between an XMP packet and the structures of the full schema. VisitMembers
 * supplies a key and a member pointer; Locate turns the key into a place in the packet, and the
 * member's type picks the overload or branch that reads or writes it, down through nested
 * structures and arrays. Writing reads a member first and replaces it only where the value
 * differs, so that other data in the packet survives. An XMP_Error from reading a single value
 * leaves a default or nothing in its place, while one from writing is logged and thrown on.
 */
#include "Metadata/Xmp/SchemaMapping.h"

#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Xmp/OlderNames.h"
#include "Metadata/Xmp/SchemaMembers.h"
#include "Metadata/Xmp/XmpInternals.h"
#include "Metadata/Xmp/XmpValues.h"

#include <algorithm>
#include <stdexcept>
#include <string_view>
#include <type_traits>

namespace XMP
{

namespace
{

using Vyk::URI;
using Vyk::XmpMeta;
using Vyk::XmpTag;

using Creators = Seq<ImageCreatorDetail>;

/// Where the members of a structure lie: the path of its property, and its namespace.
struct StructContext
{
    std::string parentPath;  // empty for the properties of the packet itself
    // Locate uses it only together with a parentPath; otherwise the prefix of the key decides.
    URI ns;
};

template <class T>
constexpr bool kIsArray = false;
template <class T>
constexpr bool kIsArray<Bag<T>> = true;
template <class T>
constexpr bool kIsArray<Seq<T>> = true;
template <class T>
constexpr bool kIsArray<Alt<T>> = true;

template <class T>
constexpr XmpMeta::AggregateType FormOf(const Bag<T>&)
{
    return XmpMeta::AggregateType::Unordered;
}
template <class T>
constexpr XmpMeta::AggregateType FormOf(const Seq<T>&)
{
    return XmpMeta::AggregateType::Ordered;
}
template <class T>
constexpr XmpMeta::AggregateType FormOf(const Alt<T>&)
{
    return XmpMeta::AggregateType::Alternative;
}

// What remains of the class types once arrays and single values are taken out. A new single-value
// class has to be excluded here too, or the writers would create an empty structure for it.
template <class T>
constexpr bool kIsStructure =
    std::is_class_v<T> && !kIsArray<T> && !std::is_same_v<T, std::string> &&
    !std::is_same_v<T, Vyk::Metadata::DateTime> && !std::is_same_v<T, Vyk::Rational_T<int>>;

// Inside a structure just the name after the prefix is used, but the prefix must still be a known
// one, as the key is resolved first.
XmpTag Locate(const StructContext& context, const char* key)
{
    XmpTag tag = ResolveXmpPropertyKey(key);
    if (context.parentPath.empty()) return tag;
    // The fields of a structure lie in its own namespace.
    return {context.ns, Vyk::ComposeXmpStructFieldPath(context.ns, context.parentPath, context.ns, tag.name)};
}

// Indexes count from 0 here and from 1 in XMP paths, so index 0 names item 1.
XmpTag ItemOf(const XmpTag& array, std::size_t index)
{
    return {array.ns, Vyk::ComposeXmpArrayItemPath(array.ns, array.name, static_cast<int>(index) + 1)};
}

/// Some programs store a text as language alternatives. The first one counts.
XmpTag LocateText(const XmpTag& tag, const XmpMeta& packet)
{
    return packet.IsArray(tag.ns, tag.name) ? ItemOf(tag, 0) : tag;
}

/// Other programs keep the creators in the published namespace.
XmpTag PublishedCreators(const XmpTag& tag) { return {Vyk::XmpNamespace::kPlus, tag.name}; }

// Reading

template <class T>
T ReadArray(const XmpTag& tag, const XmpMeta& packet);
template <class T>
T ReadStruct(const StructContext& context, const XmpMeta& packet);

template <class T>
T ReadValue(const XmpTag& tag, const XmpMeta& packet)
{
    if constexpr (std::is_same_v<T, int>)
        return Vyk::ReadXmpIntProperty(tag.ns, tag.name, packet);
    else if constexpr (std::is_same_v<T, bool>)
        return Vyk::ReadXmpBoolProperty(tag.ns, tag.name, packet);
    else if constexpr (std::is_same_v<T, std::string>)
    {
        std::string text = Vyk::ReadXmpStringProperty(tag.ns, tag.name, packet);
        // An empty result may mean that the property is an array, so its first item gets a try.
        // For a plain property this reads the same place again.
        if (!text.empty()) return text;
        const XmpTag place = LocateText(tag, packet);
        return Vyk::ReadXmpStringProperty(place.ns, place.name, packet);
    }
    else if constexpr (std::is_same_v<T, Vyk::Metadata::DateTime>)
        return Vyk::ReadXmpDateProperty(tag.ns, tag.name, packet);
    else if constexpr (std::is_same_v<T, Vyk::Rational_T<int>>)
        return Vyk::ReadXmpRationalProperty(tag.ns, tag.name, packet);
    else if constexpr (kIsArray<T>)
        return ReadArray<T>(tag, packet);
    else
        return ReadStruct<T>({tag.name, tag.ns}, packet);
}

template <class T>
T ReadArray(const XmpTag& tag, const XmpMeta& packet)
{
    // Made as long as the packet's array at once: an item that cannot be read keeps its default
    // and its index, and WriteArray relies on equal indexes.
    T items(packet.CountArrayItems(tag.ns, tag.name));
    for (std::size_t i = 0; i < items.size(); ++i)
    {
        const XmpTag item = ItemOf(tag, i);
        try
        {
            items[i] = ReadValue<typename T::value_type>(item, packet);
        }
        catch (const XMP_Error& error)
        {
            Vyk::LogInfoFmt("XMP parsing: Error parsing data at {}:{}, using default value instead({})",
                            item.name, item.ns, error.GetErrMsg());
        }
    }
    return items;
}

/// Where the property lies: under an older name when it is absent under the newer one.
std::optional<XmpTag> FindProperty(const XmpTag& tag, const XmpMeta& packet)
{
    // The newer name wins whenever it exists; after it the order of the table of older names
    // decides.
    if (packet.DoesPropertyExist(tag.ns, tag.name)) return tag;
    for (const XmpTag& older : Vyk::ListOlderNames(tag))
        if (packet.DoesPropertyExist(older.ns, older.name)) return older;
    return {};
}

template <class T>
void ReadMember(const XmpTag& tag, const XmpMeta& packet, std::optional<T>& value)
{
    // WriteStruct passes a copy of the new value, which must not survive when the property is
    // absent or unreadable.
    value.reset();
    const std::optional<XmpTag> place = FindProperty(tag, packet);
    if (!place) return;
    try
    {
        value = ReadValue<T>(*place, packet);
    }
    catch (const XMP_Error& error)
    {
        Vyk::LogInfoFmt("XMP parsing: Error parsing data at {}:{}, using nullopt instead({})", tag.name,
                        tag.ns, error.GetErrMsg());
    }
}

template <class T>
requires kIsArray<T>
void ReadMember(const XmpTag& tag, const XmpMeta& packet, T& items)
{
    items.clear();
    const std::optional<XmpTag> place = FindProperty(tag, packet);
    if (!place) return;
    // Applies to texts found under an older name. A Bag or Seq takes a lone text as its single
    // item, while an older array goes to ReadArray below. An Alt takes the first text alone.
    if constexpr (std::is_same_v<typename T::value_type, std::string>)
        if (*place != tag && (std::is_same_v<T, Alt<std::string>> || !packet.IsArray(place->ns, place->name)))
        {
            // Programs write one text under older names, or its languages, which stay there.
            std::optional<std::string> text;
            ReadMember(*place, packet, text);
            if (text) items.push_back(*text);
            return;
        }
    items = ReadArray<T>(*place, packet);
}

void ReadMember(const XmpTag& tag, const XmpMeta& packet, Creators& creators)
{
    creators = ReadArray<Creators>(tag, packet);
    // The published place is asked when ours has no items.
    if (creators.empty()) creators = ReadArray<Creators>(PublishedCreators(tag), packet);
}

template <class T>
T ReadStruct(const StructContext& context, const XmpMeta& packet)
{
    T value;
    VisitMembers<T>(
        [&](const char* key, auto member) { ReadMember(Locate(context, key), packet, value.*member); });
    return value;
}

// Writing

template <class T>
void WriteStruct(const StructContext& context, XmpMeta& packet, const T& value);

template <class T>
void WriteValue(const XmpTag& tag, XmpMeta& packet, const T& value)
{
    if constexpr (std::is_same_v<T, int>)
        Vyk::WriteXmpIntProperty(tag.ns, tag.name, packet, value);
    else if constexpr (std::is_same_v<T, bool>)
        Vyk::WriteXmpBoolProperty(tag.ns, tag.name, packet, value);
    else if constexpr (std::is_same_v<T, std::string>)
        Vyk::WriteXmpStringProperty(tag.ns, tag.name, packet, value);
    else if constexpr (std::is_same_v<T, Vyk::Metadata::DateTime>)
        Vyk::WriteXmpDateProperty(tag.ns, tag.name, packet, value);
    else if constexpr (std::is_same_v<T, Vyk::Rational_T<int>>)
        Vyk::WriteXmpRationalProperty(tag.ns, tag.name, packet, value);
    else
        WriteStruct({tag.name, tag.ns}, packet, value);
}

/// Removes items until there are no more than wanted, first those that are not among the wanted ones.
template <class T>
void RemoveSurplusItems(const XmpTag& tag, XmpMeta& packet, T& current, const T& wanted)
{
    const auto remove = [&](std::size_t index) {
        const XmpTag item = ItemOf(tag, index);
        packet.DeleteProperty(item.ns, item.name);
        current.erase(current.begin() + static_cast<std::ptrdiff_t>(index));
    };
    // Runs from the end, so that a removal does not move the items still to be visited. With
    // current {a, b, c} and wanted {a, c}, c stays, b goes, and the sizes match.
    for (std::size_t i = current.size(); i-- > 0 && current.size() > wanted.size();)
        if (std::find(wanted.begin(), wanted.end(), current[i]) == wanted.end()) remove(i);
    // Left for duplicates: with current {a, a} and wanted {a} no item is unwanted, so the last one
    // goes.
    while (current.size() > wanted.size())
        remove(current.size() - 1);
}

constexpr const char* kDefaultLanguage = "x-default";

bool SetLanguage(const XmpTag& item, XmpMeta& packet, const std::string& language)
{
    if (packet.SetQualifier(item.ns, item.name, Vyk::XmpNamespace::kXml, "lang", language)) return true;
    return Vyk::FailFmt("XMP writing : Failed to set a qualifier to property {} in namespace {}", item.name,
                        item.ns);
}

/// The language of the first alternative, when it is a real one and not the default.
std::string GetFirstLanguage(const XmpTag& tag, const XmpMeta& packet)
{
    const XmpTag first = ItemOf(tag, 0);
    const auto language = packet.GetQualifier(first.ns, first.name, Vyk::XmpNamespace::kXml, "lang");
    // "fr" is returned as it is, while "x-default" and other codes in x- give an empty text.
    return language && !language->starts_with("x-") ? *language : std::string();
}

/// Adds the translation that a new default text has replaced.
void KeepTranslation(const XmpTag& tag, XmpMeta& packet, const std::string& text, const std::string& language)
{
    // Taken before the append, while the count is still the index of the item to come: with 2
    // items, index 2 names item 3.
    const XmpTag last = ItemOf(tag, packet.CountArrayItems(tag.ns, tag.name));
    packet.AppendArrayItem(tag.ns, tag.name);
    WriteValue(last, packet, text);
    SetLanguage(last, packet, language);
    SetLanguage(ItemOf(tag, 0), packet, kDefaultLanguage);
}

/// Whether the items were edited at most: then the rest of what the packet holds for them still belongs to
/// them. When they were moved, the first one that differs stood at another place.
template <class T>
bool AreSameItems(const T& old, const T& items)
{
    if (old.size() != items.size()) return false;
    // Old {a, b} and new {b, a} first differ at b, which old has at index 1, so the items were
    // moved. With new {a, x}, x is nowhere in old, so b was edited. For equal lists changed is the
    // end, but the loop then never reads it.
    const auto changed = std::mismatch(items.begin(), items.end(), old.begin()).first;
    for (std::size_t i = 0; i < items.size(); ++i)
        if (old[i] != items[i] && old[i] == *changed) return false;
    return true;
}

/// Items that stay keep their languages and whatever else the packet holds for them.
template <class T>
void WriteArray(const XmpTag& tag, XmpMeta& packet, const T& wanted)
try
{
    T current = ReadArray<T>(tag, packet);
    // Has to come before RemoveSurplusItems, which changes current.
    const bool keepsFields = AreSameItems(current, wanted);
    std::string oldText;
    std::string oldLanguage;
    // Remembers a first alternative in a real language before it is overwritten. When "Night"
    // replaces a sole "Nuit" in fr, item 1 becomes "Night" as x-default, and KeepTranslation adds
    // "Nuit" in fr as item 2.
    if constexpr (std::is_same_v<T, Alt<std::string>>)
        if (!current.empty() && current.size() == wanted.size() && current.front() != wanted.front())
        {
            oldText = current.front();
            oldLanguage = GetFirstLanguage(tag, packet);
        }
    RemoveSurplusItems(tag, packet, current, wanted);
    // No items are left to build on, so whatever the property was is deleted and, if there is
    // something to write, an array of the right form is made.
    if (current.empty())
    {
        packet.DeleteProperty(tag.ns, tag.name);
        if (wanted.empty()) return;
        packet.CreateEmptyArray(tag.ns, tag.name, FormOf(wanted));
    }
    for (std::size_t i = 0; i < wanted.size(); ++i)
    {
        if (i < current.size() && current[i] == wanted[i]) continue;
        const XmpTag item = ItemOf(tag, i);
        if (i >= current.size())
        {
            // Items are added in order, so the new one lands at index i. An alternative also gets
            // a language: the default for the first, undetermined for later ones.
            packet.AppendArrayItem(tag.ns, tag.name);
            if (FormOf(wanted) == XmpMeta::AggregateType::Alternative &&
                !SetLanguage(item, packet, i == 0 ? kDefaultLanguage : "und"))
                return;
        }
        // Empties the structure, as its old fields may belong to another item. When the items are
        // the same ones, WriteValue changes just the fields that differ.
        if (kIsStructure<typename T::value_type> && !keepsFields)
            packet.CreateEmptyStructure(item.ns, item.name);
        WriteValue(item, packet, wanted[i]);
    }
    if (!oldLanguage.empty()) KeepTranslation(tag, packet, oldText, oldLanguage);
}
catch (const XMP_Error& error)
{
    Vyk::LogErrorFmt("XMP writing : Failed to write array property {} in namespace {} (error : {})", tag.name,
                     tag.ns, error.GetErrMsg());
    // What was written up to here stays in the packet.
    throw;
}

template <class T>
void ReplaceMember(const XmpTag& tag, XmpMeta& packet, const std::optional<T>& old,
                   const std::optional<T>& value)
{
    if constexpr (kIsArray<T>)
    {
        WriteArray(tag, packet, value.value_or(T()));
    }
    else
    {
        // When a text is stored as language alternatives, the new one goes into the first and the
        // others stay. Without a value, place is tag, and the whole property is deleted.
        const XmpTag place = std::is_same_v<T, std::string> && value ? LocateText(tag, packet) : tag;
        // A structure that was read and differs from a default one is edited in place, so that
        // fields unknown to the schema stay.
        const bool keepsFields = kIsStructure<T> && value && old && *old != T();
        if (!keepsFields && place.name == tag.name) packet.DeleteProperty(tag.ns, tag.name);
        if (!value) return;
        if (kIsStructure<T> && !keepsFields) packet.CreateEmptyStructure(tag.ns, tag.name);
        WriteValue(place, packet, *value);
    }
}

template <class T>
requires kIsArray<T>
void ReplaceMember(const XmpTag& tag, XmpMeta& packet, const T&, const T& items)
{
    // The old items are not needed, as WriteArray reads the packet itself.
    WriteArray(tag, packet, items);
}

void ReplaceMember(const XmpTag& tag, XmpMeta& packet, const Creators&, const Creators& creators)
{
    const XmpTag published = PublishedCreators(tag);
    // Asked before writing, because an empty list makes WriteArray delete the published array.
    // Where both places exist both are updated; if neither does, ours is written.
    const bool isPublished = packet.DoesPropertyExist(published.ns, published.name);
    if (isPublished) WriteArray(published, packet, creators);
    if (!isPublished || packet.DoesPropertyExist(tag.ns, tag.name)) WriteArray(tag, packet, creators);
}

template <class T>
void WriteStruct(const StructContext& context, XmpMeta& packet, const T& value)
try
{
    VisitMembers<T>([&](const char* key, auto member) {
        // Most properties stay as they are, also those that cannot be read.
        const XmpTag tag = Locate(context, key);
        auto old = value.*member;
        ReadMember(tag, packet, old);
        if (old == value.*member) return;
        ReplaceMember(tag, packet, old, value.*member);
        // Reached only for a changed member. An older name left behind would bring a removed value
        // back at the next reading.
        for (const XmpTag& older : Vyk::ListOlderNames(tag))
        {
            // A language array under an older name stays if its first item is a real translation,
            // or if that item takes the new default text. Otherwise it is deleted.
            bool isKept = false;
            if constexpr (std::is_same_v<decltype(old), Alt<std::string>>)
                // For the other languages.
                isKept = !(value.*member).empty() && packet.IsArray(older.ns, older.name) &&
                         (!GetFirstLanguage(older, packet).empty() ||
                          packet.SetProperty(older.ns, ItemOf(older, 0).name, (value.*member).front()));
            if (!isKept) packet.DeleteProperty(older.ns, older.name);
        }
    });
}
catch (const XMP_Error& error)
{
    Vyk::LogErrorFmt("XMP writing : Failed to write struct property {} in namespace {} (error : {})",
                     context.parentPath, context.ns, error.GetErrMsg());
    throw;
}

/// The packet itself has no namespace; messages about it name this one.
StructContext PacketContext() { return {{}, Vyk::XmpNamespace::kIptc4xmpExt}; }

}  // namespace

XmpTag ResolveXmpPropertyKey(const std::string& key)
{
    using namespace Vyk::XmpNamespace;
    static constexpr std::pair<std::string_view, URI> kPrefixes[] = {
        {"Iptc4xmpExt", kIptc4xmpExt},
        {"Iptc4xmpCore", kIptc4xmpCore},
        {"photoshop", kPhotoshop},
        {"dc", kDc},
        {"plus", kPlusImageCreator},
        {"xmpRights", kXmpRights},
        {"xmp", kXmp},
        {"tiff", kTiff},
        {"Vyk", kVyk},
        {"lr", kLr},
        {"MicrosoftPhoto", kMicrosoftPhoto},
        {"MicrosoftPhotoLegacy", kMicrosoftPhotoLegacy},
        {"exifEX", kExifEX},
        {"exif", kExif},
        {"crs", kCrs},
        {"crd", kCrd},
        {"aux", kAux},
    };
    // "lr_hierarchicalSubject" gives kLr and hierarchicalSubject. Without an underscore the whole
    // key is the prefix and the name is empty; the later min keeps substr within the key.
    const std::size_t separator = std::min(key.find('_'), key.size());
    const std::string_view prefix = std::string_view(key).substr(0, separator);
    const auto found = std::find_if(std::begin(kPrefixes), std::end(kPrefixes),
                                    [&](const auto& entry) { return entry.first == prefix; });
    // Not an XMP_Error, so the handlers of the readers and writers here let it through.
    if (found == std::end(kPrefixes)) throw std::out_of_range("invalid unordered_map<K, T> key");
    return {found->second, key.substr(std::min(separator + 1, key.size()))};
}

FullSchema ReadFullSchema(const XmpMeta& packet)
{
    FullSchema schema;
    VisitMembers<FullSchema>([&](const char*, auto part) {
        // The parts have no path of their own: the empty context puts their members at the top
        // level of the packet.
        schema.*part = ReadStruct<std::remove_cvref_t<decltype(schema.*part)>>(PacketContext(), packet);
    });
    return schema;
}

void WriteFullSchema(XmpMeta& packet, const FullSchema& schema)
{
    // Parts are written in turn; an error in one stops the rest and leaves the earlier ones
    // written.
    VisitMembers<FullSchema>(
        [&](const char*, auto part) { WriteStruct(PacketContext(), packet, schema.*part); });
}

}  // namespace XMP
