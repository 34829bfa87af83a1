#pragma once

#include "Metadata/Jpeg/JpegMetadataWriter.h"
#include "Metadata/Loaders/ExifSaver.h"

#include <vector>

class VYKExifSaver_LibJpeg : public VYKExifSaver
{
public:
    /// Splits the metadata into the EXIF block and what goes into segments of its own. Without bytes there is
    /// no thumbnail.
    static bool PrepareForOutput(const VYKExif& source, ExifSave exifSave, ColorProfileSave colorProfileSave,
                                 JpegAutoRotation rotation, const std::vector<signed char>& thumbnail,
                                 VYKExif& output, BinaryBuffers& buffers);

    /// Finds the profile to embed, and describes it in the output. Images in sRGB need none.
    static bool PrepareColorProfileForSave(ColorProfileSave colorProfileSave, const VYKExif& source,
                                           std::vector<signed char>& profile, VYKExif& output);
};
