/*
 * Prints namespace URIs, tests tag names for path characters and hashes tags for unordered
 * containers.
 */
#include <Vyk/Metadata/Xmp/XmpTag.h>

#include <cstdint>
#include <ostream>

namespace Vyk
{

std::ostream& operator<<(std::ostream& stream, const URI& uri) { return stream << uri.Text(); }

// An empty name passes.
bool IsValidXmpTagName(std::string_view name) { return name.find_first_of(":/[]") == name.npos; }

}  // namespace Vyk

// Namespace and name are hashed without a separator, so ("ab", "c") and ("a", "bc") collide.
std::size_t std::hash<Vyk::XmpTag>::operator()(const Vyk::XmpTag& tag) const noexcept
{
    std::uint64_t hash = 0xcbf29ce484222325;  // FNV-1a
    for (const std::string_view text : {tag.ns.Text(), std::string_view(tag.name)})
        for (const char c : text)
            hash = (hash ^ static_cast<unsigned char>(c)) * 0x100000001b3;
    return hash;
}
