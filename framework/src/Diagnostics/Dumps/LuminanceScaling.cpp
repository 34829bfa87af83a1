/*
 * Converts float luminance to 16-bit integers, scaled so that the largest sample becomes 32767.
 * One pass finds that sample and a second one converts, so the result is relative to the image and
 * does not keep absolute brightness.
 */
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Diagnostics/Dumps/LuminanceScaling.h>

#include "Foundation/Log/FrameworkLog.h"
#include "PixelProcessing/PixelRows.h"

#include <algorithm>
#include <cmath>

namespace Vyk
{

std::unique_ptr<PixelData> ConvertLuminanceImage32fToScaled16s(const PixelData& input)
{
    constexpr const char* name = "Vyk::ConvertLuminanceImage32fToScaled16s";
    constexpr float white = 32767.0f;
    if (input.SampleType() != kSampleType32f || input.SampleLayout() != kSampleLayoutY)
        return FailFmt<nullptr>("{} - only 32f and Y layout input image are supported", name);
    std::unique_ptr<PixelData> output(new PixelData(kSampleType16s, kSampleLayoutY, input.Size(), ""));
    if (!output) LogErrorFmt("{} - failed creating output image", name);
    if (!output || output->IsInvalid()) return output;

    float largest = 0;
    ForEachRow<float>(
        [&](int, int, auto row) {
            // NaN never becomes the largest, as comparisons with it are false.
            for (const float sample : row)
                largest = std::max(largest, sample);
            return true;
        },
        input);
    // An image without positive samples gets scale 0, which avoids a division by zero.
    const float scale = largest > 0 ? white / largest : 0;
    const auto convert = [=](float sample) {
        // With a largest sample of 2 the scale is 16383.5, and a sample of 1 becomes 16384. Zero
        // times infinity gives NaN, which is caught below, before the cast.
        const float value = scale * sample + 0.5f;
        return std::isnan(value) ? std::int16_t{0}
                                 : static_cast<std::int16_t>(std::clamp(value, -white, white));
    };
    for (int y = 0; y < input.Height(); ++y)
        std::ranges::transform(RowOf<float>(input, 0, y), RowOf<std::int16_t>(*output, 0, y).begin(),
                               convert);
    return output;
}

}  // namespace Vyk
