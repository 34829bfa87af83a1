#pragma once

#include <Vyk/Core/Pixels/PixelData.h>

#include <array>
#include <cstddef>
#include <vector>

namespace Vyk
{

/// Writes one colour into an image of any type and layout.
class Painter
{
public:
    /// The image must be valid, and the colour have a number for each of its channels.
    Painter(PixelData& pixels, const std::vector<int>& color);
    Painter(PixelData& pixels, const std::vector<float>& color);

    /// Paints the part that lies in the image.
    void Fill(const Rect& rect) const;

private:
    PixelData& pixels_;
    std::array<std::byte, 4 * sizeof(float)> samples_;  ///< channel after channel
};

template <class Number>
bool HasAllChannels(const std::vector<Number>& color, const PixelData& pixels)
{
    return color.size() >= static_cast<std::size_t>(pixels.NumChannels());
}

}  // namespace Vyk
