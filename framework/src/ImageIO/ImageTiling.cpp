/*
 * Copies loaded images into tiles and joins them with their metadata and colour space to the image
 * that a host receives. CreateTiledCopy does this for one image. Its result becomes either the
 * main TileImage or an additional image within it. Steps that fail put a code into the optional
 * status and return something empty, which the callers pass on. The progress block is asked for
 * cancellation between rows of tiles.
 */
#include "ImageIO/ImageTiling.h"

#include <Vyk/Color/Profiles/ColorSpace.h>
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/CStyle/VYKSimpleTileImage.h>
#include <Vyk/Core/Regions/Region.h>
#include <Vyk/Foundation/Threads/ProgressBlock.h>
#include <Vyk/Metadata/Exif/Exif.h>

namespace Vyk
{

namespace
{

// Owns the parts until a TileImage takes them over. An early return frees the tiles, and a null
// tiles pointer is the sign of failure.
struct TiledCopy
{
    std::unique_ptr<VYKTileImage> tiles;
    std::shared_ptr<const Exif> exif;
    SharedPtr<const ColorSpace> colorSpace;
};

void SetStatus(ImageStatus* status, const ProgressBlock& block, ImageStatusCode code, const char* text)
{
    // Without a status nothing is logged either, as the same call does both.
    if (status) *status = block.NewStatusAndLog(code, text);
}

/// One row of tiles after the other, so that it can be cancelled.
bool CopyPixels(const VYKImage& image, VYKTileImage& tiles, const ProgressBlock& block)
{
    for (int y = 0; y < tiles.Height(); y += tiles.TileSize())
    {
        // The last row is cut to the image: a height of 600 with tiles of 256 gives rows at 0, 256
        // and 512, the last one 88 high.
        const Rect rows = Rect(0, y, tiles.Width(), tiles.TileSize()).GetIntersection(tiles.Bounds());
        if (block.TestCancel() || !tiles.PasteSubImage(nullptr, rows, image)) return false;
    }
    return true;
}

/// Empty when it fails.
TiledCopy CreateTiledCopy(VYKImage& image, int tileSize, ImageStatus* status, const ProgressBlock& block)
{
    if (!VYKTileImage::IsValidSampleFormats(image.GetSampleType(), image.GetSampleLayout()))
    {
        SetStatus(status, block, ImageStatusCode::LoadImageError,
                  "Images with such channels are not supported");
        return {};
    }
    TiledCopy copy;
    copy.exif = std::make_shared<const Exif>(image.GetExif());
    // Only after the metadata was copied above, because the image gives it up here.
    image.UnsetExifPointer(false);
    copy.colorSpace = SharedPtr(copy.exif->GetICCProfileCopy());
    if (!copy.colorSpace)
    {
        SetStatus(status, block, ImageStatusCode::InternalError, "Cannot create color space");
        return {};
    }
    // The tiles may start uninitialized, since CopyPixels covers the whole area before they are
    // handed out. If it stops early, they are thrown away.
    copy.tiles.reset(VYKSimpleTileImage::CreateTileImage(image.GetSize(), image.GetSampleType(),
                                                         image.GetSampleLayout(), tileSize,
                                                         VYKTileImage::LeaveUninitialized));
    if (copy.tiles && CopyPixels(image, *copy.tiles, block)) return copy;
    // CopyPixels returns false for a cancel as well as for a failure. Asking again tells which
    // status fits.
    if (block.TestCancel())
        SetStatus(status, block, ImageStatusCode::LoadCancelled, "Image load cancelled");
    else
        SetStatus(status, block, ImageStatusCode::InternalError, "Cannot create tile image");
    return {};
}

bool AddAdditionalImage(TileImage& mainImage, VYKImageLocal* image, ImageStatus* status,
                        const ProgressBlock& block)
{
    const auto fail = [&](const char* text) {
        SetStatus(status, block, ImageStatusCode::LoadImageError, text);
        return false;
    };
    if (!image) return fail("Error reading additional VYKTileImage");
    TiledCopy copy = CreateTiledCopy(*image, kDefaultTileSize, status, block);
    // CreateTiledCopy has set the status already; calling fail here would replace its more precise
    // code.
    if (!copy.tiles) return false;
    if (!mainImage.AddAdditionalImage(copy.tiles.get(), copy.exif, Ref(copy.colorSpace.Get())))
        return fail("Error adding additional VYKTileImage");
    // The main image owns the tiles once the call above has succeeded. Without the release they
    // would be deleted twice. When the call fails, the copy still owns and deletes them.
    copy.tiles.release();
    return true;
}

}  // namespace

SharedPtr<TileImage> CreateTileImage(VYKImage& image, int tileSize, ImageStatus* status,
                                     const ProgressBlock& block)
{
    TiledCopy copy = CreateTiledCopy(image, tileSize, status, block);
    if (!copy.tiles) return nullptr;
    // The release hands the tiles over to the new image.
    SharedPtr tileImage(new TileImage(copy.exif, *copy.colorSpace, copy.tiles.release()));
    tileImage->Validate();
    return tileImage;
}

Image* CreateTilesForMainAndAdditionalImages(const std::shared_ptr<VYKImageLocal>& mainImage,
                                             const std::string& path,
                                             const VYKAdditionalImages& additionalImages, ImageStatus* status,
                                             ProgressBlock& block)
{
    if (status && status->code != ImageStatusCode::NoError) return nullptr;
    if (!mainImage)
    {
        SetStatus(status, block, ImageStatusCode::LoadImageError, "Error input VYKTileImage pointer is null");
        return nullptr;
    }
    const DebugVarBlock_T variables(block, "path", path);
    SharedPtr<TileImage> image = CreateTileImage(*mainImage, kDefaultTileSize, status, block);
    if (!image) return nullptr;
    for (std::size_t i = 0; i < additionalImages.size(); ++i)
    {
        const DebugVarBlock_T index(block, "i", i);
        // One additional image that fails makes the whole result null. The main image is then
        // freed by its SharedPtr.
        if (!AddAdditionalImage(*image, additionalImages[i].get(), status, block)) return nullptr;
    }
    block.Complete();
    // Gives up the reference without dropping it, so the image outlives the SharedPtr.
    return image.Detach();
}

}  // namespace Vyk
