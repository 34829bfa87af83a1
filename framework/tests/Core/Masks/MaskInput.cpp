/*
 * Mask tests get their colour lookup image here: MakeEstimate fills one from a colour function,
 * and WithEstimate puts it into a mask dictionary under the key ConvertedImageData.
 */
#include "Core/Masks/MaskInput.h"

#include <cmath>

namespace VykTest
{

std::shared_ptr<VYKImageLocal> MakeEstimate(int width, int height,
                                            const std::function<Rgb(int x, int y)>& getColor,
                                            const Vyk::Rect* rect)
{
    auto image = std::make_shared<VYKImageLocal>();
    VYKImage_Create(image.get(), width, height, Vyk::kSampleType16s, Vyk::kSampleLayoutRGB_Planar, rect, "");
    // With a rectangle given, just the pixels inside it are filled. Both bounds are inclusive.
    const Vyk::Rect pixels = image->GetValidRect();
    for (int y = pixels.GetTop(); y <= pixels.GetBottom(); ++y)
        for (int x = pixels.GetLeft(); x <= pixels.GetRight(); ++x)
        {
            const auto [red, green, blue] = getColor(x, y);
            // The planes hold the mean and two halved differences. Red (0.5, 0, 0) gives 1/6, 0
            // and 0.25, stored as 5461, -1 and 8191.
            const float values[] = {(red + green + blue) / 3, (blue - green) / 2, (red - green) / 2};
            for (unsigned int i = 0; i < 3; ++i)
            {
                // Rows are stepped in bytes, and the address is taken as that of pixel (0, 0) even
                // for a partial image, so x and y must stay within the valid rectangle.
                char* const row = static_cast<char*>(image->GetChannelBufferAddress(i)) +
                                  std::ptrdiff_t{y} * image->GetRowByteSize();
                // Differences are lowered by half a step before rounding. A difference of 0
                // becomes -0.5, which std::round takes away from zero to -1.
                reinterpret_cast<std::int16_t*>(row)[x] =
                    static_cast<std::int16_t>(std::round(values[i] * 32767 - (i > 0 ? 0.5f : 0)));
            }
        }
    return image;
}

Vyk::Dictionary WithEstimate(Vyk::Dictionary dictionary, std::shared_ptr<const VYKImageLocal> image,
                             unsigned int scale)
{
    dictionary.SetValueForKey("ConvertedImageData",
                              Share(std::make_shared<ConvertedImageData>(std::move(image), scale)));
    return dictionary;
}

}  // namespace VykTest
