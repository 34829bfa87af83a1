#pragma once

#include "ImageIO/RawLoaders/TiffRawLoader.h"

namespace Vyk
{

/// What the loaders of raw files share. The files carry no previews unless a format overrides that.
class RawLoader : public VYKImageLoader
{
public:
    bool LoadScreennail(VYKExifLoader&, VYKImage&, VYKStream&, const Testable*) override { return false; }
    bool IsRawFormat() const override { return true; }

protected:
    bool OnLoadThumbnail(VYKExifLoader&, VYKImage&, VYKStream&, const VYKExif&, const Testable*,
                         AdditionalImages*) override
    {
        return false;
    }
};

}  // namespace Vyk

/// Reads Sony's files.
class VYKImageLoader_ARW : public Vyk::RawLoader
{
    bool OnLoadNativeChannels(VYKImage& image, VYKStream& stream, const VYKExif& exif,
                              ConvertTo16s convertTo16s, const Testable* cancel) override;
    bool LoadImageInfos(VYKExifLoader& exifLoader, VYKImageInfo& info, VYKStream& stream) override;
    bool LoadScreennail(VYKExifLoader& exifLoader, VYKImage& image, VYKStream& stream,
                        const Testable* cancel) override;
    bool OnLoadThumbnail(VYKExifLoader& exifLoader, VYKImage& image, VYKStream& stream, const VYKExif& exif,
                         const Testable* cancel, AdditionalImages* additionalImages) override;
};

/// Reads the files of Canon's cameras that are built like TIFF. Some hold a second mosaic.
class VYKImageLoader_CR2 : public Vyk::RawLoader
{
    bool OnLoadWithAdditionalImages(VYKImage& image, VYKStream& stream, const VYKExif& exif,
                                    ConvertTo16s convertTo16s, const Testable* cancel,
                                    AdditionalImages* additionalImages) override;
    bool LoadImageInfos(VYKExifLoader& exifLoader, VYKImageInfo& info, VYKStream& stream) override;
    bool LoadScreennail(VYKExifLoader& exifLoader, VYKImage& image, VYKStream& stream,
                        const Testable* cancel) override;
    bool OnLoadThumbnail(VYKExifLoader& exifLoader, VYKImage& image, VYKStream& stream, const VYKExif& exif,
                         const Testable* cancel, AdditionalImages* additionalImages) override;
};

/// Reads the files of Canon's newer cameras.
class VYKImageLoader_CR3 : public Vyk::RawLoader
{
public:
    bool OnLoadNativeChannels(VYKImage& image, VYKStream& stream, const VYKExif& exif,
                              ConvertTo16s convertTo16s, const Testable* cancel) override;
    bool LoadImageInfos(VYKExifLoader& exifLoader, VYKImageInfo& info, VYKStream& stream) override;
    bool LoadScreennail(VYKExifLoader& exifLoader, VYKImage& image, VYKStream& stream,
                        const Testable* cancel) override;

protected:
    bool OnLoadThumbnail(VYKExifLoader& exifLoader, VYKImage& image, VYKStream& stream, const VYKExif& exif,
                         const Testable* cancel, AdditionalImages* additionalImages) override;
};

/// Reads the older files of Canon's cameras.
class VYKImageLoader_CRW : public Vyk::RawLoader
{
    bool OnLoadNativeChannels(VYKImage& image, VYKStream& stream, const VYKExif& exif,
                              ConvertTo16s convertTo16s, const Testable* cancel) override;
    bool LoadImageInfos(VYKExifLoader& exifLoader, VYKImageInfo& info, VYKStream& stream) override;
    bool LoadScreennail(VYKExifLoader& exifLoader, VYKImage& image, VYKStream& stream,
                        const Testable* cancel) override;

    /// The larger preview when the small one is damaged.
    bool OnLoadThumbnail(VYKExifLoader& exifLoader, VYKImage& image, VYKStream& stream, const VYKExif& exif,
                         const Testable* cancel, AdditionalImages* additionalImages) override;
};

/// Reads Minolta's files, which carry no preview in screen size.
class VYKImageLoader_MRW : public Vyk::RawLoader
{
    bool OnLoadNativeChannels(VYKImage& image, VYKStream& stream, const VYKExif& exif,
                              ConvertTo16s convertTo16s, const Testable* cancel) override;
    bool LoadImageInfos(VYKExifLoader& exifLoader, VYKImageInfo& info, VYKStream& stream) override;
    bool OnLoadThumbnail(VYKExifLoader& exifLoader, VYKImage& image, VYKStream& stream, const VYKExif& exif,
                         const Testable* cancel, AdditionalImages* additionalImages) override;
    LoadMakernote LoadMakernoteForThumbnail() const override;
};

/// Reads Fujifilm's files, whose mosaics LibRaw decodes.
class VYKImageLoader_RAF : public Vyk::RawLoader
{
    bool OnLoadNativeChannels(VYKImage& image, VYKStream& stream, const VYKExif& exif,
                              ConvertTo16s convertTo16s, const Testable* cancel) override;
    bool LoadImageInfos(VYKExifLoader& exifLoader, VYKImageInfo& info, VYKStream& stream) override;

    /// The JPEG image of the file.
    bool LoadScreennail(VYKExifLoader& exifLoader, VYKImage& image, VYKStream& stream,
                        const Testable* cancel) override;

