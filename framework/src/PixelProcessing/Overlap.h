#pragma once

#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/PixelProcessing/Operations/PixelCopy.h>

#include "PixelProcessing/Placement.h"

namespace Vyk
{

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
