#pragma once

#include <Vyk/Foundation/Export.h>

#include <string>
#include <utility>
#include <vector>

namespace Vyk
{

// Names are UTF-8, English where the font has such a name, and compared byte for byte. One that no installed
// font has throws std::runtime_error.

struct VYK_API FontFace
{
    std::string postScriptName;
    std::vector<std::pair<std::string, std::string>>
        localizedNames;  ///< a language, such as "en", and a style
};

struct VYK_API FontFamily
{
    std::string name;
    std::vector<FontFace> faces;
};

/// The fonts that text can be rendered in, sorted by family and style. No PostScript name appears twice.
VYK_API std::vector<FontFamily> ListAllFonts_throws();

VYK_API std::pair<std::string, std::string> GetFontFamilyAndStyle_throws(const std::string& postScriptName);
VYK_API std::string GetPostScriptFontName_throws(const std::string& family, const std::string& style);

}  // namespace Vyk
