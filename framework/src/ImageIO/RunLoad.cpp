/*
 * Settles the end of a load: RunLoad sends the loaded pointer through CompleteLoad, and when
 * anything is thrown it has SetLoadStatus fill the status before the exception goes on.
 */
#include "ImageIO/RunLoad.h"

#include <Vyk/Core/Image.h>
#include <Vyk/Diagnostics/Recording/CallRecording.h>
#include <Vyk/Diagnostics/Recording/ScenarioKeys.h>

#include <new>

namespace Vyk
{

void SetLoadStatus(ImageStatus* status, const ProgressBlock& block, const std::exception* error)
{
    // The cast of a null error gives null, so something thrown that is no std::exception reads
    // "Got exception: unknown".
    const bool isMemoryLacking = dynamic_cast<const std::bad_alloc*>(error) != nullptr;
    const char* const cause = isMemoryLacking ? "Memory allocation error: " : "Got exception: ";
    if (status)
        *status = block.NewStatus(ImageStatusCode::InternalError, cause, error ? error->what() : "unknown");
}

Image* CompleteLoad(Image* loaded, const std::string& path, ProgressBlock& block)
{
    if (!loaded) return nullptr;
    SharedPtr<Image> image(loaded);
    const RecordScenarioTrace trace(loaded, ScenarioAction::FromImage::kLoad,
                                    {{kScenarioKeyImagePath, path}});
    block.Complete();
    // Detach hands the reference to the caller, so the destructor of the pointer no longer
    // releases the image.
    return image.Detach();
}

}  // namespace Vyk
