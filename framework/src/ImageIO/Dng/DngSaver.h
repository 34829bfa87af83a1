#pragma once

#include <Vyk/ImageIO/ImageSaver.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>

class VYKTileImage;

class VYKImageSaver_DNG : public VYKImageSaver
{
public:
    using VYKImageSaver::Save;

    /// Fails: one image is not enough for a DNG file.
    bool Save(const VYKImage&, VYKStream&, const unsigned int&) override { return false; }

    /// Writes an RGB image as linear raw data, with metadata that VYKExifSaver_DNG has prepared.
    static bool SaveAsDNG(const VYKExif& exif, ExifSave exifSave, const VYKTileImage& image,
                          const VYKTileImage& preview, const VYKTileImage& thumbnail, VYKStream& stream);
};
