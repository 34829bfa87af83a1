/*
 * Describes rectangular parts of an image and divides an image, or a region of it, into square
 * patches. An ImagePatch checks its rectangle once, on construction; later calls on an invalid one
 * log an error and return a default. ImagePatchGrid::LayOut works out which columns and rows of a
 * grid anchored at the image's origin touch the region, and GetPatch turns an index into one of
 * those squares.
 */
#include <Vyk/Core/ImagePatch.h>
#include <Vyk/Core/TileImage.h>
#include <Vyk/ImageIO/PixelDataImage.h>

#include "Core/InvalidImage.h"
#include "Foundation/Log/FrameworkLog.h"

#include <bit>

namespace Vyk
{

ImagePatch::ImagePatch() : image_(SharedPtr<InvalidImage>(new InvalidImage).Get()) {}

// The test reads image before it is moved from, so isValid_ must stay declared ahead of image_:
// members are initialized in the order of declaration. The rectangle only has to touch the image
// and may reach beyond it.
ImagePatch::ImagePatch(Ref<const Image> image, const Rect& rect)
    : isValid_(rect.TestIntersection(Rect::FromSize(image->Size()))), image_(std::move(image)), rect_(rect)
{
    if (!isValid_)
        LogErrorFmt("ImagePatch created with am invalid region. The region must intersect the image.");
}

ImagePatch::ImagePatch(const ImagePatch& other) = default;
ImagePatch& ImagePatch::operator=(const ImagePatch& other) = default;
ImagePatch::~ImagePatch() = default;

int ImagePatch::Width() const
{
    if (isValid_) return rect_.GetWidth();
    return FailFmt<0>("ImagePatch is invalid, returns 0 as default width.");
}

int ImagePatch::Height() const
{
    if (isValid_) return rect_.GetHeight();
    return FailFmt<0>("ImagePatch is invalid, returns 0 as default height.");
}

Point2D_T<int> ImagePatch::PositionInFullImage() const
{
    if (isValid_) return rect_.GetTopLeftPoint();
    LogErrorFmt("ImagePatch is invalid, returns 0,0 as default position in full image.");
    return {};
}

bool ImagePatch::CopyToPixelData(PixelData* out) const
{
    if (!out)
        LogErrorFmt("ImagePatch::CopyToPixelData received a NULL pointer as a PixelData.");
    else if (!isValid_)
        LogErrorFmt("ImagePatch is invalid and cannot be exported to a PixelData.");
    else
        return CopySubImageToPixelDataAndForceValidAlphaToMax(image_.Get(), rect_, *out);
    return false;
}

// Combines the latest update of the region with the patch's index in a grid of its own size, so
// the number changes when either does. In an image 1000 wide, a 256 by 256 patch at (512, 256) has
// column 2, row 1 and 4 columns, hence index 6. Update 3 then gives 3 * 2^31 + 6 = 6442450950.
std::int64_t ImagePatch::ContentId() const
{
    if (!isValid_) return FailFmt<-1>("ImagePatch is invalid, returns -1 as default content id.");
    const auto* tileImage = dynamic_cast<const TileImage*>(image_.Get());
    if (!tileImage) return FailFmt<-1>("ImagePatch can't access its image as a TileImage.");
    const std::int64_t update = tileImage->GetLatestUpdateForRegion(rect_);
    if (update < 0) return -1;
    // Rounds up, so a partly filled last column counts: (1000 - 1) / 256 + 1 = 4.
    const int columns = (static_cast<int>(tileImage->Width()) - 1) / rect_.GetWidth() + 1;
    const int column = rect_.GetX() / rect_.GetWidth();
    const int row = rect_.GetY() / rect_.GetHeight();
    return (update << 31) + static_cast<std::uint32_t>(column + columns * row);
}

ImagePatchGrid::ImagePatchGrid(Ref<const Image> image, int side)
    : ImagePatchGrid(std::move(image), Rect(), side)
{
}

ImagePatchGrid::ImagePatchGrid(Ref<const Image> image, const Rect& rect, int side)
    : image_(std::move(image)), side_(side)
{
    // The test for more than 1 comes first, so no negative side reaches the unsigned cast.
    if (side > 1 && std::has_single_bit(static_cast<unsigned>(side)))
        LayOut(rect);
    else
        LogErrorFmt("ImagePatchGrid got a wrong patch side size: {}. A power of two (>1) is expected.", side);
}

ImagePatchGrid::ImagePatchGrid(const ImagePatchGrid& other, const Rect& rect)
    : image_(other.image_), side_(other.side_)
{
    // The side was checked when the other grid was built. A copy of an invalid grid skips LayOut.
    if (other.isValid_)
        LayOut(rect);
    else
        LogWarningFmt("ImagePatchGrid is copying an invalid instance.");
}

ImagePatchGrid::ImagePatchGrid(const ImagePatchGrid& other) = default;
ImagePatchGrid& ImagePatchGrid::operator=(const ImagePatchGrid& other) = default;
ImagePatchGrid::~ImagePatchGrid() = default;

void ImagePatchGrid::LayOut(const Rect& rect)
{
    // Starts with the whole image and narrows it only for a valid rect. A rect that misses the
    // image returns before isValid_ is set.
    Rect covered = Rect::FromSize(image_->Size());
    if (rect.IsValid() && !covered.Clip(rect))
    {
        LogErrorFmt(
            "ImagePatchGrid was created with an invalid region. The region must either be empty or intersect "
            "part of the image.");
        return;
    }
    isValid_ = true;
    // An empty image gives a valid grid that was never laid out, not an error.
    if (covered.IsEmpty()) return;
    // Dividing by the side finds the grid column of an edge. With side 256, a region from 300 to
    // 700 starts in column 1 and ends in column 2, so it has 2 columns.
    firstColumn_ = covered.GetLeft() / side_;
    firstRow_ = covered.GetTop() / side_;
    columns_ = covered.GetRight() / side_ - firstColumn_ + 1;
    rows_ = covered.GetBottom() / side_ - firstRow_ + 1;
}

ImagePatchGridIterator ImagePatchGrid::begin() const { return {*this, 0}; }
ImagePatchGridIterator ImagePatchGrid::end() const { return {*this, NumPatches()}; }

// Indexes run row by row. With 2 columns from column 1, first row 0 and side 256, index 3 is
// column 2, row 1, at (512, 256). Patches keep their full side, so those at the border can reach
// beyond the region and the image.
ImagePatch ImagePatchGrid::GetPatch(int index) const
{
    if (index >= 0 && index < NumPatches())
        return {image_, Rect((firstColumn_ + index % columns_) * side_,
                             (firstRow_ + index / columns_) * side_, side_, side_)};
    LogErrorFmt("ImagePatchGrid::GetPatch was called with an invalid index");
    return {};
}

}  // namespace Vyk
