/*
 * Builds the factories for the engine classes that can be created from a class id. The classes are
 * listed as template arguments, and a fold expression adds one factory for each, in the order of
 * the list.
 */
#include "Correction/Serialization/EngineClasses.h"

#include <Vyk/Correction/Functions/FunctionInfo.h>
#include <Vyk/Correction/Functions/GridFunction.h>
#include <Vyk/Correction/Functions/InterpolatedFunctions.h>
#include <Vyk/Correction/Functions/PolynomFunction.h>
#include <Vyk/Correction/Functions/SimpleFunctions.h>
#include <Vyk/Correction/Functions/SwitchFunction.h>
#include <Vyk/Correction/Models/CalDataStore.h>

namespace
{

// The id is a template argument of the factory, so _GetClassId has to be a constant expression in
// each class.
template <class... Classes>
std::vector<std::unique_ptr<DynObjectCF>> FactoriesOf()
{
    std::vector<std::unique_ptr<DynObjectCF>> factories;
    (factories.push_back(std::make_unique<DynObjectCFImpl<Classes, Classes::_GetClassId()>>()), ...);
    return factories;
}

}  // namespace

std::vector<std::unique_ptr<DynObjectCF>> MakeEngineClassFactories()
{
    return FactoriesOf<CalAlgoData, Interpolator_Linear, FunctionData_Polynom, FunctionData_Constant,
                       FunctionData_VKParamId, FunctionData_Ref, FunctionData_Switch,
                       FunctionData_InterpolationOfValue, FunctionData_InterpolationOfFunction,
                       FunctionData_ConstantList, FunctionData_XMap, FunctionData_Call, FunctionInfo>();
}
