/*
 * Turns a PixelData buffer into a new tiled image, and copies a rectangle of an image back into a
 * PixelData buffer. The creating overloads fill in defaults and end in the one that takes a tile
 * size, which makes the tiles and pastes the pixels; those with an EXIF or a colour space then set
 * these on the result. They return null on failure, and otherwise hand the caller the reference
 * that their SharedPtr held.
 */
#include <Vyk/Color/Profiles/ColorManagementProfile.h>
#include <Vyk/Color/Profiles/ColorSpace.h>
#include <Vyk/Core/CStyle/VYKSimpleTileImage.h>
#include <Vyk/Core/Pixels/PixelDataWrapping.h>
#include <Vyk/Core/Pixels/RegionToPixelData.h>
#include <Vyk/Core/Regions/Region.h>
#include <Vyk/Core/TileImage.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/ImageIO/PixelDataImage.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/PixelProcessing/Operations/PixelCopy.h>
#include <Vyk/PixelProcessing/Operations/PixelFill.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Foundation/Samples/LayoutInfo.h"

namespace Vyk
{

namespace
{

constexpr const char* kCreate = "Vyk::CreateImageFromPixelData";

/// Gives the image the EXIF and the colour space that it tells. Null when it tells none.
Image* SetExifAndColorSpace(SharedPtr<Image> image, const Exif& exif)
{
    image->SetExif(exif);
    const SharedPtr<const ColorSpace> colorSpace(exif.GetICCProfileCopy());
    // On this return the SharedPtr goes out of scope and lets go of the image, so a failure does
    // not leak it.
    if (!colorSpace) return FailFmt<nullptr>("{}: Could not get the ICC profile from EXIF", kCreate);
    image->SetColorSpace(*colorSpace);
    return image.Detach();
}

}  // namespace

Image* CreateImageFromPixelData(const PixelData& pixelData)
{
    return CreateImageFromPixelData(pixelData, GetPlanarSampleLayout(pixelData.SampleLayout()));
}

Image* CreateImageFromPixelData(const PixelData& pixelData, SampleLayout layout)
{
    return CreateImageFromPixelData(pixelData, kDefaultTileSize, layout);
}

Image* CreateImageFromPixelData(const PixelData& pixelData, int tileSize, SampleLayout layout)
{
    if (pixelData.IsInvalid()) return FailFmt<nullptr>("{}: Input PixelData instance is invalid !", kCreate);
    if (MixesInksAndColors(pixelData.SampleLayout(), layout))
        return FailFmt<nullptr>("{}: Cannot copy {} into {}", kCreate, pixelData.SampleLayout(), layout);
    // Pixels of type 16x are stored as 16s; other types are kept.
    const SampleType type =
        pixelData.SampleType() == kSampleType16x ? kSampleType16s : pixelData.SampleType();
    // The tiles may start uninitialized because the paste below covers their whole bounds; if it
    // fails, the unique_ptr deletes them.
    std::unique_ptr<VYKTileImage> tiles(VYKSimpleTileImage::CreateTileImage(
        pixelData.Size(), type, layout, tileSize, VYKTileImage::LeaveUninitialized));
    if (!tiles)
        return FailFmt<nullptr>("{}: VYKTileImage creation failed (Image size was {}x{})", kCreate,
                                pixelData.Width(), pixelData.Height());
    if (!tiles->PasteSubImageSync(nullptr, tiles->Bounds(), WrapPixelDataInVYKImage(pixelData)))
        return FailFmt<nullptr>("{}: VYKTileImage's pixel filling failed.", kCreate);
    SharedPtr<TileImage> image(new TileImage(tiles.release()));
    image->Validate();
    Exif exif;
    exif.SetValue(Exif::kMetaDataVykImageWidthKey, pixelData.Width());
    exif.SetValue(Exif::kMetaDataVykImageHeightKey, pixelData.Height());
    image->SetExif(exif);
    return image.Detach();
}

Image* CreateImageFromPixelData(const PixelData& pixelData, const Exif& exif)
{
    SharedPtr<Image> image(CreateImageFromPixelData(pixelData));
    return image ? SetExifAndColorSpace(std::move(image), exif) : nullptr;
}

Image* CreateImageFromPixelData(const PixelData& pixelData, const ColorSpace& colorSpace)
{
    return CreateImageFromPixelData(pixelData, Exif(), colorSpace);
}

Image* CreateImageFromPixelData(const PixelData& pixelData, const Exif& exif, const ColorSpace& colorSpace)
{
    return CreateImageFromPixelData(pixelData, exif, colorSpace,
                                    GetPlanarSampleLayout(pixelData.SampleLayout()));
}

Image* CreateImageFromPixelData(const PixelData& pixelData, const Exif& exif, const ColorSpace& colorSpace,
                                SampleLayout layout)
{
    SharedPtr<Image> image(CreateImageFromPixelData(pixelData, layout));
    if (!image) return nullptr;
    const auto profile = colorSpace.GetVYKColorManagementProfile();
    if (!profile) return FailFmt<nullptr>("{}:: error getting profile from colorspace", kCreate);
    // The profile goes into a copy of the EXIF, as the caller's is const, and SetExifAndColorSpace
    // reads it back from there. So the image's colour space comes from the profile in that EXIF
    // and not straight from the argument.
    Exif withProfile = exif;
    if (!profile->SetToVYKExif(*withProfile.GetInternalExif()))
        return FailFmt<nullptr>("{}:: error setting profile {} to exif", kCreate, profile->GetDescription());
    return SetExifAndColorSpace(std::move(image), withProfile);
}

bool CopySubImageToPixelData(const Image* image, const Rect& regionRect, PixelData& pixelData)
{
    return CopySubImageToPixelDataOptionallyHideInvalidRegions(image, regionRect, pixelData, true);
}

// Copies the region with its invalid parts not hidden, makes the alpha opaque over the whole
// buffer and then clears the parts that the image has no valid pixels for. Works on 8u and 16s
// only.
bool CopySubImageToPixelDataAndForceValidAlphaToMax(const Image* image, const Rect& regionRect,
                                                    PixelData& pixelData)
{
    if (!CopySubImageToPixelDataOptionallyHideInvalidRegions(image, regionRect, pixelData, false))
        return false;
    const SampleType type = pixelData.SampleType();
    if (type != kSampleType8u && type != kSampleType16s)
        return FailFmt("{} cannot handle pixel type {}", VYK_FUNCTION, type);
    if (!regionRect.TestIntersection(Rect::FromSize(image->Size()))) return ip_ipp::ClearPixelData(pixelData);
    // Full alpha is the largest value of the type: 255 for 8u, 32767 for 16s. This has to come
    // before the clearing below, whose effect on the alpha it would otherwise undo.
    FillPixelDataAlpha(pixelData, type == kSampleType8u ? 255 : 32767);

    Region invalid(regionRect), valid;
    static_cast<const TileImage*>(image)->GetValidPatch(valid);
    // What is left is the requested region minus the valid patch, as rectangles in image
    // coordinates.
    invalid.Remove(valid);
    for (unsigned i = 0; i < invalid.Size(); ++i)
    {
        // The buffer starts at the corner of the region: with a region at (100, 50), an invalid
        // rectangle at (120, 60) is cleared at (20, 10).
        const auto part = pixelData.GetSubBuffer(
            invalid.GetRect(i).GetTranslatedRect({-regionRect.GetX(), -regionRect.GetY()}));
        if (part) ip_ipp::ClearPixelData(*part);
    }
    return true;
}

}  // namespace Vyk
