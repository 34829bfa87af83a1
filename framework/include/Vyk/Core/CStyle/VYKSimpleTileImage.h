#pragma once

#include <Vyk/Core/CStyle/VYKTileImage.h>

#include <climits>

/// A tiled image that owns its pixels.
class VYK_API VYKSimpleTileImage : public VYKTileImage
{
public:
    /// No image is wider or higher. Regions, which every copy goes through, count 256ths of a pixel in an
    /// int.
    static constexpr int kLongestSide = INT_MAX / 256;

    VYKSimpleTileImage(const Vyk::Size& size, Vyk::SampleType type, Vyk::SampleLayout layout, int tileSize,
                       OnTileCreation onTileCreation);
    ~VYKSimpleTileImage() override;

    // The factories answer null for samples and sizes that tiled images cannot hold, and for tiles without
    // pixels. The caller owns the image.

    static VYKTileImage* CreateTileImage(const Vyk::Size& size, Vyk::SampleType type,
                                         Vyk::SampleLayout layout, int tileSize,
                                         OnTileCreation onTileCreation);
    static VYKTileImage* CreateTileImage(int width, int height, Vyk::SampleType type,
                                         Vyk::SampleLayout layout, int tileSize,
                                         OnTileCreation onTileCreation);

    /// Copies the pixels of the image.
    static VYKTileImage* CreateTileImage(const ImageTools* tools, const VYKImage& image, int tileSize);

    /// Fills a new image tile by tile, on the calling thread. Throws std::runtime_error when a tile fails.
    std::unique_ptr<VYKTileImage> TransformedImage_throws(
        Vyk::SampleType type, Vyk::SampleLayout layout,
        const std::function<void(const VYKImage&, VYKImage&)>& function) const;

private:
    bool OperationOnCreation(std::uint32_t tile,
                             const std::shared_ptr<LockedTile>& lockedTile) const override;

    const OnTileCreation onTileCreation_;
};
