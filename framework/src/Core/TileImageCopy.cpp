/*
 * Copies pixels out of a TileImage, into a new image or into the caller's buffers, and from one
 * TileImage to another. The buffer path checks its arguments, wraps the buffers as an image
 * without owning them and lets the tile image write there. Copy between images works on what is
 * valid in the source and, once all copies have succeeded, marks the matching area in the
 * destination as valid. Failures come back as false.
 */
#include <Vyk/Core/CStyle/VYKTileImage.h>
#include <Vyk/Core/Pixels/PixelDataWrapping.h>
#include <Vyk/Core/Regions/Region.h>
#include <Vyk/Core/TileImage.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Exif/Exif.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"

#include <algorithm>
#include <climits>

namespace Vyk
{

namespace
{

/// Copies straight into the buffers, which get the stride that their owner gave them.
bool CopyVYKTileImageIntoBuffers(const VYKTileImage& image, std::vector<void*>& buffers, std::size_t stride,
                                 SampleType type, SampleLayout layout)
{
    // Each plane of the layout needs exactly one buffer; too many are refused just like too few.
    const std::size_t planeCount = GetNumPlanesOfSampleLayout(layout);
    if (buffers.size() != planeCount)
        return FailFmt(
            "{}: not enough buffers provided for the wanted pixel type: found {} buffers but {} were "
            "expected",
            VYK_FUNCTION, buffers.size(), planeCount);
    if (std::ranges::find(buffers, nullptr) != buffers.end())
        return FailFmt(
            "{}: one of the input buffers is NULL, please allocate memory for all provided buffers !",
            VYK_FUNCTION);
    const VYKImageInfo info(image.Size(), type, layout);
    // The stride counts bytes, not pixels. A width of 100 with 2 bytes per sample needs at least
    // 200, or lines would run into each other.
    if (stride < static_cast<std::size_t>(info.GetWidth()) * info.GetChannelSampleByteSize())
        return FailFmt(
            "{}: the provided stride is too small, please make sure that it is counted as the number of "
            "bytes separating the beginning of two consecutive lines !",
            VYK_FUNCTION);
    // CreateNoOwnership gets the stride as an int, so a larger value is turned into a failure
    // before the cast could change it. The buffers remain the caller's.
    const auto pixels = stride > INT_MAX
                            ? nullptr
                            : PixelData::CreateNoOwnership(buffers.data(), static_cast<int>(planeCount), type,
                                                           layout, image.Size(), static_cast<int>(stride));
    if (!pixels || pixels->IsInvalid()) return FailFmt("{} cannot copy the image's data.", VYK_FUNCTION);
    // The target stands for the caller's memory, so the copy below needs no buffer in between. It
    // is declared after pixels and therefore destroyed before it.
    VYKImage target = WrapPixelDataInVYKImage(*pixels);
    return image.CopySubImage(nullptr, image.Bounds(), target);
}

/// Null when the image has no EXIF properties.
const VYKExif::Node* GetProperties(const Exif* exif)
{
    // The result points into the Exif object's own data, so the caller has to keep that object
    // alive while using it.
    return exif && exif->GetInternalExif()->IsValid() ? &exif->GetInternalExif()->GetProperties() : nullptr;
}

}  // namespace

bool TileImage::CopyToNewVYKImage(VYKImage& out, Vyk::SampleType type, Vyk::SampleLayout layout) const
{
    return image_->CreateCopySubImageSync(nullptr, image_->Bounds(), out, type, layout);
}

bool TileImage::CopyToNewVYKImage(VYKImage& out, Vyk::SampleType type, Vyk::SampleLayout layout,
                                  int imageId) const
{
    // The check comes first in the condition, so a wrong number never gets as far as the vector.
    // The main image's bounds fit here because AddAdditionalImage insists on equal sizes.
    return CheckImageId(imageId, VYK_FUNCTION, "multi-images") &&
           additionalImages_[imageId]->image->CreateCopySubImageSync(nullptr, image_->Bounds(), out, type,
                                                                     layout);
}

bool TileImage::CopyPixelsIntoBuffers(std::vector<void*>& buffers, std::size_t stride, Vyk::SampleType type,
                                      Vyk::SampleLayout layout) const
{
    return CopyVYKTileImageIntoBuffers(*image_, buffers, stride, type, layout);
}

bool TileImage::CopyAdditionalPixelsIntoBuffers(std::vector<void*>& buffers, std::size_t stride,
                                                Vyk::SampleType type, Vyk::SampleLayout layout,
                                                int imageId) const
{
    return CheckImageId(imageId, VYK_FUNCTION, "multi-images") &&
           CopyVYKTileImageIntoBuffers(*additionalImages_[imageId]->image, buffers, stride, type, layout);
}

bool TileImage::Copy(const Image& source)
{
    const auto* tileImage = dynamic_cast<const TileImage*>(&source);
    if (!tileImage) return false;
    // Copies everything that is valid in the source. When nothing is, the region stays empty and
    // the call ends in false.
    Region valid;
    tileImage->GetValidPatch(valid);
    return Copy(source, valid);
}

bool TileImage::Copy(const Image& source, const Region& region) { return Copy(source, region, {}); }

// The region is in source coordinates, and the offset leads from there to the destination. Both
// images need valid EXIF data. After a false return nothing has been marked as valid, though some
// pixels may already have been written.
bool TileImage::Copy(const Image& source, const Region& region, const Point2D_T<int>& offset)
{
    const std::shared_ptr<const Exif> sourceExif = source.GetExif();
    const std::shared_ptr<const Exif> exif = GetExif();
    const void* const sourceProperties = GetProperties(sourceExif.get());
    const void* const properties = GetProperties(exif.get());
    if (!sourceProperties || !properties)
        return FailFmt("{}:: Exif of source {} or destination {} image is null!", VYK_FUNCTION,
                       sourceProperties, properties);
    // Differing colour spaces are logged but don't stop the copy, and the pixels aren't converted
    // here.
    if (!(sourceExif->GetValue(Exif::kMetaDataExifColorSpaceKey) ==
          exif->GetValue(Exif::kMetaDataExifColorSpaceKey)))
        LogErrorFmt("{}:: Source and destination image don't have the same color space!!!", VYK_FUNCTION);

    const auto* tileImage = dynamic_cast<const TileImage*>(&source);
    if (!tileImage)
    {
        LogWarningFmt("{} has been given an Image that is not a TileImage, the copy can't work.",
                      VYK_FUNCTION);
        return false;
    }
    // The loop below pairs the additional images by position, so both lists must be equally long.
    if (tileImage->GetNumAdditionalImages() != GetNumAdditionalImages())
    {
        LogWarningFmt(
            "{} source has {} additional images, while destination has {} additional images, the copy can't "
            "work.",
            VYK_FUNCTION, tileImage->GetNumAdditionalImages(), GetNumAdditionalImages());
        return false;
    }
    Region copied;
    // Limits the wanted region to what the source really has. The copy may thus cover less than
    // was asked for, and fails only when nothing is left.
    tileImage->GetValidPatch(copied, region);
    if (copied.IsEmpty()) return false;

    // The result is kept until the additional images have had their turn, so they are copied even
    // when the main image fails.
    const bool isMainCopied = tileImage->image_->Copy(nullptr, *copied.GetVYKPatch(), *image_, offset);
    for (std::size_t i = 0; i < additionalImages_.size(); ++i)
        if (!tileImage->additionalImages_[i]->image->Copy(nullptr, *copied.GetVYKPatch(),
                                                          *additionalImages_[i]->image, offset))
            return false;
    if (!isMainCopied) return false;
    // Moves the region into destination coordinates before cutting it to the image. A 100 by 100
    // area at the origin with offset (50, 0) in an image 120 wide and 100 high leaves 70 by 100 at
    // x 50.
    copied.Offset(offset.x, offset.y);
    copied.Clip(image_->Bounds());
    // Reaches the additional images as well, which the loop above has just filled.
    Validate(copied);
    return true;
}

}  // namespace Vyk
