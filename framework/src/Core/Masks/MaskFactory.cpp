/*
 * Finds the factory that can build a mask from a dictionary. MaskUniversalFactory asks its
 * factories in turn and takes the first mask that one of them returns; help texts are searched in
 * the same way. InternalMaskFactory is the universal factory with the built-in list, which is made
 * once and used by the factories of nested masks as well.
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
#include <Vyk/Foundation/Values/Dictionary.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"

namespace Vyk
{

namespace
{

template <class... Factories>
MaskUniversalFactory::FactoryList MakeFactories()
{
    return {std::make_shared<Factories>()...};
}

/// They have no state, so all universal factories share them.
const MaskUniversalFactory::FactoryList& GetBuiltInFactories()
{
    // Made on first use and never deleted, so it stays valid even while other static objects are
    // destroyed. The constructors of the listed factories must not create an InternalMaskFactory,
    // as that would enter this initialisation again.
    static const auto& factories = *new auto(
        MakeFactories<MaskAxialGradientFactory, MaskBitmapFactory, MaskBitmapWithLumaXStrengthFactory,
                      MaskBlenderFactory, MaskControlPointFactory, MaskComplementFactory, MaskHueFactory,
                      MaskHuePickerFactory, MaskLuminosityFactory, MaskLuminosityPickerFactory,
                      MaskOpacityFactory, NoMaskFactory>());
    return factories;
}

}  // namespace

std::string MaskFactoryInterface::GetSerializationHelpForType(const std::string& type) const
{
    return type == GetTypeName() ? GetSerializationHelpString() : GetSerializationUnsupportedString();
}

std::string MaskFactoryInterface::GetSerializationUnsupportedString() { return "unsupported mask type"; }

// Null from a factory can mean another type or a failed attempt. The search goes on in both cases,
// so the message below can follow a more precise one.
std::shared_ptr<MaskInterface> MaskUniversalFactory::Create(const Dictionary& dictionary, const Size& size,
                                                            unsigned int scale) const
{
    for (const auto& factory : factories_)
        if (auto mask = factory->Create(dictionary, size, scale)) return mask;
    LogInfoFmt("{} Couldn't find a mask factory working for mask type '{}'", VYK_FUNCTION,
               dictionary["Type"].AsCStr());
    return nullptr;
}

std::string MaskUniversalFactory::GetTypeName() const { return "Universal"; }

std::string MaskUniversalFactory::GetSerializationHelpString() const
{
    std::string help;
    for (const auto& factory : factories_)
        help += factory->GetSerializationHelpString() + "\n\n";
    return help;
}

// Recognises a refusal by its text, so factories have to return exactly the unsupported string for
// types they do not know.
std::string MaskUniversalFactory::GetSerializationHelpForType(const std::string& type) const
{
    const std::string unsupported = GetSerializationUnsupportedString();
    for (const auto& factory : factories_)
    {
        std::string help = factory->GetSerializationHelpForType(type);
        if (help != unsupported) return help;
    }
    return unsupported;
}

// The set sorts the names and merges equal ones.
std::set<std::string> MaskUniversalFactory::GetMaskTypes() const
{
    std::set<std::string> types;
    for (const auto& factory : factories_)
        types.insert(factory->GetTypeName());
    return types;
}

InternalMaskFactory::InternalMaskFactory() : MaskUniversalFactory(GetBuiltInFactories()) {}

}  // namespace Vyk
