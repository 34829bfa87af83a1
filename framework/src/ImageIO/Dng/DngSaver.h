#pragma once

#include <Vyk/ImageIO/ImageSaver.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>

#include "ImageIO/Dng/PreviewColorSpace.h"

#include <optional>

class VYKTileImage;

/// The colours of the small images in a file.
struct DngPreviewColors
{
    Vyk::PreviewColorSpace preview;
    Vyk::PreviewColorSpace thumbnail;
};

class VYKImageSaver_DNG : public VYKImageSaver
{
public:
    using VYKImageSaver::Save;

    /// Fails: one image is not enough for a DNG file.
    bool Save(const VYKImage&, VYKStream&, const unsigned int&) override { return false; }

    /// Writes an RGB image as linear raw data, with metadata that VYKExifSaver_DNG has prepared from the
    /// source.
    static bool SaveAsDNG(const VYKExif& source, const VYKExif& exif, ExifSave exifSave,
                          const VYKTileImage& image, const VYKTileImage& preview,
                          const VYKTileImage& thumbnail, const std::optional<DngPreviewColors>& colors,
                          VYKStream& stream);
};

/// The exported function, for previews whose colours are known.
bool VYKImage_SaveAs_Dng(const VYKExif& exif, std::int16_t whiteLevel, const VYKTileImage* image,
                         const VYKTileImage* preview, const VYKTileImage* thumbnail,
                         const std::optional<DngPreviewColors>& colors, VYKStream* stream,
                         unsigned int flags);
