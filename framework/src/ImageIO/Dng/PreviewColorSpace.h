#pragma once

#include <cstdint>

namespace Vyk
{

class ColorSpace;

/// The numbers with which a DNG file tells the colours of its previews.
enum class PreviewColorSpace : std::uint32_t
{
    Unknown = 0,
    GrayGamma22 = 1,
    sRGB = 2,
    AdobeRGB = 3,
    ProPhotoRGB = 4,
};

/// Knows also the profiles of other programs, by what they make of colours.
PreviewColorSpace FindPreviewColorSpace(const ColorSpace& colorSpace);

}  // namespace Vyk
