/*
 * Stores a tiled image whose new tiles are either cleared to black or left as the memory came. The
 * CreateTileImage factories refuse impossible formats, tile sizes and side lengths with a log
 * entry and null, and otherwise hand over a raw pointer that the caller must delete.
 * TransformedImage_throws runs a function over each tile and reports trouble by exception instead.
 */
#include <Vyk/Core/CStyle/VYKSimpleTileImage.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/PixelProcessing/Operations/PixelCopy.h>

#include "Core/CStyle/LockedTile.h"
#include "Foundation/Errors/Checks.h"

#include <algorithm>

namespace
{

bool HasPossibleSize(const Vyk::Size& size)
{
    return std::max(size.GetWidth(), size.GetHeight()) <= VYKSimpleTileImage::kLongestSide;
}

}  // namespace

VYKSimpleTileImage::VYKSimpleTileImage(const Vyk::Size& size, Vyk::SampleType type, Vyk::SampleLayout layout,
                                       int tileSize, OnTileCreation onTileCreation)
    : VYKTileImage(VYKTiler2D(size, tileSize), type, layout), onTileCreation_(onTileCreation)
{
    // Whoever constructs the image without CreateTileImage is held to the same limit, here as a
    // precondition.
    VYK_PRECONDITION(HasPossibleSize(size));
}

VYKSimpleTileImage::~VYKSimpleTileImage() = default;

VYKTileImage* VYKSimpleTileImage::CreateTileImage(const Vyk::Size& size, Vyk::SampleType type,
                                                  Vyk::SampleLayout layout, int tileSize,
                                                  OnTileCreation onTileCreation)
{
    if (!IsValidSampleFormats(type, layout))
        return Vyk::FailFmt<nullptr>(
            "{}:{} Impossible to create a TileImage with a pixeltype that corresponds to an undefined "
            "format.",
            VYK_FUNCTION, __LINE__);
    if (tileSize < 1)
        return Vyk::FailFmt<nullptr>("{}:{} Impossible to create a TileImage with tiles of size {}.",
                                     VYK_FUNCTION, __LINE__, tileSize);
    if (!HasPossibleSize(size))
        return Vyk::FailFmt<nullptr>(
            "{}:{} Impossible to create a TileImage of {}x{} pixels, no side may exceed {}.", VYK_FUNCTION,
            __LINE__, size.GetWidth(), size.GetHeight(), kLongestSide);
    return new VYKSimpleTileImage(size, type, layout, tileSize, onTileCreation);
}

VYKTileImage* VYKSimpleTileImage::CreateTileImage(int width, int height, Vyk::SampleType type,
                                                  Vyk::SampleLayout layout, int tileSize,
                                                  OnTileCreation onTileCreation)
{
    return CreateTileImage(Vyk::Size(width, height), type, layout, tileSize, onTileCreation);
}

VYKTileImage* VYKSimpleTileImage::CreateTileImage(const ImageTools* tools, const VYKImage& image,
                                                  int tileSize)
{
    // The tiles need no clearing, since the paste covers the whole bounds. The unique_ptr deletes
    // the image if the paste fails, and release() hands it to the caller only at the end.
    std::unique_ptr<VYKTileImage> created(CreateTileImage(
        image.GetSize(), image.GetSampleType(), image.GetSampleLayout(), tileSize, LeaveUninitialized));
    if (!created) return Vyk::FailFmt<nullptr>("{}:{} Failed to create tile image", VYK_FUNCTION, __LINE__);
    if (!created->PasteSubImageSync(tools, created->Bounds(), image))
        return Vyk::FailFmt<nullptr>("{}:{} Failed to copy image to tile image", VYK_FUNCTION, __LINE__);
    return created.release();
}

bool VYKSimpleTileImage::OperationOnCreation(std::uint32_t,
                                             const std::shared_ptr<LockedTile>& lockedTile) const
{
    // Tiles that aren't filled hold arbitrary bytes, so they have to be written before they are
    // read.
    if (onTileCreation_ != FillBlack) return true;
    // The pixel data covers only this tile's frame, although the image is described in full size.
    const auto pixels = lockedTile->image.GetPixelData();
    if (pixels && Vyk::ip_ipp::ClearPixelData(*pixels)) return true;
    return Vyk::FailFmt("{}: Failed setting PixelData to black", VYK_FUNCTION);
}

std::unique_ptr<VYKTileImage> VYKSimpleTileImage::TransformedImage_throws(
    Vyk::SampleType type, Vyk::SampleLayout layout,
    const std::function<void(const VYKImage&, VYKImage&)>& function) const
{
    // The function has to write each pixel of its output tile, because nothing clears it
    // beforehand.
    std::unique_ptr<VYKTileImage> outputImage(
        CreateTileImage(Size(), type, layout, TileSize(), LeaveUninitialized));
    VYK_CONDITION(outputImage != nullptr);
    const Vyk::Rect fullRect = Bounds();
    // The same tile numbers are used for both images below, so both must be divided alike.
    VYK_CONDITION(GetTiles(fullRect) == outputImage->GetTiles(fullRect));
    for (const std::uint64_t tile : GetTiles(fullRect).ToSet())
        LockingImage_throws(tile, Read, [&](const VYKImage& inputImage) {
            // The inner lock ends before the outer one. If the function throws, both are released
            // on the way out and the unfinished image is deleted.
            outputImage->LockingImage_throws(tile, WriteFull, [&](VYKImage& outputImage) {
                // Equal rectangles let the function use the same coordinates in both images.
                VYK_CONDITION(inputImage.GetVirtualFullResRect() == outputImage.GetVirtualFullResRect());
                function(inputImage, outputImage);
            });
        });
    return outputImage;
}
