#pragma once

#include <Vyk/ImageIO/ImageSaver.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>

/// Writes images of any layout with their metadata. Alpha is marked as such.
class VYKImageSaver_LibTiff : public VYKImageSaver
{
public:
    /// The flags tell whether metadata (1) and colour profile (16384) are written.
    using VYKImageSaver::Save;
    bool Save(const VYKImage& image, VYKStream& stream, const unsigned int& flags) override;

    static bool SaveAsTiff(const VYKImage& image, VYKStream& stream, ExifSave exifSave,
                           ColorProfileSave colorProfileSave, TiffCompression compression,
                           TiffSampleFormatPolicy policy, TiffBits bits, ThumbnailSave thumbnailSave);

    /// Writes an edited image and its original, which is never compressed. The metadata of the edited image
    /// must hold the settings that lead from one to the other.
    static bool SaveAsNondestructiveTiff(const VYKImage& edited, const VYKImage& original, VYKStream& stream,
                                         ExifSave exifSave, ColorProfileSave colorProfileSave,
                                         TiffCompression compression, TiffSampleFormatPolicy policy,
                                         TiffBits bits);
};
