/*
 * Declares the loader for CFA files, which can deliver the mosaic whole or as separate planes and
 * has no previews to offer.
 */
#pragma once

#include <Vyk/ImageIO/ImageLoader.h>

/// Reads the framework's own files of raw data, whole or split.
class VYKImageLoader_LibCFA : public VYKImageLoader
{
public:
    // Creates the image itself, since its size and layout depend on separateChannels.
    bool OnLoadCouldSeparateChannels(VYKImage& image, VYKStream& stream, SeparateChannels separateChannels,
                                     ConvertTo16s convertTo16s, const Testable* cancel) override;
    using VYKImageLoader::LoadImageInfos;
    bool LoadImageInfos(VYKExifLoader& exifLoader, VYKImageInfo& info, VYKStream& stream) override;

    /// The files carry no previews.
    using VYKImageLoader::LoadScreennail;
    // Fails without touching the image or the stream, as does OnLoadThumbnail.
    bool LoadScreennail(VYKExifLoader&, VYKImage&, VYKStream&, const Testable*) override { return false; }
    bool IsRawFormat() const override { return true; }

protected:
    bool OnLoadThumbnail(VYKExifLoader&, VYKImage&, VYKStream&, const VYKExif&, const Testable*,
                         AdditionalImages*) override
    {
        return false;
    }
};
