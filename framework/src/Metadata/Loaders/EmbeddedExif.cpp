/*
 * Reads the metadata of a JPEG held in memory into exif and accepts it only if it names the
 * expected camera body. The maker note is left unparsed.
 */
#include <Vyk/Metadata/Loaders/ExifLoader.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Loaders/JpegExifLoader.h"

bool LoadEmbeddedExifFromTag(VYKExif& exif, const std::vector<signed char>& jpeg, BodyType body)
{
    if (jpeg.empty()) return Vyk::FailFmt("{}::{} : embedded jpeg Exif data is empty.", __func__, __LINE__);
    VYKStreamBuffer stream(jpeg.data(), jpeg.size());
    VYKExifLoader_LibJpeg loader;
    BodyType found = UnknownOrUndefined;
    bool hasMakerNote = false;
    if (!loader.LoadBasicExif(exif, stream, LoadMakernote::No, found, nullptr, nullptr, hasMakerNote))
        return Vyk::FailFmt("{}::{} : Failed to load the Exif.", __func__, __LINE__);
    // The comparison comes after loading, so on a mismatch exif already holds the tags that were
    // read; callers must heed the result.
    if (found == body) return true;
    return Vyk::FailFmt("{}::{} : Failed to match body type for embedded Exif. {} != {}", __func__, __LINE__,
                        found, body);
}
