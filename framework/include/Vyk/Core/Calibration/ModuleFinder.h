#pragma once

#include <Vyk/Foundation/Values/Dictionary.h>

#include <map>
#include <set>
#include <string>
#include <vector>

namespace vykCorrection
{
struct ModuleData;
}

namespace Vyk
{

/// The paths of the installed calibration files, by the identifiers in their headers. A module can cancel
/// others, unless another one cancels it. Any thread may use the operations below.
class VYK_API ModuleFinder : public Dictionary
{
public:
    // Only the headers are read. A file that has none is logged and left out; of two with the same
    // identifier the later one stays.

    void LoadModule(const std::string& path);
    void LoadModules(const std::vector<std::string>& paths);

    void UnloadModuleWithId(const std::string& id);

    /// The file must still be there.
    void UnloadModuleWithPath(const std::string& path);

    /// With the cancelled ones, in no particular order.
    bool GetInstalledModules(std::vector<std::string>& ids) const;

    /// Empty for a module that is cancelled or not installed.
    std::string GetModulePath(const std::string& id) const;

    /// Also loads a cancelled module; a revision is ignored. The caller owns the result, which may be null.
    vykCorrection::ModuleData* CreateModuleWithId(const std::string& id) const;

private:
    void LoadModuleInfo(const std::string& path);
    void BuildCancelledIds();

    std::map<std::string, std::vector<std::string>> cancellationsById_;
    std::set<std::string> cancelledIds_;
};

}  // namespace Vyk
