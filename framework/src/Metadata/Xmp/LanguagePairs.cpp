#include "Metadata/Xmp/LanguagePairs.h"

#include "Metadata/Xmp/XmpToolkit.h"

#include <vector>

inline namespace VykXmp
{

void ReleaseAlternatives(SXMPMeta& packet)
{
    constexpr std::string_view kLanguagePath = "/?xml:lang";
    std::vector<SXMPIterator::Node> added;
    std::vector<SXMPIterator::Node> arrays;
    SXMPIterator iterator(packet);
    for (SXMPIterator::Node node; iterator.Next(&node);)
        if (node.options & kXMP_PropArrayIsAltText)
            arrays.push_back(node);
        else if (node.value == kThirdLanguage && node.path.ends_with(kLanguagePath))
            added.push_back(node);
    for (const SXMPIterator::Node& node : added)
        packet.DeleteProperty(node.ns.c_str(), node.path.substr(0, node.path.size() - kLanguagePath.size()));
    for (const SXMPIterator::Node& node : arrays)
        SXMPUtils::CopyProperty(packet, &packet, node.ns.c_str(), node.path);
}

}  // namespace VykXmp
