#pragma once

#include <memory>
#include <string>
#include <utility>
#include <vector>

struct _FcPattern;

namespace Vyk
{

/// One face of one font file. Names are the first English ones, or else the first.
struct InstalledFont
{
    std::string family;
    std::string style;
    std::string file;
    std::string postScriptName;                                        ///< empty when it has none
    std::vector<std::pair<std::string, std::string>> localizedStyles;  ///< the first style of each language
    std::shared_ptr<_FcPattern> pattern;
};

/// The faces that have outlines to draw, sorted by family, style and file.
std::vector<InstalledFont> ListInstalledFonts();

}  // namespace Vyk
