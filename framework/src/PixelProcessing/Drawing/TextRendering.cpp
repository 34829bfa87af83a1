/*
 * Measures text and renders it into a new RGBA image with a transparent background. Both public
 * functions build their outline with LayOut, so the measured size belongs to the same glyphs that
 * are later drawn. Rendering clears the image, prepares a pixel for each of the 256 coverages, and
 * copies these where the outline reports coverage.
 */
#include <Vyk/Foundation/Text/TextEncoding.h>
#include <Vyk/PixelProcessing/Drawing/TextRendering.h>
#include <Vyk/PixelProcessing/Operations/PixelFill.h>

#include "Foundation/Errors/Checks.h"
#include "Foundation/Math/FloatToInt.h"
#include "PixelProcessing/Conversion/SampleConversion.h"
#include "PixelProcessing/Drawing/FontLookup.h"
#include "PixelProcessing/PixelRows.h"
#include "Platform/Fonts/TextOutline.h"

#include <algorithm>
#include <cmath>

namespace Vyk
{

namespace
{

TextOutline LayOut(const std::string& text, const std::string& postScriptName, float fontSize)
{
    VYK_PRECONDITION(!text.empty() && "Cannot render empty string");
    VYK_PRECONDITION(fontSize > 0 && "Invalid null or negative font size");
    std::wstring characters = FromUTF8(text);
    // Happens after the check for empty text, so a text of nothing but null characters passes that
    // check and is laid out with no characters.
    std::erase(characters, L'\0');
    return {ToUTF8(characters), FindFontByPostScriptName(postScriptName), fontSize};
}

// A length of 12.2 becomes 13, so that the last partly covered pixel has room, and a negative one
// becomes 0.
int RoundUp(float length) { return std::max(TruncateToInt(std::ceil(length)), 0); }

using Rgba = std::array<std::uint8_t, 4>;

/// The pixel for each coverage.
std::array<Rgba, 256> MakeShades(const std::array<float, 3>& color)
{
    std::array<Rgba, 256> shades;
    for (int alpha = 0; alpha < 256; ++alpha)
    {
        const auto multiply = [alpha](float component) {
            // Colours are multiplied by their coverage: a component of 0.5 at coverage 200 is
            // stored as 100, beside an alpha of 200. Components above 1 count as 1, so none
            // exceeds its alpha.
            return SampleRules::Round<std::uint8_t>(std::min(component, 1.0f) * static_cast<float>(alpha));
        };
        shades[alpha] = {multiply(color[0]), multiply(color[1]), multiply(color[2]), multiply(1)};
    }
    return shades;
}

}  // namespace

Size GetImageSizeForRenderingText_throws(const std::string& text, const std::string& postScriptName,
                                         float fontSize)
{
    const TextOutline outline = LayOut(text, postScriptName, fontSize);
    // The offset of RenderText_throws is not part of this size, so a shifted text may need a
    // larger image.
    return {RoundUp(outline.GetWidth()), RoundUp(outline.GetHeight())};
}

PixelData RenderText_throws(const std::string& text, const std::string& postScriptName, float fontSize,
                            const std::array<float, 3>& color, const Vector2D_T<float>& offset,
                            const Size& imageSize)
{
    const TextOutline outline = LayOut(text, postScriptName, fontSize);
    PixelData pixelData(kSampleType8u, kSampleLayoutRGBA_Interlaced, imageSize, "");
    VYK_CONDITION(!pixelData.IsInvalid());
    // The outline writes just the runs it reports, so the other pixels keep this transparent
    // black.
    FillPixelData(pixelData, 0.0f);

    const std::array<Rgba, 256> shades = MakeShades(color);
    outline.Fill(offset.x, offset.y, imageSize.GetWidth(), imageSize.GetHeight(),
                 [&](int x, int y, std::span<const std::uint8_t> coverage) {
                     // A run starts at column x, four bytes for each pixel. Its pixels replace
                     // what is there without blending, and it must end within the width passed to
                     // Fill, as the copy does not look for the end of the row.
                     std::uint8_t* pixel = &RowOf<std::uint8_t>(pixelData, 0, y)[x * sizeof(Rgba)];
                     for (const std::uint8_t alpha : coverage)
                         pixel = std::ranges::copy(shades[alpha], pixel).out;
                 });
    return pixelData;
}

}  // namespace Vyk
