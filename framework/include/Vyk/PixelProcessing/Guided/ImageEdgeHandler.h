#pragma once

#include <Vyk/Foundation/Geometry/Rect.h>
#include <Vyk/PixelProcessing/Operations/BordersManagementMode.h>

class VYKImage;
class VYKImageInfo;

namespace Vyk
{

/// The edges of an image that a rectangle touches, or beyond which its margin reaches.
struct ROILocation
{
    bool top = false;
    bool bottom = false;
    bool left = false;
    bool right = false;

    friend bool operator==(const ROILocation&, const ROILocation&) = default;
};

/// Lets a filter work on a part of an image as if the image went on beyond its edges. It remembers the bands
/// that it made up last, so each tile needs a handler of its own. The outputs are created here; bands can be
/// added to planar images only.
class VYK_API ImageEdgeHandler
{
public:
    /// The input holds just the rectangle of the full image. It gets a mirrored band on each side that lies
    /// on an edge of that image.
    bool AddMissingBorders(const VYKImage& input, const Rect& roi, const VYKImageInfo& fullImageInfo,
                           unsigned int border, VYKImage& output);

    // The rectangle with its margins, which are made up only where the input has no pixels.

    bool AddMissingBorders(const Rect& roi, const VYKImage& input, unsigned int left, unsigned int right,
                           unsigned int top, unsigned int bottom, BordersManagementMode mode,
                           VYKImage& output);
    bool AddMissingBorders(const Rect& roi, const VYKImage& input, unsigned int border,
                           BordersManagementMode mode, VYKImage& output);
    bool AddMissingBorders(const Rect& inputROI, const VYKImage& input, const Rect& outputROI,
                           BordersManagementMode mode, VYKImage& output);

    /// Whether the rectangle touches an edge of the full image.
    bool IsAlongImageEdge(const VYKImageInfo& info, const Rect& roi);

    /// Whether its margin reaches beyond the pixels; false when it does so by more than the image's size.
    bool IsAlongImageEdge(const VYKImageInfo& info, const Rect& roi, int border);

    /// Copies the rectangle, or everything when no band was made up.
    bool RemoveAddedBorders(const VYKImage& input, const Rect& roi, VYKImage& output);

    /// Strips the bands that were made up. Margins of real pixels stay.
    bool RemoveAddedBorders(const VYKImage& input, VYKImage& output);

    ROILocation GetROILocation() const { return roiLocation_; }
    bool IsEdgeTile() const { return isEdgeTile_; }

private:
    struct Bands;

    bool Surround(const VYKImage& input, const Rect& rect, const Bands& bands, BordersManagementMode mode,
                  VYKImage& output);

    ROILocation roiLocation_;
    Rect validRect_;  ///< the real pixels in the last image with bands
    bool isEdgeTile_ = false;
};

}  // namespace Vyk
