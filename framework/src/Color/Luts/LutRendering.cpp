/*
 * Draws a table as a square greyscale picture, with the curve in black over a grey diagonal that
 * marks the identity. The entry type picks the side length, the canvas is painted white, and then
 * DrawCurve fills in one column after another. The caller owns the image and gets a null pointer
 * when none could be made.
 */
#include <Vyk/Color/Luts/Lut.h>
#include <Vyk/Color/Luts/LutApplication.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "PixelProcessing/PixelRows.h"

#include <algorithm>

namespace Vyk
{

namespace
{

template <class T>
void DrawCurve(const Lut& lut, PixelData& image)
{
    constexpr std::uint8_t diagonal = 200, curve = 0;
    const auto* entries = lut.BufferAs<T>();
    const int size = image.Width(), count = static_cast<int>(lut.Size());
    const float step = static_cast<float>(count) / static_cast<float>(size);
    const float scale = static_cast<float>(size) / static_cast<float>(count);
    for (int x = 0; x < std::min(size, count); ++x)
    {
        // With 32768 entries on 1024 columns, step is 32 and scale 1/32. Column 512 reads entry
        // 16384, and a level of 16384 there lands 512 rows above the bottom, on the diagonal.
        const float level = entries[static_cast<int>(static_cast<float>(x) * step + 0.5f)] * scale;
        const int row = size - static_cast<int>(level + 0.5f) - 1;
        RowOf<std::uint8_t>(image, 0, size - x - 1)[x] = diagonal;
        // Drawn after the diagonal, so the curve wins where both meet. Levels beyond the picture
        // are dropped, not clamped to its edge.
        if (row >= 0 && row < size) RowOf<std::uint8_t>(image, 0, row)[x] = curve;
    }
}

}  // namespace

std::unique_ptr<PixelData> RenderLUTToImage(const Lut& lut)
{
    if (!lut.IsInitialized())
    {
        FailFmt("{} - empty LUT", VYK_FUNCTION);
        return nullptr;
    }
    const bool isByte = lut.Type() == kSampleType8u;
    if (!isByte && lut.Type() != kSampleType16s) return nullptr;
    const int size = isByte ? 256 : 1024;
    std::unique_ptr<PixelData> image(new PixelData(kSampleType8u, kSampleLayoutY, size, size, ""));
    if (!image || image->IsInvalid())
    {
        FailFmt("{} - error creating image", VYK_FUNCTION);
        return nullptr;
    }
    for (int y = 0; y < size; ++y)
        std::ranges::fill(RowOf<std::uint8_t>(*image, 0, y), std::uint8_t{255});
    isByte ? DrawCurve<std::uint8_t>(lut, *image) : DrawCurve<std::int16_t>(lut, *image);
    return image;
}

}  // namespace Vyk
