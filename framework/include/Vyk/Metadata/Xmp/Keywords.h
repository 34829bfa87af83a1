#pragma once

#include <Vyk/Metadata/Iptc/IptcTags.h>

#include <optional>
#include <set>
#include <string>
#include <vector>

namespace XMP
{
struct FullSchema;
}

namespace Vyk
{

class XmpMeta;

/// Each keyword is a path of levels, from the most general to the most specific: Places, France, Paris.
using HierarchicalKeywords = std::set<std::vector<std::string>>;

}  // namespace Vyk

namespace Vyk::XmpHelpers
{

/// Reads texts whose levels are joined by "|".
VYK_API HierarchicalKeywords Unflatten(const std::vector<std::string>& keywords);

/// The last level of each path.
VYK_API std::set<std::string> FlattenHierarchicalKeywords(const HierarchicalKeywords& keywords);

VYK_API HierarchicalKeywords GetKeywords(const XmpMeta& packet);

/// Replaces all keywords. False when a level contains "|".
VYK_API bool SetKeywords(XmpMeta& packet, const HierarchicalKeywords& keywords);

}  // namespace Vyk::XmpHelpers

namespace Vyk::Metadata
{

VYK_API HierarchicalKeywords GetKeywords(const XMP::FullSchema& schema);

/// Replaces all keywords, or removes them when there are none. False when a level contains "|".
VYK_API bool SetKeywords(XMP::FullSchema& schema, const std::optional<HierarchicalKeywords>& keywords);

/// Lists every level of every keyword in dc:subject, not only the last ones.
VYK_API bool WriteFullDcSubject(XmpMeta& packet, const HierarchicalKeywords& keywords);

/// Empty when the dataset is absent.
VYK_API std::optional<HierarchicalKeywords> LoadKeywordsFromIptc(const VYKExif& exif, IPTCTag dataset);

/// IPTC takes the last levels only.
VYK_API bool WriteKeywordsToIptc(const HierarchicalKeywords& keywords, VYKExif& exif, IPTCTag dataset);

}  // namespace Vyk::Metadata
