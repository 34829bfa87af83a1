/*
 * Lists the faces that fontconfig knows and that can be drawn as outlines, in a fixed order.
 * ListInstalledFonts first looks for named pipes in the font folders, then queries fontconfig,
 * filters the patterns with CanBeDrawn and turns the rest into records with Describe. Each record
 * keeps a reference to its pattern, so it outlives the query's result.
 */
#include "Platform/Fonts/InstalledFonts.h"

#include "Platform/Fonts/Owned.h"

#include <algorithm>
#include <filesystem>
#include <optional>
#include <stdexcept>
#include <system_error>
#include <tuple>

#include <fontconfig/fontconfig.h>

namespace Vyk
{

namespace
{

namespace fs = std::filesystem;

using LocalizedNames = std::vector<std::pair<std::string, std::string>>;

std::optional<std::string> ReadText(const FcPattern* pattern, const char* property, int index = 0)
{
    FcChar8* value = nullptr;
    // This also fails for an index past the last value, which is what ends the loop in ReadNames.
    if (FcPatternGetString(pattern, property, index, &value) != FcResultMatch) return std::nullopt;
    constexpr const char* blanks = " \t\r\n";
    std::string text = reinterpret_cast<const char*>(value);
    // For a text of blanks only, the search gives npos, and npos + 1 is 0, so everything is
    // erased.
    text.erase(text.find_last_not_of(blanks) + 1);
    return text.erase(0, text.find_first_not_of(blanks));
}

auto FindLanguage(const LocalizedNames& names, const std::string& language)
{
    return std::ranges::find(names, language, &LocalizedNames::value_type::first);
}

/// Further names in a language are those for old programs, which know only four styles in a family.
LocalizedNames ReadNames(const FcPattern* pattern, const char* nameProperty, const char* languageProperty)
{
    LocalizedNames names;
    for (int i = 0; const auto name = ReadText(pattern, nameProperty, i); ++i)
    {
        // Names and languages are parallel lists: the language at an index belongs to the name at
        // the same index. A name without one is filed under an empty language.
        const std::string language = ReadText(pattern, languageProperty, i).value_or("");
        if (FindLanguage(names, language) == names.end()) names.emplace_back(language, *name);
    }
    return names;
}

std::string PreferEnglish(const LocalizedNames& names)
{
    if (const auto english = FindLanguage(names, "en"); english != names.end()) return english->second;
    return names.empty() ? "" : names.front().second;
}

bool IsSet(const FcPattern* pattern, const char* property)
{
    FcBool value = FcFalse;
    return FcPatternGetBool(pattern, property, 0, &value) == FcResultMatch && value;
}

/// Pango would silently take another font for one of an older format. A variable font is listed as a whole
/// and once for each of its named styles; only these are faces.
bool CanBeDrawn(const FcPattern* pattern)
{
    // A pattern that states no format equals neither name and is turned down.
    const auto format = ReadText(pattern, FC_FONTFORMAT);
    return (format == "TrueType" || format == "CFF") && IsSet(pattern, FC_OUTLINE) &&
           !IsSet(pattern, FC_VARIABLE);
}

InstalledFont Describe(FcPattern* pattern)
{
    InstalledFont font;
    // The owner made next gives back one reference, and the font set gives back its own when the
    // listing ends. Without this extra one the pattern would be freed while the record still
    // points to it.
    FcPatternReference(pattern);
    font.pattern = Own(pattern, FcPatternDestroy);
    font.family = PreferEnglish(ReadNames(pattern, FC_FAMILY, FC_FAMILYLANG));
    font.localizedStyles = ReadNames(pattern, FC_STYLE, FC_STYLELANG);
    font.style = PreferEnglish(font.localizedStyles);
    font.file = ReadText(pattern, FC_FILE).value_or("");
    font.postScriptName = ReadText(pattern, FC_POSTSCRIPT_NAME).value_or("");
    return font;
}

/// Fontconfig opens all that lies in its folders, and would wait for ever for the writer of a named pipe.
bool RefusePipes()
{
    // This loads the configuration without scanning any fonts, so nothing can block yet.
    const auto config = Own(FcInitLoadConfig(), FcConfigDestroy);
    const auto folders = Own(FcConfigGetFontDirs(config.get()), FcStrListDone);
    while (const FcChar8* const folder = FcStrListNext(folders.get()))
    {
        std::error_code error;
        fs::recursive_directory_iterator entry(reinterpret_cast<const char*>(folder),
                                               fs::directory_options::skip_permission_denied, error);
        // A folder that cannot be opened or read on ends only its own walk. The test for a pipe
        // has a separate error code, so one unreadable entry does not stop the search.
        for (std::error_code none; !error && entry != fs::end(entry); entry.increment(error))
            if (entry->is_fifo(none) && !entry->path().filename().native().starts_with('.'))
                throw std::runtime_error("A named pipe lies among the fonts: " + entry->path().native());
    }
    return true;
}

}  // namespace

std::vector<InstalledFont> ListInstalledFonts()
{
    // Runs once in a process, before the first query. If it throws, the static stays uninitialized
    // and the next call checks again.
    [[maybe_unused]] static const bool isChecked = RefusePipes();
    const auto any = Own(FcPatternCreate(), FcPatternDestroy);
    // The patterns found hold only the properties named here, so whatever CanBeDrawn and Describe
    // read must be among them. Weight, slant and width are not read here but stay in the pattern
    // for those who build a font description from it.
    const auto properties =
        Own(FcObjectSetBuild(FC_FAMILY, FC_FAMILYLANG, FC_STYLE, FC_STYLELANG, FC_FILE, FC_POSTSCRIPT_NAME,
                             FC_WEIGHT, FC_SLANT, FC_WIDTH, FC_FONTFORMAT, FC_OUTLINE, FC_VARIABLE, nullptr),
            FcObjectSetDestroy);
    const auto found = Own(FcFontList(nullptr, any.get(), properties.get()), FcFontSetDestroy);

    std::vector<InstalledFont> fonts;
    for (int i = 0; i < found->nfont; ++i)
        if (CanBeDrawn(found->fonts[i])) fonts.push_back(Describe(found->fonts[i]));
    // File and PostScript name settle ties between faces of equal family and style, so the order
    // does not hang on the one fontconfig returns.
    std::ranges::sort(fonts, {}, [](const InstalledFont& font) {
        return std::tie(font.family, font.style, font.file, font.postScriptName);
    });
    return fonts;
}

}  // namespace Vyk
