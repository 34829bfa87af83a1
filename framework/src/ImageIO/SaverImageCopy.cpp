/*
 * Brings pixels into a form that the savers can take. CopyImageForSaving starts from a tiled
 * Image: it creates a VYKImage with a planar layout, fills it from the tiles and turns it when the
 * Exif of the image and that of the file call for it. GetWholeImage starts from a VYKImage and
 * copies it only when its rows do not suit PixelData. In both, a step runs only after the one
 * before it has succeeded.
 */
#include "ImageIO/SaverImageCopy.h"

#include <Vyk/Core/CStyle/VYKTileImage.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Core/TileImage.h>
#include <Vyk/Foundation/Threads/ProgressBlock.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>
#include <Vyk/PixelProcessing/Operations/PixelCopy.h>
#include <Vyk/PixelProcessing/Operations/Rotation.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Exif/UprightTags.h"
#include "PixelProcessing/Buffers/Operands.h"

#include <cstring>
#include <typeinfo>

#include <boost/core/demangle.hpp>

namespace Vyk
{

namespace
{

SampleType GetSavedType(SampleType type)
{
    // Only the width of a sample decides, so each 16-bit type ends as kSampleType16s. Other widths
    // than these three give the unknown type.
    switch (GetNumBitsOfSampleType(type))
    {
        case 8: return kSampleType8u;
        case 16: return kSampleType16s;
        case 32: return kSampleType32f;
        default: return kSampleTypeUnknown;
    }
}

SampleLayout GetSavedLayout(SampleLayout layout)
{
    switch (layout)
    {
        case kSampleLayoutY: return kSampleLayoutY;
        case kSampleLayoutYA_Planar:
        case kSampleLayoutYA_Interlaced: return kSampleLayoutYA_Planar;
        case kSampleLayoutCMYK_Planar:
        case kSampleLayoutCMYK_Interlaced: return kSampleLayoutCMYK_Planar;
        default: return kSampleLayoutRGB_Planar;
    }
}

/// One row of tiles after the other, so that it can be cancelled.
bool CopyPixels(const VYKTileImage& tiles, VYKImage& copy, const ProgressBlock& block)
{
    // The last row of tiles may reach beyond the image, hence the intersection. With a height of
    // 600 and tiles of 256, the rows start at 0, 256 and 512, and the last step copies 88 of them.
    for (int y = 0; y < tiles.Height(); y += tiles.TileSize())
    {
        const Rect rows = Rect(0, y, tiles.Width(), tiles.TileSize()).GetIntersection(tiles.Bounds());
        if (block.TestCancel() || !tiles.CopySubImageSync(nullptr, rows, copy)) return false;
    }
    return true;
}

/// Copies the pixels that there are, whatever the order of the rows.
void CopyRows(const VYKImage& image, VYKImage& copy)
{
    const Rect rect = image.GetValidRect();
    // Columns are counted in bytes here. For samples of 2 bytes and a valid rectangle at x = 10
    // with a width of 100, left is 20 and each row copies 200 bytes.
    const std::ptrdiff_t pixelSize = image.GetChannelSampleByteSize(), left = rect.GetX() * pixelSize;
    for (int plane = 0; plane < image.GetNbChannels(); ++plane)
    {
        const SourcePlane from = GetPlane(image, plane);
        const TargetPlane to = GetPlane(copy, plane);
        for (int y = rect.GetTop(); y <= rect.GetBottom(); ++y)
            std::memcpy(to.GetPixel<std::byte>(left, y), from.GetPixel<std::byte>(left, y),
                        static_cast<std::size_t>(rect.GetWidth() * pixelSize));
    }
}

bool TurnBack(const Image& image, const VYKExif& file, VYKImage& copy)
{
    const std::shared_ptr<const Exif> exif = image.GetExif();
    const auto turn = exif ? GetTurnBack(*exif->GetInternalExif(), file) : std::nullopt;
    // Nothing to turn is a success, also for an image without Exif.
    if (!turn) return true;
    // A quarter turn swaps the sides, so a copy of 400 x 300 needs a target of 300 x 400.
    const Size size = IsQuarterTurn(*turn) ? copy.GetSize().Rotated() : copy.GetSize();
    VYKImage turned;
    if (!VYKImage_Create(&turned, size, copy.GetSampleType(), copy.GetSampleLayout(), nullptr, "") ||
        !Rotate(*copy.GetPixelData(), *turned.GetPixelData(), *turn))
        return false;
    copy = turned;
    return true;
}

}  // namespace

bool CopyImageForSaving(const Image& image, const VYKExif& file, std::unique_ptr<VYKImage>& copy,
                        ImageStatus* status, ProgressBlock& block, const std::string& noPixelsText,
                        const std::string& copyFailedText)
{
    const auto fail = [&](const auto&... texts) {
        if (status) *status = block.NewStatusAndLog(ImageStatusCode::SaveImageError, texts...);
        return false;
    };
    const auto* tileImage = dynamic_cast<const TileImage*>(&image);
    if (!tileImage) return fail(noPixelsText, ", got ", boost::core::demangle(typeid(image).name()));
    // Set before any pixel is copied, so the pointer is not null after a later failure either.
    // Only the result tells whether the copy can be used.
    copy = std::make_unique<VYKImageLocal>();
    return (VYKImage_Create(copy.get(), image.Size(), GetSavedType(image.GetSampleType()),
                            GetSavedLayout(image.GetSampleLayout()), nullptr, "") &&
            CopyPixels(*tileImage->GetVYKTileImage(), *copy, block) && TurnBack(image, file, *copy)) ||
           fail(copyFailedText);
}

// The result points either to the image itself or to copy, so both must outlive its use. It is
// null on failure.
const VYKImage* GetWholeImage(const VYKImage& image, VYKImageLocal& copy)
{
    // The savers view the pixels as PixelData, which needs the size of the rows and has the first one on top.
    if (image.GetRowByteSize() > 0 && image.GetRowByteSize() == GetRowStep(image) && HasAllPixels(&image))
        return &image;
    // CopyRows checks no bounds, so the planes, the valid rectangle and its place within the image
    // are tested first. The valid rectangle may be smaller than the image, and clearing the target
    // gives the pixels around it a defined value.
    if (HasPlanesInEitherOrder(&image) && image.GetValidRect().IsValid() && IsWithinSize(image) &&
        VYKImage_Create(&copy, image.GetSize(), image.GetSampleType(), image.GetSampleLayout(), nullptr,
                        "") &&
        copy.SetExifPointer(&image.GetExif(), false) && ip_ipp::ClearPixelData(*copy.GetPixelData()))
    {
        CopyRows(image, copy);
        return &copy;
    }
    return FailFmt<nullptr>("The image to save has no pixels, or some outside of it");
}

std::uint64_t GetPixelBytes(const VYKImage& image)
{
    // The first factor is widened so that the whole product is computed in 64 bits: 50,000 x
    // 50,000 pixels of 6 bytes are 15,000,000,000 bytes, too many for 32 bits.
    return std::uint64_t(image.GetWidth()) * image.GetHeight() * image.GetPixelByteSize();
}

bool GetTiffCompressionOption(const Dictionary& options)
{
    return options[kImageSaveOptionTIFFCompression].AsBool();
}

}  // namespace Vyk
