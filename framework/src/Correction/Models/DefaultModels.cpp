#include <Vyk/Correction/Functions/SimpleFunctions.h>
#include <Vyk/Correction/Models/CalDataStore.h>

namespace
{

struct Constant
{
    int id;
    float value;
    bool isCommon = false;
};

constexpr Constant kConstants[] = {
    {2000, 1},         // active
    {2100, -1},        // the sensor's least x
    {2101, 1},         // greatest x
    {2102, -1},        // least y
    {2103, 1},         // greatest y
    {2104, 0},         // neither turned nor mirrored
    {-3003, 1},        // colour space of the output
    {2200, 1},         // runs although an algorithm before it failed
    {-1001, 1, true},  // can correct
    {-3000, 0, true},  // type of the input image
    {-3001, 1, true},  // its colour space
};

}  // namespace

FunctionInfoList* CreateDefaultFunctionInfoList(bool full)
{
    auto list = std::make_unique<FunctionInfoList>();
    for (const auto& [id, value, isCommon] : kConstants)
        if (full || !isCommon) list->Add(new FunctionInfo(id, new FunctionData_Constant(value), "", true));
    return list.release();
}

CalDataStoreImpl* CreateDefaultCalDataStore()
{
    auto store = std::make_unique<CalDataStoreImpl>();
    store->GetCommonModel().Set({}, std::shared_ptr<FunctionInfoList>(CreateDefaultFunctionInfoList(true)));
    return store.release();
}

Model* CreateDefaultModel()
{
    return new Model({}, std::shared_ptr<FunctionInfoList>(CreateDefaultFunctionInfoList(false)));
}
