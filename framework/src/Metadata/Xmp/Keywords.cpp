/*
 * Carries keywords, held as paths of names from the top level down, between XMP, IPTC and memory.
 * The helpers that take a packet load its schema, hand it to the functions of the same name for
 * schemas and, when writing, store it back. A schema holds the keywords twice: as single names in
 * dc_subject and as whole paths joined with '|' in lr_hierarchicalSubject. Reading merges the two,
 * and SetKeywords derives both from the same paths.
 */
#include <Vyk/Foundation/Files/PathStrings.h>
#include <Vyk/Foundation/Text/TextEncoding.h>
#include <Vyk/Foundation/Text/TextTools.h>
#include <Vyk/Foundation/Values/ValueArray.h>
#include <Vyk/Metadata/Iptc/IptcValues.h>
#include <Vyk/Metadata/Model/TagId.h>
#include <Vyk/Metadata/Xmp/Keywords.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>
#include <Vyk/Metadata/Xmp/XmpSchema.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"

#include <memory>

namespace Vyk
{

namespace XmpHelpers
{

HierarchicalKeywords Unflatten(const std::vector<std::string>& keywords)
{
    HierarchicalKeywords paths;
    for (const std::string& keyword : keywords)
        if (std::vector<std::string> path = Split(keyword, '|'); !path.empty()) paths.insert(std::move(path));
    return paths;
}

// Keeps the last name of a path: {Animals, Dog} gives Dog. Two paths with the same last name give
// one entry, since the result is a set.
std::set<std::string> FlattenHierarchicalKeywords(const HierarchicalKeywords& keywords)
{
    std::set<std::string> names;
    for (const std::vector<std::string>& path : keywords)
        if (!path.empty() && !path.back().empty()) names.insert(path.back());
    return names;
}

HierarchicalKeywords GetKeywords(const XmpMeta& packet)
{
    const std::unique_ptr<XMP::FullSchema> schema = packet.GetXMPSchema();
    return schema ? Metadata::GetKeywords(*schema) : HierarchicalKeywords();
}

bool SetKeywords(XmpMeta& packet, const HierarchicalKeywords& keywords)
{
    const std::unique_ptr<XMP::FullSchema> schema = packet.GetXMPSchema();
    // The order matters: the packet is touched only after the keywords have passed the check in
    // the schema version.
    return schema && Metadata::SetKeywords(*schema, keywords) && packet.SetXMPSchema(*schema);
}

}  // namespace XmpHelpers

namespace Metadata
{

namespace
{

// A '|' inside a name would split it in two when the joined path is read again.
bool IsValidKeywordsInput(const HierarchicalKeywords& keywords)
{
    for (const std::vector<std::string>& path : keywords)
        for (const std::string& name : path)
        {
            if (name.find('|') == std::string::npos) continue;
            return FailFmt("{} - found forbidden '|' character in keyword: \"{}\"", VYK_FUNCTION, name);
        }
    return true;
}

/// Absent when there are no texts.
std::optional<XMP::Bag<std::string>> ToBag(const std::set<std::string>& texts)
{
    if (texts.empty()) return {};
    return XMP::Bag<std::string>(texts.begin(), texts.end());
}

}  // namespace

HierarchicalKeywords GetKeywords(const XMP::FullSchema& schema)
{
    HierarchicalKeywords keywords;
    if (const auto& hierarchical = schema.undocumented.lr_hierarchicalSubject)
        keywords = XmpHelpers::Unflatten(*hierarchical);
    if (!schema.dc.dc_subject) return keywords;

    // Names of all levels, as WriteFullDcSubject puts parents into dc_subject too. With the path
    // Animals|Dog, the subjects Animals and Dog add nothing, while Cat becomes a path of its own.
    std::set<std::string> names;
    for (const std::vector<std::string>& path : keywords)
        names.insert(path.begin(), path.end());
    for (const std::vector<std::string>& path : XmpHelpers::Unflatten(*schema.dc.dc_subject))
        if (path.size() > 1 || !names.contains(path.front())) keywords.insert(path);
    return keywords;
}

bool SetKeywords(XMP::FullSchema& schema, const std::optional<HierarchicalKeywords>& keywords)
{
    const HierarchicalKeywords paths = keywords.value_or(HierarchicalKeywords());
    // Checked before the first change, so that refused input leaves the schema as it was. Absent
    // keywords act like an empty set, and both properties become absent.
    if (!IsValidKeywordsInput(paths)) return FailFmt("{} - invalid input", VYK_FUNCTION);
    std::set<std::string> joined;
    for (const std::vector<std::string>& path : paths)
        if (!path.empty()) joined.insert(JoinStrings(path.begin(), path.end(), std::string("|")));

    // Copies of older programs.
    schema.undocumented.MicrosoftPhoto_LastKeywordXMP.clear();
    schema.undocumented.MicrosoftPhotoLegacy_LastKeywordXMP.clear();
    schema.dc.dc_subject = ToBag(XmpHelpers::FlattenHierarchicalKeywords(paths));
    schema.undocumented.lr_hierarchicalSubject = ToBag(joined);
    return true;
}

// Lists the names of all levels, once each and in the order they are met, where SetKeywords lists
// last names. The hierarchical property is left alone, and without keywords an empty bag remains.
bool WriteFullDcSubject(XmpMeta& packet, const HierarchicalKeywords& keywords)
{
    const std::unique_ptr<XMP::FullSchema> schema = packet.GetXMPSchema();
    if (!schema) return FailFmt("{}: failed to load XMP schema.", VYK_FUNCTION);
    XMP::Bag<std::string>& subject = schema->dc.dc_subject.emplace();
    std::set<std::string> known;
    for (const std::vector<std::string>& path : keywords)
        for (const std::string& name : path)
            if (known.insert(name).second) subject.push_back(name);
    return packet.SetXMPSchema(*schema);
}

std::optional<HierarchicalKeywords> LoadKeywordsFromIptc(const VYKExif& exif, IPTCTag dataset)
{
    const Value value = GetIptcTagValue(exif, dataset);
    // A value that is not valid gives no result at all, while an empty array gives an empty set.
    if (!value.IsValid()) return {};
    bool isArray = false;
    const ValueArray& array = value.AsValueArray(&isArray);
    if (!isArray)
        return FailFmt<std::nullopt>("{}: Tag {} type should be either array or convertible to array.",
                                     VYK_FUNCTION, TagId::Keywords);
    std::vector<std::string> keywords;
    for (const Value& keyword : array)
        keywords.push_back(ConvertToUTF8IfNeeded(keyword.AsString()));
    return XmpHelpers::Unflatten(keywords);
}

// The dataset gets the last names alone, so the parents cannot be read back from it.
bool WriteKeywordsToIptc(const HierarchicalKeywords& keywords, VYKExif& exif, IPTCTag dataset)
{
    ValueArray names;
    for (const std::string& name : XmpHelpers::FlattenHierarchicalKeywords(keywords))
        names.Append(name);
    return SetIptcTagValue(exif, dataset, names);
}

}  // namespace Metadata

}  // namespace Vyk
