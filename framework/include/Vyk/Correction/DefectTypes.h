#pragma once

#include <Vyk/Foundation/Export.h>

#include <span>
#include <string>

/// A kind of defect that can be corrected. Its id is one bit of a mask.
struct VYK_API CDefectType
{
    CDefectType() = default;
    CDefectType(unsigned int id, const char* name, const char* abbreviation);

    unsigned int id = 0;
    std::string name;
    std::string abbreviation;
};

// Some ids, names and abbreviations stand twice in the table: the first row answers.

VYK_API std::span<const CDefectType> GetDefectTypes();
VYK_API int GetDefectCount();

/// The first row; the others follow it.
VYK_API const CDefectType* GetDefectType();

/// "?" for an unknown id.
VYK_API std::string GetDefectName(const unsigned int& id);
VYK_API std::string GetDefectAbbreviation(const unsigned int& id);

/// 0 for an unknown abbreviation.
VYK_API unsigned int GetDefectID(const std::string& abbreviation);

/// By a character anywhere in the abbreviation, in either case.
VYK_API unsigned int GetDefectID(char character);

/// "u" and the abbreviations of all rows in the mask; empty when there are none.
VYK_API std::string GetCorrectedImageFilePrefix(const unsigned int& mask);
