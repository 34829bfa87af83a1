#pragma once

#include <Vyk/Foundation/Export.h>

#include <array>
#include <cstdint>
#include <set>
#include <string>

namespace Vyk
{

class PixelData;

/// The colour in which a mask is shown over an image.
class VYK_API OverlayParams
{
public:
    /// Every name that is not exactly one of the colours means "OFF".
    OverlayParams(const std::string& colorName);

    /// The names of the colours, and "OFF".
    static std::set<std::string> AllValues();

    bool Enabled() const { return id_ != 0; }

    /// Red, green and blue as unsigned char, short (up to 32767) or float (up to 1). Black when off.
    template <class T>
    std::array<T, 3> GetColor() const;

private:
    std::int32_t id_ = 0;
};

/// Mixes the colour into an RGB_Planar image of type 8u or 16s, by the weights of an 8u Y mask: 255 gives the
/// colour itself. The divisor, 1 or more, weakens that. The output may be the input.
VYK_API bool OverlayPixelData(const PixelData& input, const PixelData& overlay, PixelData& output,
                              const OverlayParams& params, int divisor);

}  // namespace Vyk
