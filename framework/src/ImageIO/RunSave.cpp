/*
 * Prepares metadata for a save by making updated objects from const ones. Both functions log a
 * failure under the name of the caller and return null, so the result of SetSaveTime must be
 * tested before it goes to RemovePresetSettings, which dereferences it.
 */
#include "ImageIO/RunSave.h"

#include <Vyk/Metadata/Model/DcSubject.h>
#include <Vyk/Metadata/Model/Metadata.h>
#include <Vyk/Metadata/Model/MetadataUpdate.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Model/DamagedXmp.h"

namespace Vyk
{

std::shared_ptr<const Metadata::Metadata> SetSaveTime(const Metadata::Metadata& metadata, bool fullDcKeywords,
                                                      const char* caller)
{
    const Metadata::TagValues time{{Metadata::TagId::ModifyDateTime, Metadata::GetCurrentDateTime()}};
    const auto updated = Metadata::WriteAutoUpdateTags(metadata, time);
    if (!updated) LogErrorFmt("{}: failed to auto-update the metadata.", caller);
    // A failed update skips the keyword step and is returned as null.
    return updated && fullDcKeywords ? Metadata::MakeFullDcKeywords(updated) : updated;
}

std::shared_ptr<const Metadata::Metadata> RemovePresetSettings(
    const std::shared_ptr<const Metadata::Metadata>& metadata, const char* caller)
{
    constexpr Metadata::TagId kTag = Metadata::TagId::EnginePresetSettings;
    // Metadata with damaged XMP is returned as it is, so the tag stays and the save can go on.
    if (Metadata::HasDamagedXmp(*metadata)) return metadata;
    auto updated = Metadata::Metadata::CreateUpdatedMetadata(*metadata, {}, {kTag}, {});
    if (!updated) LogErrorFmt("{}: failed to remove tag {} from the metadata.", caller, kTag);
    return updated;
}

}  // namespace Vyk
