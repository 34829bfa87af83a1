/*
 * Wraps one child mask to weaken its weights by a fixed opacity, and declares the factory for its
 * dictionaries. Questions about the covered area go straight to the child.
 */
#pragma once

#include <Vyk/Core/Masks/MaskFactory.h>
#include <Vyk/Core/Masks/MaskInterface.h>

namespace Vyk
{

/// Weakens another mask.
class VYK_API OpacityMask : public MaskInterface
{
public:
    static constexpr int kOpacityMax = 100;

    /// The opacity is in percent; one outside 0 to 100 counts as the nearer bound. Fails an assertion without
    /// a child.
    OpacityMask(const std::shared_ptr<MaskInterface>& childMask, const Size& size, int opacity);

    static std::string GetTypeName() { return "Opacity"; }
    const std::shared_ptr<MaskInterface>& GetChildMask() const { return childMask_; }

    float ComputeWeight(const Point2D_T<int>& position) const override;
    // Stays correct at opacity 0: the child may answer true although all weights are 0, and only a
    // false answer has to be exact.
    bool TestIntersection(const Rect& rect) const override { return childMask_->TestIntersection(rect); }
    Region GetValidRegion() const override { return childMask_->GetValidRegion(); }
    std::string GetType() const override { return GetTypeName(); }
    // Here *this is an OpacityMask, which selects that overload of Visit.
    bool Accept(MaskInterfaceVisitor& visitor) const override { return visitor.Visit(*this); }

private:
    // Must not be null, because the functions above use it unchecked.
    std::shared_ptr<MaskInterface> childMask_;
    float opacity_;
};

struct VYK_API MaskOpacityFactory : MaskFactoryInterface
{
    std::shared_ptr<MaskInterface> Create(const Dictionary& dictionary, const Size& size,
                                          unsigned int scale) const override;
    std::string GetTypeName() const override;
    std::string GetSerializationHelpString() const override;
};

}  // namespace Vyk
