/*
 * Wraps one mask and selects the opposite of it, and declares the factory that builds such a mask
 * from a dictionary. The wrapper shares ownership of its child and passes itself to visitors,
 * which can go on to the child through GetChildMask.
 */
#pragma once

#include <Vyk/Core/Masks/MaskFactory.h>
#include <Vyk/Core/Masks/MaskInterface.h>

namespace Vyk
{

/// Selects what another mask does not.
class VYK_API ComplementMask : public MaskInterface
{
public:
    /// Fails an assertion without a child.
    ComplementMask(const std::shared_ptr<MaskInterface>& childMask, const Size& size);

    static std::string GetTypeName() { return "Complement"; }
    const std::shared_ptr<MaskInterface>& GetChildMask() const { return childMask_; }

    float ComputeWeight(const Point2D_T<int>& position) const override;
    float ComputeLumaXStrength(const Point2D_T<int>& position) const override;
    // What the child leaves out is selected here, so the child's own region cannot rule out a
    // rectangle; GetValidRegion spans the whole mask for the same reason.
    bool TestIntersection(const Rect&) const override { return true; }
    Region GetValidRegion() const override { return Rect::FromSize(size_); }
    std::string GetType() const override { return GetTypeName(); }
    bool Accept(MaskInterfaceVisitor& visitor) const override { return visitor.Visit(*this); }

private:
    std::shared_ptr<MaskInterface> childMask_;
    Size size_;
};

struct VYK_API MaskComplementFactory : MaskFactoryInterface
{
    std::shared_ptr<MaskInterface> Create(const Dictionary& dictionary, const Size& size,
                                          unsigned int scale) const override;
    std::string GetTypeName() const override;
    std::string GetSerializationHelpString() const override;
};

}  // namespace Vyk
