#pragma once

#include <Vyk/ImageIO/ImageLoader.h>
#include <Vyk/Metadata/Exif/PropertyId.h>

#include <optional>

namespace Vyk
{

/// Describes the mosaic that lies in the given directory, or in that of the main image. False, with a logged
/// error, for a file of an unknown camera.
bool LoadTiffMosaicInfo(VYKExifLoader& exifLoader, VYKStream& stream,
                        const std::optional<VYKPropertyID>& mosaic, VYKImageInfo& info);

/// What the loaders of raw files share whose structure is that of TIFF: the directories of the images.
class TiffRawLoader : public VYKImageLoader
{
public:
    using VYKImageLoader::LoadImageInfos;
    bool LoadImageInfos(VYKExifLoader& exifLoader, VYKImageInfo& info, VYKStream& stream) override
    {
        return LoadTiffMosaicInfo(exifLoader, stream, mosaic_, info);
    }
    using VYKImageLoader::LoadScreennail;
    bool LoadScreennail(VYKExifLoader& exifLoader, VYKImage& image, VYKStream& stream,
                        const Testable* cancel) override;
    bool IsRawFormat() const override { return true; }

protected:
    /// The mosaic lies in the given directory, or in that of the main image.
    TiffRawLoader(const VYKPropertyID& thumbnail, const VYKPropertyID& screennail,
                  const std::optional<VYKPropertyID>& mosaic = std::nullopt)
        : thumbnail_(thumbnail), screennail_(screennail), mosaic_(mosaic)
    {
    }

    bool OnLoadThumbnail(VYKExifLoader& exifLoader, VYKImage& image, VYKStream& stream, const VYKExif& exif,
                         const Testable* cancel, AdditionalImages* additionalImages) override;

    /// Empty, with a logged error, when there is no mosaic.
    std::optional<VYKPropertyID> FindMosaic(const VYKExif& exif) const;

private:
    VYKPropertyID thumbnail_;
    VYKPropertyID screennail_;
    std::optional<VYKPropertyID> mosaic_;
};

}  // namespace Vyk
