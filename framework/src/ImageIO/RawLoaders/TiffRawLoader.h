#pragma once

#include <Vyk/ImageIO/ImageLoader.h>
#include <Vyk/Metadata/Exif/PropertyId.h>

#include <optional>

namespace Vyk
{

/// What the loaders of raw files share whose structure is that of TIFF: the directories of the images.
class TiffRawLoader : public VYKImageLoader
{
public:
    using VYKImageLoader::LoadImageInfos;
    bool LoadImageInfos(VYKExifLoader& exifLoader, VYKImageInfo& info, VYKStream& stream) override;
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
