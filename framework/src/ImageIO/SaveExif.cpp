/*
 * Brings the Exif tags in line with the image about to be written: the pointer to the Exif
 * directory, the pixel size, the software name and the color profile, in that order. The first
 * step that fails ends the work with false. Tags set before it stay set, so the object is only
 * partly prepared then.
 */
#include "ImageIO/SaveExif.h"

#include <Vyk/Color/Profiles/ColorManagementProfile.h>
#include <Vyk/Color/Profiles/ColorSpace.h>
#include <Vyk/Foundation/Geometry/Size.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Foundation/Version.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Exif/TagPaths.h"

namespace Vyk
{

namespace
{

bool HasExifTags(const VYKExif& exif)
{
    bool found = false;
    // Each tag overwrites found, so the enumeration has to end at the first match. The callback
    // returns false there, which keeps found true.
    exif.EnumerateTags(VYKExif::kAllTags, [&](const VYKPropertyID& path, const VYKExif&) {
        found = path.isChildOf(kExifDirectory, true);
        return !found;
    });
    return found;
}

}  // namespace

bool PrepareExifForSaving(VYKExif& exif, const Dictionary& options, Size size, const ColorSpace& colorSpace)
{
    constexpr const char* kName = "Vyk::PrepareExifForSaving";
    // Without a pointer the tags would not be written.
    if (!exif.GetTagValue(kExifDirectory).IsValid() && HasExifTags(exif) &&
        !exif.SetTagValue(kExifDirectory, 0))
        return FailFmt("{}: Failed to initialize Exif IFD offset value.", kName);
    if (!exif.SetTagValue(Tags::kPixelWidth, size.GetWidth()))
        return FailFmt("{}: Failed to set image width.", kName);
    if (!exif.SetTagValue(Tags::kPixelHeight, size.GetHeight()))
        return FailFmt("{}: Failed to set image height.", kName);
    // SetCustomSoftware can put another name here later, but only when this option is absent.
    if (options[kImageSaveOptionSoftwareTagOverwrite].AsBool() &&
        !exif.SetTagValue(Tags::kSoftware, GetDefaultApplicationName()))
        return FailFmt("{}: Failed to set software used tag.", kName);
    const auto profile = colorSpace.GetVYKColorManagementProfile();
    if (!profile) return FailFmt("{}: Failed to get color management profile.", kName);
    return profile->SetToVYKExif(exif);
}

}  // namespace Vyk
