/*
 * Measures and searches images: it averages gray levels, hues and raw colour filter samples, and
 * finds the pixel nearest to a point that has a wanted gray level or hue. Both searches hand
 * FindClosest a test for a single sample, which runs on a half-size float copy, so they judge
 * means of 2x2 blocks and not single pixels. Hue bytes lie on a circle of 255 steps, so the hue
 * functions have to join its two ends. The gray average and the searches answer an empty optional
 * for a wrong sample type, while the colour filter average throws.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/PixelProcessing/Operations/PixelSearch.h>
#include <Vyk/PixelProcessing/Resize/TwoByTwoSampling.h>

#include "Foundation/Errors/Checks.h"
#include "Foundation/Math/DivideUp.h"
#include "Foundation/Math/FloatToInt.h"
#include "PixelProcessing/PixelRows.h"
#include "PixelProcessing/SampleHistogram.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>

namespace Vyk
{

namespace
{

constexpr SampleType kHueMapSampleType = kSampleType8u;
// The full circle has 255 steps, so 0 and 255 are the same hue, and step 51 is 72 degrees.
constexpr float kStepsPerDegree = 255.0f / 360.0f;
constexpr float kDegreesPerStep = 360.0f / 255.0f;

bool IsGray8u(const PixelData& image)
{
    return image.SampleType() == kSampleType8u && image.SampleLayout() == kSampleLayoutY;
}

bool CheckGray(const PixelData& image)
{
    if (IsGray8u(image)) return true;
    return FailFmt(
        "Invalid sample type and layout. Expected kSampleType8u and kSampleLayoutY, but got {}, {})",
        image.SampleType(), image.SampleLayout());
}

/// Looks for the nearest qualifying pixel in an image of half the size.
template <class Qualifies>
std::optional<Point2D_T<float>> FindClosest(const PixelData& image, Point2D_T<float> point,
                                            const char* function, Qualifies&& qualifies)
{
    PixelData reduced(kSampleType32f, kSampleLayoutY, DivideUp(image.Width(), 2), DivideUp(image.Height(), 2),
                      "");
    if (!DownSample2x2ByMean(image, reduced))
        return FailFmt<std::nullopt>("{}: DownSample2x2ByMean fails", function);
    // No pixel counts as near to a point that far outside, and the squares stay in range.
    constexpr std::int64_t kFar = 1 << 30;
    // The point moves to the half-size grid, so (101, 40) becomes (50, 20).
    const auto centerX = std::clamp<std::int64_t>(TruncateToInt(point.x * 0.5f), -kFar, kFar);
    const auto centerY = std::clamp<std::int64_t>(TruncateToInt(point.y * 0.5f), -kFar, kFar);
    const auto square = [](std::int64_t value) { return value * value; };
    // The limit starts at the squared diagonal of the reduced image. From a point inside, every
    // pixel is within reach; a point further away than that from all pixels finds nothing.
    std::int64_t best = square(reduced.Width()) + square(reduced.Height());
    std::optional<Point2D_T<float>> result;
    for (int y = 0; y < reduced.Height(); ++y)
    {
        const std::span<const float> row = RowOf<float>(std::as_const(reduced), 0, y);
        for (int x = 0; x < reduced.Width(); ++x)
        {
            if (!qualifies(row[x])) continue;
            const std::int64_t distance = square(y - centerY) + square(x - centerX);
            // Equal distances pass, so of several equally near pixels the last one in row order
            // wins.
            if (distance > best) continue;
            best = distance;
            // Doubling leads back to full-size coordinates, to the top left pixel of the block: a
            // hit at (50, 20) is reported as (100, 40).
            result = Point2D_T<float>{static_cast<float>(2 * x), static_cast<float>(2 * y)};
        }
    }
    return result;
}

}  // namespace

std::optional<float> AverageGrayLevel(const PixelData& image)
{
    if (!CheckGray(image)) return std::nullopt;
    std::int64_t sum = 0;
    ForEachRow<std::uint8_t>(
        [&](int, int, auto row) {
            // A 32-bit sum holds a row of up to 16843009 samples of 255; the total over the rows
            // needs 64 bits.
            std::uint32_t rowSum = 0;
            for (const std::uint8_t sample : row)
                rowSum += sample;
            sum += rowSum;
            return true;
        },
        image);
    // The width becomes a double first, so the product cannot overflow an int.
    const double count = static_cast<double>(image.Width()) * image.Height();
    return static_cast<float>(static_cast<double>(sum) / count) / 255.0f;
}

std::optional<Point2D_T<float>> GetClosestGrayLevel(const PixelData& image, float grayLevel,
                                                    Point2D_T<float> point, float tolerance)
{
    if (!CheckGray(image)) return std::nullopt;
    // Level and tolerance are on a scale from 0 to 1: 0.5 with a tolerance of 0.01 accepts block
    // means from about 124.95 to 130.05.
    return FindClosest(image, point, "Vyk::GetClosestGrayLevel",
                       [&](float sample) { return std::abs(grayLevel - sample / 255.0f) <= tolerance; });
}

// Averages the hues within 64 steps of the centre pixel's, because a plain mean fails on a circle.
// Take two pixels, 250 and 7, where 7 is the centre: the reference is 199 and the window covers
// 199 to 255 and 0 to 71. The 7 counts as 262, the mean is 256 steps or about 361.4 degrees, and
// fmod brings that to 1.4.
float AverageHueMap_throws(const PixelData& inputPixelData)
{
    VYK_PRECONDITION(inputPixelData.NumChannels() == 1);
    VYK_PRECONDITION(inputPixelData.SampleType() == kHueMapSampleType);
    const int width = inputPixelData.Width();
    const int height = inputPixelData.Height();
    if (width == 1 && height == 1)
        return static_cast<float>(RowOf<std::uint8_t>(inputPixelData, 0, 0)[0]) * kDegreesPerStep;

    // Hues on the far side of the circle are left out, the others are unwrapped around the centre's.
    const std::uint8_t center = RowOf<std::uint8_t>(inputPixelData, 0, height / 2)[width / 2];
    const auto reference = static_cast<std::uint8_t>(center - 64);
    // With a histogram the window test runs once for each of the 256 values and not once for each
    // pixel.
    const auto counts =
        CountBytes({static_cast<const std::uint8_t*>(inputPixelData.Buffer(0)), inputPixelData.RowStride()},
                   width, height);
    std::int64_t sum = 0, count = 0;
    for (int hue = 0; hue < 256; ++hue)
    {
        // The byte cast measures upwards from the reference, across the end of the range if need
        // be. The centre's own hue is at 64 and so always inside the window, which keeps the count
        // above zero.
        if (static_cast<std::uint8_t>(hue - reference) > 128) continue;
        // The window runs past the top when the reference is 128 or more. The shift is 255 and not
        // 256, as that is a full turn.
        sum += std::int64_t{counts[hue]} * (hue + (reference >= 128 && hue < reference ? 255 : 0));
        count += counts[hue];
    }
    const float mean =
        static_cast<float>(static_cast<double>(sum) / static_cast<double>(count)) * kDegreesPerStep;
    return std::fmod(mean, 360.0f);
}

std::optional<Point2D_T<float>> GetClosestHueValue(const PixelData& hueMap, float hue, Point2D_T<float> point,
                                                   float tolerance)
{
    if (!IsGray8u(hueMap))
        return FailFmt<std::nullopt>(
            "Invalid number of channels and sample type. Expected 1 channel and and kSampleType8u, but got "
            "{}, {})",
            hueMap.NumChannels(), hueMap.SampleType());
    // Target and tolerance are converted to steps once, before the search: 10 degrees are about
    // 7.1 steps.
    return FindClosest(hueMap, point, "Vyk::GetClosestHueValue",
                       [target = hue * kStepsPerDegree, limit = tolerance * kStepsPerDegree](float sample) {
                           const float difference = std::abs(target - sample);
                           // Takes the shorter way round the circle: 250 and 5 differ by 245,
                           // which becomes 10.
                           return (difference > 128.0f ? std::abs(difference - 255.0f) : difference) <= limit;
                       });
}

// Sums each colour separately, less its offset, and writes the means to average as fractions of
// 32767. The result is the number of samples used. The average stays untouched until all checks
// have passed.
unsigned int RGBAverageFromCFAImage_throws(const VYKImage& inputImage, const Rect& rect,
                                           const std::vector<unsigned char>& cfaPattern,
                                           const std::array<short, 3>& offsets, std::array<float, 3>& average)
{
    VYK_PRECONDITION(inputImage.GetSampleType() == kSampleType16s && "CFA Image must be 16-bit");
    VYK_PRECONDITION(inputImage.GetNbChannels() == 1 && "Image must have only one channel");
    VYK_PRECONDITION((cfaPattern.size() == 4 || cfaPattern.size() == 36) && "Unknown CFA Pattern");
    // The pattern's entries serve as indices into arrays of three, so they are checked before use.
    if (std::any_of(cfaPattern.begin(), cfaPattern.end(), [](unsigned char color) { return color > 2; }))
        throw std::runtime_error("CFA pattern holds an unknown color");
    const std::unique_ptr<const PixelData> pixels = inputImage.GetSubPixelData(rect);
    if (!pixels) throw std::runtime_error("Rectangle lies outside of the CFA image");

    // Four entries are a 2x2 pattern and 36 a 6x6 one, stored row by row. With a period of 6,
    // position -1 falls on phase 5.
    const int period = cfaPattern.size() == 4 ? 2 : 6;
    // A margin around the image lies at negative positions.
    const auto getPhase = [period](int position) { return (position % period + period) % period; };
    std::array<std::int64_t, 3> sums{};
    std::array<std::int64_t, 3> counts{};
    ForEachRow<std::int16_t>(
        [&](int, int y, auto row) {
            const unsigned char* colors = &cfaPattern[getPhase(rect.GetY() + y) * period];
            for (int phase = 0; phase < period; ++phase)
            {
                // Each phase has one colour along the row.
                const int color = colors[getPhase(rect.GetX() + phase)];
                // Walking one phase at a time keeps the pattern lookup out of the inner loop.
                // Phases beyond the end of a narrow row are skipped.
                for (std::size_t x = phase; x < row.size(); x += period)
                {
                    sums[color] += row[x] - offsets[color];
                    ++counts[color];
                }
            }
            return true;
        },
        *pixels);
    // Guards the division below. A rectangle of a single row over a 2x2 pattern, for example,
    // cannot hold all three colours.
    if (std::find(counts.begin(), counts.end(), 0) != counts.end())
        throw std::runtime_error("Missing color data in at least one of the RGB channels");

    constexpr float highest = std::numeric_limits<std::int16_t>::max();
    for (int color = 0; color < 3; ++color)
    {
        const auto mean =
            static_cast<float>(static_cast<double>(sums[color]) / static_cast<double>(counts[color]));
        // The lower bound of 1 keeps each average above zero even where the offset exceeds the
        // samples.
        average[color] = std::clamp(mean, 1.0f, highest) / highest;
    }
    return static_cast<unsigned int>(counts[0] + counts[1] + counts[2]);
}

}  // namespace Vyk
