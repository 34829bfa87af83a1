/*
 * Compares images within a tolerance by copying them, or regions of them, into images in memory
 * and leaving the samples to the overloads for those. The return value says whether a comparison
 * could be made and `identical` says how it came out, so callers need both. For two TileImages the
 * main images come first and the additional ones follow only while no difference has turned up.
 * The overload without regions passes the full bounds of each image, and the one with a path loads
 * the file first.
 */
#include <Vyk/Core/CStyle/VYKTileImage.h>
#include <Vyk/Core/Regions/Region.h>
#include <Vyk/Core/TileImage.h>
#include <Vyk/Diagnostics/Comparison/ImageIdentity.h>
#include <Vyk/ImageIO/LoadFunctions.h>

#include "Diagnostics/RegionCopy.h"
#include "Foundation/Log/FrameworkLog.h"

namespace Vyk
{

namespace
{

constexpr const char* kName = "Vyk::AreImagesIdentical";
constexpr const char* kFloatName = "Vyk::AreFloatImagesIdentical";

}  // namespace

bool AreImagesIdentical(const VYKTileImage& first, const Region& firstRegion, const VYKTileImage& second,
                        const Region& secondRegion, bool& identical, int tolerance)
{
    // Set before the checks, so that an early return for a different size, type or layout leaves
    // no stale true behind.
    identical = false;
    if (first.Size() != second.Size())
    {
        LogInfoFmt("{} - image dimensions differ to start with {},{} and {},{}", kName, first.Width(),
                   first.Height(), second.Width(), second.Height());
        return false;
    }
    const SampleType type = first.GetSampleType();
    const SampleLayout layout = first.GetSampleLayout();
    if (type != second.GetSampleType() || layout != second.GetSampleLayout())
    {
        LogInfoFmt("{} - pixel types differ: {} {} - {} {}", kName, type, layout, second.GetSampleType(),
                   second.GetSampleLayout());
        return false;
    }
    // Images for the screen have this format; their alpha does not count.
    const bool dropsAlpha = type == kSampleType8u && layout == kSampleLayoutBGRA_Interlaced;
    // Both copies get the same target layout. The layout of the first image serves for the second
    // one too, since the check above has let only equal layouts through.
    const auto copy = [&](const VYKTileImage& tiles, const Region& region, VYKImage& target) {
        const Rect bounds = region.GetBoundingBox();
        return CopyRegion(tiles, region, &bounds, dropsAlpha ? kSampleLayoutRGB_Planar : layout, target,
                          kName);
    };
    VYKImageLocal firstCopy, secondCopy;
    // The chain stops at the first failed copy, and `identical` then still holds the false from
    // the start.
    return copy(first, firstRegion, firstCopy) && copy(second, secondRegion, secondCopy) &&
           AreImagesIdentical(firstCopy, secondCopy, identical, tolerance);
}

bool AreImagesIdentical(const TileImage& first, const Region& firstRegion, const TileImage& second,
                        const Region& secondRegion, bool& identical, int tolerance)
{
    // Every pair of images is compared with the same two regions, so these apply to the additional
    // images as well as to the main ones.
    const auto compare = [&](const VYKTileImage* a, const VYKTileImage* b) {
        return AreImagesIdentical(*a, firstRegion, *b, secondRegion, identical, tolerance);
    };
    if (!compare(first.GetVYKTileImage(), second.GetVYKTileImage())) return false;
    // A difference in the main image settles the matter. The comparison itself worked, hence true
    // with `identical` at false.
    if (!identical) return true;
    const int count = first.GetNumAdditionalImages();
    // A different number of additional images counts as a difference and not as a failure: the
    // method still returns true.
    if (count != second.GetNumAdditionalImages())
    {
        LogErrorFmt("Images have different numbers of additional images {} vs {}", count,
                    second.GetNumAdditionalImages());
        identical = false;
    }
    // The test of `identical` ends the loop at the first difference. It also keeps the loop from
    // starting when the numbers differ, so an index valid for the first image is never used on a
    // second one with fewer.
    for (int i = 0; i < count && identical; ++i)
        if (!compare(first.GetAdditionalVYKTileImage(i), second.GetAdditionalVYKTileImage(i)))
            return FailFmt("{}::Comparison error occurred for additional image #{}", kName, i);
    return true;
}

bool AreImagesIdentical(const TileImage& first, const TileImage& second, bool& identical, int tolerance)
{
    return AreImagesIdentical(first, first.GetVYKTileImage()->Bounds(), second,
                              second.GetVYKTileImage()->Bounds(), identical, tolerance);
}

bool AreImagesIdentical(const TileImage& image, const std::string& path, bool& identical, int tolerance)
{
    VYKImageLocal loaded, copy;
    if (!VYKImage_Load(loaded, path, nullptr, nullptr)) return false;
    // The copy keeps the sample type and layout of the image. The loaded file is not converted to
    // match them here.
    if (!image.CopyToNewVYKImage(copy, image.GetSampleType(), image.GetSampleLayout()))
        return FailFmt("{}: Cannot CreateCopySubImageSync", kName);
    return AreImagesIdentical(loaded, copy, identical, tolerance);
}

// A null image gives false and leaves `identical` as the caller set it.
bool AreImagesIdentical(const TileImage* image, const std::string& path, bool& identical, int tolerance)
{
    return image && AreImagesIdentical(*image, path, identical, tolerance);
}

// Compares whole main images only, each copied in its own sample type and layout; additional
// images play no part. A failed copy is logged and ends the chain before the comparison.
bool AreFloatImagesIdentical(const TileImage& first, const TileImage& second, bool& identical,
                             float tolerance)
{
    const auto copy = [](const TileImage& image, VYKImage& target, int line, const char* name) {
        return image.CopyToNewVYKImage(target, image.GetSampleType(), image.GetSampleLayout()) ||
               FailFmt("{}:{}: Cannot create {}", kFloatName, line, name);
    };
    VYKImageLocal firstCopy, secondCopy;
    return copy(first, firstCopy, 320, "imageLocal1") && copy(second, secondCopy, 327, "imageLocal2") &&
           AreFloatImagesIdentical(firstCopy, secondCopy, identical, tolerance);
}

}  // namespace Vyk
