#pragma once

#include <Vyk/Metadata/Xmp/XmpTag.h>

#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Some properties have older names, and files may hold both. The toolkit would drop a tiff:Software beside an
// xmp:CreatorTool, and the text of a tiff:ImageDescription in languages: so the older ones have names of our
// own inside it.

namespace Vyk
{

/// Where programs may have written the property too, at the top level.
std::vector<XmpTag> ListOlderNames(const XmpTag& tag);

/// The namespace of the newer name; empty when this is no older one.
std::optional<URI> GetNewerNamespace(std::string_view ns, std::string_view name);

}  // namespace Vyk

inline namespace VykXmp
{

/// What the older names end with inside the toolkit.
constexpr std::string_view kOwnName = "-vykOwnName";

/// The path of a property inside the toolkit.
std::string ToToolkitPath(std::string_view ns, std::string path);

}  // namespace VykXmp
