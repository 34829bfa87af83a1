/*
 * Joins two sources: finder_ knows the module files that are installed, and database_ knows which
 * modules exist and which images they fit. Finding profiles for an image takes the matching ids
 * from the database, then lets GetProfile turn each into a module through the finder and
 * profileCache_. The cache is shared between threads and guarded by listLock_. The remaining calls
 * pass straight through to one of the two sources.
 */
#include <Vyk/Core/Calibration/CalibrationModuleList.h>
#include <Vyk/Foundation/Profiling/ActivityScopes.h>
#include <Vyk/Metadata/Query/BodyTypes.h>

#include "Foundation/Errors/ExceptionBarrier.h"
#include "Foundation/Log/FrameworkLog.h"

namespace Vyk
{

CalibrationModuleList::CalibrationModuleList(const std::string& databasePath)
{
    UpdateDatabase(databasePath);
}

// An empty path returns false without touching the database, so a list can be constructed without
// one and get it later.
bool CalibrationModuleList::UpdateDatabase(const std::string& path)
{
    return !path.empty() && database_.Load(path);
}

void CalibrationModuleList::AddModule(const std::string& path) { finder_.LoadModule(path); }

void CalibrationModuleList::AddModules(const std::vector<std::string>& paths) { finder_.LoadModules(paths); }

void CalibrationModuleList::RemoveModule(const std::string& id)
{
    // The finder has to forget the id before the cache does. In the opposite order, another
    // thread's GetProfile could still find the path in between and cache the module again.
    finder_.UnloadModuleWithId(id);
    const ScopeLocker lock(listLock_);
    profileCache_.erase(id);
}

bool CalibrationModuleList::GetInstalledModules(std::vector<std::string>& ids) const
{
    return finder_.GetInstalledModules(ids);
}

void CalibrationModuleList::ClearProfileCache()
{
    const ScopeLocker lock(listLock_);
    profileCache_.clear();
}

// A cached module is returned without asking the finder, so a new path for the same id takes
// effect only once the entry has been erased. The lock is held during the finder call, which takes
// its own lock; code that holds the finder's lock must therefore not wait for listLock_.
bool CalibrationModuleList::GetProfile(const std::string& id, CalibrationModule*& module) const
{
    const ScopeLocker lock(listLock_);
    auto cached = profileCache_.find(id);
    if (cached == profileCache_.end())
    {
        const std::string path = finder_.GetModulePath(id);
        if (path.empty())
        {
            LogDebugFmt("{}: profile not found: {}", "Vyk::CalibrationModuleList::GetProfile", id);
            return false;
        }
        // Holds the new module until the cache entry has its own reference, so that it is released
        // if emplace throws.
        const SharedPtr<CalibrationModule> created(new CalibrationModule(path));
        cached = profileCache_.emplace(id, created.Get()).first;
    }
    module = cached->second.Get();
    return true;
}

bool CalibrationModuleList::GetMatchingProfiles(const Exif& exif, const Image& image,
                                                std::vector<Ref<CalibrationModule>>& modules) const
{
    constexpr const char* kOperation = "Vyk::CalibrationModuleList::GetMatchingProfiles";
    const CalibrationProfilingScope profiling("CalibrationModuleList", "GetMatchingProfiles");
    std::vector<std::string> ids;
    if (!GetMatchingModules(exif, ids)) return false;
    for (const std::string& id : ids)
    {
        // Until the module is retained, another thread could drop it from the cache.
        const ScopeLocker lock(listLock_);
        // GetProfile locks listLock_ again on this thread, so the lock has to be recursive. An
        // exception while creating the module is logged and, through value_or, skips this id only:
        // of three matches with one not installed and one that fails to load, the third is still
        // added.
        CalibrationModule* module = nullptr;
        if (!CallAndLogExceptions(kOperation, [&] { return GetProfile(id, module); }).value_or(false))
            continue;
        if (!module->Load())
            LogWarningFmt("{}: profile loading failed ({})", kOperation, module->GetProfileDescription());
        else if (!module->ValidateImage(exif, image))
            LogWarningFmt("{}: image validation failed (profile: {})", kOperation,
                          module->GetProfileDescription());
        else
            modules.emplace_back(module);
    }
    // Modules are appended, so entries that the caller already had in the list also make this
    // true.
    return !modules.empty();
}

bool CalibrationModuleList::GetAvailableModules(std::vector<std::string>& ids) const
{
    return database_.GetAvailableModules(&ids);
}

bool CalibrationModuleList::GetMatchingModules(const Exif& exif, std::vector<std::string>& ids) const
{
    return database_.GetMatchingModules(exif, &ids);
}

bool CalibrationModuleList::GetModuleInfo(const std::string& id, Dictionary& info) const
{
    return database_.GetModuleInfo(id, &info);
}

bool CalibrationModuleList::GetModulesInfos(std::vector<Dictionary*>& infos) const
{
    return database_.GetModulesInfos(&infos);
}

bool CalibrationModuleList::IsModuleOutOfDate(const std::string& id) const
{
    return database_.IsModuleOutOfDate(id);
}

std::string CalibrationModuleList::GetDatabaseVersion() const { return database_.GetVersion(); }

std::string CalibrationModuleList::GetDatabaseVersion(const std::string& path)
{
    return CalibrationModuleDatabase::GetVersion(path);
}

std::string CalibrationModuleList::GetCameraBodyNameFromBodyType(BodyType body)
{
    // Comparing names instead of types also covers a type that merely shares the name of
    // UnknownOrUndefined.
    const std::string name = BodyNameFromBodyType(body);
    return name != BodyNameFromBodyType(UnknownOrUndefined) ? name : "Unknown";
}

BodyType CalibrationModuleList::GetCameraBodyTypeFromBodyName(const std::string& name)
{
    return BodyNameToBodyType(name.c_str());
}

}  // namespace Vyk