    /// The thumbnail of that image.
    bool OnLoadThumbnail(VYKExifLoader& exifLoader, VYKImage& image, VYKStream& stream, const VYKExif& exif,
                         const Testable* cancel, AdditionalImages* additionalImages) override;
};

/// Reads Panasonic's files.
class VYKImageLoader_RW2 : public Vyk::RawLoader
{
    bool OnLoadNativeChannels(VYKImage& image, VYKStream& stream, const VYKExif& exif,
                              ConvertTo16s convertTo16s, const Testable* cancel) override;
    bool LoadImageInfos(VYKExifLoader& exifLoader, VYKImageInfo& info, VYKStream& stream) override;
    bool LoadScreennail(VYKExifLoader& exifLoader, VYKImage& image, VYKStream& stream,
                        const Testable* cancel) override;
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

/// Reads Samsung's files.
class VYKImageLoader_SRW : public Vyk::RawLoader
{
    bool OnLoadNativeChannels(VYKImage& image, VYKStream& stream, const VYKExif& exif,
                              ConvertTo16s convertTo16s, const Testable* cancel) override;
    bool LoadImageInfos(VYKExifLoader& exifLoader, VYKImageInfo& info, VYKStream& stream) override;
    bool LoadScreennail(VYKExifLoader& exifLoader, VYKImage& image, VYKStream& stream,
                        const Testable* cancel) override;
    bool OnLoadThumbnail(VYKExifLoader& exifLoader, VYKImage& image, VYKStream& stream, const VYKExif& exif,
                         const Testable* cancel, AdditionalImages* additionalImages) override;
};

/// Reads the framework's own files of raw data, whole or split.
class VYKImageLoader_LibCFA : public Vyk::RawLoader
{
    bool OnLoadCouldSeparateChannels(VYKImage& image, VYKStream& stream, SeparateChannels separateChannels,
                                     ConvertTo16s convertTo16s, const Testable* cancel) override;
    bool LoadImageInfos(VYKExifLoader& exifLoader, VYKImageInfo& info, VYKStream& stream) override;
};

/// Reads the framework's own descriptions of mosaics that lie in other files.
class VYKImageLoader_VykBayer : public Vyk::RawLoader
{
    bool OnLoadWithAdditionalImages(VYKImage& image, VYKStream& stream, const VYKExif& exif,
                                    ConvertTo16s convertTo16s, const Testable* cancel,
                                    AdditionalImages* additionalImages) override;
    bool LoadImageInfos(VYKExifLoader& exifLoader, VYKImageInfo& info, VYKStream& stream) override;
};

/// Reads Nikon's files.
class VYKImageLoader_NEF : public Vyk::TiffRawLoader
{
public:
    VYKImageLoader_NEF() : TiffRawLoader({0}, {0, 330, 0}) {}

    bool OnLoadNativeChannels(VYKImage& image, VYKStream& stream, const VYKExif& exif,
                              ConvertTo16s convertTo16s, const Testable* cancel) override;
};

/// Reads the files of Nikon's compact cameras.
class VYKImageLoader_NRW : public Vyk::TiffRawLoader
{
public:
    VYKImageLoader_NRW() : TiffRawLoader({0}, {0, 330, 0}) {}

    bool OnLoadNativeChannels(VYKImage& image, VYKStream& stream, const VYKExif& exif,
                              ConvertTo16s convertTo16s, const Testable* cancel) override;
};

/// Reads Pentax' files.
class VYKImageLoader_PEF : public Vyk::TiffRawLoader
{
public:
    VYKImageLoader_PEF() : TiffRawLoader({1}, {2}, Vyk::kMainDirectory) {}

    bool OnLoadNativeChannels(VYKImage& image, VYKStream& stream, const VYKExif& exif,
                              ConvertTo16s convertTo16s, const Testable* cancel) override;
};

/// Reads the files of three cameras of Hasselblad.
class VYKImageLoader_3FR : public Vyk::TiffRawLoader
{
public:
    VYKImageLoader_3FR() : TiffRawLoader({0}, {0}) {}

    bool OnLoadNativeChannels(VYKImage& image, VYKStream& stream, const VYKExif& exif,
                              ConvertTo16s convertTo16s, const Testable* cancel) override;

protected:
    /// The screennail for files without a thumbnail.
    bool OnLoadThumbnail(VYKExifLoader& exifLoader, VYKImage& image, VYKStream& stream, const VYKExif& exif,
                         const Testable* cancel, AdditionalImages* additionalImages) override;
};

/// Reads the files of the first professional Canon cameras, which look like TIFF images and carry no preview
/// in screen size.
class VYKImageLoader_TifRaw : public Vyk::TiffRawLoader
{
public:
    VYKImageLoader_TifRaw() : TiffRawLoader({0}, {0}) {}

    bool OnLoadNativeChannels(VYKImage& image, VYKStream& stream, const VYKExif& exif,
                              ConvertTo16s convertTo16s, const Testable* cancel) override;
    bool LoadImageInfos(VYKExifLoader& exifLoader, VYKImageInfo& info, VYKStream& stream) override;
    bool LoadScreennail(VYKExifLoader&, VYKImage&, VYKStream&, const Testable*) override { return false; }
};
