#pragma once

#include <Vyk/Foundation/Export.h>

#include <string>

#include <nlohmann/json_fwd.hpp>

namespace Vyk
{

/// Writes a document, indented, in place of the file's content. Does nothing when the file cannot be opened.
VYK_API void DumpJsonToFile(const nlohmann::json& document, const std::string& path);

/// The same with the file name that DumpManager gives to a dump.
VYK_API void DumpJson(const nlohmann::json& document, const std::string& name);

}  // namespace Vyk
