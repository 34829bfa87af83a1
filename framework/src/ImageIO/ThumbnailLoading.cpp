/*
 * Loads small previews and can bring them upright and down to 1000 pixels on the longer side.
 * Loading reads the basic Exif of the file, lets OnLoadThumbnail fetch the pixels, and then
 * completes the colours and dimensions of the image. Resizing and turning build their result in a
 * second image and put its pixels into the given one at the end, so a failure before that leaves
 * it as it was.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Foundation/Geometry/Orientation.h>
#include <Vyk/ImageIO/ImageLoader.h>
#include <Vyk/Metadata/Loaders/ExifLoader.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>
#include <Vyk/PixelProcessing/Operations/Rotation.h>
#include <Vyk/PixelProcessing/Resize/ResizeImage.h>

#include "Foundation/Log/FileLog.h"
#include "Foundation/Threads/CallerDuty.h"
#include "ImageIO/PreviewColors.h"
#include "Metadata/Exif/UprightTags.h"

#include <algorithm>
#include <cmath>

namespace
{

constexpr int kLongestSide = 1000;

/// EXIF means images to be mirrored before they are turned, our pixel operation mirrors them after.
Vyk::OrientationType TurnBeforeFlip(Vyk::OrientationType orientation)
{
    using enum Vyk::OrientationType;
    // Mirroring and then turning by a quarter equals turning by three quarters and then mirroring,
    // so these two change places. Half turns and no turn give the same result in either order.
    if (orientation == Turns1FlipH) return Turns3FlipH;
    return orientation == Turns3FlipH ? Turns1FlipH : orientation;
}

/// Keeps the properties of the image.
bool ReplacePixels(VYKImage& image, const VYKImage& pixels)
{
    // Assigning through the base class replaces that part alone. The Exif would still tell the old
    // size, hence the second step.
    image.VYKMemoryImage::operator=(pixels);
    return VYKExif_SetImageDimensions(image.GetSize(), image.GetExif());
}

Vyk::Size GetReducedSize(const Vyk::Size& size)
{
    // The longer side becomes 1000 and the other follows: 4000x3000 gives 1000x750. The lower
    // bound matters for extreme shapes, as 20000x5 would round to a height of 0. The size must not
    // be empty.
    const float scale = static_cast<float>(kLongestSide) / static_cast<float>(size.Max());
    const auto reduce = [scale](int length) {
        return std::clamp(static_cast<int>(std::round(static_cast<float>(length) * scale)), 1, kLongestSide);
    };
    return {reduce(size.GetWidth()), reduce(size.GetHeight())};
}

}  // namespace

LoadMakernote VYKImageLoader::LoadMakernoteForThumbnail() const { return LoadMakernote::No; }

bool VYKImageLoader::IsThumbnailSizeTooBig(const Vyk::Size& size) { return size.Max() > kLongestSide; }

bool VYKImageLoader::LoadThumbnail(VYKExifLoader& exifLoader, VYKImage& image, VYKStream& stream,
                                   const Testable* cancel, AdditionalImages* additionalImages)
{
    // The file's Exif is read even if the caller has no use for it, since the colours may come
    // from it.
    VYKExifLocal exif;
    return LoadThumbnailAndExif(exifLoader, image, stream, exif, cancel, additionalImages);
}

bool VYKImageLoader::LoadThumbnailAndExif(VYKExifLoader& exifLoader, VYKImage& image, VYKStream& stream,
                                          VYKExif& exif, const Testable* cancel,
                                          AdditionalImages* additionalImages)
{
    const auto loadExif = [&] {
        // Puts the stream back to where it stood, so that OnLoadThumbnail starts at the same place
        // as the Exif loader.
        const StreamOffsetAutoPopper returnHere(stream);
        BodyType body = UnknownOrUndefined;
        bool hasMakerNote = false;
        return exifLoader.LoadBasicExif(exif, stream, LoadMakernoteForThumbnail(), body, nullptr, nullptr,
                                        hasMakerNote);
    };
    if (!loadExif()) return Vyk::FailFmt("VYKImageLoader::{}: Failed to load base exif.", __func__);
    const Vyk::CallerTest test(cancel);
    if (!OnLoadThumbnail(exifLoader, image, stream, exif, &test, additionalImages))
        return Vyk::MissFmt("VYKImageLoader::{}: Failed to load thumbnail.", __func__);
    // The file's Exif is asked for colours only when that of the image tells none. The dimensions
    // are those of the loaded thumbnail.
    return (Vyk::TellsItsColors(image.GetExif()) || Vyk::SetColorsOfFile(exif, image)) &&
           VYKExif_SetImageDimensions(image.GetSize(), image.GetExif());
}

Vyk::OrientationType VYKImageLoader::GetThumbnailRotation(const VYKExif& exif, BodyType, VYKStream&)
{
    return Vyk::GetShownOrientation(exif, IsRawFormat());
}

bool VYKImageLoader::ResizeThumbnail(VYKImage& image)
{
    if (!IsThumbnailSizeTooBig(image.GetSize())) return true;
    VYKImage reduced;
    if (!VYKImage_Create(&reduced, GetReducedSize(image.GetSize()), image.GetSampleType(),
                         image.GetSampleLayout(), nullptr, ""))
        return Vyk::FailFmt("VYKImageLoader::{}: failed to create the resized thumbnail.", __func__);
    if (!ResizeImage(GetImageToolsInstance(), &image, &reduced, ImageTools::InterpolationType::Linear,
                     ImageTools::AntialiasingType::Antialiasing))
        return Vyk::FailFmt("VYKImageLoader::{}: failed to resize the thumbnail.", __func__);
    return ReplacePixels(image, reduced);
}

bool VYKImageLoader::RotateThumbnail(VYKImage& image, VYKStream& stream, const VYKExif& exif, const Testable*)
{
    const Vyk::OrientationType orientation =
        TurnBeforeFlip(GetThumbnailRotation(exif, GetBodyType(&exif), stream));
    if (orientation == Vyk::OrientationType::Turns0) return true;
    // A quarter turn swaps the sides: 1000x750 needs a target of 750x1000.
    const Vyk::Size size = Vyk::IsQuarterTurn(orientation) ? image.GetSize().Rotated() : image.GetSize();
    VYKImage turned;
    if (!VYKImage_Create(&turned, size, image.GetSampleType(), image.GetSampleLayout(), nullptr, ""))
        return Vyk::FailFmt("VYKImageLoader::{}: Failed to create rotated thumbnail.", __func__);
    if (!Vyk::Rotate(*image.GetPixelData(), *turned.GetPixelData(), orientation))
        return Vyk::FailFmt("VYKImageLoader::{}: Failed to rotate thumbnail.", __func__);
    // The turn is noted after the pixels were replaced, so the Exif does not claim a turn that
    // failed.
    return ReplacePixels(image, turned) && Vyk::MarkAsTurned(image.GetExif(), orientation);
}
