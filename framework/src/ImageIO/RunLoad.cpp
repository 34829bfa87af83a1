#include "ImageIO/RunLoad.h"

#include <new>

namespace Vyk
{

void SetLoadStatus(ImageStatus* status, const ProgressBlock& block, const std::exception& error)
{
    const bool isMemoryLacking = dynamic_cast<const std::bad_alloc*>(&error) != nullptr;
    const char* const cause = isMemoryLacking ? "Memory allocation error: " : "Got exception: ";
    if (status) *status = block.NewStatus(ImageStatusCode::InternalError, cause, error.what());
}

}  // namespace Vyk
