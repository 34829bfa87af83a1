#include "Metadata/Loaders/ImageStructure.h"

#include <Vyk/Metadata/DNG/DngPropertyId.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Query/ExifQueries.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>
#include <Vyk/Metadata/Xmp/XmpNamespaces.h>

#include "Metadata/Xmp/VisitProperties.h"

#include <algorithm>
#include <iterator>
#include <string>
#include <string_view>
#include <vector>

namespace
{

/// Below this number lie the tags of the TIFF standard, above it those of its users.
constexpr int kFirstPrivateTag = 32768;
constexpr int kPhotoshopLayers = 37724;

/// The tags of the main directory that say something about the photograph.
constexpr int kDescriptiveTags[] = {
    269,    // document name
    270,    // description
    271,    // make
    272,    // model
    274,    // orientation
    282,    // horizontal resolution
    283,    // vertical resolution
    285,    // page name
    296,    // resolution unit
    305,    // software
    306,    // date
    315,    // artist
    316,    // computer
    700,    // XMP
    18246,  // rating
    18249,  // rating in percent
    33432,  // copyright
    33723,  // IPTC
    34377,  // Photoshop
    34665,  // EXIF
    34853,  // GPS
    40091,  // the same texts for Windows: title
    40092,  // comment
    40093,  // author
    40094,  // keywords
    40095,  // subject
    50341,  // print settings
    50735,  // serial number of the camera
    50827,  // name of the raw file
    65006,  // settings of the editor
};

bool IsKept(const VYKPropertyID& path, bool isRaw)
{
    const int tag = path.GetTag();
    if (std::ranges::find(kDescriptiveTags, tag) != std::end(kDescriptiveTags)) return true;
    const bool describesPixels = (tag >= 32995 && tag <= 32998) || tag == 33421 || tag == 33422 ||
                                 tag == kPhotoshopLayers || Vyk::IsDngTag(path);
    return !isRaw && tag >= kFirstPrivateTag && !describesPixels;
}

using namespace Vyk::XmpNamespace;

constexpr Vyk::URI kGoogleCamera = "http://ns.google.com/photos/1.0/camera/";

struct XmpRow
{
    Vyk::URI ns;
    std::string_view name;
};

constexpr XmpRow kXmpStructure[] = {
    {kTiff, "ImageWidth"},
    {kTiff, "ImageLength"},
    {kTiff, "BitsPerSample"},
    {kTiff, "Compression"},
    {kTiff, "PhotometricInterpretation"},
    {kTiff, "SamplesPerPixel"},
    {kTiff, "PlanarConfiguration"},
    {kTiff, "YCbCrSubSampling"},
    {kTiff, "YCbCrPositioning"},
    {kTiff, "YCbCrCoefficients"},
    {kTiff, "TransferFunction"},
    {kTiff, "WhitePoint"},
    {kTiff, "PrimaryChromaticities"},
    {kTiff, "ReferenceBlackWhite"},
    {kExif, "PixelXDimension"},
    {kExif, "PixelYDimension"},
    {kExif, "ColorSpace"},
    {kExif, "ComponentsConfiguration"},
    {kExif, "CompressedBitsPerPixel"},
    {kPhotoshop, "ICCProfile"},
    {kXmp, "Thumbnails"},
    // These announce a gain map or a video behind the image.
    {"http://ns.adobe.com/hdr-gain-map/1.0/", "Version"},
    {"http://ns.google.com/photos/1.0/container/", "Directory"},
    {kGoogleCamera, "MicroVideo"},
    {kGoogleCamera, "MicroVideoVersion"},
    {kGoogleCamera, "MicroVideoOffset"},
    {kGoogleCamera, "MicroVideoPresentationTimestampUs"},
    {kGoogleCamera, "MotionPhoto"},
    {kGoogleCamera, "MotionPhotoVersion"},
    {kGoogleCamera, "MotionPhotoPresentationTimestampUs"},
};

}  // namespace

void RemoveImageStructure(VYKExif& exif)
{
    const bool isRaw = VYKExif_IsLinear(exif);
    std::vector<VYKPropertyID> removed;
    exif.EnumerateTags(VYKExif::kWithoutMakerNoteTags, [&](const VYKPropertyID& path, const VYKExif&) {
        const bool isOtherRoot = path.GetDepth() == 1 && path != Vyk::kMainDirectory &&
                                 path != Vyk::kPrivateDirectory && path != Vyk::kParsedDirectory;
        const bool isMainTag = path.isChildOf(Vyk::kMainDirectory, true);
        if (isOtherRoot || (isMainTag && !IsKept(path, isRaw))) removed.push_back(path);
        return true;
    });
    for (const VYKPropertyID& path : removed)
        exif.RemoveTag(path);
}

void RemoveImageStructure(Vyk::XmpMeta& packet)
{
    Vyk::VisitProperties(packet, [&packet](const Vyk::URI& ns, const std::string& path, bool) {
        const std::string_view name = std::string_view(path).substr(path.find(':') + 1);
        const auto isMeant = [&](const XmpRow& row) { return row.ns == ns && row.name == name; };
        if (std::ranges::any_of(kXmpStructure, isMeant)) packet.DeleteProperty(ns, path);
    });
}
