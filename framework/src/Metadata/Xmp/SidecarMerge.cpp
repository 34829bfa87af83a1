/*
 * Finds the XMP sidecar that belongs to an image and merges it into the image's EXIF data in
 * memory. LoadSidecarOfImage goes through the candidate files and IsSidecarApplicable turns down
 * those of a neighbour; Merge then lets the sidecar win over the image's own packet and leaves out
 * what the sidecar lists as removed. The other functions serve the making of a sidecar:
 * ListRemovedXmp and GetRemovedName form the names of that list, SetRemovedProperties stores it
 * and ChooseNewSidecarPath finds a free file name. Both sides must form the names alike, or
 * removed values come back.
 */
#include "Metadata/Xmp/SidecarMerge.h"

#include <Vyk/Foundation/Files/FileSystem.h>
#include <Vyk/Foundation/Files/PathStrings.h>
#include <Vyk/Foundation/Text/TextEncoding.h>
#include <Vyk/Foundation/Text/TextTools.h>
#include <Vyk/Foundation/Values/ValueArray.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Iptc/IptcRecords.h>
#include <Vyk/Metadata/Loaders/ExifLoader.h>
#include <Vyk/Metadata/Model/FileFormats.h>
#include <Vyk/Metadata/Model/Metadata.h>
#include <Vyk/Metadata/Model/MetadataUpdate.h>
#include <Vyk/Metadata/Model/TagAccess.h>
#include <Vyk/Metadata/Xmp/SidecarPaths.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>

#include "Foundation/Files/FileKind.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Foundation/Text/AsciiCase.h"
#include "Metadata/Model/CameraRawFormats.h"
#include "Metadata/Xmp/VisitProperties.h"

#include <algorithm>
#include <array>
#include <vector>

using Vyk::FileFormat;
using Vyk::Metadata::Location;
using Vyk::XmpNamespace::kVyk;

