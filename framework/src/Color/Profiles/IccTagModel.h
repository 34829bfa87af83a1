#pragma once

#include "Color/Profiles/IccReader.h"

#include <memory>

// The structures of an ICC profile, with the fields that ICC.1 gives them. They point into the bytes that
// they were read from.

namespace Vyk
{

struct _tag_ICC_Signature
{
    void read(IccReader& reader) { reader(value); }

    std::array<char, 4> value{};
};

struct _tag_ICC_Version
{
    void read(IccReader& reader) { reader(major, minorAndRevision, reserved); }

    std::uint8_t major = 0;
    std::uint8_t minorAndRevision = 0;  ///< 4 bits each
    std::uint16_t reserved = 0;
};

struct _tag_ICC_dateTimeNumber
{
    void read(IccReader& reader) { reader(year, month, day, hours, minutes, seconds); }

    std::uint16_t year = 0, month = 0, day = 0, hours = 0, minutes = 0, seconds = 0;
};

struct _tag_ICC_s15Fixed16Number
{
    void read(IccReader& reader) { reader(integer, fraction); }
    float Value() const { return static_cast<float>(integer) + static_cast<float>(fraction) / 65536; }

    std::int16_t integer = 0;
    std::uint16_t fraction = 0;
};

struct _tag_ICC_u16Fixed16Number
{
    void read(IccReader& reader) { reader(integer, fraction); }

    std::uint16_t integer = 0;
    std::uint16_t fraction = 0;
};

struct _tag_ICC_XYZNumber
{
    void read(IccReader& reader) { reader(X, Y, Z); }

    _tag_ICC_s15Fixed16Number X, Y, Z;
};

struct _tag_ICC_ProfileHeader
{
    void read(IccReader& reader);

    std::uint32_t size = 0;
    _tag_ICC_Signature cmmType;
    _tag_ICC_Version version;
    _tag_ICC_Signature deviceClass, colorSpace, connectionSpace;
    _tag_ICC_dateTimeNumber creation;
    _tag_ICC_Signature fileSignature, platform;
    std::uint32_t flags = 0;
    _tag_ICC_Signature manufacturer, model;
    std::uint64_t attributes = 0;
    std::uint32_t renderingIntent = 0;
    _tag_ICC_XYZNumber illuminant;
    _tag_ICC_Signature creator;
    std::array<std::uint8_t, 16> id{};
    std::array<std::uint8_t, 28> reserved{};
};

/// The data of a tag.
struct ICC_baseType
{
    virtual ~ICC_baseType() = default;

    /// Reads what follows the two fields that all types have.
    virtual void read(IccReader& reader) = 0;

    _tag_ICC_Signature type;
    std::uint32_t reserved = 0;
};

/// Null for an unknown type.
std::unique_ptr<ICC_baseType> CreateICCTagType(IccBytes element);

struct _tag_ICC_Tag
{
    void read(IccReader& reader);

    _tag_ICC_Signature signature;
    std::uint32_t offset = 0, size = 0;
    std::unique_ptr<ICC_baseType> element;  ///< null for an unknown type
};

struct _tag_ICC_TagTable
{
    void read(IccReader& reader);

    std::vector<_tag_ICC_Tag> tags;
};

struct _tag_ICC_Profile
{
    void read(IccReader& reader) { reader(header, tagTable); }

    _tag_ICC_ProfileHeader header;
    _tag_ICC_TagTable tagTable;
};

}  // namespace Vyk
