#pragma once

#include <Vyk/Foundation/Export.h>

#include <memory>
#include <vector>

namespace Vyk
{

class Lut;
class PixelData;

/// What the appliers of ip_ipp and ip_cpp share. Samples beyond the end of a table stay as they are.
class VYK_API LutApplierBase
{
public:
    /// One table for all planes.
    bool Prepare(const Lut& lut);
    /// One table for each plane.
    bool Prepare(const std::vector<Lut>& luts);

    bool Apply(PixelData& srcDst) const;
    bool Apply(const PixelData& src, PixelData& dst) const;

protected:
    explicit LutApplierBase(bool isPortable);
    ~LutApplierBase();

private:
    struct LutApplierImplem;
    std::unique_ptr<LutApplierImplem> implementation_;
};

namespace ip_ipp
{

/// Maps the samples of 8u and 16s planes through tables that are prepared once.
class VYK_API LutApplier : public LutApplierBase
{
public:
    LutApplier();
};

}  // namespace ip_ipp

namespace ip_cpp
{

/// Maps the samples of 8u and 16s planes through tables that are prepared once.
class VYK_API LutApplier : public LutApplierBase
{
public:
    LutApplier();
};

}  // namespace ip_cpp

// The output may be the input.

VYK_API bool ApplyLUTSlow(const PixelData& src, PixelData& dst, const Lut& lut);

/// Multiplies the channels of 8u or 16s planes by a gain in units of 1/1024, read from a 32s table at the
/// pixel's brightest channel. A brighter reference image raises that level, the less so the larger
/// blendFactor.
VYK_API bool ApplyAmplificationLUT(const PixelData& input, const PixelData* ref, PixelData& output,
                                   const Lut& lut, double blendFactor);

/// Multiplies 16s RGB planes by a gain, read from a 32f table at the mean of the three channels.
VYK_API bool ApplyGainLUT(const PixelData& input, const Lut& lut, PixelData& output);

/// Maps 32f planes through a table that spans the values from firstValue to lastValue.
VYK_API bool ApplyInterpolationLUT(const PixelData& input, PixelData& output, const Lut& lut,
                                   float firstValue, float lastValue);

/// Draws the curve of an 8u or 16s table, with the diagonal, as a gray image. Null when there is none.
VYK_API std::unique_ptr<PixelData> RenderLUTToImage(const Lut& lut);

}  // namespace Vyk
