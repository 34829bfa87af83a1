/*
 * Strips EXIF, XMP or IPTC data from copies of an image's Exif and XMP packet.
 * StripMultioptionMetadata makes the copies and runs one strip function for each requested kind.
 * Each of them picks the XMP properties to delete with a predicate that RemoveTagsFromXmp applies;
 * the EXIF and IPTC strips remove binary tags first. The namespace lists decide which kind a
 * property belongs to, so those that mirror EXIF or hold IPTC data survive a strip of XMP alone.
 */
#include <Vyk/Metadata/DNG/DngPropertyId.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Iptc/IptcRecords.h>
#include <Vyk/Metadata/Iptc/IptcTags.h>
#include <Vyk/Metadata/Model/Strip.h>
#include <Vyk/Metadata/Query/ExifQueries.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Metadata/DNG/SampleFacts.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Iptc/UnreadIptc.h"
#include "Metadata/Model/StripInternals.h"
#include "Metadata/Xmp/OlderNames.h"
#include "Metadata/Xmp/VisitProperties.h"

#include <algorithm>
#include <array>
#include <string_view>
#include <vector>

namespace Vyk::Metadata
{

namespace
{

using namespace XmpNamespace;

/// They mirror EXIF.
constexpr std::array kExifXmpNamespaces{kExif, kExifEX, kTiff, kAux};

// The IPTC strip removes properties in these namespaces, and the XMP strip spares them. A
// namespace added here therefore changes both.
constexpr std::array kIptcXmpNamespaces{kIptc4xmpCore, kIptc4xmpExt,      kDc,  kPhotoshop, kLr,
                                        kXmpRights,    kPlusImageCreator, kPlus};

/// Older programs keep copies of the keywords in them.
constexpr std::array kMicrosoftNamespaces{kMicrosoftPhoto, kMicrosoftPhotoLegacy};

/// How the image is to be shown. It stays without the rest of the EXIF.
constexpr std::array<std::string_view, 8> ExifXmpPropertiesToKeep{"exif:ColorSpace",
                                                                  "exifEX:Gamma",
                                                                  "tiff:Orientation",
                                                                  "tiff:WhitePoint",
                                                                  "tiff:PrimaryChromaticities",
                                                                  "tiff:ResolutionUnit",
                                                                  "tiff:XResolution",
                                                                  "tiff:YResolution"};

template <class Range, class Element>
bool Contains(const Range& range, const Element& element)
{
    return std::ranges::find(range, element) != std::ranges::end(range);
}

bool IsStrippedExifXmpProperty(const URI& ns, const std::string& path)
{
    // Cut at the first slash or bracket, so that parts of a property share its fate:
    // tiff:WhitePoint[1] is looked up as tiff:WhitePoint and stays.
    const std::string_view property = std::string_view(path).substr(0, path.find_first_of("/["));
    return Contains(kExifXmpNamespaces, ns) && !Contains(ExifXmpPropertiesToKeep, property);
}

bool IsIptcXmpProperty(const URI& ns, const std::string& path)
{
    // Drops the prefix, so dc:subject becomes subject. Without a colon, find gives npos, adding 1
    // wraps to 0, and the whole path is the name.
    const std::string name = path.substr(path.find(':') + 1);
    // A property under an older namespace is judged by the newer one; if there is none, its own
    // namespace is tested.
    return Contains(kIptcXmpNamespaces, GetNewerNamespace(ns.Text(), name).value_or(ns)) ||
           (Contains(kMicrosoftNamespaces, ns) && name.starts_with("LastKeyword"));
}

// The Microsoft namespaces are in neither list, so their LastKeyword properties go with a strip of
// XMP as well as with one of IPTC.
bool IsXmpOnlyNamespace(const URI& ns, const std::string&)
{
    return !Contains(kExifXmpNamespaces, ns) && !Contains(kIptcXmpNamespaces, ns);
}

/// The properties that a strip of the EXIF removes; empty when they cannot be listed.
std::optional<std::vector<VYKPropertyID>> ListExifToStrip(const VYKExif& exif)
{
    // The IPTC locations, the Photoshop resources and the XMP packet are added to the kept tags,
    // because they are not for the EXIF strip to remove.
    std::set<VYKPropertyID> kept = ExifPropertiesToKeep();
    kept.insert(IptcLocations.begin(), IptcLocations.end());
    kept.insert({VYKParsedID_AdobeRBTypes, Tags::kXmpPacket});

    // Paths are only collected during the enumeration; StripOnlyExif removes them once it is over.
    std::vector<VYKPropertyID> stripped;
    const bool isListed =
        exif.EnumerateTags(VYKExif::kWithoutMakerNoteTags, [&](const VYKPropertyID& path, const VYKExif&) {
            const bool isKept = std::ranges::any_of(kept, [&path](const VYKPropertyID& member) {
                // The last test spares the parents of kept tags too, since removing a parent would
                // take the kept tag with it.
                return path == member || path.isChildOf(member) || member.isChildOf(path);
            });
            if (!isKept) stripped.push_back(path);
            return true;
        });
    return isListed ? std::optional(std::move(stripped)) : std::nullopt;
}

bool Strip(Metadata::DataToStrip data, XmpMeta& xmp, VYKExif& exif)
{
    switch (data)
    {
        case Metadata::DataToStrip::Exif: return StripOnlyExif(xmp, exif);
        case Metadata::DataToStrip::Xmp: return StripOnlyXmp(xmp);
        case Metadata::DataToStrip::Iptc: return StripOnlyIptc(xmp, exif);
    }
    return true;
}

const char* NameOf(Metadata::DataToStrip data)
{
    if (data == Metadata::DataToStrip::Exif) return "Exif";
    return data == Metadata::DataToStrip::Xmp ? "XMP" : "IPTC";
}

}  // namespace

// Changes here affect binary tags only. The XMP mirrors of tags such as the orientation and the
// resolution have their own list, ExifXmpPropertiesToKeep, and the two should agree.
std::set<VYKPropertyID> ExifPropertiesToKeep()
{
    return {
        Tags::kOrientation,
        Tags::kXResolution,
        Tags::kYResolution,
        Tags::kResolutionUnit,
        Tags::kWhitePoint,
        Tags::kPrimaryChromaticities,
        Tags::kIccProfile,
        DngPropertyID::FromIFD0(DngTag::AnalogBalance),
        Tags::kDngBaselineExposure,
        Tags::kColorSpace,
        Tags::kGamma,
        Tags::kInteroperabilityIndex,
        Tags::kVykRawType,
        Tags::kVykColorSpace,
        Tags::kVykWhiteBalanceScales,
        Tags::kVykWhiteBalanceTemperature,
        Tags::kVykBody,
        Tags::kVykIso,
        Tags::kVykFujiDynamicRange,
        Tags::kVykWhiteForDng,
        Tags::kVykForeignWhite,
        Tags::kVykCropMargins,
        Tags::kVykIspGain,
        Tags::kVykImageWidth,
        Tags::kVykImageHeight,
    };
}

bool RemoveTagsFromXmp(const XmpPredicate& isRemoved, XmpMeta& xmp)
{
    bool hasSucceeded = true;
    VisitProperties(xmp, [&](const URI& ns, const std::string& path, bool) {
        // The visit cannot be stopped from here, so after a failed deletion the flag turns the
        // remaining calls into no-ops.
        if (hasSucceeded && isRemoved(ns, path)) hasSucceeded = xmp.DeleteProperty(ns, path);
    });
    if (!hasSucceeded) LogErrorFmt("{}: Failed to strip XMP.", VYK_FUNCTION);
    return hasSucceeded;
}

// A failure can leave the Exif partly stripped, as tags go one by one; StripMultioptionMetadata
// then drops its copies.
bool StripOnlyExif(XmpMeta& xmp, VYKExif& exif)
{
    RemoveUnreadResources(exif);
    const auto stripped = ListExifToStrip(exif);
    if (!stripped) return FailFmt("{}: Failed to enumerate tags.", VYK_FUNCTION);
    std::vector<int> resources;
    // Photoshop resources are only noted in this loop, by their number, and removed together in
    // one call after it. Other tags go at once.
    for (const VYKPropertyID& path : *stripped)
        if (path.isChildOf(VYKExifTag_Photoshop, true))
            resources.push_back(path.GetTag());
        else if (!exif.RemoveTag(path))
            return FailFmt("{}: Failed to remove tag {}.", VYK_FUNCTION, path.ToString());
    if (!RemoveResources(resources, exif))
        return FailFmt("{}: Failed to remove the Photoshop resources.", VYK_FUNCTION);
    if (!DumpIPTCNAA(exif)) return FailFmt("{}: Failed to dump the IPTC tag.", VYK_FUNCTION);
    if (RemoveTagsFromXmp(IsStrippedExifXmpProperty, xmp)) return true;
    return FailFmt("{}: Failed to remove tags from XMP.", VYK_FUNCTION);
}

bool StripOnlyIptc(XmpMeta& xmp, VYKExif& exif)
{
    RemoveUnreadIptc(exif, nullptr);
    if (!exif.RemoveTag(IptcLocations.front()))
        return FailFmt("{}: Failed to remove (binary) IPTC tag {}.", VYK_FUNCTION,
                       IptcLocations.front().ToString());
    for (const int resource : {VYKExifTag_IptcInPhotoshop30.GetTag(), kCopyrightFlag, kCopyrightUrl})
    {
        if (RemoveResource(resource, exif)) continue;
        return FailFmt("{}: Failed to remove Photoshop IPTC sub-tag info from {}.", VYK_FUNCTION,
                       VYKParsedID_AdobeRBTypes.ToString());
    }
    if (!DumpIPTCNAA(exif)) return FailFmt("{}: Failed to dump the IPTC tag.", VYK_FUNCTION);
    if (RemoveTagsFromXmp(IsIptcXmpProperty, xmp)) return true;
    return FailFmt("{}: Failed to remove IPTC tags from XMP data.", VYK_FUNCTION);
}

// Needs no Exif, as it deletes properties from the packet only.
bool StripOnlyXmp(XmpMeta& xmp)
{
    if (RemoveTagsFromXmp(IsXmpOnlyNamespace, xmp)) return true;
    return FailFmt("{}: Failed to remove tags from XMP.", VYK_FUNCTION);
}

// The arguments stay as they are, and an empty set gives plain copies. The set has no fixed order,
// so no strip may rely on another having run before it. If one fails, nothing is returned, not
// even the kinds already stripped.
std::optional<std::pair<std::shared_ptr<Exif>, std::shared_ptr<XmpMeta>>> StripMultioptionMetadata(
    const Exif& exif, const XmpMeta& xmp, const std::unordered_set<Metadata::DataToStrip>& dataToStrip)
{
    std::pair copies(std::make_shared<Exif>(exif), xmp.Clone());
    const VYKExif& original = *exif.GetInternalExif();
    // A DNG file of the image still needs what follows from the tags that go.
    if (!dataToStrip.empty() && VYKExif_IsLinear(original) &&
        !KeepSampleFacts(original, *copies.first->GetInternalExif()))
        return FailFmt<std::nullopt>("{}: Failed to keep the levels of the image.", VYK_FUNCTION);
    for (const Metadata::DataToStrip data : dataToStrip)
    {
        if (Strip(data, *copies.second, *copies.first->GetInternalExif())) continue;
        return FailFmt<std::nullopt>("{}: Failed to strip the {} data.", VYK_FUNCTION, NameOf(data));
    }
    return copies;
}

}  // namespace Vyk::Metadata