namespace
{

constexpr const char* kRemovedProperties = "RemovedProperties";

FileFormat FormatOfExtension(const std::wstring& extension)
{
    const VYKImageFormats format = VYKImage_GetFileFormatFromExtensionOnly(extension);
    return format == VYK_FORMAT_UNKNOWN ? FileFormat::Unknown : Vyk::FileFormatFromVYKImageFormat(format);
}

/// Files with an unknown extension are mostly JPEG files, such as photo.jfif. Nothing writes XMP into BMP
/// files, but those beside a raw file are made from it like the others.
bool MayShareSidecar(FileFormat format)
{
    // A yes sends a sidecar that names no owner through HasOwnerBeside. A raw file with an
    // extension that FormatOfExtension does not know gets there too, but if ListExtensions has it
    // as Raw, no neighbour of the same stem outranks it.
    return format == FileFormat::Jpeg || format == FileFormat::Tiff || format == FileFormat::Dng ||
           format == FileFormat::OtherDng || format == FileFormat::VykDng || format == FileFormat::Png ||
           format == FileFormat::Bmp || format == FileFormat::Unknown;
}

/// A sidecar that names no owner belongs to the image with the highest claim of its name: raw files hold no
/// XMP themselves, and a JPEG or TIFF file beside a DNG or HEIC file is mostly made from it.
enum class Claim
{
    // In ascending order, since HasOwnerBeside compares claims with "<".
    None,
    Original,
    Raw,
};

/// In lower case.
std::vector<std::string> ListExtensions(Claim claim)
{
    // Stays empty for Claim::None.
    std::vector<std::string> extensions;
    const auto add = [&extensions](FileFormat format) {
        const auto added = ListExtensionsForFileFormat(format);
        extensions.insert(extensions.end(), added.begin(), added.end());
    };
    if (claim == Claim::Raw)
    {
        // Nothing here reads them.
        extensions = {"bay", "cap", "dcr", "dcs", "eip", "erf", "fff", "gpr", "iiq",
                      "k25", "kdc", "mef", "mos", "ptx", "raw", "sr2", "srf", "x3f"};
        // Has to follow the assignment, which would throw away what add has appended.
        std::ranges::for_each(Vyk::ListCameraRawFormats(), add);
    }
    else if (claim == Claim::Original)
    {
        extensions = {"heic", "heif", "hif"};
        add(FileFormat::Dng);
        add(FileFormat::VykDng);
    }
    return extensions;
}

Claim GetClaim(const std::string& extension)
{
    // Raw comes first, so an extension found in both lists counts as raw.
    for (const Claim claim : {Claim::Raw, Claim::Original})
        if (std::ranges::any_of(ListExtensions(claim), [&extension](const std::string& other) {
                return Vyk::CompareStringNoCase(extension, other) == 0;
            }))
            return claim;
    return Claim::None;
}

/// In lower case, in capitals or with one at its beginning. To list a folder of thousands would take longer
/// than to load the image.
bool HasNeighbour(const std::string& stemPath, const std::string& extension)
{
    const std::string capitals = Vyk::ToUpperAscii(extension);
    // For dng these are dng, DNG and Dng; on a case-sensitive file system dNg is not found. The
    // extension must not be empty, or substr(1) throws.
    const std::array spellings{extension, capitals, capitals.substr(0, 1) + extension.substr(1)};
    return std::ranges::any_of(spellings, [&stemPath](const std::string& spelling) {
        return Vyk::IsExistingFile(stemPath + '.' + spelling);
    });
}

bool HasOwnerBeside(const std::string& imagePath)
{
    const std::string stemPath = Vyk::GetFileDirectory(imagePath) + Vyk::GetFileName(imagePath);
    // photo.dng.xmp belongs to photo.dng, and not to photo.dng.jpg.
    const std::string innerExtension = Vyk::GetFileExtension(stemPath);
    // In photo.v2.jpg the inner extension v2 names no image format, so a file photo.v2 beside it
    // owns nothing.
    const bool isImage = GetClaim(innerExtension) != Claim::None ||
                         FormatOfExtension(Vyk::FromFileSystem(innerExtension)) != FileFormat::Unknown;
    if (isImage && Vyk::IsExistingFile(stemPath)) return true;

    const Claim claim = GetClaim(Vyk::GetFileExtension(imagePath));
    const auto hasNeighbour = [&stemPath](const std::string& extension) {
        return HasNeighbour(stemPath, extension);
    };
    // Only a higher claim counts: photo.jpg looks for raw files and originals, photo.heic for raw
    // files alone, and photo.iiq for neither.
    return (claim < Claim::Raw && std::ranges::any_of(ListExtensions(Claim::Raw), hasNeighbour)) ||
           (claim < Claim::Original && std::ranges::any_of(ListExtensions(Claim::Original), hasNeighbour));
}

struct Property
{
    std::string ns;
    // Holds the prefix, as in dc:title. GetKey replaces it with the namespace, so the key does not
    // depend on the prefix a packet uses. Without a colon, find gives npos, npos + 1 wraps to 0
    // and the whole path is taken.
    std::string path;

