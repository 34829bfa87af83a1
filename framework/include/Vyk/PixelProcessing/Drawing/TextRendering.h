#pragma once

#include <Vyk/Core/Pixels/PixelData.h>

#include <array>
#include <string>

namespace Vyk
{

// The text is UTF-8; its lines start at the left and never wrap. FontCatalogue.h has the names of the fonts,
// and the size is that of an em in pixels. Both throw std::runtime_error for an empty text, a size that is
// not above 0, an unknown font, or a text that would take too long: a line ends at 20,000 characters.

/// The size of the ink: blanks around the text add nothing.
VYK_API Size GetImageSizeForRenderingText_throws(const std::string& text, const std::string& postScriptName,
                                                 float fontSize);

/// A transparent image of type 8u and layout RGBA_Interlaced, with the top left corner of the ink at the
/// offset. The colour is red, green and blue from 0 to 1, and comes multiplied by alpha.
VYK_API PixelData RenderText_throws(const std::string& text, const std::string& postScriptName,
                                    float fontSize, const std::array<float, 3>& color,
                                    const Vector2D_T<float>& offset, const Size& imageSize);

}  // namespace Vyk
