#pragma once

#include <Vyk/Metadata/Model/TagTable.h>

#include <cstdint>
#include <memory>
#include <span>
#include <unordered_map>

namespace Vyk::Metadata
{

class Metadata;

/// Which levels of the keywords the XMP property dc:subject lists.
enum class DcSubjectType : std::int32_t
{
    LastLevels,
    AllLevels,
};

/// Whether an update that writes these values at these places must list all levels.
VYK_API bool NeedsFullDcKeywords(DcSubjectType type, const std::unordered_map<TagId, TagValue>& values,
                                 std::span<const Location> locations);

/// A copy that lists all levels, or the same object when it has no keywords in XMP. Null on failure.
VYK_API std::shared_ptr<const Metadata> MakeFullDcKeywords(std::shared_ptr<const Metadata> metadata);

}  // namespace Vyk::Metadata
