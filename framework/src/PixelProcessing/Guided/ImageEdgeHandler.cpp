/*
 * Surrounds an image tile with made-up borders where real pixels are missing, and cuts them off
 * again. The AddMissingBorders overloads work out a band for each side and pass them to Surround,
 * which creates the larger image, copies the pixels to its middle and fills the bands. Where no
 * band is needed, the pixels are just copied. The handler remembers in isEdgeTile_ and validRect_
 * what was added, and RemoveAddedBorders relies on both, so it has to follow the matching
 * AddMissingBorders on the same handler.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Foundation/Profiling/Profiling.h>
#include <Vyk/PixelProcessing/Guided/ImageEdgeHandler.h>
#include <Vyk/PixelProcessing/Operations/PixelBorders.h>
#include <Vyk/PixelProcessing/Operations/PixelCopy.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "PixelProcessing/Buffers/Operands.h"

#include <utility>

namespace Vyk
{

/// Widths around a rectangle. They come from unsigned numbers, and their sums must not wrap.
struct ImageEdgeHandler::Bands
{
    std::int64_t left;
    std::int64_t right;
    std::int64_t top;
    std::int64_t bottom;

    // The order top, bottom, left, right differs from that of the fields, so the values must not
    // be passed in field order. A band of zero or less sets no side.
    ROILocation GetSides() const { return {top > 0, bottom > 0, left > 0, right > 0}; }
    bool IsEmpty() const { return GetSides() == ROILocation(); }

    /// The rectangle with these bands, as far as it lies in the image.
    Rect GrowInside(const Rect& roi, const Rect& image) const
    {
        // Allows one past the last column, because the result also serves as the exclusive right
        // end. A rectangle wholly outside the image thus shrinks to width 0.
        const auto column = [&](std::int64_t x) {
            return static_cast<int>(std::clamp<std::int64_t>(x, image.GetLeft(), image.GetRight() + 1));
        };
        const auto row = [&](std::int64_t y) {
            return static_cast<int>(std::clamp<std::int64_t>(y, image.GetTop(), image.GetBottom() + 1));
        };
        const int x = column(roi.GetX() - left), y = row(roi.GetY() - top);
        // The band stands first in each sum, so that the whole sum is done in 64 bits.
        return {x, y, column(right + roi.GetX() + roi.GetWidth()) - x,
                row(bottom + roi.GetY() + roi.GetHeight()) - y};
    }

    /// What the rectangle with these bands has more than its part in the image.
    Bands GetMissing(const Rect& roi, const Rect& inside) const
    {
        // For a rectangle that starts at column 5 of an image starting at 0, a left band of 8 is
        // cut at 0, and 8 + 0 - 5 = 3 columns are missing.
        return {left + inside.GetX() - roi.GetX(),
                right + roi.GetX() + roi.GetWidth() - (inside.GetRight() + 1),
                top + inside.GetY() - roi.GetY(),
                bottom + roi.GetY() + roi.GetHeight() - (inside.GetBottom() + 1)};
    }
};

namespace
{

constexpr const char* kAdd = "Vyk::ImageEdgeHandler::AddMissingBorders";
constexpr const char* kRemove = "Vyk::ImageEdgeHandler::RemoveAddedBorders";

/// Pixels that stay when their image is also the output, and is made anew.
class Source
{
public:
    // Has to be made before the output is touched, because input and output may be the same
    // object.
    Source(const VYKImage& input, const Rect& rect) : image_(input), rect_(rect) {}

    bool CreateOutput(const char* function, std::int64_t width, std::int64_t height, const char* label,
                      VYKImage& output) const
    {
        // Memory of the right size would be kept.
        if (output.GetChannelBufferAddress(0) == image_.GetChannelBufferAddress(0)) output.Destroy();
        // The sizes are checked before the casts, so that sums of large borders fail here instead
        // of wrapping. Type and layout come from the held image, since the input itself may just
        // have been destroyed as the output.
        return (std::in_range<int>(width) && std::in_range<int>(height) &&
                VYKImage_Create(&output, static_cast<int>(width), static_cast<int>(height),
                                image_.GetSampleType(), image_.GetSampleLayout(), nullptr, label)) ||
               FailFmt("{}: Create image failed while handling image edges.", function);
    }

    bool CopyTo(VYKImage& output, const Rect& target) const
    {
        if (!HasPixels(&image_)) return false;
        const auto from = image_.GetSubPixelData(rect_);
        const auto to = output.GetSubPixelData(target);
        return from && to && ip_ipp::CopyPixelData(*from, *to);
    }

private:
    VYKMemoryImage image_;
    Rect rect_;
};

// The output gets exactly the size of the rectangle, so the copied pixels start at its first one.
bool CutOut(const char* function, const VYKImage& input, const Rect& rect, const char* label,
            VYKImage& output)
{
    const Source source(input, rect);
    return source.CreateOutput(function, rect.GetWidth(), rect.GetHeight(), label, output) &&
           source.CopyTo(output, output.GetValidRect());
}

// Leaves no half-filled image to the caller. The message needs one placeholder, which receives the
// function name.
bool Discard(VYKImage& output, const char* message)
{
    output.Destroy();
    return FailFmt(message, kAdd);
}

}  // namespace

bool ImageEdgeHandler::Surround(const VYKImage& input, const Rect& rect, const Bands& bands,
                                BordersManagementMode mode, VYKImage& output)
{
    const Source source(input, rect);
    if (!source.CreateOutput(kAdd, bands.left + rect.GetWidth() + bands.right,
                             bands.top + rect.GetHeight() + bands.bottom, "outputImage", output))
        return false;
    // The casts lose nothing, because CreateOutput has accepted the sums. This is where the copied
    // pixels lie in the output, and RemoveAddedBorders later cuts along it.
    validRect_ = {static_cast<int>(bands.left), static_cast<int>(bands.top), rect.GetWidth(),
                  rect.GetHeight()};
    if (!source.CopyTo(output, validRect_))
        return Discard(output, "{}: Copy buffer failed while handling image physical edges.");
    // Source and target are the same pixels: the bands are filled in place from the middle, so the
    // copy has to be done before.
    const auto pixels = output.GetPixelData();
    if (!ExtendPixelData(*pixels, *pixels, validRect_.GetX(), static_cast<int>(bands.right),
                         validRect_.GetY(), static_cast<int>(bands.bottom), mode))
        return Discard(output, "{}: Replicate borders buffer failed while handling image physical edges.");
    // Set only after success, so a failure above leaves the value of an earlier call.
    isEdgeTile_ = true;
    return true;
}

bool ImageEdgeHandler::AddMissingBorders(const VYKImage& input, const Rect& roi,
                                         const VYKImageInfo& fullImageInfo, unsigned int border,
                                         VYKImage& output)
{
    const ProfilingScope scope({"ImageEdgeHandler", "AddMissingBorders", "UniqueBorder"});
    // This call also sets roiLocation_, from which the bands are made further down.
    if (!IsAlongImageEdge(fullImageInfo, roi))
    {
        isEdgeTile_ = false;
        return CutOut(kAdd, input, input.GetValidRect(), "NoBorder", output);
    }
    // The input has to be the tile alone, as large as its rectangle in the full image, since the
    // border goes directly around it.
    if (input.GetValidRect().GetSize() != roi.GetSize())
        return Discard(output, "{}: Copy buffer failed while handling image physical edges.");
    // A tile of 512 by 512 that touches just the top and left edges, with border 16, gets bands at
    // those two sides and grows to 528 by 528.
    const auto [top, bottom, left, right] = roiLocation_;
    const Bands bands{left ? border : 0, right ? border : 0, top ? border : 0, bottom ? border : 0};
    return Surround(input, input.GetValidRect(), bands, BordersManagementMode::mirrorBorder, output);
}

bool ImageEdgeHandler::AddMissingBorders(const Rect& roi, const VYKImage& input, unsigned int left,
                                         unsigned int right, unsigned int top, unsigned int bottom,
                                         BordersManagementMode mode, VYKImage& output)
{
    const ProfilingScope scope({"ImageEdgeHandler", "AddMissingBorders", "FourBorders"});
    const Bands margins{left, right, top, bottom};
    // Margins are taken from the input as far as it has pixels, and only the rest is made up. For
    // an input of 100 columns, a rectangle of the first 20 and margins of 8, columns 0 to 27 are
    // copied and 8 are added at the left, which makes 36.
    const Rect inside = margins.GrowInside(roi, input.GetValidRect());
    if (inside.IsEmpty()) return FailFmt("{} : Invalid ROI", kAdd);
    const Bands missing = margins.GetMissing(roi, inside);
    roiLocation_ = missing.GetSides();
    // Here validRect_ covers the real margin pixels too, so RemoveAddedBorders without a rectangle
    // takes off just the made-up ones.
    if (!missing.IsEmpty()) return Surround(input, inside, missing, mode, output);
    isEdgeTile_ = false;
    return CutOut(kAdd, input, inside, "NoBorder", output);
}

bool ImageEdgeHandler::AddMissingBorders(const Rect& roi, const VYKImage& input, unsigned int border,
                                         BordersManagementMode mode, VYKImage& output)
{
    return AddMissingBorders(roi, input, border, border, border, border, mode, output);
}

bool ImageEdgeHandler::AddMissingBorders(const Rect& inputROI, const VYKImage& input, const Rect& outputROI,
                                         BordersManagementMode mode, VYKImage& output)
{
    if (!outputROI.Includes(inputROI))
        return FailFmt("{} : inputROI must be completely inside outputROI", kAdd);
    // With a border of zero, what is missing is the part of outputROI that lies outside the input.
    return AddMissingBorders(outputROI, input, 0, mode, output);
}

bool ImageEdgeHandler::IsAlongImageEdge(const VYKImageInfo& info, const Rect& roi)
{
    // Compares with the edges of the full image, whose coordinates start at 0: with a width of
    // 100, a last column of 99 sets the right side. A rectangle that touches no edge clears all
    // sides.
    roiLocation_ = {roi.GetTop() == 0, roi.GetBottom() == info.GetHeight() - 1, roi.GetLeft() == 0,
                    roi.GetRight() == info.GetWidth() - 1};
    return roiLocation_ != ROILocation();
}

bool ImageEdgeHandler::IsAlongImageEdge(const VYKImageInfo& info, const Rect& roi, int border)
{
    // Cleared first, so that the error below leaves no side set from an earlier call.
    roiLocation_ = {};
    const Bands margins{border, border, border, border};
    const Bands missing = margins.GetMissing(roi, margins.GrowInside(roi, info.GetValidRect()));
    // A missing band may be as large as the image but not larger: for an image of 50 rows that the
    // rectangle fills, a border of 60 is an error.
    if (std::max(missing.top, missing.bottom) > info.GetHeight() ||
        std::max(missing.left, missing.right) > info.GetWidth())
        return FailFmt(
            "{}: error in adding missing borders: image is too small for the required border {}, image size "
            "{},{} : need to add l,r,t,b {},{},{},{}",
            VYK_FUNCTION, border, info.GetWidth(), info.GetHeight(), missing.left, missing.right, missing.top,
            missing.bottom);
    roiLocation_ = missing.GetSides();
    return !missing.IsEmpty();
}

bool ImageEdgeHandler::RemoveAddedBorders(const VYKImage& input, const Rect& roi, VYKImage& output)
{
    const ProfilingScope scope({"ImageEdgeHandler", "RemoveAddedBorders"});
    // Nothing was added to this tile, so the rectangle is ignored and the whole input is copied.
    if (!isEdgeTile_) return CutOut(kRemove, input, input.GetValidRect(), "", output);
    // The rectangle counts in the coordinates of the image with borders, not in those of the full
    // image.
    if (!input.GetValidRect().Includes(roi))
        return FailFmt("{}: Specified ROI is outside image with borders ", kRemove);
    return CutOut(kRemove, input, roi, "outputImage", output);
}

bool ImageEdgeHandler::RemoveAddedBorders(const VYKImage& input, VYKImage& output)
{
    // Uses the rectangle that Surround stored last, which has no effect if the latest tile needed
    // no borders.
    return RemoveAddedBorders(input, validRect_, output);
}

}  // namespace Vyk
