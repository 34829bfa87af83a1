#pragma once

#include <Vyk/Foundation/Samples/SampleFormat.h>

#include <array>

namespace Vyk
{

enum class LayoutFamily
{
    Gray,
    Color,
    RGBG,
    CMYK
};

struct LayoutInfo
{
    LayoutFamily family;
    int channels;
    bool planar;
    /// Meaning of each channel in storage order. Y 0; R, G, B 0 to 2; A 3; RGBG and CMYK 0 to 3.
    std::array<int, 4> slots;
};

/// Null, after the message "SwitchOnLayout: unmatched Type", for an unknown layout.
const LayoutInfo* FindLayout(SampleLayout layout);

/// The same without a message.
const LayoutInfo* FindLayoutSilently(SampleLayout layout);

/// Whether one of them alone is CMYK: inks make a wrong picture as colours, and colours as inks.
bool MixesInksAndColors(SampleLayout one, SampleLayout other);

}  // namespace Vyk
