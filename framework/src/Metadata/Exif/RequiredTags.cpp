/*
 * Gives an EXIF store the tags it lacks. The first tag that cannot be set ends the chain of &&,
 * and those added before it stay.
 */
#include "Metadata/Exif/RequiredTags.h"

#include <Vyk/Metadata/Exif/ExifStore.h>

namespace
{

bool AddMissing(VYKExif& exif, int tag, const std::vector<signed char>& bytes)
{
    const VYKPropertyID path = Vyk::kExifDirectory + tag;
    return exif.HasTag(path) || exif.SetRawTagValue(path, kPropertyTypeUndefined, bytes);
}

}  // namespace

bool AddRequiredExifTags(VYKExif& exif)
{
    // Bare digits without a closing zero: 0232 stands for 2.32.
    return AddMissing(exif, 36864, {'0', '2', '3', '2'}) &&  // its version
           AddMissing(exif, 40960, {'0', '1', '0', '0'});    // that of another standard
}

bool AddRequiredJpegExifTags(VYKExif& exif)
{
    return AddRequiredExifTags(exif) &&
           AddMissing(exif, 37121, {1, 2, 3, 0});  // luminance and two colour differences
}
