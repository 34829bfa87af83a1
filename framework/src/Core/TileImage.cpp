/*
 * Joins a main tile image with a list of additional ones of the same size, each with its own
 * metadata. The main image alone answers questions about size, pixel type, validity and updates.
 * Validate and Purge also reach the additional images, while Invalidate stays with the main one. A
 * single flag, owns_, decides at destruction whether all these images are deleted or left to their
 * owner. Access to an additional image by number goes through CheckImageId.
 */
#include <Vyk/Color/Profiles/ColorSpace.h>
#include <Vyk/Core/CStyle/VYKSimpleTileImage.h>
#include <Vyk/Core/Regions/Region.h>
#include <Vyk/Core/TileImage.h>

#include "Foundation/Errors/Checks.h"

#include <stdexcept>

namespace Vyk
{

AdditionalVYKTileImage::AdditionalVYKTileImage(VYKTileImage* image, const AdditionalMetadata& metadata)
    : image(image), metadata(metadata)
{
}

AdditionalVYKTileImage::AdditionalVYKTileImage(VYKTileImage* image, const std::shared_ptr<const Exif>& exif,
                                               const Ref<const ColorSpace>& colorSpace)
    : AdditionalVYKTileImage(image, AdditionalMetadata(exif, colorSpace))
{
}

AdditionalVYKTileImage::~AdditionalVYKTileImage() = default;

AdditionalVYKImageLocal::AdditionalVYKImageLocal(const AdditionalMetadata& metadata) : metadata(metadata) {}

AdditionalVYKImageLocal::AdditionalVYKImageLocal(const std::shared_ptr<const Exif>& exif,
                                                 const Ref<const ColorSpace>& colorSpace)
    : metadata(exif, colorSpace)
{
}

TileImage::TileImage(int width, int height, Vyk::SampleType type, Vyk::SampleLayout layout, int tileSize)
    : TileImage(Vyk::Size(width, height), type, layout, tileSize)
{
}

// The pixels of the new image start uninitialized, so they have to be written before they are
// read.
TileImage::TileImage(const Vyk::Size& size, Vyk::SampleType type, Vyk::SampleLayout layout, int tileSize)
    : TileImage(
          VYKSimpleTileImage::CreateTileImage(size, type, layout, tileSize, VYKTileImage::LeaveUninitialized))
{
}

TileImage::TileImage(VYKTileImage* image, OwnsTileImage owns) : image_(image), owns_(owns)
{
    // The getters dereference image_ without a test of their own, so null has to be ruled out
    // here.
    VYK_PRECONDITION(image != nullptr);
}

// Always takes ownership of the image, as does the constructor with Metadata below; only the one
// with an OwnsTileImage argument leaves a choice.
TileImage::TileImage(const std::shared_ptr<const Exif>& exif, const ColorSpace& colorSpace,
                     VYKTileImage* image)
    : Image(exif, colorSpace), image_(image), owns_(OwnsTileImage::Yes)
{
    VYK_PRECONDITION(image != nullptr);
}

TileImage::TileImage(const std::shared_ptr<const Metadata::Metadata>& metadata, const ColorSpace& colorSpace,
                     VYKTileImage* image)
    : Image(metadata, colorSpace), image_(image), owns_(OwnsTileImage::Yes)
{
    VYK_PRECONDITION(image != nullptr);
}

// The smart pointers would delete their images once this body ends. When the images belong to
// someone else, each pointer has to let go first, including those of the additional images, which
// follow the same flag as the main one.
TileImage::~TileImage()
{
    if (owns_ == OwnsTileImage::Yes) return;
    image_.release();
    for (const auto& additional : additionalImages_)
        additional->image.release();
}

std::uint32_t TileImage::Width() const { return image_->Size().GetWidth(); }
std::uint32_t TileImage::Height() const { return image_->Size().GetHeight(); }
Vyk::SampleType TileImage::GetSampleType() const { return image_->GetSampleType(); }
Vyk::SampleLayout TileImage::GetSampleLayout() const { return image_->GetSampleLayout(); }

VYKImageInfo TileImage::GetVYKImageInfo() const
{
    return VYKImageInfo(image_->Size(), GetSampleType(), GetSampleLayout());
}

bool TileImage::AddAdditionalImage(VYKTileImage* image, const std::shared_ptr<const Exif>& exif,
                                   const Ref<const ColorSpace>& colorSpace)
{
    return AddAdditionalImage(image, AdditionalMetadata(exif, colorSpace));
}

// Takes the pointer over only on success. After a false return the list is unchanged and the image
// still belongs to the caller. Sample type and layout aren't compared, so they may differ from
// those of the main image.
bool TileImage::AddAdditionalImage(VYKTileImage* image, const AdditionalMetadata& metadata)
{
    if (!image) return FailFmt("{}:{} NULL additional image", VYK_FUNCTION, __LINE__);
    // Equal sizes let the other methods use one rectangle or region for all images, as Validate
    // does, or the main image's bounds for an additional image, as CopyToNewVYKImage does.
    if (image->Size() != image_->Size())
        return FailFmt(
            "{}:: Additional image {} : VYKTileImage size {}x{} incompatible with the main image {}x{}!",
            VYK_FUNCTION, GetNumAdditionalImages(), image->Size().GetWidth(), image->Size().GetHeight(),
            Width(), Height());
    additionalImages_.push_back(std::make_unique<AdditionalVYKTileImage>(image, metadata));
    return true;
}

// Valid numbers run from 0 to one less than the number of additional images; the main image has
// none. The caller's name is passed in so that the log names the method that was asked.
bool TileImage::CheckImageId(int imageId, const std::string& caller, const char* collection) const
{
    if (imageId >= 0 && imageId < GetNumAdditionalImages()) return true;
    return FailFmt("{} - imageId {} >= {} (# of {})", caller, imageId, GetNumAdditionalImages(), collection);
}

// Gives null for a number out of range, after CheckImageId has logged it. The pointer stays the
// property of this object.
const AdditionalVYKTileImage* TileImage::GetAdditionalImage(int imageId) const
{
    return CheckImageId(imageId, VYK_FUNCTION, "additional images") ? additionalImages_[imageId].get()
                                                                    : nullptr;
}

AdditionalVYKTileImage* TileImage::GetAdditionalImage(int imageId)
{
    // std::as_const selects the const overload; without it this method would call itself without
    // end. Casting const away is allowed, because this overload is only reached through a
    // non-const object.
    return const_cast<AdditionalVYKTileImage*>(std::as_const(*this).GetAdditionalImage(imageId));
}

const VYKTileImage* TileImage::GetAdditionalVYKTileImage(int imageId) const
{
    return CheckImageId(imageId, VYK_FUNCTION, "additional images") ? additionalImages_[imageId]->image.get()
                                                                    : nullptr;
}

VYKTileImage* TileImage::GetAdditionalVYKTileImage(int imageId)
{
    return const_cast<VYKTileImage*>(std::as_const(*this).GetAdditionalVYKTileImage(imageId));
}

const AdditionalMetadata& TileImage::GetAdditionalMetadata(int imageId) const
{
    // A reference can't be null, so a wrong number throws here where the pointer getters return
    // null.
    if (!CheckImageId(imageId, VYK_FUNCTION, "additional images"))
        throw std::out_of_range("no such additional image");
    return additionalImages_[imageId]->metadata;
}

// Returns copies in the order in which the images were added, so position i belongs to imageId i.
std::vector<AdditionalMetadata> TileImage::GetAdditionalMetadata() const
{
    std::vector<AdditionalMetadata> metadata;
    for (const auto& additional : additionalImages_)
        metadata.push_back(additional->metadata);
    return metadata;
}

void TileImage::GetValidPatch(Region& out) const { image_->GetValidPatch(out); }
void TileImage::GetValidPatch(Region& out, const Region& within) const { image_->GetValidPatch(out, within); }
void TileImage::GetInvalidPatch(Region& out) const { image_->GetInvalidPatch(out); }
void TileImage::GetInvalidPatch(Region& out, const Region& within) const
{
    image_->GetInvalidPatch(out, within);
}

// Marks the same area in every image, which keeps the additional ones in step with the main one.
void TileImage::Validate(const Rect& rect)
{
    image_->Validate(rect);
    for (const auto& additional : additionalImages_)
        additional->image->Validate(rect);
}

void TileImage::Validate(const Region& region)
{
    image_->Validate(region);
    for (const auto& additional : additionalImages_)
        additional->image->Validate(region);
}

// Goes through the overload for a rectangle and so reaches the additional images too.
void TileImage::Validate() { Validate(image_->Bounds()); }

void TileImage::Invalidate(const Region& region) { image_->Invalidate(region); }
void TileImage::Invalidate() { image_->Invalidate(); }

void TileImage::Purge()
{
    // The main image is invalidated before it is purged, so this order ends with neither valid
    // areas nor kept tiles being relied on.
    image_->Invalidate();
    image_->Purge();
    for (const auto& additional : additionalImages_)
        additional->image->Purge();
}

int TileImage::GetLatestUpdateForRegion(const Rect& rect) const
{
    return image_->GetLatestUpdateForRegion(rect);
}

int TileImage::GetLatestUpdateForRegion(const Region& region) const
{
    return image_->GetLatestUpdateForRegion(region);
}

}  // namespace Vyk
