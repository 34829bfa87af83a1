/*
 * Reduces an image to a single plane by minimum, luminance, average or maximum once the output's
 * format has been checked, and returns the result of the function that does it.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/PixelProcessing/Buffers/LuminanceConversion.h>
#include <Vyk/PixelProcessing/Buffers/PlaneExtremes.h>
#include <Vyk/PixelProcessing/Conversion/SinglePlaneConversion.h>

#include "Foundation/Log/FrameworkLog.h"

bool ConvertToSinglePlane(const VYKImage& input, VYKImage& output, const ImageTools* tools,
                          SinglePlaneConversionMode mode)
{
    if (output.GetNbChannels() >= 2) return Vyk::FailFmt("{}: Output image has more than 1 plan", __func__);
    if (input.GetSampleType() != output.GetSampleType()) return false;
    // The layouts have to agree only if the input has one channel already; otherwise the reduction
    // changes the layout anyway.
    if (input.GetNbChannels() == 1 && input.GetSampleLayout() != output.GetSampleLayout()) return false;
    switch (mode)
    {
        case SinglePlaneConversionMode::Minimum: return MinAllBuffersImage(tools, &input, &output);
        case SinglePlaneConversionMode::Luminance: return RGB2YConversionImage(tools, &input, &output);
        case SinglePlaneConversionMode::Average: return RGB2AverageConversionImage(tools, &input, &output);
        // A mode not listed above takes the maximum, too.
        default: return MaxAllBuffersImage(tools, &input, &output);
    }
}
