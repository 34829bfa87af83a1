#pragma once

#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/PixelProcessing/Operations/PixelCopy.h>

namespace Vyk
{

/// Whether two images have samples in common: one was given twice, or both are views of a third.
bool Overlap(const PixelData& first, const PixelData& second);

/// Whether the output has samples of the input, but not at their places: writing it would change pixels that
/// are still to be read.
bool LiesOverOtherPixels(const PixelData& output, const PixelData& input);

/// The same, also when it has the input's planes in another order.
bool LiesOverOtherSamples(const PixelData& output, const PixelData& input);

/// What operations that work sample by sample ask of their images: to be valid, of one type, layout and size,
/// and apart or the very same. Logs what is wrong.
bool CheckInputAndOutput(const PixelData& input, const PixelData& output);

/// Answers operation(copy of the pixels).
template <class Operation>
bool WithCopy(const PixelData& pixels, const Operation& operation)
{
    PixelData copy(pixels.SampleType(), pixels.SampleLayout(), pixels.Size(), "");
    return ip_ipp::CopyPixelData(pixels, copy) && operation(copy);
}

}  // namespace Vyk
