/*
 * Tints a planar RGB image towards a colour, with an 8-bit mask as the weight of each pixel.
 * OverlayPixelData chooses the sample type, Overlay checks the operands, and TintRow then blends
 * each row of a plane with that plane's component of the colour. The colour comes from
 * OverlayParams, which keeps an index into kOverlayColors. The divisor weakens the tint: a mask
 * value of 255 gives the full colour only when it is 1.
 */
#include <Vyk/Core/Pixels/PixelDataChecks.h>
#include <Vyk/PixelProcessing/Drawing/MaskOverlay.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/System/Vectorized.h"
#include "PixelProcessing/Overlap.h"
#include "PixelProcessing/PixelRows.h"

#include <algorithm>

namespace Vyk
{

namespace
{

struct OverlayColor
{
    const char* name;
    std::array<std::uint8_t, 3> rgb;
};

/// The position is the id.
constexpr OverlayColor kOverlayColors[] = {
    {"OFF", {0, 0, 0}},         {"Red", {255, 0, 0}},      {"Green", {0, 255, 0}},
    {"Blue", {0, 0, 255}},      {"Yellow", {255, 255, 0}}, {"Cyan", {0, 255, 255}},
    {"Magenta", {255, 0, 255}}, {"Black", {0, 0, 0}},      {"White", {255, 255, 255}},
};

// Spreads a component over the range of T. For short the high bits are repeated below: 255 gives
// 255 << 7 | 127 = 32767, and 0 stays 0.
template <class T>
T Widen(std::uint8_t component)
{
    if constexpr (std::is_same_v<T, float>)
        return component * (1.0f / 255);
    else if constexpr (std::is_same_v<T, short>)
        return static_cast<short>(component << 7 | component >> 1);
    else
        return component;
}

// Stops at the first condition that fails, so only that one is reported. The output must lie apart
// from the overlay because the weights are read again for each plane, after earlier planes have
// been written.
bool CheckOperands(const PixelData& input, const PixelData& overlay, const PixelData& output, int divisor)
{
    const auto require = [](bool holds, int line, const char* condition, const char* explanation) {
        return holds || FailFmt("{}({}): '{} && \"{}\"' precondition failed.", "Vyk::OverlayPixelData_T",
                                line, condition, explanation);
    };
    // The input's own type is passed as the permitted one, so this tests the layout;
    // OverlayPixelData has narrowed down the type before.
    return require(CheckPixelDataTypesLayouts(input, {input.SampleType()}, {kSampleLayoutRGB_Planar}), 74,
                   "Vyk::CheckPixelDataTypesLayouts(input, { Vyk::SampleTypeFromType<PixelType>::Value }, "
                   "{ kSampleLayoutRGB_Planar })",
                   "Input must be in 8u or 16s in RGB planar format.") &&
           require(CheckInputAndOutput(input, output), 75,
                   "Vyk::CheckPixelDataValidAndSameSpecs(input, output)",
                   "Input and output must be of the same type") &&
           // An invalid overlay has no size.
           require(input.Size() == overlay.Size(), 76, "input.Size() == overlay.Size()",
                   "input and overlay must be of the same size") &&
           require(CheckPixelDataTypesLayouts(overlay, {kSampleType8u}, {kSampleLayoutY}), 77,
                   "Vyk::CheckPixelDataTypesLayouts(overlay, { kSampleType8u }, { kSampleLayoutY })",
                   "Overlay must be in 8u in Y format.") &&
           require(divisor > 0, 78, "divisor > 0", "Divisor must be positive.") &&
           (AreApart(output, overlay) || FailFmt("The output lies over the overlay"));
}

/// The products stay below 2^24, where floats give the quotient of integers exactly, and many at a time.
template <class T>
VYK_VECTORIZED void TintRow(const T* input, const std::uint8_t* weights, T* output, int width, int color,
                            float fullWeight)
{
#pragma GCC ivdep
    for (int x = 0; x < width; ++x)
    {
        const int sample = input[x];
        // For sample 100, colour 255, weight 128 and divisor 1 this is 155 * 128 / 255 = 77.8, cut
        // to 77, which makes 177. As the cut goes towards zero, the result does not pass the
        // colour and needs no upper bound.
        const auto change = static_cast<int>(static_cast<float>((color - sample) * weights[x]) / fullWeight);
        // Matters for 16-bit input, where a negative sample under a small weight would stay
        // negative.
        output[x] = static_cast<T>(std::max(sample + change, 0));
    }
}

template <class T>
bool Overlay(const PixelData& input, const PixelData& overlay, PixelData& output, const OverlayParams& params,
             int divisor)
{
    if (!CheckOperands(input, overlay, output, divisor)) return false;
    const std::array<T, 3> color = params.GetColor<T>();
    return ForEachRow<T>(
        [&](int plane, int y, auto from, auto to) {
            // The overlay has one plane, which serves all three of the image. The full weight is
            // multiplied as float, since 255 times a large divisor could overflow an int.
            TintRow(from.data(), RowOf<std::uint8_t>(overlay, 0, y).data(), to.data(), input.Width(),
                    color[plane], 255 * static_cast<float>(divisor));
            return true;
        },
        input, output);
}

}  // namespace

OverlayParams::OverlayParams(const std::string& colorName)
{
    const auto color = std::ranges::find(kOverlayColors, colorName, &OverlayColor::name);
    // A name that is not in the table, also one in different case, leaves id_ at its initial
    // value.
    if (color != std::end(kOverlayColors)) id_ = static_cast<std::int32_t>(color - kOverlayColors);
}

// The set sorts the names, so their order is not that of the ids.
std::set<std::string> OverlayParams::AllValues()
{
    std::set<std::string> names;
    for (const OverlayColor& color : kOverlayColors)
        names.insert(color.name);
    return names;
}

template <class T>
std::array<T, 3> OverlayParams::GetColor() const
{
    const auto [red, green, blue] = kOverlayColors[id_].rgb;
    return {Widen<T>(red), Widen<T>(green), Widen<T>(blue)};
}

// The template's body is visible only here, so other sources can link to just these three types.
template std::array<unsigned char, 3> OverlayParams::GetColor() const;
template std::array<short, 3> OverlayParams::GetColor() const;
template std::array<float, 3> OverlayParams::GetColor() const;

bool OverlayPixelData(const PixelData& input, const PixelData& overlay, PixelData& output,
                      const OverlayParams& params, int divisor)
{
    switch (input.SampleType())
    {
        case kSampleType8u: return Overlay<unsigned char>(input, overlay, output, params, divisor);
        case kSampleType16s: return Overlay<short>(input, overlay, output, params, divisor);
        default: return false;
    }
}

}  // namespace Vyk
