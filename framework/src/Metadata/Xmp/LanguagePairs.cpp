#include "Metadata/Xmp/LanguagePairs.h"

#include "Metadata/Xmp/XmpToolkit.h"

#include <vector>

inline namespace VykXmp
{

namespace
{

constexpr std::string_view kThirdItem = "<rdf:li xml:lang=\"x-third\"/>";
constexpr std::string_view kThirdLanguage = "x-third";
constexpr std::string_view kLanguagePath = "/?xml:lang";

}  // namespace

std::string AddThirdAlternatives(std::string_view packet)
{
    std::string result;
    std::size_t copied = 0;
    int items = 0;
    for (std::size_t at = packet.find('<'); at != std::string_view::npos; at = packet.find('<', at + 1))
    {
        const std::string_view tag = packet.substr(at);
        if (tag.starts_with("<![CDATA[")) return {};  // its text may look like tags
        if (tag.starts_with("<rdf:Alt"))
            items = 0;
        else if (tag.starts_with("<rdf:li"))
            ++items;
        else if (tag.starts_with("</rdf:Alt") && items == 2)
        {
            result.append(packet, copied, at - copied).append(kThirdItem);
            copied = at;
        }
    }
    return copied == 0 ? std::string() : result.append(packet, copied);
}

void RemoveThirdAlternatives(SXMPMeta& packet)
{
    std::vector<SXMPIterator::Node> added;
    SXMPIterator iterator(packet);
    for (SXMPIterator::Node node; iterator.Next(&node);)
        if (node.value == kThirdLanguage && node.path.ends_with(kLanguagePath)) added.push_back(node);
    for (const SXMPIterator::Node& node : added)
        packet.DeleteProperty(node.ns.c_str(), node.path.substr(0, node.path.size() - kLanguagePath.size()));
}

}  // namespace VykXmp
