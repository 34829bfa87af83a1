#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstdint>
#include <string>

class VYKPropertyID;
struct VYKPropertyItem;

/// What one value of a tag means. A row without a text ends a table.
struct TagInterpretation
{
    std::int32_t value = 0;
    const char* text = nullptr;
};

/// What is known of one tag. A row without a name ends a table. Of two rows with the same tag, the first
/// counts. Texts other than ASCII are in Windows-1252.
struct TagName
{
    using Formatter = std::string (*)(const VYKPropertyItem*);

    constexpr TagName() = default;
    constexpr TagName(std::uint32_t tag, const char* name) : tag(tag), name(name) {}
    constexpr TagName(std::uint32_t tag, const char* name, const TagName* subTable)
        : tag(tag), name(name), subTable(subTable)
    {
    }
    constexpr TagName(std::uint32_t tag, const char* name, const TagInterpretation* interpretations)
        : tag(tag), name(name), interpretations(interpretations)
    {
    }
    constexpr TagName(std::uint32_t tag, const char* name, Formatter formatter)
        : tag(tag), name(name), formatter(formatter)
    {
    }

    std::uint32_t tag = 0;
    const char* name = nullptr;
    const TagName* subTable = nullptr;                   ///< of the directory that the tag opens
    const TagInterpretation* interpretations = nullptr;  ///< of its values
    Formatter formatter = nullptr;                       ///< writes the whole value in words
};

extern VYK_API const TagName IFDNames[];  ///< the root of all tables but those of maker notes
extern VYK_API const TagName TiffTagNames[];
extern VYK_API const TagName EXIFTagNames[];
extern VYK_API const TagName InteropTagNames[];
extern VYK_API const TagName GPSInfosTagNames[];
extern VYK_API const TagName IPTCNAATagNames[];
extern VYK_API const TagName GeneratedPrivateTagNames[];
extern VYK_API const TagName ParsedTagsOnLoadNames[];
extern VYK_API const TagName ParsedGeneralTagNames[];
extern VYK_API const TagName InfosTagNames[];  ///< of the facts in a VYKImageInfo

/// The row of the tag, or null. Without a table it searches the root.
VYK_API const TagName* FindTag(unsigned int tag, const TagName* table);

/// The table of the directory that holds the property, or null. For what lies below the maker note, the table
/// must be that of the maker note.
VYK_API const TagName* FindTable(const VYKPropertyID& id, const TagName* table);

/// The name of the property, or "ID:" and its number.
VYK_API std::string FindTagName(const VYKPropertyID& id, const TagName* table);

/// The row of the value, or null.
VYK_API const TagInterpretation* FindInterpretation(unsigned int value, const TagInterpretation* table);
