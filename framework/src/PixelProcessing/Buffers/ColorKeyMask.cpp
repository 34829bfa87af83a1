/*
 * Computes a mask that is strong where a pixel's luminance and its red, green and blue relative to
 * that luminance all fall within given ranges. Each of the four values is weighed by a Window with
 * soft edges, and the weights are multiplied in fixed point, so leaving one range is enough for 0.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/PixelProcessing/Buffers/ColorKeyMask.h>

#include "PixelProcessing/Buffers/Operands.h"

#include <array>

using namespace Vyk;

namespace
{

// A trapezoid: zero up to start, rising to full weight at fullStart, level until fullEnd and back
// to zero at end.
struct Window
{
    std::int64_t start, fullStart, fullEnd, end;

    // Strict order keeps both divisors in Weigh above zero. A transition of 0 is therefore
    // refused.
    bool IsValid() const { return start < fullStart && fullStart < fullEnd && fullEnd < end; }

    std::int64_t Weigh(std::int64_t value, int precision) const
    {
        if (value <= start || value >= end) return 0;
        // With precision 7, a value halfway up the slope gives 64 of 128.
        if (value < fullStart) return ((value - start) << precision) / (fullStart - start);
        return value > fullEnd ? ((end - value) << precision) / (end - fullEnd) : 1 << precision;
    }
};

}  // namespace

bool ComputeMask(const VYKImage* src, VYKImage* mask, int transition, int precision, const int lows[4],
                 const int highs[4])
{
    constexpr int kHighestPrecision = 7;
    if (!Matches(mask, src) || src->GetNbChannels() != 3 || mask->GetNbChannels() != 1 ||
        !HaveDepth(8, mask) || precision < 0 || precision > kHighestPrecision || !lows || !highs)
        return false;

    const auto makeWindow = [&](int element, int shift, int divisor) {
        const auto scale = [=](std::int64_t number) { return (number << shift) / divisor; };
        const std::int64_t low = lows[element], high = highs[element];
        return Window{scale(low - transition), scale(low), scale(high), scale(high + transition)};
    };
    // The colour limits are percentages of luminance: 150 at precision 7 becomes 192, or one and a
    // half times. The last window takes plain luminance. Green uses element 2 and blue element 1.
    const std::array windows{makeWindow(0, precision, 100), makeWindow(2, precision, 100),
                             makeWindow(1, precision, 100), makeWindow(3, 0, 1)};
    if (!std::ranges::all_of(windows, &Window::IsValid)) return false;

    const auto weigh = [&](int red, int green, int blue, std::uint8_t& result) {
        // The weights add up to 1024, so a gray pixel keeps its value.
        const int luminance = (307 * red + 615 * green + 102 * blue) >> 10;
        std::int64_t weight = windows[3].Weigh(luminance, precision);
        const int samples[] = {red, green, blue};
        // Stops at the first zero weight. Black has no ratios to compute, so 0 stands in and
        // avoids the division.
        for (int i = 0; i < 3 && weight != 0; ++i)
            weight *= windows[i].Weigh(luminance == 0 ? 0 : (samples[i] << precision) / luminance, precision);
        // Four full weights multiply to 1 << 4 * precision. Shifting by three of them leaves one,
        // which is scaled to 255: 128 * 255 >> 7.
        result = static_cast<std::uint8_t>((weight >> 3 * precision) * 255 >> precision);
    };
    const WorkArea area(*src);
    return SwitchOnIntegerType(*src, [&]<class T>() {
        return ForEachSample(area.width, area.height, weigh, area.Read<T>(*src, 0), area.Read<T>(*src, 1),
                             area.Read<T>(*src, 2), area.Write<std::uint8_t>(*mask));
    });
}
