#pragma once

#include <Vyk/Foundation/Export.h>

#include <string>

namespace Vyk
{

class Lut;

/// Writes a text file with a line for each entry.
VYK_API bool ExportLutToFile(const Lut& lut, const std::string& path);

}  // namespace Vyk
