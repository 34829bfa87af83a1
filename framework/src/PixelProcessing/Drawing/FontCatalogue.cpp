/*
 * Answers questions about fonts from the list of installed ones, which each call fetches anew. The
 * PostScript name is the key between a face and its family and style, in both directions. Lookups
 * that find nothing throw std::runtime_error.
 */
#include <Vyk/PixelProcessing/Drawing/FontCatalogue.h>

#include "Foundation/Log/FrameworkLog.h"
#include "PixelProcessing/Drawing/FontLookup.h"

#include <set>
#include <stdexcept>

namespace Vyk
{

InstalledFont FindFontByPostScriptName(const std::string& name)
{
    for (const InstalledFont& font : ListInstalledFonts())
    {
        if (font.postScriptName.empty())
            LogWarningFmt("The font face {} of the font family {} does not have a postscript name",
                          font.style, font.family);
        else if (font.postScriptName == name)
            return font;
    }
    throw std::runtime_error(fmt::format("Unknown font ({})", name));
}

std::vector<FontFamily> ListAllFonts_throws()
{
    std::vector<FontFamily> families;
    // Spans all families: the first face with a name keeps it, which is also the one that
    // FindFontByPostScriptName returns.
    std::set<std::string> listed;
    for (const InstalledFont& font : ListInstalledFonts())
    {
        // Compares with the previous family only, so the faces of a family must be adjacent in the
        // list, or it appears twice. The family is added before its face is checked and can end up
        // without faces.
        if (families.empty() || families.back().name != font.family) families.push_back({font.family, {}});
        if (font.postScriptName.empty())
            LogWarningFmt(
                "Discarding the font face {} of the font family {} since it does not have a postscript name",
                font.style, font.family);
        else if (listed.insert(font.postScriptName).second)
            families.back().faces.push_back({font.postScriptName, font.localizedStyles});
    }
    return families;
}

std::pair<std::string, std::string> GetFontFamilyAndStyle_throws(const std::string& postScriptName)
{
    const InstalledFont font = FindFontByPostScriptName(postScriptName);
    return {font.family, font.style};
}

std::string GetPostScriptFontName_throws(const std::string& family, const std::string& style)
{
    // Lets the error tell an unknown family from a known one that lacks the style.
    bool familyExists = false;
    for (const InstalledFont& font : ListInstalledFonts())
    {
        if (font.family != family) continue;
        familyExists = true;
        if (font.style != style) continue;
        if (font.postScriptName.empty()) throw std::runtime_error("FontFace has no PostScript name");
        return font.postScriptName;
    }
    throw std::runtime_error(familyExists ? fmt::format("Font family {} has no face {}", family, style)
                                          : fmt::format("Unknown font family {}", family));
}

}  // namespace Vyk
