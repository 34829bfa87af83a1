#include <Vyk/Core/Masks/MaskFactory.h>
#include <Vyk/Core/Masks/MaskInterface.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/Foundation/Values/ValueArray.h>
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

PixelData ComputeWeights(const MaskInterface& mask)
{
    PixelData weights(kSampleType8u, kSampleLayoutY, kWidth, kHeight, "weights");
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
    REQUIRE(FillPixelData(black, 0) && BlendPixelData(black, picture, ComputeWeights(*mask), picture));

    const auto blue = [&](int y) { return Row(picture, y)[2]; };
    REQUIRE(blue(0) == 40 && std::abs(blue(60) - 70) <= 1 && blue(kHeight - 1) == 100);
}

}  // namespace

int main() { return Run(Host); }
