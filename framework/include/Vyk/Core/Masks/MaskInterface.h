#pragma once

#include <Vyk/Core/Regions/Region.h>

#include <functional>
#include <string>

namespace Vyk
{

class AbsoluteBitmapMask;
class AbsoluteBitmapMaskWithLumaXStrength;
class AbsoluteGradient;
class ComplementMask;
class ControlPoint;
class HueMask;
class HueMaskPicker;
class LuminosityMask;
class LuminosityMaskPicker;
class MaskBlenderBase;
class MaskInterface;
class NoMask;
class OpacityMask;

/// Receives a mask as its own class, see MaskInterface::Accept.
class VYK_API MaskInterfaceVisitor
{
public:
    /// A mask of any other class.
    virtual bool Visit(const MaskInterface& mask) = 0;
    virtual bool Visit(const NoMask& mask) = 0;
    virtual bool Visit(const OpacityMask& mask) = 0;
    virtual bool Visit(const MaskBlenderBase& mask) = 0;
    virtual bool Visit(const LuminosityMaskPicker& mask) = 0;
    virtual bool Visit(const LuminosityMask& mask) = 0;
    virtual bool Visit(const HueMaskPicker& mask) = 0;
    virtual bool Visit(const HueMask& mask) = 0;
    virtual bool Visit(const ComplementMask& mask) = 0;
    virtual bool Visit(const ControlPoint& mask) = 0;
    virtual bool Visit(const AbsoluteBitmapMaskWithLumaXStrength& mask) = 0;
    virtual bool Visit(const AbsoluteBitmapMask& mask) = 0;
    virtual bool Visit(const AbsoluteGradient& mask) = 0;
    virtual ~MaskInterfaceVisitor() = default;
};

/// Tells how strongly a local adjustment applies to each pixel of an image. Masks form trees and never
/// change, so several threads may ask the same one.
class VYK_API MaskInterface
{
public:
    virtual ~MaskInterface() = default;

    /// From 0, not selected, to 1, fully selected. Positions outside the image are allowed.
    virtual float ComputeWeight(const Point2D_T<int>& position) const = 0;

    /// Throws std::runtime_error for the kinds of masks that have no strength.
    virtual float ComputeLumaXStrength(const Point2D_T<int>& position) const;

    virtual float GetReferenceLuminance() const { return kDefaultRefLuminance; }

    /// False only when the weight is 0 everywhere in the rectangle.
    virtual bool TestIntersection(const Rect& rect) const = 0;

    /// The part of the image outside which the weight is 0.
    virtual Region GetValidRegion() const = 0;

    /// The "Type" of the dictionary that describes such a mask.
    virtual std::string GetType() const = 0;

    /// Calls the visitor's function for the class of this mask and returns its result.
    virtual bool Accept(MaskInterfaceVisitor& visitor) const = 0;

protected:
    static constexpr float kDefaultRefLuminance = 0.5f;
};

/// Base of the masks without children: Mask is the class itself, which has a static GetTypeName.
template <class Mask>
class VYK_API SimpleMaskBase : public MaskInterface
{
public:
    std::string GetType() const override { return Mask::GetTypeName(); }
    bool Accept(MaskInterfaceVisitor& visitor) const override
    {
        return visitor.Visit(static_cast<const Mask&>(*this));
    }
};

/// Offers each mask of a tree to a function, parents before children, until the function returns false.
class VYK_API RecursiveMaskInterfaceVisitor : public MaskInterfaceVisitor
{
public:
    using Predicate = std::function<bool(const MaskInterface& mask)>;

    explicit RecursiveMaskInterfaceVisitor(const Predicate& predicate) : predicate_(predicate) {}

    bool Visit(const MaskInterface& mask) override;
    bool Visit(const NoMask& mask) override;
    bool Visit(const OpacityMask& mask) override;
    bool Visit(const MaskBlenderBase& mask) override;
    bool Visit(const LuminosityMaskPicker& mask) override;
    bool Visit(const LuminosityMask& mask) override;
    bool Visit(const HueMaskPicker& mask) override;
    bool Visit(const HueMask& mask) override;
    bool Visit(const ComplementMask& mask) override;
    bool Visit(const ControlPoint& mask) override;
    bool Visit(const AbsoluteBitmapMaskWithLumaXStrength& mask) override;
    bool Visit(const AbsoluteBitmapMask& mask) override;
    bool Visit(const AbsoluteGradient& mask) override;

private:
    Predicate predicate_;
};

}  // namespace Vyk
