#pragma once

#include <cstdint>

namespace Vyk::Metadata
{

/// How an update of a file's metadata ended.
enum class MetadataUpdateStatus : std::int32_t
{
    Success = 0,
    Skipped = 1,
    FileIOError = 2,
    JpegSizeLimitError = 3,
    DuplicatedItemsError = 4,
    Error = 5,
};

}  // namespace Vyk::Metadata
