/*
 * Supplies the fallback for masks without a LumaX strength of their own, and the steps of a walk
 * over a tree of masks. The walk puts predicate_ to a mask before it goes down to the children,
 * which it reaches through Accept with the same visitor. The first refusal ends the walk, so the
 * result is true only if the predicate accepted each mask that was asked.
 */
#include <Vyk/Core/Masks/AxialGradientMask.h>
#include <Vyk/Core/Masks/BitmapMask.h>
#include <Vyk/Core/Masks/ComplementMask.h>
#include <Vyk/Core/Masks/ControlPointMask.h>
#include <Vyk/Core/Masks/HueMask.h>
#include <Vyk/Core/Masks/LuminosityMask.h>
#include <Vyk/Core/Masks/MaskBlender.h>
#include <Vyk/Core/Masks/NoMask.h>
#include <Vyk/Core/Masks/OpacityMask.h>

#include <stdexcept>
#include <typeinfo>

#include <boost/core/demangle.hpp>

namespace Vyk
{

float MaskInterface::ComputeLumaXStrength(const Point2D_T<int>&) const
{
    // typeid looks at the object behind the reference, so the message names the derived class that
    // lacks an override and not MaskInterface.
    throw std::runtime_error("Vyk::MaskInterface::ComputeLumaXStrength: not implemented for " +
                             boost::core::demangle(typeid(*this).name()));
}

bool RecursiveMaskInterfaceVisitor::Visit(const MaskInterface& mask) { return predicate_(mask); }
bool RecursiveMaskInterfaceVisitor::Visit(const NoMask& mask) { return predicate_(mask); }
bool RecursiveMaskInterfaceVisitor::Visit(const LuminosityMaskPicker& mask) { return predicate_(mask); }
bool RecursiveMaskInterfaceVisitor::Visit(const LuminosityMask& mask) { return predicate_(mask); }
bool RecursiveMaskInterfaceVisitor::Visit(const HueMaskPicker& mask) { return predicate_(mask); }
bool RecursiveMaskInterfaceVisitor::Visit(const HueMask& mask) { return predicate_(mask); }
bool RecursiveMaskInterfaceVisitor::Visit(const ControlPoint& mask) { return predicate_(mask); }
bool RecursiveMaskInterfaceVisitor::Visit(const AbsoluteBitmapMask& mask) { return predicate_(mask); }
bool RecursiveMaskInterfaceVisitor::Visit(const AbsoluteGradient& mask) { return predicate_(mask); }
bool RecursiveMaskInterfaceVisitor::Visit(const AbsoluteBitmapMaskWithLumaXStrength& mask)
{
    return predicate_(mask);
}

bool RecursiveMaskInterfaceVisitor::Visit(const OpacityMask& mask)
{
    return predicate_(mask) && mask.GetChildMask()->Accept(*this);
}

bool RecursiveMaskInterfaceVisitor::Visit(const ComplementMask& mask)
{
    return predicate_(mask) && mask.GetChildMask()->Accept(*this);
}

bool RecursiveMaskInterfaceVisitor::Visit(const MaskBlenderBase& mask)
{
    // The order is the mask itself, the whole first subtree, then the second. The second is not
    // visited if anything in the first was refused.
    return predicate_(mask) && mask.GetFirstMask()->Accept(*this) && mask.GetSecondMask()->Accept(*this);
}

}  // namespace Vyk
