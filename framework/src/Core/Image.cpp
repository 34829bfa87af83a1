/*
 * Implements what images share whatever way they store pixels: metadata, color space, size and
 * queries around a point. Exif data is not kept as such; SetExif turns it into metadata_, and
 * GetExif derives it from there again. The point queries turn a point and radius into a square and
 * hand it to the virtual functions that average over a rectangle.
 */
#include <Vyk/Color/Profiles/ColorSpace.h>
#include <Vyk/Core/Image.h>
#include <Vyk/Diagnostics/Recording/CallRecording.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Model/Metadata.h>

#include "Foundation/Errors/Checks.h"
#include "Foundation/Errors/ExceptionBarrier.h"
#include "Foundation/Math/FloatToInt.h"

#include <algorithm>

namespace Vyk
{

namespace
{

std::shared_ptr<const Metadata::Metadata> MakeMetadata(const std::shared_ptr<const Exif>& exif)
{
    VYK_PRECONDITION(exif != nullptr);
    return Metadata::Metadata::CreateMetadata_Legacy(*exif);
}

// The side is 2 * radius + 1, so radius 0 still covers one pixel. Around (10.5, 20.5) with radius
// 2 the square starts at (8, 18) and has side 5.
Rect SquareAround(float x, float y, float radius)
{
    radius = std::min(radius, 0x1p29f);  // that reaches around every image, and the square fits
    const int side = TruncateToInt(2 * radius + 1);
    return {TruncateToInt(x - radius), TruncateToInt(y - radius), side, side};
}

}  // namespace

// Uses an empty Exif rather than a null one, which MakeMetadata would reject.
Image::Image() : Image(std::make_shared<const Exif>(), ColorSpace::sRGBColorSpace()) {}

Image::Image(const std::shared_ptr<const Exif>& exif, const ColorSpace& colorSpace)
    : Image(MakeMetadata(exif), colorSpace)
{
}

// Unlike the Exif constructor this one accepts null metadata, and GetExif then returns null.
Image::Image(const std::shared_ptr<const Metadata::Metadata>& metadata, const ColorSpace& colorSpace)
    : metadata_(metadata), colorSpace_(&colorSpace)
{
}

// An exception that left a destructor would end the program, so it is caught and logged. The
// derived part of the object is already gone here: a virtual call through this pointer would reach
// only Image's own functions.
Image::~Image()
{
    CallAndLogExceptions("Vyk::Image::~Image", [this] {
        const RecordScenarioTrace trace(this, ScenarioAction::FromImage::kDestructor, {});
    });
}

// The qualified name is needed because inside the class Size means this function.
Vyk::Size Image::Size() const { return {static_cast<int>(Width()), static_cast<int>(Height())}; }

std::shared_ptr<const Exif> Image::GetExif() const
{
    return metadata_ ? metadata_->GetExifRepresentation() : nullptr;
}

void Image::SetExif(const std::shared_ptr<const Exif>& exif) { metadata_ = MakeMetadata(exif); }

void Image::SetExif(const Exif& exif) { metadata_ = Metadata::Metadata::CreateMetadata_Legacy(exif); }

void Image::SetColorSpace(const ColorSpace& colorSpace) { colorSpace_ = Ref<const ColorSpace>(&colorSpace); }

bool Image::GetActualImageSize(std::uint32_t& width, std::uint32_t& height) const
{
    // Vyk:: selects the free function, which this member would otherwise hide. Without Exif data
    // the caller gets the stored size and false, the same answer as when no JPEG size can be
    // found.
    if (const std::shared_ptr<const Exif> exif = GetExif())
        return Vyk::GetActualImageSize(*this, *exif, width, height);
    width = Width();
    height = Height();
    return false;
}

std::uint32_t Image::GetColorAtPoint(float x, float y, float radius, Color& color) const
{
    return GetAverageColorInRect(SquareAround(x, y, radius), color);
}

std::uint32_t Image::GetColorAtPoint(float x, float y, float radius, ColorCMYK& color) const
{
    return GetAverageColorInRect(SquareAround(x, y, radius), color);
}

std::optional<float> Image::GetGrayLevelAtPoint(float x, float y, float radius) const
{
    return GetAverageGrayLevelInRect(SquareAround(x, y, radius));
}

bool Image::GetHueAtPoint(float x, float y, float radius, float& hue) const
{
    return GetAverageHueInRect(SquareAround(x, y, radius), hue);
}

std::optional<Point2D_T<float>> Image::GetPointFromGrayLevel(float grayLevel, const Point2D_T<float>& point,
                                                             float tolerance) const
{
    return GetPositionFromGrayLevel(grayLevel, point, tolerance);
}

std::optional<Point2D_T<float>> Image::GetPointFromHueValue(float hue, const Point2D_T<float>& point,
                                                            float tolerance) const
{
    return GetPositionFromHueValue(hue, point, tolerance);
}

bool GetActualImageSize(const Image& image, const Exif& exif, std::uint32_t& width, std::uint32_t& height)
{
    return GetJpegImageSize(exif, image.Width(), image.Height(), &width, &height);
}

}  // namespace Vyk
