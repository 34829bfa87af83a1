#pragma once

#include <Vyk/Core/AdditionalMetadata.h>
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Image.h>

#include <cstddef>
#include <vector>

class VYKTileImage;

namespace Vyk
{

class Region;

/// The side of the tiles of loaded images.
inline constexpr int kDefaultTileSize = 1024;

/// A tiled image that belongs to another one of the same size.
struct VYK_API AdditionalVYKTileImage
{
    AdditionalVYKTileImage(VYKTileImage* image, const AdditionalMetadata& metadata);
    AdditionalVYKTileImage(VYKTileImage* image, const std::shared_ptr<const Exif>& exif,
                           const Ref<const ColorSpace>& colorSpace);
    ~AdditionalVYKTileImage();

    std::unique_ptr<VYKTileImage> image;
    AdditionalMetadata metadata;
};

/// The same in memory.
struct VYK_API AdditionalVYKImageLocal
{
    explicit AdditionalVYKImageLocal(const AdditionalMetadata& metadata);
    AdditionalVYKImageLocal(const std::shared_ptr<const Exif>& exif, const Ref<const ColorSpace>& colorSpace);

    VYKImageLocal image;
    AdditionalMetadata metadata;
};

/// An image with pixels, in tiles. Further images of the same size may belong to it; it keeps them in step
/// when it is copied or validated.
class VYK_API TileImage : public Image
{
public:
    /// Whether the tiled images are deleted together with this object.
    enum class OwnsTileImage : std::int32_t
    {
        Yes = 0,
        No = 1,
    };

    // The constructors throw std::runtime_error without a tiled image or for samples that it cannot hold.
    // They take over the tiled image unless told otherwise.

    TileImage(int width, int height, Vyk::SampleType type, Vyk::SampleLayout layout, int tileSize = 128);
    TileImage(const Vyk::Size& size, Vyk::SampleType type, Vyk::SampleLayout layout, int tileSize);
    explicit TileImage(VYKTileImage* image, OwnsTileImage owns = OwnsTileImage::Yes);
    TileImage(const std::shared_ptr<const Exif>& exif, const ColorSpace& colorSpace, VYKTileImage* image);
    TileImage(const std::shared_ptr<const Metadata::Metadata>& metadata, const ColorSpace& colorSpace,
              VYKTileImage* image);

    std::uint32_t Width() const override;
    std::uint32_t Height() const override;
    Vyk::SampleType GetSampleType() const override;
    Vyk::SampleLayout GetSampleLayout() const override;
    VYKImageInfo GetVYKImageInfo() const override;

    VYKTileImage* GetVYKTileImage() { return image_.get(); }
    const VYKTileImage* GetVYKTileImage() const { return image_.get(); }

    /// Takes over the additional image, unless its size is another one: then the answer is false.
    bool AddAdditionalImage(VYKTileImage* image, const std::shared_ptr<const Exif>& exif,
                            const Ref<const ColorSpace>& colorSpace);
    bool AddAdditionalImage(VYKTileImage* image, const AdditionalMetadata& metadata);

    int GetNumAdditionalImages() const { return static_cast<int>(additionalImages_.size()); }
    bool HasAdditionalImages() const { return !additionalImages_.empty(); }

    // Identifiers count from 0. Null for an unknown one; GetAdditionalMetadata throws std::out_of_range.

    AdditionalVYKTileImage* GetAdditionalImage(int imageId);
    const AdditionalVYKTileImage* GetAdditionalImage(int imageId) const;
    VYKTileImage* GetAdditionalVYKTileImage(int imageId);
    const VYKTileImage* GetAdditionalVYKTileImage(int imageId) const;
    const AdditionalMetadata& GetAdditionalMetadata(int imageId) const;
    std::vector<AdditionalMetadata> GetAdditionalMetadata() const;

    // The parts of the main image that were marked as computed, and the others.

    void GetValidPatch(Region& out) const;
    void GetValidPatch(Region& out, const Region& within) const;
    void GetInvalidPatch(Region& out) const;
    void GetInvalidPatch(Region& out, const Region& within) const;

    // Mark parts of all images as computed.

    void Validate(const Rect& rect);
    void Validate(const Region& region);
    void Validate();

    // Mark parts of the main image as outdated.

    void Invalidate(const Region& region);
    void Invalidate();

    /// Drops the pixels of all images; nobody may use them meanwhile.
    void Purge();

    /// A number that grows with each Validate that touches the area; -1 when there was none.
    int GetLatestUpdateForRegion(const Rect& rect) const;
    int GetLatestUpdateForRegion(const Region& region) const;

    /// Creates the output with all pixels, converted into the type and layout.
    bool CopyToNewVYKImage(VYKImage& out, Vyk::SampleType type, Vyk::SampleLayout layout) const;
    bool CopyToNewVYKImage(VYKImage& out, Vyk::SampleType type, Vyk::SampleLayout layout, int imageId) const;

    /// Copies all pixels, converted, into a buffer for each plane. The stride counts bytes from one row to
    /// the next.
    bool CopyPixelsIntoBuffers(std::vector<void*>& buffers, std::size_t stride, Vyk::SampleType type,
                               Vyk::SampleLayout layout) const;
    bool CopyAdditionalPixelsIntoBuffers(std::vector<void*>& buffers, std::size_t stride,
                                         Vyk::SampleType type, Vyk::SampleLayout layout, int imageId) const;

    /// Copies what is valid of another tile image, its additional images too, and marks it valid here.
    bool Copy(const Image& source);
    bool Copy(const Image& source, const Region& region);
    bool Copy(const Image& source, const Region& region, const Point2D_T<int>& offset);

protected:
    ~TileImage() override;

private:
    std::uint32_t GetAverageColorInRect(const Rect& rect, ColorCMYK& color) const override;
    std::uint32_t GetAverageColorInRect(const Rect& rect, Color& color) const override;
    bool GetAverageHueInRect(const Rect& rect, float& hue) const override;
    std::optional<float> GetAverageGrayLevelInRect(const Rect& rect) const override;
    std::optional<Point2D_T<float>> GetPositionFromGrayLevel(float grayLevel, Point2D_T<float> point,
                                                             float tolerance) const override;
    std::optional<Point2D_T<float>> GetPositionFromHueValue(float hue, Point2D_T<float> point,
                                                            float tolerance) const override;

    /// Logs an unknown identifier.
    bool CheckImageId(int imageId, const std::string& caller, const char* collection) const;

    std::unique_ptr<VYKTileImage> image_;
    std::vector<std::unique_ptr<AdditionalVYKTileImage>> additionalImages_;
    OwnsTileImage owns_;
};

}  // namespace Vyk
