#include "Correction/Serialization/EngineClasses.h"

namespace
{

template <class... Classes>
std::vector<std::unique_ptr<DynObjectCF>> FactoriesOf()
{
    std::vector<std::unique_ptr<DynObjectCF>> factories;
    (factories.push_back(std::make_unique<DynObjectCFImpl<Classes, Classes::_GetClassId()>>()), ...);
    return factories;
}

}  // namespace

std::vector<std::unique_ptr<DynObjectCF>> MakeEngineClassFactories() { return FactoriesOf<>(); }
