/*
 * Shrinks a planar RGB image until its longer side fits a limit, by halving it repeatedly and then
 * resizing once to the exact size. The size test comes first and guarantees a positive limit, on
 * which the loop and the last scaling depend.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/PixelProcessing/Operations/PixelCopy.h>
#include <Vyk/PixelProcessing/Resize/ResizeImage.h>
#include <Vyk/PixelProcessing/Resize/SizeReduction.h>

#include "Foundation/Log/FrameworkLog.h"

#include <algorithm>

using namespace Vyk;

namespace
{

constexpr const char* kName = "ReduceImageSizeIteratively";

bool Fail(const char* text) { return FailFmt("{} : {}", kName, text); }

bool CreateSimilar(const VYKImage& model, const Size& size, VYKImage& image)
{
    // The layout is fixed to planar RGB and not taken from the model, which is why the caller
    // checks the input for it.
    return VYKImage_Create(&image, size, model.GetSampleType(), kSampleLayoutRGB_Planar, nullptr, "") ||
           Fail("Failure to allocate image");
}

bool Resize(const VYKImage& input, VYKImage& output)
{
    return ResizeImage(GetImageToolsInstance(), &input, &output, ImageTools::InterpolationType::Linear,
                       ImageTools::AntialiasingType::None);
}

/// Lengths times numerator over denominator, which keeps at least one pixel.
Size Scale(const Size& size, int numerator, int denominator)
{
    // The product is formed in 64 bits, as a length times the limit can exceed an int.
    const auto scale = [=](std::int64_t length) {
        return std::max(1, static_cast<int>(length * numerator / denominator));
    };
    return {scale(size.GetWidth()), scale(size.GetHeight())};
}

}  // namespace

bool IsSizeReducibleToMaxDimensionSize(int width, int height, int maxDimension)
{
    const int shorter = std::min(width, height), longer = std::max(width, height);
    if (maxDimension < 0 || shorter < 1) return false;
    // The aspect ratio may not exceed the limit, or the shorter side would shrink to less than a
    // pixel: 5000 x 2 is refused for 1000. A limit of 0 fails both tests.
    return longer <= maxDimension || longer / shorter <= maxDimension;
}

bool ReduceImageSizeIteratively(const VYKImage& input, VYKImage& output, int maxDimension)
{
    if (!IsSizeReducibleToMaxDimensionSize(input.GetWidth(), input.GetHeight(), maxDimension))
        return FailFmt(
            "{}: input image size ({} x {}) is not reducible to the requested max output dimension {}", kName,
            input.GetWidth(), input.GetHeight(), maxDimension);
    const bool isSupportedType =
        input.GetSampleType() == kSampleType8u || input.GetSampleType() == kSampleType16s;
    if (!isSupportedType || input.GetSampleLayout() != kSampleLayoutRGB_Planar)
        return Fail("Incorrect input image type");
    // Small images are copied and not enlarged.
    if (input.GetSize().Max() <= maxDimension)
        return CreateSimilar(input, input.GetSize(), output) &&
               (ip_ipp::CopyPixelData(*input.GetPixelData(), *output.GetPixelData()) ||
                Fail("Failure to copy image"));

    VYKImage current = input;
    // Linear interpolation looks at adjacent pixels alone, so one large step would skip many;
    // halving keeps each step near two.
    while (current.GetSize().Max() > 2 * std::int64_t{maxDimension})
    {
        VYKImage half;
        if (!CreateSimilar(input, Scale(current.GetSize(), 1, 2), half)) return false;
        if (!Resize(current, half)) return Fail("Failure to generate scale 0");
        current = half;
    }
    // The final size comes from the input and not from the halves, whose lengths were cut. For
    // 3000 x 2000 and a limit of 800, one half of 1500 x 1000 leads to 800 x 533.
    return CreateSimilar(input, Scale(input.GetSize(), maxDimension, input.GetSize().Max()), output) &&
           (Resize(current, output) || Fail("Failure to resize the image"));
}
