/*
 * Tests square patches of a tiled image and the grid that lists them. A patch keeps its full size
 * even where it hangs over the edge, and one that does not meet its image is invalid. Its content
 * id combines the latest update of its region with its place in the image, so it changes when that
 * region is validated again. A grid snaps a requested region outwards to whole patches and yields
 * them row by row.
 */
#include <Vyk/Core/AbstractImage.h>
#include <Vyk/Core/ImagePatch.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Core/TileImage.h>
#include <Vyk/Metadata/Exif/Exif.h>

#include "Support/LogCapture.h"

#include <functional>
#include <vector>

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

// The returned Ref holds a reference of its own, which keeps the image alive after the SharedPtr
// is gone.
Ref<const Image> MakeImage(int width, int height)
{
    const SharedPtr<TileImage> image(new TileImage(width, height, kSampleType8u, kSampleLayoutRGB_Planar));
    return Ref<const Image>(image.Get());
}

std::vector<Rect> GetRects(const ImagePatchGrid& grid)
{
    std::vector<Rect> rects;
    for (const ImagePatch& patch : grid)
        rects.emplace_back(patch.PositionInFullImage(), Size(patch.Width(), patch.Height()));
    return rects;
}

}  // namespace

TEST(ImagePatch, MustMeetItsImage)
{
    const VykTest::LogCapture log(LogLevel::Warning);
    const Ref<const Image> image = MakeImage(100, 100);
    // Only 10 x 10 pixels lie inside the image, yet the patch stays 64 wide.
    const ImagePatch patch(image, Rect(90, 90, 64, 64));
    EXPECT_TRUE(patch.IsValid());
    EXPECT_EQ(patch.Width(), 64);
    EXPECT_EQ(patch.PositionInFullImage(), (Point2D_T<int>{90, 90}));
    EXPECT_TRUE(log.Lines().empty());

    PixelData pixels(kSampleType8u, kSampleLayoutY, 10, 10, "");
    // The second patch starts at column 100, one past the last column.
    for (const ImagePatch& invalid : {ImagePatch(), ImagePatch(image, Rect(100, 0, 10, 10))})
    {
        EXPECT_FALSE(invalid.IsValid());
        EXPECT_EQ(invalid.Width(), 0);
        EXPECT_EQ(invalid.ContentId(), -1);
        EXPECT_FALSE(invalid.CopyToPixelData(&pixels));
    }
    EXPECT_FALSE(patch.CopyToPixelData(nullptr));
    // This image has a description but no tiles, so there is no content to identify.
    const SharedPtr<Image> info(new AbstractImage(image->GetVYKImageInfo(), std::make_shared<Exif>()));
    EXPECT_EQ(ImagePatch(Ref<const Image>(info.Get()), Rect(0, 0, 9, 9)).ContentId(), -1);
    EXPECT_TRUE(log.Contains("ImagePatch can't access its image as a TileImage."));
}

TEST(ImagePatch, ChangesItsIdWithTheContent)
{
    const SharedPtr<TileImage> image(new TileImage(100, 100, kSampleType8u, kSampleLayoutY));
    const ImagePatch first(Ref<const Image>(image.Get()), Rect(0, 0, 64, 64));
    const ImagePatch last(Ref<const Image>(image.Get()), Rect(64, 64, 64, 64));
    EXPECT_EQ(first.ContentId(), -1);
    image->Validate();
    const std::int64_t update = image->GetLatestUpdateForRegion(Rect(0, 0, 1, 1));
    EXPECT_EQ(first.ContentId(), update << 31);
    // The update sits above bit 31 and the patch index below. Two patches span the 100 columns, so
    // row 1, column 1 has index 1 * 2 + 1 = 3.
    EXPECT_EQ(last.ContentId(), (update << 31) + 3);
    // Validating one pixel renews the id of the patch around it and leaves the other alone.
    image->Validate(Rect(0, 0, 1, 1));
    EXPECT_EQ(first.ContentId(), (update + 1) << 31);
    EXPECT_EQ(last.ContentId(), (update << 31) + 3);
}

TEST(ImagePatchGrid, CoversAnImage)
{
    const VykTest::LogCapture log(LogLevel::Warning);
    const Ref<const Image> image = MakeImage(100, 65);
    const ImagePatchGrid grid(image, 64);
    EXPECT_EQ(GetRects(grid), (std::vector{Rect(0, 0, 64, 64), Rect(64, 0, 64, 64), Rect(0, 64, 64, 64),
                                           Rect(64, 64, 64, 64)}));
    EXPECT_EQ(GetRects(ImagePatchGrid(grid, Rect(70, 0, 1, 1))), (std::vector{Rect(64, 0, 64, 64)}));

    // Columns 40 to 69 and rows 10 to 39 touch the patches starting at 32 and 64 across, and at 0
    // and 32 down.
    const ImagePatchGrid part(image, Rect(40, 10, 30, 30), 32);
    EXPECT_EQ(part.PositionInFullImage(), (Point2D_T<int>{32, 0}));
    EXPECT_EQ(GetRects(part), (std::vector{Rect(32, 0, 32, 32), Rect(64, 0, 32, 32), Rect(32, 32, 32, 32),
                                           Rect(64, 32, 32, 32)}));
    EXPECT_TRUE(log.Lines().empty());

    // Dereferencing the end gives an invalid patch and a log line.
    EXPECT_FALSE((*part.end()).IsValid());
    EXPECT_TRUE(log.Contains("ImagePatchGrid::GetPatch was called with an invalid index"));
    // Patch sizes 48 and 1 are refused, as is a region outside the image. Such a grid is empty to
    // iterate, and a grid made from it is invalid too.
    for (const ImagePatchGrid& invalid :
         {ImagePatchGrid(image, 48), ImagePatchGrid(image, 1), ImagePatchGrid(image, Rect(100, 0, 5, 5), 32)})
    {
        EXPECT_FALSE(invalid.IsValid());
        EXPECT_EQ(invalid.begin(), invalid.end());
        EXPECT_FALSE(ImagePatchGrid(invalid, Rect()).IsValid());
    }
}
