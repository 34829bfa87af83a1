/*
 * Makes a small 8-bit version of an image to be stored as its thumbnail. The source is first
 * brought into a form that can be averaged, then squares of its pixels are averaged into a new
 * planar image. At the end the colour tags are copied, so that the thumbnail is shown in the same
 * colours.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/ImageIO/ImageSaver.h>

#include "Foundation/Log/FrameworkLog.h"
#include "ImageIO/SaverImageCopy.h"
#include "Metadata/Exif/TagPaths.h"
#include "PixelProcessing/Resize/BlockMeans.h"

namespace
{

constexpr const char* kName = "VYKImageSaver::CreateThumbnailFromImage";

void CopyColorTag(const VYKExif& from, VYKExif& to, const VYKPropertyID& tag, const char* tagName)
{
    // A tag that the source lacks is skipped quietly. A failed copy gives a warning, but the
    // thumbnail is kept.
    if (from.IsValid() && from.HasTag(tag) && !VYKExif_CopyPropertyItem(from, to, tag))
        Vyk::LogWarningFmt("{} failed to set the {} in thumbnail exif", kName, tagName);
}

}  // namespace

bool VYKImageSaver::CreateThumbnailFromImage(const VYKImage& source, Vyk::Size size, VYKImage& thumbnail)
{
    const int bitCount = Vyk::GetNumBitsOfSampleType(source.GetSampleType());
    if (bitCount == 0)
        return Vyk::FailFmt("{}: failed to create thumbnail as the bit count (equal to {}) is not expected.",
                            kName, bitCount);
    VYKImageLocal copy;
    // The copy is declared outside the call and lives until the return, so the pointer may refer
    // to it.
    const VYKImage* const whole = Vyk::GetWholeImage(source, copy);
    if (!whole) return false;
    if (!VYKImage_Create(&thumbnail, size, Vyk::kSampleType8u,
                         Vyk::GetPlanarSampleLayout(source.GetSampleLayout()), nullptr, ""))
        return Vyk::FailFmt("{}: failed to create image thumbnail.", kName);
    if (!Vyk::AverageSquares(*whole->GetPixelData(), *thumbnail.GetPixelData())) return false;
    CopyColorTag(source.GetExif(), thumbnail.GetExif(), Tags::kColorSpace, "VYKExifTag_ColorSpace");
    CopyColorTag(source.GetExif(), thumbnail.GetExif(), Tags::kIccProfile, "VYKExifTag_ICCProfile");
    return true;
}
