/*
 * Resamples an image plane by plane through maps of x and y coordinates held as floats. A caller
 * passes either one pair of maps shared by the planes or a pair for each plane; the first form
 * fills arrays and calls the second. MapPlane then checks one pair of planes and picks the
 * remapping function by sample type and depth.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/PixelProcessing/Buffers/MapTransform.h>

#include "PixelProcessing/Buffers/Operands.h"
#include "PixelProcessing/ImageTools/PlaneRemap.h"

#include <array>

using namespace Vyk;

namespace
{

bool MapPlane(const ImageTools& tools, const VYKBuffer& src, const float* xMap, const float* yMap,
              VYKBuffer& dst, ImageTools::InterpolationType interpolation)
{
    if (!xMap || !yMap || !Matches(&dst, &src) || IsInterlaced(src) ||
        !HaveDepth(src.GetChannelBitCount(), &dst) || !HasAllPixels(&src))
        return false;
    // Samples of a type the tools cannot calculate with may still be moved unchanged, so these are
    // accepted for nearest-neighbour mapping alone.
    const bool canCompute =
        GetToolsType(src) != kSampleTypeUnknown && GetToolsType(dst) != kSampleTypeUnknown;
    if (!canCompute && interpolation != ImageTools::InterpolationType::Nearest) return false;

    const WorkArea area(src);
    // Map rows are packed without padding and steps are in bytes: a plane 640 wide has map rows of
    // 2560 bytes. Interleaved buffers were refused above, so the area's width equals the pixel
    // count.
    const int mapStep = area.width * static_cast<int>(sizeof(float));
    // The argument serves only to name the sample type. Both planes are addressed through the
    // source's area, so they start at the same pixel.
    const auto pairOf = [&]<class T>(T) {
        const auto from = area.Read<T>(src);
        const auto to = area.Write<T>(dst);
        return PlanePair<T>{from.first, to.first, area.width, area.height, from.step, to.step};
    };
    const auto map = [&](auto remap, const auto& planes) {
        return (tools.*remap)(planes.src, xMap, yMap, planes.dst, planes.width, planes.height, interpolation,
                              planes.srcStep, mapStep, mapStep, planes.dstStep);
    };
    // The tools have no function for signed samples.
    if (src.GetSampleType() == kSampleType16s &&
        tools.GetImplementationType() != ImageTools::ImplementationType::Portable)
        return RemapPlane(pairOf(std::int16_t{}), {xMap, mapStep}, {yMap, mapStep}, interpolation);
    if (HaveDepth(8, &src)) return map(&ImageTools::ReMap8u, pairOf(std::uint8_t{}));
    return HaveDepth(16, &src) ? map(&ImageTools::ReMap16u, pairOf(std::uint16_t{}))
                               : map(&ImageTools::ReMap32f, pairOf(0.0f));
}

}  // namespace

bool MapTransformImage(const ImageTools* tools, const VYKImage* src, const float* xMap, const float* yMap,
                       VYKImage* dst, ImageTools::InterpolationType interpolation)
{
    // The arrays have room for the largest channel count, so no plane can index past them. A null
    // map is copied into the slots and refused later by MapPlane.
    std::array<const float*, uiVYKImageNbChannelsMax> xMaps, yMaps;
    xMaps.fill(xMap);
    yMaps.fill(yMap);
    return MapTransformImage(tools, src, xMaps.data(), yMaps.data(), dst, interpolation);
}

bool MapTransformImage(const ImageTools* tools, const VYKImage* src, const float* const* xMaps,
                       const float* const* yMaps, VYKImage* dst, ImageTools::InterpolationType interpolation)
{
    const auto map = [&](int plane, const VYKBuffer* from, VYKBuffer* to) {
        return MapPlane(*tools, *from, xMaps[plane], yMaps[plane], *to, interpolation);
    };
    // The tools and both arrays are tested first because the lambda dereferences them. Each array
    // must hold an entry for every plane that is visited.
    return tools && xMaps && yMaps && ForEachChannelBuffer(map, src, dst);
}
