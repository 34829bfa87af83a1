/*
 * Maps module ids to the paths of their files and works out which modules are cancelled by others.
 * Loading reads the header of a file, and each load or unload then rebuilds the set of cancelled
 * ids. One lock serves all finders of the process. Cancelled ids still count as installed and can
 * be created, but GetModulePath returns no path for them.
 */
#include <Vyk/Core/Calibration/ModuleFinder.h>
#include <Vyk/Correction/ModuleApi.h>
#include <Vyk/Foundation/Threads/Locks.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Threads/Forks.h"

#include <optional>

namespace Vyk
{

namespace
{

const VYKCriticalSection& FinderLock()
{
    // The section is never deleted, so it remains usable while static objects are being destroyed.
    static const auto& section = LockOnFork(*new VYKCriticalSection);
    return section;
}

struct Header
{
    std::string id;
    std::vector<std::string> cancelledIds;
};

std::optional<Header> ReadHeader(const std::string& path)
{
    Header header;
    std::string description, help;
    if (!vykCorrection::LoadModuleInfo(path, header.id, header.cancelledIds, description, help)) return {};
    return header;
}

}  // namespace

void ModuleFinder::LoadModule(const std::string& path) { LoadModules({path}); }

void ModuleFinder::LoadModules(const std::vector<std::string>& paths)
{
    const ScopeLocker lock(FinderLock());
    for (const std::string& path : paths)
        LoadModuleInfo(path);
    BuildCancelledIds();
}

// Needs the lock held and BuildCancelledIds called afterwards. An id that is already known gets
// the new path and cancellations.
void ModuleFinder::LoadModuleInfo(const std::string& path)
{
    const std::optional<Header> header = ReadHeader(path);
    if (!header) return LogErrorFmt("*** Failed to load module info: {}", path);
    SetValueForKey(header->id, path);
    cancellationsById_[header->id] = header->cancelledIds;
}

// Only modules that nobody names may cancel. If C cancels B and B cancels A, only B is cancelled
// and A stays available. Two modules that name each other both stay. Unloading C puts B's list
// into effect, hence the rebuild from scratch.
void ModuleFinder::BuildCancelledIds()
{
    std::set<std::string> named;
    for (const auto& [id, cancelled] : cancellationsById_)
        named.insert(cancelled.begin(), cancelled.end());
    cancelledIds_.clear();
    for (const auto& [id, cancelled] : cancellationsById_)
        if (!named.contains(id)) cancelledIds_.insert(cancelled.begin(), cancelled.end());
}

void ModuleFinder::UnloadModuleWithId(const std::string& id)
{
    const ScopeLocker lock(FinderLock());
    RemoveValueForKey(id);
    cancellationsById_.erase(id);
    BuildCancelledIds();
}

// The id is read from the file, which must therefore still be readable; otherwise nothing is
// unloaded.
void ModuleFinder::UnloadModuleWithPath(const std::string& path)
{
    if (const std::optional<Header> header = ReadHeader(path)) UnloadModuleWithId(header->id);
}

bool ModuleFinder::GetInstalledModules(std::vector<std::string>& ids) const
{
    const ScopeLocker lock(FinderLock());
    ids = GetKeys();
    return true;
}

std::string ModuleFinder::GetModulePath(const std::string& id) const
{
    const ScopeLocker lock(FinderLock());
    return cancelledIds_.contains(id) ? std::string() : GetValueForKey(id).AsString();
}

vykCorrection::ModuleData* ModuleFinder::CreateModuleWithId(const std::string& id) const
{
    std::string path;
    {
        const ScopeLocker lock(FinderLock());
        // Cuts the id at the first underscore, so "ab_2" looks up "ab", while "_ab_2" is used
        // whole. The lock is released before the module is created.
        path = GetValueForKey(id.starts_with('_') ? id : id.substr(0, id.find('_'))).AsString();
    }
    return vykCorrection::CreateModule(path);
}

}  // namespace Vyk
