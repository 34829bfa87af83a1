#pragma once

#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Regions/Region.h>

namespace Vyk
{

enum class NeedsLumaXStrength : std::uint8_t
{
    No = 0,
    Yes = 1,
};

/// Room for the weights of a mask in a region, and for its strengths if wanted. The host fills the planes.
class VYK_API RasterizedMask
{
public:
    static constexpr int kWeightChannel = 0;
    static constexpr int kLumaXStrengthChannel = 1;

    /// The factor turns weights into strengths when there is no plane for them. Throws std::runtime_error for
    /// a region that reaches beyond the size.
    RasterizedMask(const Region& region, Size size, NeedsLumaXStrength needsLumaXStrength, float lumaXFactor);

    const Region& GetRegion() const { return region_; }
    VYKImageLocal& GetBuffer() { return buffer_; }
    const VYKImageLocal& GetBuffer() const { return buffer_; }

    /// 0 outside the region's bounding box.
    float LumaXStrength(const Point2D_T<int>& position) const;

private:
    Region region_;
    VYKImageLocal buffer_;
    NeedsLumaXStrength needsLumaXStrength_;
    float lumaXFactor_;
};

}  // namespace Vyk
