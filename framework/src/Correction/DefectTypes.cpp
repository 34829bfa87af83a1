/*
 * Holds the table of defect types and translates between their bits, names and abbreviations.
 * Lookups take the first matching row, so the order of the table decides where rows share a bit or
 * an abbreviation. If no row matches, they return a placeholder with id 0 and question marks.
 * Masks, in contrast, select each row whose bit is set.
 */
#include <Vyk/Correction/DefectTypes.h>

#include "Foundation/Text/AsciiCase.h"

#include <algorithm>
#include <vector>

namespace
{

template <class Predicate>
const CDefectType& FirstRow(Predicate matches)
{
    // Deliberately not deleted, so references to it stay valid even while other static objects are
    // destroyed.
    static const auto& unknown = *new CDefectType(0, "?", "?");
    const auto rows = GetDefectTypes();
    const auto found = std::ranges::find_if(rows, matches);
    return found == rows.end() ? unknown : *found;
}

const CDefectType& RowOf(unsigned int id)
{
    return FirstRow([id](const CDefectType& row) { return row.id == id; });
}

}  // namespace

CDefectType::CDefectType(unsigned int id, const char* name, const char* abbreviation)
    : id(id), name(name), abbreviation(abbreviation)
{
}

std::span<const CDefectType> GetDefectTypes()
{
    // Order matters: 0x4 is found as V and not V2, and the abbreviation H gives 0x400 and not
    // 0x8000. New rows that share a bit or a letter belong behind the row that should win.
    static const auto& rows = *new std::vector<CDefectType>{
        {0x00000001, "Distortion", "D"},
        {0x00000002, "Distortion and Chromatic aberration", "DC"},
        {0x00000004, "Vignetting", "V"},
        {0x00000004, "Vignetting2", "V2"},
        {0x00000008, "Contrast", "T"},
        {0x00000010, "Blur", "B"},
        {0x00000010, "Blur2", "B2"},
        {0x00000020, "SpatialDeblur", "S"},
        {0x00000040, "Zoom", "Z"},
        {0x00000080, "Anti-Aliasing", "A"},
        {0x00000100, "Noise", "N"},
        {0x00000200, "JpegCleaner", "J"},
        {0x00000400, "Hand Held Display", "H"},
        {0x00000800, "Multiscale Denoise", "M"},
        {0x00001000, "Color Reduction Filter", "F"},
        {0x00008000, "HSL", "H"},
        {0x00010000, "AntiAC", "F"},
        {0x00004000, "Tone Curve", "O"},
        {0x00002000, "Unsharp Mask", "U"},
        {0x00020000, "Color", "W1"},
        {0x00040000, "Perspective", "P"},
        {0x00080000, "Color", "W2"},
        {0x00100000, "Black&White - Sepia", "W3"},
        {0x00200000, "Crop", "R"},
        {0x00400000, "Grain", "G"},
        {0x80000000, "User Filter 1", "1"},
        {0x40000000, "User Filter 2", "2"},
        {0x20000000, "User Filter 3", "3"},
        {0x10000000, "User Filter 4", "4"},
    };
    return rows;
}

// Counts rows and not distinct bits, as the pointer from GetDefectType is indexed by row.
int GetDefectCount() { return static_cast<int>(GetDefectTypes().size()); }
const CDefectType* GetDefectType() { return GetDefectTypes().data(); }
std::string GetDefectName(const unsigned int& id) { return RowOf(id).name; }
std::string GetDefectAbbreviation(const unsigned int& id) { return RowOf(id).abbreviation; }

unsigned int GetDefectID(const std::string& abbreviation)
{
    return FirstRow([&](const CDefectType& row) { return row.abbreviation == abbreviation; }).id;
}

unsigned int GetDefectID(char character)
{
    // The letters in the table are upper case. The character may stand anywhere in an
    // abbreviation, so 'c' finds DC and returns 0x2.
    const char upper = Vyk::ToUpperAscii(character);
    return FirstRow(
               [upper](const CDefectType& row) { return row.abbreviation.find(upper) != std::string::npos; })
        .id;
}

std::string GetCorrectedImageFilePrefix(const unsigned int& mask)
{
    std::string abbreviations;
    // Rows with a shared bit all contribute: mask 0x4 gives uVV2. A mask without known bits gives
    // an empty prefix, without the u.
    for (const CDefectType& row : GetDefectTypes())
        if (row.id & mask) abbreviations += row.abbreviation;
    return abbreviations.empty() ? abbreviations : 'u' + abbreviations;
}
