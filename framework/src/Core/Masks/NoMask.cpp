/*
 * Creates a NoMask if the dictionary has its type name, and otherwise returns null without an
 * error message, as the dictionary may describe another kind of mask.
 */
#include <Vyk/Core/Masks/NoMask.h>

#include "Core/Masks/MaskType.h"

namespace Vyk
{

std::shared_ptr<MaskInterface> NoMaskFactory::Create(const Dictionary& dictionary, const Size&,
                                                     unsigned int) const
{
    return IsMaskOfType(dictionary, GetTypeName()) ? std::make_shared<NoMask>() : nullptr;
}

std::string NoMaskFactory::GetTypeName() const { return NoMask::GetTypeName(); }

std::string NoMaskFactory::GetSerializationHelpString() const { return "{Type = \"" + GetTypeName() + "\"}"; }

}  // namespace Vyk
