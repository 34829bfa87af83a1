/*
 * Combines two masks into one, position by position, and builds such pairs from dictionaries. The
 * factory extracts a blend name and two element dictionaries, has InternalMaskFactory create both
 * elements, and then picks the MaskBlender instance for the name. As InternalMaskFactory includes
 * this factory too, elements can be blends themselves, and the calls go as deep as the
 * dictionaries are nested. Each Blend method asks its two masks for their weights and joins them
 * by its own formula.
 */
#include <Vyk/Core/Masks/MaskBlender.h>
#include <Vyk/Core/Masks/MaskTreeBuilders.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Foundation/Text/EnumName.h"

#include <algorithm>
#include <iterator>

namespace Vyk
{

namespace
{

// The order has to follow the values of MaskBlendType, since ParseBlendType turns an index into
// the enumerator.
constexpr const char* kBlendTypeNames[] = {"DeadLeaves", "Add", "Subtract", "Max"};

std::string GetName(MaskBlendType type) { return EnumName(type, kBlendTypeNames); }

std::shared_ptr<MaskInterface> CreateMaskBlender(const std::string& name,
                                                 const std::shared_ptr<MaskInterface>& first,
                                                 const std::shared_ptr<MaskInterface>& second)
{
    // An unknown name skips the switch and ends at the failure below, as would an enumerator
    // without a case.
    if (const auto type = ParseBlendType(name)) switch (*type)
        {
            case MaskBlendType::DeadLeaves:
                return std::make_shared<MaskBlender<const MaskBlendDeadLeaves>>(first, second);
            case MaskBlendType::Add: return std::make_shared<MaskBlender<const MaskBlendAdd>>(first, second);
            case MaskBlendType::Subtract:
                return std::make_shared<MaskBlender<const MaskBlendSubtract>>(first, second);
            case MaskBlendType::Max: return std::make_shared<MaskBlender<const MaskBlendMax>>(first, second);
        }
    return FailFmt<nullptr>("{}: invalid blend type '{}'", VYK_FUNCTION, name);
}

}  // namespace

// Needs the exact spelling: "Max" is at index 3 and becomes the enumerator with the value 3, while
// "max" gives nullopt.
std::optional<MaskBlendType> ParseBlendType(const std::string& name)
{
    const auto* const found = std::ranges::find(kBlendTypeNames, name);
    if (found == std::end(kBlendTypeNames)) return std::nullopt;
    return static_cast<MaskBlendType>(found - kBlendTypeNames);
}

std::ostream& operator<<(std::ostream& stream, MaskBlendType type) { return stream << GetName(type); }

std::string MaskBlendAdd::Name() const { return GetName(BlendType()); }
std::string MaskBlendDeadLeaves::Name() const { return GetName(BlendType()); }
std::string MaskBlendMax::Name() const { return GetName(BlendType()); }
std::string MaskBlendSubtract::Name() const { return GetName(BlendType()); }

// Multiplies what both masks leave uncovered, so weights from 0 to 1 stay in that range: 0.5 and
// 0.5 give 1 - 0.25 = 0.75.
float MaskBlendAdd::Blend(const Point2D_T<int>& position, MaskInterface& first, MaskInterface& second) const
{
    return 1 - (1 - first.ComputeWeight(position)) * (1 - second.ComputeWeight(position));
}

// The first mask hides the second wherever it has any weight at all: 0.1 over 1 gives 0.1. The
// second is only computed where the first is exactly 0.
float MaskBlendDeadLeaves::Blend(const Point2D_T<int>& position, MaskInterface& first,
                                 MaskInterface& second) const
{
    const float weight = first.ComputeWeight(position);
    return weight == 0 ? second.ComputeWeight(position) : weight;
}

float MaskBlendMax::Blend(const Point2D_T<int>& position, MaskInterface& first, MaskInterface& second) const
{
    return std::max(first.ComputeWeight(position), second.ComputeWeight(position));
}

// Order matters: the second mask is cut out of the first. 0.8 and 0.25 give 0.8 * 0.75 = 0.6.
float MaskBlendSubtract::Blend(const Point2D_T<int>& position, MaskInterface& first,
                               MaskInterface& second) const
{
    return first.ComputeWeight(position) * (1 - second.ComputeWeight(position));
}

// Neither mask may be null, as both are asked for their region here. The factory makes sure of
// that before it gets this far.
MaskBlenderBase::MaskBlenderBase(const std::shared_ptr<MaskInterface>& first,
                                 const std::shared_ptr<MaskInterface>& second)
    : firstMask_(first), secondMask_(second), validRegion_(first->GetValidRegion())
{
    validRegion_.Add(second->GetValidRegion());
}

std::shared_ptr<MaskInterface> MaskBlenderFactory::Create(const Dictionary& dictionary, const Size& size,
                                                          unsigned int scale) const
{
    std::string blend;
    Dictionary first, second;
    if (!ExtractBlenderFromDictionary(dictionary, blend, first, second)) return nullptr;

    // Creates the elements with the same size and scale as the whole blend.
    const InternalMaskFactory factory;
    const auto firstMask = factory.Create(first, size, scale);
    if (!firstMask) return FailFmt<nullptr>("{}: the first composite element is invalid ", VYK_FUNCTION);
    const auto secondMask = factory.Create(second, size, scale);
    if (!secondMask) return FailFmt<nullptr>("{}: the second composite element is invalid ", VYK_FUNCTION);
    // The blend name is only checked now, so a wrong one is reported after both elements have been
    // built.
    return CreateMaskBlender(blend, firstMask, secondMask);
}

std::string MaskBlenderFactory::GetTypeName() const { return "Blender"; }

std::string MaskBlenderFactory::GetSerializationHelpString() const
{
    std::string names;
    for (const char* name : kBlendTypeNames)
        names += std::string(name) + ", ";
    return "{ Type = \"" + GetTypeName() +
           "\", Blend = <blend mode>, Elements = { <Mask1>, <Mask2>} }\nwhere <blend mode> is one of " +
           names +
           ".\n\n{ Type = \"BlendList\", Elements = { first_element, other_elements, ...} }\n"
           "where first_element is { Blend = \"Add\", Element = <Mask1> } and other_elements is "
           "{ Blend = <blend mode>, Element = <MaskN> }.\n";
}

}  // namespace Vyk
