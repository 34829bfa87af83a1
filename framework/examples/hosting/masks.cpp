/*
 * Darkens the top of a picture through one mask and selects its bright parts with another. Each
 * mask is described by a Dictionary, which InternalMaskFactory turns into a MaskInterface for one
 * image size. ComputeWeights samples a mask into an 8-bit plane, with which BlendPixelData mixes
 * black into the picture. The brightness mask also needs the picture's colours, which FindColors
 * converts and wraps in PictureColors.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Masks/ConvertedImageData.h>
#include <Vyk/Core/Masks/MaskFactory.h>
#include <Vyk/Core/Masks/MaskInterface.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/Foundation/Values/SharedPointerValue.h>
#include <Vyk/Foundation/Values/ValueArray.h>
#include <Vyk/PixelProcessing/Conversion/PixelConversion.h>
#include <Vyk/PixelProcessing/Conversion/RgbConversion.h>
#include <Vyk/PixelProcessing/Operations/PixelBlending.h>
#include <Vyk/PixelProcessing/Operations/PixelFill.h>

#include "Example.h"

#include <cmath>

namespace
{

using namespace Vyk;

/// In fractions of width and height.
ValueArray Position(double x, double y)
{
    ValueArray position;
    position.Append(x);
    position.Append(y);
    return position;
}

/// Lets a dictionary hold the colours of the picture.
class PictureColors : public ISharedPointerValue
{
public:
    explicit PictureColors(std::shared_ptr<ConvertedImageData> colors) : colors_(std::move(colors)) {}

    std::unique_ptr<ISharedPointerValue> ShallowCopy() const override
    {
        // The copy shares the colours instead of duplicating them.
        return std::make_unique<PictureColors>(colors_);
    }
    // Even a copy with the same colours counts as different.
    bool Equal(const ISharedPointerValue&) const override { return false; }
    std::string ToString() const override { return "colours of the picture"; }
    const void* AsTypeCheckedSharedPointer(const std::type_info& type, bool* ok) const override
    {
        const bool matches = type == typeid(ConvertedImageData);
        if (ok) *ok = matches;
        // Hands out the address of the shared_ptr, not of the colours, so the caller must read it
        // as a shared_ptr to ConvertedImageData, and only while this object lives.
        return matches ? &colors_ : nullptr;
    }

private:
    std::shared_ptr<ConvertedImageData> colors_;
};

/// A real editor halves the picture twice before, and passes 2 instead of 0 to ConvertedImageData.
PictureColors FindColors(const PixelData& picture)
{
    PixelData samples(kSampleType16s, kSampleLayoutRGB_Planar, picture.Size(), "samples");
    const auto colors = std::make_shared<VYKImageLocal>();
    REQUIRE(VYKImage_Create(colors.get(), picture.Size(), kSampleType16s, kSampleLayoutRGB_Planar, nullptr,
                            "colours"));
    REQUIRE(ConvertPixelData(picture, samples) && RGB2IQbQr(samples, *colors->GetPixelData()));
    return PictureColors(std::make_shared<ConvertedImageData>(colors, 0));
}

PixelData ComputeWeights(const MaskInterface& mask)
{
    PixelData weights(kSampleType8u, kSampleLayoutY, kWidth, kHeight, "weights");
    // Rows that the loop skips keep this 0.
    REQUIRE(FillPixelData(weights, 0));
    for (int y = 0; y < kHeight; ++y)
    {
        if (!mask.TestIntersection(Rect(0, y, kWidth, 1))) continue;
        for (int x = 0; x < kWidth; ++x)
            Row(weights, y)[x] = static_cast<std::uint8_t>(std::lround(255 * mask.ComputeWeight({x, y})));
    }
    return weights;
}

void Host()
{
    // What a host stores with its settings: a gradient from the middle upwards, at 60 percent.
    const Dictionary gradient{{"Type", "AxialGradient"},
                              {"NoCorrectionPoint", Position(0.5, 0.5)},
                              {"FullCorrectionPoint", Position(0.5, 0.1)}};
    const Dictionary sky{{"Type", "Opacity"}, {"Opacity", 60}, {"Element", gradient}};
    const auto mask = InternalMaskFactory().Create(sky, Size(kWidth, kHeight), 0);
    REQUIRE(mask);

    PixelData picture = MakePixels();
    PixelData black(picture.SampleType(), picture.SampleLayout(), picture.Size(), "black");
    // The weight is the share of black: 0.6 is stored as 153 and leaves 40 percent of the picture,
    // which is also the destination.
    REQUIRE(FillPixelData(black, 0) && BlendPixelData(black, picture, ComputeWeights(*mask), picture));

    const auto blue = [&](int y) { return Row(picture, y)[2]; };
    // Blue is 100 everywhere at first. In 200 rows the gradient runs from row 100 up to row 20, so
    // row 60 is half way: 0.5 * 0.6 = 0.3 of black leaves 70. Row 0 gets the full 0.6 and keeps
    // 40.
    REQUIRE(blue(0) == 40 && std::abs(blue(60) - 70) <= 1 && blue(kHeight - 1) == 100);

    // Selects by brightness, which grows to the right and to the bottom.
    const Dictionary lights{{"Type", "LuminosityMask"}, {"FadeInStart", 0.4},
                            {"FadeInEnd", 0.5},         {"FadeOutStart", 1},
                            {"FadeOutEnd", 1},          {"ConvertedImageData", FindColors(MakePixels())}};
    const auto bright = InternalMaskFactory().Create(lights, Size(kWidth, kHeight), 0);
    // Weights rise from 0 at brightness 0.4 to 1 at 0.5; with both ends of the fade-out at 1, the
    // brightest corner keeps its full weight.
    REQUIRE(bright && bright->ComputeWeight({0, 0}) == 0 && bright->ComputeWeight({299, 199}) == 1);
}

}  // namespace

int main() { return Run(Host); }
