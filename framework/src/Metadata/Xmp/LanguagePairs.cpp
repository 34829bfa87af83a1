/*
 * Walks the parsed packet once to collect nodes, then deletes the added alternatives and
 * languages, and last rewrites the alternative arrays by copying them onto themselves.
 */
#include "Metadata/Xmp/LanguagePairs.h"

#include "Metadata/Xmp/XmpToolkit.h"

#include <vector>

inline namespace VykXmp
{

void ReleaseAlternatives(SXMPMeta& packet)
{
    constexpr std::string_view kLanguagePath = "/?xml:lang";
    constexpr std::string_view kRepaired = "x-repair";  // the toolkit's name for a missing language
    std::vector<SXMPIterator::Node> added;
    std::vector<SXMPIterator::Node> arrays;
    SXMPIterator iterator(packet);
    for (SXMPIterator::Node node; iterator.Next(&node);)
        if (node.options & kXMP_PropArrayIsAltText)
            arrays.push_back(node);
        else if (node.path.ends_with(kLanguagePath) &&
                 (node.value == kThirdLanguage || node.value == kRepaired))
            added.push_back(node);
    for (SXMPIterator::Node& node : added)
    {
        // Cutting the qualifier off makes the path name the whole item: title[3]/?xml:lang becomes
        // title[3]. For a repaired language the path stays, so the qualifier alone goes.
        if (node.value == kThirdLanguage) node.path.resize(node.path.size() - kLanguagePath.size());
        packet.DeleteProperty(node.ns.c_str(), node.path);
    }
    for (const SXMPIterator::Node& node : arrays)
        SXMPUtils::CopyProperty(packet, &packet, node.ns.c_str(), node.path);
}

}  // namespace VykXmp
