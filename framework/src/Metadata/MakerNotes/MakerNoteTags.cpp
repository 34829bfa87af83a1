/*
 * Translates the codes of the brands by tables and gives access to the bytes of a tag. The items
 * and views that it returns point into the Exif data and must not outlive it.
 */
#include "Metadata/MakerNotes/MakerNoteTags.h"

#include <algorithm>

std::optional<int> FindMeaning(std::span<const CodeRow> table, int code)
{
    const auto row = std::ranges::find(table, code, &CodeRow::code);
    return row == table.end() ? std::nullopt : std::optional(row->meaning);
}

bool BeginsWithDirectory(std::span<const std::uint8_t> note)
{
    constexpr std::size_t kTypePosition = 4;  // behind the count of entries and the first tag
    // The count of entries, the first tag and its type take two bytes each, so six are needed.
    if (note.size() < kTypePosition + sizeof(std::uint16_t)) return false;
    const auto isType = [&](bool littleEndian) {
        return VYKPropertyType_GetSize(ReadWithByteOrder<std::uint16_t>(&note[kTypePosition], littleEndian)) >
               0;
    };
    // The byte order is not known yet. A type of 03 00 is 3 only when read as little-endian, so
    // either order suffices.
    return isType(true) || isType(false);
}

const VYKPropertyItem* FindTagBytes(const VYKExif& exif, const VYKPropertyID& tag)
{
    const VYKPropertyItem* item = nullptr;
    const bool isFound = VYKExif_GetPropertyItemReference(&exif, tag, &item);
    return isFound && item->value && item->size > 0 ? item : nullptr;
}

std::string_view ViewTagBytes(const VYKExif& exif, const VYKPropertyID& tag)
{
    const VYKPropertyItem* item = FindTagBytes(exif, tag);
    return item ? std::string_view(reinterpret_cast<const char*>(item->value), item->size)
                : std::string_view();
}
