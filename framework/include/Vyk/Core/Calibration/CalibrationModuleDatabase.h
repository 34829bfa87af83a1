#pragma once

#include <Vyk/Core/Calibration/CafList.h>

#include <string>
#include <vector>

namespace Vyk
{

/// The keys of what is known about a module.
struct ModuleInfoKeys
{
    static constexpr const char* kModuleId = "ModuleId";  ///< only from GetModulesInfos
    static constexpr const char* kModuleFileName = "ModuleFileName";
    static constexpr const char* kModuleFileSize = "ModuleFileSize";  ///< for the host to set
    static constexpr const char* kModuleDescription = "ModuleDescription";
    static constexpr const char* kModuleVersion = "ModuleVersion";
    static constexpr const char* kModuleRevision = "ModuleRevision";
    static constexpr const char* kModuleBodyIdentifier = "ModuleBodyIdentifier";
    static constexpr const char* kModuleBodyType = "ModuleBodyType";
    static constexpr const char* kModuleBodyName = "ModuleBodyName";
    static constexpr const char* kModuleBodyBrand = "ModuleBodyBrand";
    static constexpr const char* kModuleLensName = "ModuleLensName";
    static constexpr const char* kModuleLensThumbnailId = "ModuleLensThumbnailId";
    static constexpr const char* kBridge = "Bridge";  ///< whether the lens is fixed
};

/// Tells which modules exist and which fit an image; see CAFList. A null output gives false.
class VYK_API CalibrationModuleDatabase : public ModuleInfoKeys
{
public:
    /// False when the file is no index.
    bool Load(const std::string& path);

    std::string GetVersion() const;
    static std::string GetVersion(const std::string& path);
    bool CheckIfDBContainsLensThumb() const;

    bool GetAvailableModules(std::vector<std::string>* ids) const;
    bool GetMatchingModules(const Exif& exif, std::vector<std::string>* ids) const;
    bool IsModuleOutOfDate(const std::string& id) const;

    /// Adds the keys above. Only knows modules for built-in bodies.
    bool GetModuleInfo(const std::string& id, Dictionary* info) const;

    /// Appends a dictionary for each revision of each module; the caller deletes them.
    bool GetModulesInfos(std::vector<Dictionary*>* infos) const;

    /// Those of all revisions, the newest first, for any body. Names that would lead into another folder are
    /// left out.
    std::vector<std::string> GetModuleFileNames(const std::string& id) const;

private:
    CAFList index_{std::string()};
};

}  // namespace Vyk