    /// How the list of removed properties names it.
    std::string GetKey() const { return ns + path.substr(path.find(':') + 1); }
};

/// Those at the top level.
std::vector<Property> ListProperties(const Vyk::XmpMeta& packet)
{
    std::vector<Property> properties;
    // Visiting needs a packet that may change, hence the clone. The namespace is copied into a
    // string, so the list does not depend on the clone.
    Vyk::VisitProperties(*packet.Clone(), [&](const Vyk::URI& ns, const std::string& path, bool) {
        // Keeps dc:creator and drops its item dc:creator[1] as well as fields after a slash:
        // removal and merging deal with whole properties.
        if (path.find_first_of("/[") == path.npos) properties.push_back({std::string(ns.Text()), path});
    });
    return properties;
}

/// The image is not to be changed, so its EXIF and IPTC hold them still.
void HideRemovedTags(const RemovedProperties& removed, VYKExif& exif)
{
    bool hidesIptc = false;
    for (const auto& [tag, info] : Vyk::Metadata::GetInternalTagInfos())
        for (const Location location : {Location::Exif, Location::BinaryIPTC})
            if (info.accessType == Vyk::Metadata::AccessType::Writable &&
                removed.contains(GetRemovedName(info, location)))
            {
                // Reached only for writable tags; the name of another tag in the list has no
                // effect here.
                RemoveImageTag(location, tag, info, exif);
                hidesIptc |= location == Location::BinaryIPTC;
            }
    if (hidesIptc) DumpIPTCNAA(exif);
}

/// Adds what only the image's own packet holds.
bool Merge(Vyk::XmpMeta& sidecar, VYKExif& exif)
{
    // Has to be read before DeleteProperty below takes the list out of the sidecar.
    const RemovedProperties removed = GetRemovedProperties(sidecar);
    HideRemovedTags(removed, exif);
    Vyk::XmpMeta embedded;
    embedded.LoadFromExif(&exif, nullptr);
    for (const Property& property : ListProperties(embedded))
    {
        const Vyk::URI ns = Vyk::URI::FromUnownedString(property.ns);
        // Leaves in the embedded packet only what the sidecar neither has nor lists as removed.
        // With title and rights embedded, and title in the sidecar, rights alone is left to be
        // merged; the sidecar's title wins.
        if (removed.contains(property.GetKey()) || sidecar.DoesPropertyExist(ns, property.path))
            embedded.DeleteProperty(ns, property.path);
    }
    // The list goes first, so that it does not get into the packet saved to exif. Each step runs
    // only if the one before succeeded; after a failure exif may already lack the tags that
    // HideRemovedTags took out.
    if (sidecar.DeleteProperty(kVyk, kRemovedProperties) && sidecar.MergeFromJPEG(embedded) &&
        sidecar.SaveToExifWithOptionalPadding(Vyk::XmpMeta::NeedXmpPadding::No, exif))
        return true;
    return Vyk::FailFmt("{}: failed saving XMP to exif", "VYKExif_LoadXmpSidecarData");
}

}  // namespace

RemovedProperties GetRemovedProperties(const Vyk::XmpMeta& sidecar)
{
    Vyk::Value names;
    // The result is not looked at, for a sidecar of another program has no such list and that is
    // no failure.
    sidecar.GetProperty(kVyk, kRemovedProperties, Vyk::ValueType::ValueArray, names);
    RemovedProperties removed;
    for (const Vyk::Value& name : names.AsValueArray())
        removed.insert(name.AsString());
    return removed;
}

bool SetRemovedProperties(const RemovedProperties& removed, Vyk::XmpMeta& sidecar)
{
    Vyk::ValueArray names;
    // The set is sorted and free of duplicates, so equal sets give equal arrays.
    for (const std::string& name : removed)
        names.Append(name);
    return sidecar.SetProperty(kVyk, kRemovedProperties, names);
}

// Only adds to the set: names that the caller has put there stay, even if the sidecar holds the
// property.
void ListRemovedXmp(const Vyk::XmpMeta& embedded, const Vyk::XmpMeta& sidecar, RemovedProperties& removed)
{
    for (const Property& property : ListProperties(embedded))
        if (!sidecar.DoesPropertyExist(Vyk::URI::FromUnownedString(property.ns), property.path))
            removed.insert(property.GetKey());
}

// Every location but Exif gets the prefix IPTC:, so only Exif and BinaryIPTC may be passed. The
// prefixes keep these names apart from the keys of XMP properties, which begin with a namespace
// and share the set. Sidecars store the names, so changing their form would make existing lists
// ineffective.
std::string GetRemovedName(const Vyk::Metadata::InternalTagInfo& info, Location location)
{
    return (location == Location::Exif ? "Exif:" : "IPTC:") + info.name;
}

bool IsSidecarApplicable(const std::string& imagePath, const std::string& sidecarPath,
                         const Vyk::XmpMeta& sidecar, EditableFormat editable)
{
    const std::string extension = Vyk::GetFileExtension(imagePath);
    // For photo.jpg, photo.jpg.xmp passes without a look at its content, since the full file name
    // already tells the owner.
    if (Vyk::GetFileName(sidecarPath) == Vyk::GetFileName(imagePath) + '.' + extension) return true;

    Vyk::Value owner;
    // A named owner decides either way, before format and neighbours are considered: JPG accepts
    // photo.jpg, and CR3 refuses it even when no raw file is there.
    if (sidecar.GetProperty(Vyk::XmpNamespace::kPhotoshop, "SidecarForExtension", Vyk::ValueType::String,
                            owner))
        return Vyk::CompareStringNoCase(owner.AsCStr(), extension) == 0;
    return editable == EditableFormat::No || !HasOwnerBeside(imagePath);
}

