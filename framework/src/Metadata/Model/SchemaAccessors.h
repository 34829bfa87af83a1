#pragma once

#include <Vyk/Metadata/Model/KeyTexts.h>
#include <Vyk/Metadata/Model/TagTable.h>
#include <Vyk/Metadata/Xmp/XmpSchema.h>

#include "Metadata/Model/UnknownValue.h"

#include <optional>
#include <string>
#include <tuple>
#include <type_traits>
#include <variant>
#include <vector>

namespace Vyk
{

// Tools for accessors

/// Hands the content of the value to the function, or null to remove the tag. False for a value of another
/// type.
template <class Content, class Store>
bool StoreContent(const std::optional<Metadata::TagValue>& value, const Store& store)
{
    const Content* content = value ? std::get_if<Content>(&*value) : nullptr;
    if (value && !content) return false;
    store(content);
    return true;
}

/// For tags that XMP only tells.
inline bool ReadOnlyXmpSetter(XMP::FullSchema&, const std::optional<Metadata::TagValue>&) { return false; }

// How members of each type are read and written. An empty array is an absent property.

template <class T>
std::optional<Metadata::TagValue> ReadMember(const std::optional<T>& member)
{
    return member;
}

inline std::optional<Metadata::TagValue> ReadMember(const XMP::OptionalRational& member)
{
    if (!member || Metadata::IsUnknown(*member)) return {};
    return member->ToDouble();
}

inline std::optional<Metadata::TagValue> ReadMember(const XMP::Alt<std::string>& texts)
{
    if (texts.empty()) return {};
    return texts.front();
}

inline std::optional<Metadata::TagValue> ReadMember(const std::vector<std::string>& texts)
{
    if (texts.empty()) return {};
    return texts;
}

template <class T>
bool WriteMember(std::optional<T>& member, const std::optional<Metadata::TagValue>& value)
{
    return StoreContent<T>(value, [&member](const T* content) {
        if (content)
            member = *content;
        else
            member.reset();
    });
}

/// The first text is that of the default language; the others stay.
inline bool WriteMember(XMP::Alt<std::string>& texts, const std::optional<Metadata::TagValue>& value)
{
    return StoreContent<std::string>(value, [&texts](const std::string* text) {
        if (!text) return texts.clear();
        if (texts.empty()) texts.emplace_back();
        texts.front() = *text;
    });
}

inline bool WriteMember(std::vector<std::string>& texts, const std::optional<Metadata::TagValue>& value)
{
    return StoreContent<std::vector<std::string>>(value, [&texts](const std::vector<std::string>* content) {
        texts = content ? *content : std::vector<std::string>();
    });
}

template <class Part, class Member>
Part OwnerOf(Member Part::*);

/// The member, in the part of the schema image that it belongs to.
template <auto Member, class Schema>
auto& GetMember(Schema& schema)
{
    using Owner = decltype(OwnerOf(Member));
    using Part = std::conditional_t<std::is_const_v<Schema>, const Owner, Owner>;
    return std::get<Part&>(std::tie(schema.basic, schema.iptc, schema.tiff, schema.exif, schema.cameraRaw,
                                    schema.cameraRawDefault, schema.undocumented)).*
           Member;
}

// Accessors for the tags that are one member

/// Of any part of the schema image. Fractions are read only.
template <auto Member>
Metadata::XMPComplexPropertyAccessor IPTCAccessor()
{
    const auto get = [](const XMP::FullSchema& schema) { return ReadMember(GetMember<Member>(schema)); };
    if constexpr (requires(XMP::FullSchema schema) { GetMember<Member>(schema)->ToDouble(); })
        return {get, ReadOnlyXmpSetter};
    else
        return {get, [](XMP::FullSchema& schema, const std::optional<Metadata::TagValue>& value) {
                    return WriteMember(GetMember<Member>(schema), value);
                }};
}

/// A number that the host sees as the tag's name for it.
template <auto Member, Metadata::TagId Tag>
Metadata::XMPComplexPropertyAccessor ConvertingAccessor()
{
    return {[](const XMP::FullSchema& schema) {
                const std::optional<int>& code = GetMember<Member>(schema);
                return ReadMember(code ? ConvertKeyTagValueToString(Tag, *code) : std::nullopt);
            },
            ReadOnlyXmpSetter};
}

/// A field of the creator's contact information.
template <XMP::OptionalText XMP::ContactInformationStructure::*Field>
Metadata::XMPComplexPropertyAccessor ContactCreatorInfoAccessor()
{
    return {[](const XMP::FullSchema& schema) {
                const auto& contact = schema.iptc.Iptc4xmpCore_CreatorContactInfo;
                return ReadMember(contact ? (*contact).*Field : std::nullopt);
            },
            [](XMP::FullSchema& schema, const std::optional<Metadata::TagValue>& value) {
                return StoreContent<std::string>(value, [&schema](const std::string* text) {
                    auto& contact = schema.iptc.Iptc4xmpCore_CreatorContactInfo;
                    if (text && !contact) contact.emplace();
                    if (contact) (*contact).*Field = text ? XMP::OptionalText(*text) : std::nullopt;
                });
            }};
}

/// A field of the first location that the image shows. It is removed from all of them, and from those where
/// the image was created.
template <XMP::OptionalText XMP::LocationStructure::*Field>
Metadata::XMPComplexPropertyAccessor LocationShownAccessor()
{
    return {[](const XMP::FullSchema& schema) {
                const auto& locations = schema.iptc.Iptc4xmpExt_LocationShown;
                return ReadMember(locations.empty() ? std::nullopt : locations.front().*Field);
            },
            [](XMP::FullSchema& schema, const std::optional<Metadata::TagValue>& value) {
                return StoreContent<std::string>(value, [&schema](const std::string* text) {
                    auto& locations = schema.iptc.Iptc4xmpExt_LocationShown;
                    if (!text)
                        for (auto* all : {&locations, &schema.iptc.Iptc4xmpExt_LocationCreated})
                            for (XMP::LocationStructure& location : *all)
                                (location.*Field).reset();
                    else
                    {
                        if (locations.empty()) locations.emplace_back();
                        locations.front().*Field = *text;
                    }
                });
            }};
}

}  // namespace Vyk
