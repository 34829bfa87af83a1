/*
 * Scales the weights of another mask by a constant opacity, and creates such masks from
 * dictionaries. The factory first has the child built by InternalMaskFactory, which lets masks
 * nest, and then wraps it.
 */
#include <Vyk/Core/Masks/MaskTreeBuilders.h>
#include <Vyk/Core/Masks/OpacityMask.h>

#include "Foundation/Errors/Checks.h"

#include <algorithm>

namespace Vyk
{

OpacityMask::OpacityMask(const std::shared_ptr<MaskInterface>& childMask, const Size&, int opacity)
    : childMask_(childMask), opacity_(std::clamp(static_cast<float>(opacity) / kOpacityMax, 0.0f, 1.0f))
{
    if (!childMask_) HandleFailedParameter(VYK_FUNCTION, __FILE__, 19, "m_childMask");
}

float OpacityMask::ComputeWeight(const Point2D_T<int>& position) const
{
    return childMask_->ComputeWeight(position) * opacity_;
}

std::shared_ptr<MaskInterface> MaskOpacityFactory::Create(const Dictionary& dictionary, const Size& size,
                                                          unsigned int scale) const
{
    Dictionary element;
    int opacity = OpacityMask::kOpacityMax;
    // A description of another type ends here without a message, whereas a child that cannot be
    // created is reported below.
    if (!ExtractOpacityFromDictionary(dictionary, element, opacity)) return nullptr;
    if (const auto child = InternalMaskFactory().Create(element, size, scale))
        return std::make_shared<OpacityMask>(child, size, opacity);
    return FailFmt<nullptr>("{}: the element is invalid ", VYK_FUNCTION);
}

std::string MaskOpacityFactory::GetTypeName() const { return OpacityMask::GetTypeName(); }

std::string MaskOpacityFactory::GetSerializationHelpString() const
{
    return "{ Type = \"" + GetTypeName() + "\", Opacity = <Opacity>, Element = <Mask1> }\n";
}

}  // namespace Vyk
