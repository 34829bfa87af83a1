#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstdint>
#include <iosfwd>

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

/// Writes the name.
VYK_API std::ostream& operator<<(std::ostream& stream, MetadataUpdateStatus status);

}  // namespace Vyk::Metadata
