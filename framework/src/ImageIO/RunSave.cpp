#include "ImageIO/RunSave.h"

#include <Vyk/Metadata/Model/DcSubject.h>
#include <Vyk/Metadata/Model/Metadata.h>
#include <Vyk/Metadata/Model/MetadataUpdate.h>

#include "Foundation/Log/FrameworkLog.h"

namespace Vyk
{

std::shared_ptr<const Metadata::Metadata> SetSaveTime(const Metadata::Metadata& metadata, bool fullDcKeywords,
                                                      const char* caller)
{
    const Metadata::TagValues time{{Metadata::TagId::ModifyDateTime, Metadata::GetCurrentDateTime()}};
    const auto updated = Metadata::WriteAutoUpdateTags(metadata, time);
    if (!updated) LogErrorFmt("{}: failed to auto-update the metadata.", caller);
    return updated && fullDcKeywords ? Metadata::MakeFullDcKeywords(updated) : updated;
}

}  // namespace Vyk
