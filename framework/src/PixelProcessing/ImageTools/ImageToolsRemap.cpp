/*
 * Provides flood filling and remapping for ImageToolsIPP, and base class versions that only fail.
 * The fill wraps the caller's memory in an OpenCV matrix and works in place; the three remaps
 * bundle their arguments and leave the work to RemapPlane.
 */
#include "Foundation/Log/FrameworkLog.h"
#include "PixelProcessing/ImageTools/ImageToolsIPP.h"
#include "PixelProcessing/ImageTools/PlaneRemap.h"

#include <opencv2/imgproc.hpp>

using namespace Vyk;

bool ImageTools::FloodFill8u(std::uint8_t*, int, int, int, int, int, int&, int&, int&, int&) const
{
    // Fails without a message, unlike the remaps below, and leaves the four box arguments as they
    // were.
    return false;
}

bool ImageTools::ReMap8u(const std::uint8_t*, const float*, const float*, std::uint8_t*, int, int,
                         const InterpolationType&, int, int, int, int) const
{
    return FailFmt("{} C version is not implemented", "ImageToolsC::ReMap8u");
}

bool ImageTools::ReMap16u(const std::uint16_t*, const float*, const float*, std::uint16_t*, int, int,
                          const InterpolationType&, int, int, int, int) const
{
    return FailFmt("{} C version is not implemented", "ImageToolsC::ReMap16u");
}

bool ImageTools::ReMap32f(const float*, const float*, const float*, float*, int, int,
                          const InterpolationType&, int, int, int, int) const
{
    return FailFmt("{} C version is not implemented", "ImageToolsC::ReMap32f");
}

bool ImageToolsIPP::FloodFill8u(std::uint8_t* image, int width, int height, int step, int seedX, int seedY,
                                int& left, int& top, int& right, int& bottom) const
{
    // Returns before the box arguments are assigned, as does the size check that follows; the
    // largest side accepted is 65534.
    if (width < 1 || height < 1) return false;
    // OpenCV keeps places in 16 bits.
    if (std::max(width, height) >= std::numeric_limits<std::uint16_t>::max())
        return FailFmt("{}: {} x {} samples are too many", "ImageToolsIPP::FloodFill8u", width, height);
    // Starts as the whole image, which is also what the caller gets when the seed is unusable.
    cv::Rect bounds(0, 0, width, height);
    // The right and lower edges are exclusive: with a width of 10, seedX may be 0 to 9.
    const bool hasSeed = image && bounds.contains({seedX, seedY});
    if (hasSeed)
    {
        constexpr int neighbours = 4;
        // The matrix borrows image and copies nothing, so the fill changes the caller's samples. A
        // step smaller than the width, such as 0, is taken as rows without gaps.
        cv::Mat samples(height, width, CV_8U, image, std::max(step, width));
        // Both tolerances are 0, so the fill spreads only over samples equal to the seed, through
        // their four direct neighbours and not diagonally. It overwrites bounds with the box of
        // the filled area.
        cv::floodFill(samples, {seedX, seedY}, 255, &bounds, 0, 0, neighbours);
    }
    left = bounds.x;
    top = bounds.y;
    // Turns position and size into an inclusive edge: x 3 and width 4 give right 6.
    right = bounds.x + bounds.width - 1;
    bottom = bounds.y + bounds.height - 1;
    return hasSeed;
}

bool ImageToolsIPP::ReMap8u(const std::uint8_t* src, const float* xMap, const float* yMap, std::uint8_t* dst,
                            int width, int height, const InterpolationType& interpolation, int srcStep,
                            int xMapStep, int yMapStep, int dstStep) const
{
    // The maps carry their own steps, because their rows are floats while those of the images are
    // bytes.
    return RemapPlane(PlanePair{src, dst, width, height, srcStep, dstStep}, {xMap, xMapStep},
                      {yMap, yMapStep}, interpolation);
}

bool ImageToolsIPP::ReMap16u(const std::uint16_t* src, const float* xMap, const float* yMap,
                             std::uint16_t* dst, int width, int height,
                             const InterpolationType& interpolation, int srcStep, int xMapStep, int yMapStep,
                             int dstStep) const
{
    return RemapPlane(PlanePair{src, dst, width, height, srcStep, dstStep}, {xMap, xMapStep},
                      {yMap, yMapStep}, interpolation);
}

bool ImageToolsIPP::ReMap32f(const float* src, const float* xMap, const float* yMap, float* dst, int width,
                             int height, const InterpolationType& interpolation, int srcStep, int xMapStep,
                             int yMapStep, int dstStep) const
{
    return RemapPlane(PlanePair{src, dst, width, height, srcStep, dstStep}, {xMap, xMapStep},
                      {yMap, yMapStep}, interpolation);
}
