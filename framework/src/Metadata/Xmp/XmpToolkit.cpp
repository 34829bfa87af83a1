/*
 * Implements the packet, iterator and path classes of the XMP toolkit's C++ interface on top of
 * exempi's C functions, whose false results and negative error codes become XMP_Error. Before most
 * calls LeadsToField tests the path, Registered tests the namespace and ToToolkitPath translates
 * the path. Packets may share one exempi handle, so changes go through Edit, which first makes a
 * copy if the handle is shared. LeadsToField remembers a structure in structure_ even for const
 * calls, so reading one packet from several threads needs a lock as well.
 */
#include "Metadata/Xmp/XmpToolkit.h"

#include <Vyk/Foundation/Text/TextTools.h>

#include "Metadata/Exif/XmlText.h"
#include "Metadata/Xmp/CheckedPacket.h"
#include "Metadata/Xmp/LanguagePairs.h"
#include "Metadata/Xmp/OlderNames.h"

#include <algorithm>
#include <mutex>
#include <optional>
#include <string_view>
#include <utility>

#include <exempi/xmp.h>

inline namespace VykXmp
{

namespace
{

// Owns an exempi string for the length of a scope and can be passed directly where exempi fills
// one in. It cannot be copied, as two owners would free the string twice.
class Text
{
public:
    Text() : string_(xmp_string_new()) {}
    ~Text() { xmp_string_free(string_); }
    Text(const Text&) = delete;

    operator XmpStringPtr() const { return string_; }
    std::string Get() const { return {xmp_string_cstr(string_), xmp_string_len(string_)}; }

private:
    XmpStringPtr string_;
};

// Null for a code without a text, which ThrowError then replaces by the number.
const char* MessageFor(int code)
{
    switch (code)
    {
        case 4: return "Invalid parameter";
        case 5: return "Invalid value";
        case kXMPErr_BadSchema: return "Unregistered schema namespace URI";
        case kXMPErr_BadXPath: return "Bad XPath";
        case 103: return "Bad options";
        case kXMPErr_BadXML: return "XML parsing failure";
        case 202: return "Invalid RDF";
        case kXMPErr_BadXMP: return "Invalid XMP";
        default: return nullptr;
    }
}

// Takes positive codes, so callers negate what xmp_get_error gives: -103 arrives as 103 and reads
// "Bad options".
[[noreturn]] void ThrowError(int code)
{
    const char* message = MessageFor(code);
    throw XMP_Error(code, message ? message : "XMP error " + std::to_string(code));
}

/// For calls that answer false both when they fail and when there is nothing.
bool CheckFound(bool found)
{
    // exempi keeps only the error of its latest call, so this must run before any other exempi
    // call. No error means that the thing is simply absent.
    if (!found && xmp_get_error() != 0) ThrowError(-xmp_get_error());
    return found;
}

// Forms that hold children instead of a text: structures and every kind of array.
constexpr XMP_OptionBits kComposite = kXMP_PropValueIsStruct | kXMP_PropArrayFormMask;

void CheckDone(bool done)
{
    if (!done) ThrowError(-xmp_get_error());
}

/// exempi prints what the toolkit refuses, so the usual mistakes are found before the call.
const char* Registered(const char* ns)
{
    if (!xmp_namespace_prefix(ns, nullptr)) ThrowError(kXMPErr_BadSchema);
    return ns;
}

// The prefix comes with its colon, as in "dc:", so a name can be appended directly.
std::string PrefixOf(const char* ns)
{
    Text prefix;
    if (!xmp_namespace_prefix(ns, prefix)) ThrowError(kXMPErr_BadSchema);
    return prefix.Get();
}

/// exempi writes the URIs of namespaces as they are.
std::string EscapeNamespaces(std::string text)
{
    constexpr std::string_view kDeclaration = "xmlns:";
    for (std::size_t at = text.find(kDeclaration); at != std::string::npos; at = text.find(kDeclaration, at))
    {
        // Moving past the match first lets each continue below go on with the next declaration
        // instead of finding the same one again.
        at += kDeclaration.size();
        const std::size_t nameEnd = std::min(text.find_first_of("= <", at), text.size());
        Text uri;
        if (!xmp_prefix_namespace_uri(text.substr(at, nameEnd - at).c_str(), uri)) continue;
        const std::string value = "=\"" + uri.Get() + '"';
        // Replaces only a value that is the raw URI in double quotes and holds a character that
        // XML reserves. Other text that happens to contain "xmlns:" stays as it is.
        if (uri.Get().find_first_of("&<\"") == std::string::npos ||
            !std::string_view(text).substr(nameEnd).starts_with(value))
            continue;
        text.replace(nameEnd, value.size(), "=\"" + Vyk::EscapeXmlAttribute(uri.Get()) + '"');
    }
    return text;
}

/// The toolkit wants every bit that the form implies. Arrays with its mark of language alternatives would
/// lose texts.
XMP_OptionBits CompleteForm(XMP_OptionBits options)
{
    // The order matters, since each step sets the bit that the next one tests. Alternatives by
    // language thus end as alternate, ordered and array; a plain array passes unchanged.
    if (options & kXMP_PropArrayIsAltText)
        options = (options & ~kXMP_PropArrayIsAltText) | kXMP_PropArrayIsAlternate;
    if (options & kXMP_PropArrayIsAlternate) options |= kXMP_PropArrayIsOrdered;
    if (options & kXMP_PropArrayIsOrdered) options |= kXMP_PropValueIsArray;
    return options;
}

/// Empty when there is no such property.
std::optional<XMP_OptionBits> FindForm(const SXMPMeta& packet, const char* ns, const std::string& path)
{
    std::string value;
    XMP_OptionBits form = 0;
    return packet.GetProperty(ns, path, &value, &form) ? std::optional(form) : std::nullopt;
}

template <class T>
bool ReadAs(const SXMPMeta& packet, const char* ns, const std::string& path, T (*convert)(const std::string&),
            T* value)
{
    std::string text;
    if (!packet.GetProperty(ns, path, &text)) return false;
    *value = convert(text);
    return true;
}

/// darktable and OpenImageIO write "2021:06:15 10:20:30", as EXIF does.
XMP_DateTime ReadDate(const std::string& text)
{
    // The length is tested first, so the three positions exist. "2021:06:15 10:20:30" becomes
    // "2021-06-15T10:20:30", and anything after the seconds is kept.
    if (text.size() < 19 || text[4] != ':' || text[7] != ':' || text[10] != ' ')
        return SXMPUtils::ConvertToDate(text);
    return SXMPUtils::ConvertToDate(text.substr(0, 4) + '-' + text.substr(5, 2) + '-' + text.substr(8, 2) +
                                    'T' + text.substr(11));
}

}  // namespace

void SXMPMeta::Initialize()
{
    if (xmp_init()) return;
    // Read before xmp_terminate, which could replace it.
    const int error = xmp_get_error();
    xmp_terminate();  // or the next call would take it for started
    ThrowError(-error);
}

void SXMPMeta::RegisterNamespace(const char* uri, const char* suggestedPrefix)
{
    // False only tells that another prefix was given.
    xmp_register_namespace(uri, suggestedPrefix, nullptr);
}

SXMPMeta::SXMPMeta() : packet_(xmp_new_empty(), xmp_free)
{
    if (!packet_) ThrowError(-xmp_get_error());
}

// Gives the handle for writing. A shared handle is first copied by serializing and parsing again,
// or the change would show in the other packets that use it. Handles taken before this call may no
// longer be the one of this packet.
_Xmp* SXMPMeta::Edit()
{
    if (packet_.use_count() > 1)
    {
        SXMPMeta own;
        own.Parse(
            CheckedPacket(SerializeToBuffer(kXMP_OmitPacketWrapper, 0), CheckedPacket::Origin::Toolkit));
        *this = std::move(own);
    }
    return packet_.get();
}

// Takes a new handle instead of emptying the old one, which other packets may still share.
void SXMPMeta::Erase() { *this = SXMPMeta(); }

// Tells whether the last step of the path can be a field, that is, whether its parent is a
// structure. An absent parent counts as having the form given. FindForm comes back here with the
// parent's path, so "a:S/a:T/a:F" is checked up to "a:S". The last structure found is kept in
// structure_, which spares the lookup for its other fields.
bool SXMPMeta::LeadsToField(const char* ns, const std::string& path, XMP_OptionBits formOfAbsent) const
{
    const std::size_t step = path.rfind('/');
    const std::string full = ns + (' ' + path);
    // Top-level names and qualifiers need no structure above them, and a quoted text may itself
    // contain slashes. Such a path may also replace or delete the remembered structure, which is
    // therefore forgotten unless the path lies inside it.
    if (step == path.npos || path[step + 1] == '?' || path.find('"') != path.npos)
    {
        if (!full.starts_with(structure_ + '/')) structure_.clear();
        return true;
    }
    // The namespace may contain slashes too, but the path has at least one here, so the last slash
    // belongs to the path.
    const std::string parent = full.substr(0, full.rfind('/'));
    // The structures around a known one are known too, but not a text whose qualifier it is.
    const bool isKnown = structure_ == parent || (structure_.starts_with(parent + '/') &&
                                                  !structure_.substr(parent.size()).starts_with("/?"));
    if (!isKnown)
    {
        const auto form = FindForm(*this, ns, path.substr(0, step));
        if (!(form.value_or(formOfAbsent) & kXMP_PropValueIsStruct)) return false;
        // A structure that does not exist yet is not remembered, since the write that would create
        // it can still fail.
        if (!form) return true;
    }
    structure_ = parent;
    return true;
}

void SXMPMeta::ParseFromBuffer(const char* buffer, std::size_t size) { Parse(CheckedPacket({buffer, size})); }

void SXMPMeta::Parse(const CheckedPacket& packet)
{
    // The old content goes first, so a packet that cannot be parsed leaves this one empty.
    Erase();
    if (packet.GetError() != 0) ThrowError(packet.GetError());
    if (!xmp_parse(packet_.get(), packet.GetText().data(), packet.GetText().size()))
    {
        // Saved before Erase, whose own exempi call would overwrite the error.
        const int code = -xmp_get_error();
        Erase();
        ThrowError(code);
    }
    ReleaseAlternatives(*this);
}

std::string SXMPMeta::SerializeToBuffer(XMP_OptionBits options, std::uint32_t padding) const
{
    Text text;
    CheckDone(xmp_serialize_and_format(packet_.get(), text, options, padding, "", "", 0));
    return EscapeNamespaces(Vyk::Replace(text.Get(), std::string(kOwnName), ""));
}

bool SXMPMeta::GetProperty(const char* ns, const std::string& path, std::string* value,
                           XMP_OptionBits* options) const
{
    Text text;
    // A path through something that is no structure counts as absent, not as an error. The
    // caller's value is written only when the property is found.
    if (!LeadsToField(ns, path) ||
        !CheckFound(
            xmp_get_property(packet_.get(), Registered(ns), ToToolkitPath(ns, path).c_str(), text, options)))
        return false;
    *value = text.Get();
    return true;
}

bool SXMPMeta::GetProperty_Bool(const char* ns, const std::string& path, bool* value) const
{
    return ReadAs(*this, ns, path, SXMPUtils::ConvertToBool, value);
}

bool SXMPMeta::GetProperty_Int(const char* ns, const std::string& path, std::int32_t* value) const
{
    return ReadAs(*this, ns, path, SXMPUtils::ConvertToInt, value);
}

bool SXMPMeta::GetProperty_Float(const char* ns, const std::string& path, double* value) const
{
    return ReadAs(*this, ns, path, SXMPUtils::ConvertToFloat, value);
}

bool SXMPMeta::GetProperty_Date(const char* ns, const std::string& path, XMP_DateTime* value) const
{
    return ReadAs(*this, ns, path, ReadDate, value);
}

void SXMPMeta::SetProperty(const char* ns, const std::string& path, const std::string& value,
                           XMP_OptionBits options)
{
    // An absent parent is accepted here because writing can create it. A plain text may not
    // replace an existing array or structure unless the caller asks to delete what is there; both
    // cases throw a bad path.
    if (!LeadsToField(ns, path, kXMP_PropValueIsStruct) ||
        (!(options & (kComposite | kXMP_DeleteExisting)) &&
         (FindForm(*this, ns, path).value_or(0) & kComposite)))
        ThrowError(kXMPErr_BadXPath);
    CheckDone(xmp_set_property(Edit(), Registered(ns), ToToolkitPath(ns, path).c_str(), value.c_str(),
                               CompleteForm(options)));
}

// This and the other typed setters store text through SetProperty, so its checks hold for them
// too.
void SXMPMeta::SetProperty_Bool(const char* ns, const std::string& path, bool value)
{
    SetProperty(ns, path, value ? "True" : "False");
}

void SXMPMeta::SetProperty_Int(const char* ns, const std::string& path, std::int32_t value)
{
    SetProperty(ns, path, std::to_string(value));
}

void SXMPMeta::SetProperty_Float(const char* ns, const std::string& path, double value)
{
    SetProperty(ns, path, SXMPUtils::ConvertFromFloat(value));
}

void SXMPMeta::SetProperty_Date(const char* ns, const std::string& path, const XMP_DateTime& value)
{
    SetProperty(ns, path, SXMPUtils::ConvertFromDate(value));
}

bool SXMPMeta::DoesPropertyExist(const char* ns, const std::string& path) const
{
    return LeadsToField(ns, path) &&
           CheckFound(xmp_has_property(packet_.get(), Registered(ns), ToToolkitPath(ns, path).c_str()));
}

void SXMPMeta::DeleteProperty(const char* ns, const std::string& path)
{
    // Where the parent is absent or no structure there is nothing to delete, and the call ends
    // without an error.
    if (LeadsToField(ns, path))
        CheckDone(xmp_delete_property(Edit(), Registered(ns), ToToolkitPath(ns, path).c_str()));
}

void SXMPMeta::AppendArrayItem(const char* ns, const std::string& array, XMP_OptionBits arrayOptions,
                               const std::string& value, XMP_OptionBits itemOptions)
{
    // An absent array passes, as the toolkit creates it in the form of arrayOptions. A text or a
    // structure is refused.
    if (!(FindForm(*this, ns, array).value_or(kXMP_PropValueIsArray) & kXMP_PropValueIsArray))
        ThrowError(kXMPErr_BadXPath);
    const bool composite = itemOptions & kComposite;
    // Arrays and structures carry no text of their own, so for such items the value is ignored.
    CheckDone(xmp_append_array_item(Edit(), Registered(ns), ToToolkitPath(ns, array).c_str(),
                                    CompleteForm(arrayOptions), composite ? nullptr : value.c_str(),
                                    CompleteForm(itemOptions)));
}

bool SXMPMeta::GetArrayItem(const char* ns, const std::string& array, int index, std::string* value) const
{
    Text text;
    if (!CheckFound(xmp_get_array_item(packet_.get(), Registered(ns), ToToolkitPath(ns, array).c_str(), index,
                                       text, nullptr)))
        return false;
    *value = text.Get();
    return true;
}

int SXMPMeta::CountArrayItems(const char* ns, const std::string& array) const
{
    // Zero for an absent property, an error for one that is no array.
    const auto form = FindForm(*this, ns, array);
    if (!form) return 0;
    if (!(*form & kXMP_PropValueIsArray)) ThrowError(kXMPErr_BadXPath);
    int count = 0;
    // Counts by asking for items [1], [2] and so on until one is missing, so three items take four
    // lookups.
    while (DoesPropertyExist(ns, SXMPUtils::ComposeArrayItemPath(ns, array, count + 1)))
        ++count;
    return count;
}

void SXMPMeta::SetQualifier(const char* ns, const std::string& path, const char* qualifierNs,
                            const std::string& qualifierName, const std::string& value)
{
    // The path has the form "dc:title/?xml:lang". The question mark makes LeadsToField accept it
    // although the property is usually no structure.
    SetProperty(ns, path + "/?" + PrefixOf(qualifierNs) + qualifierName, value);
}

bool SXMPMeta::GetQualifier(const char* ns, const std::string& path, const char* qualifierNs,
                            const std::string& qualifierName, std::string* value) const
{
    return GetProperty(ns, path + "/?" + PrefixOf(qualifierNs) + qualifierName, value);
}

void SXMPIterator::Free::operator()(_XmpIterator* iterator) const { xmp_iterator_free(iterator); }

// The namespace is checked only together with a property, because Visit walks the whole packet
// without naming either.
SXMPIterator::SXMPIterator(const SXMPMeta& packet, const char* ns, const std::string& property)
    : iterator_(xmp_iterator_new(packet.packet_.get(), property.empty() ? ns : Registered(ns),
                                 ToToolkitPath(ns, property).c_str(), XMP_ITER_PROPERTIES))
{
    if (!iterator_) ThrowError(-xmp_get_error());
}

bool SXMPIterator::Next(Node* node)
{
    Text ns;
    Text path;
    Text value;
    if (!CheckFound(xmp_iterator_next(iterator_.get(), ns, path, value, &node->options))) return false;
    node->ns = ns.Get();
    // Removes the same internal name as SerializeToBuffer does, so the path can be handed back to
    // the other methods.
    node->path = Vyk::Replace(path.Get(), std::string(kOwnName), "");
    node->value = value.Get();
    return true;
}

std::string SXMPUtils::ComposeArrayItemPath(const char* ns, const std::string& array, int index)
{
    // Called only for its exception on an unknown namespace. Whether the array or the item exists
    // is not checked.
    Registered(ns);
    return array + (index == kXMP_ArrayLastItem ? "[last()]" : '[' + std::to_string(index) + ']');
}

std::string SXMPUtils::ComposeStructFieldPath(const char* ns, const std::string& structure,
                                              const char* fieldNs, const std::string& field)
{
    Registered(ns);
    // Field F in a namespace with prefix "a:" under "a:S" gives "a:S/a:F".
    return structure + '/' + PrefixOf(fieldNs) + field;
}

}  // namespace VykXmp
