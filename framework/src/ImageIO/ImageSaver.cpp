/*
 * Holds what savers of different formats share: writing to a path, choosing a thumbnail size and
 * turning the pixels upright. Saving to a path opens a file stream, lets the overload for streams
 * write into it and commits at the end. AutoRotateImage asks GetUprightTurn whether there is
 * anything to turn.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Foundation/Text/TextEncoding.h>
#include <Vyk/ImageIO/ImageSaver.h>
#include <Vyk/PixelProcessing/Operations/Rotation.h>

#include "Foundation/Log/FileLog.h"
#include "ImageIO/SafeFileStream.h"
#include "Metadata/Exif/UprightTags.h"

bool VYKImageSaver::Save(const VYKImage& image, const std::string& path, const unsigned int& quality)
{
    if (path.empty()) return false;
    const Vyk::FileLogScope log(path, Vyk::FileLogScope::Errors::All);
    Vyk::SafeFileStream file(Vyk::FromFileSystem(path));
    // The commit comes last and only after a successful save, so a failed one is never committed.
    return file.IsReady() && Save(image, file, quality) && file.Commit();
}

std::optional<Vyk::Size> VYKImageSaver::GetThumbnailSize(Vyk::Size size, BodyType) const
{
    constexpr int kLongestSide = 320;
    if (size.Max() <= kLongestSide) return std::nullopt;
    // 6000 x 4000 is halved five times to 187 x 125. A narrow 1000 x 1 ends with a side of zero
    // and gets no thumbnail.
    while (size.Max() > kLongestSide)
        size = size >> 1;
    return size.Min() > 0 ? std::optional(size) : std::nullopt;
}

std::optional<Vyk::OrientationType> VYKImageSaver::GetUprightTurn(const VYKExif& exif)
{
    const auto orientation = exif.IsValid() ? Vyk::GetShownOrientation(exif) : Vyk::OrientationType::Turns0;
    const bool isTurned = orientation != Vyk::OrientationType::Turns0;
    return isTurned && !Vyk::IsOrientationFlipped(orientation) ? std::optional(orientation) : std::nullopt;
}

bool VYKImageSaver::AutoRotateImage(const VYKImage& source, VYKImage& target, const VYKExif& exif)
{
    constexpr const char* kName = "VYKImageSaver::AutoRotateImage";
    const auto turn = GetUprightTurn(exif);
    // False also means that no turn is needed; the target is untouched then.
    if (!turn) return false;
    const Vyk::Size size = Vyk::IsQuarterTurn(*turn) ? source.GetSize().Rotated() : source.GetSize();
    target.SetMultiBufferAllocation(source.GetMultiBufferAllocation());
    if (!VYKImage_Create(&target, size, source.GetSampleType(), source.GetSampleLayout(), nullptr, ""))
        return Vyk::FailFmt("{}: unable to create the image.", kName);
    return Vyk::Rotate(*source.GetPixelData(), *target.GetPixelData(), *turn) ||
           Vyk::FailFmt("{}: unable to rotate the image.", kName);
}
