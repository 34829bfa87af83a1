/*
 * Turns the class ids found in a stream into new objects, through a process-wide registry of
 * factories. The first call of Instance fills the registry with the engine's own classes, Register
 * adds further ones, and CreateStoredObject reads an id and has the matching object made. After
 * DestroyInstance no object can be created until a registry exists again; InitializeAPI makes one
 * and brings the engine classes back.
 */
#include <Vyk/Correction/Functions/FunctionInfo.h>
#include <Vyk/Correction/Functions/GridFunction.h>
#include <Vyk/Correction/Functions/InterpolatedFunctions.h>
#include <Vyk/Correction/Functions/PolynomFunction.h>
#include <Vyk/Correction/Functions/SimpleFunctions.h>
#include <Vyk/Correction/Functions/SwitchFunction.h>
#include <Vyk/Correction/Models/CalDataStore.h>
#include <Vyk/Correction/Serialization/ClassRegistry.h>

namespace
{

template <class... Classes>
std::vector<std::unique_ptr<DynObjectCF>> FactoriesOf()
{
    std::vector<std::unique_ptr<DynObjectCF>> factories;
    (factories.push_back(std::make_unique<DynObjectCFImpl<Classes, Classes::_GetClassId()>>()), ...);
    return factories;
}

/// A new factory for each class of the engine that is stored behind a class id.
std::vector<std::unique_ptr<DynObjectCF>> MakeEngineClassFactories()
{
    return FactoriesOf<CalAlgoData, Interpolator_Linear, FunctionData_Polynom, FunctionData_Constant,
                       FunctionData_VKParamId, FunctionData_Ref, FunctionData_Switch,
                       FunctionData_InterpolationOfValue, FunctionData_InterpolationOfFunction,
                       FunctionData_ConstantList, FunctionData_XMap, FunctionData_Call, FunctionInfo>();
}

}  // namespace

DynObject::~DynObject() = default;
DynObjectCF::~DynObjectCF() = default;
CFRegistry::~CFRegistry() = default;

std::unique_ptr<CFRegistry>& CFRegistry::Instance()
{
    // The holder is never freed, so the registry outlasts other static objects. The lambda runs
    // only once: after DestroyInstance the pointer stays null until CreateInstance is called.
    static auto& instance = *new auto([] {
        std::unique_ptr<CFRegistry> registry(new CFRegistry);
        for (auto& factory : MakeEngineClassFactories())
            registry->Add(std::move(factory));
        return registry;
    }());
    return instance;
}

void CFRegistry::Add(std::unique_ptr<DynObjectCF> factory)
{
    if (!factory) return;
    const unsigned int classId = factory->GetClassId();
    // A class id that is already known keeps its factory, and the new one is deleted.
    factories_.try_emplace(classId, std::move(factory));
}

void CFRegistry::CreateInstance()
{
    // A registry made here starts empty, unlike the one that Instance builds.
    if (!Instance()) Instance().reset(new CFRegistry);
}

void CFRegistry::DestroyInstance() { Instance().reset(); }

void CFRegistry::Register(DynObjectCF* factory)
{
    // Ownership is taken first, so that the factory is freed if a later step throws.
    std::unique_ptr<DynObjectCF> owned(factory);
    CreateInstance();
    Instance()->Add(std::move(owned));
}

// The caller owns the result. It is null if there is no registry or the id is unknown.
Serializable* CFRegistry::CreateObject(unsigned int classId)
{
    const CFRegistry* registry = Instance().get();
    if (!registry) return nullptr;
    const auto found = registry->factories_.find(classId);
    return found == registry->factories_.end() ? nullptr : found->second->CreateSerializable();
}

bool InitializeAPI()
{
    // Changes nothing while these ids are still registered; it matters after UninitializeAPI.
    for (auto& factory : MakeEngineClassFactories())
        CFRegistry::Register(factory.release());
    return true;
}

bool UninitializeAPI()
{
    CFRegistry::DestroyInstance();
    return true;
}

std::unique_ptr<Serializable> CreateStoredObject(InputStream& in)
{
    unsigned int classId = 0;
    in >> classId;
    // Class id 0 yields null, while an unknown id throws. Only the id is consumed here, so the
    // caller still has to read the content into the object.
    if (classId == 0) return nullptr;
    std::unique_ptr<Serializable> object(CFRegistry::CreateObject(classId));
    if (!object) throw StreamException(StreamException::CannotCreateDynObject);
    return object;
}
