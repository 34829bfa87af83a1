/*
 * Pairs older property names with newer ones and searches that one table in both directions. One
 * search lists the older places of a newer name. The other tells whether a name is an older one,
 * and the path conversion uses it to mark such names with a suffix, so that the toolkit does not
 * recognize them.
 */
#include "Metadata/Xmp/OlderNames.h"

#include <Vyk/Metadata/Xmp/XmpNamespaces.h>

#include <algorithm>

namespace Vyk
{

namespace
{

using namespace XmpNamespace;

constexpr URI kPdf = "http://ns.adobe.com/pdf/1.3/";
constexpr URI kPng = "http://ns.adobe.com/png/1.0/";

struct OlderName
{
    URI ns;
    std::string_view name;
    URI newerNs;
    std::string_view newerName;
};

// The order counts: ListOlderNames keeps it, and a reader that takes the first existing place
// prefers the upper rows. An older name and its namespace stand here once, as GetNewerNamespace
// stops at the first match.
constexpr OlderName kOlderNames[] = {
    {kExif, "DateTimeDigitized", kXmp, "CreateDate"},
    {kTiff, "Artist", kDc, "creator"},
    {kTiff, "artist", kDc, "creator"},
    {kTiff, "Copyright", kDc, "rights"},
    {kTiff, "DateTime", kXmp, "ModifyDate"},
    {kTiff, "ImageDescription", kDc, "description"},
    {kTiff, "Software", kXmp, "CreatorTool"},
    {kDc, "Creator", kDc, "creator"},  // the first DNG converters
    {kPhotoshop, "Author", kDc, "creator"},
    {kPhotoshop, "Caption", kDc, "description"},
    {kPhotoshop, "Copyright", kDc, "rights"},
    {kPhotoshop, "Keywords", kDc, "subject"},
    {kPhotoshop, "Marked", kXmpRights, "Marked"},
    {kPhotoshop, "Title", kDc, "title"},
    {kPhotoshop, "WebStatement", kXmpRights, "WebStatement"},
    {kPdf, "Author", kDc, "creator"},
    {kPdf, "BaseURL", kXmp, "BaseURL"},
    {kPdf, "CreationDate", kXmp, "CreateDate"},
    {kPdf, "Creator", kXmp, "CreatorTool"},
    {kPdf, "ModDate", kXmp, "ModifyDate"},
    {kPdf, "Subject", kDc, "description"},
    {kPdf, "Title", kDc, "title"},
    {kPng, "Author", kDc, "creator"},
    {kPng, "Copyright", kDc, "rights"},
    {kPng, "CreationTime", kXmp, "CreateDate"},
    {kPng, "Description", kDc, "description"},
    {kPng, "ModificationTime", kXmp, "ModifyDate"},
    {kPng, "Software", kXmp, "CreatorTool"},
    {kPng, "Title", kDc, "title"},
    {kXmp, "Author", kDc, "creator"},
    {kXmp, "Authors", kDc, "creator"},
    {kXmp, "Description", kDc, "description"},
    {kXmp, "Format", kDc, "format"},
    {kXmp, "Keywords", kDc, "subject"},
    {kXmp, "Locale", kDc, "language"},
    {kXmp, "Title", kDc, "title"},
    {kXmpRights, "Copyright", kDc, "rights"},
};

}  // namespace

// For CreatorTool in kXmp this gives Software in kTiff, Creator in kPdf and Software in kPng.
std::vector<XmpTag> ListOlderNames(const XmpTag& tag)
{
    std::vector<XmpTag> names;
    for (const OlderName& older : kOlderNames)
        if (older.newerName == tag.name && older.newerNs == tag.ns)
            names.push_back({older.ns, std::string(older.name)});
    return names;
}

std::optional<URI> GetNewerNamespace(std::string_view ns, std::string_view name)
{
    // Case counts, which is why Artist and artist have separate rows.
    const auto found = std::ranges::find_if(
        kOlderNames, [&](const OlderName& older) { return older.name == name && older.ns.Text() == ns; });
    return found == std::end(kOlderNames) ? std::nullopt : std::optional(found->newerNs);
}

}  // namespace Vyk

inline namespace VykXmp
{

std::string ToToolkitPath(std::string_view ns, std::string path)
{
    // Just the top-level name is looked up and marked: tiff:ImageDescription[1] becomes
    // tiff:ImageDescription-vykOwnName[1]. Without a colon, find gives npos, and npos + 1 wraps to
    // 0, so the whole name is used.
    const std::size_t end = std::min(path.find_first_of("/["), path.size());
    const std::string_view name = std::string_view(path).substr(0, end);
    if (Vyk::GetNewerNamespace(ns, name.substr(name.find(':') + 1))) path.insert(end, kOwnName);
    return path;
}

}  // namespace VykXmp
