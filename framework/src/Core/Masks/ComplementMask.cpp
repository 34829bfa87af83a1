/*
 * Inverts another mask: the weight at a position is one minus the child's weight there, so 0.25
 * becomes 0.75. The factory takes the nested element out of the dictionary, lets the general
 * factory build it as the child and wraps it with the same size. A null result means that no mask
 * was made.
 */
#include <Vyk/Core/Masks/ComplementMask.h>
#include <Vyk/Core/Masks/MaskTreeBuilders.h>

#include "Core/Masks/LumaXStrength.h"
#include "Foundation/Errors/Checks.h"

namespace Vyk
{

ComplementMask::ComplementMask(const std::shared_ptr<MaskInterface>& childMask, const Size& size)
    : childMask_(childMask), size_(size)
{
    if (!childMask_) HandleFailedParameter(VYK_FUNCTION, __FILE__, 15, "m_childMask");
}

float ComplementMask::ComputeWeight(const Point2D_T<int>& position) const
{
    return 1 - childMask_->ComputeWeight(position);
}

float ComplementMask::ComputeLumaXStrength(const Point2D_T<int>& position) const
{
    // Starts from the inverted weight; the child's own luma strength plays no part.
    return DeriveLumaXStrength(ComputeWeight(position), GetReferenceLuminance());
}

std::shared_ptr<MaskInterface> MaskComplementFactory::Create(const Dictionary& dictionary, const Size& size,
                                                             unsigned int scale) const
{
    Dictionary element;
    // Gives up without a message here, while a child that can't be built is reported below.
    if (!ExtractComplementFromDictionary(dictionary, element)) return nullptr;
    if (const auto child = InternalMaskFactory().Create(element, size, scale))
        return std::make_shared<ComplementMask>(child, size);
    return FailFmt<nullptr>("{}: the element is invalid ", VYK_FUNCTION);
}

std::string MaskComplementFactory::GetTypeName() const { return ComplementMask::GetTypeName(); }

std::string MaskComplementFactory::GetSerializationHelpString() const
{
    return "{ Type = \"" + GetTypeName() + "\", Element = <Mask1> }\n";
}

}  // namespace Vyk
