#pragma once

#include <array>
#include <string>
#include <vector>

namespace VykTest
{

struct IndexedModule
{
    std::string id;                  ///< with its revision
    std::string body;                ///< the identifier
    std::array<double, 4> ranges{};  ///< focal lengths, then f-numbers
    std::string lensId = {};
    std::string lensName = {};
    bool bridge = false;
    bool rawOnly = false;
    bool rgbOnly = false;
    std::string thumbnail = "7";
};

/// Writes an index of version "42" without SQL indexes. A body "SonyA57" is the model "A57" of "Sony".
void WriteModuleIndex(const std::string& path, const std::vector<IndexedModule>& modules);

/// Throws when a statement fails.
void ChangeDatabase(const std::string& path, const std::vector<std::string>& statements);

}  // namespace VykTest
