/*
 * Writes JSON documents, indented by two spaces, to a given path or to one that DumpManager builds
 * from a name.
 */
#include <Vyk/Diagnostics/Dumps/DumpManager.h>
#include <Vyk/Diagnostics/Dumps/JsonDump.h>

#include "Foundation/Files/SystemPath.h"

#include <fstream>
#include <iomanip>

#include <nlohmann/json.hpp>

namespace Vyk
{

void DumpJsonToFile(const nlohmann::json& document, const std::string& path)
{
    std::ofstream(SystemPath(path)) << std::setw(2) << document;
}

// Writes regardless of the current selection.
void DumpJson(const nlohmann::json& document, const std::string& name)
{
    DumpJsonToFile(document, DumpManager::FormatDumpFileName(name, "json"));
}

}  // namespace Vyk
