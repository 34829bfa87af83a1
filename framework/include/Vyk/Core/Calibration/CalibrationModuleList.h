#pragma once

#include <Vyk/Core/Calibration/CalibrationModule.h>
#include <Vyk/Core/Calibration/CalibrationModuleDatabase.h>
#include <Vyk/Core/Calibration/ModuleFinder.h>
#include <Vyk/Foundation/Threads/Locks.h>

#include <cstdint>
#include <map>
#include <string>
#include <vector>

enum BodyType : std::int32_t;

namespace Vyk
{

/// The index of the modules, the installed files, and one shared object for each module that was asked for.
/// Any thread may use it.
class VYK_API CalibrationModuleList : public ModuleInfoKeys
{
public:
    explicit CalibrationModuleList(const std::string& databasePath);

    /// False when the file is no index. An empty path changes nothing.
    bool UpdateDatabase(const std::string& path);

    void AddModule(const std::string& path);
    void AddModules(const std::vector<std::string>& paths);
    void RemoveModule(const std::string& id);
    bool GetInstalledModules(std::vector<std::string>& ids) const;
    void ClearProfileCache();

    /// The module belongs to the list, until RemoveModule or ClearProfileCache, and may not be loaded yet.
    /// False when it is cancelled or not installed. Throws when its file cannot be read any more.
    bool GetProfile(const std::string& id, CalibrationModule*& module) const;

    /// Appends the loaded modules that can correct the image; true when the vector is not empty then.
    bool GetMatchingProfiles(const Exif& exif, const Image& image,
                             std::vector<Ref<CalibrationModule>>& modules) const;

    // See CalibrationModuleDatabase.

    bool GetAvailableModules(std::vector<std::string>& ids) const;
    bool GetMatchingModules(const Exif& exif, std::vector<std::string>& ids) const;
    bool GetModuleInfo(const std::string& id, Dictionary& info) const;
    bool GetModulesInfos(std::vector<Dictionary*>& infos) const;
    bool IsModuleOutOfDate(const std::string& id) const;
    std::string GetDatabaseVersion() const;
    static std::string GetDatabaseVersion(const std::string& path);

    /// "Unknown" for a body without a name.
    static std::string GetCameraBodyNameFromBodyType(BodyType body);
    static BodyType GetCameraBodyTypeFromBodyName(const std::string& name);

private:
    CalibrationModuleDatabase database_;
    ModuleFinder finder_;
    mutable std::map<std::string, Ref<CalibrationModule>> profileCache_;
    VYKCriticalSection listLock_;  ///< taken before the lock of the modules, never after it
};

}  // namespace Vyk
