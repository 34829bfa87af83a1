#pragma once

#include <Vyk/Foundation/Memory/ByteOrder.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Foundation/Values/ValueArray.h>
#include <Vyk/Metadata/Exif/ExifStore.h>

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <string_view>

// What the processors of the brands read and write.

/// The values as a tag holds them.
template <class Range>
Vyk::ValueArray ToValueArray(const Range& values)
{
    Vyk::ValueArray array;
    for (const auto& value : values)
        array.Append(value);
    return array;
}

/// What a brand's code stands for.
struct CodeRow
{
    int code;
    int meaning;
};

std::optional<int> FindMeaning(std::span<const CodeRow> table, int code);

/// The same with a meaning that has a name.
template <class Meaning>
struct NamedCodeRow
{
    int code;
    Meaning meaning;
};

/// Empty for a code that the table lacks, and without a code.
template <class Meaning, std::size_t N>
std::optional<Meaning> FindMeaning(const NamedCodeRow<Meaning> (&table)[N], std::optional<int> code)
{
    const auto* row = std::ranges::find(table, code, &NamedCodeRow<Meaning>::code);
    return row == std::end(table) ? std::nullopt : std::optional(row->meaning);
}

/// Whether the bytes may be a directory: the type of its first entry exists. Records seldom look so.
bool BeginsWithDirectory(std::span<const std::uint8_t> note);

/// The item of a tag; null for an absent tag and for one without bytes.
const VYKPropertyItem* FindTagBytes(const VYKExif& exif, const VYKPropertyID& tag);

/// The bytes of a tag, for those that begin with a version in letters; empty for an absent tag.
std::string_view ViewTagBytes(const VYKExif& exif, const VYKPropertyID& tag);

/// The number at a position in the bytes of a tag; empty when the tag ends before. The numbers of a TIFF type
/// are little-endian there, what a tag without one holds keeps the order of the maker note.
template <class Number>
std::optional<Number> ReadNumberInTag(const VYKExif& exif, const VYKPropertyID& tag, std::size_t position,
                                      bool littleEndian = true)
{
    const VYKPropertyItem* item = FindTagBytes(exif, tag);
    if (!item || item->size < sizeof(Number) || item->size - sizeof(Number) < position) return std::nullopt;
    return ReadWithByteOrder<Number>(item->value + position, littleEndian);
}
