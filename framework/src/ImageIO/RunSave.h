#pragma once

#include <Vyk/Foundation/Threads/ProgressBlock.h>
#include <Vyk/ImageIO/ImageStatus.h>

#include "Foundation/Log/FileLog.h"

#include <exception>
#include <memory>
#include <string>

namespace Vyk
{

namespace Metadata
{
class Metadata;
}

template <class... Texts>
bool FailSave(ImageStatus* status, const ProgressBlock& block, const Texts&... texts)
{
    if (status) *status = block.NewStatusAndLog(ImageStatusCode::SaveImageError, texts...);
    return false;
}

/// Runs a save in a progress block of its own. The status also tells what it throws.
template <class Save>
bool RunSave(const char* name, const std::string& path, ImageStatus* status, Progress* progress,
             const Save& save)
{
    ProgressBlock block(progress, name, 1.0);
    const FileLogScope log(path, FileLogScope::Errors::All, block.GetCancellationTest());
    try
    {
        if (!save(block)) return false;
        block.Complete();
        return true;
    }
    catch (const std::exception& error)
    {
        return FailSave(status, block, "Unsupported operation: ", error.what());
    }
}

/// What is known of the image, with the time of the save. Null on failure.
std::shared_ptr<const Metadata::Metadata> SetSaveTime(const Metadata::Metadata& metadata, bool fullDcKeywords,
                                                      const char* caller);

/// Drops the settings with which the host processed the image, and which its file does not need. Null on
/// failure.
std::shared_ptr<const Metadata::Metadata> RemovePresetSettings(
    const std::shared_ptr<const Metadata::Metadata>& metadata, const char* caller);

}  // namespace Vyk
