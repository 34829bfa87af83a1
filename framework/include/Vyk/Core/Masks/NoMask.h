/*
 * Provides the mask that gives every pixel the weight 0, and the factory for its dictionaries.
 * Since it has no children, SimpleMaskBase supplies GetType and Accept, the former through the
 * static GetTypeName.
 */
#pragma once

#include <Vyk/Core/Masks/MaskFactory.h>
#include <Vyk/Core/Masks/MaskInterface.h>

namespace Vyk
{

/// Selects nothing.
class VYK_API NoMask : public SimpleMaskBase<NoMask>
{
public:
    static std::string GetTypeName() { return "NoMask"; }

    float ComputeWeight(const Point2D_T<int>&) const override { return 0; }
    // Without this override the inherited function would throw std::runtime_error.
    float ComputeLumaXStrength(const Point2D_T<int>&) const override { return 0; }
    bool TestIntersection(const Rect&) const override { return false; }
    Region GetValidRegion() const override { return {0, 0, 0, 0}; }
};

struct VYK_API NoMaskFactory : MaskFactoryInterface
{
    std::shared_ptr<MaskInterface> Create(const Dictionary& dictionary, const Size& size,
                                          unsigned int scale) const override;
    std::string GetTypeName() const override;
    std::string GetSerializationHelpString() const override;
};

}  // namespace Vyk
