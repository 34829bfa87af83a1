#pragma once

#include <Vyk/ImageIO/ImageLoader.h>

/// Reads Panasonic's files.
class VYKImageLoader_RW2 : public VYKImageLoader
{
public:
    bool OnLoadNativeChannels(VYKImage& image, VYKStream& stream, const VYKExif& exif,
                              ConvertTo16s convertTo16s, const Testable* cancel) override;
    using VYKImageLoader::LoadImageInfos;
    bool LoadImageInfos(VYKExifLoader& exifLoader, VYKImageInfo& info, VYKStream& stream) override;
    using VYKImageLoader::LoadScreennail;
    bool LoadScreennail(VYKExifLoader& exifLoader, VYKImage& image, VYKStream& stream,
                        const Testable* cancel) override;
    bool IsRawFormat() const override { return true; }

protected:
    bool OnLoadThumbnail(VYKExifLoader& exifLoader, VYKImage& image, VYKStream& stream, const VYKExif& exif,
                         const Testable* cancel, AdditionalImages* additionalImages) override;
};

/// Reads the files of the cameras that Leica has from Panasonic.
class VYKImageLoader_RWL : public VYKImageLoader_RW2
{
};

/// How the black level of a DC-GH5S must be corrected at high sensitivities: 0 for samples of 12 bits, 1 for
/// others, and 2 for other cameras and when the maker note does not tell.
int GetGH5SOffsetCase(const VYKExif& exif);
