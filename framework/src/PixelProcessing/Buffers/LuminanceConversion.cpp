/*
 * Reduces red, green and blue planes to a single plane, either through the tools' own 8-bit
 * conversion or as a weighted integer sum followed by a right shift. The image functions split
 * their input into channel buffers with ConvertPlanes and pass these to the buffer functions.
 * Those check that the planes fit together before reading a sample. Positions and extent come from
 * the red plane's valid rect, which the other planes and the output must include.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/PixelProcessing/Buffers/LuminanceConversion.h>
#include <Vyk/PixelProcessing/ImageTools/ImageTools.h>

#include "PixelProcessing/Buffers/Operands.h"

using namespace Vyk;

namespace
{

struct ColorPlanes
{
    const VYKBuffer *red, *green, *blue;
};

// The weights are whole numbers scaled by 2 to the power of shift. When they add up to exactly
// that power, equal red, green and blue samples come out unchanged.
struct Weights
{
    int red, green, blue, shift;
};

bool CanSum(const ColorPlanes& planes, const VYKBuffer* output, int bits)
{
    const auto [red, green, blue] = planes;
    if (!HaveDepth(bits, red, green, blue, output) || !Matches(green, red) || !Matches(blue, red) ||
        !Covers(output, red))
        return false;
    // The tools' 8-bit conversion takes one row step for its three source planes, so their row
    // sizes have to agree. The 16-bit path reads each plane with its own step.
    return bits != 8 || (green->GetRowByteSize() == red->GetRowByteSize() &&
                         blue->GetRowByteSize() == red->GetRowByteSize());
}

template <class From, class To>
bool SumPlanes(const ColorPlanes& planes, VYKBuffer& output, const Weights& weights)
{
    const WorkArea area(*planes.red);
    return ForEachSample(
        area.width, area.height,
        [weights](int red, int green, int blue, To& sum) {
            // The mask keeps the shift within 0 to 31, as shifting a 32-bit int by more is
            // undefined. The shift drops the fraction without rounding, and Saturate then limits
            // the sum to the range of the output type.
            sum = Saturate<To>((red * weights.red + green * weights.green + blue * weights.blue) >>
                               (weights.shift & 31));
        },
        area.Read<From>(*planes.red), area.Read<From>(*planes.green), area.Read<From>(*planes.blue),
        area.Write<To>(output));
}

bool Sum(const ColorPlanes& planes, VYKBuffer* output, int bits, const Weights& weights)
{
    if (!CanSum(planes, output, bits)) return false;
    return SwitchOnIntegerTypes(*planes.red, *output, [&]<class From, class To>() {
        // Equal depth does not tell signed from unsigned 16-bit samples. SumPlanes reads the three
        // planes as From, the type of red, so green and blue must have that very type.
        const auto isAlike = []<class T>() { return std::is_same_v<T, From>; };
        return SwitchOnIntegerType(*planes.green, isAlike) && SwitchOnIntegerType(*planes.blue, isAlike) &&
               SumPlanes<From, To>(planes, *output, weights);
    });
}

/// Calls convert(tools, red, green, blue, output, arguments...).
template <class Convert, class... Arguments>
bool ConvertPlanes(Convert convert, const ImageTools* tools, const VYKImage* input, VYKBuffer* output,
                   Arguments... arguments)
{
    if (!tools || !HasPlanes(input)) return false;
    // The channel buffers are locals that must last until convert returns, so convert must not
    // keep their addresses.
    const VYKBuffer red = GetChannelBuffer(*input, 0);
    // With fewer than three channels there is nothing to weigh, and the first is copied as it is.
    // CopyPixels then demands that the output has the same size, type and layout.
    if (input->GetNbChannels() < 3) return CopyPixels(&red, output);
    const VYKBuffer green = GetChannelBuffer(*input, 1), blue = GetChannelBuffer(*input, 2);
    return convert(tools, &red, &green, &blue, output, arguments...);
}

}  // namespace

bool RGB2YConversionBuffer8u(const ImageTools* tools, const VYKBuffer* red, const VYKBuffer* green,
                             const VYKBuffer* blue, VYKBuffer* output)
{
    if (!tools || !CanSum({red, green, blue}, output, 8)) return false;
    const WorkArea area(*red);
    const auto first = area.Read<std::uint8_t>(*red);
    const auto target = area.Write<std::uint8_t>(*output);
    // The area is built from red, so each pointer starts at the same pixel coordinates, wherever
    // the valid rects of the other buffers begin.
    const std::uint8_t* planes[3] = {first.first, area.Read<std::uint8_t>(*green).first,
                                     area.Read<std::uint8_t>(*blue).first};
    return tools->RGB2YConversion8u(planes, target.first, area.width, area.height, first.step, target.step);
}

bool RGB2YConversionBufferEx8u(const ImageTools* tools, const VYKBuffer* red, const VYKBuffer* green,
                               const VYKBuffer* blue, VYKBuffer* output, int redWeight, int greenWeight,
                               int blueWeight, int shift)
{
    return tools && Sum({red, green, blue}, output, 8, {redWeight, greenWeight, blueWeight, shift});
}

bool RGB2YConversionBufferEx16s(const ImageTools* tools, const VYKBuffer* red, const VYKBuffer* green,
                                const VYKBuffer* blue, VYKBuffer* output, int redWeight, int greenWeight,
                                int blueWeight, int shift)
{
    return tools && Sum({red, green, blue}, output, 16, {redWeight, greenWeight, blueWeight, shift});
}

bool RGB2YConversionImage8u(const ImageTools* tools, const VYKImage* input, VYKBuffer* output)
{
    return ConvertPlanes(RGB2YConversionBuffer8u, tools, input, output);
}

bool RGB2YConversionImageEx8u(const ImageTools* tools, const VYKImage* input, VYKBuffer* output,
                              int redWeight, int greenWeight, int blueWeight, int shift)
{
    return ConvertPlanes(RGB2YConversionBufferEx8u, tools, input, output, redWeight, greenWeight, blueWeight,
                         shift);
}

bool RGB2YConversionImageEx16s(const ImageTools* tools, const VYKImage* input, VYKBuffer* output,
                               int redWeight, int greenWeight, int blueWeight, int shift)
{
    return ConvertPlanes(RGB2YConversionBufferEx16s, tools, input, output, redWeight, greenWeight, blueWeight,
                         shift);
}

bool RGB2YConversionImage(const ImageTools* tools, const VYKImage* input, VYKBuffer* output)
{
    if (HaveDepth(8, input, output)) return RGB2YConversionImage8u(tools, input, output);
    // The weights add up to 1024, which is 1 << 10. Samples 1000, 2000 and 3000 give 306000 +
    // 1202000 + 351000 = 1859000, and shifted by 10 that is 1815.
    return HaveDepth(16, input, output) && RGB2YConversionImageEx16s(tools, input, output, 306, 601, 117, 10);
}

bool RGB2AverageConversionImage(const ImageTools* tools, const VYKImage* input, VYKBuffer* output)
{
    // Thirds cannot be expressed exactly in 256 parts, so green gets the spare one: 85 + 86 + 85 =
    // 256. Samples 30, 60 and 90 give 15360 >> 8 = 60.
    if (HaveDepth(8, input, output)) return RGB2YConversionImageEx8u(tools, input, output, 85, 86, 85, 8);
    return HaveDepth(16, input, output) && RGB2YConversionImageEx16s(tools, input, output, 85, 86, 85, 8);
}
