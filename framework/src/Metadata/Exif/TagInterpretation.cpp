/*
 * Turns the value of a tag into readable text, and merges one set of tags into another. The path
 * of an item leads through nested name tables to the row for its tag. That row either formats the
 * item itself or explains its number; failing both, the plainly converted value is the result. The
 * lookups differ only in the converter or the table that they pass on.
 */
#include <Vyk/Metadata/Exif/ExifDump.h>
#include <Vyk/Metadata/Exif/ExifMap.h>
#include <Vyk/Metadata/Exif/TagInterpretation.h>
#include <Vyk/Metadata/Exif/TagNames.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"

#include <cstdlib>

namespace
{

using Converter = std::string (*)(const VYKPropertyItem*);

/// The row that describes the tag, or null.
const TagName* FindRow(const VYKPropertyItem& item, const TagName* table)
{
    // The caller's table comes first, then the item's own, then the root table.
    if (!table) table = item.interpretations ? item.interpretations : IFDNames;
    const TagName* directory = item.path.GetDepth() > 1 ? FindTable(item.path, table) : nullptr;
    // FindTag takes a null table for the root one, so a directory that was not found must end
    // here.
    return directory ? FindTag(static_cast<unsigned int>(item.path.GetTag()), directory) : nullptr;
}

/// The number that the table explains. Some tags hold it as one byte of undefined type.
unsigned int GetNumber(const VYKPropertyItem& item, const std::string& text)
{
    const bool isByte = item.type == kPropertyTypeUndefined && item.size == 1 && item.value;
    // The parse stops at the first character that is no digit: "3, 4" gives 3, and text without a
    // leading number gives 0.
    return isByte ? *item.value : static_cast<unsigned int>(std::strtoll(text.c_str(), nullptr, 10));
}

std::string Interpret(const VYKPropertyItem* item, const TagName* table, Converter convertToString)
{
    if (!item) return {};
    const TagName* row = FindRow(*item, table);
    // A formatter counts only in a row without interpretations.
    if (row && !row->interpretations && row->formatter) return row->formatter(item);
    const std::string text = convertToString(item);
    const TagInterpretation* meaning =
        row ? FindInterpretation(GetNumber(*item, text), row->interpretations) : nullptr;
    return meaning ? meaning->text : text;
}

}  // namespace

std::string FindTagInterpretation(const VYKPropertyItem* item, const TagName* table)
{
    return Interpret(item, table, VYKPropertyItem_ConvertToString);
}

std::string FindTagInterpretation2(const VYKPropertyItem* item, const TagName* table)
{
    return Interpret(item, table, VYKPropertyItem_ConvertToString2);
}

std::string FindTIFFTagInterpretation(const VYKPropertyItem* item)
{
    return FindTagInterpretation(item, nullptr);
}

// Tags without a value are passed over as a success and leave the destination as it is.
bool VYKExif_Merge(const VYKExif& source, VYKExif& destination)
{
    const bool merged =
        source.EnumerateTags(VYKExif::kAllTags, [&](const VYKPropertyID& path, const VYKExif&) {
            const VYKPropertyItem* item = nullptr;
            const bool hasValue =
                VYKExif_GetPropertyItemReference(&source, path, &item) && item->value && item->size > 0;
            return !hasValue || VYKExif_SetPropertyItem(&destination, item);
        });
    if (!merged) Vyk::LogErrorFmt("{}: Failed to enumerate tags.", VYK_FUNCTION);
    return merged;
}

// Leaves type and count untouched when the map has no entry.
bool Details::GetVYKPropertyIDInfo(const VYKPropertyID& id, std::uint16_t& type, std::uint32_t& count)
{
    const auto* entry = Vyk::ExifMap::GetTheMap().FindEntry(id);
    if (!entry) return false;
    type = entry->type;
    count = entry->count;
    return true;
}

std::string PropertyPathToString(const std::array<int, 4>& path) { return VYKPropertyID(path).ToString(); }
