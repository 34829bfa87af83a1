/*
 * Reads the header and the tag table of an ICC profile, and builds an object for the data of each
 * tag whose type is known. The table fills one tag after the other, each tag finds its own bytes
 * by offset, and CreateICCTagType picks the class by the four characters at their start. The
 * objects may hold views into the profile, so its bytes must outlive them.
 */
#include "Color/Profiles/IccTagModel.h"

#include "Color/Profiles/IccTagTypes.h"

#include <string_view>

namespace Vyk
{

namespace
{

/// Readers of profiles take no more either. Tags may share long texts, which a report would repeat for each.
constexpr std::size_t kMostTags = 100;

struct TypeRow
{
    std::string_view signature;
    std::unique_ptr<ICC_baseType> (*create)();
};

template <class Type>
std::unique_ptr<ICC_baseType> Create()
{
    return std::make_unique<Type>();
}

// All four characters are compared, so the blank in "XYZ " or "sig " is part of the signature.
constexpr TypeRow kTypes[] = {
    {"chrm", Create<_tag_ICC_chromaticityType>},
    {"clro", Create<_tag_ICC_colorantOrderType>},
    {"clrt", Create<_tag_ICC_colorantTableType>},
    {"curv", Create<_tag_ICC_curveType>},
    {"data", Create<_tag_ICC_dataType>},
    {"dtim", Create<_tag_ICC_dateTimeType>},
    {"mft1", Create<_tag_ICC_lut8Type>},
    {"mft2", Create<_tag_ICC_lut16Type>},
    {"mAB ", Create<_tag_ICC_lutAtoBType>},
    {"mBA ", Create<_tag_ICC_lutBtoAType>},
    {"meas", Create<_tag_ICC_measurementType>},
    {"mluc", Create<_tag_ICC_multiLocalizedUnicodeType>},
    {"ncl2", Create<_tag_ICC_namedColor2Type>},
    {"para", Create<_tag_ICC_parametricCurveType>},
    {"pseq", Create<_tag_ICC_profileSequenceDescType>},
    {"rcs2", Create<_tag_ICC_responseCurveSet16Type>},
    {"sf32", Create<_tag_ICC_s15Fixed16ArrayType>},
    {"sig ", Create<_tag_ICC_signatureType>},
    {"text", Create<_tag_ICC_textType>},
    {"desc", Create<_tag_ICC_descType>},
    {"uf32", Create<_tag_ICC_u16Fixed16ArrayType>},
    {"ui16", Create<_tag_ICC_uInt16ArrayType>},
    {"ui32", Create<_tag_ICC_uInt32ArrayType>},
    {"ui64", Create<_tag_ICC_uInt64ArrayType>},
    {"ui08", Create<_tag_ICC_uInt8ArrayType>},
    {"view", Create<_tag_ICC_viewingConditionsType>},
    {"XYZ ", Create<_tag_ICC_XYZType>},
};

}  // namespace

void _tag_ICC_ProfileHeader::read(IccReader& reader)
{
    // The order is the layout in the file, 128 bytes in all, and the tag table follows directly. A
    // field moved or widened here would shift everything after it.
    reader(size, cmmType, version, deviceClass, colorSpace, connectionSpace, creation, fileSignature,
           platform, flags, manufacturer, model, attributes, renderingIntent, illuminant, creator, id,
           reserved);
}

std::unique_ptr<ICC_baseType> CreateICCTagType(IccBytes element)
{
    IccReader reader(element);
    _tag_ICC_Signature type;
    std::uint32_t reserved = 0;
    // Missing characters stay zero, so an element of fewer than four bytes matches no row and
    // gives null.
    reader(type, reserved);
    const std::string_view signature(type.value.data(), type.value.size());
    const auto* row = std::ranges::find(kTypes, signature, &TypeRow::signature);
    if (row == std::end(kTypes)) return nullptr;

    std::unique_ptr<ICC_baseType> object = row->create();
    object->type = type;
    object->reserved = reserved;
    object->read(reader);
    return object;
}

void _tag_ICC_Tag::read(IccReader& reader)
{
    reader(signature, offset, size);
    // Offsets count from the start of the profile. At uses a reader of its own, so the next entry
    // of the table is still read 12 bytes after this one. An offset past the end gives no bytes
    // and thus a null element.
    element = CreateICCTagType(reader.At(offset, size));
}

void _tag_ICC_TagTable::read(IccReader& reader)
{
    std::uint32_t count = 0;
    reader(count);
    // The count is only a claim. If it says 4 billion, reading still stops at the last byte or
    // after kMostTags.
    while (tags.size() < std::min<std::size_t>(count, kMostTags) && !reader.IsAtEnd())
        reader(tags.emplace_back());
}

}  // namespace Vyk
