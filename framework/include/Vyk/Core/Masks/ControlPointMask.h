#pragma once

#include <Vyk/Core/Masks/ControlPointGeometry.h>
#include <Vyk/Core/Masks/IQbQrEstimate.h>
#include <Vyk/Core/Masks/MaskFactory.h>
#include <Vyk/Core/Masks/MaskInterface.h>

namespace Vyk
{

/// The same with centre and radii in pixels of the image whose colours count.
struct VYK_API DenormalizedControlPointBase : ControlPointBase
{
};

struct VYK_API DenormalizedControlLineBase : ControlLineBase
{
    Vector2D_T<float> normal;  ///< from the full-correction to the no-correction point, of length 1
    float width = 0;           ///< the distance between them
    float invWidth = 0;
};

struct VYK_API ControlPointInfo : DenormalizedControlPointBase
{
    std::array<std::int16_t, 3> referenceColor{};
    int boxRadius = 0;  ///< the control has no effect farther away
    float distanceBias = 1;
};

struct VYK_API ControlLineInfo : DenormalizedControlLineBase
{
    std::array<std::int16_t, 3> referenceColor{};
};

/// Mixes the opacities of control points and lines by their strengths, which fall with the distance in space
/// and colour.
class VYK_API ControlPoint : public SimpleMaskBase<ControlPoint>
{
public:
    /// All centres and reference points must lie inside the image.
    ControlPoint(const std::vector<DenormalizedControlPointBase>& points,
                 const std::vector<DenormalizedControlLineBase>& lines, std::shared_ptr<const VYKImage> image,
                 const Size& size, float backgroundOpacity);

    static const char* GetTypeName() { return "ControlPoint"; }

    float ComputeWeight(const Point2D_T<int>& position) const override;
    float ComputeLumaXStrength(const Point2D_T<int>& position) const override;
    float GetReferenceLuminance() const override;
    bool TestIntersection(const Rect& rect) const override;
    Region GetValidRegion() const override;

protected:
    /// At a position in the image, not in the mask.
    std::array<int, 3> ComputeInterpolatedColorAtPos(const Point2D_T<float>& position) const;

private:
    static float ComputeStrength(const ControlPointInfo& point, const Point2D_T<float>& position,
                                 const std::array<int, 3>& color);
    static float ComputeStrength(const ControlLineInfo& line, const Point2D_T<float>& position,
                                 const std::array<int, 3>& color);

    /// Calls function(control, strength) for the points, then the lines.
    template <class Function>
    void ForEachStrength(const Point2D_T<int>& position, Function&& function) const;

    IQbQrEstimate estimate_;
    Size size_;
    std::vector<ControlPointInfo> points_;
    std::vector<ControlLineInfo> lines_;
    float backgroundOpacity_;
    Region validRegion_;  ///< where the controls can act
};

struct VYK_API MaskControlPointFactory : MaskFactoryInterface
{
    std::shared_ptr<MaskInterface> Create(const Dictionary& dictionary, const Size& size,
                                          unsigned int scale) const override;
    std::string GetTypeName() const override;
    std::string GetSerializationHelpString() const override;
};

}  // namespace Vyk