std::optional<std::string> LoadSidecarOfImage(const std::string& imagePath, const std::string& message,
                                              Vyk::XmpMeta& sidecar)
{
    const FileFormat format = FormatOfExtension(Vyk::FromFileSystem(Vyk::GetFileExtension(imagePath)));
    const EditableFormat editable = MayShareSidecar(format) ? EditableFormat::Yes : EditableFormat::No;
    // The first applicable file wins; one that fails to load is logged and the search goes on. An
    // inapplicable one has been loaded into sidecar by then, so after an empty answer the caller
    // must not use its content.
    for (const std::string& path : Vyk::XmpHelpers::ListSideCarsForImagePath(imagePath))
        if (sidecar.LoadFromXMPFile(path, nullptr).code != Vyk::XmpMeta::LoadStatusCode::Success)
            Vyk::LogErrorFmt("{} {}", message, path);
        else if (IsSidecarApplicable(imagePath, path, sidecar, editable))
            return path;
    return {};
}

std::optional<std::string> ChooseNewSidecarPath(const std::string& imagePath)
{
    const std::vector<std::string> existing = Vyk::XmpHelpers::ListSideCarsForImagePath(imagePath);
    // If photo.xmp is taken, perhaps by the sidecar of a raw file, photo.jpg gets photo.jpg.xmp.
    for (const std::string& path :
         {Vyk::XmpHelpers::DefaultSideCarForImagePath(imagePath), imagePath + ".xmp"})
    {
        // The extensions may differ in case.
        const auto isSame = [&path](const std::string& other) {
            return Vyk::GetFileName(other) == Vyk::GetFileName(path);
        };
        // The existing ones are regular files only, so something Special under that name needs a
        // test of its own.
        if (Vyk::GetFileKind(path) != Vyk::FileKind::Special && std::ranges::none_of(existing, isSame))
            return path;
    }
    return {};
}

bool MergeSidecar(VYKExif& exif, const std::string& imagePath)
{
    Vyk::XmpMeta sidecar;
    // Merge is reached only with an applicable sidecar loaded; otherwise exif stays as it is.
    return LoadSidecarOfImage(imagePath, "VYKExif_LoadXmpSidecarData: failed loading XMP side car file",
                              sidecar) &&
           Merge(sidecar, exif);
}

bool VYKExif_LoadXmpSidecarData(VYKExif& exif, const std::string& imagePath)
{
    using namespace Vyk::Metadata;
    const auto hasCopy = [&exif](const auto& copy) { return exif.HasTag(copy.second); };
    // The two snapshots below serve only to find outdated copies, so they are skipped when there
    // are no copies or no sidecar files.
    if (std::ranges::none_of(kWindowsCopies, hasCopy) ||
        Vyk::XmpHelpers::ListSideCarsForImagePath(imagePath).empty())
        return MergeSidecar(exif, imagePath);

    // Has to be taken before the merge, which changes exif.
    const auto image = Metadata::CreateMetadata_Legacy(Vyk::Exif(exif));
    if (!MergeSidecar(exif, imagePath)) return false;
    // Exports would show what the sidecar has replaced.
    const auto merged = Metadata::CreateMetadata_Legacy(Vyk::Exif(exif));
    for (const auto& [tag, path] : kWindowsCopies)
    {
        const auto value = merged->GetTagItem(tag);
        // The copy goes only if the tag had a value before, has one now and the two differ. If the
        // sidecar turns the title A into B, a copy that still says A is dropped; where either
        // value is missing, the copy stays.
        if (value && image->GetTagItem(tag) && IsChanged(tag, *value, *image)) exif.RemoveTag(path);
    }
    return true;
}
