/*
 * Finds the row, name or meaning of a tag by walking nested tables, whose last row has a null name
 * or text, and builds a full path from a bare tag number.
 */
#include <Vyk/Metadata/Exif/PropertyId.h>
#include <Vyk/Metadata/Exif/TagNames.h>

#include <ostream>
#include <utility>

VYKPropertyID::VYKPropertyID(int tag)
{
    static constexpr std::pair<const TagName*, VYKPropertyID> kPlaces[] = {
        {EXIFTagNames, Vyk::kExifDirectory},
        {TiffTagNames, Vyk::kMainDirectory},
        {InteropTagNames, Vyk::kInteroperabilityDirectory},
        {GPSInfosTagNames, Vyk::kGpsDirectory},
    };
    *this = Vyk::kMainDirectory;
    // The first table that lists the number decides: one in both the EXIF and the TIFF table goes
    // to the EXIF directory, and one in no table stays in the main directory.
    for (const auto& [table, directory] : kPlaces)
    {
        if (!FindTag(static_cast<unsigned int>(tag), table)) continue;
        *this = directory;
        break;
    }
    // Comes last because the assignments above replace the whole path.
    Add(tag);
}

std::ostream& operator<<(std::ostream& stream, const VYKPropertyID& id)
{
    return stream << id.ToString() << '/' << FindTagName(id, IFDNames);
}

const TagName* FindTag(unsigned int tag, const TagName* table)
{
    for (const TagName* row = table ? table : IFDNames; row->name; ++row)
        if (row->tag == tag) return row;
    return nullptr;
}

const TagName* FindTable(const VYKPropertyID& id, const TagName* table)
{
    if (id.GetDepth() == 0) return nullptr;
    // The table of a maker note names what lies directly below it.
    const std::uint64_t start =
        id.isChildOf(Vyk::kMakerNoteDirectory) ? Vyk::kMakerNoteDirectory.GetDepth() : 0;
    // Stops before the last number, which the caller looks up in the result. The check of the
    // table keeps a row without a subtable from sending FindTag back to the root table.
    for (std::uint64_t i = start; i + 1 < id.GetDepth() && table; ++i)
    {
        const TagName* row = FindTag(static_cast<unsigned int>(id[i]), table);
        table = row ? row->subTable : nullptr;
    }
    return table;
}

std::string FindTagName(const VYKPropertyID& id, const TagName* table)
{
    const TagName* directory = FindTable(id, table);
    const TagName* row = directory ? FindTag(static_cast<unsigned int>(id.GetTag()), directory) : nullptr;
    return row ? row->name : "ID:" + std::to_string(id.GetTag());
}

const TagInterpretation* FindInterpretation(unsigned int value, const TagInterpretation* table)
{
    for (const TagInterpretation* row = table; row && row->text; ++row)
        if (static_cast<unsigned int>(row->value) == value) return row;
    return nullptr;
}
