/*
 * Declares a loader that takes pixels and size from the listed files, and answers both preview
 * requests with false without touching the stream.
 */
#pragma once

#include <Vyk/ImageIO/ImageLoader.h>

/// Reads the framework's own descriptions of mosaics that lie in other files.
class VYKImageLoader_VykBayer : public VYKImageLoader
{
public:
    // additionalImages may be null only if the description lists no additional images; otherwise
    // the call fails.
    bool OnLoadWithAdditionalImages(VYKImage& image, VYKStream& stream, const VYKExif& exif,
                                    ConvertTo16s convertTo16s, const Testable* cancel,
                                    AdditionalImages* additionalImages) override;
    using VYKImageLoader::LoadImageInfos;
    bool LoadImageInfos(VYKExifLoader& exifLoader, VYKImageInfo& info, VYKStream& stream) override;

    /// There are no previews.
    using VYKImageLoader::LoadScreennail;
    bool LoadScreennail(VYKExifLoader&, VYKImage&, VYKStream&, const Testable*) override { return false; }
    bool IsRawFormat() const override { return true; }

protected:
    bool OnLoadThumbnail(VYKExifLoader&, VYKImage&, VYKStream&, const VYKExif&, const Testable*,
                         AdditionalImages*) override
    {
        return false;
    }
};
