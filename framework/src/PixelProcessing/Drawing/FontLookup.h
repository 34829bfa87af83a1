#pragma once

#include "Platform/Fonts/InstalledFonts.h"

namespace Vyk
{

/// The face that the catalogue lists under the name. Throws std::runtime_error when there is none.
InstalledFont FindFontByPostScriptName(const std::string& name);

}  // namespace Vyk
