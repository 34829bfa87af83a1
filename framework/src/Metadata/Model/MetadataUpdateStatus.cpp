/*
 * Writes a metadata update status to a stream as text, which EnumName takes from a table of six
 * names.
 */
#include <Vyk/Metadata/Model/MetadataUpdateStatus.h>

#include "Foundation/Text/EnumName.h"

#include <ostream>

namespace Vyk::Metadata
{

std::ostream& operator<<(std::ostream& stream, MetadataUpdateStatus status)
{
    static constexpr const char* kNames[] = {
        "Success", "Skipped", "FileIOError", "JpegSizeLimitError", "DuplicatedItemsError", "Error",
    };
    return stream << EnumName(status, kNames);
}

}  // namespace Vyk::Metadata
