/*
 * Times Vyk's blending of two byte planes of 24 megapixels against a plain loop over the samples.
 * Both sides read the same constant planes and write to the same output.
 */
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/PixelProcessing/Operations/PixelBlending.h>
#include <Vyk/PixelProcessing/Operations/PixelFill.h>

#include "Support/Ratio.h"

#include <cstdint>

using namespace Vyk;

namespace
{

constexpr int kWidth = 6000, kHeight = 4000;

/// What somebody would write who blends one plane and nothing else.
[[gnu::optimize("O3"), gnu::target_clones("avx2", "default")]] void BlendPlainly(const std::uint8_t* a,
                                                                                 const std::uint8_t* b,
                                                                                 const std::uint8_t* weights,
                                                                                 std::uint8_t* result,
                                                                                 int count)
{
    // The weight counts in 256ths, and 128 rounds to the nearest. With a = 200, b = 100 and a
    // weight of 77 this is 100 + (7828 >> 8) = 130. If a is below b, the shift of the negative sum
    // still rounds down, so the result stays between a and b and fits into the byte.
    for (int i = 0; i < count; ++i)
        result[i] = static_cast<std::uint8_t>(b[i] + (((a[i] - b[i]) * weights[i] + 128) >> 8));
}

PixelData Plane(float value)
{
    PixelData plane(kSampleType8u, kSampleLayoutY, kWidth, kHeight, "");
    FillPixelData(plane, value);
    return plane;
}

void BlendPlanes(benchmark::State& state)
{
    const PixelData first = Plane(200), second = Plane(100), alpha = Plane(77);
    PixelData output = Plane(0);
    const auto bytes = [](const PixelData& plane) {
        return static_cast<const std::uint8_t*>(plane.Buffer(0));
    };
    CompareTimes(
        state, [&] { BlendPixelData(first, second, alpha, output); },
        [&] {
            // The loop takes a plane as one run of 24,000,000 samples, so the rows must follow
            // each other without gaps.
            BlendPlainly(bytes(first), bytes(second), bytes(alpha),
                         static_cast<std::uint8_t*>(output.Buffer(0)), kWidth * kHeight);
        });
}

}  // namespace

BENCHMARK(BlendPlanes)->UseManualTime()->Unit(benchmark::kMillisecond);
