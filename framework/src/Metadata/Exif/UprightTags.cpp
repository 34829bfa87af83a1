#include "Metadata/Exif/UprightTags.h"

#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>
#include <Vyk/Metadata/Xmp/XmpNamespaces.h>

#include "Metadata/Exif/TagPaths.h"

namespace Vyk
{

bool MarkAsUpright(VYKExif& exif)
{
    constexpr int kUpright = 1;
    XmpMeta packet;
    if (packet.LoadFromExif(&exif, nullptr).code == XmpMeta::LoadStatusCode::Success &&
        packet.DoesPropertyExist(XmpNamespace::kTiff, "Orientation") &&
        !(packet.SetProperty(XmpNamespace::kTiff, "Orientation", kUpright) && packet.SaveToExif(&exif)))
        return false;
    return !exif.GetTagValue(Tags::kOrientation).IsValid() || exif.SetTagValue(Tags::kOrientation, kUpright);
}

}  // namespace Vyk
