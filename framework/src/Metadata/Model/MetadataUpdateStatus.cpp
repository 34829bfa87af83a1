#include <Vyk/Metadata/Model/MetadataUpdateStatus.h>

#include <cstddef>
#include <ostream>

namespace Vyk::Metadata
{

std::ostream& operator<<(std::ostream& stream, MetadataUpdateStatus status)
{
    static constexpr const char* kNames[] = {
        "Success", "Skipped", "FileIOError", "JpegSizeLimitError", "DuplicatedItemsError", "Error",
    };
    const auto index = static_cast<std::size_t>(status);
    return index < std::size(kNames) ? stream << kNames[index] : stream;
}

}  // namespace Vyk::Metadata
