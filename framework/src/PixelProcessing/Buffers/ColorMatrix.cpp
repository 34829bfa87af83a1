/*
 * Passes three-plane images to the matrix operations of ImageTools, with or without a lookup
 * table. WithPlanes checks the images, finds the sample type and gathers the plane addresses; the
 * public functions supply a generic callback that selects the 8-bit or 16-bit operation at compile
 * time.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/PixelProcessing/Buffers/ColorMatrix.h>
#include <Vyk/PixelProcessing/ImageTools/ImageTools.h>

#include "PixelProcessing/Buffers/Operands.h"

using namespace Vyk;

namespace
{

/// Calls apply(sources, targets, width, height, source step, target step).
template <class Apply>
bool WithPlanes(const ImageTools* tools, const VYKImage* in, VYKImage* out, const Apply& apply)
{
    // The address arrays hold exactly three planes, and both images are read through one T, so the
    // channel count and the types must agree. The output may be larger than the input.
    if (!tools || !Covers(out, in) || in->GetNbChannels() != 3 || !HaveSamePlanes(in, out) ||
        GetToolsType(*out) != GetToolsType(*in))
        return false;
    const WorkArea area(*in);
    const auto run = [&]<class T>(T) {
        const T* sources[3];
        T* targets[3];
        for (int plane = 0; plane < 3; ++plane)
        {
            sources[plane] = area.Read<T>(*in, plane).first;
            targets[plane] = area.Write<T>(*out, plane).first;
        }
        // One step per image is taken from its first plane and serves for all three.
        return apply(sources, targets, area.width, area.height, area.Read<T>(*in).step,
                     area.Read<T>(*out).step);
    };
    // Besides 8 bits only signed 16-bit samples are accepted; other types give false without a
    // call.
    return HaveDepth(8, in) ? run(std::uint8_t{})
                            : GetToolsType(*in) == kSampleType16s && run(std::int16_t{});
}

}  // namespace

bool ApplyMatrixImage(const ImageTools* tools, const VYKImage* in, VYKImage* out, const int matrix[3][3],
                      unsigned int scaleShift)
{
    // The pack carries width, height and both steps through unchanged, in the order the operations
    // expect.
    return WithPlanes(tools, in, out, [&]<class T>(const T** sources, T** targets, auto... extent) {
        if constexpr (sizeof(T) == 1)
            return tools->ApplyMatrix8u(sources, targets, matrix, scaleShift, extent...);
        else
            return tools->ApplyMatrix16s(sources, targets, matrix, scaleShift, extent...);
    });
}

bool ApplyMatrixLUTImage(const ImageTools* tools, const VYKImage* in, VYKImage* out, const int matrix[3][3],
                         unsigned int scaleShift, const void* lut, int low, int high)
{
    return WithPlanes(tools, in, out, [&]<class T>(const T** sources, T** targets, auto... extent) {
        // The untyped table must hold elements of the image's own sample type: bytes for 8-bit
        // images, signed shorts for 16-bit ones.
        const auto* const table = static_cast<const T*>(lut);
        // Both limits are narrowed to the sample type, so they must lie within its range; 256
        // would become 0 for bytes.
        const auto lowest = static_cast<T>(low), highest = static_cast<T>(high);
        if constexpr (sizeof(T) == 1)
            return tools->ApplyMatrixLUT8u(sources, targets, matrix, scaleShift, table, lowest, highest,
                                           extent...);
        else
            return tools->ApplyMatrixLUT16s(sources, targets, matrix, scaleShift, table, lowest, highest,
                                            extent...);
    });
}
